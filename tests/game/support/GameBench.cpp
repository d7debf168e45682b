/*
 * Runs the whole game inside a test, frame by frame, with steps and random numbers that repeat.
 * Both constructors start the platform, fill the home and then call Start, which leaves the game
 * one frame into its menu. Input goes into SDL's queue or the virtual controller and has no effect
 * until a frame runs, and Step and Look run frames through Parts::Frame. Data added later is baked
 * into the override folder of the running game. Parts owns all that belongs to one bench, but the
 * game's globals and hooks outlive it, so Start sets them and the destructor clears up.
 */
#include "game/support/GameBench.h"

#include "core/base/CExoBase.h"
#include "core/base/SettingsSerializer.h"
#include "core/resources/CExoResMan.h"
#include "core/script/CVirtualMachine.h"
#include "direct3d/device/Device.h"
#include "direct3d/resources/Surface.h"
#include "engine/animation/WindManager.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/ZyphraWindow.h"
#include "engine/materials/MaterialLibrary.h"
#include "engine/support/EngineBench.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CVorTlkTable.h"
#include "game/app/GameLoop.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/loading/LoadingScreen.h"
#include "game/menus/front/CPanelMenu.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/BenchFiles.h"
#include "gui/Hooks.h"
#include "input/LastDevice.h"
#include "pictures/EmulatedDesktop.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/win32/user/User.h"
#include "platform/win32/window/Window.h"
#include "sound/Hooks.h"
#include "tests/platform/VirtualController.h"
#include "tests/platform/WheelEvent.h"

#include <gtest/gtest.h>

namespace {

constexpr uint32_t Seed = 1;

// The application does this before it calls the game.
void StartPlatform() {
    StartEmulatedDesktop();
    StartEmulatedDevices();
    // The window of an earlier bench has left a request to quit.
    for (MSG message; PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE);) {
    }
}

// Panels do a part of their work while they are drawn, so they always are. Where OpenGL can, it throws the
// triangles of an unseen frame away.
void Rasterize(bool on) {
    constexpr GLenum RasterizerDiscard = 0x8C89;
    // With this variable set the discard is never touched, and unseen frames are rasterized like
    // the others.
    if (std::getenv("MESA_GLES_VERSION_OVERRIDE"))
        return;
    if (on)
        glDisable(RasterizerDiscard);
    else
        glEnable(RasterizerDiscard);
}

// The timer counts microseconds in fixed steps. At 30 frames a second a step is 33333, so 30 steps
// give 999990 and this returns 999. The interface and the sound get this clock through their
// hooks, so they follow the frames and not the speed of the machine.
uint32_t SteppedMilliseconds() {
    return static_cast<uint32_t>(RealTimer().GetSnapshotTime() / 1000);
}

Uint32 WindowId() {
    return SDL_GetWindowID(hWnd->window);
}

void Push(SDL_Event event) {
    SDL_PushEvent(&event);
}

} // namespace

struct GameBench::Parts {
    // Takes a point on a picture of Width by Height and scales it to the real window: with Width
    // at 960 and a window 1280 wide, x = 480 becomes 640. The result is kept in pointer, where
    // later button events happen.
    void PushMotion(int x, int y, Uint32 mouse) {
        // A test may have resized the window.
        int width = 0, height = 0;
        SDL_GetWindowSize(hWnd->window, &width, &height);
        pointer = {x * width / Width, y * height / Height};
        Push({.motion = {.type = SDL_MOUSEMOTION,
                         .windowID = WindowId(),
                         .which = mouse,
                         .x = pointer.x,
                         .y = pointer.y}});
    }

    // Has no position of its own but uses that of the last motion, so move the pointer first.
    void PushButton(int button, bool down, Uint32 mouse) const {
        Push({.button = {.type = down ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP,
                         .windowID = WindowId(),
                         .which = mouse,
                         .button = static_cast<Uint8>(button),
                         .x = pointer.x,
                         .y = pointer.y}});
    }

    // SDL reports the first finger twice: as a mouse, and as itself.
    void PushFinger(Uint32 type, float x, float y, int finger) {
        // The motion comes before the button, so that the press happens under the finger.
        // SDL_TOUCH_MOUSEID marks both as coming from a touch, by which they can be told from a
        // real mouse. Other fingers send only their own event.
        if (finger == 0) {
            PushMotion(static_cast<int>(x * Width), static_cast<int>(y * Height), SDL_TOUCH_MOUSEID);
            if (type != SDL_FINGERMOTION)
                PushButton(SDL_BUTTON_LEFT, type == SDL_FINGERDOWN, SDL_TOUCH_MOUSEID);
        }
        Push({.tfinger = {.type = type, .fingerId = finger, .x = x, .y = y}});
    }

