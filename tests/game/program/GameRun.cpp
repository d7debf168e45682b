/*
 * Runs the game on the calling thread and a player's script on a second one, and lets the script
 * see and steer the window. RunGame sets up the bundle and the entry point, starts the player's
 * thread and then stays in the app's own loop. The Viewer's methods hop to the UI thread for
 * window and OpenGL work, so the script can call them from its own thread. Key presses, focus
 * changes and the request to quit travel as SDL events.
 */
#include "game/program/GameRun.h"

#include "platform/app/Application.h"
#include "platform/app/WindowsEntry.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/win32/window/Window.h"

#include <SDL.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <thread>

#include <unistd.h>

int WINAPI WinMain(HINSTANCE instance, HINSTANCE previous, LPSTR commandLine, int showFlag);

namespace {

constexpr int Patience = 300'000; // milliseconds, for a machine with much else to do

// The window's size in pixels and what OpenGL holds for it; without a window an empty picture.
Picture ReadWindow() {
    const HWND_Mac* window = HWND_Mac::FromSdlWindow(SDL_GL_GetCurrentWindow());
    if (!window || window->drawableWidth <= 0)
        return {0, 0};
    // The game may have a framebuffer of its own bound. The read needs number 0, the window's, and
    // the old binding has to come back or the game would go on drawing into the wrong target.
    GLint bound = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &bound);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    Picture picture = ReadPicture(window->drawableWidth, window->drawableHeight);
    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(bound));
    return picture;
}

template <class Event>
void Push(Event event) {
    PLX::PLX_OnUIThread([&] {
        event.windowID = SDL_GetWindowID(HWND_Mac::GetMain());
        // SDL_PushEvent takes a whole SDL_Event, so the smaller struct is copied into a zeroed one
        // of full size.
        SDL_Event any{};
        static_assert(sizeof(Event) <= sizeof any);
        std::memcpy(&any, &event, sizeof event);
        SDL_PushEvent(&any);
    });
}

} // namespace

Picture Viewer::Look() {
    return PLX::PLX_OnUIThread(ReadWindow);
}

Picture Viewer::LookUntil(const char* what, bool (*isWanted)(const Picture&)) {
    for (const Uint32 start = SDL_GetTicks(); SDL_GetTicks() - start < Patience;)
        if (Picture picture = Look(); picture.width > 0 && isWanted(picture))
            return picture;
    const Picture last = Look();
    std::fprintf(stderr, "never seen: %s; the window is %d x %d\n", what, last.width, last.height);
    // _exit stops the process at once, with no destructors run while the game's thread is still
    // busy; 99 differs from the 0 that a good run ends with.
    _exit(99);
}

void Viewer::Press(SDL_Scancode key, SDL_Keycode code, Uint16 modifiers, bool down) {
    Push(SDL_KeyboardEvent{.type = static_cast<Uint32>(down ? SDL_KEYDOWN : SDL_KEYUP),
                           .state = static_cast<Uint8>(down ? SDL_PRESSED : SDL_RELEASED),
                           .keysym = {.scancode = key, .sym = code, .mod = modifiers}});
}

void Viewer::Tap(SDL_Scancode key, SDL_Keycode code) {
    Press(key, code, 0, true);
    Press(key, code, 0, false);
}

void Viewer::SwitchFullScreen() {
    Press(SDL_SCANCODE_RETURN, SDLK_RETURN, KMOD_LALT, true);
    Press(SDL_SCANCODE_RETURN, SDLK_RETURN, KMOD_LALT, false);
}

void Viewer::Close() {
    Push(SDL_WindowEvent{.type = SDL_QUIT});
}

void Viewer::Resize(int width, int height) {
    PLX::PLX_OnUIThread([&] { SDL_SetWindowSize(HWND_Mac::GetMain(), width, height); });
}

void Viewer::Tell(SDL_WindowEventID event) {
    Push(SDL_WindowEvent{.type = SDL_WINDOWEVENT, .event = static_cast<Uint8>(event)});
}

void RunGame(void (*play)(Viewer& player)) {
    setenv("BRELVANDOR_BUNDLE", GAME_BUNDLE, 1);
    if (chdir(GAME_BUNDLE) != 0)
        _exit(98);
    PLX::PLX_EmuEntryPoint = WinMain;
    auto& app = Tovan::Tovan_AppIOS::Inst();
    std::thread([&app, play] {
        // IsRunning is asked first: the call onto the UI thread is made only when the app is
        // running.
        while (!app.IsRunning() || !PLX::PLX_OnUIThread([] { return HWND_Mac::GetMain() != nullptr; }))
            SDL_Delay(1);
        Viewer player;
        player.Resize(Viewer::Width, Viewer::Height);
        play(player);
    }).detach();
    app.Run({GAME});
}
