/*
 * Moves values between the script machine's stack and the parameters and results of commands. The
 * Take overloads end in TakeWith, which counts the argument and records a failed pop; those for
 * objects pop an id and then look it up. The Give overloads push a result and record a failure
 * through CheckPush. The error stays in the call, where CommandTable reads it to decide whether to
 * run the command and whether to give its result.
 */
#include "game/commands/CommandCall.h"

#include "core/script/CVirtualMachine.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/commands/CScriptEvent.h"
#include "game/commands/CScriptLocation.h"
#include "game/commands/CVirtualMachineCommands.h"
#include "game/effects/CGameEffect.h"
#include "game/world/CGameObject.h"

CExoString CommandCall::ScriptName() const {
    return Scripts().GetRunningScriptName();
}

bool CommandCall::HasSelf() const {
    return m_commands.m_bRunningObjectValid == 1;
}

CObjectId CommandCall::SelfId() const {
    // The machine's stored id counts only while its flag is 1. Otherwise the lookups below get the
    // default id, and find nothing.
    return HasSelf() ? CObjectId(m_commands.m_oidRunningObject) : CObjectId();
}

CGameObject* CommandCall::Self() const {
    return FindObject(SelfId());
}

CCreature* CommandCall::SelfCreature() const {
    return FindCreature(SelfId());
}

CGameObject_AI* CommandCall::SelfAI() const {
    return FindAI(SelfId());
}

CGameObject_AI* CommandCall::CommandableAI() const {
    CGameObject_AI* ai = SelfAI();
    return ai && ai->m_bCommandable ? ai : nullptr;
}

// After a failure the stack is left alone.
template <class Pop>
void CommandCall::TakeWith(Pop pop) {
    // The count drops even when the pop fails or is skipped, so an optional parameter further
    // right still sees how many arguments lie beyond those already handled.
    --m_argumentsLeft;
    if (!HasFailed() && !pop(Scripts()))
        Fail(CommandError::CannotPop);
}

// The caller owns the result. After a failed pop a new structure takes its place, so the overloads
// below can dereference it without a check. `kind` must name the same class as T, because the cast
// can't verify it.
template <class T>
std::unique_ptr<T> CommandCall::TakeStructure(int kind) {
    void* value = nullptr;
    TakeWith([&](CVirtualMachine& machine) { return machine.StackPopEngineStructure(kind, &value); });
    return std::unique_ptr<T>(static_cast<T*>(value ? value : m_commands.CreateGameDefinedStructure(kind)));
}

void CommandCall::Take(int32_t& value) {
    TakeWith([&](CVirtualMachine& machine) { return machine.StackPopInteger(&value); });
}

void CommandCall::Take(bool& value) {
    // A failed pop leaves the 0, and so gives false.
    int32_t number = 0;
    Take(number);
    value = number != 0;
}

void CommandCall::Take(float& value) {
    TakeWith([&](CVirtualMachine& machine) { return machine.StackPopFloat(&value); });
}

void CommandCall::Take(CExoString& value) {
    TakeWith([&](CVirtualMachine& machine) { return machine.StackPopString(&value); });
}

void CommandCall::Take(CResRef& value) {
    CExoString name;
    Take(name);
    value = name;
}

void CommandCall::Take(Vector& value) {
    TakeWith([&](CVirtualMachine& machine) { return machine.StackPopVector(&value); });
}

void CommandCall::Take(CObjectId& value) {
    // The machine pops a plain number. Starting from INVALID_OID makes a failed pop give no
    // object.
    uint32_t id = CObjectId::INVALID_OID;
    TakeWith([&](CVirtualMachine& machine) { return machine.StackPopObject(&id); });
    value = id;
}

void CommandCall::Take(CScriptLocation& value) {
    value = *TakeStructure<CScriptLocation>(ENGINE_STRUCTURE_LOCATION);
}

void CommandCall::Take(CScriptEvent& value) {
    // The event is moved out of the temporary structure, which is deleted at the end of the
    // statement.
    value = std::move(*TakeStructure<CScriptEvent>(ENGINE_STRUCTURE_EVENT));
}

void CommandCall::Take(std::unique_ptr<CGameEffect>& value) {
    value = TakeStructure<CGameEffect>(ENGINE_STRUCTURE_EFFECT);
}

void CommandCall::Take(Situation& value) {
    CVirtualMachineScript* situation = nullptr;
    TakeWith([&](CVirtualMachine& machine) { return machine.StackPopCommand_Internal(&situation); });
    // From here the argument owns the popped script, and deletes it unless the command moves it
    // elsewhere.
    value.reset(situation);
}

void CommandCall::Take(CGameObject*& value) {
    CObjectId id;
    Take(id);
    value = FindObject(id);
}

void CommandCall::Take(CCreature*& value) {
    // No initial value is needed: the overload for CGameObject assigns the pointer even after a
    // failed pop.
    CGameObject* object;
    Take(object);
    value = object ? object->AsCCreature() : nullptr;
}

void CommandCall::Take(CArtPlaceable*& value) {
    CGameObject* object;
    Take(object);
    value = object ? object->AsCArtPlaceable() : nullptr;
}

void CommandCall::Take(CTrigger*& value) {
    CGameObject* object;
    Take(object);
    value = object ? object->AsCTrigger() : nullptr;
}

void CommandCall::Take(CGameObject_AI*& value) {
    CObjectId id;
    Take(id);
    // The lookup itself narrows the kind here, so no cast follows as in the overloads above.
    value = FindAI(id);
}

// The machine's push functions return 0 on failure. The error recorded here becomes the return
// value of ExecuteCommand.
void CommandCall::CheckPush(int pushed) {
    if (!pushed)
        Fail(CommandError::CannotPush);
}

void CommandCall::Give(int32_t value) {
    CheckPush(Scripts().StackPushInteger(value));
}

void CommandCall::Give(bool value) {
    // The cast selects the int32_t overload; without it this function would call itself forever.
    Give(static_cast<int32_t>(value));
}

void CommandCall::Give(float value) {
    CheckPush(Scripts().StackPushFloat(value));
}

void CommandCall::Give(const CExoString& value) {
    CheckPush(Scripts().StackPushString(value));
}

void CommandCall::Give(const Vector& value) {
    CheckPush(Scripts().StackPushVector(value));
}

void CommandCall::Give(CObjectId value) {
    CheckPush(Scripts().StackPushObject(value));
}

void CommandCall::Give(const CGameObject* value) {
    Give(value ? value->GetId() : CObjectId());
}

// The machine only copies the structures that it is given.
void CommandCall::Give(const CScriptLocation& value) {
    CheckPush(Scripts().StackPushEngineStructure(ENGINE_STRUCTURE_LOCATION, const_cast<CScriptLocation*>(&value)));
}

void CommandCall::Give(const CScriptEvent& value) {
    CheckPush(Scripts().StackPushEngineStructure(ENGINE_STRUCTURE_EVENT, const_cast<CScriptEvent*>(&value)));
}

void CommandCall::Give(const std::unique_ptr<CGameEffect>& value) {
    // The unique_ptr keeps the effect, and deletes it after the machine has made its copy.
    CheckPush(Scripts().StackPushEngineStructure(ENGINE_STRUCTURE_EFFECT, value.get()));
}
