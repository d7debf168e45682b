#pragma once

// Collision detection: turns the animation of an attack into hits, and a hit into effects.
//
// When a move starts, it is registered against everything in its reach. The animation's events arm the
// registrations while the blow can hurt. Each frame, the attacker's collision tree is tested against that of
// every armed target, and the first contact is the hit.
//
// A `move` is a row of the style's animation table (CStyleAnimStorage::GetMoveByIndex).

#include "core/math/Vector.h"
#include "game/world/CObjectId.h"

#include <array>
#include <span>

class CArtPlaceable;
class CCreature;

// One move against one target.
struct CCombatCDElement {
    bool IsFree() const { return !m_oidAttacker.IsValid() && !m_oidTarget.IsValid(); }

    CObjectId m_oidAttacker;
    CObjectId m_oidTarget;
    int m_nMove = 0;
    int m_nMoveAux = -1; // the row of the move table
    int m_nStyle = 0;
    uint8_t m_nStyleLevel = 1;
    bool m_bArmed = false;
    bool m_bDealsDamage = false;
};

// A move that has reached its target.
struct CombatHit {
    CObjectId attacker;
    CObjectId target;
    int move = 0;
    int style = 0;
    Vector point{};
    bool dealsDamage = true;
    bool ranged = false; // by a spell or a projectile, so that the target can't retaliate

    // These choose the target's reaction to a blow.
    bool fromFront = false;
    int collider = 0; // of the target's collision tree
    int value = 0;    // from the move's row
};

class CCombatCD {
public:
    void CollisionCheckAllInRange(CObjectId attacker, int move, int moveAux, int style, uint8_t styleLevel);
    // Opens or closes the time in which the attacker's registered move can hurt.
    void SetArmed(CObjectId attacker, bool armed);
    void StopCollisionCheck(CObjectId attacker);
    void Update();

    // Everything that a hit does to the two creatures. It runs scripts and may kill either.
    static void ApplyAllDamageEffectsWork(const CombatHit& hit);

private:
    using Queue = std::span<CCombatCDElement>;
    static constexpr size_t PlayerQueueSize = 15;
    static constexpr size_t CreatureQueueSize = 40;

    Queue QueueOf(CObjectId attacker);
    void AddTargetsToList(const CCombatCDElement& attack, std::span<const CObjectId> targets);
    void AddPlayerCreatureToList(const CCombatCDElement& attack);
    void ResolvePendingPlayerCollisions();
    void ResolvePendingCreatureCollisions();
    static void Resolve(CCombatCDElement& element, CCreature& attacker, float creatureReach,
                        float placeableReach);
    static void DoImpact(const CCombatCDElement& element, CCreature& attacker, CCreature& target,
                         int collider);
    static void HitPlaceable(const CCombatCDElement& element, CCreature& attacker, CArtPlaceable& placeable,
                             const Vector& point);
    static void ApplyAllDamageEffects(const CCombatCDElement& element, const Vector& point, bool fromFront,
                                      int collider);

    std::array<CCombatCDElement, PlayerQueueSize> m_aPlayerQueue;
    std::array<CCombatCDElement, CreatureQueueSize> m_aCreatureQueue;
};
