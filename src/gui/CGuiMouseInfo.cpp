/*
 * Turns the cursor position and the state of the buttons into events for one panel. Update must
 * run first: it rebuilds the flags of the frame and picks the target panel, and DoMouseEvents then
 * reads both to send the events. The flags last for one frame, while the target and the progress
 * of a double click carry over to later ones.
 */
#include "gui/CGuiMouseInfo.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/ZyphraWindow.h"
#include "gui/CGuiManager.h"
#include "gui/CGuiPanel.h"
#include "gui/Hooks.h"
#include "gui/TapTargeting.h"
#include "gui/controls/CGuiControl.h"
#include "input/CActionTrigger.h"
#include "input/KeysAndMouse.h"
#include "platform/win32/input/DirectInput.h"
#include "platform/win32/user/User.h"
#include "platform/win32/window/Window.h"

#include <utility>

namespace {

constexpr uint32_t DoubleClickMilliseconds = 250;

uint32_t ReadModifiers() {
    // The left and right keys count as one modifier, and only the KeyDown bit of their state
    // matters.
    const auto either = [](int left, int right) { return (g_KeyState[left] | g_KeyState[right]) & KeyDown; };
    return (either(DIK_LSHIFT, DIK_RSHIFT) ? CGuiMouseInfo::Shift : 0u) |
           (either(DIK_LCONTROL, DIK_RCONTROL) ? CGuiMouseInfo::Control : 0u) |
           (either(DIK_LMENU, DIK_RMENU) ? CGuiMouseInfo::Alt : 0u);
}

// The control or the row that the last hit test found in the panel, or the panel itself. Null for null.
const CGuiObject* FindInnermost(const CGuiObject* object) {
    while (object && object->m_pMouseOverObject)
        object = object->m_pMouseOverObject;
    return object;
}

} // namespace

CGuiMouseInfo::CGuiMouseInfo()
    : m_nCenterX(g_nScreenWidth / 2)
    , m_nCenterY(g_nScreenHeight / 2) {}

// Without triggers the wheel, the modifiers and m_bPrimaryDown keep their earlier values. In a
// frame where nothing happened the target stays as it was and no hit test is made.
void CGuiMouseInfo::Update(const CActionTrigger* triggers) {
    m_nFlags = m_nReleased = 0;
    ReadPosition();
    if (triggers)
        ReadButtons(triggers);
    if (!m_nFlags && !m_nReleased)
        return;
    // A capture wins over the hit test, so a drag keeps sending to its panel after the pointer has
    // left it.
    if (g_pMouseCapture)
        m_pTargetPanel = g_pMouseCapture->AsCGuiPanel();
    else if (CGuiManager* manager = CGuiManager::Current())
        manager->HitCheckMouse(m_nX, m_nY, &m_pTargetPanel);
}

void CGuiMouseInfo::ReadPosition() {
    POINT cursor{};
    WINDOWINFO window{};
    GetCursorPos(&cursor);
    GetWindowInfo(hWnd, &window);
    MouseXold = std::exchange(MouseX, cursor.x - window.rcClient.left);
    MouseYold = std::exchange(MouseY, cursor.y - window.rcClient.top);
    // Divides by the scale of the screen and drops the fraction: with a scale of 2, pixel 101
    // becomes 50. Motion is judged in pixels, so Moved can be set while m_nX and m_nY stay the
    // same.
    m_nX = static_cast<int32_t>(static_cast<float>(MouseX) / g_ScrXScale);
    m_nY = static_cast<int32_t>(static_cast<float>(MouseY) / g_ScrYScale);
    if (MouseX != MouseXold || MouseY != MouseYold) {
        m_nFlags |= Moved;
        g_guiHooks.pointerMoved();
    }
}

void CGuiMouseInfo::ReadButtons(const CActionTrigger* triggers) {
    for (const auto& [action, button] : {std::pair{GuiAction::PrimaryButton, Primary},
                                         {GuiAction::MiddleButton, Middle},
                                         {GuiAction::SecondaryButton, Secondary}}) {
        const int32_t state = triggers[action].m_nValue;
        if (state == ACTION_PRESSED)
            m_nFlags |= button;
        else if (state == ACTION_RELEASED)
            m_nReleased |= button;
        else if (state == ACTION_HELD)
            m_nHeld |= button;
    }
    // m_nHeld is never cleared here, so whether the button is down now has to come from this
    // frame's state.
    const int32_t primary = triggers[GuiAction::PrimaryButton].m_nValue;
    m_bPrimaryDown = primary == ACTION_PRESSED || primary == ACTION_HELD;
    m_nWheel = triggers[GuiAction::WheelUp].m_nValue + triggers[GuiAction::WheelDown].m_nValue;
    if (m_nWheel != 0)
        m_nFlags |= WheelTurned;
    m_nModifiers = ReadModifiers();
}

