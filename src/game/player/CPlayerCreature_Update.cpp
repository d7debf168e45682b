/*
 * Does the player's work of a frame on top of CCreature::Update: cameras, speed, focus, selection,
 * the end of a fight, rewards and the way back from another form. Update calls the helpers in a
 * fixed order, and they pass state on through status flags and members of the player and through
 * g_EndingCombat. ControlPlayerAlpha, reached through UpdateCameras, fades the body near the
 * camera. DoIdleEffect times the effect and pose that appear when he stands still.
 */
#include "core/base/CExoDebug.h"
#include "engine/objects/Gob.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/animation/CPlayerControl.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/combat/CCombat.h"
#include "game/combat/CFocus.h"
#include "game/combat/Fighters.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/styles/CTransformationList.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "game/player/CPlayerCreature.h"
#include "game/player/Gains.h"
#include "game/player/StatTexts.h"
#include "game/world/CArea.h"
#include "game/world/triggers/CTriggerList.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

constexpr float SmallestMove = 0.001f;
constexpr int FocusBlur = 4;
constexpr int LongestCombatEnding = 301; // in frames
constexpr int ReturnFlare = 2;

void RemindOfUnspentPoints(CPlayerCreature& player) {
    if (!player.m_bFirstUpdate || player.m_nUnassignedPoints == 0 || player.m_bPolymorphed)
        return;
    ShowGainIcon(PlayerStatus::LevelUp, CPanelPlayerStatus::UntilRemoved);
    player.ShowLevelUpNotice();
}

// A new hero may have more focus than the one in whose place he starts.
void RewardFocusOfNewHero(CPlayerCreature& player) {
    if (player.m_bFirstUpdate)
        player.m_cFocus->SetStat(player.m_cFocus->m_fStatMax, true);
}

// The alpha comes last, so that it goes by the camera type left after a finished transition has
// been ended. Without a transition manager there is no fading either.
void UpdateCameras(CPlayerCreature& player) {
    CCamTransitionManager* cameras = player.m_pCamTransitionManager.get();
    if (!cameras)
        return;
    cameras->UpdateCameraPointers();
    cameras->EndFinishedTransition();
    cameras->CheckPlayerIdle();
    player.ControlPlayerAlpha();
}

// A wounded player runs no faster than his gait of running was made for.
void LimitSpeed(CPlayerCreature& player) {
    const CCreatureAppearance* looks = player.m_pAppearance.get();
    if (!player.m_pPlayerControl || !looks)
        return;
    const bool wounded = player.GetHealthRatio() < LowHealthRatio;
    // Set anew on each active update, so a change of health or of top speed counts at once. If the
    // run was made for 4 and the ratio of the present top speed to its base is 1.2, a wounded
    // player is held to 4.8.
    player.m_pPlayerControl->SetMaxSpeed(
        wounded ? looks->m_fDriveAnimRun * StatRatio(looks->m_fDriveMaxSpeed, looks->m_fDriveMaxSpeedBase)
                : looks->m_fDriveMaxSpeed);
}

void DrainFocus(CPlayerCreature& player) {
    // The test itself takes the time away. It stands last in the chain, so nothing is drained
    // outside focus mode or during the walk-off.
    if (!player.GetStatus(Status::FocusMode) || player.GetStatus(Status::CombatWalkOff) ||
        player.m_cFocus->LowerTimeRemaining(App().m_fFrameTime, false) > 0)
        return;
    player.SetStatus(Status::FocusMode, false);
    ShowEmptyCrust(Stat::Focus, player);
}

void UpdateDepthOfField(CPlayerCreature& player) {
    const bool blurred = player.GetStatus(Status::FocusMode);
    // Stores the new state and compares it with the old one, so the calls below are made only in a
    // frame in which focus mode begins or ends.
    if (std::exchange(player.m_bDepthOfField, blurred) == blurred)
        return;
    if (blurred)
        ZypSetDepthOfFieldFuzzyness(FocusBlur);
    ZypEnableDepthOfField(blurred);
    App().m_oidDepthOfFieldFocus = blurred ? player.GetId() : CObjectId();
}

