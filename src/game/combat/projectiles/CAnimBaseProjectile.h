#pragma once

// The holder of a projectile's model.

#include "game/animation/CAnimBase.h"

class CAnimBaseProjectile final : public CAnimBase {
public:
    CAnimBaseProjectile()
        : CAnimBase(ModelKind::Projectile) {}
};
