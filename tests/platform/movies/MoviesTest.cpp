/*
 * Plays small generated movies and checks what is seen, heard and reported. Play hands a test's
 * function to the player through the subtitle callback, so the test acts from inside
 * PLX_PlayMovie: it reads the pixels, notes the time or pushes SDL events that the player has to
 * answer. What PLX_PlayMovie leaves in the info is checked afterwards. The tests of the unplugged
 * controller and of the movie's place on the screen call their functions directly, without a
 * movie.
 */
#include "platform/movies/Movies.h"

#include "pictures/PictureBench.h"
#include "platform/app/Application.h"
#include "platform/movies/MovieClock.h"
#include "platform/movies/MoviePicture.h"
#include "platform/movies/SkipWatcher.h"
#include "platform/movies/Subtitles.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/sound/MediaFiles.h"

#include <SDL.h>

#include <chrono>
#include <cmath>
#include <functional>

namespace {

constexpr int Width = 200;
constexpr int Height = 160;

// A red, a green and a blue bar on 105 x 45 pixels, and a tone of half the full scale.
std::string Bars(const std::string& pixelFormat, const std::string& seconds) {
    // Three sources of 35 x 45 make 105 x 45. Both sides are odd, so the colour planes of yuv420p
    // have 53 x 23 samples, rounded up. To FFmpeg, lime is the full green of 0, 255, 0, and green
    // a darker one.
    std::string sources;
    for (const char* color : {"red", "lime", "blue"})
        sources +=
            std::string("color=") + color + ":s=35x45:r=25:d=" + seconds + ",format=rgb24[" + color + "];";
    // FFV1 and PCM lose nothing, so the colours seen later depend on the pixel format and the
    // player alone. 441 Hz at 44,100 samples a second makes a wave exactly 100 samples long.
    return "-f lavfi -i 'aevalsrc=0.5*sin(2*PI*441*t)|0.5*sin(2*PI*441*t):s=44100:d=" + seconds +
           "' -filter_complex '" + sources +
           "[red][lime][blue]hstack=3,scale=sws_flags=accurate_rnd,format=" + pixelFormat +
           "' -c:v ffv1 -c:a pcm_s16le";
}

// In milliseconds, as subtitles are timed.
uint32_t TimeAtEnd(double seconds) {
    // A picture is reported with the time of its end, so the last one carries the length of the
    // movie: 0.4 seconds give 400.
    return static_cast<uint32_t>(seconds * 1000);
}

// Plays the movie and calls back at each picture that has no subtitle from the file.
PLX_MoviePlayInfo Play(const char* path, std::function<void(uint32_t)> watch, int skipDelay = 0) {
    PLX_MoviePlayInfo info;
    PLX_InitMoviePlayInfo(&info, path, 0.5F);
    info.skipDelay = skipDelay;
    // The callback has no captures, so the function to call travels as userData. The pointer leads
    // to the parameter of Play, which lives until PLX_PlayMovie has returned.
    info.userData = &watch;
    info.subtitleCallback = [](uint32_t time, PLX_MovieSub*, void* watch) {
        (*static_cast<std::function<void(uint32_t)>*>(watch))(time);
    };
    PLX_PlayMovie(&info);
    return info;
}

SDL_Event Key(Uint32 type, SDL_Scancode key, Uint16 modifiers = KMOD_NONE) {
    SDL_Event event = {};
    event.key.type = type;
    event.key.keysym.scancode = key;
    event.key.keysym.mod = modifiers;
    return event;
}

SDL_Event Button(Uint32 type) {
    SDL_Event event = {};
    event.button.type = type;
    event.button.button = SDL_BUTTON_LEFT;
    return event;
}

// The level of a tone in the second half of a second of raw sound, 1 being the full scale.
double MeasureTone(const std::string& raw) {
    constexpr size_t Start = 44100;
    const std::span samples(reinterpret_cast<const float*>(raw.data()), raw.size() / sizeof(float));
    if (samples.size() < 2 * Start)
        return 0;
    double sum = 0;
    for (const float sample : samples.subspan(Start, Start))
        sum += sample * sample;
    // The mean square of a sine of height A is A * A / 2, so doubling it and taking the root gives
    // A: 0.03125 becomes 0.0625 and then 0.25.
    return std::sqrt(2 * sum / Start);
}

} // namespace

