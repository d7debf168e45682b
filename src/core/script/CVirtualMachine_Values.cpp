/*
 * Forwards pushes and pops to the stack of the current run, m_run, and returns its answer as 1 or
 * 0. RunScriptSituation swaps m_run, so a resumed situation works on its own cells.
 */
#include "core/script/CVirtualMachine.h"

#include "core/math/Vector.h"

int CVirtualMachine::StackPushInteger(int value) {
    return m_run.stack.PushInteger(value);
}

int CVirtualMachine::StackPushFloat(float value) {
    return m_run.stack.PushFloat(value);
}

int CVirtualMachine::StackPushObject(uint32_t value) {
    return m_run.stack.PushObject(value);
}

int CVirtualMachine::StackPushString(const CExoString& value) {
    return m_run.stack.PushString(value);
}

// Takes three float cells, with z on top; the chain stops at the first one that finds no room.
int CVirtualMachine::StackPushVector(Vector value) {
    return StackPushFloat(value.x) && StackPushFloat(value.y) && StackPushFloat(value.z);
}

int CVirtualMachine::StackPushEngineStructure(int kind, void* value) {
    return m_run.stack.PushStructure(kind, value);
}

int CVirtualMachine::StackPopInteger(int* value) {
    return m_run.stack.PopInteger(*value);
}

int CVirtualMachine::StackPopFloat(float* value) {
    return m_run.stack.PopFloat(*value);
}

int CVirtualMachine::StackPopObject(uint32_t* value) {
    return m_run.stack.PopObject(*value);
}

int CVirtualMachine::StackPopString(CExoString* value) {
    return m_run.stack.PopString(*value);
}

// Pops in the reverse order of the push: after (1, 2, 3) the top cell holds 3, which is z.
int CVirtualMachine::StackPopVector(Vector* value) {
    return StackPopFloat(&value->z) && StackPopFloat(&value->y) && StackPopFloat(&value->x);
}

int CVirtualMachine::StackPopEngineStructure(int kind, void** value) {
    return m_run.stack.PopStructure(kind, *value);
}
