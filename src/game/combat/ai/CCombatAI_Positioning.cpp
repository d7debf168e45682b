// Planning where to go.

#include "engine/animation/Random.h"
#include "game/Game.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/app/CAppBase.h"
#include "game/combat/Fighters.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CFactions.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/things/CGroundPile.h"

namespace {

constexpr float RollsInsteadOfWalkingBeyond = 5;
// About 45 degrees, so front, back and the two sides take roughly a quarter of the circle each.
constexpr float CosineOfAhead = 0.7f;
// Serves both as the radius in which a creature is fled from and as the least distance to flee,
// before personal space is added.
constexpr float FleesWithin = 3;
constexpr float PowerUpRadius = 20;

// How near another may come before a creature makes way.
constexpr float StandingElbowRoom = 1;
constexpr float ApproachingElbowRoom = 2;
constexpr float WanderingElbowRoom = 4;
constexpr float ChanceToStepBackFirst = 0.1f;
constexpr float ShortStep = 0.5f;
constexpr float FullStep = 1;

} // namespace

// The sides are the facing turned by a quarter in the ground plane: facing (1, 0), left is (0, 1)
// and right is (0, -1). The result is as long as a flat facing, so pass a normalized one to scale
// it by a distance.
Vector StepDirection(MoveKind kind, const Vector& facing) {
    switch (kind) {
    case MoveKind::Away:
        return -facing;
    case MoveKind::Left:
        return {-facing.y, facing.x, 0};
    case MoveKind::Right:
        return {facing.y, -facing.x, 0};
    default:
        return facing;
    }
}

// The distance walked in one frame. Without an appearance it is 0, which lets PushMovement accept
// even the shortest step.
float CCombatAI::GetMinimalStep() const {
    const CCreatureAppearance* appearance = m_pCreature->m_pAppearance.get();
    return appearance ? appearance->m_fDriveAnimWalk * App().m_fFrameTime : 0;
}

void CCombatAI::PushMovement(MoveKind kind, float distance) {
    // Random distances can come out close to 0, and a step shorter than one frame of walking isn't
    // worth a place in the queue. A walk speed of 1.5 and a frame time of 0.04 drop whatever is
    // below 0.06.
    if (distance >= GetMinimalStep())
        m_pQueue->Push({static_cast<int>(kind), AIStepType::Movement, distance});
}

void CCombatAI::MoveCloser(float distance) {
    // Scripted moves have to cover the distance they were given, so they aren't replaced with a
    // roll, which is queued without one.
    const bool scripted =
        m_pCreature->m_nCutsceneMove != CCreature::NoCutsceneMove || m_pCreature->m_bCutsceneMove;
    if (!scripted && distance > RollsInsteadOfWalkingBeyond && m_nRankEvadeChance > 0 &&
        !HasStatus(Status::Evading) && ThrowPercent(m_nRankEvadeChance))
        DoEvasion(EvasiveMove::Roll);
    else
        PushMovement(MoveKind::Closer, distance);
}

void CCombatAI::MoveAway(float distance) {
    PushMovement(MoveKind::Away, distance);
}

void CCombatAI::Rotate(float distance, bool left) {
    PushMovement(left ? MoveKind::Left : MoveKind::Right, distance);
}

// Skips the minimal step check of PushMovement. The distance ignores height and is measured once,
// from where the creature stands when the move is planned.
void CCombatAI::MoveToPosition(const Vector& position, MoveKind kind) {
    const float distance = magnitude(Flat(position - m_pCreature->GetPosition()));
    m_pQueue->Push({static_cast<int>(kind), AIStepType::Movement, distance, position});
}

// The dot product of the two flat unit vectors is the cosine between them, and the sign of the
// cross product tells the side. Facing (1, 0), a point at (3, 1) has a cosine of 0.95 and is
// ahead; one at (1, 3) has 0.32 and is to the left. With sidesOnly, a point straight ahead counts
// as left.
MoveKind CCombatAI::FindTargetOrientation(const Vector& point, const Vector& facing, bool sidesOnly) const {
    const Vector ahead = normalize(Flat(facing));
    const Vector toPoint = normalize(Flat(point - m_pCreature->GetPosition()));
    if (!sidesOnly && std::abs(dot(ahead, toPoint)) > CosineOfAhead)
        return dot(ahead, toPoint) > 0 ? MoveKind::Closer : MoveKind::Away;
    return cross_z(ahead, toPoint) < 0 ? MoveKind::Right : MoveKind::Left;
}

MoveKind CCombatAI::SideAwayFrom(const CCreature& other) const {
    const MoveKind side = FindTargetOrientation(other.GetPosition(), m_pCreature->GetOrientation(), true);
    return side == MoveKind::Left ? MoveKind::Right : MoveKind::Left;
}

