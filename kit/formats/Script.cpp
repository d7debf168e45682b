/*
 * Assembles script text into byte code in two passes. Take writes the bytes of each line, notes
 * the offset of each label and leaves zeros where a distance belongs. Connect fills these in once
 * all labels are known, so a jump may name a label further down. The table of instructions gives
 * each word its opcode and its form, and the form decides in Operands which bytes follow.
 */
#include "kit/formats/Script.h"

#include "kit/SourceText.h"

#include <algorithm>
#include <bit>
#include <map>
#include <optional>

namespace kit {

namespace {

// The layout of an instruction after its opcode: the qualifier byte, then the operands. A new form
// needs its own case in Operands.
enum class Form {
    Plain,    // RETURN
    Type,     // RESERVE int
    Constant, // CONST int 5
    Types,    // ADD int int
    Equality, // as Types, and structures with a size
    Jump,     // JUMP label
    Command,  // COMMAND 7 1
    Copy,     // COPY_TOP_SP -8 4
    Move,     // MOVE_SP -4
    Count,    // INC_SP_INT -4
    Discard,  // DISCARD_KEEP 12 0 4
    StateAll, // SAVE_STATE_ALL label
    State,    // SAVE_STATE label 4 4
};

struct Instruction {
    std::string_view name;
    uint8_t opcode;
    Form form;
};

constexpr Instruction Instructions[] = {
    {"COPY_DOWN_SP", 1, Form::Copy},
    {"RESERVE", 2, Form::Type},
    {"COPY_TOP_SP", 3, Form::Copy},
    {"CONST", 4, Form::Constant},
    {"COMMAND", 5, Form::Command},
    {"LOGICAL_AND", 6, Form::Types},
    {"LOGICAL_OR", 7, Form::Types},
    {"BIT_OR", 8, Form::Types},
    {"BIT_XOR", 9, Form::Types},
    {"BIT_AND", 10, Form::Types},
    {"EQUAL", 11, Form::Equality},
    {"NOT_EQUAL", 12, Form::Equality},
    {"GREATER_EQUAL", 13, Form::Types},
    {"GREATER", 14, Form::Types},
    {"LESS", 15, Form::Types},
    {"LESS_EQUAL", 16, Form::Types},
    {"SHIFT_LEFT", 17, Form::Types},
    {"SHIFT_RIGHT", 18, Form::Types},
    {"SHIFT_RIGHT_ARITH", 19, Form::Types},
    {"ADD", 20, Form::Types},
    {"SUB", 21, Form::Types},
    {"MUL", 22, Form::Types},
    {"DIV", 23, Form::Types},
    {"MOD", 24, Form::Types},
    {"NEG", 25, Form::Type},
    {"COMPLEMENT", 26, Form::Type},
    {"MOVE_SP", 27, Form::Move},
    {"SAVE_STATE_ALL", 28, Form::StateAll},
    {"JUMP", 29, Form::Jump},
    {"CALL", 30, Form::Jump},
    {"JUMP_IF_ZERO", 31, Form::Jump},
    {"RETURN", 32, Form::Plain},
    {"DISCARD_KEEP", 33, Form::Discard},
    {"NOT", 34, Form::Type},
    {"DEC_SP_INT", 35, Form::Count},
    {"INC_SP_INT", 36, Form::Count},
    {"JUMP_IF_NOT_ZERO", 37, Form::Jump},
    {"COPY_DOWN_BP", 38, Form::Copy},
    {"COPY_TOP_BP", 39, Form::Copy},
    {"DEC_BP_INT", 40, Form::Count},
    {"INC_BP_INT", 41, Form::Count},
    {"SAVE_BP", 42, Form::Plain},
    {"RESTORE_BP", 43, Form::Plain},
    {"SAVE_STATE", 44, Form::State},
    {"NOP", 45, Form::Plain},
};

constexpr std::string_view Engine = "engine";

constexpr std::pair<std::string_view, uint8_t> TypeNames[] = {
    {"int", 3}, {"float", 4}, {"string", 5}, {"object", 6}};

constexpr std::pair<std::string_view, uint8_t> TypePairs[] = {
    {"int int", 0x20},       {"float float", 0x21},  {"object object", 0x22}, {"string string", 0x23},
    {"struct struct", 0x24}, {"int float", 0x25},    {"float int", 0x26},     {"vector vector", 0x3A},
    {"vector float", 0x3B},  {"float vector", 0x3C},
};

// The digit is added to the first value: engine2 is type 18, and a pair of engine2 is 0x32.
constexpr uint8_t FirstEngineType = 16, FirstEnginePair = 0x30, StructPair = 0x24;

// The digit of "engine0" to "engine9".
std::optional<uint8_t> EngineKind(std::string_view word) {
    // The exact length comes first, so "engine10" is refused and back() never meets an empty word.
    if (word.size() != Engine.size() + 1 || !word.starts_with(Engine) || word.back() < '0' ||
        word.back() > '9')
        return std::nullopt;
    return static_cast<uint8_t>(word.back() - '0');
}

uint8_t TypeAt(const SourceLine& line, size_t index) {
    if (const auto kind = EngineKind(line.Word(index)))
        return FirstEngineType + *kind;
    const auto* type =
        std::ranges::find(TypeNames, line.Word(index), &std::pair<std::string_view, uint8_t>::first);
    if (type == std::end(TypeNames))
        line.Fail("\"" + line.Word(index) + "\" is no type");
    return type->second;
}

uint8_t TypePairAt(const SourceLine& line, size_t index) {
    const std::string names = line.Word(index) + " " + line.Word(index + 1);
    // Both words must name the same engine type. A pair such as "engine1 engine2" isn't in the
    // table either, so it fails below.
    if (const auto kind = EngineKind(line.Word(index)); kind && line.Word(index) == line.Word(index + 1))
        return FirstEnginePair + *kind;
    const auto* pair = std::ranges::find(TypePairs, names, &std::pair<std::string_view, uint8_t>::first);
    if (pair == std::end(TypePairs))
        line.Fail("no operator takes " + names);
    return pair->second;
}

class Assembler {
public:
    Bytes Run(std::string_view source) {
        const auto lines = ReadSource(source);
        for (const auto& line : lines)
            Take(line);
        // Filling in distances doesn't change the size of the code, so the offsets noted while
        // reading still hold.
        Bytes code = m_out.Take();
        for (const auto& jump : m_jumps)
            Connect(code, jump);
        return code;
    }

private:
    // A jump whose distance to its label is filled in at the end.
    struct OpenJump {
        // Kept so that Connect can look up the label, the line's second word, and name the line
        // when it fails.
        const SourceLine line;
        // The offset of the opcode, from which the distance is counted.
        size_t instruction;
        // The offset of the first byte to fill in.
        size_t place;
        size_t width; // 4 for a jump, 1 for the qualifier of a saved state
    };

