// What the application does in each frame, and the pauses that stop it.

#include "game/app/CAppBase.h"

#include "core/resources/CExoResMan.h"
#include "core/script/CVirtualMachine.h"
#include "engine/FrameGlobals.h"
#include "engine/backend/Zyphra.h"
#include "engine/scene/CZypCamera.h"
#include "engine/scene/Scene.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/animation/CAnimationSystem.h"
#include "game/animation/CPlayerControl.h"
#include "game/app/CGamePause.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/advice/CHintSystem.h"
#include "game/combat/CCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/hits/CCombatCD.h"
#include "game/combat/moves/CCombatInput.h"
#include "game/effects/visual/CCrustEffect.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelPlayerStatus.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "input/CControllerRumble.h"
#include "input/HelpScreens.h"

#include <algorithm>

namespace {

void RenderStaticStage(bool drawScene) {
    if (drawScene)
        App().RenderSceneStage(RenderStage_Static);
}

void AnimateCameras(float seconds) {
    if (Campaign())
        Campaign()->GetScene()->AnimateCameras(seconds);
}

void UpdateCombatPositions(float seconds) {
    for (CGameObject* object : Objects().GetAll(ObjectType::Creature))
        if (object->IsActive())
            object->AsCCreature()->UpdateCombatPosition(seconds);
    if (Player())
        Player()->UpdateCombatPosition(seconds);
}

// In one slow frame a blow could begin and end, and nobody would have looked whom it hits. So a fight's slow
// frame is animated in pieces, with a look after each but the last, which the next frame takes.
void AnimateScene(float seconds, bool fighting) {
    constexpr float LongestPiece = 0.07f;
    const int pieces = fighting ? std::max(FloatToInt(std::ceil(seconds / LongestPiece)), 1) : 1;
    const float piece = seconds / static_cast<float>(pieces);
    auto& scene = static_cast<Scene&>(*Campaign()->GetScene());
    for (int looks = 1; looks < pieces; ++looks) {
        scene.Animate(piece, false);
        Combat().m_pCombatCD->Update();
        ++scene.m_nFrameCounter; // Objects move once for each count.
        // The cameras have moved already, and the rooms are drawn.
        for (Gob* camera : scene.m_cameras)
            camera->m_lastAnimatedFrame = scene.m_nFrameCounter;
    }
    scene.Animate(piece, false);
}

// The marker on the player's target keeps moving while the fight stands still.
void UpdateTargetMarker() {
    CGameObject* target = Player() ? FindObject(Player()->m_TargetingSystem->GetMainCombatTarget()) : nullptr;
    if (CGameObject_VisualEffects* effects = target ? target->GetCGameObject_VisualEffects() : nullptr)
        effects->UpdateVisualEffectsList();
}

} // namespace

void CAppBase::BeginFrame() {
    DropPausesWithoutEnd();
    if (const std::optional<bool> paused = std::exchange(m_pauseRequest, std::nullopt))
        SetGamePaused(*paused, true);
    m_fFrameTime = DeltaT;
    m_bUnpausedUpdateRan = false;
    m_realTimer.SetSnapshotTime(1);
    m_worldTimer.SetSnapshotTime(1);
    m_combatTimer.SetSnapshotTime(m_fFocusFactor);
    m_fElapsedWorldTime = m_worldTimer.GetElapsedSeconds();
}

// The player ends a pause with the button that began it. A dialog, a cut-scene or a fight may have taken the
// input since, or the fight is over, and what only the running game can end would then hold it for ever.
void CAppBase::DropPausesWithoutEnd() {
    const InputClass input = GetWantedInputClass();
    const bool mayPause = input == InputClass::Exploration || input == InputClass::MiniGame;
    if (m_pauseRequest.value_or(false) && !mayPause) {
        m_pauseRequest.reset();
        // A fight that has begun just as the player pressed the button has a pause of its own.
        if (input != InputClass::Gui && IsPlayerInCombatState() && !IsCutsceneRunning() && !m_bCombatPaused)
            m_pCombat->m_pCombatInput->TogglePause();
    }
    // The pause's own panel holds the game too, while it shows the help.
    const int ownHolders = m_pGuiManager->GetPanel(Panel::Paused) ? 1 : 0;
    const bool onlyThisPause = !m_bPauseAsked && CGamePause::CountHolders() <= ownHolders;
    if (m_bCombatPaused && (mayPause || (input == InputClass::Gui && onlyThisPause))) {
        SetCombatPaused(false);
        // A fight that has ended just as the player pressed the button leaves him the pause of what has followed.
        if (mayPause)
            RequestPause(true);
    }
}

// Rain, flames, grass and the sea move as they are drawn. While the player holds the game, they are held too.
void CAppBase::RenderSceneStage(int stage) {
    CZypCamera* camera = MainCamera();
    if (!camera)
        return;
    CZypScene* held = (m_bPauseAsked || m_bCombatPaused) && Campaign() ? Campaign()->GetScene() : nullptr;
    if (!held || !held->IsAnimating())
        return camera->RenderSceneStage(stage);

    const float speed = held->GetEnvironmentSpeed();
    held->SetEnvironmentSpeed(0);
    held->DisableAnimations();
    camera->RenderSceneStage(stage);
    held->EnableAnimations();
    held->SetEnvironmentSpeed(speed);
}