TEST(MoviePictures, ShowTheirColoursInTheirPlaceWithSound) {
    const TemporaryFolder folder;
    // SDL's disk driver writes the played sound to a file, where it can be measured. Both
    // variables have to be set before SDL opens its sound.
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", (folder / "heard.raw").c_str(), 1);
    const PictureBench bench(Width, Height);
    const MediaFiles media;
    media.Mount({{"movies/bars.mkv", media.Make("bars.mkv", Bars("yuv420p", "2"))},
                 {"movies/bars.mkv.ensub.txt", kit::ToBytes("00:00 - 00:01 Hello\r\n")}});

    glViewport(1, 2, 3, 4);
    Picture seen(0, 0);
    std::vector<uint32_t> times;
    const auto start = std::chrono::steady_clock::now();
    const PLX_MoviePlayInfo info = Play("Movies\\Bars.mkv", [&](uint32_t time) {
        times.push_back(time);
        seen = ReadPicture(Width, Height);
    });
    const std::chrono::duration<double> duration = std::chrono::steady_clock::now() - start;

    EXPECT_EQ(std::tuple(info.played, info.stopped, info.quit), std::tuple(1, 0, 0));
    EXPECT_GT(duration.count(), 1.9);
    ASSERT_FALSE(times.empty());
    EXPECT_GT(times.front(), 1000u) << "the line of the file comes first";
    EXPECT_EQ(times.back(), TimeAtEnd(2));

    // The picture is 200 x 86, with bars of 37 above and below.
    const Color black{}, red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255};
    // The points lie close to the edges: 105 x 45 widened to 200 is 86 high, from row 37 to 122,
    // and the colours change near columns 67 and 133.
    for (const auto& [x, y, color] : {std::tuple{100, 35, black},
                                      {100, 39, green},
                                      {100, 120, green},
                                      {100, 125, black},
                                      {5, 80, red},
                                      {60, 80, red},
                                      {170, 80, blue}}) {
        const Color pixel = seen.At(x, y);
        EXPECT_TRUE(SamePicture({1, 1, color}, {1, 1, pixel}, 4, false)) << "at " << x << ", " << y;
    }
    GLint viewport[4];
    glGetIntegerv(GL_VIEWPORT, viewport);
    EXPECT_EQ(viewport[3], 4) << "the state of OpenGL is the caller's";
    // The tone has half the full scale and Play asks for a volume of 0.5, so 0.25 is left.
    EXPECT_NEAR(MeasureTone(ReadWholeFile(folder / "heard.raw")), 0.25, 0.01);
}

TEST(MoviePictures, KeepTheirColoursInEveryRange) {
    const PictureBench bench(Width, Height);
    const MediaFiles media;
    for (const char* format : {"yuvj420p", "yuv444p", "yuva420p"}) {
        const std::string name = std::string(format) + ".mkv";
        media.Make(name, Bars(format, "5"));
        Color seen;
        Play(media.Path(name).c_str(), [&](uint32_t) {
            // This point is in the red bar. The first picture that isn't black there ends the
            // movie, so the five seconds are only a reserve.
            seen = ReadPicture(Width, Height).At(60, 80);
            // On a busy machine the first picture may be late.
            if (SDL_Event quit = {.type = SDL_QUIT}; seen != Color{})
                SDL_PushEvent(&quit);
        });
        EXPECT_TRUE(SamePicture({1, 1, {255, 0, 0}}, {1, 1, seen}, 4, false)) << format;
    }
}