// Real movement starts the cycle over at the nearest object. Smaller shifts, up to 0.001, leave
// the player's place in the cycle alone.
void NoteMovement(CPlayerCreature& player, const Vector& from) {
    if (magnitude(player.GetPosition() - from) > SmallestMove)
        player.m_nSelectionCycleIndex = 0;
    player.m_vLastPosition = player.GetPosition();
    ActiveArea()->SetFOWCellWorldSpace(player.GetPosition());
}

// While the last foes fall the player takes his closing stance, whose end gives the input back.
void HoldCombatEnding(CPlayerCreature& player, CCamTransitionManager& cameras) {
    // Runs on each frame of the ending. The stance waits until the present animation is over, and
    // the flag keeps it from being started again.
    if (!player.m_bReadyToPausePlayed && !player.m_pCombatAnimation->IsAnimationPlaying()) {
        player.PlayReadyToPauseAnimation();
        player.m_bReadyToPausePlayed = true;
        g_EndingCombat = true;
    }
    if (App().IsInFocusMode())
        App().DeactivateFocusMode();

    // A call that finds the counter at 300 raises it to 301 and returns. The next one gives up
    // waiting and ends the transition by force, so that a stuck ending can't keep the input.
    if (cameras.m_nCombatEndingFrames < LongestCombatEnding) {
        ++cameras.m_nCombatEndingFrames;
        return;
    }
    CExoDebug::Warning(
        __LINE__, __FILE__,
        "Combat timed out, so the camera transition is being ended. Please report how the combat "
        "failed to end.");
    cameras.CleanTransitionInput();
    cameras.m_bCombatEnding = false;
}

// Another foe has come while the last one fell.
void GoOnFighting(CPlayerCreature& player) {
    // Clearing this keeps the next frame from coming here again. The stance flag is cleared too,
    // so that the next ending can play its stance.
    g_EndingCombat = false;
    player.m_bReadyToPausePlayed = false;
    player.EquipWeapons(false);
    player.m_pCombatAnimation->PlayReadyAnimation();
    if (g_pExoSound) {
        g_pExoSound->SetMusicState(g_pExoSound->GetCombatMusicState(), false, false);
        g_pExoSound->PauseAmbient_Combat();
    }
}

void UpdateCombatCamera(CPlayerCreature& player) {
    if (!player.IsInCombatMode() || player.GetDead())
        return;
    Combat().CombatCameraUpdate();
    if (!player.m_pCombatAnimation)
        return;
    // The ending goes before the check for new foes: as long as it lasts, GoOnFighting isn't
    // reached, whoever has come.
    if (player.IsCombatEnding())
        HoldCombatEnding(player, *player.m_pCamTransitionManager);
    else if (g_EndingCombat && player.GetNumberOfHostilesInCombatArea() > 0)
        GoOnFighting(player);
}

void UpdateRewards(CPlayerCreature& player) {
    if (player.HasPendingRewards() || player.GetStatus(Status::AlignmentFell) ||
        player.GetStatus(Status::AlignmentRose))
        player.DisplayRewards();
    // Asked again because the display above may have emptied the list. Both flags go together, and
    // only when nothing is left to show.
    if (!player.HasPendingRewards() && player.GetStatus(Status::RewardsToDisplay) &&
        player.GetStatus(Status::StatsChanged)) {
        player.SetStatus(Status::RewardsToDisplay, false);
        player.SetStatus(Status::StatsChanged, false);
    }
}

// A form still worn outside a fight counts as left over unless it is a polymorph. Combat areas
// that are still active also hold the change back, as does dying.
bool IsLeftInOtherForm(const CPlayerCreature& player) {
    return player.GetAppearanceType() != player.m_nBaseAppearance && !player.IsInCombatMode() &&
           !player.m_bPolymorphed && !player.IsDeadOrDying() &&
           player.m_pTriggerList->GetCombatActiveAreaCount() == 0;
}

