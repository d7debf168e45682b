#include "game/commands/CommandTable.h"

#include "core/base/CExoDebug.h"
#include "game/Unbuilt.h"

void CommandTable::AddUnbuilt(Numbers numbers, const char* name) {
    const auto refuse = [](const Slot& slot, CommandCall& call) {
        Unbuilt(slot.unbuiltName);
        call.Fail(CommandError::NoSuchCommand);
    };
    Fill(numbers, {refuse, nullptr, name});
}

void CommandTable::Execute(CommandCall& call) const {
    const Slot& slot = m_slots[call.Number()];
    slot.invoke(slot, call);
}

void CommandTable::Fill(Numbers numbers, const Slot& slot) {
    for (const int number : numbers) {
        if (Has(number))
            CExoDebug::Assert(__LINE__, __FILE__, ("Two commands have the number " + CExoString(number)).CStr());
        m_slots.at(number) = slot;
    }
}
