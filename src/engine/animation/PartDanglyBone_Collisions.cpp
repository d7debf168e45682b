/*
 * Keeps the tip of a bone, taken as a ball, out of the colliders; the rest of the bone's length
 * isn't tested. A direction that collides is turned along an arc, one collider at a time, because
 * leaving one can lead into the next. A sphere's exit angle is computed and then refined, while
 * capsules and lozenges are sampled in steps. A separate step bends the speed of the swing along
 * the surface that was met.
 */
#include "engine/animation/PartDanglyBone.h"

#include "engine/animation/Physics.h"
#include "engine/models/MdlNodeKinds.h"
#include "engine/objects/DistanceGeometry.h"
#include "engine/objects/PartCollision.h"

#include <algorithm>

namespace {

constexpr int MostAttempts = 5;
constexpr float LengthTolerance = 0.001f;
constexpr float ShortestCapsule = 0.001f;

constexpr float SphereMargin = DegToRad(0.5f);
constexpr float SpherePrecision = DegToRad(0.01f);
constexpr float SearchStep = DegToRad(5);
constexpr float SearchPrecision = DegToRad(0.1f);

// A sliding tip is steered away from the surface, and more steeply when that wasn't enough.
constexpr float GentlePush = 0.2f;
constexpr float FirmPush = 0.5f;
constexpr float SpeedKeptInSliding = 0.9f;

// Narrows the gap between an angle that touches and one that is clear, and gives the clear one.
template <class Touches>
float Bisect(float touching, float clear, float precision, Touches touches) {
    while (clear - touching > precision) {
        const float middle = (touching + clear) / 2;
        (touches(middle) ? touching : clear) = middle;
    }
    // This end was found clear by the caller or by the loop, so rounding can't leave the tip
    // inside.
    return clear;
}

// Takes it that the tip touches at angle 0. With 12 degrees allowed it tries 5, 10 and 12, and
// bisects before the first that is clear. A clear gap narrower than a step can be passed over.
// Nothing comes back when every try touches.
template <class Touches>
std::optional<float> SearchInSteps(float allowedAngle, Touches touches) {
    for (float touching = 0; touching < allowedAngle; touching += SearchStep) {
        const float next = std::min(touching + SearchStep, allowedAngle);
        if (!touches(next))
            return Bisect(touching, next, SearchPrecision, touches);
    }
    return std::nullopt;
}

// Brings an angle into the range from 0 up to a full turn, so -30 degrees becomes 330, because an
// arc is only travelled forward.
float WithinFullTurn(float angle) {
    return angle - 2 * HalfTurn * std::floor(angle / (2 * HalfTurn));
}

} // namespace

bool DCTestLozengeCollide(const Vector& tip, const PartCollisionLozenge& lozenge, float reach) {
    return DistPointParallelogram(tip, lozenge.GetParallelogram(), lozenge.GetNormal(), nullptr) <=
           reach * reach;
}

float PartDanglyBone::ReachOf(const PartCollision& collider) const {
    return BoneNode().m_fRadius + collider.GetClothRadius();
}

Vector PartDanglyBone::TipAt(const Arc& arc, float angle) const {
    return Tip(arc.base, RobustRotation(arc.direction, arc.axis, angle));
}

template <class Visit>
void PartDanglyBone::FilterColliders(const Vector& tip, Visit visit) const {
    for (const PartCollision* collider : GetPossibleColliders()) {
        if (collider->CollideSphere(tip, BoneNode().m_fRadius, collider->GetClothRadius()))
            visit(*collider);
    }
}

// Of the colliders touched, the one with the least distance wins, and the first in the list on a
// tie.
const PartCollision* PartDanglyBone::GetTopCollider(const Vector& tip) const {
    const PartCollision* top = nullptr;
    float least = 0;
    FilterColliders(tip, [&](const PartCollision& collider) {
        const float distance = collider.DistanceToPoint(tip, collider.GetClothRadius());
        if (!top || distance < least) {
            top = &collider;
            least = distance;
        }
    });
    return top;
}

bool PartDanglyBone::CollisionOccurs(const Vector& tip) const {
    return GetTopCollider(tip) != nullptr;
}

// On Unresolved the contact is untouched, but the direction may already have been replaced by the
// old one.
PartDanglyBone::Collision PartDanglyBone::CollisionConstraint(Vector& direction, Contact& contact,
                                                              const Vector& base,
                                                              const Vector& oldDirection) const {
    const PartCollision* collider = GetTopCollider(Tip(base, direction));
    if (!collider)
        return Collision::Free;

    // The way out leads back to the old direction. When that collides too, it leads away from the collider.
    Vector goal = oldDirection;
    const PartCollision* oldCollider = GetTopCollider(Tip(base, oldDirection));
    if (oldCollider) {
        // The arc now starts from the old direction, so this step's movement is dropped and only
        // the way out counts.
        collider = oldCollider;
        direction = oldDirection;
        goal = collider->NormalAtPoint(base);
    }
    const float angle = AngleBetweenUnits(direction, goal);
    Arc arc{base, direction, AxisBetween(direction, goal), angle};

    const PartCollision* lastCollider = collider;
    float lastTurn = 0;
    // An angle of 0 leaves no arc to travel, so the collider stays set and the result is
    // Unresolved.
    for (int attempt = 0; attempt < MostAttempts && collider && arc.allowedAngle > 0; attempt++) {
        const std::optional<float> turn = RotateOutOfCollisionVolume(*collider, arc);
        if (!turn && (attempt > 0 || oldCollider))
            return Collision::Unresolved;
        // On a first attempt that finds no turn, the old direction is known to be free. Taking the
        // full angle leads back to it and uses up the arc, which ends the loop.
        lastTurn = turn.value_or(angle);
        arc.direction = turn ? RobustRotation(arc.direction, arc.axis, lastTurn) : oldDirection;
        arc.allowedAngle -= lastTurn;
        // The collider just left is remembered for its normal, and the next turn is measured from
        // where this one ended.
        lastCollider = std::exchange(collider, GetTopCollider(Tip(base, arc.direction)));
    }
    // Written as a negation so that a direction with NaN in it fails too.
    if (collider || !(std::abs(magnitude(arc.direction) - 1) < LengthTolerance))
        return Collision::Unresolved;

    // A swing of 10 degrees turned back by 4 in one attempt was free for its first 6, so the
    // fraction is 0.6. Falling back on the old direction gives 0.
    contact.fraction = oldCollider || angle == 0 ? 1 : std::clamp((angle - lastTurn) / angle, 0.0f, 1.0f);
    contact.normal = lastCollider->NormalAtPoint(Tip(base, arc.direction));
    direction = normalize(arc.direction);
    return Collision::Resolved;
}