    void Take(const SourceLine& line) {
        const std::string& word = line.Word(0);
        // A label writes no bytes. It stands for the offset at which the next instruction will
        // begin.
        if (word.ends_with(':')) {
            // The name is stored without its colon, as jumps spell it. try_emplace keeps an
            // earlier entry and reports it, which reveals a duplicate.
            if (!m_labels.try_emplace(word.substr(0, word.size() - 1), m_out.Size()).second)
                line.Fail("this label is there twice");
            return;
        }
        // Raw bytes bypass the table, and the offsets of later labels count them like any others.
        if (word == "BYTES") {
            for (size_t i = 1; i < line.words.size(); ++i)
                m_out.U8(line.Integer(i, 0, 0xFF));
            return;
        }
        const auto* instruction = std::ranges::find(Instructions, word, &Instruction::name);
        if (instruction == std::end(Instructions))
            line.Fail("\"" + word + "\" is no instruction");
        m_out.U8(instruction->opcode);
        Operands(line, instruction->form);
    }

    void Operands(const SourceLine& line, Form form) {
        // Take has already written the opcode, so it lies one byte back.
        const size_t instruction = m_out.Size() - 1;
        switch (form) {
        case Form::Plain:
            // Even an instruction without operands has a qualifier byte.
            m_out.U8(0);
            return;
        case Form::Type:
            m_out.U8(TypeAt(line, 1));
            return;
        case Form::Constant:
            return Constant(line);
        case Form::Types:
            m_out.U8(TypePairAt(line, 1));
            return;
        case Form::Equality: {
            const uint8_t pair = TypePairAt(line, 1);
            m_out.U8(pair);
            // Only structures are followed by a size: EQUAL struct struct 8 becomes 0B 24 00 08.
            if (pair == StructPair)
                Short(line, 3);
            return;
        }
        case Form::Jump:
            m_out.U8(0);
            // The place must be noted before the four zeros are written, since it is where they
            // begin.
            m_jumps.push_back({line, instruction, m_out.Size(), 4});
            m_out.U32(0);
            return;
        case Form::Command:
            m_out.U8(0);
            Short(line, 1);
            m_out.U8(line.Integer(2, 0, 0xFF));
            return;
        case Form::Copy:
            m_out.U8(1);
            Long(line, 1);
            return Short(line, 2);
        case Form::Move:
            m_out.U8(0);
            return Long(line, 1);
        case Form::Count:
            m_out.U8(3);
            return Long(line, 1);
        case Form::Discard:
            m_out.U8(1);
            Short(line, 1);
            Short(line, 2);
            return Short(line, 3);
        case Form::StateAll:
        case Form::State:
            // Here the qualifier byte itself holds the distance, so the open jump is one byte
            // wide. The label is word 1, which puts the two sizes at words 2 and 3.
            m_jumps.push_back({line, instruction, m_out.Size(), 1});
            m_out.U8(0);
            if (form == Form::State) {
                Long(line, 2);
                Long(line, 3);
            }
            return;
        }
    }