    // Plugs the controller in at its first use, so a test that never asks for it runs without one.
    VirtualController& Pad() { return pad ? *pad : pad.emplace(); }

    void Frame(bool drawn) {
        Rasterize(drawn);
        // Once a frame has told the program to end, RunFrame isn't called again, and further steps
        // do nothing.
        ended = ended || !RunFrame(1.0f / static_cast<float>(frameRate), drawn);
        // Drawing outside a frame must not be thrown away, so the discard never outlasts the
        // frame.
        Rasterize(true);
    }

    // Members are destroyed from the last to the first: the controller goes before the
    // application, and the application before the files.
    BenchFiles files;
    CAppBase app;
    std::optional<VirtualController> pad;
    SDL_Point pointer{};
    int frameRate = FramesPerSecond;
    int scriptCount = 0;
    bool drawsEveryFrame = false;
    bool ended = false;
};

// The order matters: the home's path needs the platform, PrepareHome would delete what had been
// baked before it, and the sources must lie in place when the game first reads its rules.
GameBench::GameBench(const std::vector<BenchSource>& sources)
    : m_parts(std::make_unique<Parts>()) {
    StartPlatform();
    m_parts->files.PrepareHome();
    if (!sources.empty())
        m_parts->files.Bake(sources);
    Start(Width, Height);
}

GameBench::GameBench(const AsShipped& game)
    : m_parts(std::make_unique<Parts>()) {
    StartPlatform();
    m_parts->files.PrepareHomeAsShipped(game.movies);
    Start(game.width, game.height);
}

void GameBench::Start(int width, int height) {
    SettingsSerializer::Init();
    SetDisplayScales(width, height);
    g_lastInputDevice = InputDevice::KeysAndMouse;
    CCombatAI::cm_bSeedFromClock = false;
    CPanelMenu::boShown = !g_IsFirstRun;
    // Set before StartGame, so that start-up already runs on fixed steps.
    SetFrameRate(FramesPerSecond);
    if (!StartGame(m_parts->app))
        throw std::runtime_error("The game didn't start.");
    // On the small desktop that there is without a screen, a wide window would be smaller than its picture.
    SDL_SetWindowSize(hWnd->window, width, height);
    g_guiHooks.tickCount = g_soundHooks.tickCount = SteppedMilliseconds;
    // Both generators are seeded after the start, so however many numbers the start has used, the
    // test begins at the same place in the sequence.
    g_pExoBase->m_nRandomSeed = Seed;
    srand_wincompatible(Seed);
    // The wind of an earlier bench blows on, and each of its gusts would take numbers from the sequence.
    windPeriodAdjustment = windWaveModulator = 1;
    Step();
}

GameBench::~GameBench() {
    // The application shuts down first, while the hooks that it may still call are in place.
    // Clearing them afterwards also drops what a ScreenDriver has installed.
    m_parts.reset();
    g_guiHooks = {};
    // The game's end has deleted it, and another test may follow in this process.
    if (!g_pMaterialLibrary)
        g_pMaterialLibrary = CZypMaterialLibrary::CreateCZypMaterialLibrary();
}

// --- Games.

void GameBench::NewGame(const std::string& area, const std::string& waypoint,
                        const CRebootInfoNewGame& hero) {
    // The request is a copy, so the caller's hero keeps its own area and waypoint.
    auto request = std::make_unique<CRebootInfoNewGame>(hero);
    request->m_sArea = area.c_str();
    request->m_sWaypoint = waypoint.empty() ? "start" : waypoint.c_str();
    App().SetRebootInfo(std::move(request));
    // The request is carried out in this frame, after which a player must exist.
    Step();
    if (!Player())
        throw std::runtime_error("The new game didn't start:\n" + ReadWholeFile("logs/d3d.log"));
    // An area may open with a cut-scene of its own. What is down in a class's first frame is ignored.
    RunUntil([] { return App().m_eInputClass != InputClass::None && App().m_eInputClass != InputClass::Gui; },
             2);
    Step(2);
}

