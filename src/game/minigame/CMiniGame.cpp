// The start of a run and its frame.

#include "game/minigame/CMiniGame.h"

#include "core/base/CExoDebug.h"
#include "core/base/Log.h"
#include "engine/backend/Zyphra.h"
#include "engine/particles/EmitterBuckets.h"
#include "engine/scene/CZypScene.h"
#include "engine/scene/Camera.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/cameras/CBehaviourCamera.h"
#include "game/hud/CManagerVorlings.h"
#include "game/loading/LoadingScreen.h"
#include "game/minigame/panels/CMGSpecials.h"
#include "game/minigame/panels/CPanelMGInGameStats.h"
#include "game/world/ground/SurfaceMaterials.h"
#include "game/world/rooms/RoomSet.h"
#include "gui/CGuiMouseInfo.h"
#include "input/CXbInput.h"
#include "platform/win32/runtime/Runtime.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

// Drives a run of the minigame from the loading of its level to the closing fade. Go loads the
// level, hands the specials to the ships and opens the panels, and Update then advances the world
// once a frame. Update works with two clocks: the real frame time, and that time scaled by slow
// motion, which moves the timeline, the camera and the scrolling. Heights and scroll speed ease
// towards targets kept in the run, and the ships and the camera scroll by the same distance so
// that they stay together. A run whose level failed to load has no ships, and Update does nothing
// for it.
constexpr Vector Black{0, 0, 0};

// A height this near to its target has arrived.
constexpr float HeightTolerance = 0.2f;

bool HasArrived(float height, float target) {
    return std::abs(target - height) <= HeightTolerance;
}

// Each step closes the share dt of the remaining gap, so the motion slows as it nears the target:
// from 0 towards 10 with a dt of 0.05 it moves 0.5. Within the tolerance the height is left as it
// is, not set to the target.
float EasedHeight(float height, float target, float dt) {
    return HasArrived(height, target) ? height : height + (target - height) * dt;
}

} // namespace

CMiniGame::CMiniGame(CZypScene& scene, CZypCamera& camera)
    : m_scene(scene)
    , m_camera(camera) {
    CGuiMouseInfo::HideMouseCursor();
    g_pMiniGame = this;
}

CMiniGame::~CMiniGame() {
    // The scene outlives the run, so a run that is deleted in slow motion has to give it back its
    // normal speed.
    if (m_slowMotion.active)
        m_scene.SetSceneSpeed(1, SceneSpeed_Both, true);
    // The cue plays from the bank that is released next, so it stops first.
    m_VOCue.Stop(true);
    if (m_pVOBank)
        g_pExoSound->UnacquireVOSoundBank(&m_pVOBank);
    m_pRooms.reset();
    UnloadResources();
    if (m_bTwoPlayers)
        App().m_pInput->m_minigame.m_secondActions.reset();
    ZypSetGobLODEnabled(true);
    // The ships and the object manager are members and are destroyed after this body, so their
    // destructors already find g_pMiniGame null.
    g_pMiniGame = nullptr;
}

void CMiniGame::Go(int level, bool twoPlayers, int gamepad, bool highScoreMode,
                   const MGSpecialRows& specials) {
    constexpr float FadeInDelay = 2, FadeInSeconds = 2;

    ZypSetGobLODEnabled(false);
    m_bHighScoreMode = highScoreMode;
    // This must be set before LoadData, because LoadShips decides by it how many ships to make.
    m_bTwoPlayers = twoPlayers;
    if (twoPlayers) {
        App().m_pInput->m_minigame.AllocActionsSec();
        App().m_pInput->SetActiveGamepad(gamepad, 1);
    }
    m_camera.SetBehavior(new CBehaviourCamera(m_camera.AsCZypObject()), true);
    AdvanceLoadingScreen();

    if (!LoadData(level)) {
        CExoDebug::Warning(__LINE__, __FILE__, "CMiniGame::Go(): Could not load minigame data.");
        LogLine("Level %d of the minigame can't be loaded.\n", level);
        // LoadData may fail after it has made a ship. An empty list marks the run as failed:
        // Update returns at once, and Stop returns before it asks the first ship for a score.
        m_ships.clear();
        return Leave({});
    }
    for (const auto& ship : m_ships)
        ship->SetSpecials(specials);
    AdvanceLoadingScreen();
    CloseLoadingScreen();

    OpenPanels(specials);
    // This turns the screen black at once, and the fade after it holds the black for 2 seconds and
    // then clears it over another 2.
    Gui().SetFade(FadeDirection::FadeOut, 0, 0, Black);
    Gui().SetFade(FadeIn, FadeInDelay, FadeInSeconds, Black);
    // Stop sets this back to 0.
    g_nEmittersOldSort = 1;
}

