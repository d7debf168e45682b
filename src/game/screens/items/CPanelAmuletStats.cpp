/*
 * Puts the hero's attributes beside the amulet that the base class draws. The constructor does
 * nearly all the work in a fixed order: it binds the controls and captions, adds the numbers while
 * the layout is still open, and then has the base show the picture and load the gems. Back and the
 * right mouse button close the screen.
 */
#include "game/screens/items/CPanelAmuletStats.h"

#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"

namespace {

// These have their texts from the layout.
constexpr const char* Captions[] = {
    "LabelButtonB", "LabelButtonBText", "LabelTitle", "LabelBaseScores", "LabelBody",
    "LabelHealth",  "LabelSpirit",      "LabelChi",   "LabelMind",       "LabelFocus",
    "lTitle",       "lCharm1",          "lCharm2",    "lIntui1",         "lIntui2",
    "lIntimi1",     "lIntimi2",         "lCharm",     "lIntui",          "lIntimi",
};

// The value is read as signed before it is compared, so one beyond the signed range counts as
// negative: 0xFFFFFFFF becomes -1, and with a least of 1 the result is 1.
int AtLeast(int least, uint32_t value) {
    return std::max(least, static_cast<int32_t>(value));
}

} // namespace

CPanelAmuletStats::CPanelAmuletStats(CManagerVorlings* manager)
    : CPanelAmuletBase(manager) {
    StartLoadFromLayout("wqk_amulet3");
    InitButton(m_btnBack, "ButtonBack", BackHelpText, &CPanelAmuletStats::OnBackButton);
    InitControl(m_lblAmulet, "LabelAmulet");
    InitControl(m_lbDescription, "LBDescription");
    InitSlotButtons();
    for (const char* tag : Captions)
        AddLabel(tag);
    // DisplayStats binds more labels by tag, so it has to run before the loading stops. Without a
    // player those labels are not created at all.
    if (Player())
        DisplayStats();
    StopLoadFromLayout();

    ShowHelpBar();
    ShowAmuletPicture();
    LoadAmulet();
    AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CPanelAmuletStats::OnBackButton);
    SetActiveControl(&m_btnBack, Silently);
}

CGuiLabel& CPanelAmuletStats::AddLabel(const char* tag) {
    // A deque doesn't move its elements when it grows at the end, so labels that were bound
    // earlier keep their addresses. A vector could move them.
    InitControl(m_labels.emplace_back(), tag);
    return m_labels.back();
}

void CPanelAmuletStats::DisplayStats() {
    const CPlayerCreature& hero = *Player();
    const int body = AtLeast(1, hero.m_nBody);
    const int mind = AtLeast(1, hero.m_nMind);
    const int spirit = AtLeast(1, hero.m_nSpirit);
    // Body, mind and spirit each stand in three places, so the raised value is taken once and
    // shared: a body of 0 reads 1 in all three. The last three totals come from the hero as they
    // are, and needn't match the scores beside them.
    const std::pair<const char*, int> values[] = {
        {"LabelBodyDisplay", body},
        {"LabelHealthDisp", AtLeast(0, hero.GetHealthBase())},
        {"LabelSpiritDisp", spirit},
        {"LabelChiDisplay", AtLeast(0, hero.GetChiBase())},
        {"LabelMindDisplay", mind},
        {"LabelFocusDisp", std::max(0, hero.GetStat(Stat::Focus))},
        {"lCharm1Score", body},
        {"lCharm2Score", mind},
        {"lIntui1Score", spirit},
        {"lIntui2Score", mind},
        {"lIntimi1Score", spirit},
        {"lIntimi2Score", body},
        {"lNumCharm", hero.GetCharm()},
        {"lNumIntui", hero.GetIntuition()},
        {"lNumIntimi", hero.GetIntimidate()},
    };
    for (const auto& [tag, value] : values)
        ShowNumber(AddLabel(tag), value);
}

void CPanelAmuletStats::OnBackButton(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().DeletePanel(this);
}
