/*
 * Lets the player share a fixed number of points among three stats, with each stat held as the
 * value of its progress bar. Left, Right, the wheel and the arrows all end in MoveStat, which
 * changes the bar of the active row and refreshes the numbers. The points left are worked out from
 * the bars each time, not stored. The shared CCustomizeData is written only when the screen is
 * left: OnA stores the stats and hands the object to the style screen, while OnB empties it and
 * returns to the character selection.
 */
#include "game/menus/newgame/CPanelCustomStats.h"

#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/menus/newgame/CPanelCharacterSelect.h"
#include "game/menus/newgame/CPanelCustomStyle.h"
#include "game/screens/hero/CPanelModelView.h"

namespace {

constexpr uint32_t StatHelp = 130107, UnfinishedHelp = 130108, FinishedHelp = 130109,
                   BackToHeroesAsTheyAreHelp = 130110, HelpHelp = 130104, StatInstructions = 130659;
constexpr float BarMoveTime = 0.15f, Dimmed = 0.5f;

} // namespace

CPanelCustomStats::CPanelCustomStats(CManagerVorlings* manager)
    : NewGameScreen(manager) {
    StartLoadFromLayout("wqk_customstats");
    InitCaptions({"lTitle", "lInstructions", "lAvailable"});
    for (size_t stat = 0; stat < StatCount; ++stat)
        InitRow(stat);
    InitControl(m_points, "lAvailPoints");
    InitControl(m_description, "lbStatDesc");
    InitControl(m_less, "ArrowLeft");
    InitControl(m_more, "ArrowRight");
    InitControl(m_accept, "ButtonAccept");
    InitControl(m_back, "ButtonBack");
    InitControl(m_help, "ButtonHelp");
    StopLoadFromLayout();

    BindEvents();
    // With no data yet, the three bars stand at LeastStat, which leaves 10 - 6 = 4 points.
    SetCustomData(nullptr);
    // MoveStat works on the active control, so a selector must have the focus before Left, Right
    // or the wheel can change anything.
    SetActiveControl(&m_rows[0].selector, Silently);
    GrabModelView();
}

// The layout tags are built from the two name tables: stat 0 gives lBody, lHealth, lBodyScore,
// lHealthScore, pbBody and bBody.
void CPanelCustomStats::InitRow(size_t stat) {
    StatRow& row = m_rows[stat];
    InitCaption(FormatText("l%s", StatNames[stat]));
    InitCaption(FormatText("l%s", PoolNames[stat]));
    InitControl(row.number, FormatText("l%sScore", StatNames[stat]));
    InitControl(row.pool, FormatText("l%sScore", PoolNames[stat]));
    InitBar(row.bar, FormatText("pb%s", StatNames[stat]));
    // The selector is laid around the bar below, so the bar must let the mouse through to it.
    row.bar.IgnoreMouse();
    row.bar.SetMaxValue(GreatestStat);

    InitControl(row.selector, FormatText("b%s", StatNames[stat]));
    row.selector.m_nFlags.activatesOnHover = false;
    row.selector.m_nFlags.activatesOnClick = true;
    row.selector.AddEvent(GuiEvent::FocusIn, this, &CPanelCustomStats::OnEnter);
    const CGuiExtent& bar = row.bar.m_Extent;
    const int frame = row.selector.m_Hilight.m_Params.m_nDimension;
    // The selector is larger than its bar by the hilight's frame on each side: a bar at left 100,
    // 200 wide, with a frame of 4 gives left 96 and width 208.
    row.selector.SetExtent(
        {bar.left - frame, bar.top - frame, bar.width + 2 * frame, bar.height + 2 * frame});
}

void CPanelCustomStats::BindEvents() {
    using Screen = CPanelCustomStats;
    m_accept.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Screen::OnA);
    m_back.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Screen::OnB);
    m_help.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Screen::OnHelp);
    for (CGuiButton* button : {&m_accept, &m_back, &m_help})
        button->AddEvent(GuiEvent::FocusIn, this, &Screen::OnEnter);
    // If hovering made an arrow the active control, RowOf would find no row for it and the click
    // would change nothing.
    for (CGuiButton* arrow : {&m_less, &m_more}) {
        arrow->m_nFlags.activatesOnHover = false;
        arrow->AddEvent(GuiEvent::Click, this, &Screen::OnArrowClick);
    }
    AddEvent(GuiEvent::Wheel, this, &Screen::OnMouseWheel);
    AddEvent({GuiEvent::RightButtonDown, GuiEvent::Back}, this, &Screen::OnB);
    AddEvent(GuiEvent::Left, this, &Screen::OnLeft);
    AddEvent(GuiEvent::Right, this, &Screen::OnRight);
    m_description.BindScrolling(*this);
}

// Only reads the data. A fresh CCustomizeData holds zeros, which are raised to LeastStat, so 0, 0,
// 0 is shown as 2, 2, 2. The pointer stays shared, and what OnA or OnB writes later is seen by its
// other holders.
void CPanelCustomStats::SetCustomData(std::shared_ptr<CCustomizeData> data) {
    m_pCustomData = std::move(data);
    for (size_t stat = 0; stat < StatCount; ++stat)
        m_rows[stat].bar.SetCurValue(std::max(m_pCustomData ? m_pCustomData->m_stats[stat] : 0, LeastStat));
    Refresh();
}

