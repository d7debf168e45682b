/*
 * Works on a copy of the hero's attributes, pools and unspent points, taken when the screen opens.
 * AdjustCurrent and DoRecommended move points between m_nPointsLeft and the attributes' added
 * counts, keeping their sum the same, and then ShowValues refreshes the screen. The focus alone
 * says which attribute is meant, so the arrows and the direction events share one path. Accepting
 * writes the totals to the hero through ApplyAdvancement, while aborting asks first and then drops
 * the copy.
 */
#include "game/screens/hero/CPanelCharacterLevelUp.h"

#include "core/math/Scalars.h"
#include "game/Game.h"
#include "game/combat/CFocus.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatHealth.h"
#include "game/hud/CPanelPlayerStatus.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/hero/CPanelModelView.h"
#include "game/screens/styles/CPanelStyle.h"

#include <algorithm>

namespace {

constexpr int PoolPerPoint = 10;

constexpr uint32_t PointsLeftText = 66885, AbortQuestion = 107035;
constexpr uint32_t DoneAbout = 6143, BalancedAbout = 6357, CancelAbout = 130084;
constexpr uint32_t AttributeHelp = 130080, UnfinishedHelp = 130081, FinishedHelp = 130082,
                   BalancedHelp = 130083, CancelHelp = 130085;

// The tag is also a stem: "LabelBody" leads to "LabelBodyDisplay" for the number and to
// "LabelBodyL" and "LabelBodyR" for the arrows.
struct AttributeNames {
    const char *tag, *poolTag;
    uint32_t about;
};
// Body, mind and spirit.
constexpr AttributeNames Names[] = {
    {"LabelBody", "LabelHealth", 6140}, {"LabelMind", "LabelFocus", 6141}, {"LabelSpirit", "LabelChi", 6142}};

// The style page is looked up only after the menu has been told to show it, and is left alone if
// it isn't found.
void ShowStylesPage() {
    auto* menu = Gui().Open<CPanelInGameLoop>();
    menu->SetVisible(true);
    menu->SetActivePage(Panel::Style);
    if (auto* page = Gui().Find<CPanelStyle>())
        page->ReportStylePoints();
}

} // namespace

// A pool that began at 120 shows 150 after three points.
int CPanelCharacterLevelUp::Attribute::Pool() const {
    return poolBase + added * PoolPerPoint;
}

CPanelCharacterLevelUp::CPanelCharacterLevelUp(CManagerVorlings* manager)
    : HeroScreen(manager) {
    StartLoadFromLayout("wqk_levelup");
    m_captions.Load(*this, {"LabelTitle", "LabelLevel", "LabelBaseScores", "LabelPoints"});
    InitControl(m_LabelLevelDisplay, "LabelLevelDisplay");
    InitControl(m_modelPlace, "LBorder");
    InitControl(m_lPointsNum, "lPointsNum");
    InitControl(m_LabelHelp, "LabelHelp");
    LoadAttributes();
    LoadButtons();
    StopLoadFromLayout();
    AddEvent(GuiEvent::Down, this, &CPanelCharacterLevelUp::OnDownControl);
    AddEvent(GuiEvent::Up, this, &CPanelCharacterLevelUp::OnUpControl);
    AddEvent(GuiEvent::Right, this, &CPanelCharacterLevelUp::OnRightControl);
    AddEvent(GuiEvent::Left, this, &CPanelCharacterLevelUp::OnLeftControl);
    AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CPanelCharacterLevelUp::OnAbort);
    // The layout's own colour marks changed values. It has to be read before ShowAttribute first
    // paints this label white.
    m_vChangedColour = m_attributes[Body].display.m_Text.m_Params.m_Color;

    if (CPlayerCreature* player = Player()) {
        // Levels that are due are his, whether he accepts or not.
        while (player->AdvanceLevelIfPossible()) {
        }
        // Read after the levels have been granted, so that the copy holds the new level and the
        // points that came with it.
        TakeValues(*player);
    }
    // Comes after TakeValues, because gaining the focus leads through OnControlEnter to
    // ShowValues. Without a hero the numbers are zero.
    SetActiveControl(&m_attributes[Body].display, Silently);
    GrabModelView();
}

