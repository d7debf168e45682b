/*
 * Turns creatures, at once or step by step, and keeps the creature's facing and its model's in
 * line. SetOrientation stores the goal, the first step, the turning animation and the Turning
 * status; the facing itself changes later, when UpdateOrientation takes the step or plays the
 * animation and then plans the next one. While an animation turns the model, FollowModelsFacing
 * copies the model's facing back to the creature. ReorientToCombatTarget feeds the same path with
 * the direction to an opponent, after checking that the creature may turn.
 */
#include "core/base/CExoDebug.h"
#include "engine/FrameGlobals.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CAnimationController.h"
#include "game/animation/CAnimationSystem.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/animation/CMoveData.h"
#include "game/app/CGameOptions.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/creatures/CCreature.h"
#include "game/creatures/Surroundings.h"
#include "game/world/CRules.h"
#include "platform/win32/runtime/Runtime.h"

#include <algorithm>

namespace {

constexpr float RightAngle = 90;
constexpr float LargestStep = 10;      // degrees in one usual frame
// This cosine belongs to an angle of about a quarter of a degree, within which a turn counts as
// finished.
constexpr float SameFacing = 0.99999f; // as a cosine

// A turning animation plays at its own pace for a turn of this many degrees, but never faster than the limit.
constexpr float AnimatedAngle = 60;
constexpr float FastestTurnAnimation = 0.6f;

// The creature holds its facing during these animations of that style.
constexpr int UnturningStyle = 5;
constexpr int FirstUnturningAnimation = 200, LastUnturningAnimation = 202;

Vector Level(const Vector& direction) {
    return normalize({direction.x, direction.y, 0});
}

// Both are level and of unit length. The result is in radians.
float AngleBetween(const Vector& a, const Vector& b) {
    // Rounding can lift the product of two unit vectors a little above 1, and acos would then give
    // a NaN.
    return std::acos(std::clamp(dot(a, b), -1.f, 1.f));
}

// Positive angles turn counterclockwise seen from above: (1, 0) turned by 90 degrees becomes (0,
// 1). That is why callers negate the step for a clockwise turn.
Vector Turned(const Vector& facing, float radians) {
    const float sine = std::sin(radians), cosine = std::cos(radians);
    return Level({facing.x * cosine - facing.y * sine, facing.x * sine + facing.y * cosine, 0});
}

bool LieOnOppositeSides(const Vector& a, const Vector& b, const Vector& of) {
    // The sides are those of the whole line through the third vector, so vectors that point away
    // from it can pass too. If either one is parallel to it, the product is 0 and the answer is
    // false.
    return cross_z(a, of) * cross_z(b, of) < 0;
}

// In radians. A fighter takes several steps in a long frame.
float LengthOfStep(const CCreature& creature) {
    // With a spin rate of 180, a DeltaT of 0.05 and 3 usual frames, one frame's share is 180 *
    // 0.05 / 3 = 3 degrees. A fighter gets 3 degrees for each call, anyone else all 9 at once. The
    // cap holds for one usual frame, and the time factor is applied after it.
    const auto spinRate = static_cast<float>(creature.m_pAppearance->m_nSpinRate);
    const auto frames = static_cast<float>(std::max(g_usualFrames, 1));
    const float degrees = std::min(spinRate * DeltaT / frames, LargestStep);
    return creature.m_fTimeFactor * DegToRad(creature.IsInCombatMode() ? degrees : degrees * frames);
}

// While the player explores, it is the player's control that turns the model.
bool ModelSharesFacing(const CCreature& creature) {
    return !creature.IsPlayer() || IsCutsceneRunning() ||
           (creature.IsInCombatMode() && PlayersCameraType() != CameraType::Exploration);
}

bool PlaysTurnAnimation(const CCreature& creature) {
    return creature.m_nTurnAnimation != AnimationId::None && creature.m_pAnimBase &&
           creature.m_pAnimBase->IsAnimationPlaying(creature.m_nTurnAnimation);
}

AnimationId TurnAnimation(const CCreature& creature, bool clockwise) {
    if (creature.IsInCombatMode())
        return clockwise ? AnimationId::CombatTurnRight : AnimationId::CombatTurnLeft;
    return clockwise ? AnimationId::TurnRight : AnimationId::TurnLeft;
}

// The player whirls round to a target that has got behind him. True when he does.
bool WhirlToTarget(CCreature& player) {
    if (!player.IsPlayer() || !player.IsInCombatMode() || IsCutsceneRunning())
        return false;
    const CGameObject* target = FindObject(player.m_TargetingSystem->GetMainCombatTarget());
    // The product is negative when the target is more than 90 degrees off the player's facing; a
    // target exactly to the side does not count.
    if (!target ||
        dot(Level(target->GetPosition() - player.GetPosition()), Level(player.GetOrientation())) >= 0)
        return false;
    player.ReorientToCombatTarget(nullptr, true, true);
    return true;
}

void TakeTurnStep(CCreature& creature) {
    // Written straight to the positional part, because CCreature::SetOrientation would take the
    // step for a new goal and forget where the turn was heading.
    creature.m_cPositional.SetOrientation(creature.m_vTurnStep);
    if (ModelSharesFacing(creature))
        creature.m_pAnimBase->SetOrientation(creature.GetOrientation());
    if (!PlaysTurnAnimation(creature))
        return;
    // In a cutscene the interrupted animation is taken up again, and the exchange makes sure that
    // this happens once. Otherwise the creature goes back to its pause animation.
    if (IsCutsceneRunning() && creature.m_nResumeAnimation != AnimationId::None)
        creature.m_cAnimationController->SetAnimation(
            std::exchange(creature.m_nResumeAnimation, AnimationId::None));
    else
        creature.SetPauseAnimation();
}

// The animation turns the model, and the creature follows that.
void AnimateTurn(CCreature& creature, float degrees) {
    // A turn of 30 degrees plays at 30 / 60 = 0.5. From 36 degrees on the limit of 0.6 holds, so a
    // turn of 90 plays no faster.
    const float speed = std::min(degrees / AnimatedAngle, FastestTurnAnimation);
    if (creature.IsInCombatMode()) {
        CCombatAnimationElement turn = CCombatAnimationElement::Meta(MetaKind::ControllerAnimation);
        turn.m_nMoveRow = RowOf(creature.m_nTurnAnimation);
        turn.m_fSpeed = speed;
        creature.m_pCombatAnimation->QueueCombatAnimation(turn);
        return;
    }

    // Must be read before SetAnimation, which puts the turn in its place.
    const AnimationId interrupted = creature.m_cAnimationController->m_nCurrentAnimation;
    if (creature.m_cAnimationController->SetAnimation(creature.m_nTurnAnimation, speed)) {
        creature.SetFlag(GameObjectFlag::AnimationHold, false);
        // A turn that interrupts another turn keeps the older entry. Otherwise the creature would
        // go back to turning once it had arrived, instead of to the scene's animation.
        if (!IsCutsceneRunning())
            creature.m_nResumeAnimation = AnimationId::None;
        else if (interrupted != AnimationId::TurnLeft && interrupted != AnimationId::TurnRight)
            creature.m_nResumeAnimation = interrupted;
        return;
    }
    // The controller has refused the turning animation. With nothing or a looping animation
    // playing, the step is taken by hand; an animation that plays once is left to run without a
    // turn.
    const CAnimation* playing = Animations().GetCurrentAnimation(&creature);
    if (!playing || g_pRules->m_animations.GetLooping(playing->m_nAnimationId, &creature)) {
        creature.m_cPositional.SetOrientation(creature.m_vTurnStep);
        creature.m_pAnimBase->SetOrientation(creature.GetOrientation());
    }
}

void PlanNextStep(CCreature& creature, bool whirling) {
    const Vector facing = Level(creature.GetOrientation());
    const float step = LengthOfStep(creature);
    // The last step is a copy of the goal, so the turn can't overshoot and the exact comparison in
    // UpdateOrientation can succeed.
    if (AngleBetween(facing, creature.m_vDesiredOrientation) <= step) {
        creature.m_vTurnStep = creature.m_vDesiredOrientation;
        return;
    }
    // The sense of the turn is read back from the animation chosen at its start. Working it out
    // afresh would reverse a turn that was told to go the long way round.
    const bool clockwise = creature.m_nTurnAnimation == AnimationId::TurnRight ||
                           creature.m_nTurnAnimation == AnimationId::CombatTurnRight;
    creature.m_vTurnStep = Turned(facing, clockwise ? -step : step);
    if (whirling) {
        creature.SetOrientation(creature.m_vTurnStep, true);
        creature.m_pAnimBase->SetOrientation(creature.m_vTurnStep);
    }
}

bool MayTurnToTarget(const CCreature& creature) {
    const int animation = creature.GetCurrentAnimation();
    // The bounds are inclusive, and the same animation numbers in another style don't hold the
    // creature.
    if (animation >= FirstUnturningAnimation && animation <= LastUnturningAnimation &&
        creature.GetCurrentStyle() == UnturningStyle)
        return false;
    for (const Status status : {Status::Dead, Status::Debilitated, Status::DamageOverTimeRunning,
                                Status::KnockedBack, Status::Evading}) {
        if (creature.GetStatus(status))
            return false;
    }
    const ActionId action = creature.m_pAI->GetCurrentActionId();
    // These two actions move the creature themselves, so a turn to the target must not interfere.
    // Running in combat holds back the player alone.
    return action != ActionId::MoveToPoint && action != ActionId::PushbackToPoint &&
           !(creature.IsPlayer() && creature.GetStatus(Status::RunningInCombat));
}

// The harder the game, the more often an opponent follows the player's evasion.
bool IsShakenOff(const CCreature& creature, CGameObject& target) {
    constexpr float EasiestChance = 0.3f, ChancePerDifficulty = 0.2f;
    const CCreature* player = target.AsCCreature();
    if (creature.IsPlayer() || !player || !player->IsPlayer() ||
        !player->GetStatus(Status::Evading, EvadingLengthways))
        return false;
    const CCombatAI& ai = *creature.m_pCombatAI;
    // ThrowCoin gets 0.3 at difficulty 0 and 0.3 + 0.2 * 2 = 0.7 at difficulty 2. It is asked just
    // for a creature whose AI has this very player as its target.
    const auto difficulty = static_cast<float>(Options().GetCombatDifficulty());
    return ai.m_bTargeted && ai.m_oidTarget == target.GetId() &&
           !CCombatAI::ThrowCoin(EasiestChance + ChancePerDifficulty * difficulty);
}

} // namespace