void GameBench::ChangeArea(const std::string& area, const std::string& waypoint) {
    Campaign()->SetPendingNewArea(area.c_str(), waypoint.c_str());
    Step();
}

SaveResult GameBench::Save(const std::string& name) {
    return Campaign()->Save(name.c_str(), SaveType::Named);
}

bool GameBench::Load(const std::string& name) {
    // The campaign's requests don't outlast it, so this one shows whether it has gone.
    if (Campaign())
        Campaign()->m_plotPointRequest.emplace();
    // The reboot is handled here without a call to Frame, so the discard has to be switched by
    // hand.
    Rasterize(false);
    RequestLoadGame(name.c_str());
    App().HandlePotentialReboot();
    Rasterize(true);
    // If the mark set above is still there, the old campaign is still running and the load has
    // failed. The exchange also takes the mark away, so that the old campaign won't act on it.
    // When there was no campaign before, having one now is enough.
    return Campaign() && !std::exchange(Campaign()->m_plotPointRequest, std::nullopt);
}

// --- Time.

void GameBench::SetFrameRate(int framesPerSecond) {
    m_parts->frameRate = framesPerSecond;
    // All three timers get the same step, in whole microseconds, so the world, the fight and the
    // interface stay together. The rate must be above 0.
    for (CWorldTimer* timer : {&WorldTimer(), &CombatTimer(), &RealTimer()})
        timer->SetFixedStep(1'000'000 / framesPerSecond);
}

void GameBench::Step(int frames) {
    for (; frames > 0; --frames)
        m_parts->Frame(m_parts->drawsEveryFrame);
}

void GameBench::Run(float seconds) {
    // Rounds to the nearest frame: 0.5 seconds are 15 frames at 30 a second. A time shorter than
    // half a frame runs none.
    Step(static_cast<int>(std::lround(seconds * static_cast<float>(m_parts->frameRate))));
}

bool GameBench::RunUntil(const std::function<bool()>& condition, float seconds) {
    // The step sits in the loop's header, after the check, so a condition that already holds costs
    // no frame. Ten seconds at 30 frames a second are 300 steps and up to 301 checks, the last of
    // them below.
    for (long frames = std::lround(seconds * static_cast<float>(m_parts->frameRate)); frames > 0;
         --frames, Step())
        if (condition())
            return true;
    return condition();
}

bool GameBench::HasEnded() const {
    return m_parts->ended;
}

// --- Input.

void GameBench::Key(SDL_Scancode key, bool down) {
    Push({.key = {.type = down ? SDL_KEYDOWN : SDL_KEYUP,
                  .windowID = WindowId(),
                  .state = static_cast<Uint8>(down),
                  .keysym = {.scancode = key, .sym = SDL_GetKeyFromScancode(key)}}});
}

void GameBench::PressKey(SDL_Scancode key) {
    // FrameSeconds belongs to the usual 30 frames a second. After SetFrameRate(60) the key stays
    // down for two frames.
    HoldKey(key, FrameSeconds);
}

void GameBench::HoldKey(SDL_Scancode key, float seconds) {
    Key(key, true);
    Run(seconds);
    Key(key, false);
    Step();
}

void GameBench::Type(const std::string& text) {
    SDL_Event event{.text = {.type = SDL_TEXTINPUT, .windowID = WindowId()}};
    // Copies one byte less than the field holds. The rest of the event is zero, so the text stays
    // terminated even when it is cut.
    text.copy(event.text.text, sizeof event.text.text - 1);
    Push(event);
    Step();
}

void GameBench::MoveMouse(int x, int y) {
    m_parts->PushMotion(x, y, 0);
}

void GameBench::TurnMouse(int byX, int byY) {
    // Only the relative motion is filled in. The pointer stays where it is, so a later button
    // event isn't moved by the turn.
    const auto [x, y] = m_parts->pointer;
    Push({.motion = {
              .type = SDL_MOUSEMOTION, .windowID = WindowId(), .x = x, .y = y, .xrel = byX, .yrel = byY}});
}

void GameBench::TurnWheel(int steps) {
    Push(WheelEvent(0, steps, WindowId()));
}

void GameBench::MouseButton(int button, bool down) {
    m_parts->PushButton(button, down, 0);
}

// Moving, pressing and releasing get a frame each, so the game sees the pointer on its target
// before the button goes down.
void GameBench::Click(int x, int y, int button) {
    MoveMouse(x, y);
    Step();
    for (const bool down : {true, false}) {
        MouseButton(button, down);
        Step();
    }
}

