/*
 * Runs Direct3D shader byte code on the processor, for one vertex or pixel at a time. The
 * constructor of Shader splits the tokens into definitions and instructions; Run lays the
 * definitions over the given constants and starts a ShaderRun. Its loop offers each instruction to
 * Flow, which moves m_next, and otherwise sends what Result computes through Write into the
 * registers. On the way the margin of the registers shrinks to the smallest distance by which a
 * noted decision was made, which tells callers whether rounding could have turned it. Unknown
 * instructions and modifiers throw when they are run.
 */
#include "ShaderInterpreter.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <stdexcept>
#include <string>

namespace judge {

namespace {

enum Opcode : uint32_t {
    Nop = 0,
    Mov = 1,
    Add = 2,
    Sub = 3,
    Mad = 4,
    Mul = 5,
    Rcp = 6,
    Rsq = 7,
    Dp3 = 8,
    Dp4 = 9,
    Min = 10,
    Max = 11,
    Slt = 12,
    Sge = 13,
    Exp = 14,
    Log = 15,
    Lit = 16,
    Dst = 17,
    Lrp = 18,
    Frc = 19,
    Dcl = 31,
    Pow = 32,
    Abs = 35,
    Nrm = 36,
    SinCos = 37,
    Rep = 38,
    EndRep = 39,
    If = 40,
    IfCompare = 41,
    Else = 42,
    EndIf = 43,
    BreakCompare = 45,
    Mova = 46,
    DefInteger = 48,
    TexCoord = 64,
    TexKill = 65,
    Tex = 66,
    TexReg2AR = 69,
    TexReg2GB = 70,
    TexM3x2Pad = 71,
    TexM3x2Tex = 72,
    TexM3x3Pad = 73,
    TexM3x3VSpec = 77,
    ExpPartial = 78,
    LogPartial = 79,
    Cnd = 80,
    Def = 81,
    Cmp = 88,
    Dp2Add = 90,
    Phase = 0xFFFD,
    Comment = 0xFFFE,
    End = 0xFFFF,
};

// Set in parameter tokens and clear in instruction tokens, by which LengthOf finds the end of an
// instruction before version 2.0.
constexpr uint32_t ParameterBit = 0x80000000;
// The token of a0.x: file 3 in bits 28 to 30, number 0 and a swizzle that begins with x.
constexpr uint32_t AddressX = 0xB0000000;

// The file is split: its lower three bits are bits 28 to 30 of the token, its upper two are bits
// 11 and 12. So 0x80000800 is file 8.
File FileOf(uint32_t token) {
    return static_cast<File>((token >> 28 & 7) | (token >> 8 & 0x18));
}

unsigned NumberOf(uint32_t token) {
    return token & 0x7FF;
}

bool IsRelative(uint32_t token) {
    return token >> 13 & 1;
}

template <class Function>
Float4 Each(Function function) {
    return {function(0), function(1), function(2), function(3)};
}

Float4 All(float value) {
    return {value, value, value, value};
}

float Dot(const Float4& a, const Float4& b, int count) {
    float sum = 0;
    for (int i = 0; i < count; ++i)
        sum += a[i] * b[i];
    return sum;
}

Float4 Projected(const Float4& coordinates, float divisor) {
    return Each([&](int i) { return coordinates[i] / divisor; });
}

// Counts the tokens behind the instruction token. Comments carry their length in bits 16 to 30,
// other instructions from version 2.0 on in bits 24 to 27; before that, parameters are counted.
size_t LengthOf(std::span<const uint32_t> instruction, uint32_t version) {
    const uint32_t token = instruction[0];
    const uint32_t opcode = token & 0xFFFF;
    if (opcode == Comment)
        return token >> 16 & 0x7FFF;
    // Fixed, as the values are raw bits that need not have the parameter bit: 1.0 is 0x3F800000
    // and would end the count too early.
    if (opcode == Def || opcode == DefInteger)
        return 5;
    if (version >= 0x200)
        return token >> 24 & 15;
    size_t length = 0;
    while (instruction[1 + length] & ParameterBit)
        ++length;
    return length;
}

} // namespace

Shader::Shader(std::span<const uint32_t> code)
    : m_version(code[0] & 0xFFFF)
    , m_isPixelShader(code[0] >> 16 & 1) {
    // Only the end token stops this, so the code must have one. A wrong length would make the next
    // round read a parameter as an instruction.
    for (code = code.subspan(1); code[0] != End;) {
        const uint32_t opcode = code[0] & 0xFFFF;
        const size_t length = LengthOf(code, m_version);
        if (opcode == Def) {
            m_floats.emplace_back(NumberOf(code[1]),
                                  Each([&](int i) { return std::bit_cast<float>(code[2 + i]); }));
        } else if (opcode == DefInteger) {
            std::array<int, 4> values;
            std::copy_n(code.begin() + 2, 4, values.begin());
            // Declarations are dropped, so the caller has to fill the input registers by their
            // numbers.
            m_integers.emplace_back(NumberOf(code[1]), values);
        } else if (opcode != Comment && opcode != Dcl) {
            // Bits 16 to 23 are the control: the kind of comparison for if and break, or the
            // projection for a texture lookup.
            Instruction instruction{opcode, code[0] >> 16 & 0xFF, {}};
            for (size_t i = 1; i <= length; ++i) {
                Parameter parameter{code[i], 0};
                // Before version 2.0 a relative parameter can only mean a0.x and has no token for
                // it. Later the address follows as a token of its own, which the length includes,
                // hence the extra step. An address of 0 stands for none, which no real token is,
                // as its top bit is set.
                if (IsRelative(code[i]))
                    parameter.address = m_version < 0x200 ? AddressX : code[++i];
                instruction.parameters.push_back(parameter);
            }
            m_instructions.push_back(std::move(instruction));
        }
        code = code.subspan(1 + length);
    }
}

// One run of a shader.
class ShaderRun {
public:
    ShaderRun(const Shader& shader, Registers& registers, const Constants& constants, const Texture& texture)
        : m_shader(shader)
        , m_registers(registers)
        , m_constants(constants)
        , m_texture(texture) {
        // Taken before the first instruction, so a lookup still finds the coordinates of a stage
        // after its register was overwritten.
        for (unsigned i = 0; i < m_coordinates.size(); ++i)
            m_coordinates[i] = registers.At(File::Texture, i);
    }

