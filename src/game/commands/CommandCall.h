#pragma once

// One call of a command by a script: its number, its arguments and its result, and the script that makes it.
// Commands seldom need more of it than the running object, because CommandTable passes their arguments.

#include "core/base/CExoString.h"
#include "core/math/Vector.h"
#include "game/world/CObjectId.h"

#include <memory>
#include <optional>
#include <type_traits>

class CArtPlaceable;
class CCreature;
class CGameEffect;
class CGameObject;
class CGameObject_AI;
class CResRef;
class CScriptEvent;
class CScriptLocation;
class CTrigger;
class CVirtualMachineCommands;
struct CVirtualMachineScript;

// An argument of the script type `action`: the rest of a script, to be run later.
using Situation = std::unique_ptr<CVirtualMachineScript>;

// Each of these ends the calling script.
enum class CommandError {
    None = 0,
    CannotPush = -99,
    CannotPop = -100,
    NoSuchCommand = -103,
    UnknownVariable = -17389,
};

class CommandCall {
public:
    CommandCall(CVirtualMachineCommands& commands, int number, int argumentCount)
        : m_commands(commands)
        , m_number(number)
        , m_argumentsLeft(argumentCount) {}

    int Number() const { return m_number; }
    CVirtualMachineCommands& Commands() const { return m_commands; }
    CExoString ScriptName() const;
    // For a command whose forms differ in the types of their arguments.
    int ArgumentsLeft() const { return m_argumentsLeft; }

    // --- The running object. The id is invalid, and the others are null, when the script runs on nothing.
    bool HasSelf() const;
    CObjectId SelfId() const;
    // Also null when the object is gone, or isn't of that kind.
    CGameObject* Self() const;
    CCreature* SelfCreature() const;
    CGameObject_AI* SelfAI() const;
    // The same, but null too unless the object takes orders.
    CGameObject_AI* CommandableAI() const;

    // The command's result isn't given to the script then.
    void Fail(CommandError error) { m_error = error; }
    bool HasFailed() const { return m_error != CommandError::None; }
    CommandError Error() const { return m_error; }

    // --- Takes the next argument. When it is missing or of another type, the call has failed.
    void Take(int32_t& value);
    void Take(bool& value); // an int that isn't 0
    void Take(float& value);
    void Take(CExoString& value);
    void Take(CResRef& value);
    void Take(Vector& value);
    void Take(CObjectId& value);
    void Take(CScriptLocation& value);
    void Take(CScriptEvent& value);
    void Take(std::unique_ptr<CGameEffect>& value); // never null
    void Take(Situation& value);
    // An object that is missing, or isn't of that kind, is null. That is no failure.
    void Take(CGameObject*& value);
    void Take(CCreature*& value);
    void Take(CArtPlaceable*& value);
    void Take(CTrigger*& value);
    void Take(CGameObject_AI*& value);
    // Any int: the command must check it.
    template <class Enumeration>
    requires std::is_enum_v<Enumeration>
    void Take(Enumeration& value) {
        int32_t number = 0;
        Take(number);
        value = static_cast<Enumeration>(number);
    }
    // Empty when the script has passed no more arguments.
    template <class T>
    void Take(std::optional<T>& value) {
        if (m_argumentsLeft > 0)
            Take(value.emplace());
    }

    // --- Gives the script its result.
    void Give(int32_t value);
    void Give(bool value);
    void Give(float value);
    void Give(const CExoString& value);
    void Give(const Vector& value);
    void Give(CObjectId value);
    void Give(const CGameObject* value); // null is no object
    void Give(const CScriptLocation& value);
    void Give(const CScriptEvent& value);
    void Give(const std::unique_ptr<CGameEffect>& value); // null is an effect without an id

private:
    template <class Pop>
    void TakeWith(Pop pop);
    template <class T>
    std::unique_ptr<T> TakeStructure(int kind);
    void CheckPush(int pushed);

    CVirtualMachineCommands& m_commands;
    int m_number;
    int m_argumentsLeft;
    CommandError m_error = CommandError::None;
};
