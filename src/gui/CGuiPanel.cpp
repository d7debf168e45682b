/*
 * Runs a panel from its creation to its removal: it keeps the list of controls, passes events on
 * to them, draws them and holds back the game's input and scene while needed. The order of
 * m_Controls is the order of drawing, so hit tests walk it backwards to find the topmost control
 * first. Handlers may delete panels and controls, so the code guards its pointers around calls to
 * them.
 */
#include "gui/CGuiPanel.h"

#include "engine/gui/ZypGUI.h"
#include "gui/CGuiManager.h"
#include "gui/CPreventGameFromDrawing.h"
#include "gui/Hooks.h"
#include "gui/controls/CGuiControl.h"
#include "gui/drawables/CGuiBorder.h"
#include "input/CInputTypeManager.h"

#include <algorithm>

CGuiPanel::CGuiPanel(CGuiManager* manager)
    : m_pManager(manager)
    , m_pBackground(std::make_unique<CGuiBorder>()) {}

CGuiPanel::~CGuiPanel() {
    StopLoadFromLayout();
    // The mouse record and the capture hold plain pointers, which would dangle if they weren't
    // cleared here.
    if (CGuiManager::m_MouseInfo.m_pTargetPanel == this)
        CGuiManager::m_MouseInfo.m_pTargetPanel = nullptr;
    if (CGuiMouseInfo::g_pMouseCapture == this)
        CGuiMouseInfo::ReleaseMouse(this);
    if (m_pManager)
        m_pManager->RemovePanel(this);
}

void CGuiPanel::AddControl(CGuiControl* control) {
    if (!control || m_Controls.Contains(control))
        return;
    control->m_pParent = this;
    m_Controls.Add(control);
}

void CGuiPanel::RemoveControl(CGuiControl* control) {
    if (!control || !m_Controls.Contains(control))
        return;
    m_Controls.Remove(control);
    // The base version is enough, as the control has already left the list.
    CGuiObject::ForgetControl(control);
    control->m_pParent = nullptr;
}

void CGuiPanel::ForgetControl(CGuiControl* control) {
    CGuiObject::ForgetControl(control);
    // Leaves a gap instead of closing it, so the other controls keep their indexes, even while
    // DrawControls is walking the list.
    std::ranges::replace(m_Controls, control, nullptr);
}

void CGuiPanel::BringControlToFront(CGuiControl* control) {
    const auto place = std::ranges::find(m_Controls, control);
    if (place == m_Controls.end())
        return CExoDebug::Warning(__LINE__, __FILE__,
                                  "CGuiPanel::BringControlToFront - control is not a part of the panel");
    // Moves one control to the end and keeps the order of the rest: A, B, C becomes B, C, A when A
    // comes to the front.
    std::rotate(place, place + 1, m_Controls.end());
}

void CGuiPanel::SendControlToBack(CGuiControl* control) {
    const auto place = std::ranges::find(m_Controls, control);
    if (place == m_Controls.end())
        return CExoDebug::Warning(__LINE__, __FILE__,
                                  "CGuiPanel::SendControlToBack - control is not a part of the panel");
    // The reverse: A, B, C becomes C, A, B when C goes to the back.
    std::rotate(m_Controls.begin(), place, place + 1);
}

void CGuiPanel::SetActiveControl(CGuiControl* control, GuiSoundChoice sound) {
    if (control == m_pActiveControl)
        return;
    // While FocusOut is handled, the old control is still the active one. By FocusIn the new one
    // has taken its place.
    if (m_pActiveControl)
        m_pActiveControl->HandleInputEvent(GuiEvent::FocusOut, GuiPress);
    m_pActiveControl = control;
    if (!control)
        return;
    // Read before FocusIn, so that the control isn't touched after its handler has run.
    const GuiSound selectSound = control->m_nSelectSound;
    control->HandleInputEvent(GuiEvent::FocusIn, GuiPress);
    if (sound && m_pManager)
        m_pManager->PlayGuiSound(selectSound);
}

void CGuiPanel::ResChangeUpdate() {
    for (CGuiControl* control : m_Controls)
        if (control)
            control->ResChangeUpdate();
}

CGuiControl* CGuiPanel::ControlConcerned(GuiEvent id) {
    if (!IsPointerAction(id) && !IsPointerEvent(id))
        return m_pActiveControl;
    // The holder of the capture comes first, even when the pointer is over another control.
    CGuiObject* object = m_pCapturedObject ? m_pCapturedObject : m_pMouseOverObject;
    return object ? object->AsCGuiControl() : nullptr;
}

void CGuiPanel::HandleInputEvent(GuiEvent id, long value) {
    // Both are chosen before the panel's handler runs and tested after it. If the handler deleted
    // either one, the event ends there.
    const SafePointer<CGuiPanel> self = this;
    const SafePointer<CGuiControl> control = ControlConcerned(id);
    // Set anew for each event, since ConsumeEvent clears it for the current one only.
    m_nState.forwardToControl = true;
    if (const CGuiControlEvent* event = FindEvent(id))
        event->Call(control, value);
    if (self && control && m_nState.forwardToControl)
        control->HandleInputEvent(id, value);
}