void PartDanglyBone::RotateInPlaneOfCollision(Swing& swing, const Vector& normal, float time,
                                              const Vector& base) const {
    Vector velocity = cross(swing.axis, swing.direction) * (Length() * swing.speed);
    velocity -= normal * dot(velocity, normal);
    const float speed = magnitude(velocity);
    // Tilts the velocity toward the normal but keeps its size, then makes a turn of it again. A
    // push of 0.2 lifts the path by about 11 degrees, one of 0.5 by about 27.
    const auto turnWhenPushed = [&](float push) {
        return cross(swing.direction, normalize(velocity + normal * (push * speed)) * speed) / Length();
    };

    Swing slide = swing;
    slide.SetTurn(turnWhenPushed(GentlePush));
    slide.speed *= SpeedKeptInSliding;
    slide.direction = RobustRotation(slide.direction, slide.axis, slide.speed * time);
    // The gentle slide is tried for the whole time. If it still collides, the direction stays as
    // it was and only the turn is replaced.
    if (CollisionOccurs(Tip(base, slide.direction)))
        swing.SetTurn(turnWhenPushed(FirmPush));
    else
        swing = slide;
}

std::optional<float> PartDanglyBone::RotateOutOfCollisionVolume(const PartCollision& collider,
                                                                const Arc& arc) const {
    // The casts rely on the type id matching the part's class. For other kinds no way out is
    // found.
    switch (collider.m_node->m_typeId) {
    case MdlNode::MDLNODE_COLLISIONSPHERE_ID:
        return RotateOutOfCollisionSphere(collider.GetCenter(), ReachOf(collider), arc);
    case MdlNode::MDLNODE_COLLISIONCAPSULE_ID:
        return RotateOutOfCollisionCapsule(static_cast<const PartCollisionCapsule&>(collider), arc);
    case MdlNode::MDLNODE_COLLISIONLOZENGE_ID:
        return RotateOutOfCollisionLozenge(static_cast<const PartCollisionLozenge&>(collider), arc);
    default:
        return std::nullopt;
    }
}

std::optional<float> PartDanglyBone::RotateOutOfCollisionSphere(const Vector& centre, float reach,
                                                                const Arc& arc) const {
    // The tip is on the sphere where ahead * cos(angle) + aside * sin(angle) = level.
    const Vector toCentre = centre - arc.base;
    const float ahead = dot(toCentre, arc.direction);
    const float aside = dot(toCentre, cross(arc.axis, arc.direction));
    // Comes from setting the squared distance between tip and centre equal to the squared reach.
    // With length 1, a centre 1 straight ahead and reach 0.5 it is 0.875, which is met at
    // acos(0.875), about 29 degrees to either side.
    const float level = (Length() * Length() + magnitudesqr(toCentre) - reach * reach) / (2 * Length());
    const float amplitude = std::hypot(ahead, aside);
    // Without two crossings the circle lies wholly inside or outside the sphere, or grazes it, and
    // there is no exit to compute.
    if (!(std::abs(level) < amplitude))
        return std::nullopt;

    const float nearest = std::atan2(aside, ahead);
    const float halfWidth = std::acos(level / amplitude);
    const float angle = std::min(WithinFullTurn(nearest - halfWidth), WithinFullTurn(nearest + halfWidth));

    const auto touches = [&](float at) { return magnitudesqr(TipAt(arc, at) - centre) <= reach * reach; };
    // Rounding puts the way out of a tip that only just touches behind it.
    const float least = touches(SphereMargin) ? angle : 0;
    const float most = std::min(least + SphereMargin, arc.allowedAngle);
    if (least > most || touches(most))
        return std::nullopt;
    return Bisect(least, most, SpherePrecision, touches);
}

std::optional<float> PartDanglyBone::RotateOutOfCollisionCapsule(const PartCollisionCapsule& capsule,
                                                                 const Arc& arc) const {
    if (2 * magnitude(capsule.GetEnd2() - capsule.GetCenter()) < ShortestCapsule)
        return RotateOutOfCollisionSphere(capsule.GetCenter(), ReachOf(capsule), arc);
    return SearchInSteps(arc.allowedAngle, [&](float angle) {
        return capsule.CollideSphere(TipAt(arc, angle), BoneNode().m_fRadius, capsule.GetClothRadius());
    });
}

std::optional<float> PartDanglyBone::RotateOutOfCollisionLozenge(const PartCollisionLozenge& lozenge,
                                                                 const Arc& arc) const {
    return SearchInSteps(arc.allowedAngle, [&](float angle) {
        return DCTestLozengeCollide(TipAt(arc, angle), lozenge, ReachOf(lozenge));
    });
}
