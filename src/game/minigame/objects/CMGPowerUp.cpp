#include "game/minigame/objects/CMGPowerUp.h"

#include "engine/scene/CZypCamera.h"
#include "game/minigame/CMiniGame.h"
#include "game/minigame/Captions.h"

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
    constexpr float SpeedAside = 14;
    CMGObject::Update(dt);
    if (!IsAlive())
        return;
    Move(Scrolled(dt) / 2);
    // On a screen that stands still it would otherwise lie there for good, and hardly be seen.
    if (IsUnderMGPanel(*this))
        Move(xaxis *
             std::copysign(SpeedAside * dt, g_pMiniGame->GetCamera().GetPosition().x - GetPosition().x));
}