void CAppBase::Update(bool drawScene) {
    m_bUnpausedUpdateRan = true;
    if (ActiveArea()) {
        RunResumeScript();
        m_pAIMaster->UpdateState();
    }
    HandleInputPanic();
    ProcessInput();
    UpdatePlayerControl();
    AnimateCameras(m_fFrameTime);
    if (m_pCampaign)
        m_pCampaign->UpdateCamera();
    UpdateDepthOfField();
    RenderStaticStage(drawScene);

    if (m_pCampaign) {
        UpdateCombatPositions(m_fFrameTime);
        m_pCampaign->Update();
        const bool fighting = !m_pCampaign->GetMiniGame() && m_pCombat->GetCombatState() != CombatState::None;
        if (fighting)
            m_pCombat->Update();
        m_pAnimationSystem->Update(m_fFrameTime);
        AnimateScene(m_fFrameTime, fighting);
    }
    CCrustEffect::UpdateCrustEffects(m_fFrameTime);
    CFloatyManager::Update();
    m_pHintSystem->Update(m_fFrameTime);
    m_pRumble->UpdateRumble(m_fElapsedWorldTime, m_fFrameTime);
    m_pResources->RemoveRimsToBeRemoved();
}

void CAppBase::UpdateGamePaused(bool drawScene) {
    HandleInputPanic();
    ProcessInput();
    RenderStaticStage(drawScene);
    CFloatyManager::Update();
    m_pRumble->UpdateRumble(m_fFrameTime, m_fFrameTime);
}

void CAppBase::UpdateCombatPaused(bool drawScene) {
    HandleInputPanic();
    ProcessInput();
    AnimateCameras(m_fFrameTime);
    // A transition may hold the input, without which the pause could never be ended.
    if (Player() && Player()->m_pCamTransitionManager)
        Player()->m_pCamTransitionManager->EndFinishedTransition();
    RenderStaticStage(drawScene);
    UpdateTargetMarker();
    CFloatyManager::Update();
    m_pRumble->UpdateRumble(m_fFrameTime, m_fFrameTime);
    m_pCombat->CombatCameraUpdate();
}

void CAppBase::UpdatePlayerControl() {
    CPlayerCreature* player = Player();
    if (!player || !ActiveArea())
        return;
    if (player->m_pPlayerControl)
        player->m_pPlayerControl->Control(m_fFrameTime);
    ActiveArea()->TrackRoom(player->GetPosition());
}

void CAppBase::UpdateDepthOfField() {
    CGameObject* focus = FindObject(m_oidDepthOfFieldFocus);
    CZypCamera* camera = MainCamera();
    if (!ZypIsDepthOfFieldEnabled() || !camera || !focus || !focus->GetCGameObject_Positional())
        return;
    const float distance = dot(focus->GetPosition() - camera->GetPosition(), camera->GetLookDir());
    ZypSetDepthOfField(std::max(distance, m_fDepthOfFieldRange / 2), m_fDepthOfFieldRange);
}

// The result stays for the script to ask about.
void CAppBase::RunResumeScript() {
    CExoString script = std::exchange(m_miniGameResult.m_sResumeScript, {});
    if (!script.IsEmpty() && m_miniGameResult.m_nScore != CRebootInfo::None && Player())
        m_pVirtualMachine->RunScript(&script, Player()->GetId(), 1);
}

void CAppBase::SetGamePaused(bool paused, bool showPanel) {
    // Who pauses a game that a CGamePause holds only means to keep that state, which must end with its
    // holder.
    if (!paused || showPanel || !CGamePause::IsHeld())
        m_bPauseAsked = paused;
    UpdatePause();

    auto* icons = m_pGuiManager->Find<CPanelPlayerStatus>();
    if (paused && showPanel) {
        m_pGuiManager->NewPanel(Panel::Paused);
        if (icons)
            icons->AddStatus(PlayerStatus::Paused);
    } else if (!paused) {
        m_pGuiManager->DeletePanel(Panel::Paused);
        if (icons)
            icons->RemoveStatus(PlayerStatus::Paused);
    }
}

// The banner stops the cameras too, so it comes only to carry the help screens. The icon tells of the pause.
void CAppBase::SetCombatPaused(bool paused, bool fromPlayer) {
    m_bCombatPaused = paused;
    if (!paused)
        m_pGuiManager->DeletePanel(Panel::Paused);
    else if (fromPlayer && g_helpScreenIndex != 0)
        m_pGuiManager->NewPanel(Panel::Paused);
    UpdatePause();

    if (auto* icons = m_pGuiManager->Find<CPanelPlayerStatus>())
        paused ? icons->AddStatus(PlayerStatus::Paused) : icons->RemoveStatus(PlayerStatus::Paused);
    if (!paused)
        m_pCombat->m_pCombatInput->SoftReset();
}

void CAppBase::UpdatePause() {
    m_bGamePaused = m_bPauseAsked || CGamePause::IsHeld();
    m_bPaused = m_bGamePaused || m_bCombatPaused;
    m_worldTimer.SetPaused(m_bPaused);
    m_combatTimer.SetPaused(m_bPaused);
}

void UpdateGameWorldTimerForChangeInGameTimer(uint64_t microseconds, int) {
    const double scaled = static_cast<double>(static_cast<int64_t>(microseconds)) * App().GetFocusFactor();
    CombatTimer().MoveBy(static_cast<int64_t>(scaled));
}