void GameBench::PadButton(SDL_GameControllerButton button, bool down) {
    m_parts->Pad().Press(button, down);
}

void GameBench::PressPadButton(SDL_GameControllerButton button) {
    for (const bool down : {true, false}) {
        PadButton(button, down);
        Step();
    }
}

// A trigger of the virtual device rests at the low end of its axis.
void GameBench::PadAxis(SDL_GameControllerAxis axis, float value) {
    // A trigger's 0 to 1 is stretched over the whole axis: 0 becomes -1, 0.5 becomes 0 and 1 stays
    // 1. Sticks pass unchanged. The comparison works because SDL numbers the two triggers after
    // the sticks.
    const float position = axis >= SDL_CONTROLLER_AXIS_TRIGGERLEFT ? 2 * value - 1 : value;
    m_parts->Pad().Move(axis, static_cast<int>(position * SDL_JOYSTICK_AXIS_MAX));
}

void GameBench::UnplugPad() {
    // The next use of the pad plugs in a new one, with nothing held down.
    m_parts->pad.reset();
}

void GameBench::FingerDown(float x, float y, int finger) {
    m_parts->PushFinger(SDL_FINGERDOWN, x, y, finger);
}

void GameBench::FingerMove(float x, float y, int finger) {
    m_parts->PushFinger(SDL_FINGERMOTION, x, y, finger);
}

void GameBench::FingerUp(float x, float y, int finger) {
    m_parts->PushFinger(SDL_FINGERUP, x, y, finger);
}

void GameBench::Tap(float x, float y) {
    FingerDown(x, y);
    Step();
    FingerUp(x, y);
    Step();
}

// --- Data.

void GameBench::Add(const BenchSource& source) {
    // The talk table is a file that the game holds open, so it is opened again when a bake has
    // replaced it. The override folder is added after each bake, since files have come into it
    // while the game runs.
    if (m_parts->files.Bake({source}))
        App().m_pTalkTable->OpenFile("HD0:dialog");
    g_pExoResMan->AddResourceDirectory("OVERRIDE:");
}

int GameBench::RunScript(const std::string& text, CObjectId self) {
    // Each script gets a new name, bench1, bench2 and so on, because Add can't replace a resource
    // that the game has already loaded.
    const std::string name = "bench" + std::to_string(++m_parts->scriptCount);
    Add({name + ".script", text});
    // Without a player, as in the main menu, self stays invalid and the script runs on no object.
    if (!self.IsValid() && Player())
        self = Player()->GetId();
    CExoString script = name.c_str();
    EXPECT_TRUE(Scripts().RunScript(&script, self, self.IsValid())) << "This script has failed:\n" << text;
    int type = 0;
    // An integer result comes back in the pointer itself and not behind it, so it is cast and
    // never dereferenced.
    void* value = nullptr;
    return Scripts().GetRunScriptReturnValue(&type, &value)
               ? static_cast<int>(reinterpret_cast<intptr_t>(value))
               : 0;
}

// --- Objects.

CGameObject& GameBench::Object(const std::string& tag) {
    CGameObject* object = Campaign() ? FindObject(Campaign()->FindObjectInTagLookup(tag.c_str())) : nullptr;
    if (!object)
        throw std::runtime_error("No object has the tag " + tag);
    return *object;
}

CCreature& GameBench::Creature(const std::string& tag) {
    CCreature* creature = Object(tag).AsCCreature();
    if (!creature)
        throw std::runtime_error(tag + " is no creature");
    return *creature;
}

// --- Pictures.

Picture GameBench::Look() {
    // Always draws its frame, whatever DrawEveryFrame says. The picture has the size of the render
    // target, which may differ from Width and Height.
    m_parts->Frame(true);
    auto* device = static_cast<IDirect3DDevice_Mac*>(D3DRender::cm_lpd3dDevice);
    device->PLXSyncRenderTargets();
    return ReadPicture(device->m_renderTarget->m_width, device->m_renderTarget->m_height);
}

Picture GameBench::Photograph(const std::string& name) {
    Picture picture = Look();
    std::filesystem::create_directories(PICTURES);
    SavePng(picture, PICTURES "/" + name + ".png");
    return picture;
}

void GameBench::DrawEveryFrame(bool on) {
    m_parts->drawsEveryFrame = on;
}

std::filesystem::path GameBench::Home() const {
    return BenchFiles::Home();
}
