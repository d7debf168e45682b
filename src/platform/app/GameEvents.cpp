#include "platform/app/GameEvents.h"

#include "platform/Hooks.h"
#include "platform/app/Sdl.h"

#include <SDL_events.h>
#include <SDL_mouse.h>

bool g_FocusLost = false;
int g_PauseButtonPressedFrames = 0;
bool g_ControllerReset = false;
bool g_BackButtonEvent = false;
bool g_YButtonPressedEvent = false;

namespace Tovan {

namespace {
constexpr int FramesPressed = 2; // by the pause button

// What is typed follows the keyboard's layout. A key with a character that a US keyboard lacks, such as one of
// a Russian keyboard, types by its place.
void OnKeyDown(const SDL_KeyboardEvent& event) {
    int key = PLX::SDL::UsKeycodeToDirectInputKey(event.keysym.sym);
    if (key == 0)
        key = PLX::SDL::ScancodeToDirectInputKey(event.keysym.scancode);
    if (!Hooks().virtualKeyboardKey(key, event.keysym.mod & KMOD_SHIFT))
        SDL_StopTextInput();
}

// While the camera follows the mouse, the pointer can't leave the window by itself. Behind XWayland a desktop that
// shows all its windows takes the pointer away, and leaves the focus here.
void OnWindowEvent(const SDL_WindowEvent& event) {
    if (event.event == SDL_WINDOWEVENT_LEAVE && SDL_GetRelativeMouseMode() && PLX::SDL::IsXWayland())
        g_PauseButtonPressedFrames = FramesPressed;
}

void OnButtonDown(int button) {
    if (button == SDL_CONTROLLER_BUTTON_Y)
        g_YButtonPressedEvent = true;
    else if (button == SDL_CONTROLLER_BUTTON_BACK)
        g_BackButtonEvent = true;
    else if (button == SDL_CONTROLLER_BUTTON_START)
        g_PauseButtonPressedFrames = FramesPressed;
}
} // namespace

bool AppEvent(const SDL_Event& event, void*) {
    return PreProcessEvent(event);
}

bool PreProcessEvent(const SDL_Event& event) {
    switch (event.type) {
    case SDL_KEYDOWN:
        OnKeyDown(event.key);
        return true;
    case SDL_WINDOWEVENT:
        OnWindowEvent(event.window);
        return true;
    case SDL_CONTROLLERBUTTONDOWN:
        OnButtonDown(event.cbutton.button);
        return true;
    case SDL_CONTROLLERDEVICEADDED:
        g_ControllerReset = true;
        return true;
    case SDL_CONTROLLERDEVICEREMOVED:
        g_PauseButtonPressedFrames = 5;
        g_ControllerReset = true;
        return true;
    case SDL_FINGERDOWN:
        if (SDL_IsTextInputActive())
            SDL_StopTextInput();
        Hooks().touch(event);
        return false;
    case SDL_FINGERUP:
    case SDL_FINGERMOTION:
        Hooks().touch(event);
        return false;
    default:
        return true;
    }
}

void ShowVirtualKeyboard(bool show) {
    if (show)
        SDL_StartTextInput();
    else
        SDL_StopTextInput();
}

} // namespace Tovan
