#pragma once

// Invisible volumes that follow their bones. Combat asks whether two of them overlap; cloth, dangly bones,
// projectiles and cameras are pushed out of them.
//
// A volume is everything within a radius of its core, which is a point, a segment or a parallelogram. The
// core is in world space as of the last UpdatePos. Touching counts as overlapping.

#include "engine/objects/DistanceGeometry.h"
#include "engine/objects/Part.h"

class MdlNodeCollision;

class PartCollision : public Part {
public:
    // What the game's combat notes on a volume.
    enum State : char { Idle = 0, Striking = 1, Struck = 2, StrikingAndStruck = 3 };

    using Part::Part;

    PartCollision* AsPartCollision() override { return this; }
    MdlNodeCollision* CollisionNode() const;
    bool IsRenderable() override;

    // The node's radii times the object's scale.
    float GetRadius() const;
    float GetClothRadius() const;

    virtual void UpdatePos() = 0;
    virtual Vector GetCenter() const = 0;

    // How far the centre moved at the last UpdatePos.
    virtual Vector GetMovementDirection() const { return m_movement; }

    // The box of the core, grown by the margin.
    virtual void GetCollisionBox(Vector& min, Vector& max, float margin) const = 0;

    // When the segment or the point touches the volume, `out` gets a point just outside it. Both go by the
    // cloth radius, unless `useRadius` is set.
    virtual bool CollideSegment(const Vector& a, const Vector& b, Vector& out, bool useRadius) const;
    virtual bool CollidePoint(const Vector& p, Vector& out) const;

    virtual bool CollideSphere(const Vector& centre, float radius) const;
    virtual bool CollideSphere(const Vector& centre, float radius, float ownRadius) const;

    // The distance to the core, less the radius.
    virtual float DistanceToPoint(const Vector& p, float radius) const;
    virtual Vector NormalAtPoint(const Vector& p) const = 0;

    // An overlap sets the contact points of both parts. Two lozenges never overlap.
    bool Intersect(PartCollision* other, float radius, float otherRadius);

    // Both refuse a value that is no state.
    bool SetState(char state);
    bool AddState(char state);

    Vector m_corePosition{}; // a sphere's centre, a capsule's first end
    Vector m_movement{};
    char m_state = Idle;
    Vector m_contactPoint{};

protected:
    // The squared distance to the core, and the nearest points.
    virtual float CoreToPoint(const Vector& p, Vector& onCore) const = 0;
    virtual float CoreToSegment(const Vector& a, const Vector& b, Vector& onSegment,
                                Vector& onCore) const = 0;

    float ObjectScale() const;
    Vector WorldPoint(const Pose& world, const Vector& nodePoint) const;
};

class PartCollisionSphere : public PartCollision {
public:
    using PartCollision::PartCollision;

    PartCollisionSphere* AsPartCollisionSphere() override { return this; }
    void ResetDefaultValues() override;
    void UpdatePos() override;
    Vector GetCenter() const override { return m_corePosition; }
    void GetCollisionBox(Vector& min, Vector& max, float margin) const override;
    Vector NormalAtPoint(const Vector& p) const override;

protected:
    float CoreToPoint(const Vector& p, Vector& onCore) const override;
    float CoreToSegment(const Vector& a, const Vector& b, Vector& onSegment, Vector& onCore) const override;
};

class PartCollisionCapsule : public PartCollision {
public:
    using PartCollision::PartCollision;

    PartCollisionCapsule* AsPartCollisionCapsule() override { return this; }
    const Vector& GetEnd1() const { return m_corePosition; }
    const Vector& GetEnd2() const { return m_secondEnd; }

    void ResetDefaultValues() override;
    void UpdatePos() override;
    Vector GetCenter() const override { return (m_corePosition + m_secondEnd) * 0.5f; }
    void GetCollisionBox(Vector& min, Vector& max, float margin) const override;
    Vector NormalAtPoint(const Vector& p) const override;

    Vector m_secondEnd{};

protected:
    float CoreToPoint(const Vector& p, Vector& onCore) const override;
    float CoreToSegment(const Vector& a, const Vector& b, Vector& onSegment, Vector& onCore) const override;
};

class PartCollisionLozenge : public PartCollision {
public:
    using PartCollision::PartCollision;

    PartCollisionLozenge* AsPartCollisionLozenge() override { return this; }
    const CCdParallelogram& GetParallelogram() const { return m_parallelogram; }

    // The normal is zero until the first UpdatePos.
    const Vector& GetNormal() const { return m_normal; }

    void ResetDefaultValues() override;
    void UpdatePos() override;
    Vector GetCenter() const override;
    void GetCollisionBox(Vector& min, Vector& max, float margin) const override;
    Vector NormalAtPoint(const Vector& p) const override;

protected:
    float CoreToPoint(const Vector& p, Vector& onCore) const override;
    float CoreToSegment(const Vector& a, const Vector& b, Vector& onSegment, Vector& onCore) const override;

private:
    CCdParallelogram m_parallelogram;
    Vector m_normal{};
};
