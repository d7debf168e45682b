/*
 * Fills a sheet with the values of three skills and, with each, the base values of two attributes.
 * A constant table ties the labels' tags to the getter of the skill's value, so that one loop
 * binds and fills the labels while the layout is open. Closing deletes the panel, whether by its
 * button or by the panel's own back events.
 */
#include "game/screens/hero/CPanelConversationStats.h"

#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"

namespace {

struct SkillPart {
    const char* tag; // that of its number ends in "Score"
    Stat attribute;
};

struct Skill {
    const char *captionTag, *numberTag;
    // A pointer to the getter, so that the loop needs no branch for each skill.
    int (CPlayerCreature::*value)() const;
    SkillPart parts[2];
};

using enum Stat;
constexpr Skill Skills[] = {
    {"lIntimidate", "lNumIntim", &CPlayerCreature::GetIntimidate, {{"lIntimi1", Spirit}, {"lIntimi2", Body}}},
    {"lIntuition", "lNumIntui", &CPlayerCreature::GetIntuition, {{"lIntui1", Spirit}, {"lIntui2", Mind}}},
    {"lCharm", "lNumCharm", &CPlayerCreature::GetCharm, {{"lCharm1", Body}, {"lCharm2", Mind}}},
};

} // namespace

CPanelConversationStats::CPanelConversationStats(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_convstats");
    m_labels.Load(*this, {"lTitle", "lBackground"});
    InitStats();
    InitControl(m_ButtonClose, "ButtonClose");
    StopLoadFromLayout();
    m_ButtonClose.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelConversationStats::OnB);
    AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CPanelConversationStats::OnB);
    SetActiveControl(&m_ButtonClose, Silently);
}

// Without a player the labels are bound all the same, and show 0.
void CPanelConversationStats::InitStats() {
    const CPlayerCreature* player = Player();
    for (const Skill& skill : Skills) {
        m_labels.Load(*this, skill.captionTag);
        ShowNumber(m_labels.Load(*this, skill.numberTag), player ? (player->*skill.value)() : 0);
        for (const SkillPart& part : skill.parts) {
            m_labels.Load(*this, part.tag);
            // The part "lCharm1" has its number in the label "lCharm1Score".
            ShowNumber(m_labels.Load(*this, CExoString(part.tag) + "Score"),
                       player ? player->GetStatBase(part.attribute) : 0);
        }
    }
}

void CPanelConversationStats::OnB(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().DeletePanel(Type);
}
