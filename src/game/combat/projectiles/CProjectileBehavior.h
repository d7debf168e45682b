#pragma once

// How a projectile flies. The projectile owns its behaviour, steps it once a frame and follows its position.

#include "core/math/Vector.h"
#include "game/world/CObjectId.h"

class CProjectile;

class CProjectileBehavior {
public:
    virtual ~CProjectileBehavior() = default;

    // One frame of the flight. True when the projectile touches something.
    virtual bool Update(float seconds) = 0;
    // Whether the flight can go on past something that it touches but doesn't hurt.
    virtual bool FliesOn() const = 0;

    // These two tell of the last touch.
    virtual Vector GetImpactPoint() const { return m_vCurrentPosition; }
    virtual CObjectId GetImpactTarget() const = 0;

    Vector m_vCurrentPosition;
    bool m_bDone = false; // it has met a wall, or flown as far as it can

protected:
    CProjectileBehavior(CProjectile& projectile, const Vector& start, float speed)
        : m_vCurrentPosition(start)
        , m_projectile(projectile)
        , m_fSpeed(speed) {}

    // The distance that it flies in this time, which passes as it does for its source.
    float GetCurrentSpeed(float seconds) const;

    CProjectile& m_projectile;

private:
    float m_fSpeed;
};
