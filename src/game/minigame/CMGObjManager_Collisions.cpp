// Who hits whom. Any hit may destroy further objects, so each test first asks whether both are still alive.

#include "game/minigame/CMGObjManager.h"

#include "game/minigame/CMiniGame.h"

#include <algorithm>

namespace {

// Settles one round of hits between projectiles, craft and player ships, and deals blanket damage
// on request. ResolveCollisions walks the pools in a fixed order and hands live objects to the
// Collide methods, which pair them with possible victims; ExchangeDamage then hurts both sides of
// a pair. A hit can kill something in the middle of a walk, so liveness is checked just before a
// pairing and not gathered beforehand. The ships and the state of the game come from g_pMiniGame,
// which must be set before ResolveCollisions runs.
template <class Pool, class Action>
void ForEachAlive(Pool& pool, Action action) {
    for (auto& object : pool)
        if (object.IsAlive())
            action(object);
}

// Whether the victim was destroyed.
bool DoDamage(const CMGObject& from, CMGObject& to) {
    if (!to.TakeDamage(from.m_nCollisionDamage))
        return false;
    // Losing a ship ends the game when the hit leaves fewer than 1 life, so this must come after
    // TakeDamage. IsPlayerShip has to be asked before the cast.
    if (to.IsPlayerShip() && static_cast<CMGPlayerShip&>(to).m_nLives < 1)
        g_pMiniGame->StopGracefully();
    return true;
}

void AwardScore(CMGObject& hitter, int points) {
    CMGObject* earner = hitter.IsProjectile() ? static_cast<CMGProjectile&>(hitter).m_pOwner : &hitter;
    if (earner && earner->IsPlayerShip())
        static_cast<CMGPlayerShip*>(earner)->AddScorePoints(points);
}

void ExchangeDamage(CMGObject& hitter, CMGObject& victim, int score = 0) {
    if (DoDamage(hitter, victim))
        AwardScore(hitter, score);
    // Runs even when the victim has just been destroyed, so a kill still costs the hitter the
    // victim's collision damage.
    DoDamage(victim, hitter);
}

bool Meet(CMGObject& one, CMGObject& other) {
    // An enemy projectile checked by CollideEnemies may itself be in m_shootables, and the address
    // test keeps it from hitting itself.
    return &one != &other && one.IsAlive() && other.IsAlive() && one.Touches(other);
}

bool CanBeHit(const CMGPlayerShip& ship) {
    return ship.m_eState == MGSTATE_ONSCREEN && !ship.IsInvulnerable() && !g_pMiniGame->IsDecided();
}

} // namespace

void CMGObjManager::ResolveCollisions() {
    const auto hitsAll = [this](CMGProjectile& projectile) { CollideProjectile(projectile, true); };
    const auto sparesFriends = [this](CMGProjectile& projectile) { CollideProjectile(projectile, false); };
    ForEachAlive(m_airRockets, hitsAll);
    ForEachAlive(m_homing, hitsAll);
    ForEachAlive(m_tracking, hitsAll);
    ForEachAlive(m_groundRockets, sparesFriends);
    ForEachAlive(m_bombs, sparesFriends);
    ForEachAlive(m_flak, hitsAll);
    ForEachAlive(m_mines, sparesFriends);
    ForEachAlive(m_barrels, sparesFriends);
    ForEachAlive(m_shockWaves, [this](CMGShockWave& wave) { CollidePlayersShockWave(wave); });
    // Hostile craft are tested against players and friendly craft against hostile ones, so a
    // friendly and a hostile craft that touch trade damage once a round and not twice.
    for (CMGEnemy* craft : m_enemies)
        if (craft->IsAlive() && !craft->IsFriendly())
            CollidePlayers(*craft);
    for (CMGEnemy* craft : m_enemies)
        if (craft->IsAlive() && craft->IsFriendly())
            CollideEnemies(*craft, false);
    ForEachAlive(m_powerUps, [this](CMGPowerUp& powerUp) { CollectPowerUp(powerUp); });
}

void CMGObjManager::CollideProjectile(CMGProjectile& projectile, bool hitsFriends) {
    if (projectile.m_eSide == MGSide::Player)
        return CollideEnemies(projectile, false);
    CollidePlayers(projectile);
    const auto isLiveFriend = [](const CMGEnemy* craft) { return craft->IsAlive() && craft->IsFriendly(); };
    // The second pass also covers m_shootables, so through it hostile projectiles can hit one
    // another, but just while a friendly craft lives.
    if (hitsFriends && std::ranges::any_of(m_enemies, isLiveFriend))
        CollideEnemies(projectile, true);
}

void CMGObjManager::CollideEnemies(CMGObject& object, bool friendly) {
    for (CMGEnemy* craft : m_enemies)
        if (craft->IsAlive() && craft->IsFriendly() == friendly && Meet(object, *craft))
            ExchangeDamage(object, *craft, craft->GetParams().m_nScore);
    for (CMGProjectile* projectile : m_shootables)
        if (projectile->m_eSide != MGSide::Player && Meet(object, *projectile))
            ExchangeDamage(object, *projectile, projectile->m_pParams->m_nScore);
}

void CMGObjManager::CollidePlayers(CMGObject& object) {
    // Shields go first: an object destroyed on one fails the IsAlive test below and doesn't reach
    // a ship.
    for (CMGTrackingProjectile& shield : m_tracking)
        if (shield.m_eSide == MGSide::Player && Meet(object, shield))
            ExchangeDamage(object, shield);
    const auto ships = g_pMiniGame->Ships();
    for (int i = 0; i < std::ssize(ships); ++i)
        if (CanBeHit(*ships[i]) && object.IsAlive() && g_pMiniGame->CollidePlayer(object, i))
            ExchangeDamage(object, *ships[i]);
}

void CMGObjManager::CollidePlayersShockWave(CMGShockWave& wave) {
    if (wave.m_eSide == MGSide::Player)
        return;
    for (const auto& ship : g_pMiniGame->Ships()) {
        if (!wave.m_bDone && CanBeHit(*ship) && ship->TouchesSphere(wave.GetPosition(), wave.GetReach())) {
            DoDamage(wave, *ship);
            // With two ships in reach, the first in the list takes the damage and the flag spares
            // the second. The wave itself takes none.
            wave.m_bDone = true;
        }
    }
}

void CMGObjManager::CollectPowerUp(CMGPowerUp& powerUp) {
    const auto ships = g_pMiniGame->Ships();
    for (int i = 0; i < std::ssize(ships) && powerUp.IsAlive(); ++i) {
        if (ships[i]->IsAlive() && g_pMiniGame->CollidePlayer(powerUp, i)) {
            ships[i]->PowerUp(powerUp.m_nType);
            powerUp.Kill();
        }
    }
}

void CMGObjManager::DamageAll(int damage, MGSweep sweep) {
    // Calls TakeDamage directly, so kills made here bypass AwardScore and the check for lost lives
    // in DoDamage.
    const auto hit = [damage](CMGObject& object) { object.TakeDamage(damage); };
    if (sweep == MGSweep::Everything) {
        ForEachAlive(m_airRockets, hit);
        ForEachAlive(m_groundRockets, hit);
        ForEachAlive(m_bombs, hit);
        ForEachAlive(m_flak, hit);
    }
    ForEachAlive(m_mines, hit);
    ForEachAlive(m_barrels, hit);
    for (CMGEnemy* craft : m_enemies)
        if (craft->IsAlive() && !craft->IsFriendly() && (sweep == MGSweep::Everything || craft->IsOnScreen()))
            hit(*craft);
    ForEachAlive(m_powerUps, hit);
}
