/*
 * Builds a message box from a layout, fits it to its text and carries out the answer. Ask and Tell
 * open a new box on top of an earlier one, set its text and return it, so that the caller can
 * still change buttons, handlers or the minigame fields. Each text change measures the box again.
 * A press on either button, direct or through the way back, closes the box before its consequences
 * run.
 */
#include "game/hud/boxes/CPanelConfirmation.h"

#include "core/script/CVirtualMachine.h"
#include "game/Game.h"
#include "game/app/CGamePause.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/triggers/CTrigger.h"

namespace {

constexpr int WidestText = 400;
constexpr int TextSlack = 10;
constexpr int Margin = 20;
constexpr int ButtonGap = 10;

} // namespace

CPanelConfirmation::CPanelConfirmation(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_confirmation");
    InitControl(m_LabelConfirmation, "LabelConfirmation");
    InitControl(m_ButtonOk, "ButtonOk");
    InitControl(m_ButtonCancel, "ButtonCancel");
    StopLoadFromLayout();
    OnOk(this, &CPanelConfirmation::OnSelectButton);
    OnCancel(this, &CPanelConfirmation::OnBackButton);
    AddEvent({GuiEvent::Back, GuiEvent::MenuBack, GuiEvent::RightButtonDown}, this,
             &CPanelConfirmation::OnWayBack);
    // The focus starts on Cancel, and HideCancelButton moves it to OK if Cancel goes.
    SetActiveControl(&m_ButtonCancel, Silently);
    CGuiMouseInfo::ShowMouseCursor();
}

// Defined here because destroying the unique_ptr needs the full CGamePause, which the header only
// declares.
CPanelConfirmation::~CPanelConfirmation() = default;

CPanelConfirmation& CPanelConfirmation::OpenFresh() {
    // The manager's place for this type is emptied first, so that Open makes a new box instead of
    // finding the old one.
    CGuiPanel* below = Gui().ExchangePanel(Type, nullptr);
    auto* box = Gui().Open<CPanelConfirmation>();
    box->m_boxBelow = below;
    return *box;
}

void CPanelConfirmation::SetToBeDeleted(RemovalTime time) {
    CGuiPanel::SetToBeDeleted(time);
    // Only the box on top gives its place back to the one below. A lower box that goes must not
    // displace the top one.
    if (Gui().GetPanel(Type) == this)
        Gui().ExchangePanel(Type, m_boxBelow);
}

CPanelConfirmation& CPanelConfirmation::Ask(uint32_t strRef) {
    CPanelConfirmation& box = OpenFresh();
    box.SetTextLabel(strRef);
    return box;
}

CPanelConfirmation& CPanelConfirmation::Ask(const CExoString& text) {
    CPanelConfirmation& box = OpenFresh();
    box.SetTextLabel(text);
    return box;
}

CPanelConfirmation& CPanelConfirmation::Tell(uint32_t strRef) {
    CPanelConfirmation& box = Ask(strRef);
    // The box was measured with Cancel visible. Hiding it only centres OK and leaves the width as
    // it is.
    box.HideCancelButton(true);
    return box;
}

CPanelConfirmation& CPanelConfirmation::Tell(const CExoString& text) {
    CPanelConfirmation& box = Ask(text);
    box.HideCancelButton(true);
    return box;
}

// Fetching the text also lets the achievements see it.
void CPanelConfirmation::SetTextLabel(uint32_t strRef) {
    m_LabelConfirmation.m_Text.m_Params.SetStrRef(strRef);
    InitSize();
}

void CPanelConfirmation::SetTextLabel(const CExoString& text) {
    m_LabelConfirmation.m_Text.m_Params.SetText(text);
    InitSize();
}

void CPanelConfirmation::HideCancelButton(bool hide) {
    // The flag equals hide exactly when there is something to change: a visible button to hide, or
    // a hidden one to show.
    if (m_ButtonCancel.m_nFlags.visible != hide)
        return;
    m_ButtonCancel.m_nFlags.visible = !hide;
    if (hide && m_pActiveControl == &m_ButtonCancel)
        SetActiveControl(&m_ButtonOk, Silently);
    RecenterButtons();
}

void CPanelConfirmation::DoAutoPause() {
    // A second call keeps the first pause, which lasts as long as the box owns it.
    if (!m_pGamePause)
        m_pGamePause = std::make_unique<CGamePause>();
    IgnoreEarlyPresses();
}

