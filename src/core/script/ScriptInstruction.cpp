/*
 * Decodes a single instruction: an opcode byte, a qualifier byte and parameters whose layout comes
 * from a table indexed by the opcode. The length is measured from what was read, and callers use
 * it to find the next instruction.
 */
#include "core/script/ScriptInstruction.h"

#include "core/script/ScriptRun.h"
#include "platform/ByteReader.h"

#include <algorithm>

namespace {

// The layouts of the parameters. Long stands for 4 bytes and Short for 2; Command, Constant and
// Equality have rules of their own in ReadParameters.
enum class Form : uint8_t { None, Plain, Long, LongShort, LongLong, Shorts, Command, Constant, Equality };

// Indexed by opcode, so the order must match ScriptOpcode. Opcodes begin at 1, and the first entry
// just fills index 0.
constexpr Form Forms[] = {
    Form::None,
    Form::LongShort, // CopyDownSp
    Form::Plain,     // Reserve
    Form::LongShort, // CopyTopSp
    Form::Constant,  // Const
    Form::Command,   // Command
    Form::Plain,     // LogicalAnd
    Form::Plain,     // LogicalOr
    Form::Plain,     // BitOr
    Form::Plain,     // BitXor
    Form::Plain,     // BitAnd
    Form::Equality,  // Equal
    Form::Equality,  // NotEqual
    Form::Plain,     // GreaterEqual
    Form::Plain,     // Greater
    Form::Plain,     // Less
    Form::Plain,     // LessEqual
    Form::Plain,     // ShiftLeft
    Form::Plain,     // ShiftRight
    Form::Plain,     // ShiftRightArith
    Form::Plain,     // Add
    Form::Plain,     // Sub
    Form::Plain,     // Mul
    Form::Plain,     // Div
    Form::Plain,     // Mod
    Form::Plain,     // Neg
    Form::Plain,     // Complement
    Form::Long,      // MoveSp
    Form::Plain,     // SaveStateAll
    Form::Long,      // Jump
    Form::Long,      // Call
    Form::Long,      // JumpIfZero
    Form::Plain,     // Return
    Form::Shorts,    // DiscardKeep
    Form::Plain,     // Not
    Form::Long,      // DecSpInt
    Form::Long,      // IncSpInt
    Form::Long,      // JumpIfNotZero
    Form::LongShort, // CopyDownBp
    Form::LongShort, // CopyTopBp
    Form::Long,      // DecBpInt
    Form::Long,      // IncBpInt
    Form::Plain,     // SaveBp
    Form::Plain,     // RestoreBp
    Form::LongLong,  // SaveState
    Form::Plain,     // Nop
};
// Catches a missing or surplus entry, but not two that are swapped.
static_assert(std::size(Forms) == static_cast<size_t>(ScriptOpcode::Nop) + 1);

int ReadConstant(ByteReader& in, ScriptInstruction& instruction) {
    switch (instruction.qualifier) {
    case ScriptType::Integer:
    case ScriptType::Float:
    case ScriptType::Object:
        // A float is kept as its raw bits here; the interpreter turns them back when it pushes the
        // constant.
        instruction.parameters[0] = in.ReadBigEndian<int32_t>();
        return ScriptError::None;
    case ScriptType::String: {
        const auto length = in.ReadBigEndian<int16_t>();
        // A negative length counts as 0.
        const std::string_view text = in.Text(std::max<int16_t>(length, 0));
        // The text ends at its first zero byte, but the reader has passed all of it: 6 bytes with
        // a zero in the fourth give 3 characters, and the instruction is still 2 + 2 + 6 = 10
        // bytes long.
        instruction.text = text.substr(0, text.find('\0'));
        return ScriptError::None;
    }
    default:
        return ScriptError::BadQualifier;
    }
}

int ReadParameters(ByteReader& in, ScriptInstruction& instruction) {
    int32_t* parameters = instruction.parameters;
    switch (Forms[static_cast<size_t>(instruction.opcode)]) {
    case Form::None:
    case Form::Plain:
        break;
    case Form::Long:
        parameters[0] = in.ReadBigEndian<int32_t>();
        break;
    case Form::LongShort:
        parameters[0] = in.ReadBigEndian<int32_t>();
        parameters[1] = in.ReadBigEndian<int16_t>();
        break;
    case Form::LongLong:
        parameters[0] = in.ReadBigEndian<int32_t>();
        parameters[1] = in.ReadBigEndian<int32_t>();
        break;
    case Form::Shorts:
        for (int i = 0; i < 3; ++i)
            parameters[i] = in.ReadBigEndian<int16_t>();
        break;
    case Form::Command:
        parameters[0] = in.ReadBigEndian<int16_t>();
        parameters[1] = in.Read<uint8_t>();
        break;
    case Form::Constant:
        return ReadConstant(in, instruction);
    case Form::Equality:
        // Just this qualifier is followed by a size, which makes the instruction 4 bytes long
        // instead of 2.
        if (instruction.qualifier == ScriptPair::Cells)
            parameters[0] = in.ReadBigEndian<int16_t>();
        break;
    }
    return ScriptError::None;
}

} // namespace

int ReadInstruction(std::span<const char> code, int place, ScriptInstruction& instruction) {
    // The size is checked first because code.size() - 2 would wrap around for shorter code. In 10
    // bytes, the last place where an instruction may begin is 8.
    if (place < 0 || code.size() < 2 || static_cast<size_t>(place) > code.size() - 2)
        return ScriptError::EndOfCode;
    ByteReader in(code.data(), code.size());
    in.Seek(place);
    const auto opcode = in.Read<uint8_t>();
    if (opcode == 0 || opcode >= std::size(Forms))
        return ScriptError::BadOpcode;
    // Assigning the whole structure resets the parameters and text of an instruction that the
    // caller reuses.
    instruction = {
        .opcode = static_cast<ScriptOpcode>(opcode), .qualifier = in.Read<uint8_t>(), .place = place};
    if (const int error = ReadParameters(in, instruction); error != ScriptError::None)
        return error;
    instruction.length = static_cast<int32_t>(in.Position()) - place;
    // Reads past the end are noticed here, once for all parameters. A bad qualifier has been
    // reported before that.
    return in.Ok() ? ScriptError::None : ScriptError::EndOfCode;
}
