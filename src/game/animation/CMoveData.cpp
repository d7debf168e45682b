/*
 * Carries one step between the movement system and a creature or a ground pile. The constructor
 * copies the object's place and limits into the record, the caller adds the time step and the
 * wished velocity, and CMovementSystem::Move hands the outcome back through
 * ApplyNewValuesToObject. For a creature that last call also picks an animation, by whether the
 * step has horizontal speed, and may leave a large turn to the animation instead of setting the
 * facing. What the player does in the combat walk goes into three globals, because the record does
 * not outlive its step.
 */
#include "game/animation/CMoveData.h"

#include "core/base/CExoDebug.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CAnimationController.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/animation/CMovementSystem.h"
#include "game/animation/CPlayerControl.h"
#include "game/app/CAppBase.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/things/CGroundPile.h"

#include <algorithm>

MoveDirection g_nLastCombatMoveDirection = MoveDirection::None;
float g_fLastEightWayAngle = 0;
float g_fTimeInCombatDirectionForward = g_fCombatRunDelay;

namespace {

using enum MoveDirection;

// The index times SectorDegrees is the clockwise angle from the facing, so the order must stay as
// it is: Right has index 2 and lies at 90 degrees.
constexpr MoveDirection Clockwise[] = {Forward, ForwardRight, Right, BackRight,
                                       Back,    BackLeft,     Left,  ForwardLeft};
constexpr float SectorDegrees = 45;

// A turn of more degrees than these within one step is left to an animation.
constexpr float LargestTurn = 90;
// Scaled by the creature's time factor where it is used: at a factor of 0.5 a turn of more than
// 22.5 degrees is already large.
constexpr float LargestStandingTurn = 45;
constexpr float LeastSteering = 1e-5f; // radians

bool IsOneOf(MoveDirection direction, std::initializer_list<MoveDirection> directions) {
    return std::ranges::count(directions, direction) > 0;
}

// A negative cross_z means that the new direction lies clockwise: from (0, 1) to (1, 0) it is -1,
// a turn to the right. A zero, as for an exact half turn, goes to the left.
AnimationId TurnOnTheSpot(const Vector& from, const Vector& to) {
    return cross_z(from, to) < 0 ? AnimationId::TurnRight : AnimationId::TurnLeft;
}

// TurnIntoRun is not among these. UseTurnAnim asks for it separately, while ApplyStanding does not
// wait for it.
bool IsTurning(const CAnimBase& body) {
    return body.IsAnimationPlaying(AnimationId::TurnRight) ||
           body.IsAnimationPlaying(AnimationId::TurnLeft) ||
           body.IsAnimationPlaying(AnimationId::TurnWhileRunning);
}

bool HasMainTarget(const CCreature& creature) {
    return creature.m_TargetingSystem->GetMainCombatTarget().IsValid();
}

} // namespace

void CMoveData::ApplyNewValuesToObject(const Vector& position, const Vector&, const Vector&) {
    m_vPosition = position;
}

// --- Creatures

CMoveDataCreature::CMoveDataCreature(CCreature* creature)
    : CMoveData(nullptr)
    , m_pCreature(creature) {
    // Leaving here keeps both m_bValid and m_pArea unset. CMovementSystem::Move then refuses the
    // record for want of an area, even with MoveFlag::EvenIfInvalid.
    if (!creature || !creature->m_pAppearance || !creature->m_pCombatAnimation ||
        !creature->m_pCombatAnimation->IsMovementAllowed())
        return;
    m_bValid = true;
    // Target and wished facing start out equal to the present ones, so a caller that sets neither
    // asks for no turn.
    m_vPosition = m_vTargetPosition = creature->GetPosition();
    m_vVelocity = m_vPosition - creature->m_vLastPosition;
    m_vOrientation = m_vDesiredOrientation = creature->GetOrientation();
    m_fAcceleration = creature->m_pAppearance->m_fDriveAccl;
    m_fSpinRate = static_cast<float>(creature->m_pAppearance->m_nSpinRate);
    m_fPersonalSpace = creature->GetPersonalSpace();
    m_fLineTestHeight = 0.5f;
    m_pArea = ActiveArea();
    m_oidObject = creature->GetId();
    m_pPathInfo = &creature->GetPathInfo();
    m_fMaxMoveSpeed = creature->GetMaxMovementSpeed(true);
    if (creature->IsInCombatMode()) {
        m_nMoveMode = Mode::Combat;
        if (creature->IsPlayer())
            m_fSpinRate *= 2;
    }
}

