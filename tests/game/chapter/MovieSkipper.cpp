/*
 * Ends films by pressing and releasing Space. A thread pushes a user event every 50 milliseconds,
 * OnEvent takes it out of the queue's other events, and Act pushes the key. All state is touched
 * in the handler alone, so it needs no lock.
 */
#include "tests/game/chapter/MovieSkipper.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "pictures/EmulatedDesktop.h"
#include "platform/app/Application.h"

#include <SDL_events.h>

using namespace std::chrono_literals;

MovieSkipper::MovieSkipper() {
    StartEmulatedDesktop(); // SDL can't take events from another thread while it starts.
    Tovan::Tovan_AppIOS::Inst().AddEventHandler(OnEvent, this, true);
    m_clock = std::jthread([](const std::stop_token& stop) {
        for (; !stop.stop_requested(); std::this_thread::sleep_for(50ms)) {
            SDL_Event ring{.type = SDL_USEREVENT};
            SDL_PushEvent(&ring);
        }
    });
}

MovieSkipper::~MovieSkipper() {
    // The thread is joined only after this body, when its member is destroyed; rings until then no
    // longer reach this object.
    Tovan::Tovan_AppIOS::Inst().RemoveEventHandler(OnEvent, this);
}

bool MovieSkipper::OnEvent(const SDL_Event& event, void* skipper) {
    if (event.type != SDL_USEREVENT)
        return true;
    static_cast<MovieSkipper*>(skipper)->Act();
    return false;
}

// The flag is set for as long as a film is shown that a press ends.
void MovieSkipper::Act() {
    const bool isFilmShown = g_pAppBase && App().m_bSkippableMovie;
    if (!isFilmShown && !m_holdsKey)
        return;
    // Press and release take turns, one for each ring. If the film ends while the key is down, one
    // more ring releases it.
    m_holdsKey = !m_holdsKey;
    SDL_Event key{.key = {.type = static_cast<Uint32>(m_holdsKey ? SDL_KEYDOWN : SDL_KEYUP),
                          .state = static_cast<Uint8>(m_holdsKey ? SDL_PRESSED : SDL_RELEASED),
                          .keysym = {.scancode = SDL_SCANCODE_SPACE, .sym = SDLK_SPACE}}};
    SDL_PushEvent(&key);
}