void CGuiMouseInfo::DoMouseEvents() {
    PickTappedTarget();
    if (!m_pTargetPanel)
        return;
    if (m_nFlags & Moved) {
        Send(GuiEvent::MouseMove);
        ForgetOldClick();
    }
    // Each step goes through Send, which tests the target again, because the handler of an earlier
    // step may have cleared it.
    if (m_nFlags & WheelTurned)
        Send(GuiEvent::Wheel);
    SendPrimaryButton();
    if (m_nFlags & Secondary)
        Send(GuiEvent::RightButtonDown);
    if (m_nReleased & Secondary)
        Send(GuiEvent::RightButtonUp);
    if (m_nFlags & Middle)
        Send(GuiEvent::MiddleButtonDown);
    if (m_nReleased & Middle)
        Send(GuiEvent::MiddleButtonUp);
}

// An earlier event of this frame may have deleted the panel.
void CGuiMouseInfo::Send(GuiEvent id) {
    const bool isPress =
        id == GuiEvent::LeftButtonDown || id == GuiEvent::MiddleButtonDown || id == GuiEvent::RightButtonDown;
    // A panel that the player can't have seen yet gets no presses, but releases, motion and the
    // wheel still reach it. The destructor of a panel clears m_pTargetPanel, which is what makes
    // the null test work.
    if (m_pTargetPanel && (m_pTargetPanel->IsSeen() || !isPress))
        m_pTargetPanel->HandleInputEvent(id, PointerValue());
}

// Quick clicks on two things aren't a double click on the second, which may lie in a panel that the first has
// opened under the pointer.
void CGuiMouseInfo::SendPrimaryButton() {
    // The count starts at -1. A press makes it 0, the release 1, the second press 2 and the second
    // release 3, which is SecondRelease and sends the double click. A press on another object
    // first sets it back to -1.
    if (m_nFlags & Primary) {
        // Looked up before the press is sent, since its handler may change what lies under the
        // pointer.
        const CGuiObject* clicked = FindInnermost(m_pTargetPanel);
        if (std::exchange(m_pClickedObject, clicked) != clicked)
            m_nClickCount = NoClick;
        Send(GuiEvent::LeftButtonDown);
        m_nLastClickTime = g_guiHooks.tickCount();
        ++m_nClickCount;
    } else if (m_nReleased & Primary) {
        Send(GuiEvent::LeftButtonUp);
        // The count is NoClick here if the button was held for too long, so that such a release
        // doesn't count as half of a double click.
        if (m_nClickCount == NoClick)
            return;
        m_nLastClickTime = g_guiHooks.tickCount();
        if (++m_nClickCount >= SecondRelease) {
            m_nClickCount = NoClick;
            Send(GuiEvent::DoubleClick);
        }
    } else {
        ForgetOldClick();
    }
}

void CGuiMouseInfo::ForgetOldClick() {
    // The time runs from the last press or release, not from the first click. The subtraction is
    // unsigned, so it stays right when the tick count wraps round to 0.
    if (g_guiHooks.tickCount() - m_nLastClickTime > DoubleClickMilliseconds)
        m_nClickCount = NoClick;
}

// Goes up through the parents of a control and takes off the corner of each. For a control at 20
// in a panel at 100, an x of 150 becomes 50 and then 30. Null ends the climb and changes nothing.
void CGuiMouseInfo::GetGUILocalCoords(CGuiObject* object, int& x, int& y) {
    if (!object)
        return;
    if (const CGuiControl* control = object->AsCGuiControl())
        GetGUILocalCoords(control->m_pParent, x, y);
    x -= object->m_Extent.left;
    y -= object->m_Extent.top;
}

GuiPoint CGuiMouseInfo::PositionIn(CGuiObject* object) const {
    GuiPoint point{m_nX, m_nY};
    GetGUILocalCoords(object, point.x, point.y);
    return point;
}

void CGuiMouseInfo::ReleaseMouse(CGuiObject* holder) {
    if (g_pMouseCapture != holder)
        OutputDebugStringA("ReleaseMouse() called for object that doesn't have it captured!\n");
    // A holder that doesn't have the capture can't take it from another, but null ends any
    // capture.
    if (g_pMouseCapture == holder || !holder)
        g_pMouseCapture = nullptr;
}