TEST(Movies, AreSkippedByPressingAndReleasing) {
    const PictureBench bench(Width, Height);
    const MediaFiles media;
    media.Make("short.mkv", Bars("yuv420p", "0.4"));
    // On a busy machine the short one may be over before the press is seen.
    media.Make("long.mkv", Bars("yuv420p", "20"));
    constexpr int Never = 60'000;
    // A skip needs a press and its release, and what was held at the press counts: Return goes
    // down with Alt, comes up after Alt is gone and still skips nothing.
    const struct {
        const char* name;
        std::vector<SDL_Event> events;
        int skipDelay;
        bool stops;
        bool quits;
    } cases[] = {
        {"a key held from before", {Key(SDL_KEYUP, SDL_SCANCODE_A)}, 0, false, false},
        {"too early",
         {Key(SDL_KEYDOWN, SDL_SCANCODE_A), Key(SDL_KEYUP, SDL_SCANCODE_A)},
         Never,
         false,
         false},
        {"a key that is never released", {Key(SDL_KEYDOWN, SDL_SCANCODE_A)}, 0, false, false},
        {"a key", {Key(SDL_KEYDOWN, SDL_SCANCODE_A), Key(SDL_KEYUP, SDL_SCANCODE_A)}, 0, true, false},
        {"keys of the desktop",
         {Key(SDL_KEYDOWN, SDL_SCANCODE_LALT), Key(SDL_KEYDOWN, SDL_SCANCODE_RETURN, KMOD_LALT),
          Key(SDL_KEYUP, SDL_SCANCODE_LALT), Key(SDL_KEYUP, SDL_SCANCODE_RETURN),
          Key(SDL_KEYDOWN, SDL_SCANCODE_VOLUMEUP), Key(SDL_KEYUP, SDL_SCANCODE_VOLUMEUP)},
         0,
         false,
         false},
        {"another workspace",
         {Key(SDL_KEYDOWN, SDL_SCANCODE_LCTRL), Key(SDL_KEYDOWN, SDL_SCANCODE_LALT),
          Key(SDL_KEYDOWN, SDL_SCANCODE_RIGHT, KMOD_LALT), Key(SDL_KEYUP, SDL_SCANCODE_RIGHT),
          Key(SDL_KEYUP, SDL_SCANCODE_LALT), Key(SDL_KEYUP, SDL_SCANCODE_LCTRL)},
         0,
         false,
         false},
        {"Ctrl alone",
         {Key(SDL_KEYDOWN, SDL_SCANCODE_LCTRL), Key(SDL_KEYUP, SDL_SCANCODE_LCTRL)},
         0,
         true,
         false},
        {"a touch", {Button(SDL_MOUSEBUTTONDOWN), Button(SDL_MOUSEBUTTONUP)}, 0, true, false},
        {"leaving the game", {{.type = SDL_QUIT}}, 0, true, true},
    };
    for (const auto& [name, events, skipDelay, stops, quits] : cases) {
        SCOPED_TRACE(name);
        std::vector<uint32_t> times;
        const PLX_MoviePlayInfo info = Play(
            media.Path(stops ? "long.mkv" : "short.mkv").c_str(),
            [&](uint32_t time) {
                times.push_back(time);
                if (times.size() == 1)
                    for (SDL_Event event : events)
                        SDL_PushEvent(&event);
            },
            skipDelay);
        EXPECT_EQ(info.stopped, stops);
        EXPECT_EQ(info.quit, quits);
        // The player may show one more picture after the one at which the events came, but not a
        // third.
        if (stops)
            EXPECT_LE(times.size(), 2u);
        else
            EXPECT_EQ(times.back(), TimeAtEnd(0.4));
    }
}

// What the system's clock shows to a movie without sound, in seconds.
static double theClock = 0;

// The player leaves the game at the first picture, and is away for longer than the movie lasts.
static void ExpectToStandStillAfter(SDL_WindowEventID leaving) {
    constexpr double SecondsAway = 10;
    // A picture lasts 0.04 seconds here and is reported with its end, so half a picture later the
    // clock is in the middle of the next one. The first picture sets it to 0.06, the event makes
    // that 10.06, and the second picture sets it to 10.10. A movie that counted the absence would
    // already be over.
    constexpr double HalfAPicture = 0.02;
    const PictureBench bench(Width, Height);
    const MediaFiles media;
    media.Make("silent.mkv", "-f lavfi -i color=red:s=64x48:r=25:d=0.4 -c:v ffv1");
    theClock = 0;
    PLX::MovieClock::SystemSeconds = [] { return theClock; };

    // Plays the whole absence in one go: when the event arrives, ten seconds pass on the clock and
    // the focus is given back at once.
    const auto spendTimeAway = [](const SDL_Event& event, void* leaving) {
        if (event.type == SDL_WINDOWEVENT &&
            event.window.event == *static_cast<SDL_WindowEventID*>(leaving)) {
            theClock += SecondsAway;
            Tovan::Tovan_AppIOS::Inst().InternalFocus(true);
        }
        return true;
    };
    // The handler gets a pointer to the parameter of this function, so it has to be removed, with
    // the same pair, before the function returns.
    Tovan::Tovan_AppIOS::Inst().AddEventHandler(spendTimeAway, &leaving, false);

    std::vector<uint32_t> times;
    Play(media.Path("silent.mkv").c_str(), [&](uint32_t time) {
        const uint32_t shown = times.empty() ? 0 : times.back();
        if (time == shown) // A picture may be painted again.
            return;
        times.push_back(time);
        // However long the machine took for this picture, the next one is due now, and no other.
        theClock = time / 1000.0 + HalfAPicture + (shown ? SecondsAway : 0);
        if (shown)
            return;
        SDL_Event event = {.type = SDL_WINDOWEVENT};
        event.window.event = leaving;
        SDL_PushEvent(&event);
    });
    Tovan::Tovan_AppIOS::Inst().RemoveEventHandler(spendTimeAway, &leaving);
    EXPECT_EQ(times, (std::vector<uint32_t>{40, 80, 120, 160, 200, 240, 280, 320, 360, 400}));
}

