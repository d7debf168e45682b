#pragma once

// A bone that swings as a damped rigid pendulum from its parent part: hair, tails, straps.
//
// Its x axis points along it. It feels gravity, wind and the motion of the point that it hangs from, stays in
// a cone and turns out of collision volumes. When it can't, it returns to its rest direction and starts anew.
// Every call takes the parent's place in the world.

#include "engine/objects/Part.h"

#include <optional>

class MdlNodeDanglyBone;
class PartCollision;
class PartCollisionCapsule;
class PartCollisionLozenge;

enum class DanglyBoneAnimationState : int32_t { Physical = 0, ReturningToRest = 1 };

// Draws the bones as lines and balls when not 0.
extern int g_nRenderDanglyBones;

class PartDanglyBone : public Part {
public:
    explicit PartDanglyBone(MdlNode* node);

    PartDanglyBone* AsPartDanglyBone() override { return this; }
    bool IsRenderable() override;
    void Draw(bool) override;

    // These put the bone, and the bones that hang from it, at rest.
    void Initialize();
    void SetToDefaultPosition(const Vector& parentPosition, const Quaternion& parentOrientation);

    // One frame of the bone and of those that hang from it. A locked bone is carried by its parent.
    static void AnimateDanglyBones(Part* part, const Vector& parentPosition,
                                   const Quaternion& parentOrientation);
    void AnimateDanglyBone(const Vector& parentPosition, const Quaternion& parentOrientation, bool locked);

    void SetupAnimationState(DanglyBoneAnimationState state, const Vector& parentPosition,
                             const Quaternion& parentOrientation, bool recurse);

    DanglyBoneAnimationState GetAnimationState() const { return m_eState; }
    const MdlNodeDanglyBone& BoneNode() const;

    List<PartCollision*> m_lstColliders;
    float m_fDampening;

private:
    // In world space.
    struct Swing {
        Vector direction;
        Vector axis = xaxis;
        float speed = 0; // radians per second

        // Takes the axis and the speed from a turn that has the speed as its length.
        void SetTurn(const Vector& turn);
    };

    struct Step {
        Vector base; // the point that the bone hangs from
        Quaternion parentOrientation;
        float time;
        bool locked;
    };

    enum class Collision { Free, Resolved, Unresolved };

    struct Contact {
        Vector normal{};
        float fraction = 1; // of the swing, completed before the contact
    };

    // The circle on which the tip travels while the bone turns about an axis.
    struct Arc {
        Vector base;
        Vector direction;
        Vector axis;
        float allowedAngle;
    };

    // False when the bone has to return to rest.
    bool AnimateDanglyBonePhysical(const Step& step);
    // False once it is there.
    bool AnimateDanglyBoneInterpolateToNormal(const Step& step);

    Vector CalculateForce(const Step& step, const Vector& direction) const;
    Vector ForceOfBase(const Step& step) const;
    void Integrate(const Step& step, Swing& swing) const;
    bool SatisfyConstraints(const Step& step, const Vector& oldDirection, Swing& swing) const;
    void ConeConstraint(const Step& step, Vector& direction) const;
    Vector LocalGravity(const Step& step) const;
    void PointAlong(const Vector& direction); // in the parent's frame
    float Length() const;
    Vector BaseOf(const Vector& parentPosition, const Quaternion& parentOrientation) const;
    Vector Tip(const Vector& base, const Vector& direction) const;

    // Turns `direction` out of the colliders, toward the direction that it came from.
    Collision CollisionConstraint(Vector& direction, Contact& contact, const Vector& base,
                                  const Vector& oldDirection) const;
    void RotateInPlaneOfCollision(Swing& swing, const Vector& normal, float time, const Vector& base) const;
    const List<PartCollision*>& GetPossibleColliders() const { return m_lstColliders; }
    template <class Visit>
    void FilterColliders(const Vector& tip, Visit visit) const;
    const PartCollision* GetTopCollider(const Vector& tip) const; // null when the tip is free
    bool CollisionOccurs(const Vector& tip) const;

    // The least angle along the arc that frees the tip, or nothing when there is none.
    std::optional<float> RotateOutOfCollisionVolume(const PartCollision& collider, const Arc& arc) const;
    std::optional<float> RotateOutOfCollisionSphere(const Vector& centre, float reach, const Arc& arc) const;
    std::optional<float> RotateOutOfCollisionCapsule(const PartCollisionCapsule& capsule,
                                                     const Arc& arc) const;
    std::optional<float> RotateOutOfCollisionLozenge(const PartCollisionLozenge& lozenge,
                                                     const Arc& arc) const;
    Vector TipAt(const Arc& arc, float angle) const;
    float ReachOf(const PartCollision& collider) const;

    DanglyBoneAnimationState m_eState = DanglyBoneAnimationState::Physical;
    Swing m_Swing;
    Vector m_vOlderBase{};
    Vector m_vPreviousBase{};
    float m_fPreviousStep;
    Quaternion m_qPreviousParentOrientation;
    Vector m_vReturnStart{}; // the direction in the parent's frame
    float m_fReturnElapsed = 0;
};

// Whether a point lies within `reach` of the lozenge's parallelogram.
bool DCTestLozengeCollide(const Vector& tip, const PartCollisionLozenge& lozenge, float reach);