// Turns creature and model at once. The goal and the step are set to the new facing as well, so
// that a turn under way doesn't pull the creature back.
void CCreature::SetOrientationFar(const Vector& direction) {
    m_cPositional.SetOrientation(normalize(direction));
    if (m_pAnimBase)
        m_pAnimBase->SetOrientationFar(GetOrientation());
    m_vDesiredOrientation = m_vTurnStep = GetOrientation();
}

// False means that a gradual turn has begun. True is returned for a snap or a goal within one
// step, but also when the turn is refused, so it doesn't prove that the creature faces the
// direction.
bool CCreature::SetOrientation(Vector direction, bool snap, TurnDirection turn, float turnLimit) {
    if (!m_bEnableOrientationChanges || IsDeadOrDying()) {
        OutputDebugStringA("m_bEnableOrientationChanges is false, or youre dying :(\n");
        return true;
    }
    if (IsNan(direction)) {
        CExoDebug::Assert(__LINE__, __FILE__, "vOrient == Nan passed into CCreature::SetOrientation");
        direction = CGameObject_Positional::North;
    }
    m_fTurnLimit = turnLimit;
    m_vDesiredOrientation = Level(direction);
    // An evading creature is not marked here. Unless it was turning already, the next
    // UpdateOrientation drops the turn.
    if (!GetStatus(Status::Evading))
        SetStatus(Status::Turning, true);

    if (!snap && m_pAppearance && ModelSharesFacing(*this)) {
        const Vector facing = Level(GetOrientation());
        const float step = LengthOfStep(*this);
        // A prescribed direction is followed even for a tiny angle, which may mean nearly a full
        // circle. For the shortest way the sign decides: from (1, 0) to (0, -1) cross_z is -1, so
        // the turn is clockwise.
        if (turn != TurnDirection::Shortest || AngleBetween(facing, m_vDesiredOrientation) > step) {
            const bool clockwise = turn == TurnDirection::Shortest
                                       ? cross_z(facing, m_vDesiredOrientation) < 0
                                       : turn == TurnDirection::Clockwise;
            m_vTurnStep = Turned(facing, clockwise ? -step : step);
            m_nTurnAnimation = TurnAnimation(*this, clockwise);
            return false;
        }
    }
    m_vTurnStep = m_vDesiredOrientation;
    if (PlaysTurnAnimation(*this))
        SetPauseAnimation();
    m_nTurnAnimation = AnimationId::None;
    return true;
}

