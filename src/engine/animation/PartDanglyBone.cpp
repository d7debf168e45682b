/*
 * Swings bones as rods that hang from their parents, under gravity, wind, damping and the motion
 * of their base. AnimateDanglyBones enters at one bone, which steps itself and then its children,
 * as they need its new orientation. The swing direction is kept in world space, while the
 * orientation written to the part is relative to the parent. A bone is either physical or
 * returning to rest: a physical step that can't be resolved starts the return, and its end starts
 * the physics afresh. SetToDefaultPosition or the constructor has to supply a direction before the
 * first step.
 */
#include "engine/animation/PartDanglyBone.h"

#include "engine/FrameGlobals.h"
#include "engine/animation/Physics.h"
#include "engine/animation/Random.h"
#include "engine/backend/D3DRender.h"
#include "engine/models/MdlNodeKinds.h"
#include "engine/objects/Gob.h"

#include <algorithm>

int g_nRenderDanglyBones = 0;

namespace {

// Longer frames are simulated as if they took this long, so a hitch can't throw the bones about.
constexpr float LongestStep = 0.05f;
constexpr float ReturnTime = 0.3f;
// Integrate divides by the length, so it must not be zero.
constexpr float ShortestBone = 0.01f;
constexpr float FastestSwing = 100;
constexpr float SlowestSwing = 1e-6f;

// How the motion of the point that a bone hangs from acts on it. A larger acceleration is a jump, and
// ignored.
constexpr float InertiaShare = 0.2f;
constexpr float LargestAcceleration = 100;
constexpr float DragPerSpeed = 10;
// The limit is reached when the base moves at 5 units a second, as 5 × 10 = 50.
constexpr float LargestDrag = 50;

} // namespace

PartDanglyBone::PartDanglyBone(MdlNode* node)
    : Part(node)
    , m_fDampening(BoneNode().m_fDampening + RandomEitherWay() * BoneNode().m_fDampeningVariance)
    , m_Swing{node->orientation * xaxis}
    , m_fPreviousStep(LongestStep) {}

const MdlNodeDanglyBone& PartDanglyBone::BoneNode() const {
    return *static_cast<const MdlNodeDanglyBone*>(m_node);
}

float PartDanglyBone::Length() const {
    return std::max(BoneNode().m_fLength, ShortestBone);
}

Vector PartDanglyBone::BaseOf(const Vector& parentPosition, const Quaternion& parentOrientation) const {
    return parentPosition + parentOrientation * m_position;
}

Vector PartDanglyBone::Tip(const Vector& base, const Vector& direction) const {
    return base + direction * Length();
}

void PartDanglyBone::Swing::SetTurn(const Vector& turn) {
    // A turn is an axis scaled by its speed, so (0, 0, 2) becomes the z axis at speed 2. A turn
    // near zero has no usable axis, and the swing is reset to its bare direction instead of being
    // divided by almost nothing.
    speed = magnitude(turn);
    if (speed > SlowestSwing)
        axis = turn / speed;
    else
        *this = {direction};
}

void PartDanglyBone::Initialize() {
    Vector position{};
    Quaternion orientation;
    if (m_parent)
        m_parent->GetWorld(position, orientation);
    SetToDefaultPosition(position, orientation);
}

void PartDanglyBone::SetToDefaultPosition(const Vector& parentPosition, const Quaternion& parentOrientation) {
    m_orientation = m_node->orientation;
    const Quaternion orientation = parentOrientation * m_orientation;
    m_Swing.direction = orientation * xaxis;
    // The direction has to be set first, as entering the physical state keeps it and clears the
    // rest of the swing. The children are not included because the loop below resets them one by
    // one.
    SetupAnimationState(DanglyBoneAnimationState::Physical, parentPosition, parentOrientation, false);

    const Vector tip = Tip(parentPosition + parentOrientation * m_node->position, m_Swing.direction);
    for (Part* child : m_children) {
        if (PartDanglyBone* bone = child->AsPartDanglyBone())
            bone->SetToDefaultPosition(tip, orientation);
    }
}

void PartDanglyBone::SetupAnimationState(DanglyBoneAnimationState state, const Vector& parentPosition,
                                         const Quaternion& parentOrientation, bool recurse) {
    const Vector base = BaseOf(parentPosition, parentOrientation);
    m_eState = state;
    if (state == DanglyBoneAnimationState::Physical) {
        m_Swing = {m_Swing.direction};
        // With both remembered bases at the present one, the next step sees no earlier velocity,
        // and a bone that was just placed isn't flung by the way it got there.
        m_vOlderBase = m_vPreviousBase = base;
        m_qPreviousParentOrientation = parentOrientation;
        m_fPreviousStep = LongestStep;
    } else {
        // The start is stored in the parent's space, so the return follows a parent that keeps
        // turning.
        m_vReturnStart = -parentOrientation * m_Swing.direction;
        m_fReturnElapsed = 0;
    }

    for (Part* child : m_children) {
        if (PartDanglyBone* bone = recurse ? child->AsPartDanglyBone() : nullptr)
            bone->SetupAnimationState(state, Tip(base, m_Swing.direction), parentOrientation * m_orientation,
                                      true);
    }
}

