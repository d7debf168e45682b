#pragma once

// The real application for a test: off-screen and silent, on the baked sample and tests/game/data, in a
// temporary home, with a fixed step and seed. Reach the game through game/Game.h.
//
//     GameBench game;
//     game.NewGame("testyard");
//     game.HoldKey(SDL_SCANCODE_W, 2);
//     game.RunScript(R"(void main() { SetChapter(2); })");
//
// There is one bench at a time. Frames draw nothing unless a test looks. Tutorials are switched off, and
// the test data leaves out the scene with which the chapter opens.

#include "core/math/Vector.h"
#include "game/app/CRebootInfo.h"
#include "game/campaign/saves/SaveStore.h"
#include "game/world/CObjectId.h"
#include "pictures/Picture.h"

#include <SDL_gamecontroller.h>
#include <SDL_mouse.h>
#include <SDL_scancode.h>

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class CCreature;
class CGameObject;

// A source in one of the kit's languages, which the name's ending tells: "effects.table",
// "talk.conversation".
struct BenchSource {
    std::string name;
    std::string text;
};

class GameBench {
public:
    static constexpr int FramesPerSecond = 30;
    static constexpr float FrameSeconds = 1.0f / FramesPerSecond;
    // The screen is 16:9. Suites whose names end in "Screens" run again at 4:3 and 21:9.
    static inline const int Width =
        std::getenv("BRELVANDOR_SCREEN_WIDTH") ? std::atoi(std::getenv("BRELVANDOR_SCREEN_WIDTH")) : 960;
    static constexpr int Height = 540;

    // Ends in the main menu, without the start-up sequence. The sources take the place of the game's
    // resources of the same names from the start, as tables of the rules must.
    explicit GameBench(const std::vector<BenchSource>& sources = {});
    // On the sample alone, with the settings of a new player. A folder of movies makes it the very first
    // start, which shows the film before the menu.
    struct AsShipped {
        int width = Width, height = Height; // of the picture
        std::filesystem::path movies = {};
    };
    explicit GameBench(const AsShipped& game);
    ~GameBench();

    // --- Games.

    // The hero of a new game: that of the shipped save.
    static CRebootInfoNewGame Hero() { return {}; }
    // Starts in an area, by its tag, and runs until the player has the input. Without an area the game starts
    // where the shipped save says. Without a waypoint the player stands at the area's waypoint "start".
    void NewGame(const std::string& area = "", const std::string& waypoint = "",
                 const CRebootInfoNewGame& hero = Hero());
    // As a script would.
    void ChangeArea(const std::string& area, const std::string& waypoint);
    SaveResult Save(const std::string& name);
    // As the load screen would. Whether the save has become the running game.
    bool Load(const std::string& name);

    // --- Time.

    // For all later frames, in place of FramesPerSecond.
    void SetFrameRate(int framesPerSecond);
    void Step(int frames = 1);
    void Run(float seconds);
    // Whether the condition came true in time. It is asked before each frame.
    bool RunUntil(const std::function<bool()>& condition, float seconds = 10);
    // Whether a frame has told the program to end.
    bool HasEnded() const;

    // --- Input, as SDL's events. The game sees it in the next frame.

    void Key(SDL_Scancode key, bool down);
    // These run the frames that they need, and one more after the release.
    void PressKey(SDL_Scancode key);
    void HoldKey(SDL_Scancode key, float seconds);
    // What a keyboard types, at most 31 bytes of UTF-8. Runs a frame.
    void Type(const std::string& text);
    // In pixels of the window.
    void MoveMouse(int x, int y);
    void TurnMouse(int byX, int byY);
    void TurnWheel(int steps);
    void MouseButton(int button, bool down);
    void Click(int x, int y, int button = SDL_BUTTON_LEFT);
    // The first use plugs a controller in. An axis goes from -1 to 1, with up and left negative.
    void PadButton(SDL_GameControllerButton button, bool down);
    void PressPadButton(SDL_GameControllerButton button);
    void PadAxis(SDL_GameControllerAxis axis, float value);
    void UnplugPad();
    // In fractions of the window, from its top left corner.
    void FingerDown(float x, float y, int finger = 0);
    void FingerMove(float x, float y, int finger = 0);
    void FingerUp(float x, float y, int finger = 0);
    void Tap(float x, float y);

    // --- Data. A source that the kit refuses fails the test.

    // For resources that the game hasn't loaded yet.
    void Add(const BenchSource& source);
    // Bakes a script and runs it at once, on the player unless another object is given. Gives its result, or
    // 0 when it has none.
    int RunScript(const std::string& text, CObjectId self = CObjectId::INVALID_OID);

    // --- Objects. A missing one fails the test and ends it.

    CGameObject& Object(const std::string& tag);
    CCreature& Creature(const std::string& tag);

    // --- Pictures. Both run one frame, and draw it.

    Picture Look();
    // Writes build/test/pictures/NAME.png.
    Picture Photograph(const std::string& name);
    // From now on every frame is drawn, as what fades in over several frames needs.
    void DrawEveryFrame(bool on = true);

    // The folder that holds the settings, the saves and the working folder.
    std::filesystem::path Home() const;

private:
    void Start(int width, int height);

    struct Parts;
    std::unique_ptr<Parts> m_parts;
};