void CPanelCharacterLevelUp::LoadAttributes() {
    for (int index = 0; index < AttributeCount; ++index) {
        Attribute& attribute = m_attributes[index];
        const CExoString tag = Names[index].tag, poolTag = Names[index].poolTag;
        InitControl(attribute.caption, tag);
        attribute.caption.IgnoreMouse();
        m_captions.Load(*this, poolTag);
        InitControl(attribute.poolDisplay, poolTag + "Display");

        InitControl(attribute.display, tag + "Display");
        // These are labels, but they act as the selectable rows of the screen: pointing at one
        // activates it, and that makes it the attribute to change.
        attribute.display.m_nFlags.ignoresMouse = false;
        attribute.display.m_nFlags.activatesOnHover = true;
        // OnControlEnter takes the explaining text from here, so each control bound to it must
        // have its user data set.
        attribute.display.m_nUserData = Names[index].about;
        attribute.display.AddEvent(GuiEvent::FocusIn, this, &CPanelCharacterLevelUp::OnControlEnter);

        InitControl(attribute.removeArrow, tag + "L");
        InitControl(attribute.addArrow, tag + "R");
        // The handlers don't look at which arrow was clicked. That works because ShowAttribute
        // shows arrows only beside the selected attribute.
        BindClick(attribute.removeArrow, this, &CPanelCharacterLevelUp::OnRemovePoint);
        BindClick(attribute.addArrow, this, &CPanelCharacterLevelUp::OnAddPoint);
    }
}

void CPanelCharacterLevelUp::LoadButtons() {
    using Self = CPanelCharacterLevelUp;
    // Same convention as for the attributes: the text goes into the user data, and OnControlEnter
    // shows it on focus.
    const auto load = [this](CGuiButton& button, const char* tag, uint32_t about,
                             GuiHandlerOf<Self> onPress) {
        InitControl(button, tag);
        button.m_nUserData = about;
        button.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, onPress);
        button.AddEvent(GuiEvent::FocusIn, this, &Self::OnControlEnter);
    };
    load(m_ButtonDone, "ButtonDone", DoneAbout, &Self::OnDoneButton);
    load(m_ButtonBalanced, "ButtonBalanced", BalancedAbout, &Self::OnRecommendedConfirmed);
    load(m_ButtonCancel, "ButtonCancel", CancelAbout, &Self::OnAbort);
}

// Sets only the starting values. The added counts are still zero, so the first totals shown equal
// the hero's own.
void CPanelCharacterLevelUp::TakeValues(const CPlayerCreature& player) {
    m_attributes[Body].base = player.GetStatBase(Stat::Body);
    m_attributes[Mind].base = player.GetStatBase(Stat::Mind);
    m_attributes[Spirit].base = player.GetStatBase(Stat::Spirit);
    m_attributes[Body].poolBase = static_cast<int>(player.GetHealthBase());
    m_attributes[Mind].poolBase = FloatToInt(player.m_cFocus->m_fStatMax);
    m_attributes[Spirit].poolBase = static_cast<int>(player.GetChiBase());
    m_nPointsLeft = static_cast<int>(player.m_nUnassignedPoints);
    ShowNumber(m_LabelLevelDisplay, player.m_nLevel);
}

void CPanelCharacterLevelUp::SetToBeDeleted(RemovalTime time) {
    // Runs however the screen is closed, since accepting may have changed the pools that the bars
    // show.
    if (auto* bars = Gui().Find<CPanelCombatHealth>(); bars && Player())
        bars->UpdateStats();
    HeroScreen::SetToBeDeleted(time);
}

// --- What is shown.

void CPanelCharacterLevelUp::ShowValues() {
    for (Attribute& attribute : m_attributes)
        ShowAttribute(attribute);
    ShowNumber(m_lPointsNum, m_nPointsLeft);
    // OnDoneButton checks the points again by itself, and answers a press that comes too early
    // with a notice.
    ShowEnabled(m_ButtonDone, m_nPointsLeft <= 0);
}