// The form is changed first, and then the marks of the old one are cleared: the list of
// transformations, the statuses and the delayed effects. The style and the stored material
// overrides follow, so that they are applied to the base appearance.
void ReturnToBaseAppearance(CPlayerCreature& player) {
    player.Transform(player.m_nBaseAppearance, -1);
    player.m_cTransformationList->ClearAllTransformations();
    for (const Status status : {Status::Transforming, Status::UntilPlayerResets, Status::AwaitingNewForm,
                                Status::Transformed, Status::TransformedByStyle, Status::TransformApplied,
                                Status::SubCombatEnding, Status::StyleMappingChanged})
        player.SetStatus(status, false);
    player.m_pEffects->DiscardDelayedEffects();
    player.StartStyleSwitch(player.GetStyle(0), false, 1);
    player.SetOverrideBodyMaterial(player.m_nOverrideBody);
    player.SetOverrideHeadMaterial(player.m_nOverrideHead);
    player.m_pVisualEffects->CreatePixelFlare(ReturnFlare);
    if (player.GetStatus(Status::TimeStop))
        CTriggerList::TimeStopAllCombatAreas(false);
}

// --- Fading near the camera.

struct Fading {
    float nearestGap; // from here on the player fades
    float leastAlpha;
};
constexpr Fading CombatFading{0.65f, 0.6f};
constexpr Fading ExplorationFading{0.5f, 0.4f};
// In steps of 0.05 the fade from 1 takes 8 calls down to 0.6 in combat, and 12 down to 0.4 while
// exploring.
constexpr float FadePerFrame = 0.05f;
constexpr float BigPersonalSpace = 1;

// In these states ControlPlayerAlpha brings the player back into view, even with the camera close
// to him.
bool IsBeingThrownAbout(const CPlayerCreature& player) {
    const ElementKind playing =
        player.m_pCombatAnimation ? player.m_pCombatAnimation->GetCurrentAnimationType() : ElementKind::None;
    return playing == ElementKind::KnockbackFront || playing == ElementKind::Knockback ||
           playing == ElementKind::GetUp || player.GetStatus(Status::KnockedBack) ||
           player.GetStatus(Status::ReactingToDamage) || player.GetStatus(Status::Evading);
}

// Both must hold: a gap below 0.65 and a personal space above 1. Then the player is faded in
// rather than out.
bool HasBigCloseTarget(const CPlayerCreature& player) {
    const CCreature* target = MainTargetOf(player);
    return target && target->m_pCombatAI->m_fGap < CombatFading.nearestGap &&
           target->GetPersonalSpace() > BigPersonalSpace;
}

} // namespace

void CPlayerCreature::Update() {
    // These two come before the check for activity, so an inactive player gets them on his first
    // update as well.
    RemindOfUnspentPoints(*this);
    RewardFocusOfNewHero(*this);
    // Copied before the base update, so that NoteMovement compares with the position of the frame
    // before, whatever happens to the member in between.
    const Vector previousPosition = m_vLastPosition;
    CCreature::Update();
    if (!IsActive())
        return;

    m_cExperienceFloater.ProcessFeedback(this);
    UpdateCameras(*this);
    LimitSpeed(*this);
    DrainFocus(*this);
    UpdateDepthOfField(*this);
    // Before the selection, so that a reset of the cycle index already counts in this frame.
    NoteMovement(*this, previousPosition);
    DoPassiveSelection();
    UpdateCombatCamera(*this);
    UpdateRewards(*this);
    UpdateBreadcrumbs();
    UpdateHenchman();
    DoIdleEffect(GetPlayingAnimation());
    for (Gob* model : GetModels())
        model->SetForceAnimate(true);
    // Comes last because it replaces the appearance, style and effects that the steps above work
    // with.
    if (IsLeftInOtherForm(*this))
        ReturnToBaseAppearance(*this);
}

