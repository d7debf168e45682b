/*
 * Lists the named rows of a table with the focus that each needs, and shows the hero's own focus
 * on a bar. Two amounts are at work: the lasting maximum decides which rows count as reached, and
 * the whole maximum fills the bar. The constructor loads the table, builds the rows while the
 * layout is open, and then sets up the bar. Update later puts the number at the end of the fill.
 */
#include "game/screens/hero/CPanelFocusStats.h"

#include "core/base/FormatText.h"
#include "core/formats/C2DA.h"
#include "core/math/Scalars.h"
#include "game/Game.h"
#include "game/combat/CFocus.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/TableRow.h"

namespace {

constexpr uint32_t ChooseHelp = 130781;

enum class EffectColumn { FocusNeeded = 1, Name = 4, Description = 5 };

} // namespace

CPanelFocusStats::CPanelFocusStats(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    // The table lives only as long as the constructor, so the rows must take from it what they
    // need later.
    C2DA effects("focuseffects");
    effects.Load2DArray();
    const int focus = Player() ? FloatToInt(Player()->m_cFocus->m_fStatMax) : 0;

    StartLoadFromLayout("focusstat");
    m_labels.Load(*this, {"lTitle", "lStatTitle", "lB", "la", "latext", "ldpad", "ldpadtext"});
    BindClick(m_labels.Load(*this, "lBText"), this, &CPanelFocusStats::OnB);
    InitControl(m_pbFocus, "pbFocus");
    m_pbFocus.m_Progress.m_Params.m_bRoundTilesX = false;
    InitControl(m_lCurFocus, "lCurFocus");
    // What a gem adds brings none of them.
    InitStats(effects, Player() ? FloatToInt(Player()->m_cFocus->GetLastingMax()) : 0);
    StopLoadFromLayout();
    AddEvent(GuiEvent::Back, this, &CPanelFocusStats::OnB);

    InitBar(effects, focus);
    Gui().SetHelpBarText(ChooseHelp);
    if (!m_effects.empty())
        SetActiveControl(&m_effects.front(), Silently);
}

// The index counts named rows only, so the layout's tags have no gaps: if row 1 has no name, row 2
// takes "bStat1" and "LabelStatNum1".
void CPanelFocusStats::InitStats(const C2DA& effects, int focus) {
    for (int row = 0; row < effects.GetNumRows(); ++row) {
        const TableRow effect(&effects, row);
        if (effect.Int(EffectColumn::Name) == 0)
            continue;
        const int index = static_cast<int>(m_effects.size());
        // A deque leaves its earlier buttons at their addresses when it grows, so pointers to them
        // stay good.
        CGuiButton& button = m_effects.emplace_back();
        InitControl(button, FormatText("bStat%d", index));
        button.m_Text.m_Params.SetStrRef(effect.Int(EffectColumn::Name));
        // OnStatButton reads the text to show from here.
        button.m_nUserData = effect.Int(EffectColumn::Description);
        button.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelFocusStats::OnStatButton);

        const int needed = effect.Int(EffectColumn::FocusNeeded);
        CGuiLabel& number = m_labels.Load(*this, FormatText("LabelStatNum%d", index));
        ShowNumber(number, needed);
        // The layout's colour has to be read before the loop below, which may turn this number
        // white.
        if (index == 0)
            m_LockedColor = number.m_Text.m_Params.m_Color;
        // Equality counts as reached: where 100 is needed, 100 gives white and 99 the locked
        // colour.
        for (CGuiText* text : {&button.m_Text, &number.m_Text})
            text->m_Params.SetColor(focus < needed ? m_LockedColor : vWhite);
    }
}

void CPanelFocusStats::InitBar(const C2DA& effects, int focus) {
    // The last row's need makes the full bar, so the table has to end with its highest one.
    m_pbFocus.SetMaxValue(TableRow(&effects, effects.GetNumRows() - 1).Int(EffectColumn::FocusNeeded));
    m_pbFocus.SetCurValue(focus);
    ShowNumber(m_lCurFocus, focus);
    m_bPlaceCurFocus = true;
}

// The number ends where the bar's fill does.
void CPanelFocusStats::Update(float dt) {
    CGuiPanel::Update(dt);
    // While the bar has events pending its fill may still change, so the number waits for them. It
    // is then placed once.
    if (!m_bPlaceCurFocus || m_pbFocus.m_Progress.m_EventScheduler.GetNumPendingEvents() > 0)
        return;
    const CGuiExtent& fill = m_pbFocus.m_Progress.m_Extent;
    const int width = m_lCurFocus.m_Text.GetIdealWidth(1);
    // With a fill from 100 to 300, a number 40 wide starts at 260. With a fill from 100 to 110 it
    // starts at 100, not at 70.
    m_lCurFocus.SetExtent({std::max(fill.left, fill.Right() - width), m_lCurFocus.m_Extent.top, width,
                           m_lCurFocus.m_Extent.height});
    m_bPlaceCurFocus = false;
}

void CPanelFocusStats::OnStatButton(CGuiControl* control, long value) {
    if (IsPress(value))
        CPanelConfirmation::Tell(static_cast<uint32_t>(control->m_nUserData));
}

void CPanelFocusStats::OnB(CGuiControl*, long) {
    Gui().DeletePanel(Type);
}