void CPanelCharacterLevelUp::ShowAttribute(Attribute& attribute) {
    ShowNumber(attribute.display, attribute.Value());
    ShowNumber(attribute.poolDisplay, attribute.Pool());
    for (CGuiLabel* label : {&attribute.display, &attribute.poolDisplay})
        label->m_Text.m_Params.SetColor(attribute.added > 0 ? m_vChangedColour : vWhite);

    // The border is hidden through its alpha, so only the selected number is framed. Its arrows
    // appear only where a step that way is possible: back if points were added here, forward if
    // some are left.
    const bool selected = &attribute == SelectedAttribute();
    attribute.display.m_Border.m_Params.m_fAlpha = selected ? 1 : 0;
    attribute.removeArrow.m_nFlags.visible = selected && attribute.added > 0;
    attribute.addArrow.m_nFlags.visible = selected && m_nPointsLeft > 0;
}

void CPanelCharacterLevelUp::PlaceModelView(CPanelModelView& view) {
    // The record screen places and shows these same parts of the model view, so they have to be
    // switched off here.
    view.m_lAlignment.m_nFlags.visible = view.m_slAlignment.m_nFlags.visible = false;
    view.m_lLevelUp.m_nFlags.visible = false;
}

void CPanelCharacterLevelUp::OnControlEnter(CGuiControl* control, long) {
    m_LabelHelp.m_Text.m_Params.SetStrRef(static_cast<uint32_t>(control->m_nUserData));
    // The text for this button depends on the points left at the moment it gains the focus.
    // Controls that aren't one of the three buttons get the attribute text.
    if (control == &m_ButtonDone)
        Gui().SetHelpBarText(m_nPointsLeft > 0 ? UnfinishedHelp : FinishedHelp);
    else if (control == &m_ButtonBalanced)
        Gui().SetHelpBarText(BalancedHelp);
    else
        Gui().SetHelpBarText(control == &m_ButtonCancel ? CancelHelp : AttributeHelp);
    // The selection has just moved, so the frame and the arrows must move with it.
    ShowValues();
}

// --- Giving out the points.

CPanelCharacterLevelUp::Attribute* CPanelCharacterLevelUp::SelectedAttribute() {
    // Searches by focus each time, so there is no separate selection to keep in step.
    for (Attribute& attribute : m_attributes)
        if (m_pActiveControl == &attribute.display)
            return &attribute;
    return nullptr;
}

void CPanelCharacterLevelUp::AdjustCurrent(int delta) {
    Attribute* attribute = SelectedAttribute();
    // Refuses a step without a selected attribute, below the starting value, or beyond the points
    // left. With no points left, a delta of -1 still passes the last test, so a point can be taken
    // back.
    if (!attribute || attribute->added + delta < 0 || delta > m_nPointsLeft)
        return;
    // The two counts change together: with 3 left and 1 added, a step of 1 gives 2 left and 2
    // added.
    attribute->added += delta;
    m_nPointsLeft -= delta;
    ShowValues();
}

// Starts afresh, and gives each point to the attribute that is lowest then. Of equal ones body comes first,
// and then mind.
void CPanelCharacterLevelUp::DoRecommended() {
    // Takes back what was given by hand, so the result doesn't depend on earlier choices.
    for (Attribute& attribute : m_attributes)
        m_nPointsLeft += std::exchange(attribute.added, 0);
    // Body 4, mind 5 and spirit 5 with three points: body becomes 5, then wins the tie and becomes
    // 6, then mind becomes 6. The result is 6, 6 and 5.
    for (; m_nPointsLeft > 0; --m_nPointsLeft)
        ++std::ranges::min_element(m_attributes, {}, &Attribute::Value)->added;
    ShowValues();
}