void CMiniGame::OpenPanels(const MGSpecialRows& specials) {
    Gui().m_pMiniGameStats = Gui().Add<CPanelMGInGameStats>(0);
    if (auto* panel = Gui().Open<CMGSpecials>()) {
        panel->SetIndices(specials);
        // The campaign's runs show no high score, and a stored one below 0 is shown as 0.
        if (m_bHighScoreMode)
            panel->SetHighScore(std::max(Options().GetMGHighScore(m_nLevel), 0));
    }
}

void CMiniGame::Update() {
    if (m_ships.empty())
        return;
    const float realDt = App().m_fFrameTime;
    // The time scale is brought up to date first, so that this frame's dt already uses it.
    UpdateSlowMotion(realDt);
    const float dt = realDt * m_slowMotion.timeScale;
    App().UpdateGlobalSaturationSetting();

    // While the first ship is dying the timeline stands still, so no new events arrive until it is
    // back. The second ship's death doesn't hold it.
    if (FirstShip().m_eState != MGSTATE_DYING)
        m_TimeLine.Update(dt);
    for (const auto& ship : m_ships) {
        // Scrolling takes the slowed time, like the camera's, or the ships would drift out of the
        // picture. The ship's own update gets the real frame time.
        ship->Scroll(dt * m_fScrollSpeed);
        ship->Update(realDt);
    }
    m_ObjManager.Update(dt);
    if (auto* panel = Gui().Find<CMGSpecials>(); panel && m_bHighScoreMode)
        panel->SetScore(FirstShip().m_nScore);

    UpdateCamera(dt);
    UpdateFlightHeight(dt);
    UpdateScrollSpeed(dt);
    // The screen's fade and the captions know no slow motion.
    if (m_bEnding) {
        FadeOut(realDt);
        if (Gui().GetPanel(Panel::Minigame))
            return;
    } else {
        // This sets m_bEnding anew each frame until it comes out true; from then on the branch
        // above carries the fade to its end.
        CheckEndConditions(realDt);
    }
    UpdateSiegeBlast(dt);
}

// The time scale follows half a sine wave, which dips below its floor in the middle.
void CMiniGame::UpdateSlowMotion(float dt) {
    static constexpr float Depth = 1.1f, Slowest = 0.01f;
    SlowMotion& slow = m_slowMotion;
    if (!slow.active)
        return;
    // The test comes before the time advances, so the reset happens one frame after the full
    // duration. A duration of 0 passes it on the next call, which is how SetFreezeDuration(0)
    // cancels. The reset puts the scale back to 1, and the call at the end hands that to the
    // scene.
    if (slow.elapsed >= slow.duration) {
        slow = {};
    } else {
        slow.elapsed += dt;
        // With a duration of 2 and 0.5 elapsed the progress is 0.25, the sine about 0.71 and the
        // scale about 0.22. Halfway the formula gives -0.1, which is raised to 0.01. Capping the
        // progress at 1 keeps the sine from turning negative and the scale from rising above 1.
        const float progress = std::min(slow.elapsed / slow.duration, 1.0f);
        slow.timeScale = std::max(1 - Depth * std::sin(HalfTurn * progress), Slowest);
    }
    m_scene.SetSceneSpeed(slow.timeScale, SceneSpeed_Both, true);
}

void CMiniGame::GetSaturation(Vector& color, float& amount) const {
    color = {1, 1, 1};
    amount = m_slowMotion.timeScale;
}

void CMiniGame::UpdateCamera(float dt) {
    constexpr float TrackerDepth = 30;
    m_vCameraPosition.y += dt * m_fScrollSpeed;
    m_vCameraPosition.z = EasedHeight(m_vCameraPosition.z, m_fTargetCameraHeight, dt);
    // The shake goes only into the placed position. Were it added to m_vCameraPosition, the
    // offsets would pile up and the camera would wander off its path.
    PlaceCamera(m_vCameraPosition + NextShakeOffset(dt));
    if (m_pCameraTracker)
        m_pCameraTracker->SetPosition(m_vCameraPosition - zaxis * TrackerDepth);
}

// The screen's edges come from the view volume, which the engine only works out for frames that it draws.
void CMiniGame::PlaceCamera(const Vector& position) {
    m_camera.SetPosition(position);
    Camera* camera = m_camera.AsCZypObject()->AsCamera();
    // The transforms are set up only to have the view volume worked out, and are undone at once if
    // that succeeded. IsWithinEdges and ClampToScreen read the volume.
    if (camera->SetupRenderTransforms())
        camera->UnSetupRenderTransforms();
}

