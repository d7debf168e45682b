/*
 * Reads the modifier table once into one list of rows per group, after which the getters answer
 * from memory by way of Find, the one place where a row number is checked.
 */
#include "game/combat/ai/CProbabilityModifiers.h"

#include "core/formats/C2DA.h"
#include "game/world/TableRow.h"

namespace {

constexpr int LabelsPerGroup = 1000;
constexpr int PriorityColumn = 1;
constexpr int FirstModifierColumn = 2;

} // namespace

void CProbabilityModifiers::LoadProbabilityModifiers() {
    // Emptied first, so that loading again replaces the rows and a missing table leaves none.
    m_lModifierGroups = {};
    C2DA table{CResRef("CombatAIProb")};
    if (!table.Load2DArray())
        return;

    for (int group = 0; group < ModifierGroupCount; ++group)
        for (int number = 0; number < LabelsPerGroup; ++number) {
            // Row 3 of the last group has the label 6003. Numbers stop at 999, so a group can't
            // run on into the labels of the next.
            const TableRow cells(&table,
                                 table.GetRowIndex(CExoString((group + 1) * LabelsPerGroup + number)));
            if (!cells.Has(PriorityColumn))
                break;
            Row& row = m_lModifierGroups[group].emplace_back(Row{cells.Int(PriorityColumn)});
            // The columns 2 to 7 must stand in the order of CombatAIState.
            for (size_t state = 0; state < CombatAiStateCount; ++state)
                row.modifiers[state] = cells.Int(FirstModifierColumn + state);
        }
}

int CProbabilityModifiers::GetRowCount(ModifierGroup group) const {
    const auto index = static_cast<size_t>(group);
    return index < m_lModifierGroups.size() ? static_cast<int>(m_lModifierGroups[index].size()) : 0;
}

// The pointer is good only until the table is loaded again.
const CProbabilityModifiers::Row* CProbabilityModifiers::Find(ModifierGroup group, int row) const {
    return row >= 0 && row < GetRowCount(group) ? &m_lModifierGroups[static_cast<size_t>(group)][row]
                                                : nullptr;
}

// Since 0 is a priority with a meaning of its own, only GetRowCount tells whether the row exists.
int CProbabilityModifiers::GetModifierPriority(ModifierGroup group, int row) const {
    const Row* found = Find(group, row);
    return found ? found->priority : 0;
}

int CProbabilityModifiers::GetModifierProbability(ModifierGroup group, CombatAIState state, int row) const {
    const Row* found = Find(group, row);
    return found ? found->modifiers[state] : 0;
}