// From the top, the screen shows body, spirit, mind and the buttons.
void CPanelCharacterLevelUp::CycleHilight(bool down) {
    // The last place is the button that is useful now: balancing while points remain, finishing
    // once they are gone.
    const std::array<CGuiControl*, 4> ring = {&m_attributes[Body].display, &m_attributes[Spirit].display,
                                              &m_attributes[Mind].display,
                                              m_nPointsLeft > 0 ? &m_ButtonBalanced : &m_ButtonDone};
    // The search leaves out the last place, so a focus that isn't on an attribute counts as place
    // 3, even on the cancel button or on a button that has just left the ring. From there down
    // gives (3 + 1) % 4 = 0, body, and up gives (3 + 3) % 4 = 2, mind.
    const size_t place = std::find(ring.begin(), ring.end() - 1, m_pActiveControl.Get()) - ring.begin();
    SetActiveControl(ring[(place + (down ? 1 : ring.size() - 1)) % ring.size()], Silently);
}

void CPanelCharacterLevelUp::OnDownControl(CGuiControl*, long value) {
    // Down and left react to the negated press value, up and right to the plain one. Other values
    // do nothing.
    if (value == -GuiPress)
        CycleHilight(true);
}

void CPanelCharacterLevelUp::OnUpControl(CGuiControl*, long value) {
    if (value == GuiPress)
        CycleHilight(false);
}

void CPanelCharacterLevelUp::OnRightControl(CGuiControl*, long value) {
    if (value == GuiPress)
        AdjustCurrent(1);
}

void CPanelCharacterLevelUp::OnLeftControl(CGuiControl*, long value) {
    if (value == -GuiPress)
        AdjustCurrent(-1);
}

// Despite the name, no question comes first: a press of the balanced button spreads the points at
// once.
void CPanelCharacterLevelUp::OnRecommendedConfirmed(CGuiControl*, long value) {
    if (IsPress(value))
        DoRecommended();
}

// --- Leaving.

void CPanelCharacterLevelUp::OnDoneButton(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    if (m_nPointsLeft > 0)
        CPanelConfirmation::Tell(PointsLeftText);
    else
        AcceptChanges();
}

void CPanelCharacterLevelUp::AcceptChanges() {
    Gui().DeletePanel(Panel::Confirmation);
    // Must come before the panel is deleted, since it reads the panel's attributes.
    ApplyAdvancement();
    Gui().DeletePanel(this);
    // From here on no member of the panel is used, only the hero and the other panels.
    if (Player() && Player()->m_cStyleMapping.m_nAvailablePoints > 0)
        ShowStylesPage();
    if (auto* icons = Gui().Find<CPanelPlayerStatus>())
        icons->RemoveStatus(PlayerStatus::LevelUp);
}

// A new level also fills all three pools.
void CPanelCharacterLevelUp::ApplyAdvancement() {
    CPlayerCreature* player = Player();
    // Without a hero nothing is written, but AcceptChanges still closes the screen.
    if (!player)
        return;
    player->m_nBody = m_attributes[Body].Value();
    player->m_nMind = m_attributes[Mind].Value();
    player->m_nSpirit = m_attributes[Spirit].Value();
    // The maxima are set first, because the current health and chi are then read back from them.
    player->SetHealthBase(m_attributes[Body].Pool());
    player->SetChiBase(m_attributes[Spirit].Pool());
    player->SetHealth(static_cast<float>(player->GetHealthBase()));
    player->SetChi(static_cast<float>(player->GetChiBase()));

    CFocus& focus = *player->m_cFocus;
    // Adds just the gain to the hero's own maximum instead of writing Pool(), which was cut to a
    // whole number. A maximum of 104.5 with two points becomes 124.5.
    focus.SetStat(focus.m_fStatMax + static_cast<float>(m_attributes[Mind].added * PoolPerPoint), true);
    focus.SetStatCur(focus.m_fStatMax);
    // Zero when reached through the done button, which lets nobody pass with points left.
    player->m_nUnassignedPoints = m_nPointsLeft;
}

void CPanelCharacterLevelUp::OnAbort(CGuiControl*, long value) {
    if (IsPress(value))
        CPanelConfirmation::Ask(AbortQuestion).OnOk(this, &CPanelCharacterLevelUp::OnAbortAccept);
}

void CPanelCharacterLevelUp::OnAbortAccept(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // Closes the question and then the screen, without writing to the hero.
    Gui().DeletePanel(Panel::Confirmation);
    Gui().DeletePanel(this);
}
