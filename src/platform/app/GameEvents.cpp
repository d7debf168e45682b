#include "platform/app/GameEvents.h"

#include "platform/Hooks.h"
#include "platform/app/Application.h"
#include "platform/app/Sdl.h"

#include <SDL_events.h>
#include <SDL_timer.h>

bool g_FocusLost = false;
int g_PauseButtonPressedFrames = 0;
bool g_ControllerReset = false;
bool g_BackButtonEvent = false;
bool g_YButtonPressedEvent = false;

namespace Tovan {

namespace {
bool AsksToClose(const SDL_Event& event) {
    return event.type == SDL_QUIT ||
           (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_CLOSE);
}

bool BringsFocus(const SDL_Event& event) {
    return event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED;
}

// Whether an event of the kind is being handled or waits in the queue.
bool IsDue(const SDL_Event& current, bool (*kind)(const SDL_Event&)) {
    struct Search {
        bool (*kind)(const SDL_Event&);
        bool found;
    } search{kind, kind(current)};
    const auto look = [](void* data, SDL_Event* event) {
        auto& search = *static_cast<Search*>(data);
        search.found = search.found || search.kind(*event);
        return 1; // Every event stays in the queue.
    };
    SDL_FilterEvents(look, &search);
    return search.found;
}

// The game stands still while the player is elsewhere. The event filter notes the return of the focus, except
// when its event came before the loss was handled. A wish to close the game must get through.
void WaitForFocus(const SDL_Event& event) {
    constexpr int kMilliseconds = 10;
    auto& app = Tovan_AppIOS::Inst();
    while (g_FocusLost && !IsDue(event, AsksToClose)) {
        if (IsDue(event, BringsFocus)) {
            app.InternalFocus(true);
            return;
        }
        SDL_Delay(kMilliseconds);
        SDL_PumpEvents();
        app.RunUITasks();
    }
}

void OnKeyDown(const SDL_KeyboardEvent& event) {
    const int key = PLX::SDL::ScancodeToDirectInputKey(event.keysym.scancode);
    if (!Hooks().virtualKeyboardKey(key, event.keysym.mod & KMOD_SHIFT))
        SDL_StopTextInput();
}

void OnButtonDown(int button) {
    constexpr int kFramesPressed = 2;
    if (button == SDL_CONTROLLER_BUTTON_Y)
        g_YButtonPressedEvent = true;
    else if (button == SDL_CONTROLLER_BUTTON_BACK)
        g_BackButtonEvent = true;
    else if (button == SDL_CONTROLLER_BUTTON_START)
        g_PauseButtonPressedFrames = kFramesPressed;
}
} // namespace

bool AppEvent(const SDL_Event& event, void*) {
    return PreProcessEvent(event);
}

bool PreProcessEvent(const SDL_Event& event) {
    WaitForFocus(event);
    switch (event.type) {
    case SDL_KEYDOWN:
        OnKeyDown(event.key);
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