CPlayerCreature* CMoveDataCreature::GetPlayer() const {
    return m_pCreature ? m_pCreature->AsCPlayerCreature() : nullptr;
}

int CMoveDataCreature::GetBlockingMaterialMask() const {
    return GetPlayer() ? Blocking_NonDrivable : Blocking_NonWalkable;
}

// The player's value also makes the terrain look up the ground for driving when it needs a height.
int CMoveDataCreature::GetNonBlockingMaterialMask() const {
    return GetPlayer() ? Blocking_NoneWhileDriving : 0;
}

void CMoveDataCreature::GetCombatMovementDirection(Vector facing, Vector movement, float* angle,
                                                   MoveDirection* direction) {
    size_t sector = 0;
    // A vector that is not a number gives no angle to convert into an index, so the result falls
    // back to sector 0, Forward at 0 degrees.
    if (IsNan(facing) || IsNan(movement)) {
        CExoDebug::Assert(__LINE__, __FILE__, "CMoveDataCreature::GetCombatMovementDirection(): no angle");
    } else {
        const float between = CMovementSystem::GetDegreesBetweenVectors(facing, movement);
        // The angle between two vectors has no side and ends at 180, so a movement to the left is
        // counted the long way round: 30 degrees to the left become 330.
        const float clockwise = cross_z(facing, movement) > 0 ? 360 - between : between;
        // Half a sector is added so that each direction lies in the middle of its range. 330 gives
        // 352.5 / 45, index 7, ForwardLeft. 350 gives 372.5 / 45, index 8, which the remainder
        // brings back to 0, Forward.
        sector = static_cast<size_t>((clockwise + SectorDegrees / 2) / SectorDegrees) % std::size(Clockwise);
    }
    if (angle)
        *angle = static_cast<float>(sector) * SectorDegrees;
    if (direction)
        *direction = Clockwise[sector];
}

void CMoveDataCreature::SetDesiredVelocity(const Vector& velocity) {
    m_vDesiredVelocity = velocity;
    if (!m_pCreature || !m_pCreature->GetUseCombatWalk())
        return;
    const Vector facing = m_pCreature->GetOrientation();
    // A zero velocity has no direction. It keeps None and angle 0, which restarts the player's
    // countdown below and leaves the wish at zero.
    const bool moves = velocity != Vector{};
    float angle = 0;
    MoveDirection direction = None;
    if (moves)
        GetCombatMovementDirection(facing, velocity, &angle, &direction);
    if (GetPlayer()) {
        g_nLastCombatMoveDirection = direction;
        g_fLastEightWayAngle = angle;
        // Diagonal steps forward count as forward too. With frames of 0.06 seconds the delay of
        // 0.2 falls to 0.14, 0.08, 0.02 and then -0.04, so the fourth frame in a row is the first
        // below 0. A single step aside or back starts it again.
        if (IsOneOf(direction, {Forward, ForwardLeft, ForwardRight}))
            g_fTimeInCombatDirectionForward -= App().m_fFrameTime;
        else
            g_fTimeInCombatDirectionForward = g_fCombatRunDelay;
    }
    // Only the direction is rounded, the speed stays. A wish 30 degrees to the right of the facing
    // becomes one of the same length at 45 degrees. The axis points down because the angle is
    // clockwise.
    m_vDesiredVelocity = normalize(Quaternion(-zaxis, DegToRad(angle)) * facing) * magnitude(velocity);
}

