/*
 * Spawns power-ups with their type and lets them move at half the scrolling speed, which makes
 * them fall back on the moving screen.
 */
#include "game/minigame/objects/CMGPowerUp.h"

const char* CMGPowerUp::GetModelFromType(MGPowerUpType type) {
    switch (type) {
    case MGPowerUpType::Health:
        return "MG_PUHealth";
    case MGPowerUpType::Weapon:
        return "MG_PUWeapon";
    case MGPowerUpType::Bomb:
        return "MG_PUBomb";
    case MGPowerUpType::Life:
        return "MG_PULife";
    case MGPowerUpType::None:
        break;
    }
    return "Could not find model";
}

bool CMGPowerUp::Spawn(const CExoString& model, const Vector& position, MGPowerUpType type) {
    constexpr int HitPoints = 4;
    m_nType = type;
    return CMGObject::Spawn(model, position, 0, HitPoints, 0, MGSide::Enemy, CMGElement::None);
}

void CMGPowerUp::Update(float dt) {
    CMGObject::Update(dt);
    // The base Update may have deleted the model, which Move needs.
    if (IsAlive())
        Move(Scrolled(dt) / 2);
}