void CCreature::UpdateOrientation() {
    // Comes first because it may replace the goal that all the checks below read.
    const bool whirling = WhirlToTarget(*this);
    const Vector facing = Level(GetOrientation());
    if (!GetStatus(Status::Turning) || GetStatus(Status::Debilitated) ||
        GetStatus(Status::DamageOverTimeRunning) || IsDeadOrDying() || !m_pAppearance ||
        dot(facing, m_vDesiredOrientation) > SameFacing) {
        m_nTurnAnimation = AnimationId::None;
        SetStatus(Status::Turning, false);
        m_pCombatAI->m_nTurnCounter = 0;
        return;
    }

    const float degrees = AngleBetween(facing, m_vDesiredOrientation) * DegreesPerRadian;
    // The goal lies between the facing and the stored step, so going on would pass it. The goal
    // becomes the step, and the limit of 90 degrees makes sure that the step is taken by hand now
    // instead of by another animation.
    if (degrees < RightAngle && LieOnOppositeSides(facing, m_vTurnStep, m_vDesiredOrientation)) {
        m_vTurnStep = m_vDesiredOrientation;
        m_fTurnLimit = RightAngle;
    }
    if (degrees < m_fTurnLimit || m_nTurnAnimation == AnimationId::None || !ModelSharesFacing(*this))
        TakeTurnStep(*this);
    else
        AnimateTurn(*this, degrees);

    if (m_pAppearance && GetOrientation() != m_vDesiredOrientation)
        PlanNextStep(*this, whirling);
    if (IsInCombatMode())
        ++m_pCombatAI->m_nTurnCounter;
}

