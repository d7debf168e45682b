/*
 * Files commands under their numbers and runs them through the slot's typed `invoke`.
 */
#include "game/commands/CommandTable.h"

#include "core/base/CExoDebug.h"

void CommandTable::Execute(CommandCall& call) const {
    const Slot& slot = m_slots[call.Number()];
    slot.invoke(slot, call);
}

void CommandTable::Fill(Numbers numbers, const Slot& slot) {
    for (const int number : numbers) {
        // If the assertion returns, the later command replaces the earlier one. A number outside
        // the table makes at() throw.
        if (Has(number))
            CExoDebug::Assert(__LINE__, __FILE__,
                              ("Two commands have the number " + CExoString(number)).CStr());
        m_slots.at(number) = slot;
    }
}
