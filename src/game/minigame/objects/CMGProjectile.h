#pragma once

// What all projectiles share. Each is made from a row of the weapon table, and whoever fires it sets its
// direction and its owner afterwards. Its kinds (Projectiles.h) differ in how they move and when they end.

#include "game/minigame/objects/CMGObject.h"

class CMGProjectile : public CMGObject {
public:
    bool Spawn(const CMGWeaponParams& weapon, const Vector& position, MGSide side, CMGElement element);

    void Update(float dt) override;
    bool IsProjectile() const override { return true; }
    // A projectile that is destroyed leaves its explosion.
    bool TakeDamage(int damage) override;
    // The hook may be null.
    virtual void SetOwner(CMGObject* owner, CZypPart* hook) { m_pOwner = owner; }
    void CompensateScrollSpeed(bool on) { m_bCompensateScroll = on; }

    const CMGWeaponParams* m_pParams = nullptr;
    CMGObject* m_pOwner = nullptr; // may be null, or dead by now

protected:
    // Sets up what the kind needs, once the projectile is in place.
    virtual void Launch() {}
    // The players' projectiles get real time, also in slow motion.
    virtual void Fly(float dt) = 0;

    bool m_bCompensateScroll = false;

private:
    float m_fUnseenTime = 0;
};