// MoveExplore asks this before it computes anything, and a true result ends the step there, with
// position and facing untouched.
bool CMoveDataCreature::UseTurnAnim() {
    if (!m_bValid ||
        CMovementSystem::GetDegreesBetweenVectors(m_vOrientation, m_vDesiredOrientation) <= LargestTurn)
        return false;
    m_pCreature->SetStatus(Status::Turning, false);
    const CAnimBase& body = *m_pCreature->m_pAnimBase;
    // A turn under way is left to finish. Choosing again each frame could start another animation
    // before the first has turned the body.
    if (IsTurning(body) || body.IsAnimationPlaying(AnimationId::TurnIntoRun))
        return true;

    // Whoever is already faster than a run turns while running, whoever only wants to run turns
    // into the run, and the rest turn on the spot.
    const float runSpeed = m_pCreature->m_pAppearance->m_fDriveAnimRun;
    const AnimationId turn = magnitude(m_vVelocity) > runSpeed ? AnimationId::TurnWhileRunning
                             : magnitude(m_vDesiredVelocity) >= runSpeed
                                 ? AnimationId::TurnIntoRun
                                 : TurnOnTheSpot(m_vOrientation, m_vDesiredOrientation);
    // When the controller does not take the animation, the result is false and the step goes on
    // with the ordinary, spin-limited turn.
    return m_pCreature->m_cAnimationController->SetAnimation(turn);
}

void CMoveDataCreature::ApplyNewValuesToObject(const Vector& position, const Vector& orientation,
                                               const Vector& velocity) {
    if (!m_pCreature || !m_pCreature->m_pAppearance)
        return;
    // Height is left out, so a step that changes nothing but z counts as standing.
    if (std::hypot(velocity.x, velocity.y) > 0)
        ApplyMoving(position, orientation, velocity);
    else
        ApplyStanding(position, orientation);
}

void CMoveDataCreature::Place(const Vector& position, const Vector& orientation) {
    m_pCreature->SetPosition(position, false);
    m_pCreature->SetOrientation(orientation, true);
}

void CMoveDataCreature::ApplyStanding(const Vector& position, const Vector& orientation) {
    const Vector facing = m_pCreature->GetOrientation();
    const bool locked = m_pCreature->m_pAI->m_oidLockOrientationToObject.IsValid();
    // A quick sweep of the mouse turns the player as far within a frame, and must not be lost to a turn animation.
    const CPlayerCreature* player = GetPlayer();
    const bool isSteered = player && (player->m_fStickX != 0 || player->m_fPreviousStickX != 0);
    // These cases set the facing directly. Any other turn falls through to an animation, and then
    // neither the position nor the facing of this step is applied.
    if (locked || isSteered || orientation == facing ||
        CMovementSystem::GetDegreesBetweenVectors(facing, orientation) <=
            LargestStandingTurn * m_pCreature->m_fTimeFactor) {
        m_pCreature->SetPosition(position, false);
        // While nobody steers, a turn that a script has asked for goes on.
        if (magnitude(orientation - facing) > LeastSteering)
            m_pCreature->SetOrientation(orientation, true);
        return;
    }
    if (IsTurning(*m_pCreature->m_pAnimBase))
        return;
    const float moved = magnitude(m_pCreature->GetPosition() - m_pCreature->m_vLastPosition);
    m_pCreature->m_cAnimationController->SetAnimation(moved > m_pCreature->m_pAppearance->m_fDriveAnimWalk
                                                          ? AnimationId::TurnWhileRunning
                                                          : TurnOnTheSpot(facing, orientation));
}

