#include "platform/app/Sdl.h"

#include "platform/app/Application.h"
#include "platform/app/SdlKeys.h"
#include "platform/app/Strings.h"
#include "platform/sound/Mixer.h"

#include <SDL.h>

namespace PLX::SDL {

namespace {
unsigned theGlContextCount = 0;

PLX_AppBase& App() {
    return Tovan::Tovan_AppIOS::Inst();
}

// On a desktop, focus and suspension arrive only as window events. Minimising counts as going into the
// background, which is when the game saves.
void WatchWindow(const SDL_WindowEvent& event) {
    switch (event.event) {
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        App().InternalFocus(true);
        break;
    case SDL_WINDOWEVENT_MINIMIZED:
        App().InternalSuspend(true);
        break;
    case SDL_WINDOWEVENT_RESTORED:
        App().InternalSuspend(false);
        break;
    default:
        break;
    }
}

// Sees each event when it enters SDL's queue; 0 drops it.
int EventFilter(void*, SDL_Event* event) {
    switch (event->type) {
    case SDL_APP_TERMINATING:
        App().Exit(0, false, nullptr);
    case SDL_APP_WILLENTERBACKGROUND:
        App().InternalFocus(false);
        return 1;
    case SDL_APP_DIDENTERBACKGROUND:
        App().InternalSuspend(true);
        return 1;
    case SDL_APP_WILLENTERFOREGROUND:
        App().InternalSuspend(false);
        return 1;
    case SDL_APP_DIDENTERFOREGROUND:
        App().InternalFocus(true);
        return 1;
    case SDL_WINDOWEVENT:
        WatchWindow(event->window);
        return 1;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        NoteKey(event->key.keysym.scancode, event->key.state == SDL_PRESSED);
        return 1;
    case SDL_KEYMAPCHANGED:
        UpdateKeyMap();
        return 0;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        return event->button.button != 0;
    default:
        return 1;
    }
}

void SetColourBits() {
    for (const SDL_GLattr channel : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE})
        SDL_GL_SetAttribute(channel, 8);
}
} // namespace

void Init() {
    SDL_SetHint(SDL_HINT_VIDEO_MINIMIZE_ON_FOCUS_LOSS, "0");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    // Without this list SDL falls back to its off-screen driver when there is no display. SDL_VIDEODRIVER
    // overrides it.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland,KMSDRM");
    SDL_SetEventFilter(EventFilter, nullptr);
    if (SDL_Init(SDL_INIT_TIMER | SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER | SDL_INIT_EVENTS) != 0) {
        SDL_LogCritical(SDL_LOG_CATEGORY_APPLICATION, "There is no display to open a window on: %s",
                        SDL_GetError());
        PLX_Internal_Fatal(__func__, __FILE__, __LINE__);
    }

    // SDL begins with text input on, and an input method would then keep the keys that steer the hero.
    SDL_StopTextInput();

    // These attributes must be set before the window is created, which is earlier than the context. OpenGL ES 2 is all
    // that we need; a driver that has more gives its newest version.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_EGL, 1);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SetColourBits();
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);

    InitKeyTables();
}

void Quit() {
    Sound::Mixer::ReleaseSpeakers();
    SDL_Quit();
}

void* CreateGlContext(SDL_Window* window, int depthBits, int stencilBits, int, bool) {
    SetColourBits();
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, depthBits);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, stencilBits);
    ++theGlContextCount;
    return SDL_GL_CreateContext(window);
}

unsigned GetGlContextCount() {
    return theGlContextCount;
}

bool GetUseCoreProfile() {
    return true;
}

} // namespace PLX::SDL
