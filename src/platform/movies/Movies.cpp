/*
 * Plays a movie inside a single call, which returns once it has ended or been stopped. The loop in
 * Show asks the decoder for the picture at the clock's time, draws when one is due, and handles
 * events on each pass. Event handlers change the shared EventUserData and pause the clock, and the
 * loop picks that up. When the movie can't be opened, the call leaves played at 0 and the other
 * results untouched.
 */
#include "platform/movies/Movies.h"

#include "platform/app/Application.h"
#include "platform/app/Displays.h"
#include "platform/app/Sdl.h"
#include "platform/files/Paths.h"
#include "platform/movies/MovieClock.h"
#include "platform/movies/MovieDecoder.h"
#include "platform/movies/MoviePicture.h"
#include "platform/movies/SkipWatcher.h"
#include "platform/movies/Subtitles.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/opengl/SavedState.h"
#include "platform/sound/SoundStream.h"
#include "platform/sound/Voice.h"
#include "platform/win32/window/Window.h"

#include <SDL.h>

#include <algorithm>

namespace {

using Progress = PLX::MovieDecoder::Progress;

// The end of the current picture, in milliseconds.
uint32_t GetSubtitleTime(const PLX::MovieDecoder& movie) {
    // Picture 50 at 25 a second gives 2000. Before the first picture the result is 0.
    return static_cast<uint32_t>(movie.GetNumber() * 1000 / movie.GetFrameRate());
}

// The part of the window that shows the game.
void SetViewport(SDL_Window* window) {
    const HWND_Mac* emulated = HWND_Mac::FromSdlWindow(window);
    if (emulated && emulated->presented.width > 0) {
        const auto& [x, y, width, height] = emulated->presented;
        glViewport(x, y, width, height);
        return;
    }
    int width = 0, height = 0;
    PLX::SDL::Internal::GLGetDrawableSize(window, &width, &height);
    glViewport(0, 0, width, height);
}

PLX::PLX_AppBase& App() {
    return Tovan::Tovan_AppIOS::Inst();
}

// Sees the application's events first, for as long as it lives.
class FirstHandler {
public:
    // Removal needs the same pair again, so both are kept. The user data must outlive this object.
    FirstHandler(PLX::PLX_AppBase::EventHandler handler, void* userData)
        : m_handler(handler)
        , m_userData(userData) {
        App().AddEventHandler(handler, userData, true);
    }
    ~FirstHandler() { App().RemoveEventHandler(m_handler, m_userData); }
    FirstHandler(const FirstHandler&) = delete;
    FirstHandler& operator=(const FirstHandler&) = delete;

private:
    PLX::PLX_AppBase::EventHandler m_handler;
    void* m_userData;
};

// ProcessEvents doesn't return while the player is in another window, so the sound must be paused from
// within.
bool PauseWhenLeft(const SDL_Event& event, void* clock) {
    if (event.type == SDL_WINDOWEVENT &&
        (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST || event.window.event == SDL_WINDOWEVENT_MINIMIZED))
        static_cast<PLX::MovieClock*>(clock)->Pause(true);
    return true;
}

void Show(PLX::MovieDecoder& movie, const PLX_MoviePlayInfo& info, const char* path,
          const EventUserData& state) {
    SDL_Window* window = SDL_GL_GetCurrentWindow();
    PLX::MoviePicture picture(movie, info.flags);
    BinkSubtitles subtitles(info, path);
    PLX::Sound::Voice voice;
    voice.SetGain(info.volume);
    voice.Play(PLX::Sound::OpenSoundFile(path, info.soundTrack));
    PLX::MovieClock clock(voice);
    // Declared after the clock it points to, so it is unregistered before the clock is destroyed.
    const FirstHandler pausing(PauseWhenLeft, &clock);
    const auto draw = [&] {
        SetViewport(window);
        picture.Draw();
        if (!info.hideSubtitles)
            subtitles.Draw(GetSubtitleTime(movie));
        SDL_GL_SwapWindow(window);
    };
    const auto repaintGame = App().SetRepainter(draw);

    for (auto progress = Progress::Late; progress != Progress::Ended;) {
        // Read before the pass and tested after it, so even a movie that is stopped from the start
        // goes through one full pass.
        const bool stop = state.stop;
        progress = movie.Advance(clock.GetSeconds());
        if (progress == Progress::Early) {
            SDL_Delay(1);
        } else {
            if (progress == Progress::Changed)
                picture.Update();
            draw();
        }
        App().ProcessEvents();
        // PauseWhenLeft only pauses; this is where the clock goes on. It can run on each pass, as
        // Pause ignores an unchanged state.
        if (App().IsFocused()) {
            clock.Pause(false);
            PLX::PLX_AllowScreenSaver(false);
        }
        if (stop)
            break;
    }
    // The drawing function refers to locals of this one, so the application must let go of it
    // before they are gone.
    App().SetRepainter(repaintGame);
}

// The game must not see the release of the key that skipped the movie. The wait is limited, since a release
// may never come.
void WaitForReleases(const EventUserData& state) {
    constexpr Uint32 Patience = 2000; // in milliseconds
    const Uint32 start = SDL_GetTicks();
    // The unsigned difference stays right when the tick counter wraps: from 4294967000 to 704 is
    // 1000 ms.
    while (!state.presses.empty() && !state.quit && SDL_GetTicks() - start < Patience) {
        App().ProcessEvents();
        SDL_Delay(1);
    }
}

void PlayBinkMovieGL(PLX_MoviePlayInfo* info) {
    info->played = 0;
    char path[1024];
    if (!info->path || !DOS2POSIXPath(info->path, path) || !SDL_GL_GetCurrentWindow())
        return;
    const auto movie = PLX::MovieDecoder::Open(path);
    if (!movie)
        return;

    const PLX::SavedState outside;
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    EventUserData state;
    state.stop = info->stopped;
    // In ticks of the performance counter: 250 ms at 1000000 ticks a second adds 250000. A
    // negative delay counts as 0, since it would wrap to a huge unsigned value.
    state.skipTime =
        SDL_GetPerformanceCounter() + SDL_GetPerformanceFrequency() * std::max(info->skipDelay, 0) / 1000;
    {
        // Has to last through WaitForReleases, which waits for events to empty state.presses.
        const FirstHandler skipping(EventUserData::EventHandler, &state);
        const bool allowed = SDL_IsScreenSaverEnabled();
        PLX::PLX_AllowScreenSaver(false);
        Show(*movie, *info, path, state);
        WaitForReleases(state);
        PLX::PLX_AllowScreenSaver(allowed);
    }
    info->stopped = state.stop;
    info->quit = state.quit;
    info->played = 1;
}

} // namespace

// Only the pointer to the path is kept, so the text must live until the movie has been played.
void PLX_InitMoviePlayInfo(PLX_MoviePlayInfo* info, const char* path, float volume) {
    *info = {};
    info->path = path;
    info->volume = volume;
    info->skipDelay = 250;
}

void PLX_PlayMovie(PLX_MoviePlayInfo* info) {
    PlayBinkMovieGL(info);
}