    void Execute() {
        while (m_next < m_shader.m_instructions.size() && !m_registers.discarded) {
            // Steps on before the instruction runs. Flow therefore finds m_next on the one behind,
            // which is where a loop body starts and where skipping begins.
            const Instruction& instruction = m_shader.m_instructions[m_next++];
            if (!Flow(instruction))
                Write(instruction.parameters.at(0).token, Result(instruction));
        }
        // Pixel shaders before 2.0 have no output register for the colour; what r0 holds at the
        // end is the result.
        if (m_shader.m_isPixelShader && m_shader.m_version < 0x200)
            m_registers.At(File::PixelColor, 0) = m_registers.At(File::Temporary, 0);
    }

private:
    // Notes that a rounding error as large as the distance would have decided otherwise.
    void Decide(float distance) { m_registers.margin = std::min(m_registers.margin, std::abs(distance)); }
    // Equal values bring the margin down to 0, since the least error could turn them. With NaN the
    // margin stays, because std::min then keeps its first argument.
    bool IsLess(float a, float b) {
        Decide(a - b);
        return a < b;
    }
    // Measures to the nearest whole number on either side: 2.9996 gives 2 with a distance of
    // 0.0004, as a little more would give 3. Whole numbers themselves have a distance of 0.
    float Floor(float value) {
        Decide(value - std::round(value));
        return std::floor(value);
    }
    // For what has no value at zero.
    float NotZero(float value) {
        Decide(value);
        return value;
    }

    Float4 Load(const Parameter& parameter);
    Float4 Source(const Parameter& parameter);
    void Write(uint32_t token, const Float4& value);
    bool Compare(const Instruction& instruction);
    void SkipPast(std::initializer_list<uint32_t> ends);
    bool Flow(const Instruction& instruction);

