/*
 * Frees what a script record holds and rewinds it to FirstInstruction.
 */
#include "core/script/CVirtualMachineScript.h"

void CVirtualMachineScript::Clear() {
    m_stack.reset();
    m_stackSize = 0;
    m_instructionPointer = FirstInstruction;
    m_secondaryPointer = 0;
    m_code.reset();
    m_codeTravels = 0;
}
