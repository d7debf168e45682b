/*
 * Runs a creature's frame as a fixed row of small steps. Update first does what a creature needs
 * even outside any room, then the fight, movement, statuses and finally how visible it is. Steps
 * may deactivate the creature, so RunWhileActive asks before each one whether to go on. The order
 * matters in places: m_vLastPosition must still be that of the last frame for the wind and the
 * dropped walk, and the view is cleared after the fading it builds on.
 */
#include "engine/FrameGlobals.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimationController.h"
#include "game/app/CWorldTimer.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/Fighters.h"
#include "game/combat/hits/CRingOutInfo.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/creatures/CCreature.h"
#include "game/creatures/Surroundings.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/EffectRow.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/triggers/CTriggerList.h"

#include <algorithm>
#include <functional>

namespace {

// A creature that was saved dead, or made without health, lies down as it appears.
void CheckFirstUpdate(CCreature& creature) {
    // The exchange stands first so that the flag is cleared in any case, and the check happens
    // once in the creature's life unless the flag is set again.
    if (!std::exchange(creature.m_bFirstUpdate, false) ||
        (creature.m_fHealth > 0 && !creature.IsDeadOrDying()))
        return;
    if (auto death = CCampaign::Create2DAEffect(EffectRow::Death)) {
        death->SetCreator(creature.GetId());
        creature.ApplyEffect(std::move(death), true);
    }
}

void ParkOrFetchFollower(CCreature& follower) {
    // A negative room number means that the creature stands in no room.
    const bool inRoom = follower.m_nRoom >= 0;
    // A pending follower waits until he has a room. An active one who has lost his is parked,
    // unless he is selected, dead, a stunt double or in a running cutscene.
    if (follower.m_nHenchmanActivation == HenchmanActivation::Pending && inRoom) {
        follower.Activate();
    } else if (follower.m_nHenchmanActivation == HenchmanActivation::Active && !inRoom &&
               !follower.GetIsSelectedHenchman() && !IsCutsceneRunning() &&
               !follower.HasFlag(GameObjectFlag::Stunt) && !follower.IsDeadOrDying()) {
        follower.m_nHenchmanActivation = HenchmanActivation::Parked;
        follower.Deactivate(0);
    }
}

void CountDownIllumination(CCreature& creature) {
    // This test makes the restoring happen once. With 0.05 left and steps of 0.03, the first frame
    // leaves 0.02, the second -0.01 and restores, and the third stops here.
    if (creature.m_fIlluminationDuration <= 0)
        return;
    creature.m_fIlluminationDuration -= DeltaT;
    if (creature.m_fIlluminationDuration <= 0)
        creature.IlluminationRestore();
}

void ControlRingOut(CCreature& creature) {
    if (creature.GetStatus(Status::RingOut))
        creature.m_pRingOutInfo->ControlRingOut();
}

void FollowModel(CCreature& creature) {
    // In first person the player's own model isn't moved along.
    if (!creature.IsPlayer() || PlayersCameraType() != CameraType::FirstPerson)
        creature.AnimateGob();
}

// The player's clothes stream behind him.
void BlowWind(CCreature& creature) {
    constexpr float WindPerSpeed = 0.15f;
    Gob* body = creature.IsPlayer() ? creature.GetBodyModel() : nullptr;
    if (!body)
        return;
    // m_vLastPosition is still that of the last frame here, as RememberPosition runs later. A way
    // of 0.1 in a DeltaT of 0.02 is a speed of 5 and gives a wind of 0.75. A frame without time
    // counts as standing still, which avoids a division by 0.
    const float speed = DeltaT > 0 ? fastmag(creature.GetPosition() - creature.m_vLastPosition) / DeltaT : 0;
    body->SetWind(speed > 0, speed * WindPerSpeed, 0, 0);
}

void LookAround(CCreature& creature) {
    constexpr float AnyRange = 1000;
    if (creature.IsInCombatMode())
        return;
    // Far from the camera nobody sees the look, so it ends there. Near it, a creature without a
    // target looks at what is nearest. If the head can't follow a chosen target, the whole body is
    // turned to it.
    const CObjectId target = creature.m_pAI->m_oidLookAtTarget;
    if (!IsNearCamera(creature.GetPosition(), CCreature::LookAtCameraDistance))
        creature.EndLookAt();
    else if (!target.IsValid())
        creature.LookAtNearestObject();
    else if (!creature.LookAt(target, AnyRange))
        creature.m_pAI->SetLockOrientationToObject(target);
}

void TimeLocomotion(CCreature& creature) {
    constexpr float SprintExertion = 4;
    const AnimationId animation = creature.m_cAnimationController->m_nCurrentAnimation;
    // Time is added first and set back to 0 while a running animation plays, so it measures how
    // long ago the last one was.
    creature.m_fTimeSinceLocomotion += DeltaT;
    if (animation == AnimationId::Run || animation == AnimationId::CombatRun ||
        animation == AnimationId::EvadeWhileExploring || animation == AnimationId::Sprint) {
        creature.m_fTimeSinceLocomotion = 0;
        // Sprinting counts fourfold: 2 seconds of it weigh as much as 8 seconds of running.
        creature.m_fLocomotionTime += animation == AnimationId::Sprint ? SprintExertion * DeltaT : DeltaT;
    } else if (creature.m_fTimeSinceLocomotion > CCreature::RunEndsAfter && creature.m_fLocomotionTime != 0) {
        // A break no longer than RunEndsAfter doesn't end the run. Once this is 0, the branch
        // isn't entered again until the creature has run anew, so the turn to the target happens
        // once.
        creature.m_fLocomotionTime = 0;
        if (creature.IsPlayer() && creature.IsInCombatMode()) {
            creature.SetStatus(Status::RunningInCombat, false);
            creature.ReorientToCombatTarget(nullptr, true, false);
        }
    }
}

void UpdateCombatAnimation(CCreature& creature) {
    if (creature.m_pCombatAnimation)
        creature.m_pCombatAnimation->Update();
}

void JoinCombatAreas(CCreature& creature) {
    // The check stays pending until the creature has a room and is alive, and is struck off only
    // when it has been done.
    if (!creature.m_bCombatAreaCheckPending || creature.m_nRoom < 0 || creature.GetDead())
        return;
    // Start and end are the same point: the creature hasn't moved, but has to be entered in the
    // subareas where it stands.
    creature.UpdateSubareasOnMoveTo(creature.GetPosition(), creature.GetPosition(), false);
    creature.m_pTriggerList->AddToCombatAreas(false);
    creature.m_bCombatAreaCheckPending = false;
}

// One whose walk is broken off, because somebody talks to it, doesn't go on stepping on the spot.
void EndDroppedWalk(CCreature& creature) {
    // Has to run before RememberPosition. After it the two positions would be equal in every
    // frame, and a creature on the move would seem to stand.
    if (creature.m_fWalkSpeed == 0 || creature.IsInCombatMode() ||
        creature.m_pAI->GetCurrentActionId() != ActionId::None ||
        creature.GetPosition() != creature.m_vLastPosition)
        return;
    creature.m_fWalkSpeed = 0;
    if (creature.IsPlayingGait())
        creature.SetPauseAnimation();
}

void RememberPosition(CCreature& creature) {
    creature.m_vLastPosition = creature.GetPosition();
}

// The wish is kept as a status, with its style in m_nPendingStyle, so it can wait until the
// creature is in combat mode.
void StartPendingStyleSwitch(CCreature& creature) {
    if (creature.IsInCombatMode() && creature.GetStatus(Status::StyleSwitchPending))
        creature.StartStyleSwitch(creature.m_nPendingStyle, false, 1);
}

void ExpireStatuses(CCreature& creature) {
    creature.m_cDurationStatusList.Update(WorldTimer());
    // Nothing tells the end of a reaction that outlasts its fight.
    if (creature.IsInCombatMode() || creature.IsDeadOrDying() ||
        (creature.m_pCombatAnimation && creature.m_pCombatAnimation->IsAnimationPlaying()))
        return;
    // Reached only outside a fight, by a living creature with no combat animation playing. Before
    // that these statuses may still be in use.
    for (const Status reaction : {Status::ReactingToDamage, Status::GettingUp})
        creature.SetStatus(reaction, false);
}

// Turning takes more than one frame, so the order is repeated for as long as the status stands.
void KeepTurningToTarget(CCreature& creature) {
    if (creature.IsInCombatMode() && creature.GetStatus(Status::Turning))
        creature.ReorientToCombatTarget(nullptr, true, false);
}

void CountDownDeactivation(CCreature& creature) {
    // Works like CountDownIllumination: a timer of 0 or less is off, so FinishDeactivation isn't
    // called twice for one countdown.
    if (creature.m_fDeactivateTimer <= 0)
        return;
    creature.m_fDeactivateTimer -= DeltaT;
    if (creature.m_fDeactivateTimer <= 0)
        creature.FinishDeactivation();
}

void FadeCorpse(CCreature& creature) {
    constexpr int32_t MillisecondsUnseen = 3000;
    if (!creature.m_bDeathFade || !creature.IsDeadOrDying() || creature.IsPlayer())
        return;
    // These differences are right also when the clock has wrapped round.
    const auto left = static_cast<int32_t>(creature.m_nDeathFadeEndMs - WorldMilliseconds());
    // For a fade from 1000 to 3000 the length is 2000. At 2500 there are 500 left, which gives an
    // alpha of 0.25. Before the start, left is greater than length and the body isn't touched.
    const auto length = static_cast<int32_t>(creature.m_nDeathFadeEndMs - creature.m_nDeathFadeStartMs);
    const Gob* body = creature.GetBodyModel();
    if (left < 0)
        creature.SetModelAlpha(0);
    else if (left < length && body) // One who drowned has vanished already.
        creature.SetModelAlpha(
            std::min(body->GetModAlpha(), static_cast<float>(left) / static_cast<float>(length)));

    // The corpse stays for three seconds after it has become invisible. Clearing the flag ends
    // this rule before the creature is deactivated.
    if (left < -MillisecondsUnseen) {
        creature.m_bDeathFade = false;
        creature.Deactivate(0);
    }
}

void ShowDelayedEmotion(CCreature& creature) {
    // A time of 0 means that no emotion is waiting. It is set back below, so that an emotion is
    // shown once.
    if (creature.m_nEmotionTime == 0 || creature.m_nEmotionTime >= WorldTimer().GetSnapshotTime())
        return;
    creature.SetEmotion(creature.m_nEmotion, creature.m_nEmotionValue);
    creature.m_nEmotionTime = 0;
}

// A long weapon, or a load on the back, would fill the picture when its bearer stands beside the camera.
float AlphaBesideCamera(const Vector& position, const Vector& camera) {
    constexpr float Whole = 2, Faint = 1, Faintest = 0.1f; // the first two in metres
    // At 2 metres and beyond the figure is whole, at 1.5 it has an alpha of 0.5. At 1.05 the sum
    // gives 0.05, which is raised to 0.1.
    return std::clamp((FlatDistance(position, camera) - Faint) / (Whole - Faint), Faintest, 1.0f);
}

// Who stands between the camera and the player would hide him. Those around him stay whole.
float AlphaBeforePlayer(const Vector& position, const Vector& camera, float faintest) {
    constexpr float Whole = 1, Faint = 0.5f; // in metres from the line
    constexpr float AroundPlayer = 0.4f;
    const Vector player = Player()->GetPosition();
    const float distance = FlatDistance(player, camera);
    // So near to the camera there is no line left to stand on. The test also keeps the division
    // below from meeting a distance of 0.
    if (distance <= AroundPlayer)
        return 1;
    // The line stops 0.4 metres short of the player. With the camera 4 metres away it is 3.6
    // metres long, so those close about him don't count as standing in front.
    const Vector end = player + (camera - player) * (AroundPlayer / distance);
    // At 0.75 metres from the line the alpha is 0.5. At half a metre or nearer it is the faintest
    // that the caller allows.
    return std::clamp((FlatDistance(position, camera, end) - Faint) / (Whole - Faint), faintest, 1.0f);
}

void ClearTheView(CCreature& creature) {
    constexpr float Faintest = 0.25f, FaintestFoe = 0.35f; // One has to see how a foe moves before he strikes.
    constexpr float FaintestEffects = 0.7f; // The glow of his hands still warns of a blow.
    const std::optional<Vector> camera = CameraPosition();
    const CameraType type = PlayersCameraType();
    float beforePlayer = 1, besideCamera = 1;
    // Both values stay at 1 for the player, for other cameras and without a camera. The loop below
    // still runs then, and so takes back what an earlier frame had set.
    if (camera && !creature.IsPlayer() && (type == CameraType::Combat || type == CameraType::Exploration)) {
        const Vector position = creature.GetPosition();
        const bool isFoe = type == CameraType::Combat && !creature.m_bIsHenchman;
        beforePlayer = AlphaBeforePlayer(position, *camera, isFoe ? FaintestFoe : Faintest);
        // The player's target stays whole beside the camera: he has to see it.
        if (type != CameraType::Combat || MainTargetOf(*Player()) != &creature)
            besideCamera = AlphaBesideCamera(position, *camera);
    }
    const float figure = std::min(beforePlayer, besideCamera);
    // The limit for effects applies only to the line before the player. With 0.25 there and 1
    // beside the camera, the figure gets 0.25 and the effects 0.7; with 0.1 beside the camera both
    // get 0.1.
    const float effects = std::min(std::max(beforePlayer, FaintestEffects), besideCamera);
    for (Gob* model : creature.GetModels()) {
        // The creature may have faded already, by another rule or a script. Then the fainter of both counts.
        const float already = std::max(model->GetModAlpha(), 0.001f);
        // The near alpha is a factor on top of the model's own. For a wanted 0.25, a model at 0.5
        // gets 0.5; one at 0.2 would need 1.25, is held at 1 and stays at its 0.2. The lower limit
        // of 0.001 avoids a division by 0.
        model->SetNearAlpha(std::min(figure / already, 1.0f), std::min(effects / already, 1.0f));
    }
}

void KeepOutOfView(CCreature& creature) {
    // ClearTheView builds on the alpha the models have, so the henchman's own rule has to come
    // first.
    if (creature.m_bIsHenchman)
        creature.ControlCreatureAlpha();
    ClearTheView(creature);
}

// Any step may deactivate the creature, and those after it need its models.
template <class... Steps>
void RunWhileActive(CCreature& creature, Steps... steps) {
    // The steps run from left to right in the order of the arguments. std::invoke lets plain
    // functions and methods of the creature stand side by side.
    const auto run = [&](auto step) {
        if (creature.IsActive())
            std::invoke(step, creature);
    };
    (run(steps), ...);
}

} // namespace

