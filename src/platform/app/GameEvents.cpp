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
constexpr int FramesPressed = 2; // for which one press of the pause button counts

void OnKeyDown(const SDL_KeyboardEvent& event) {
    if (!Hooks().virtualKeyboardKey(PLX::SDL::UsKeycodeToDirectInputKey(event.keysym.sym)))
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
    case SDL_TEXTINPUT:
        Hooks().textTyped(event.text.text);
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
        // This hides the system's keyboard. Without one, a real keyboard must still be able to type.
        if (SDL_IsScreenKeyboardShown(SDL_GetKeyboardFocus()))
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
