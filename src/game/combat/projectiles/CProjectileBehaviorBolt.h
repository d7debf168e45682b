#pragma once

// Straight flights, which hit whatever they meet.
//
// A bolt is as thick as the first collision part of the projectile's model, and hits nothing when there is
// none. It tests the whole way of each step, so that it can't leap over a thin target.

#include "engine/models/MdlNodeKinds.h"
#include "engine/objects/PartCollision.h"
#include "game/combat/CCdTree.h"
#include "game/combat/projectiles/CProjectileBehavior.h"

class CProjectileBehaviorBolt : public CProjectileBehavior {
public:
    // The projectile must have its model already.
    CProjectileBehaviorBolt(CProjectile& projectile, const Vector& start, const Vector& direction,
                            float speed, float range);

    bool Update(float seconds) override;
    bool FliesOn() const override { return true; }
    Vector GetImpactPoint() const override { return m_vImpactPoint; }
    CObjectId GetImpactTarget() const override { return m_oidImpactTarget; }

protected:
    bool Advance(float distance, bool onlyWalkMeshesStop);

private:
    bool CheckCollisions(float distance);
    bool Touches(CObjectId id);
    bool MeetsScenery(const Vector& from, bool onlyWalkMeshes) const;

    Vector m_vDirection;
    float m_fRange;
    float m_fTravelled = 0;
    CObjectId m_oidImpactTarget;
    Vector m_vImpactPoint{};

    // The way of the last step.
    MdlNodeCollisionCapsule m_sweepNode;
    PartCollisionCapsule m_sweep{&m_sweepNode};
    CCdTree m_cdTree;
};

// It keeps its speed when its source's projectiles are slowed, and the triggers of rooms stop it too.
class CProjectileBehaviorChain final : public CProjectileBehaviorBolt {
public:
    using CProjectileBehaviorBolt::CProjectileBehaviorBolt;

    bool Update(float seconds) override { return Advance(GetCurrentSpeed(seconds), false); }
};
