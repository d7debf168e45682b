/*
 * Finds the table that a style group names for one kind of sheet. A workbook is tried first if
 * both the rules and the group ask for it, and the resources come next.
 */
#include "game/combat/styles/StyleSheet.h"

#include "core/formats/C2DA.h"
#include "game/combat/styles/StyleColumns.h"
#include "game/world/CRules.h"
#include "game/world/TableRow.h"

namespace {

struct SheetColumns {
    const char* worksheet; // null for a sheet that has the same name in every workbook
    const char* resource;
};

// In the order of StyleSheet.
constexpr SheetColumns Sheets[] = {
    {"MoveWorksheet", "Move2DA"},
    {"AnimSoundWorksheet", "AnimSound2DA"},
    {nullptr, "CutSceneMove2DA"},
    {"LevelUpWorksheet", "LevelUp2DA"},
};

} // namespace

// The sheet's number is the index into Sheets, so a new StyleSheet value needs an entry at the
// same place there.
std::unique_ptr<C2DA> LoadStyleSheet(int group, StyleSheet sheet) {
    const TableRow row(RulesTable::StyleGroups, group);
    const SheetColumns& columns = Sheets[static_cast<int>(sheet)];

    if (g_pRules->m_tables.UsesWorkbooks() && row.Int("UseExcel") != 0) {
        auto table = std::make_unique<C2DA>();
        const CExoString worksheet = columns.worksheet ? row.Text(columns.worksheet) : "CutSceneMoves";
        if (table->Load2DArray(row.Text("Workbook"), worksheet))
            return table;
    }

    // This is also reached when the workbook's sheet fails to load, so a group can name both
    // sources.
    const CResRef name = row.Text(columns.resource);
    if (!name.IsValid() || !g_pExoResMan->Exists(name, RESTYPE_2DA))
        return nullptr;
    auto table = std::make_unique<C2DA>(name);
    return table->Load2DArray() ? std::move(table) : nullptr;
}

int GroupOfStyle(int style) {
    return TableRow(RulesTable::Styles, style).Int(StyleColumn::Group);
}