void CMoveDataCreature::ApplyMoving(const Vector& position, const Vector& orientation,
                                    const Vector& velocity) {
    const Vector flat{velocity.x, velocity.y, 0};
    MoveDirection direction = Forward;
    // Measured against the body's facing, which for the player can differ from the creature's own.
    // Creatures without the combat walk keep Forward, whatever way they move.
    if (GetPlayer() || m_pCreature->GetUseCombatWalk())
        GetCombatMovementDirection(m_pCreature->m_pAnimBase->GetOrientation(), flat, nullptr, &direction);
    if (GetPlayer() && direction != Forward)
        direction = AdjustByStick(direction);

    // A step back or aside begins a frame after its animation, when the body has stood or has run ahead.
    const AnimationId current = m_pCreature->m_cAnimationController->m_nCurrentAnimation;
    if (!((current == AnimationId::Pause || current == AnimationId::Run) &&
          IsOneOf(direction, {Back, Left, Right})))
        Place(position, orientation);

    // In combat the missing target halves the speed given to the animation, whatever the
    // direction. Outside combat any direction but Forward does.
    const bool halved = m_pCreature->IsInCombatMode() ? !HasMainTarget(*m_pCreature) : direction != Forward;
    const float timeFactor = m_pCreature->m_fTimeFactor;
    // Dividing by the time factor takes slow motion out of the speed: 2 at a factor of 0.5 gives
    // 4. A factor of 0 gives speed 0 instead of a division by zero.
    const float speed = timeFactor != 0 ? magnitude(flat) / timeFactor : 0;
    m_pCreature->SetAnimationSpeed(halved ? speed / 2 : speed, 0);
    m_pCreature->PlayAnimationBySpeed(direction, 0);
}

// A slide along a wall turns the movement. The stick tells which way the player means to go.
MoveDirection CMoveDataCreature::AdjustByStick(MoveDirection direction) const {
    const bool sideways = std::abs(m_vStickInput.x) >= StickDeadZone;
    // With a target, steps aside and diagonals forward stay as measured. What remains without a
    // sideways stick is some kind of step back, and the stick's y alone decides it, with 0
    // counting as Back.
    if (m_pCreature->IsInCombatMode() && HasMainTarget(*m_pCreature)) {
        if (sideways || IsOneOf(direction, {Left, Right, ForwardLeft, ForwardRight}))
            return direction;
        return m_vStickInput.y > 0 ? Forward : Back;
    }
    // A stick pushed both ways means Forward, because the body itself is turned to where such a
    // stick points. Purely sideways, the body keeps its heading and the measured step stands.
    if (sideways)
        return std::abs(m_vStickInput.y) < StickDeadZone ? direction : Forward;
    // Without a target in combat the body turns right round for a stick pulled back, so the step
    // is Forward. In a side view area the body is not turned, and the measured direction stays.
    if (m_pCreature->IsInCombatMode())
        return IsOneOf(direction, {Left, Right}) || IsInSideViewArea() ? direction : Forward;
    if (IsOneOf(direction, {BackLeft, BackRight}))
        return Back;
    return IsOneOf(direction, {ForwardLeft, ForwardRight}) ? Forward : direction;
}

// --- Piles

CMoveDataGroundPile::CMoveDataGroundPile(CGroundPile* pile)
    : CMoveData(ActiveArea())
    , m_pGroundPile(pile) {
    // The area is already set at this point, but without a pile the record stays invalid and Move
    // refuses it unless MoveFlag::EvenIfInvalid is set.
    if (!pile)
        return;
    m_bValid = true;
    m_vPosition = m_vTargetPosition = pile->m_vPosition;
    // Large enough that MoveExplore takes over any gain in speed of up to 1000 at once. The speed
    // itself is capped by m_fMaxMoveSpeed.
    m_fAcceleration = 1000;
    m_fPersonalSpace = 1;
    m_fLineTestHeight = 0.1f;
    m_fMaxMoveSpeed = 40;
}

void CMoveDataGroundPile::ApplyNewValuesToObject(const Vector& position, const Vector&, const Vector&) {
    if (m_pGroundPile)
        m_pGroundPile->SetPositionFar(position);
}