CPanelCustomStats::StatRow* CPanelCustomStats::RowOf(const CGuiControl* selector) {
    for (StatRow& row : m_rows)
        if (&row.selector == selector)
            return &row;
    return nullptr;
}

// Bars at 4, 3 and 2 give 10 - 9 = 1.
int CPanelCustomStats::PointsLeft() const {
    int points = StatTotal;
    for (const StatRow& row : m_rows)
        points -= row.bar.m_nCurValue;
    return points;
}

bool CPanelCustomStats::MoveStat(int delta) {
    StatRow* row = RowOf(m_pActiveControl.Get());
    // With no points left, 0 < 1 refuses a raise, while 0 < -1 is false and lets a step down
    // through.
    if (!row || PointsLeft() < delta)
        return false;
    const int value = row->bar.m_nCurValue + delta;
    if (value < LeastStat || value > GreatestStat)
        return false;
    row->bar.SetCurValue(value, BarMoveTime);
    Refresh();
    return true;
}

// Must follow each change to a bar, since the numbers and the look of the accept button are not
// updated anywhere else.
void CPanelCustomStats::Refresh() {
    for (StatRow& row : m_rows) {
        ShowNumber(row.number, row.bar.m_nCurValue);
        ShowNumber(row.pool, PoolOf(row.bar.m_nCurValue));
    }
    ShowNumber(m_points, PointsLeft());
    // The button is dimmed but still takes a press, so that OnA can tell the player about the
    // points left.
    m_accept.m_Border.m_Params.m_fAlpha = m_accept.m_Text.m_Params.m_fAlpha = PointsLeft() ? Dimmed : 1;
}

// Without a selector the arrows are hidden.
void CPanelCustomStats::PlaceArrows(const CGuiControl* selector) {
    m_less.m_nFlags.visible = m_more.m_nFlags.visible = selector != nullptr;
    if (!selector)
        return;
    const CGuiExtent& place = selector->m_Extent;
    // The arrows are centred on the selector's height: top 100 and height 40 give 120, so an arrow
    // 32 high starts at 104.
    const int middle = place.top + place.height / 2;
    MoveTo(m_less, place.left - m_less.m_Extent.width, middle - m_less.m_Extent.height / 2);
    MoveTo(m_more, place.left + place.width, middle - m_more.m_Extent.height / 2);
}

void CPanelCustomStats::OnEnter(CGuiControl* control, long) {
    const StatRow* row = RowOf(control);
    PlaceArrows(row ? control : nullptr);
    if (row) {
        // The distance from the start of the array is the index of the stat, and StatDescriptions
        // has the same order.
        m_description.Show(StatDescriptions[row - m_rows.data()]);
        Gui().SetHelpBarText(StatHelp);
    } else if (control == &m_accept) {
        Gui().SetHelpBarText(PointsLeft() ? UnfinishedHelp : FinishedHelp);
    } else {
        Gui().SetHelpBarText(control == &m_back ? BackToHeroesAsTheyAreHelp : HelpHelp);
    }
}

void CPanelCustomStats::OnLeft(CGuiControl*, long value) {
    if (value == -GuiPress)
        MoveStat(-1);
}

void CPanelCustomStats::OnRight(CGuiControl*, long value) {
    if (value != GuiPress || !MoveStat(1))
        return;
    // MoveStat has succeeded, so the active control is a selector and RowOf can't return null. The
    // index, 0 to 2, is passed on as the animation, so that enum has to keep the order of the
    // rows.
    const auto stat = RowOf(m_pActiveControl.Get()) - m_rows.data();
    if (auto* view = Gui().Find<CPanelModelView>())
        view->SetAnimation(static_cast<CPanelModelView::eCustomModelAnimation>(stat));
}

// A raise goes through OnRight and not straight to MoveStat, so that the model plays its animation
// here too.
void CPanelCustomStats::OnArrowClick(CGuiControl* control, long) {
    if (control == &m_less)
        MoveStat(-1);
    else
        OnRight(control, GuiPress);
}

void CPanelCustomStats::OnMouseWheel(CGuiControl* control, long) {
    // Over the description the wheel is left to the scrolling of the text.
    if (m_pMouseOverObject != &m_description)
        OnArrowClick(CGuiManager::m_MouseInfo.m_nWheel > 0 ? &m_more : &m_less, GuiPress);
}

void CPanelCustomStats::OnHelp(CGuiControl*, long value) {
    if (IsPress(value))
        m_description.Show(StatInstructions);
}

void CPanelCustomStats::OnA(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    if (PointsLeft() > 0) {
        CPanelConfirmation::Tell(PointsLeftText);
        return;
    }
    for (size_t stat = 0; m_pCustomData && stat < StatCount; ++stat)
        m_pCustomData->m_stats[stat] = m_rows[stat].bar.m_nCurValue;
    // m_pCustomData is still read after this call, so the panel has to outlive it.
    Gui().DeletePanel(Type);
    if (auto* styles = Gui().Open<CPanelCustomStyle>())
        styles->SetCustomData(m_pCustomData);
}

void CPanelCustomStats::OnB(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // Emptied in place, not replaced, so that the other holders of the pointer also see zero stats
    // and no styles.
    if (m_pCustomData)
        *m_pCustomData = {};
    Gui().DeletePanel(Panel::Confirmation);
    Gui().DeletePanel(Type);
    if (auto* selection = Gui().Find<CPanelCharacterSelect>())
        selection->UseCustomData();
}
