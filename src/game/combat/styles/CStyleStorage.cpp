/*
 * Builds one style's table of moves and answers lookups by row. The constructor tries the style's
 * sheet of moves first, then a binary image, and last settles for one blank row. The lookups go
 * through GetMove, which checks the row, and the combos are found by following each move's
 * predecessor backwards.
 */
#include "game/combat/styles/CStyleStorage.h"

#include "core/base/CExoDebug.h"
#include "core/formats/C2DA.h"
#include "game/combat/styles/StyleColumns.h"
#include "game/combat/styles/StyleSheet.h"
#include "game/world/ResourceBytes.h"
#include "game/world/TableRow.h"

#include <algorithm>

namespace {

// A cell of -1 counts as left blank for the predecessor and the flags. Taken as it is, -1 would
// become 0xFFFFFFFF and set every descriptor flag.
CMoveStorage ReadMove(const TableRow& row) {
    const auto orElse = [&](MoveColumn column, int usual) {
        const int value = row.Int(column, usual);
        return value == -1 ? usual : value;
    };
    return {
        .m_nColumn1 = row.Int(MoveColumn::Column1),
        .m_nColumn2 = row.Int(MoveColumn::Column2),
        .m_nComboState = orElse(MoveColumn::Predecessor, NoCombo),
        .m_nDescriptorFlags = static_cast<uint32_t>(orElse(MoveColumn::DescriptorFlags, 0)),
        .m_nButtons = static_cast<uint32_t>(row.Int(MoveColumn::Buttons)),
        .m_nAnimIndex = row.Int(MoveColumn::Animation),
        .m_nHealthCost = row.Int(MoveColumn::HealthCost),
        .m_nChiCost = row.Int(MoveColumn::ChiCost),
        .m_nFocusCost = row.Int(MoveColumn::FocusCost),
        .m_nDrunkCost = row.Int(MoveColumn::DrunkCost),
        .m_nFallbackMove = row.Int(MoveColumn::FallbackMove, -1),
        .m_nChiChargeLevels = row.Int(MoveColumn::ChiChargeLevels),
    };
}

} // namespace

CStyleStorage::CStyleStorage(int row, const CStyleAnimStorage* base, const CExoString& name)
    : m_cAnimStorage(row, base)
    , m_sName(name) {
    if (const auto table = LoadStyleSheet(row, StyleSheet::Moves)) {
        for (int index = 0; index < table->GetNumRows(); ++index)
            m_pMoves.push_back(ReadMove({table.get(), index}));
        return;
    }

    CExoString text;
    text.Format("MAI_%d", row);
    if (LoadMoveArrayImage(ResourceBytes<RESTYPE_PVD>(text).Reader()))
        return;
    text.Format("Could not find 2da for CStyleStorage %d.", row);
    CExoDebug::Warning(__LINE__, __FILE__, text.CStr());
    // The one default row has animation 0, so GetMoveExists gives false for it.
    m_pMoves.resize(1);
}

bool CStyleStorage::LoadMoveArrayImage(ByteReader image) {
    const size_t count = std::max(image.Read<int32_t>(), 0);
    // Dividing the bytes left avoids an overflow and comes before the resize: with 100 bytes left,
    // 100 / 48 allows 2 rows, and a count of 3 is refused while the old table still stands.
    if (!image.Ok() || count > image.Left() / sizeof(CMoveStorage))
        return false;
    m_pMoves.resize(count);
    for (CMoveStorage& move : m_pMoves)
        move = image.Read<CMoveStorage>();
    return true;
}

const CMoveStorage* CStyleStorage::GetMove(int row) const {
    return row >= 0 && row < GetCount() ? &m_pMoves[row] : nullptr;
}

bool CStyleStorage::GetMoveExists(int row) const {
    const CMoveStorage* move = GetMove(row);
    return move && move->m_nAnimIndex != 0;
}

int CStyleStorage::GetAnimationOfMove(int row) const {
    const CMoveStorage* move = GetMove(row);
    return move ? m_cAnimStorage.GetIndexOfOwnRow(move->m_nAnimIndex) : -1;
}

std::vector<int> CStyleStorage::GetCombo(int row) const {
    // Rows from an image skip ReadMove and may hold a negative predecessor, which GetPredecessor
    // turns into NoCombo.
    return CollectCombo(row, GetCount(), [&](int step) { return m_pMoves[step].GetPredecessor(); });
}

std::vector<int> CollectCombo(int row, int rowCount, const std::function<int(int)>& predecessorOf) {
    constexpr size_t LongestCombo = 10;
    std::vector<int> combo;
    // The walk goes from the last move to the first, so each row is put in front: row 7 after row
    // 4, which opens the combo, gives {7} and then {4, 7}.
    while (row >= 0 && row < rowCount && combo.size() < LongestCombo && std::ranges::count(combo, row) == 0) {
        combo.insert(combo.begin(), row);
        // Without this stop, a table with more than 200 rows would take NoCombo for a real row.
        if ((row = predecessorOf(row)) == NoCombo)
            break;
    }
    return combo;
}