TEST(Movies, StandStillWhileThePlayerIsElsewhere) {
    ExpectToStandStillAfter(SDL_WINDOWEVENT_FOCUS_LOST);
}

TEST(Movies, StandStillWhileMinimised) {
    ExpectToStandStillAfter(SDL_WINDOWEVENT_MINIMIZED);
}

// Otherwise the end of the movie would wait for a release that never comes.
TEST(Movies, ForgetTheButtonsOfAControllerThatIsUnplugged) {
    EventUserData state;
    SDL_Event event = {};
    event.jbutton = {.type = SDL_JOYBUTTONDOWN, .which = 3, .button = 1};
    EXPECT_FALSE(EventUserData::EventHandler(event, &state));
    EXPECT_EQ(state.presses.size(), 1u);
    // The removal carries the same number, 3, as the press, which is then forgotten although no
    // release came.
    event.jdevice = {.type = SDL_JOYDEVICEREMOVED, .which = 3};
    EXPECT_TRUE(EventUserData::EventHandler(event, &state));
    EXPECT_TRUE(state.presses.empty());
}

TEST(Movies, AreNotPlayedWhenTheyCannotBeRead) {
    const PictureBench bench(Width, Height);
    const MediaFiles media;
    media.Make("sound.wav", "-f lavfi -i sine=duration=1");
    const std::string sound = media.Path("sound.wav");
    // A null path, a file that isn't there, and one with sound but no picture. The cast gives the
    // list a single type.
    for (const char* path : {static_cast<const char*>(nullptr), "missing.mkv", sound.c_str()})
        EXPECT_EQ(Play(path, [](uint32_t) {}).played, 0);
}

TEST(Movies, FillTheScreenAsAsked) {
    // A movie of 400 x 200 is placed on screens of other shapes, where 2 is the whole width or
    // height. On 400 x 100 it fits as 200 x 100, so the width is 1 and the height 2, negative
    // because it runs downwards from moveY. Each move is minus half its scale, which centres the
    // picture.
    const struct {
        int flags;
        int width;
        int height;
        PLX::MoviePlace expected;
    } cases[] = {
        {0, 400, 100, {1, -2, -0.5F, 1}},
        {0, 100, 100, {2, -1, -1, 0.5F}},
        {PLX_MOVIE_FILL_WIDTH, 400, 100, {2, -2, -1, 1}},
        {PLX_MOVIE_FILL_WIDTH, 100, 100, {2, -1, -1, 0.5F}},
        {PLX_MOVIE_CROP_EDGES, 200, 100, {2.03F, -2, -1.015F, 1}},
        {PLX_MOVIE_CROP_EDGES | PLX_MOVIE_FILL_WIDTH, 400, 100, {2.06F, -2, -1.03F, 1}},
    };
    // PLX_MOVIE_CROP_EDGES makes the picture wider than the screen: 2.03 sticks out by 0.015 on
    // each side.
    for (const auto& [flags, width, height, expected] : cases) {
        const auto place = PLX::PlaceMovie(flags, width, height, 400, 200);
        SCOPED_TRACE(testing::Message() << flags << " on " << width << " x " << height);
        EXPECT_FLOAT_EQ(place.scaleX, expected.scaleX);
        EXPECT_FLOAT_EQ(place.scaleY, expected.scaleY);
        EXPECT_FLOAT_EQ(place.moveX, expected.moveX);
        EXPECT_FLOAT_EQ(place.moveY, expected.moveY);
    }
}