    void Constant(const SourceLine& line) {
        const uint8_t type = TypeAt(line, 1);
        m_out.U8(type);
        // The cases are the values in TypeNames. A float is written as its bit pattern, 0.5 as 3F
        // 00 00 00, and a string as its length in two bytes and its characters, "abc" as 00 03 61
        // 62 63. Engine types have no constants and end in the default.
        switch (type) {
        case 4:
            m_out.BigEndian(std::bit_cast<uint32_t>(line.Float(2)));
            return;
        case 5:
            m_out.BigEndian(static_cast<uint16_t>(line.Word(2).size())).Text(line.Word(2));
            return;
        case 3:
        case 6:
            return Long(line, 2);
        default:
            line.Fail("there are no constants of this type");
        }
    }

    // Negative numbers go out in two's complement: -8 becomes FF FF FF F8.
    void Long(const SourceLine& line, size_t index) {
        m_out.BigEndian(static_cast<uint32_t>(line.Integer(index)));
    }

    // The limits are those of a signed 16-bit number, so the cast loses nothing.
    void Short(const SourceLine& line, size_t index) {
        m_out.BigEndian(static_cast<uint16_t>(line.Integer(index, -0x8000, 0x7FFF)));
    }

    // Writes the distance from the jump's opcode to its label. With CALL at 0 (6 bytes) and RETURN
    // at 6 (2 bytes), a label after them is at 8, and CALL gets 00 00 00 08.
    void Connect(Bytes& code, const OpenJump& jump) const {
        const auto label = m_labels.find(jump.line.Word(1));
        if (label == m_labels.end())
            jump.line.Fail("there is no label \"" + jump.line.Word(1) + "\"");
        const int64_t distance = static_cast<int64_t>(label->second) - static_cast<int64_t>(jump.instruction);
        // One unsigned byte can only point forward, by 255 bytes at most. A jump has four bytes
        // and may also go back.
        if (jump.width == 1 && (distance < 0 || distance > 0xFF))
            jump.line.Fail("a saved state can't resume that far away");
        // The highest byte comes first: a width of 4 shifts by 24, 16, 8 and 0. A distance of -6
        // becomes FF FF FF FA.
        for (size_t i = 0; i < jump.width; ++i)
            code[jump.place + i] = static_cast<std::byte>(distance >> 8 * (jump.width - 1 - i));
    }

    ByteWriter m_out;
    std::map<std::string, size_t> m_labels;
    std::vector<OpenJump> m_jumps;
};

} // namespace

// Each call gets a new Assembler, so no labels or open jumps carry over from another script.
Bytes AssembleCode(std::string_view source) {
    return Assembler().Run(source);
}

// The header doesn't disturb the jumps, because their distances are relative.
Bytes WriteScript(std::span<const std::byte> code) {
    return ByteWriter().Text("NCS V1.0B").U32(0).Append(code).Take();
}

} // namespace kit
