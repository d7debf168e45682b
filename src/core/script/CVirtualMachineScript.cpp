#include "core/script/CVirtualMachineScript.h"

#include <algorithm>

void CVirtualMachineScript::SetCode(std::span<const char> code) {
    m_code = std::make_unique<char[]>(code.size());
    std::copy(code.begin(), code.end(), m_code.get());
    m_codeSize = static_cast<int32_t>(code.size());
}

void CVirtualMachineScript::Clear() {
    m_stack.reset();
    m_stackSize = 0;
    m_instructionPointer = FirstInstruction;
    m_secondaryPointer = 0;
    m_code.reset();
    m_codeSize = 0;
    m_codeTravels = 0;
}
