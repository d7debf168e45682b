/*
 * Loads one table for each row of the list "2DAs" and hands them out by row number. Load2DArrays
 * drops the old tables first, so pointers from earlier Get2DA calls must not be used after it.
 */
#include "core/formats/CTwoDimArrays.h"

#include "core/base/CExoDebug.h"
#include "core/base/Hooks.h"
#include "core/formats/C2DA.h"

#include <algorithm>

CTwoDimArrays::CTwoDimArrays()
    : m_bUseWorkbooks(!gUsingDVD) {}

CTwoDimArrays::~CTwoDimArrays() = default;

static std::unique_ptr<C2DA> LoadTable(const C2DA& master, int row, bool useWorkbooks) {
    auto table = std::make_unique<C2DA>();
    int useExcel = 0;
    master.GetINTEntry(row, "UseExcel", &useExcel);
    if (useWorkbooks && useExcel > 0) {
        CExoString workbook, worksheet;
        master.GetCExoStringEntry(row, "Workbook", &workbook);
        master.GetCExoStringEntry(row, "Worksheet", &worksheet);
        if (table->Load2DArray(workbook, worksheet))
            return table;
    }
    // This is also the way out when a workbook was wanted but couldn't be loaded.
    CExoString file;
    master.GetCExoStringEntry(row, "File", &file);
    table->SetResRef(file);
    return table->Load2DArray() ? std::move(table) : nullptr;
}

int CTwoDimArrays::Load2DArrays() {
    Unload2DArrays();
    C2DA master("2DAs");
    if (!master.Load2DArray())
        return 0;
    // A failed row is stored as null rather than left out: if row 5 fails, row 6 still has the
    // number 6.
    for (int row = 0; row < master.GetNumRows(); ++row)
        m_tables.push_back(LoadTable(master, row, m_bUseWorkbooks));
    // A list without rows counts as a success.
    return std::ranges::none_of(m_tables, [](const auto& table) { return !table; });
}

int CTwoDimArrays::Unload2DArrays() {
    m_tables.clear();
    return 1;
}

C2DA* CTwoDimArrays::Get2DA(int index) const {
    return index >= 0 && index < static_cast<int>(m_tables.size()) ? m_tables[index].get() : nullptr;
}

C2DA* CTwoDimArrays::Require(int index) const {
    C2DA* table = Get2DA(index);
    if (!table)
        CExoDebug::Assert(__LINE__, __FILE__, nullptr);
    return table;
}
