#pragma once

// The byte code of compiled scripts: an opcode, a qualifier that names the types of its operands, and
// big-endian parameters. Offsets and sizes in the stack are given in bytes, 4 a cell.

#include <cstdint>
#include <span>
#include <string_view>

enum class ScriptOpcode : uint8_t {
    CopyDownSp = 1,
    Reserve,
    CopyTopSp,
    Const,
    Command,
    LogicalAnd,
    LogicalOr,
    BitOr,
    BitXor,
    BitAnd,
    Equal,
    NotEqual,
    GreaterEqual,
    Greater,
    Less,
    LessEqual,
    ShiftLeft,
    ShiftRight,
    ShiftRightArith,
    Add,
    Sub,
    Mul,
    Div,
    Mod,
    Neg,
    Complement,
    MoveSp,
    SaveStateAll,
    Jump,
    Call,
    JumpIfZero,
    Return,
    DiscardKeep,
    Not,
    DecSpInt,
    IncSpInt,
    JumpIfNotZero,
    CopyDownBp,
    CopyTopBp,
    DecBpInt,
    IncBpInt,
    SaveBp,
    RestoreBp,
    SaveState,
    Nop,
};

// The types of two operands, the deeper one first.
namespace ScriptPair {
enum : uint8_t {
    Integers = 0x20,
    Floats = 0x21,
    Objects = 0x22,
    Strings = 0x23,
    Cells = 0x24, // as many as the instruction says
    IntegerFloat = 0x25,
    FloatInteger = 0x26,
    Structures = 0x30, // of kind 0; kind 9 is 0x39
    LastStructures = 0x39,
    Vectors = 0x3A,
    VectorFloat = 0x3B,
    FloatVector = 0x3C,
};
}

// Both as one number, for tables and switches.
constexpr int ScriptKey(ScriptOpcode opcode, int types) {
    return static_cast<int>(opcode) << 8 | types;
}

struct ScriptInstruction {
    ScriptOpcode opcode;
    uint8_t qualifier;
    int32_t place;
    int32_t length = 2;
    // In their order; those that the instruction doesn't have are 0.
    int32_t parameters[3] = {};
    std::string_view text; // of a string constant

    // In cells.
    int Cells(int parameter) const { return parameters[parameter] >> 2; }
    int64_t PoppedCells() const { return -int64_t{parameters[0]} >> 2; }
    int End() const { return place + length; }
    // The jump's target. A jump out of range gives -2, which fails when it is run; -1 would end the script
    // normally.
    int Target() const {
        const int64_t target = int64_t{place} + parameters[0];
        return target == static_cast<int32_t>(target) ? static_cast<int32_t>(target) : -2;
    }
};

// Decodes one instruction. Returns 0, or the error that running the code at this offset gives.
int ReadInstruction(std::span<const char> code, int place, ScriptInstruction& instruction);
