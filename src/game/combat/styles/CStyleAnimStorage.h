#pragma once

// A style's animations: what each is called, how far it reaches and what it does to whom it hits.
//
// The rows never change once they are loaded. A style may extend the base table, which holds the reactions
// that all styles share. Its animations are then numbered through the base table first and its own rows
// after.

#include "core/base/CExoString.h"
#include "platform/ByteReader.h"

#include <vector>

// What an animation is good for. Tables may hold the other numbers up to 17 too.
enum class MoveType : int32_t {
    Death = 0,
    LightReaction = 1,
    HeavyReaction = 2,
    OtherReaction = 3,
    Block = 4,
    BlockReaction = 6,
    Attack = 11,
    HeavyAttack = 12,
    AreaAttack = 13,
    Knockback = 14,
    GetUp = 15,
    Evasion = 16,
    FallbackAttack = 17, // for a fighter who has no chi left
};

// The members stand in the order of the binary image. AnimColumn has their positions in a table.
struct CAnimMoveStorage {
    bool IsAttack() const;

    CExoString m_sAnimName;
    float m_fSpeed = 1;
    float m_fMinRange = 0;
    float m_fMaxRange = 0;
    // What an attack deals, and what a block absorbs.
    int32_t m_nHealth = 0;
    int32_t m_nChi = 0;
    int32_t m_nFocus = 0;
    int32_t m_nDrunk = 0;
    int32_t m_nEffectAmount = 0;
    CExoString m_sColumn10;
    int32_t m_nHitSound = 0;
    int32_t m_nCollision = 0; // the mask of the attacker's colliders that can hit
    MoveType m_nMoveType = MoveType::Death;
    int32_t m_nContinuingAnim = -1;
    int32_t m_nQueueValue1 = 0;
    int32_t m_nQueueValue2 = 0;
    int32_t m_nSpell = 0;
    CExoString m_sResource; // the script that runs on whoever is hit
    int32_t m_nEffectRow = -1;
    float m_fEffectDuration = 0;
    int32_t m_nEffectParameter = 0;
    int32_t m_nImpactVisualEffect = -1; // -1 takes the descriptor's
    int32_t m_nImpactCrust = -1;
    int32_t m_nCrustEffect = -1; // shown while the row plays; -1 takes the descriptor's
    bool m_bUnblockable = false;
    bool m_bWeaponStreak = false;
    float m_fColumn27 = -1;
    int32_t m_nColumn28 = 0;
    int32_t m_nColumn29 = 0;
    bool m_bIgnoresDamageAnim = false;
    bool m_bKeepStyleSpeed = false;
    int32_t m_nColumn32 = 0;
    int32_t m_nColumn33 = 0;
    int32_t m_nHarmonicFinisher = 0; // of these two only the low 16 bits count
    int32_t m_nHarmonicStarter = 0;
    float m_fHarmonicDelay = 0;
    int32_t m_nColumn37 = 0;
    bool m_bTimeScaled = false;
    int32_t m_nCameraBehaviour = 0;
    int32_t m_nDamageValue = 0; // handed on to the effects of the damage
    int32_t m_nKnockbackRow = 0;

    bool operator==(const CAnimMoveStorage&) const = default;
};

// Stands for every row that isn't there. Its name is empty.
extern const CAnimMoveStorage g_GetMoveByIndexDefaultMove;

class CStyleAnimStorage {
public:
    // Loads the table of this row of the style groups. `base` is the table to extend, or null.
    CStyleAnimStorage(int row, const CStyleAnimStorage* base);

    // False for an image that is cut short, which leaves the table as it was.
    bool LoadAnimArrayImage(ByteReader image);

    const CAnimMoveStorage& GetMoveByIndex(int index) const;
    // The number of the table's own rows, and the index of the first of them.
    int GetCount() const { return static_cast<int>(m_pMoves.size()); }
    int GetFirstOwnIndex() const { return m_pBase ? m_pBase->GetCount() : 0; }
    // -1 for a row that is not there.
    int GetIndexOfOwnRow(int row) const {
        return row >= 0 && row < GetCount() ? GetFirstOwnIndex() + row : -1;
    }

private:
    std::vector<CAnimMoveStorage> m_pMoves;
    const CStyleAnimStorage* m_pBase;
};