void CCreature::Update() {
    DefaultUpdate();
    CheckFirstUpdate(*this);
    // Must come before the return for creatures without a room, since a follower who has lost his
    // room is just the one to be parked.
    if (m_bIsHenchman)
        ParkOrFetchFollower(*this);
    RunWhileActive(*this, CountDownIllumination, ControlRingOut, &CCreature::UpdateFloatyIcons);
    // The steps from here on need a place in the world, so a creature without a room is done for
    // this frame.
    if (m_nRoom < 0)
        return;

    RunWhileActive(*this, &CCreature::UpdateFight, FollowModel, BlowWind, LookAround,
                   &CCreature::UpdateOrientation);
    RunWhileActive(*this, &CCreature::ChargeChi, &CCreature::UpdateCombatCrusts, TimeLocomotion,
                   UpdateCombatAnimation, &CCreature::UpdateState);
    // RememberPosition closes the comparison with the last frame. A step that needs the old
    // position has to stand before it.
    RunWhileActive(*this, JoinCombatAreas, EndDroppedWalk, RememberPosition, StartPendingStyleSwitch,
                   ExpireStatuses, KeepTurningToTarget);
    // FadeCorpse changes the alpha that KeepOutOfView reads, so the view comes last.
    RunWhileActive(*this, CountDownDeactivation, FadeCorpse, ShowDelayedEmotion, KeepOutOfView);
}