void PartDanglyBone::AnimateDanglyBones(Part* part, const Vector& parentPosition,
                                        const Quaternion& parentOrientation) {
    if (PartDanglyBone* bone = part->AsPartDanglyBone())
        bone->AnimateDanglyBone(parentPosition, parentOrientation, false);
}

void PartDanglyBone::AnimateDanglyBone(const Vector& parentPosition, const Quaternion& parentOrientation,
                                       bool locked) {
    const float speed = BaseSpeedOf(*this);
    // This leaves before the children are reached, so the whole chain below stands still too.
    if (speed < SlowestPhysicalSpeed)
        return;

    const Step step{BaseOf(parentPosition, parentOrientation), parentOrientation,
                    speed * std::min(DeltaT, LongestStep), locked};
    if (m_holdCount != NotHeld) {
        // It starts from where the game has put it once it is let go.
        m_Swing.direction = parentOrientation * m_orientation * xaxis;
        // Doing this on every frame while the bone is held keeps its speed at zero and its base
        // history current, so letting go gives it no jolt.
        SetupAnimationState(DanglyBoneAnimationState::Physical, parentPosition, parentOrientation, false);
    } else if (m_eState == DanglyBoneAnimationState::Physical) {
        // A failed step leaves m_Swing as it was, so the return to rest begins at the last valid
        // direction.
        if (!AnimateDanglyBonePhysical(step))
            SetupAnimationState(DanglyBoneAnimationState::ReturningToRest, parentPosition, parentOrientation,
                                false);
    } else if (!AnimateDanglyBoneInterpolateToNormal(step)) {
        SetupAnimationState(DanglyBoneAnimationState::Physical, parentPosition, parentOrientation, false);
    }

    for (Part* child : m_children) {
        if (PartDanglyBone* bone = child->AsPartDanglyBone())
            bone->AnimateDanglyBone(step.base, parentOrientation * m_orientation, locked);
    }
}

// Works on a copy of the swing and stores it once collisions are resolved and the direction is a
// number. A false result changes nothing in the bone.
bool PartDanglyBone::AnimateDanglyBonePhysical(const Step& step) {
    // A collider may have moved into the bone since the last frame.
    Swing swing = m_Swing;
    Contact contact;
    if (CollisionConstraint(swing.direction, contact, step.base, m_Swing.direction) == Collision::Unresolved)
        return false;

    // This is taken after the bone has been pushed out of colliders, so the second collision test
    // starts from the corrected direction.
    const Vector oldDirection = swing.direction;
    Integrate(step, swing);
    if (!SatisfyConstraints(step, oldDirection, swing) || IsNan(swing.direction))
        return false;
    swing.speed = std::clamp(swing.speed, -FastestSwing, FastestSwing);

    m_Swing = swing;
    PointAlong(-step.parentOrientation * swing.direction);
    // The two bases, the step time and the parent's orientation move on together, as ForceOfBase
    // and the locked case of Integrate compare them with the next step.
    m_vOlderBase = std::exchange(m_vPreviousBase, step.base);
    m_fPreviousStep = step.time;
    m_qPreviousParentOrientation = step.parentOrientation;
    return true;
}

bool PartDanglyBone::AnimateDanglyBoneInterpolateToNormal(const Step& step) {
    const Vector rest = m_node->orientation * xaxis;
    m_fReturnElapsed += step.time;
    // The last step sets the exact rest pose and reports the end by returning false.
    if (m_fReturnElapsed >= ReturnTime) {
        m_Swing.direction = step.parentOrientation * rest;
        m_orientation = m_node->orientation;
        return false;
    }

    // The turn is in proportion to the time: with 90 degrees to go and 0.1 of 0.3 seconds passed,
    // the bone has turned 30 degrees from its start.
    const float angle = radiandifference_fast(m_vReturnStart, rest) * m_fReturnElapsed / ReturnTime;
    const Vector direction = RobustRotation(m_vReturnStart, AxisBetween(m_vReturnStart, rest), angle);
    m_Swing.direction = step.parentOrientation * direction;
    PointAlong(direction);
    return true;
}

void PartDanglyBone::PointAlong(const Vector& direction) {
    // The shortest turn from the rest pose leaves the bone without a twist against it.
    const Quaternion& rest = m_node->orientation;
    const Vector restDirection = rest * xaxis;
    // The direction has to be a unit vector in the parent's space. The turn stands to the left of
    // the rest orientation because it is applied after it, along the parent's axes.
    m_orientation =
        Quaternion(AxisBetween(restDirection, direction), AngleBetweenUnits(restDirection, direction)) * rest;
}

Vector PartDanglyBone::CalculateForce(const Step& step, const Vector& direction) const {
    const MdlNodeDanglyBone& node = BoneNode();
    const Vector gravity = LocalGravity(step) + node.m_vGlobalGravity;
    // Gravity grows with the mass but wind doesn't. As Integrate divides by the mass, wind moves
    // light bones more than heavy ones.
    return gravity * (MultipliersOf(*this).gravity * node.m_fMass) +
           SteadyWindAt(*this, Tip(step.base, direction));
}

