/*
 * Turns a hard hit into a direction, an animation and a stretch of ground, and hands the flight to
 * the creature's AI as a push-back action. The Resolve methods choose direction and animation
 * first; SetMoving then sets the statuses and either starts the push or plays the animation in
 * place. StartPush works in a strict order, because each step reads what the one before it stored:
 * direction, distance, destination, obstacles, speed. While the body flies, RingOutAtEdge tests
 * whether it has come to the border of ring-out ground.
 */
#include "game/combat/hits/CKnockbackInfo.h"

#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/combat/CCombat.h"
#include "game/combat/Fighters.h"
#include "game/combat/hits/CCombatCD.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/CCreature.h"
#include "game/creatures/CreatureCrust.h"
#include "game/world/CArea.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/ground/SurfaceMaterials.h"

#include <algorithm>

namespace {

constexpr int KnockedBackwardAnimation = 34;
constexpr int KnockedForwardAnimation = 41;
constexpr int KnockedRightAnimation = 37;
constexpr int KnockedLeftAnimation = 39;
constexpr int PlainKnockbackAnimation = 32;
constexpr int KnockedOnBackAnimation = 43;

// The cosine of 45 degrees, to be compared with the dot product of two unit vectors.
constexpr double CosineOfDiagonal = 0.7071067811865;
// The push comes from a little behind the knocker, so that it has a direction when the two stand in one
// place.
constexpr float KnockerDepth = 0.1f;

constexpr float BulkySpace = 1;
constexpr int BulkyButLightAppearance = 55;
constexpr float ShortDistance = 1;
constexpr float SlowestPush = 1;
constexpr float ShortestLength = 1e-8f;
// A hit point lies on the very border of the ground.
constexpr float BorderMargin = 0.01f;

constexpr int SlideCrustMilliseconds = 1000;

// In personal spaces. It is more than one, so that a body which meets the edge at a slant falls too.
constexpr float EdgeReach = 1.5f;

} // namespace

// Puts each field back to its default except the knocker and the start, which are saved first
// because the assignment overwrites the whole record.
void CKnockbackInfo::Clean() {
    const CObjectId knocker = m_oidKnocker;
    const Vector start = m_vStart;
    *this = CKnockbackInfo(*m_pCreature);
    m_oidKnocker = knocker;
    m_vStart = start;
}

// The old status is cleared in both cases, so a knockback that starts during another sets it
// afresh with its own kind as the value.
void CKnockbackInfo::SetMoving(bool moving) {
    m_bMoving = moving;
    m_fTotalAnimLength = 0;
    m_pCreature->SetStatus(Status::KnockedBack, false);
    if (!moving) {
        m_pCreature->SetStatus(Status::ReactingToDamage, false);
        Combat().m_pCombatCD->StopCollisionCheck(m_pCreature->GetId());
        return;
    }

    m_pCreature->SetStatus(Status::KnockedBack, true, static_cast<uint32_t>(m_nKind));
    m_pCreature->SetStatus(Status::GettingUp, false);
    // Earlier actions must go before StartPush adds the push-back action, or this would wipe out
    // the push as well.
    m_pCreature->m_pAI->ClearAllActions();
    // Kept before StartPush can shorten the distance, so the two can be compared later.
    m_fStartDistance = m_fDistance;
    if (!m_pCreature->m_pCombatAnimation)
        return;

    if (m_bMoves) {
        StartPush();
    } else {
        // The knockback in place has no push-back action; it only replaces the queued animations
        // with its own.
        m_pCreature->m_pCombatAnimation->ResetExcludingMeta(true);
        QueueAnimation();
    }
    m_pCreature->RemoveSlamVisualEffect();
}

void CKnockbackInfo::StartPush() {
    // A zero vector means that no direction has been chosen yet, so it is derived from the class
    // of the push.
    if (m_vDirection == Vector{})
        ResolveOrientation(m_nDirectionType);
    // The start distance is shortened too, so that a bulky creature's small push does not look
    // like one cut off by a wall. Cut-scenes keep the full distance.
    if (UseShortKnockback() && m_nAnimation != NoAnimation && !IsCutsceneRunning())
        m_fDistance = m_fStartDistance = ShortDistance;
    if (m_vDestination == Vector{})
        m_vDestination = m_vStart + m_vDirection * m_fDistance;
    // This has to come before AnimatePush, which works out the speed from the distance that is
    // really left.
    LimitDestination();
    m_pCreature->m_cPathInfo.SetNonSearchDestination(m_vDestination);
    if (m_nAnimation != NoAnimation)
        AnimatePush();

    // Taking the destination out leaves zero behind, which makes the next push compute its own
    // instead of flying to this one.
    const Vector destination = std::exchange(m_vDestination, {});
    m_pCreature->m_pAI->AddActionToFront(ActionId::PushbackToPoint, NewActionGroup, destination.x,
                                         destination.y, destination.z, m_fSpeed);
}