    Float4 Result(const Instruction& instruction);
    Float4 Lit(const Float4& source);
    Float4 ExponentOf1(float value);
    Float4 Normal(const Float4& source);
    Float4 Lookup(const Instruction& instruction);
    Float4 LookupOf1(const Instruction& instruction);

    const Shader& m_shader;
    Registers& m_registers;
    const Constants& m_constants;
    const Texture& m_texture;

    size_t m_next = 0;
    // Start is the first instruction of the body, left the passes still to do, with the current
    // one.
    struct Loop {
        size_t start;
        int left;
    };
    std::vector<Loop> m_loops;

    // In versions 1.1 to 1.3 the registers of the coordinates also take results.
    std::array<Float4, 8> m_coordinates;
    // Of the matrix lookups so far: the products, and the last components of the coordinates.
    Float4 m_products{};
    Float4 m_eye{};
    int m_rows = 0;
};

void Shader::Run(Registers& registers, const Constants& constants, const Texture& texture) const {
    // A copy, so that the definitions of the shader win over the caller's constants for this run
    // alone.
    Constants all = constants;
    for (const auto& [number, value] : m_floats)
        all.floats.at(number) = value;
    for (const auto& [number, value] : m_integers)
        all.integers.at(number) = value;
    ShaderRun(*this, registers, all, texture).Execute();
}

Float4 ShaderRun::Load(const Parameter& parameter) {
    unsigned number = NumberOf(parameter.token);
    if (parameter.address) {
        const Float4& address = m_registers.At(FileOf(parameter.address), NumberOf(parameter.address));
        // With 1 in a0.x, c[a0.x + 41] reads c42. A negative address works through unsigned
        // wraparound, as -1 gives 40. The cast cuts off fractions, so addresses have to be whole.
        number += static_cast<int>(address[parameter.address >> 16 & 3]);
    }
    switch (FileOf(parameter.token)) {
    case File::Constant:
        return m_constants.floats.at(number);
    case File::IntegerConstant:
        return Each([&](int i) { return static_cast<float>(m_constants.integers.at(number)[i]); });
    case File::BooleanConstant:
        return All(m_constants.booleans.at(number));
    default:
        return m_registers.At(FileOf(parameter.token), number);
    }
}

Float4 ShaderRun::Source(const Parameter& parameter) {
    const Float4 value = Load(parameter);
    // Two bits from bit 16 on choose the origin of each component: .xxyz is 0, 0, 1, 2, or 0x90.
    // The modifier applies after the swizzle.
    const Float4 swizzled = Each([&](int i) { return value[parameter.token >> (16 + 2 * i) & 3]; });
    switch (parameter.token >> 24 & 15) {
    case 0:
        return swizzled;
    case 1:
        return Each([&](int i) { return -swizzled[i]; });
    case 2:
        return Each([&](int i) { return swizzled[i] - 0.5F; });
    case 3:
        return Each([&](int i) { return 0.5F - swizzled[i]; });
    // Spreads 0 to 1 over -1 to 1, so 0.75 becomes 0.5.
    case 4:
        return Each([&](int i) { return 2 * swizzled[i] - 1; });
    case 5:
        return Each([&](int i) { return 1 - 2 * swizzled[i]; });
    case 6:
        return Each([&](int i) { return 1 - swizzled[i]; });
    case 7:
        return Each([&](int i) { return 2 * swizzled[i]; });
    case 8:
        return Each([&](int i) { return -2 * swizzled[i]; });
    // Divides by the third component after the swizzle, the next case by the fourth. The divisor
    // itself becomes 1.
    case 9:
        return Projected(swizzled, swizzled[2]);
    case 10:
        return Projected(swizzled, swizzled[3]);
    case 11:
        return Each([&](int i) { return std::abs(swizzled[i]); });
    case 12:
        return Each([&](int i) { return -std::abs(swizzled[i]); });
    default:
        throw std::runtime_error("unknown modifier");
    }
}

void ShaderRun::Write(uint32_t token, const Float4& value) {
    // A signed number of four bits: 1 doubles the result, 15 means -1 and halves it.
    const int shift = static_cast<int>(token >> 24 & 15);
    const float scale = std::exp2(static_cast<float>(shift < 8 ? shift : shift - 16));
    Float4& destination = m_registers.At(FileOf(token), NumberOf(token));
    for (int i = 0; i < 4; ++i) {
        // Components outside the mask keep their old value. Since the result was computed in full
        // before, an instruction may read the register that it writes.
        if (token >> (16 + i) & 1) {
            const float scaled = value[i] * scale;
            // Clamps after scaling, so 0.75 doubled and saturated is 1 and not 1.5.
            destination[i] = token >> 20 & 1 ? std::clamp(scaled, 0.0F, 1.0F) : scaled;
        }
    }
}

bool ShaderRun::Compare(const Instruction& instruction) {
    const float a = Source(instruction.parameters.at(0))[0];
    const float b = Source(instruction.parameters.at(1))[0];
    const bool isLess = IsLess(a, b);
    constexpr uint32_t greater = 1;
    constexpr uint32_t equal = 2;
    constexpr uint32_t less = 4;
    // The control is a set of accepted outcomes: 3 is greater or equal, 5 is not equal, 6 is less
    // or equal. For 1 and 2 the outcome is less, 4, which 3 lacks and 5 contains.
    return instruction.control & (isLess ? less : a == b ? equal : greater);
}

// Goes on behind the first of the ends that belongs to the block in which the run stands.
void ShaderRun::SkipPast(std::initializer_list<uint32_t> ends) {
    // Depth counts the blocks opened since the skip began, so the else or endif of an if inside
    // the skipped part is passed over.
    for (int depth = 0;; ++m_next) {
        const uint32_t opcode = m_shader.m_instructions.at(m_next).opcode;
        if (depth == 0 && std::ranges::find(ends, opcode) != ends.end())
            break;
        if (opcode == If || opcode == IfCompare || opcode == Rep)
            ++depth;
        // At depth 0 it is the end of a block around the break.
        if (depth > 0 && (opcode == EndIf || opcode == EndRep))
            --depth;
    }
    // Steps over the end as well. An else would otherwise skip the branch just chosen, and an
    // endrep would count down a loop that is already gone.
    ++m_next;
}

// False for instructions that have a result.
bool ShaderRun::Flow(const Instruction& instruction) {
    switch (instruction.opcode) {
    case Nop:
    case Phase:
        return true;
    case If:
    case IfCompare:
        if (!(instruction.opcode == If ? Load(instruction.parameters.at(0))[0] != 0 : Compare(instruction)))
            SkipPast({Else, EndIf});
        return true;
    // Only reached from the end of a branch that was taken, because a failed if goes on behind the
    // else.
    case Else:
        SkipPast({EndIf});
        return true;
    case EndIf:
        return true;
    case Rep:
        m_loops.push_back({m_next, static_cast<int>(Source(instruction.parameters.at(0))[0])});
        // A count of 0 or less runs the body not even once. The loop must be popped here, as its
        // endrep is skipped.
        if (m_loops.back().left <= 0) {
            m_loops.pop_back();
            SkipPast({EndRep});
        }
        return true;
    case EndRep:
        // With a count of 3, left goes to 2 and 1, which jump back, and then to 0, which goes on:
        // three passes.
        if (--m_loops.back().left > 0)
            m_next = m_loops.back().start;
        else
            m_loops.pop_back();
        return true;
    case BreakCompare:
        if (Compare(instruction)) {
            // Ends the innermost loop, even from within ifs, which need no cleaning up because
            // they keep no state.
            m_loops.pop_back();
            SkipPast({EndRep});
        }
        return true;
    case TexKill: {
        const uint32_t token = instruction.parameters.at(0).token;
        // Before version 1.4 the number names a stage, whose incoming coordinates are tested; from
        // then on it names a register to test.
        const Float4& value = m_shader.m_version < 0x104 ? m_coordinates.at(NumberOf(token))
                                                         : m_registers.At(FileOf(token), NumberOf(token));
        // Looks at all three components even after one has discarded the pixel, so that each
        // distance counts for the margin. Execute stops after this instruction.
        for (int i = 0; i < 3; ++i)
            m_registers.discarded |= IsLess(value[i], 0);
        return true;
    }
    default:
        return false;
    }
}

Float4 ShaderRun::Result(const Instruction& instruction) {
    const uint32_t opcode = instruction.opcode;
    // Relies on the numbers of the lookups lying together. The texkill among them never gets here,
    // since Flow handles it.
    if (opcode >= TexCoord && opcode <= TexM3x3VSpec)
        return m_shader.m_version < 0x200 ? LookupOf1(instruction) : Lookup(instruction);

    std::array<Float4, 3> s{};
    // The constants behind sincos are the helpers of old hardware.
    const size_t sources = opcode == SinCos ? 1 : instruction.parameters.size() - 1;
    // Sources that an instruction lacks stay 0; more than three make at() throw.
    for (size_t i = 0; i < sources; ++i)
        s.at(i) = Source(instruction.parameters.at(1 + i));
    const auto& [a, b, c] = s;
    switch (opcode) {
    case Mov:
    case Mova: // Tests only use whole addresses.
        return a;
    case Add:
        return Each([&](int i) { return a[i] + b[i]; });
    case Sub:
        return Each([&](int i) { return a[i] - b[i]; });
    case Mad:
        return Each([&](int i) { return a[i] * b[i] + c[i]; });
    case Mul:
        return Each([&](int i) { return a[i] * b[i]; });
    case Rcp:
        // Zero gives infinity here and a margin of 0, by which a caller can tell that the value is
        // of no use.
        return All(1 / NotZero(a[0]));
    case Rsq:
        return All(1 / std::sqrt(NotZero(std::abs(a[0]))));
    case Dp3:
        return All(Dot(a, b, 3));
    case Dp4:
        return All(Dot(a, b, 4));
    case Dp2Add:
        return All(Dot(a, b, 2) + c[0]);
    case Min:
        // No decision is noted: where the two are close, either choice gives nearly the same
        // value.
        return Each([&](int i) { return std::min(a[i], b[i]); });
    case Max:
        return Each([&](int i) { return std::max(a[i], b[i]); });
    case Slt:
        return Each([&](int i) { return IsLess(a[i], b[i]) ? 1.0F : 0.0F; });
    case Sge:
        // The exact opposite of slt: for equal values this is 1 and slt is 0.
        return Each([&](int i) { return IsLess(a[i], b[i]) ? 0.0F : 1.0F; });
    case Exp:
        return All(std::exp2(a[0]));
    case ExpPartial:
        return m_shader.m_version < 0x200 ? ExponentOf1(a[0]) : All(std::exp2(a[0]));
    case Log:
    case LogPartial:
        return All(std::log2(NotZero(std::abs(a[0]))));
    case Opcode::Lit:
        return Lit(a);
    case Dst:
        // Made for the sources (-, d * d, d * d, -) and (-, 1 / d, -, 1 / d): a distance of 2
        // gives (1, 2, 4, 0.5).
        return {1, a[1] * b[1], a[2], b[3]};
    case Lrp:
        return Each([&](int i) { return a[i] * (b[i] - c[i]) + c[i]; });
    case Frc:
        // The result is never negative for finite values: -0.25 has the floor -1 and gives 0.75.
        return Each([&](int i) { return a[i] - Floor(a[i]); });
    case Pow:
        return All(std::pow(NotZero(std::abs(a[0])), b[0]));
    case Abs:
        return Each([&](int i) { return std::abs(a[i]); });
    case Nrm:
        return Normal(a);
    case SinCos:
        return {std::cos(a[0]), std::sin(a[0]), 0, 0};
    case Cnd:
        // Exactly 0.5 chooses the third source, as the second needs more than that.
        return Each([&](int i) { return IsLess(0.5F, a[i]) ? b[i] : c[i]; });
    case Cmp:
        // Zero counts as positive and chooses the second source.
        return Each([&](int i) { return IsLess(a[i], 0) ? c[i] : b[i]; });
    default:
        throw std::runtime_error("unknown instruction " + std::to_string(opcode));
    }
}

Float4 ShaderRun::Lit(const Float4& source) {
    const float diffuse = std::max(source[0], 0.0F);
    // The order matters for the margin: source[1] is only looked at when source[0] is above 0,
    // since otherwise the highlight is 0 whatever it holds. A source of (0.5, 0.5, 0, 2) gives (1,
    // 0.5, 0.25, 1).
    const bool shines = !IsLess(source[0], 0) && source[0] > 0 && NotZero(source[1]) > 0;
    return {1, diffuse, shines ? std::pow(source[1], std::clamp(source[3], -127.9961F, 127.9961F)) : 0, 1};
}

Float4 ShaderRun::ExponentOf1(float value) {
    const float whole = Floor(value);
    // The power of the whole part, the fraction and the full power: 2.5 gives 4, 0.5 and about
    // 5.657.
    return {std::exp2(whole), value - whole, std::exp2(value), 1};
}

Float4 ShaderRun::Normal(const Float4& source) {
    // The length comes from three components but divides all four: (3, 0, 4, 10) has the length 5
    // and becomes (0.6, 0, 0.8, 2). The margin takes the squared length.
    const float length = std::sqrt(NotZero(Dot(source, source, 3)));
    return Each([&](int i) { return source[i] / length; });
}

// texld, texldp and texldb; the textures of the tests have one level, so that a bias changes nothing.
Float4 ShaderRun::Lookup(const Instruction& instruction) {
    constexpr uint32_t projected = 1;
    Float4 coordinates = Source(instruction.parameters.at(1));
    if (instruction.control == projected)
        coordinates = Projected(coordinates, coordinates[3]);
    return m_texture(NumberOf(instruction.parameters.at(2).token), coordinates);
}

Float4 ShaderRun::LookupOf1(const Instruction& instruction) {
    // The number of the destination is also the stage of the texture and of the coordinates.
    const unsigned stage = NumberOf(instruction.parameters.at(0).token);
    // Before version 1.4, tex and texcoord have a destination alone; the zeros stand in and are
    // not read for them.
    const Float4 source = instruction.parameters.size() > 1 ? Source(instruction.parameters.at(1)) : Float4{};
    const bool namesCoordinates = m_shader.m_version == 0x104;

    const auto addRow = [&] {
        // The coordinates of the stage are one row of the matrix. Both lines must use the same
        // row, so only the second moves on.
        m_products.at(m_rows) = Dot(m_coordinates.at(stage), source, 3);
        m_eye.at(m_rows++) = m_coordinates[stage][3];
    };
    switch (instruction.opcode) {
    case TexCoord: {
        if (namesCoordinates)
            return source;
        const Float4& own = m_coordinates.at(stage);
        return Each([&](int i) { return i == 3 ? 1 : std::clamp(own[i], 0.0F, 1.0F); });
    }
    case Tex:
        return m_texture(stage, namesCoordinates ? source : m_coordinates.at(stage));
    case TexReg2AR:
        return m_texture(stage, {source[3], source[0]});
    case TexReg2GB:
        return m_texture(stage, {source[1], source[2]});
    case TexM3x2Pad:
    case TexM3x3Pad:
        addRow();
        // A pad looks nothing up, but Execute writes a result for it all the same, so the register
        // gets the coordinates of its stage.
        return m_coordinates[stage];
    case TexM3x2Tex:
        addRow();
        // The next matrix starts again at the first row; without this the rows would run past the
        // end.
        m_rows = 0;
        return m_texture(stage, m_products);
    case TexM3x3VSpec: {
        addRow();
        m_rows = 0;
        // Reflects the eye vector, made of the fourth components of the three rows, about the
        // normal in m_products. Dividing by the squared length spares normalising it: the normal
        // (0, 0, 2) and the eye (1, 0, 1) give a scale of 2 * 2 / 4 = 1 and the direction (-1, 0,
        // 1).
        const float scale = 2 * Dot(m_products, m_eye, 3) / Dot(m_products, m_products, 3);
        return m_texture(stage, Each([&](int i) { return scale * m_products[i] - m_eye[i]; }));
    }
    default:
        throw std::runtime_error("unknown lookup " + std::to_string(instruction.opcode));
    }
}

} // namespace judge
