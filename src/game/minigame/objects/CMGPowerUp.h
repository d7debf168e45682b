#pragma once

// A gift that drifts down the screen until a ship touches it. It can't be shot.

#include "game/minigame/objects/CMGObject.h"

enum class MGPowerUpType { None = 0, Health = 1, Weapon = 2, Bomb = 3, Life = 4 };

class CMGPowerUp : public CMGObject {
public:
    static const char* GetModelFromType(MGPowerUpType type);

    bool Spawn(const CExoString& model, const Vector& position, MGPowerUpType type);
    void Update(float dt) override;
    bool TakeDamage(int damage) override { return damage == KillDamage && CMGObject::TakeDamage(damage); }

    MGPowerUpType m_nType = MGPowerUpType::None;
};
