#pragma once

// Flights that follow one creature, through walls and others, until they arrive.

#include "core/base/CExoString.h"
#include "game/combat/projectiles/CProjectileBehavior.h"

#include <optional>

class CProjectileBehaviorHoming : public CProjectileBehavior {
public:
    // The hook is the part of the target's model that it aims at. A target without that part is hit at once.
    CProjectileBehaviorHoming(CProjectile& projectile, const Vector& start, float speed, CObjectId target,
                              CExoString hook)
        : CProjectileBehavior(projectile, start, speed)
        , m_oidTarget(target)
        , m_sTargetHook(std::move(hook)) {}

    bool Update(float seconds) override;
    bool FliesOn() const override { return false; }
    CObjectId GetImpactTarget() const override { return m_oidTarget; }

protected:
    virtual bool IsAtTarget(const Vector& target) const;
    virtual void UpdatePosition(const Vector& target, float seconds);
    // Straight toward the target, but not past it.
    void StepToward(const Vector& target, float distance);

private:
    std::optional<Vector> GetTargetPosition() const;

    CObjectId m_oidTarget;
    CExoString m_sTargetHook;
};

// It first swings out from its line and back in one wide bow, and then tumbles round the line at random. Its
// speed is that of one frame, not of one second.
class CProjectileBehaviorHomingZot final : public CProjectileBehaviorHoming {
public:
    CProjectileBehaviorHomingZot(CProjectile& projectile, const Vector& start, float speed, CObjectId target,
                                 CExoString hook);

private:
    static constexpr float FirstRadiusStep = 0.75f;

    bool IsAtTarget(const Vector& target) const override;
    void UpdatePosition(const Vector& target, float seconds) override;
    void UpdatePosition_Simple(const Vector& target);
    void UpdatePosition_Freaky(const Vector& target);
    void DriftRadius();
    void DriftAngle();
    Vector OffsetAround(const Vector& direction) const;

    Vector m_vCentre; // on the line
    Vector m_vAxis{}; // of the outward swing
    float m_fRollAngle;
    float m_fRadius = 0;
    float m_fRadiusStep = FirstRadiusStep;
    bool m_bSettling = true; // it is still swinging out
    bool m_bWild = false;
    // Random walks, whose signs tell which way the angle and the radius change.
    int m_nAngleDrift = 0;
    int m_nRadiusDrift = 0;
};
