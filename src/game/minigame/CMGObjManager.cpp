// Spawning into the pools, and their update.

#include "game/minigame/CMGObjManager.h"

#include "core/base/CExoDebug.h"
#include "game/minigame/CMiniGame.h"
#include "game/minigame/objects/Steering.h"
#include "sound/CExoSound.h"

namespace {

constexpr int ShockWaveRow = 38;

// Appends the address of every slot, pool by pool in the order of the arguments. The lists point
// into the manager's own arrays, so a copied or moved manager would hold pointers into the old
// one.
template <class List, class... Pools>
void ListSlots(List& list, Pools&... pools) {
    const auto add = [&](auto& pool) {
        for (auto& object : pool)
            list.push_back(&object);
    };
    (add(pools), ...);
}

template <class Object, size_t Size>
Object* FindOpenSlot(MGPool<Object, Size>& pool) {
    // The search goes once round the pool from the cursor. With 10 slots, the cursor at 8 and
    // slots 8, 9 and 0 taken, the fourth try gives (8 + 3) % 10 = 1. The cursor then stays on the
    // slot found, and a full pool leaves it where it was.
    for (size_t tried = 0; tried < Size; ++tried) {
        const size_t slot = (pool.cursor + tried) % Size;
        if (pool[slot].m_eState == MGSTATE_INACTIVE) {
            pool.cursor = slot;
            return &pool[slot];
        }
    }
    CExoDebug::Warning(__LINE__, __FILE__, "CMGObjManager::FindOpenSlot(): Couldn't find an open slot.");
    return nullptr;
}

template <class Object, size_t Size, class... Arguments>
Object* SpawnInto(MGPool<Object, Size>& pool, Arguments&&... arguments) {
    Object* object = FindOpenSlot(pool);
    // Nothing here marks the slot as taken; that is left to Spawn. When it fails and the slot is
    // still inactive, the next search finds it again.
    return object && object->Spawn(std::forward<Arguments>(arguments)...) ? object : nullptr;
}

} // namespace

CMGObjManager::CMGObjManager() {
    // Update reaches objects only through this list, so a new pool must be added here or its
    // objects would never move.
    ListSlots(m_objects, m_kamikazes, m_waypointEnemies, m_airRockets, m_groundRockets, m_turrets, m_bombs,
              m_flak, m_powerUps, m_mines, m_barrels, m_shockWaves, m_homing, m_tracking, m_damageOverTime,
              m_endBosses, m_spiritBossBalls, m_spiritBoss, m_explosions);
    // The balls stand before their boss, so that what destroys all foes opens the way to him.
    ListSlots(m_enemies, m_kamikazes, m_waypointEnemies, m_turrets, m_endBosses, m_spiritBossBalls,
              m_spiritBoss);
    // Plain rockets, bombs and flak aren't among these, so they can't be shot down.
    ListSlots(m_shootables, m_mines, m_barrels, m_tracking, m_homing);
}

CMGEnemy* CMGObjManager::FindFoe(const Vector& from) const {
    return Nearest(m_enemies, from, [](const CMGEnemy& enemy) {
        return enemy.IsAlive() && !enemy.IsFriendly() && enemy.IsOnScreen();
    });
}

void CMGObjManager::Update(float dt) {
    // Collisions are settled first, on the positions of the last update. What dies in them is
    // neither counted nor updated below.
    ResolveCollisions();
    m_nLiveEnemies = 0;
    for (CMGObject* object : m_objects) {
        if (object->IsAlive()) {
            // The count comes before the object's own update, so an enemy that dies during that
            // still counts until the next frame. Spawning in this loop leaves the list itself
            // unchanged; a new object whose slot comes later is updated in the same pass.
            m_nLiveEnemies += object->IsEnemy();
            object->Update(dt);
        }
    }
}

bool CMGObjManager::AddKamikaze(int row, const Vector& position, float speed, float turn, float chaseTime,
                                float closeDist, MGPowerUpType powerUp) {
    const CMGEnemyParams* enemy = EnemyRow(row);
    // A missing row ends this before the pool is searched. Otherwise the result is whether
    // SpawnInto gave an object. The other spawns by row work alike.
    return enemy && SpawnInto(m_kamikazes, *enemy, position, speed, turn, chaseTime, closeDist, powerUp);
}

bool CMGObjManager::AddWayPointEnemy(int row, std::span<const MGPlace> places, MGCurve curve, float speed,
                                     MGPowerUpType powerUp) {
    const CMGEnemyParams* enemy = EnemyRow(row);
    return enemy && SpawnInto(m_waypointEnemies, *enemy, places, curve, speed, powerUp);
}

bool CMGObjManager::AddTurret(int row, const Vector& position, float yaw) {
    const CMGEnemyParams* enemy = EnemyRow(row);
    return enemy && SpawnInto(m_turrets, *enemy, position, yaw);
}

bool CMGObjManager::AddEndBoss(int row, const Vector& start, const Vector& end, float speed,
                               MGPowerUpType powerUp) {
    const CMGEnemyParams* enemy = EnemyRow(row);
    return enemy && SpawnInto(m_endBosses, *enemy, start, end, speed, powerUp);
}