Vector PartDanglyBone::LocalGravity(const Step& step) const {
    // The rest orientation is used, not the current one, so this pull keeps its direction relative
    // to the parent however the bone swings.
    return step.parentOrientation * (m_node->orientation * BoneNode().m_vLocalGravity);
}

Vector PartDanglyBone::ForceOfBase(const Step& step) const {
    // Velocity can't be worked out for a step without time.
    if (step.time == 0)
        return {};

    const Vector velocity = (step.base - m_vPreviousBase) / step.time;
    Vector force = velocity * -DragPerSpeed;
    if (const float drag = magnitude(force); drag > LargestDrag)
        force *= LargestDrag / drag;

    if (m_fPreviousStep != 0) {
        const Vector previousVelocity = (m_vPreviousBase - m_vOlderBase) / m_fPreviousStep;
        // The two velocities belong to the middles of their steps, which lie half of both steps
        // apart. Going from 0 to 2 units a second over two steps of 0.05 gives 2 / 0.05 = 40,
        // which is under the limit and adds a force of 8 times the mass against it.
        const Vector acceleration = (velocity - previousVelocity) / ((m_fPreviousStep + step.time) / 2);
        if (magnitude(acceleration) <= LargestAcceleration)
            force -= acceleration * (InertiaShare * BoneNode().m_fMass);
    }
    return force;
}

void PartDanglyBone::Integrate(const Step& step, Swing& swing) const {
    if (step.locked) {
        // Taking out the parent's previous orientation and applying its present one carries the
        // bone along rigidly, and its swing speed is dropped.
        swing = {normalize(step.parentOrientation * (-m_qPreviousParentOrientation * swing.direction))};
        return;
    }

    // Without a mass the bone feels no forces.
    const float mass = BoneNode().m_fMass;
    const Vector torque = cross(swing.direction, CalculateForce(step, swing.direction) + ForceOfBase(step));
    const Vector gainedTurn = mass > 0 ? torque * (step.time / mass) : Vector{};
    // A dampening of 2 over a step of 0.05 keeps 0.9 of the speed. If the product reaches 1, the
    // old swing is gone and the gained turn alone counts.
    const float dampedSpeed = swing.speed * (1 - m_fDampening * step.time);
    if (dampedSpeed <= 0) {
        swing.SetTurn(gainedTurn);
    } else {
        const Vector tipVelocity = cross(swing.axis * (Length() * dampedSpeed) + gainedTurn, swing.direction);
        // Going through the velocity of the tip removes any spin about the bone itself, which
        // wouldn't move the tip.
        swing.SetTurn(cross(swing.direction, tipVelocity) / Length());
    }
    // Normalizing keeps rounding errors from building up, since this direction is the start of the
    // next step.
    swing.direction =
        normalize(RobustRotation(swing.direction, swing.axis, std::max(swing.speed * step.time, 0.0f)));
}

void PartDanglyBone::ConeConstraint(const Step& step, Vector& direction) const {
    // The node stores the cosine of the angle. At -1 the cone covers all directions, and without
    // local gravity it has no axis.
    const float cosine = BoneNode().m_fConstraintAngle;
    if (cosine <= -1 || BoneNode().m_vLocalGravity == Vector{})
        return;
    const Vector axis = normalize(LocalGravity(step));
    // The bone is put on the edge of the cone, on the side it left by. With a cosine of 0.5, one
    // at 90 degrees from the axis comes back to 60.
    if (dot(direction, axis) < cosine)
        direction = RobustRotation(axis, AxisBetween(axis, direction), std::acos(std::min(cosine, 1.0f)));
}

bool PartDanglyBone::SatisfyConstraints(const Step& step, const Vector& oldDirection, Swing& swing) const {
    // The cone goes first so that collisions are tested against the limited direction and have the
    // last word.
    ConeConstraint(step, swing.direction);

    Contact contact;
    const Collision collision = CollisionConstraint(swing.direction, contact, step.base, oldDirection);
    if (collision == Collision::Resolved)
        RotateInPlaneOfCollision(swing, contact.normal, (1 - contact.fraction) * step.time, step.base);
    return collision != Collision::Unresolved;
}

bool PartDanglyBone::IsRenderable() {
    return g_nRenderDanglyBones != 0;
}

void PartDanglyBone::Draw(bool) {
    constexpr Vector Yellow{1, 1, 0};
    constexpr Vector Cyan{0, 1, 1};
    constexpr float ThickestRod = 0.03f;
    if (!g_nRenderDanglyBones)
        return;

    const float radius = BoneNode().m_fRadius;
    const Pose world = WorldPose();
    // The bone points along its own x axis, as in the simulation, so the drawn tip matches the
    // simulated one.
    const Vector tip = world.Apply(xaxis * Length());
    D3DRender::DrawCylinder(std::min(radius / 2, ThickestRod), world.position, tip, Yellow,
                            Zyphra::FillSolid);
    D3DRender::DrawSphere(radius, tip, Cyan, Zyphra::FillSolid);
}