// Cuts the push at the first obstacle on the straight way, using the creature's own width and
// height and leaving the creature itself out of the test.
void CKnockbackInfo::LimitDestination() {
    const CArea* area = m_pCreature->GetArea();
    if (!area)
        return;

    CWalkHitInfo hit;
    hit.m_nBlockingMask = m_pCreature->IsPlayer() ? Blocking_NonDrivable : Blocking_NonWalkable;
    const LineResult way = area->TestDirectLine(m_vStart, m_vDestination, m_pCreature->GetPersonalSpace(),
                                                HeightOf(*m_pCreature), &hit, m_pCreature->GetId());
    // The end is drawn back a little towards the start, off the border. A push from x = 0 that
    // hits at x = 3 ends at 2.99.
    if (way != Line_Free && hit.m_vHitPoint != Vector{})
        m_vDestination = hit.m_vHitPoint + normalize(m_vStart - hit.m_vHitPoint) * BorderMargin;
    // Without ground under the end point, the creature stays where it started.
    if (area->ComputeHeight(m_vDestination) == NoHeight)
        m_vDestination = m_vStart;
}

// The push lasts as long as the animation of the flight.
void CKnockbackInfo::AnimatePush() {
    CCombatAnimation& animation = *m_pCreature->m_pCombatAnimation;
    // A creature that resists plays a damage animation instead of the flight, and loses the
    // KnockedBack status that SetMoving has just given it.
    if (m_pCreature->GetStatus(Status::ResistsKnockback)) {
        m_pCreature->SetStatus(Status::KnockedBack, false);
        const bool onBack = m_nAnimation == KnockedOnBackAnimation;
        return animation.PlayDamageAnimation(
            m_nAnimation, onBack ? ElementKind::Knockdown : ElementKind::KnockdownFront, 0);
    }

    animation.ResetExcludingMeta(true);
    m_fTotalAnimLength = GetTotalAnimLength();
    m_fDistance = magnitude(m_vDestination - m_vStart);
    // A push of 4 over 2 seconds has speed 2. If a wall cuts it to 1, the speed would be 0.5;
    // outside cut-scenes it is raised to 1, and the body arrives before the animation ends.
    m_fSpeed = m_fDistance / m_fTotalAnimLength;
    if (!IsCutsceneRunning())
        m_fSpeed = std::max(m_fSpeed, SlowestPush);
    QueueAnimation();
    if (m_nKind == ElementKind::KnockbackSlide)
        CCrustEffect::Create(CreatureCrust::SlideDust, m_pCreature->GetId(), EffectLodability::Lodable,
                             SlideCrustMilliseconds);
}

void CKnockbackInfo::QueueAnimation() {
    CCombatAnimation& animation = *m_pCreature->m_pCombatAnimation;
    CCombatAnimationElement element = animation.MakeElement(m_nAnimation, m_nKind);
    element.m_nStyleLevel = 1;
    element.m_bCombo = true;
    animation.QueueCombatAnimation(element);
}

bool CKnockbackInfo::RingOutAtEdge(const Vector& position) {
    const CArea* area = m_pCreature->GetArea();
    const CRoom* room = area ? area->GetRoom(m_pCreature->GetPosition()) : nullptr;
    // The point tested lies ahead of the given position. A personal space of 0.5 gives a reach of
    // 0.75.
    const Vector front = position + m_vDirection * (m_pCreature->GetPersonalSpace() * EdgeReach);
    if (!room || m_pCreature->IsPlayer() || !m_pCreature->GetStatus(Status::KnockedBack) ||
        room->m_surfaceMesh.GetSurfaceMaterial(front) != RingOutSurface)
        return false;

    // A creature that is put onto this ground gets the ring-out effect instead.
    m_pCreature->SetPosition(front);
    // The status is read only after the move, because the move is what sets it.
    return m_pCreature->GetStatus(Status::RingOut);
}

// Flattened first and normalized after, so that the direction has length one along the ground and
// can be multiplied by a distance.
void CKnockbackInfo::SetDirection(Vector direction) {
    m_vDirection = normalize(Flat(direction));
}