void CCreature::FollowModelsFacing() {
    constexpr float Tolerance = 0.01f;
    const Vector facing = m_pAnimBase->GetOrientation(), change = facing - GetOrientation();
    // A change of 0.01 in x or y is roughly half a degree. Smaller ones are left alone.
    if (!ModelSharesFacing(*this) || (std::abs(change.x) <= Tolerance && std::abs(change.y) <= Tolerance))
        return;
    m_cPositional.SetOrientation(normalize(facing));
    // When the model has turned too far, the old step is what tells the turn that it is over.
    if (!LieOnOppositeSides(GetOrientation(), m_vTurnStep, m_vDesiredOrientation))
        m_vTurnStep = GetOrientation();
}

void CCreature::ReorientToCombatTarget(CGameObject* target, bool apply, bool snap) {
    if (!MayTurnToTarget(*this))
        return;
    // Set before a target is looked for, so it takes effect even when none is found. The search
    // goes from the given target to the main one and then to the background one.
    if (IsPlayer())
        g_fTimeInCombatDirectionForward = g_fCombatRunDelay;
    if (!target)
        target = FindObject(m_TargetingSystem->GetMainCombatTarget());
    if (!target)
        target = FindObject(m_TargetingSystem->GetBackgroundCombatTarget());
    if (!target)
        return;

    if (IsShakenOff(*this, *target))
        OutputDebugStringA("Reorientation prevented\n");
    else if (apply)
        SetOrientation(target->GetPosition() - GetPosition(), snap);
}
