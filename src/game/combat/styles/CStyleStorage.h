#pragma once

// A style's moves: which buttons lead to which animation, after which move and at what cost. The rows never
// change once they are loaded.

#include "game/combat/styles/CStyleAnimStorage.h"

#include <functional>

// As a move's predecessor it lets the move open a combo. As the combo state it tells that no combo runs.
inline constexpr int NoCombo = 200;

// This is also a record of the binary image.
struct CMoveStorage {
    int32_t m_nColumn1 = 0;
    int32_t m_nColumn2 = 0;
    int32_t m_nComboState = NoCombo; // the row that this move must follow
    uint32_t m_nDescriptorFlags = 0; // the advancements that the fighter must have
    uint32_t m_nButtons = 0;
    int32_t m_nAnimIndex = 0; // among the style's own animations
    int32_t m_nHealthCost = 0;
    int32_t m_nChiCost = 0;
    int32_t m_nFocusCost = 0;
    int32_t m_nDrunkCost = 0;
    int32_t m_nFallbackMove = -1; // is played instead when the costs can't be paid
    int32_t m_nChiChargeLevels = 0;

    int GetPredecessor() const { return m_nComboState < 0 ? NoCombo : m_nComboState; }
    bool operator==(const CMoveStorage&) const = default;
};
static_assert(sizeof(CMoveStorage) == 48);

// The rows of the combo that ends in this row of a table of moves, the first move first. Where the
// predecessors lead in a circle, each row counts once, and a combo is cut to its last ten moves.
std::vector<int> CollectCombo(int row, int rowCount, const std::function<int(int)>& predecessorOf);

class CStyleStorage {
public:
    // Every style begins with these two moves.
    static constexpr int BlockRow = 0;
    static constexpr int ChargeRow = 1;

    // Loads both tables of this row of the style groups. `base` is the animation table to extend, or null.
    CStyleStorage(int row, const CStyleAnimStorage* base, const CExoString& name);

    // False for an image that is cut short, which leaves the table as it was.
    bool LoadMoveArrayImage(ByteReader image);

    int GetCount() const { return static_cast<int>(m_pMoves.size()); }
    // Null outside the table.
    const CMoveStorage* GetMove(int row) const;
    bool GetMoveExists(int row) const;
    // The move's animation as GetMoveByIndex counts it, or -1 outside the table.
    int GetAnimationOfMove(int row) const;
    // The moves that lead to this one, and the move itself.
    std::vector<int> GetCombo(int row) const;

    CStyleAnimStorage m_cAnimStorage;
    CExoString m_sName; // the sound set that calls out the style

private:
    std::vector<CMoveStorage> m_pMoves;
};