// Returns the first creature that passes, in the order GetAllInRange gives them. The player is a
// fallback when no one else does, without the faction and area checks. The result is null if
// nobody is near.
CCreature* CCombatAI::GetClosestCreature(float radius) const {
    for (const CObjectId id :
         Objects().GetAllInRange(m_pCreature->GetPosition(), ObjectType::Creature, radius)) {
        CCreature* other = FindCreature(id);
        if (other != m_pCreature && FactionOf(*other) != Faction::Neutral &&
            m_pCreature->SameCombatArea(other))
            return other;
    }
    CCreature* player = Player();
    return player && player != m_pCreature && DistanceBetween(*m_pCreature, *player) < radius ? player
                                                                                              : nullptr;
}

void CCombatAI::FleeFromClosestCreature() {
    const CCreature* other = GetClosestCreature(FleesWithin);
    if (!other)
        return;
    CleanMovementVariables();

    // With a distance of 2, a draw of 0.5 and a personal space of 1 it flees 1 + 3 + 1 = 5.
    const float distance = DistanceBetween(*m_pCreature, *other) * RandomUpToOne() + FleesWithin +
                           m_pCreature->GetPersonalSpace();
    // Runs off sideways, to the side the other isn't on, and not straight back. The facing is
    // flattened first to keep the goal level with the creature.
    const Vector direction =
        StepDirection(SideAwayFrom(*other), normalize(Flat(m_pCreature->GetOrientation())));
    if (!HasStatus(Status::Turning))
        m_pCreature->SetOrientation(direction, true);
    // m_bFled stops Wander from planning another flight while this one stands.
    m_bOwnFacing = m_bFled = true;
    MoveToPosition(m_pCreature->GetPosition() + direction * distance, MoveKind::ToPosition);
}

// Returns whether it made way, so that the caller knows a new movement was planned. Approaching
// takes precedence over wandering, and its smaller radius lets a creature pass others on the way
// to its target.
bool CCombatAI::MoveAwayFromClosestCreature() {
    const bool approaching = IsApproaching();
    const bool wandering = HasStatus(Status::MovingToWait) || HasStatus(Status::Confused);
    CCreature* other = GetClosestCreature(approaching ? ApproachingElbowRoom
                                          : wandering ? WanderingElbowRoom
                                                      : StandingElbowRoom);
    if (!other)
        return false;
    CleanMovementVariables();

    // This step comes on top of the sidestep below, not in its place.
    if (!approaching && ThrowCoin(ChanceToStepBackFirst))
        MoveAway(FullStep);
    // An approaching creature 1.5 away, with a draw of 0.4 and a personal space of 0.5, sidesteps
    // 1 + 0.6 + 0.5 = 2.1.
    PushMovement(SideAwayFrom(*other), (approaching || wandering ? FullStep : ShortStep) +
                                           DistanceBetween(*m_pCreature, *other) * RandomUpToOne() +
                                           m_pCreature->GetPersonalSpace());
    if (HasStatus(Status::MovingToWait))
        m_pCreature->ReorientToCombatTarget(other, true, false);
    m_bFled = true;
    return true;
}

// More than a question: when it returns true it has already queued the move. It takes the first
// suitable pile in the list within the radius, which need not be the nearest. A base Move
// probability of 0 keeps the creature where it is.
bool CCombatAI::ShouldMoveToPowerUp() {
    if (!m_pCreature->m_bPowerUpWanted || m_bToPowerUp || m_afBaseProb[CombatAIState::Move] <= 0)
        return false;
    for (const auto& pile : ActiveArea()->GetGroundPiles())
        if (pile->m_bShown && pile->m_eKind == CGroundPile::Kind::PowerUp && pile->m_bUseableByNPC &&
            magnitude(pile->m_vPosition - m_pCreature->GetPosition()) < PowerUpRadius) {
            CleanMovementVariables();
            MoveToPosition(pile->m_vPosition,
                           FindTargetOrientation(pile->m_vPosition, m_pCreature->GetOrientation(), false));
            return true;
        }
    return false;
}

// Whether the approach has brought the planned attack within reach.
bool CCombatAI::WithinTargetRange() {
    // The newest plan must be an attack, because its number is looked up below as a move of the
    // current style. While a line of sight check is pending the answer is no, so that the approach
    // isn't cut short.
    if (!GetIsMoving(true) || m_nMoveKind != MoveKind::Closer || m_bCheckLineOfSight ||
        !m_pQueue->NewestIs(AIStepType::Attack))
        return false;
    const int style = m_pCreature->GetCurrentStyle();
    const CStyleStorage* moves = FindStyleMoves(style);
    return moves && GetMoveMaxRange(moves->GetAnimationOfMove(m_pQueue->Newest().m_nId), style) >= m_fGap;
}

// False can mean that the way is blocked, but also that no check was asked for or that there is no
// target.
bool CCombatAI::CheckLineOfSight() const {
    const CCreature* target = GetTarget();
    return m_bCheckLineOfSight && target && target->m_pAppearance && m_pCreature->m_pAppearance &&
           IsWayFreeTo(*m_pCreature, *target);
}