// Takes the class of the push relative to the way the creature faces. For a facing of (0, 1),
// Right gives (1, 0) and Left gives (-1, 0).
void CKnockbackInfo::ResolveOrientation(PushDirection direction) {
    const Vector facing = m_pCreature->GetOrientation();
    switch (direction) {
    case PushDirection::Forward:
        return SetDirection(facing);
    case PushDirection::Right:
        return SetDirection({facing.y, -facing.x, 0});
    case PushDirection::Left:
        return SetDirection({-facing.y, facing.x, 0});
    // FromHit ends up here as well, and the stored class is corrected to match the direction that
    // is really used.
    default:
        m_nDirectionType = PushDirection::Backward;
        return SetDirection(-facing);
    }
}

void CKnockbackInfo::ResolveKnockbackDirection(HitDirection hit) {
    // In the order of HitDirection, from its second value on.
    constexpr PushDirection Fixed[] = {PushDirection::Backward, PushDirection::Forward, PushDirection::Left,
                                       PushDirection::Right};
    // Without a knocker, or when creatures knock themselves back, the push goes straight backward.
    if (hit == HitDirection::AwayFromKnocker) {
        const CCreature* knocker = FindCreature(m_oidKnocker);
        if (knocker && knocker != m_pCreature)
            SetDirection(m_pCreature->GetPosition() - knocker->GetPosition() +
                         knocker->GetOrientation() * KnockerDepth);
        else
            SetDirection(-m_pCreature->GetOrientation());
        // The direction came from positions, so its class is worked out afterwards for the choice
        // of animation.
        m_nDirectionType = GetTargetDirection(m_pCreature->GetOrientation(), m_vDirection);
    } else if (const size_t index = static_cast<size_t>(hit) - 1; index < std::size(Fixed)) {
        // Left is 3, so index 2 picks PushDirection::Left. A value outside the enum wraps or runs
        // past the table and leaves the direction as it was.
        m_nDirectionType = Fixed[index];
        ResolveOrientation(m_nDirectionType);
    }
}

// The direction must be resolved first, since its class picks both the animation and the kind.
// Forward, for example, gives animation 41 and KnockbackFront.
void CKnockbackInfo::ResolveKnockbackAnimation(HitDirection hit) {
    // In the order of PushDirection.
    constexpr int Animations[] = {KnockedBackwardAnimation, KnockedForwardAnimation, KnockedRightAnimation,
                                  KnockedLeftAnimation};
    ResolveKnockbackDirection(hit);
    const auto index = static_cast<size_t>(m_nDirectionType);
    // FromHit is -1 and becomes a huge index, so it falls to the plain animation.
    m_nAnimation = index < std::size(Animations) ? Animations[index] : PlainKnockbackAnimation;
    m_nKind =
        m_nDirectionType == PushDirection::Forward ? ElementKind::KnockbackFront : ElementKind::Knockback;
}

PushDirection CKnockbackInfo::GetTargetDirection(const Vector& facing, const Vector& push) {
    const float along = dot(facing, push);
    if (along >= 0 && along < CosineOfDiagonal)
        return PushDirection::Forward;
    if (along < -CosineOfDiagonal)
        return PushDirection::Backward;
    return cross_z(facing, push) < 0 ? PushDirection::Right : PushDirection::Left;
}

bool CKnockbackInfo::UseShortKnockback() const {
    return m_pCreature->GetPersonalSpace() >= BulkySpace &&
           m_pCreature->GetAppearanceType() != BulkyButLightAppearance;
}

// Adds up the time in the air. With follow-ups A, B and C, the sum is the animation itself plus A
// and B, because the last one is no longer part of the flight.
float CKnockbackInfo::GetTotalAnimLength() const {
    Gob* model = m_pCreature->GetBodyModel();
    if (!model)
        return 0;

    const int style = m_pCreature->GetCurrentStyle();
    std::vector<int> chain = Combat().m_pCombatStyles->GetFollowUps(m_nAnimation, style);
    if (!chain.empty())
        chain.pop_back();
    chain.push_back(m_nAnimation);

    float total = 0;
    // An animation that the model does not have adds nothing.
    for (const int animation : chain)
        if (float length = 0;
            model->GetAnimationInfo(StyleAnimation(style, animation).m_sAnimName.CStr(), &length, nullptr))
            total += length;
    // AnimatePush divides by this, so a chain without any length still gives a tiny number above
    // zero.
    return std::max(total, ShortestLength);
}