CGuiObject* CGuiPanel::HitCheckMouse(int x, int y) {
    // Cleared first, so that no control stays marked once the pointer has left the panel.
    m_pMouseOverObject = nullptr;
    if (!CGuiObject::HitCheckMouse(x, y))
        return nullptr;
    // Stops at the first visible control that is hit. Controls use coordinates inside the panel:
    // for a panel at 100, an x of 130 is tested as 30.
    for (int index = m_Controls.GetCount() - 1; index >= 0 && !m_pMouseOverObject; --index)
        if (CGuiControl* control = m_Controls[index]; control && control->m_nFlags.visible)
            m_pMouseOverObject = control->HitCheckMouse(x - m_Extent.left, y - m_Extent.top);
    // The result is the panel even when a control was hit; the control is left in
    // m_pMouseOverObject.
    return this;
}

void CGuiPanel::CaptureMouse(CGuiObject* child) {
    m_pCapturedObject = child;
    // The capture has two levels: the global pointer names the panel, and the panel remembers the
    // child.
    CGuiMouseInfo::g_pMouseCapture = this;
}

void CGuiPanel::ReleaseMouse(CGuiObject*) {
    m_pCapturedObject = nullptr;
    CGuiMouseInfo::ReleaseMouse(this);
}

bool CGuiPanel::TakesInput() {
    return !m_nState.layoutMissing && (m_bReceiveInputWhenHidden || GetVisible());
}

void CGuiPanel::GrabInput() {
    // The grab lasts as long as this object, so a second call must not make another.
    if (!m_pInputGrab && !m_nState.layoutMissing)
        m_pInputGrab = std::make_unique<CInputTypeManager>(INPUT_GUI);
}

void CGuiPanel::ReleaseInput() {
    m_pInputGrab.reset();
}

void CGuiPanel::StartGameDrawing() {
    m_pPreventGameFromDrawing.reset();
}

void CGuiPanel::SetVisible(bool visible) {
    m_nState.visible = visible;
    if (m_pManager)
        m_pManager->DetermineNeedToDraw();

    // Clearing a flag takes effect at the next call, even one that hides the panel. Setting it
    // takes effect only when the panel is shown.
    if (!m_bPreventGameDrawing)
        StartGameDrawing();
    else if (visible && !m_pPreventGameFromDrawing && !m_nState.layoutMissing)
        m_pPreventGameFromDrawing = std::make_unique<CPreventGameFromDrawing>();

    if (!m_bGrabInput)
        ReleaseInput();
    else if (visible)
        GrabInput();
}

void CGuiPanel::SetToBeDeleted(RemovalTime time) {
    m_nState.deferredRemoval = time == AfterDrawing;
    m_nState.removal = DELETE_ME;
    // The scene may be drawn again from now on, before the panel is really gone. The input grab
    // isn't released here.
    StartGameDrawing();
}

CExoString CGuiPanel::GetFullScreenBG() {
    const auto& names = CGuiManager::FULLSCREEN_BGS;
    return m_nFullScreenBG < names.size() ? names[m_nFullScreenBG] : "";
}

void CGuiPanel::SetExtent(const CGuiExtent& extent) {
    m_Extent = extent;
    // The background is drawn inside the panel's own viewport, so its corner is 0, 0.
    m_pBackground->SetExtent({0, 0, extent.width, extent.height});
}

void CGuiPanel::PostCreation() {
    if (m_nTutorial)
        g_guiHooks.showTutorial(m_nTutorial);
}

void CGuiPanel::Update(float dt) {
    LeaveIfUnusable();
    if (m_fSelfDestroyTimer > 0) {
        // Stopping at exactly 0 makes the test below true once: 0.05 left and a step of 0.1 give
        // 0, and 0 then counts as off.
        m_fSelfDestroyTimer = std::max(m_fSelfDestroyTimer - dt, 0.0f);
        if (m_fSelfDestroyTimer == 0 && m_pManager)
            m_pManager->DeletePanel(this);
    }
    // Runs even after DeletePanel was called above, so the panel has to outlive that call.
    m_EventScheduler.Update(this, dt);
}

// The player can't close what they can't see, and such a screen may have paused the game.
void CGuiPanel::LeaveIfUnusable() {
    if (!m_nState.layoutMissing || m_askedToLeave || m_nState.removal != KEEP_ME || !m_pManager)
        return;
    // Only a panel that takes the input or is modal has to go. The flag makes it ask once.
    m_askedToLeave = m_bGrabInput || m_pManager->GetPosInModalStack(this) >= 0;
    if (m_askedToLeave)
        m_pManager->DeletePanel(this);
}

bool CGuiPanel::IsOnScreen() const {
    return m_pManager && m_Extent.Right() >= 0 && m_Extent.Bottom() >= 0 &&
           m_Extent.left < m_pManager->m_nScreenWidth && m_Extent.top < m_pManager->m_nScreenHeight;
}

void CGuiPanel::Draw(float dt) {
    if (!m_nState.toBeDrawn || !IsOnScreen() || m_fAlpha <= 0)
        return;
    const auto [left, top, width, height] = m_Extent;
    // Without a viewport nothing is drawn, and there is none to close.
    if (!ZypGUISetupViewport(left, top, width, height, m_Color, false, m_fAlpha))
        return;
    DrawBeforeAllControls(dt);
    m_pBackground->Draw(dt);
    DrawControls(dt);
    DrawAfterAllControls(dt);
    ZypGUICloseViewport();
}

void CGuiPanel::DrawControls(float dt) {
    // A control may add others or take some away.
    const int count = m_Controls.GetCount();
    // Controls added during the loop wait for the next frame, and the smaller count keeps the
    // index inside a list that has shrunk.
    for (int index = 0; index < std::min(count, m_Controls.GetCount()); ++index) {
        CGuiControl* control = m_Controls[index];
        if (control && control->m_nFlags.visible)
            control->Draw(dt);
        else if (control)
            control->Update(dt);
    }
}