Vector CMiniGame::NextShakeOffset(float dt) {
    constexpr float StepsPerUnit = 1000;
    if (m_shake.timeLeft <= 0)
        return {};
    m_shake.timeLeft = std::max(m_shake.timeLeft - dt, 0.0f);
    // A magnitude of 5 gives 5000 steps, so each axis draws from 0 to 4.999 and is shifted by 2.5
    // to lie around zero. Below 0.001 there are no steps, and the remainder in the draw would
    // divide by zero.
    const int steps = FloatToInt(m_shake.magnitude * StepsPerUnit);
    if (steps <= 0)
        return {};
    const auto draw = [&] {
        return static_cast<float>(rand_wincompatible() % steps) / StepsPerUnit - m_shake.magnitude / 2;
    };
    // The shake dies away evenly: with half of its time left the offset is halved. The duration
    // can't be 0 here, since the time left started equal to it and was above 0.
    return Vector{draw(), draw(), draw()} * (m_shake.timeLeft / m_shake.duration);
}

void CMiniGame::SetCameraShake(float duration, float magnitude) {
    constexpr float FullRumble = 30;
    // A new shake replaces one that is still running. The duration is kept beside the time left as
    // the measure for fading it.
    m_shake = {duration, duration, magnitude};
    const auto milliseconds = static_cast<unsigned>(FloatToInt(duration * 1000));
    for (const auto& ship : m_ships)
        for (const auto motor : {Controllers::LightMotor, Controllers::HeavyMotor})
            App().m_pInput->SetRumble(motor, magnitude / FullRumble, milliseconds, ship->m_nController);
}

void CMiniGame::UpdateFlightHeight(float dt) {
    // A dying ship climbs, and mustn't take the other one along. It stays up there until it comes back.
    if (!FirstShip().IsAlive())
        return;
    // Both ships take their height from the first one, so they stay level with each other.
    const float height = FirstShip().GetPosition().z;
    if (HasArrived(height, m_fTargetFlightHeight)) {
        // The flight height changes only on arrival; during a climb it keeps its former value.
        m_fFlightHeight = m_fTargetFlightHeight;
        return;
    }
    for (const auto& ship : m_ships) {
        const Vector position = ship->GetPosition();
        ship->SetPosition({position.x, position.y, EasedHeight(height, m_fTargetFlightHeight, dt)});
    }
}

void CMiniGame::UpdateScrollSpeed(float dt) {
    constexpr float Tolerance = 1, Acceleration = 10;
    // Unlike the heights, the speed changes at a steady 10 per second and takes the exact target
    // once it is within 1. From 20 to 50 takes about 2.9 seconds.
    const float lack = m_fTargetScrollSpeed - m_fScrollSpeed;
    if (std::abs(lack) > Tolerance)
        m_fScrollSpeed += std::copysign(dt * Acceleration, lack);
    else
        m_fScrollSpeed = m_fTargetScrollSpeed;
}

void CMiniGame::UpdateSiegeBlast(float dt) {
    struct Tremor {
        float time, duration, magnitude;
    };
    // The times are those of two moments in the wreck's slowed animation.
    constexpr Tremor First{1.1f / CMGObject::SiegeDeathSpeed, 1, 5};
    constexpr Tremor Second{3.1f / CMGObject::SiegeDeathSpeed, 1.5f, 8};

    if (!m_siegeBlast.active)
        return;
    m_siegeBlast.time += dt;
    // The same code serves both tremors, and hasShaken tells which one is due.
    const Tremor& next = m_siegeBlast.hasShaken ? Second : First;
    if (m_siegeBlast.time < next.time)
        return;
    SetCameraShake(next.duration, next.magnitude);
    // The exchange returns the old flag: false after the first tremor, which leaves the blast
    // running, and true after the second, which resets it so that it can be started again.
    if (std::exchange(m_siegeBlast.hasShaken, true))
        m_siegeBlast = {};
}

void CMiniGame::PlayVO(const CExoString& line) {
    if (!m_pVOBank)
        return;
    // A handle that is still in use would refuse the new line.
    m_VOCue.Stop(true);
    g_pExoSound->PlayVOCue(m_pVOBank, &m_VOCue, line);
}

void CMiniGame::StartCombatMusic() {
    if (m_nCombatMusic++ == 0)
        g_pExoSound->SetMusicState(g_pExoSound->GetCombatMusicState(), 0, 0);
}

void CMiniGame::EndCombatMusic() {
    // At 0 nothing happens, so Stop may call this without a matching start.
    if (m_nCombatMusic > 0 && --m_nCombatMusic == 0)
        g_pExoSound->SetMusicState(g_pExoSound->GetNormalMusicState(), 0, 0);
}

bool CMiniGame::CollidePlayer(CMGObject& object, int ship) const {
    // The index is checked first, so asking for the second ship in a run for one player yields
    // false. The range test then spares the closer one for distant objects.
    return ship >= 0 && ship < std::ssize(m_ships) && object.InRange(*m_ships[ship]) &&
           object.Touches(*m_ships[ship]);
}

float CMiniGame::ComputeHeight(const Vector& position) const {
    return m_pRooms->FindHeight(position, Surface_Walkable).value_or(0);
}

CInterpManager& CMiniGame::RSRGetInterpManager() {
    return *App().m_pInterpManager;
}
