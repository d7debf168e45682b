#include "game/combat/projectiles/CProjectileBehaviorBolt.h"

#include "engine/objects/CHitInfo.h"
#include "engine/objects/Gob.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/combat/CCdFighter.h"
#include "game/combat/projectiles/CProjectile.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/things/CArtPlaceable.h"

#include <algorithm>
#include <bit>

namespace {

// Objects whose feet are further than this from the way of a step aren't tested.
constexpr float SearchRadius = 2;

// Null for what can't be hit.
CCdTree* CollisionTreeOf(CGameObject& object) {
    if (const CArtPlaceable* placeable = object.AsCArtPlaceable())
        return placeable->GetCollisionTree();
    const CCreature* creature = object.AsCCreature();
    return creature && !creature->GetDead() ? creature->m_pCdFighter.get() : nullptr;
}

} // namespace

CProjectileBehaviorBolt::CProjectileBehaviorBolt(CProjectile& projectile, const Vector& start,
                                                 const Vector& direction, float speed, float range)
    : CProjectileBehavior(projectile, start, speed)
    , m_vDirection(direction)
    , m_fRange(range) {
    if (!projectile.GetModel() || !m_cdTree.BuildUnknown(projectile.GetModel(), false))
        return;
    m_sweepNode.m_fRadius = m_sweepNode.m_fClothRadius = m_cdTree.GetColliders().front()->GetRadius();
    m_cdTree.BuildUnknownOnePart(&m_sweep);
}

bool CProjectileBehaviorBolt::Update(float seconds) {
    return Advance(GetCurrentSpeed(seconds) * m_projectile.m_fTimeFactor, true);
}

bool CProjectileBehaviorBolt::Advance(float distance, bool onlyWalkMeshesStop) {
    // In a slow frame the last step would else carry it well past its range.
    distance = std::min(distance, m_fRange - m_fTravelled);
    const Vector from = m_vCurrentPosition;
    m_vCurrentPosition += m_vDirection * distance;
    m_fTravelled += distance;
    m_sweep.m_corePosition = from;
    m_sweep.m_secondEnd = m_vCurrentPosition;

    const bool touches = CheckCollisions(distance);
    m_bDone |= m_fTravelled >= m_fRange || (!touches && MeetsScenery(from, onlyWalkMeshesStop));
    return touches;
}

bool CProjectileBehaviorBolt::CheckCollisions(float distance) {
    for (const ObjectType type : {ObjectType::Creature, ObjectType::ArtPlaceable})
        for (const CObjectId id : Objects().GetAllInRange(m_vCurrentPosition, type, SearchRadius + distance))
            if (id != m_projectile.m_oidSource && Touches(id))
                return true;

    // The storage doesn't list the player.
    const CPlayerCreature* player = Player();
    return player && player->IsActive() && player->GetId() != m_projectile.m_oidSource &&
           magnitude(player->GetPosition() - m_vCurrentPosition) < SearchRadius + distance &&
           Touches(player->GetId());
}

bool CProjectileBehaviorBolt::Touches(CObjectId id) {
    CCdTree* tree = CollisionTreeOf(*FindObject(id));
    const unsigned touched = tree ? m_cdTree.AttackViciously(*tree, 0) : 0;
    if (touched == 0)
        return false;
    m_oidImpactTarget = id;
    m_vImpactPoint = tree->GetColliders()[std::countr_zero(touched)]->GetCenter();
    return true;
}

bool CProjectileBehaviorBolt::MeetsScenery(const Vector& from, bool onlyWalkMeshes) const {
    CHitInfo query;
    query.m_staticOnly = true;
    query.m_skipCharacters = true;
    query.m_walkMeshOnly = onlyWalkMeshes;
    return ActiveArea()->GetScene()->HitCheck(from, m_vCurrentPosition, nullptr, &query) != SceneHit_Nothing;
}
