#pragma once

// All objects of a run but the players' ships, in pools of fixed size, and the tables that describe them.
//
// An object keeps its address for the whole run and is used again once it is inactive. A spawn gives null or
// false when its pool is full, its row isn't in the table or its model is missing; nothing else happens then.

#include "game/minigame/objects/Bosses.h"
#include "game/minigame/objects/CMGExplosion.h"
#include "game/minigame/objects/Enemies.h"
#include "game/minigame/objects/Projectiles.h"

class C2DA;
class CMGPlayerShip;

// The wider sweep also takes plain shots in flight, and the hostile craft outside the screen.
enum class MGSweep { Screen, Everything };

template <class Object, size_t Size>
struct MGPool : std::array<Object, Size> {
    size_t cursor = 0; // where the search for a free slot starts
};

class CMGObjManager {
public:
    CMGObjManager();

    // --- The tables (CMGObjManager_Params.cpp).

    // Whether both tables are there and whole. Also scales the reticles and the first ship.
    bool LoadParams();
    // Null for a row that isn't there.
    const CMGEnemyParams* EnemyRow(int row) const;
    const CMGWeaponParams* WeaponRow(int row) const;

    // --- Spawning.

    bool AddKamikaze(int row, const Vector& position, float speed, float turn, float chaseTime, float closeDist,
                     MGPowerUpType powerUp);
    bool AddWayPointEnemy(int row, std::span<const MGPlace> places, MGCurve curve, float speed,
                          MGPowerUpType powerUp);
    bool AddTurret(int row, const Vector& position, float yaw);
    bool AddEndBoss(int row, const Vector& start, const Vector& end, float speed, MGPowerUpType powerUp);
    bool AddSpiritBoss(int row, const Vector& start, const Vector& end, float speed, MGPowerUpType powerUp);
    bool AddPowerUp(const Vector& position, MGPowerUpType type);
    // Also null for the weapons that act without a projectile.
    CMGProjectile* AddWeapon(int weapon, const Vector& position, MGSide side, CMGElement element);
    CMGProjectile* AddMine(int weapon, const Vector& position, MGSide side, CMGElement element);
    bool AddShockWave(const Vector& position, MGSide side, CMGElement element);
    bool AddExplosion(const CExoString& model, const Vector& position, CMGObject* attachTo);

    // --- The frame.

    void Update(float dt);
    // Those that the last update found, friendly craft among them.
    int GetLiveEnemies() const { return m_nLiveEnemies; }
    // All slots, whatever their state.
    std::span<CMGObject* const> Objects() const { return m_objects; }
    // The nearest hostile craft on the screen, or null.
    CMGEnemy* FindFoe(const Vector& from) const;

    // --- Damage (CMGObjManager_Collisions.cpp).

    // Friendly craft are spared.
    void DamageAll(int damage, MGSweep sweep);

private:
    bool LoadEnemyParams(const C2DA* models);
    bool LoadWeaponParams(const C2DA* models);

    CMGProjectile* AddDamageOverTime(const CMGWeaponParams& weapon, const Vector& position, MGSide side,
                                     CMGElement element);
    void AddFreeze(const CMGWeaponParams& weapon, const Vector& position);
    void HealthDrain(CMGPlayerShip& ship, const CMGWeaponParams& weapon);

    void ResolveCollisions();
    void CollideProjectile(CMGProjectile& projectile, bool hitsFriends);
    void CollideEnemies(CMGObject& object, bool friendly);
    void CollidePlayers(CMGObject& object);
    void CollidePlayersShockWave(CMGShockWave& wave);
    void CollectPowerUp(CMGPowerUp& powerUp);

    MGPool<CMGKamikaze, 30> m_kamikazes;
    MGPool<CMGAirRocket, 70> m_airRockets;
    MGPool<CMGGroundRocket, 70> m_groundRockets;
    MGPool<CMGWaypointEnemy, 30> m_waypointEnemies;
    MGPool<CMGEndBoss, 3> m_endBosses;
    MGPool<CMGSpiritBoss, 1> m_spiritBoss;
    std::array<CMGSpiritBossBall, CMGSpiritBoss::BallCount> m_spiritBossBalls;
    MGPool<CMGTurret, 30> m_turrets;
    MGPool<CMGBomb, 10> m_bombs;
    MGPool<CMGFlak, 50> m_flak;
    MGPool<CMGBarrel, 20> m_barrels;
    MGPool<CMGMine, 30> m_mines;
    MGPool<CMGShockWave, 20> m_shockWaves;
    MGPool<CMGPowerUp, 10> m_powerUps;
    MGPool<CMGHomingProjectile, 50> m_homing;
    MGPool<CMGTrackingProjectile, 30> m_tracking;
    MGPool<CMGExplosion, 20> m_explosions;
    MGPool<CMGDamageOverTimeAttack, 5> m_damageOverTime;

    std::vector<CMGObject*> m_objects;        // in the order of their updates
    std::vector<CMGEnemy*> m_enemies;         // in the order in which they are hit
    std::vector<CMGProjectile*> m_shootables; // the projectiles that can be shot down

    std::vector<CMGWeaponParams> m_weaponParams;
    std::vector<CMGEnemyParams> m_enemyParams;
    int m_nLiveEnemies = 0;
};
