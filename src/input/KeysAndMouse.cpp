/*
 * Gathers key, button, motion and wheel events between polls and turns them into one steady
 * picture per poll. Handle passes presses and releases to Change, which notes what is down now and
 * what was pressed since the last poll. Poll combines the two and publishes the result through
 * g_KeyState and g_MouseState, so readers see a change only once Poll has run.
 */
#include "input/KeysAndMouse.h"

#include "input/InputSettings.h"
#include "input/LastDevice.h"
#include "input/touch/TouchTracker.h"
#include "platform/app/Application.h"
#include "platform/app/Sdl.h"
#include "platform/win32/input/DirectInput.h"

#include <SDL_events.h>

static uint32_t CodeOfButton(int button) {
    switch (button) {
    case SDL_BUTTON_LEFT:
        return KeyCode::LeftMouse;
    case SDL_BUTTON_RIGHT:
        return KeyCode::RightMouse;
    case SDL_BUTTON_MIDDLE:
        return KeyCode::MiddleMouse;
    case SDL_BUTTON_X1:
        return KeyCode::FourthMouse;
    default:
        return KeyCode::None;
    }
}

KeysAndMouse::KeysAndMouse() {
    Tovan::Tovan_AppIOS::Inst().AddEventHandler(HandleEvent, this, false);
    g_MouseState = &m_mouse;
}

KeysAndMouse::~KeysAndMouse() {
    Tovan::Tovan_AppIOS::Inst().RemoveEventHandler(HandleEvent, this);
    g_MouseState = nullptr;
    g_KeyState = {};
}

bool KeysAndMouse::HandleEvent(const SDL_Event& event, void* self) {
    static_cast<KeysAndMouse*>(self)->Handle(event);
    return true;
}

void KeysAndMouse::Handle(const SDL_Event& event) {
    switch (event.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        if (!event.key.repeat)
            Change(PLX::SDL::ScancodeToDirectInputKey(event.key.keysym.scancode), event.type == SDL_KEYDOWN);
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
        // SDL also reports a finger as a mouse button, and such an event ends at the first test
        // without reaching ProcessPointerEvent. A left button that works a touch control gets
        // TouchCode too, on its release as on its press, so it doesn't set off the player's
        // binding for that button.
        const bool touches =
            event.button.which == SDL_TOUCH_MOUSEID ||
            (event.button.button == SDL_BUTTON_LEFT && Tovan::ProcessPointerEvent(event.button));
        Change(touches ? TouchCode : CodeOfButton(event.button.button), event.type == SDL_MOUSEBUTTONDOWN);
        break;
    }
    case SDL_MOUSEMOTION:
        if (event.motion.which != SDL_TOUCH_MOUSEID) {
            m_motionSincePoll.x += event.motion.xrel;
            m_motionSincePoll.y += event.motion.yrel;
        }
        break;
    case SDL_MOUSEWHEEL:
        m_motionSincePoll.wheel += event.wheel.y;
        break;
    case SDL_WINDOWEVENT:
        // The releases go to another window now, and motion over ours meanwhile isn't meant for the camera.
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST ||
            event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) {
            m_down = m_pressedSincePoll = m_waiting = {};
            m_motionSincePoll = {};
            TouchTracker::Instance().ForgetPointer();
        }
        break;
    }
}

void KeysAndMouse::Change(uint32_t code, bool down) {
    if (code == KeyCode::None)
        return;
    const bool wasDown = m_down[code];
    m_down[code] = down;
    // A release only clears m_down. The press stays in m_pressedSincePoll, which is how a short
    // tap reaches the next poll.
    if (!down || wasDown)
        return;
    // Escape takes back what was pressed before it, so the game must see that first.
    if (code == DIK_ESCAPE && !m_pressedSincePoll[code] && m_pressedSincePoll.any())
        m_waiting[code] = true;
    m_pressedSincePoll[code] = true;
    if (code != TouchCode)
        g_lastInputDevice = InputDevice::KeysAndMouse;
}

void KeysAndMouse::Poll() {
    // Two presses without a poll between them would look like one that lasts. So the second waits for a poll in which
    // the key is up.
    const auto waiting = std::exchange(m_waiting, {}) | (m_pressedSincePoll & m_polled);
    // What waits stays noted as pressed and so shows up one poll later. A key that was seen down,
    // then released and pressed again, reads as up in this poll and as down in the next, even if
    // it has been let go by then.
    const auto pressed = std::exchange(m_pressedSincePoll, waiting);
    m_polledBefore = std::exchange(m_polled, (m_down | pressed) & ~waiting);
    m_previousKeys = g_KeyState;
    for (uint32_t key = 0; key < g_KeyState.size(); ++key)
        g_KeyState[key] = m_polled[key] ? KeyDown : 0;
    m_mouse = std::exchange(m_motionSincePoll, {});
    // The codes from LeftMouse on, 256 to 259, have the same order as the buttons array.
    for (uint32_t button = 0; button < m_mouse.buttons.size(); ++button)
        m_mouse.buttons[button] = m_polled[KeyCode::LeftMouse + button] ? KeyDown : 0;
}