bool CMGObjManager::AddSpiritBoss(int row, const Vector& start, const Vector& end, float speed,
                                  MGPowerUpType powerUp) {
    constexpr int BallRow = 116;
    const CMGEnemyParams* enemy = EnemyRow(row);
    const CMGEnemyParams* ball = EnemyRow(BallRow);
    // Both rows are looked up before anything spawns, so the boss can't appear without the data
    // for his balls. His pool has a single slot, so a second boss is refused while the first is in
    // it.
    CMGSpiritBoss* boss = enemy && ball ? SpawnInto(m_spiritBoss, *enemy, start, end, speed, powerUp) : nullptr;
    if (boss)
        boss->SpawnBalls(m_spiritBossBalls, *ball, start);
    return boss;
}

bool CMGObjManager::AddPowerUp(const Vector& position, MGPowerUpType type) {
    return SpawnInto(m_powerUps, CMGPowerUp::GetModelFromType(type), position, type);
}

bool CMGObjManager::AddShockWave(const Vector& position, MGSide side, CMGElement element) {
    const CMGWeaponParams* weapon = WeaponRow(ShockWaveRow);
    return weapon && SpawnInto(m_shockWaves, *weapon, position, side, element);
}

bool CMGObjManager::AddExplosion(const CExoString& model, const Vector& position, CMGObject* attachTo) {
    // Without a model no slot is looked for, so a full pool gives no warning then.
    return !model.IsEmpty() && SpawnInto(m_explosions, model, position, attachTo);
}

// The weapon lands among the mines whatever type its row has, while AddWeapon picks the pool by
// type.
CMGProjectile* CMGObjManager::AddMine(int weapon, const Vector& position, MGSide side, CMGElement element) {
    const CMGWeaponParams* row = WeaponRow(weapon);
    return row ? SpawnInto(m_mines, *row, position, side, element) : nullptr;
}

CMGProjectile* CMGObjManager::AddWeapon(int weapon, const Vector& position, MGSide side, CMGElement element) {
    const CMGWeaponParams* row = WeaponRow(weapon);
    // This may be called only with a row that exists. The switch sees to that by treating a
    // missing row as Unknown, which spawns nothing.
    const auto into = [&](auto& pool) { return SpawnInto(pool, *row, position, side, element); };
    switch (row ? row->m_eType : MGWeaponType::Unknown) {
    case MGWeaponType::AirToAir:
    case MGWeaponType::AlongHook:
        return into(m_airRockets);
    case MGWeaponType::GroundRocket:
        return into(m_groundRockets);
    case MGWeaponType::AirToGround:
        return into(m_bombs);
    case MGWeaponType::GroundToAir:
        return into(m_flak);
    case MGWeaponType::Barrel:
        return into(m_barrels);
    case MGWeaponType::Mine:
        return into(m_mines);
    case MGWeaponType::Homing:
        return into(m_homing);
    case MGWeaponType::Tracking:
        return into(m_tracking);
    case MGWeaponType::DamageOverTime:
        return AddDamageOverTime(*row, position, side, element);
    case MGWeaponType::Freeze:
        // Weapons that act at once end in the null at the bottom, so a caller can't tell them from
        // a failed spawn.
        AddFreeze(*row, position);
        break;
    case MGWeaponType::LifeDrain:
        // Whoever fires this weapon must set the firing ship before the call. It is taken and
        // cleared in one step, so it serves a single shot; without it nothing is drained.
        if (CMGPlayerShip* ship = std::exchange(g_pMiniGame->m_pFiringShip, nullptr))
            HealthDrain(*ship, *row);
        break;
    case MGWeaponType::Explosion:
    case MGWeaponType::Invisibility:
    case MGWeaponType::Unknown:
        break;
    }
    return nullptr;
}

CMGProjectile* CMGObjManager::AddDamageOverTime(const CMGWeaponParams& weapon, const Vector& position,
                                                MGSide side, CMGElement element) {
    // A flag of 1 puts the attack at a fixed place of the time line, and the given position is
    // ignored.
    const Vector place = weapon.m_nFlag == 1 ? CMGTimeLine::GeneratePosition(MGPlace::IC, 0) : position;
    return SpawnInto(m_damageOverTime, weapon, place, side, element);
}

void CMGObjManager::AddFreeze(const CMGWeaponParams& weapon, const Vector& position) {
    // A freeze during slow motion is dropped, so it neither extends the effect nor plays its
    // sound.
    if (g_pMiniGame->IsInSlowMotion())
        return;
    g_pMiniGame->SetFreezeDuration(weapon.m_fParamA);
    g_pExoSound->Play3DOneShotCue(weapon.m_sFireSound, position);
}

// The weapon's first parameter is the row of what flies from each victim to the ship.
void CMGObjManager::HealthDrain(CMGPlayerShip& ship, const CMGWeaponParams& weapon) {
    double drained = 0;
    for (CMGEnemy* enemy : m_enemies) {
        // Enemies without primary hooks are passed over: they take no damage and add nothing to
        // the sum.
        if (!enemy->IsAlive() || !enemy->IsOnScreen() || enemy->GetHooks(CMGWeaponId::Primary).empty())
            continue;
        // The shot leaves before the damage is dealt, because the damage may destroy the enemy
        // that fires it.
        enemy->FireWeaponAt(FloatToInt(weapon.m_fParamA), ship);
        enemy->TakeDamage(weapon.m_nDamage);
        drained += weapon.m_nDamage;
    }
    // Negative damage heals. Three victims at 20 damage each give the ship -60. The weapon's full
    // damage counts for each victim, even if it had less health left. With no victims the ship
    // takes 0, and the sound still plays.
    ship.TakeDamage(FloatToInt(-drained));
    g_pExoSound->Play3DOneShotCue(weapon.m_sFireSound, ship.GetPosition());
}