void CPlayerCreature::ControlPlayerAlpha() {
    const bool fighting = CurrentCameraType() == CameraType::Combat;
    const Gob* body = GetBodyModel();
    // A script has faded him while he explored, and has yet to fade him back.
    if (m_fDestAlpha != 1)
        return;
    if (!body || !m_pCamTransitionManager || !(fighting || CurrentCameraType() == CameraType::Exploration))
        return;

    const Fading fading = fighting ? CombatFading : ExplorationFading;
    const float ceiling = m_pCamTransitionManager->m_fPlayerAlphaCeiling;
    const Vector toCamera = MainCamera()->GetPosition() - GetPosition();
    // The gap is measured on the ground, from the edge of his personal space. With a space of 0.5,
    // a camera 1.2 away leaves 0.7 and is clear in combat, while one 1.1 away leaves 0.6 and makes
    // him fade.
    const bool isClear = std::hypot(toCamera.x, toCamera.y) - GetPersonalSpace() > fading.nearestGap;
    if (isClear && body->GetModAlpha() == ceiling)
        return;

    const bool appears = isClear || IsBeingThrownAbout(*this) || (fighting && HasBigCloseTarget(*this));
    const float alpha = body->GetModAlpha() + (appears ? FadePerFrame : -FadePerFrame);
    // The ceiling cuts off an overshoot, such as 0.98 + 0.05. The lower bound is applied last, so
    // it wins over a ceiling below it.
    SetModelAlpha(std::max(std::min(alpha, ceiling), fading.leastAlpha));
}

// Forgets the effect and the pose without finishing an effect that is running. The timer isn't
// touched.
void CPlayerCreature::ResetIdleEffect() {
    m_nIdleEffect = NoIdleEffect;
    m_nLastIdleAnimation = AnimationId::Pause;
}

// After a while of standing still, the player's alignment shows on him.
void CPlayerCreature::DoIdleEffect(AnimationId currentAnimation) {
    if (IsCutsceneRunning() || IsInCombatMode()) {
        // The stored effect is kept, so that the same one isn't taken for a change of alignment
        // when exploring goes on.
        if (m_nIdleEffect != NoIdleEffect)
            CCrustEffect::Finish(GetId(), m_nIdleEffect, false);
        return;
    }
    const int effect = GetAlignmentIdleEffect(m_nAlignment);
    if (effect < 1)
        return;
    // When the alignment calls for another effect, the old one is finished first, or both would
    // show.
    if (const int old = std::exchange(m_nIdleEffect, effect); old != effect && old != NoIdleEffect)
        CCrustEffect::Finish(GetId(), old, false);
    const CrustId active = CCrustEffect::IsEffectActive(GetId(), effect, true);

    // The timer runs down only in the plain pause with no effect active. Once the effect starts,
    // the pose is remembered, so on later calls neither branch applies while it plays. Any other
    // animation, the plain pause after the pose included, finishes the effect and starts the full
    // delay again.
    if (currentAnimation == AnimationId::Pause && !active) {
        m_fIdleEffectTimer = std::max(m_fIdleEffectTimer - App().m_fFrameTime, 0.f);
        if (m_fIdleEffectTimer > 0)
            return;
        CCrustEffect::Create(effect, GetId(), EffectLodability::Lodable, CCrustEffect::UntilFinished);
        if (const AnimationId pose = AnimationIdOf(GetAlignmentAnimation(m_nAlignment));
            pose != AnimationId::None) {
            SetAnimation(pose);
            m_nLastIdleAnimation = pose;
        }
    } else if (currentAnimation != m_nLastIdleAnimation) {
        m_fIdleEffectTimer = IdleEffectDelay;
        CCrustEffect::Finish(active, false);
        m_nLastIdleAnimation = AnimationId::Pause;
    }
}

void CPlayerCreature::ResetPhysicalStates() {
    for (Gob* model : GetModels())
        model->ResetPhysicalStates();
}