void CPanelConfirmation::InitSize() {
    CGuiLabel& label = m_LabelConfirmation;
    const int textWidth = WidthOfFewestLines(label.m_Text, WidestText);
    // The label gets its final text width before the height is measured, as line breaks depend on
    // the width.
    Resize(label, textWidth, label.m_Extent.height);
    Resize(label, textWidth + TextSlack, HeightOfText(label.m_Text) + TextSlack);

    int buttonsWidth = m_ButtonOk.m_Extent.width + 4 * m_pBackground->m_Params.GetBorderDim();
    if (m_ButtonCancel.m_nFlags.visible)
        buttonsWidth += m_ButtonCancel.m_Extent.width;
    const int width = std::max(label.m_Extent.width + 2 * Margin, buttonsWidth);
    Resize(*this, width, m_Extent.height);
    // The box's new width must be set before this, because RecenterButtons divides it. The height
    // comes last, from where OK has landed: with OK's bottom at 140, the box is 160 high.
    MoveTo(label, (width - label.m_Extent.width) / 2, label.m_Extent.top);
    RecenterButtons();

    const int height = m_ButtonOk.m_Extent.Bottom() + Margin;
    SetExtent({(CManagerVorlings::ScreenWidth - width) / 2, (CManagerVorlings::ScreenHeight - height) / 2,
               width, height});
}

void CPanelConfirmation::RecenterButtons() {
    const int top = m_LabelConfirmation.m_Extent.Bottom() + ButtonGap;
    const int okWidth = m_ButtonOk.m_Extent.width;
    if (m_ButtonCancel.m_nFlags.visible) {
        // Three equal gaps. In a box of 400 with buttons of 100 and 120, each gap is 60: OK starts
        // at 60, Cancel at 220, and 60 remain at the right.
        const int gap = (m_Extent.width - okWidth - m_ButtonCancel.m_Extent.width) / 3;
        MoveTo(m_ButtonOk, gap, top);
        MoveTo(m_ButtonCancel, okWidth + 2 * gap, top);
    } else {
        MoveTo(m_ButtonOk, (m_Extent.width - okWidth) / 2, top);
        MoveTo(m_ButtonCancel, m_ButtonCancel.m_Extent.left, top);
    }
}

void CPanelConfirmation::Close() {
    Gui().DeletePanel(this);
    if (m_bMiniGameOffer)
        Gui().DeletePanel(Panel::Static); // the picture behind the offer
}

// This presses a button, so that whoever asked gets the answer.
void CPanelConfirmation::OnWayBack(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    ConsumeEvent();
    CGuiButton& button = m_ButtonCancel.m_nFlags.visible ? m_ButtonCancel : m_ButtonOk;
    button.HandleInputEvent(GuiEvent::Accept, GuiPress);
}

void CPanelConfirmation::OnSelectButton(CGuiControl*, long value) {
    if (!IsPositive(value))
        return;
    // The fields are still read after this, so DeletePanel must not free the box at once.
    Close();
    if (m_bMiniGameOffer && Player())
        CCampaign::StartStoryMiniGame(m_nMiniGameGroup, m_sDestArea, m_sDestWaypoint);
}

void CPanelConfirmation::OnBackButton(CGuiControl*, long value) {
    // A hidden Cancel button can't answer, even if an event reaches it.
    if (!IsPositive(value) || !m_ButtonCancel.m_nFlags.visible)
        return;
    Close();

    CGameObject* offerer = FindObject(m_oidTransitionTrigger);
    // The first of script, trigger and destination that is present wins, and the others are
    // ignored. The destination needs both an area and a waypoint.
    if (CExoString script = m_ScriptOnCancel.GetResRefStr(); !script.IsEmpty()) {
        Scripts().RunScript(&script, CObjectId::INVALID_OID, false);
    } else if (CTrigger* trigger = offerer ? offerer->AsCTrigger() : nullptr) {
        trigger->m_bRandomEncounter = false;
        trigger->OnEnterAreaTransition();
    } else if (Campaign() && !m_sDestArea.IsEmpty() && !m_sDestWaypoint.IsEmpty()) {
        Campaign()->SetPendingNewArea(m_sDestArea.LowerCase(), m_sDestWaypoint.LowerCase());
    }
}
