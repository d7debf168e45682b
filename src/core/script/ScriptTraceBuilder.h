#pragma once

// Translates the byte code from one place on to a trace, by running it with the names of values instead of
// the values: a copy or a constant stays a name until a step needs it.

#include "core/script/ScriptInstruction.h"
#include "core/script/ScriptRun.h"
#include "core/script/ScriptTrace.h"

#include <array>
#include <bitset>
#include <map>
#include <memory>
#include <span>
#include <vector>

class ScriptTraceBuilder {
public:
    // The stack must be as it is when the script reaches the place. `visits` tells for each place how often
    // the script went there: a trace follows the busier road.
    ScriptTraceBuilder(std::span<const char> code, std::span<const int16_t> visits, const ScriptRun& run);

    // Null when a trace can't do anything there.
    std::unique_ptr<ScriptTrace> Build(int start);

private:
    static constexpr int Below = 120, Above = 120; // registers
    static constexpr int MaximumInstructions = 120;
    static constexpr size_t MaximumCalls = 4;

    using Registers = std::bitset<Below + Above>;
    using Steps = std::vector<TraceStep>;

    // What a register stands for.
    struct Value {
        enum Kind : uint8_t { Own, Copy, Constant } kind;
        uint8_t type;
        int32_t data; // the register that holds it, or the constant
    };
    struct Register {
        Value value;
        uint8_t typeInStack; // 0 while there is none
    };
    struct SideExit {
        size_t branch; // the step that leads there
        Steps steps;
        Registers read = {};
    };

    // --- Registers, by their position from the top at the start.
    Register& At(int position) { return m_registers[position + Below]; }
    const Register& At(int position) const { return m_registers[position + Below]; }
    // Whether a trace can handle the cell. It then relies on its type.
    bool Use(int position);
    bool Use(int position, int type) { return Use(position) && At(position).value.type == type; }
    static bool IsOffset(int offset) { return offset >= -Below - Above && offset < 0; }
    bool HasRoom(int cells) const { return m_top + cells <= Above; }
    void Push(const Value& value);
    void PushResult(uint8_t type) { Push({Value::Own, type, m_top}); }
    Value Pop();
    bool FreeCopiesOf(int position);
    void Copy(int from, int to);
    void Store(const Value& value, int position);
    Value InRegister(const Value& value, int position);
    Value AsFloat(const Value& value, int position);

    // --- Instructions. False, and nothing done, when the interpreter must run it.
    bool Follow(const ScriptInstruction& instruction, int& place);
    bool Call(int target, int returnAddress, int& place);
    bool Return(int& place);
    bool Jump(int target, int& place);
    int VisitsOf(int place) const;
    bool JumpIf(bool zero, int target, int next, int& place);
    void Branch(const Value& condition, bool zero, int target);
    bool Translate(const ScriptInstruction& instruction);
    bool Reserve(int type);
    bool Constant(const ScriptInstruction& instruction);
    bool MoveSp(const ScriptInstruction& instruction);
    bool UseAll(int position, int cells);
    bool CopyTop(int offset, int cells);
    bool CopyDown(int offset, int cells);
    bool AddToInteger(int offset, int change);
    int GetBaseType(int offset) const;
    bool UseBase(int offset, int type);
    bool CopyTopBase(int offset);
    bool CopyDownBase(int offset);
    bool AddToBaseInteger(int offset, int change);
    bool Calculate(ScriptOpcode opcode, int types);
    bool Numbers(TraceOperation integers, TraceOperation floats, int types);
    bool Integers(TraceOperation operation, int types);
    bool Compare(TraceOperation integers, TraceOperation floats, int types);
    bool Equality(TraceOperation operation, int types);
    bool Operate(TraceOperation operation, int first, int second, uint8_t result);
    bool Unary(TraceOperation operation, int32_t constant, int type);
    void FailIfZero(const Value& divisor);

    // --- Ends.
    void Emit(TraceOperation operation, int to, int a, int32_t b);
    void Leave(Steps& steps, int place);
    int16_t CountKnownTypes() const;
    void StoreValues(Steps& steps) const;
    bool StoreTypes(Steps& steps);
    static Registers RemoveUnused(Steps& steps, std::vector<SideExit>& exits);
    std::unique_ptr<ScriptTrace> Finish();

    std::span<const char> m_code;
    std::span<const int16_t> m_visits;
    const ScriptRun& m_run;
    int m_start = 0;
    bool m_ended = false;
    int m_top = 0;
    int m_lowestTop = 0;
    int m_instructions = 0;
    std::array<Register, Below + Above> m_registers{};
    Registers m_used; // of those that were in the stack before
    Steps m_steps;
    std::vector<SideExit> m_exits;
    std::vector<int> m_returns;
    std::map<int, uint8_t> m_baseTypes; // by their position from the base pointer
    std::unique_ptr<ScriptTrace> m_trace = std::make_unique<ScriptTrace>();
};
