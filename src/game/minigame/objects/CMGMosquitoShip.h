#pragma once

// The one kind of ship: it shoots straight ahead, drops bombs onto its reticle and carries special weapons.

#include "game/minigame/objects/CMGPlayerShip.h"

class CMGMosquitoShip : public CMGPlayerShip {
public:
    CMGMosquitoShip();

    void FireAir() override;
    void FireGround() override;
    void FireSpecial() override;
    Vector GetReticlePosition() const override;

private:
    // Both give null when no projectile was made.
    CMGProjectile* Launch(int weapon);
    CMGProjectile* Shoot(int weapon, float yaw);
    // False when the weapon was refused and costs nothing.
    bool UseSpecial(int row, const CMGWeaponParams& weapon);
};
