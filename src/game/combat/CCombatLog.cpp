/*
 * Joins a tag from the rules table with up to four texts and hands the line to the debug print.
 */
#include "game/combat/CCombatLog.h"

#include "core/resources/MemoryUsed.h"
#include "game/Game.h"
#include "game/world/CArea.h"
#include "game/world/TableRow.h"

void CCombatLog::LogMessage(CombatLogRow row, const CExoString& a, const CExoString& b, const CExoString& c,
                            const CExoString& d) {
    CExoString line = TableRow(RulesTable::CombatLog, static_cast<int>(row)).Text("Tag");
    if (!line.IsEmpty())
        line = line + ", ";
    line = line + a;
    // The first text is added even when empty, the others only when filled: tag "T" with "x", ""
    // and "y" gives "T, x, y".
    for (const CExoString* text : {&b, &c, &d})
        if (!text->IsEmpty())
            line = line + ", " + *text;
    CExoString().DummyFormat("%s", line.CStr());
}

void CCombatLog::LogMemory() {
    const CExoString area = ActiveArea() ? ActiveArea()->m_cTemplateResRef.GetResRefStr() : CExoString();
    CExoString text;
    text.Format(" Area: %s Memory: %5.2f", area.CStr(), memoryused / 1024.0);
    LogMessage(CombatLogRow::Memory, text);
}
