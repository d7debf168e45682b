/*
 * Turns operand tokens into the text of ARB operands, each beginning with a space or with an
 * instruction suffix such as _SAT. What an operand can't say itself becomes extra instructions,
 * put in m_setUp if they must run before the instruction and in m_followUp if after. Names come
 * from the register tables, and each register seen is recorded for the declarations. The address
 * register's loaded component and base are remembered between operands, so that it is loaded again
 * only when they change.
 */
#include <bit>

#include "direct3d/shaders/Disassembler.h"
#include "direct3d/shaders/ShaderTables.h"
#include "direct3d/shaders/TextFormat.h"
#include "direct3d/shaders/arb/ARBTranslator.h"

namespace {

constexpr unsigned LargestOffset = 63; // Of the address register.

// Modifiers that begin with the source's negative.
bool IsNegated(DWORD modifier) {
    // AddSource writes the minus first and ApplySourceModifier then works on the negated value.
    // The negated absolute value is missing here because ABS would drop a leading minus.
    return modifier == D3DSPSM_NEG || modifier == D3DSPSM_BIASNEG || modifier == D3DSPSM_SIGNNEG ||
           modifier == D3DSPSM_X2NEG;
}

std::string_view GetShiftFactor(DWORD token) {
    // The field is a signed power of two in four bits, so 13, 14 and 15 stand for -3, -2 and -1:
    // 13 divides by 8.
    switch ((token & D3DSP_DSTSHIFT_MASK) >> D3DSP_DSTSHIFT_SHIFT) {
    case 1:
        return "2.0";
    case 2:
        return "4.0";
    case 3:
        return "8.0";
    case 13:
        return "0.125";
    case 14:
        return "0.25";
    case 15:
        return "0.5";
    default:
        return "";
    }
}

} // namespace

std::string ARBTranslator::AddOperand(ShaderTokenReader& in, unsigned index, bool scalar) {
    const DWORD token = in.Read();
    if (!IsParameter(token)) {
        Error("Invalid operand found");
        return {};
    }
    // Index 0 is the destination. For sources the index also picks the temporary that a modifier
    // uses.
    if (index == 0)
        return AddDestination(token);
    std::string text = AddSource(token, in, index);
    if (text.empty())
        return text;
    // The swizzle follows the modifier, so it applies to the temporary if there is one. Where a
    // scalar is needed and the token has no swizzle, x is named, as ARB's scalar instructions
    // require a single component.
    const std::string swizzle = D3DShader_GetSwizzleString(token);
    return text + (swizzle.empty() && scalar ? ".x" : swizzle);
}

std::string ARBTranslator::AddDestination(DWORD token) {
    const std::string name = GetDestinationName(token);
    if (name.empty())
        return name;
    const std::string text = name + D3DShader_GetWritemaskString(token);
    const bool isDepth = RegisterType(token) == D3DSPR_DEPTHOUT;
    // The suffix is returned in front of the register, so that "MOV" and "_SAT r0.x" join to
    // "MOV_SAT r0.x".
    std::string_view suffix = isDepth || token & D3DSPDM_SATURATE ? "_SAT" : "";

    if (!m_pixelShader && !suffix.empty()) {
        if (!m_caps.hasNVVertexProgram3) {
            // Outputs can't be read back, so saturation is done in a temporary.
            AddTempRegister("rSAT");
            m_needsTexcoordConstant = true;
            Append(m_followUp, "MAX rSAT, rSAT, cTXC.z;\nMIN", text, ", rSAT, cTXC.w;\n");
            // The whole temporary is written, and the MIN applies the write mask to the real
            // destination.
            return " rSAT";
        }
        AddOption("NV_vertex_program3");
    }
    if (const std::string_view factor = GetShiftFactor(token); !factor.empty()) {
        // The scaling takes over the saturation, as the clamp must come after it: 0.4 times 4 is
        // 1.6 and ends as 1, whereas clamping first would leave 1.6.
        Append(m_followUp, "MUL", suffix, text, ',', name, ", ", factor, ";\n");
        suffix = "";
    }
    if (isDepth)
        m_followUp += "MAD oDepth, rFragDepth, 0.5, 0.5;\n"; // From Direct3D's depth to the framebuffer's.
    return Concat(suffix, text);
}

std::string ARBTranslator::GetDestinationName(DWORD token) {
    const auto type = RegisterType(token);
    const unsigned reg = RegisterNumber(token);
    if (D3DShader_IsOutputReg(type))
        UseOutputRegister(type, reg, (token & D3DSP_WRITEMASK_ALL) / D3DSP_WRITEMASK_0);
    else
        UseRegister(type, reg);

    if (type == D3DSPR_OUTPUT) {
        const int slot = GetCoordinateSlot(reg);
        // The slot is tested first because shifting by -1 would be undefined.
        if (slot >= 0 && m_adjustedCoordinates >> slot & 1)
            return Concat(" TXC", slot);
    }
    if (type == D3DSPR_DEPTHOUT) {
        AddTempRegister("rFragDepth");
        return " rFragDepth";
    }
    registerEntry_t description;
    D3DShader_FindRegisterDesc(m_version, type, static_cast<int>(reg), &description);
    if (!*description.arbName) {
        Error(Concat("Unsupported register type '", description.name, "'"));
        return {};
    }
    // A negative number marks an entry that serves a whole register type, so the token supplies
    // the index. Other entries already have their full name.
    return Concat(' ', description.arbName, description.number < 0 ? GetRegisterIndex(token) : "");
}

std::string ARBTranslator::AddSource(DWORD token, ShaderTokenReader& in, unsigned index) {
    const auto type = RegisterType(token);
    const unsigned reg = RegisterNumber(token);
    UseRegister(type, reg);
    registerEntry_t description;
    D3DShader_FindRegisterDesc(m_version, type, static_cast<int>(reg), &description);
    if (!*description.arbName) {
        Error(Concat("Unsupported register type '", description.name, "'"));
        return {};
    }
    const DWORD modifier = token & D3DSP_SRCMOD_MASK;
    std::string text = Concat(IsNegated(modifier) ? " -" : " ", description.arbName);
    // A relative source can read one more token, so operands have to be fetched in their order in
    // the instruction.
    if (description.number < 0)
        text += IsRelative(token) ? GetRelativeIndex(token, in) : GetRegisterIndex(token);
    return ApplySourceModifier(modifier, index, text);
}

// Constants that the shader defines are parameters of their own, the others one array.
std::string ARBTranslator::GetRegisterIndex(DWORD token) {
    const unsigned reg = RegisterNumber(token);
    // A defined c5 is written c5, its own parameter, and any other constant c[5], an element of
    // the array.
    if (RegisterType(token) != D3DSPR_CONST || m_definitions.contains(reg))
        return Concat(reg);
    if (reg >= MaximumConstants)
        Error(Concat("c[", reg, "] exceeds sMaxSupportedConst (", MaximumConstants, ')'));
    return Concat('[', reg, ']');
}

// From version 2 on addresses are kept in a temporary and loaded when an operand needs them. The operand adds
// at most 63 to them: a base is added beforehand where that isn't enough.
std::string ARBTranslator::GetRelativeIndex(DWORD token, ShaderTokenReader& in) {
    unsigned offset = RegisterNumber(token);
    if (m_major >= 2) {
        // The address token follows the operand and must be read even if the register is already
        // loaded. Version 1 has no such token and uses a0.x as it is.
        const DWORD address = in.Read();
        // The subtraction is unsigned, so an offset below the base wraps round to a huge number
        // and also gets a new base. Offset 100 sets the base to 96 and leaves 4, a later 98 keeps
        // that base and leaves 2, and 90 moves the base to 86.
        if (offset - m_addressBase > LargestOffset) {
            constexpr unsigned spare = 4; // For operands a little below this one.
            constexpr unsigned unusedBase = 162; // The one below it stands in.
            // a0.x was loaded for the old base, so it has to be loaded again even for the same
            // component.
            m_addressComponent = -1;
            m_addressBase = offset > LargestOffset ? offset - spare : 0;
            if (m_addressBase == unusedBase)
                m_addressBase = unusedBase - 1;
            // The ADD is queued before the ARL that reads its result. It covers all components, so
            // a change of component alone needs just a new ARL.
            if (m_addressBase != 0)
                Append(m_setUp, "ADD rAddrPlus, rAddr, ", m_addressBase, ";\n");
        }
        offset -= m_addressBase;
        const int component = static_cast<int>(SwizzleComponent(address, 0));
        if (component != m_addressComponent) {
            Append(m_setUp, "ARL a0.x, ", m_addressBase != 0 ? "rAddrPlus" : "rAddr", '.', "xyzw"[component],
                   ";\n");
            m_addressComponent = component;
        }
    }
    // From version 2 on the base has already brought the offset into range, so this concerns
    // version 1.
    if (offset > LargestOffset)
        Error(Concat("indirect offset ", offset, " is out of range (max: ", LargestOffset, ')'));
    return Concat("[a0.x + ", offset, ']');
}

// A modifier that ARB operands can't express is computed into a temporary first.
std::string ARBTranslator::ApplySourceModifier(DWORD modifier, unsigned index, const std::string& source) {
    // Each operand has a temporary of its own, so the modifiers of one instruction don't overwrite
    // each other.
    const std::string result = Concat(" rTemp", index);
    switch (modifier) {
    case D3DSPSM_NONE:
    case D3DSPSM_NEG:
        return source;
    case D3DSPSM_BIAS:
        Append(m_setUp, "ADD", result, ',', source, ", -0.5;\n");
        break;
    case D3DSPSM_BIASNEG:
        // The source already has its minus: 0.75 gives -0.75 + 0.5 = -0.25, which is -(0.75 -
        // 0.5).
        Append(m_setUp, "ADD", result, ',', source, ", 0.5;\n");
        break;
    case D3DSPSM_SIGN:
        Append(m_setUp, "MAD", result, ',', source, ", 2.0, -1.0;\n");
        break;
    case D3DSPSM_SIGNNEG:
        Append(m_setUp, "MAD", result, ',', source, ", 2.0, 1.0;\n");
        break;
    case D3DSPSM_COMP:
        Append(m_setUp, "SUB", result, ", 1.0,", source, ";\n");
        break;
    case D3DSPSM_X2:
    case D3DSPSM_X2NEG:
        Append(m_setUp, "ADD", result, ',', source, ',', source, ";\n");
        break;
    case D3DSPSM_ABS:
        Append(m_setUp, "ABS", result, ',', source, ";\n");
        break;
    case D3DSPSM_ABSNEG:
        // The sign is turned in a second step, since ABS would remove a minus from its source.
        Append(m_setUp, "ABS", result, ',', source, ";\nMOV", result, ", -", result, ";\n");
        break;
    case D3DSPSM_DZ:
        Error("Source register modifier D3DSPSM_DZ not implemented");
        break;
    case D3DSPSM_DW:
        Error("Source register modifier D3DSPSM_DW not implemented");
        break;
    case D3DSPSM_NOT:
        Error("Source register modifier D3DSPSM_NOT not implemented");
        break;
    default:
        Error("Source register modifier not supported!");
    }
    // The name is registered without its leading space, which belongs to the operand text.
    AddTempRegister(result.substr(1));
    return result;
}

// The coordinate of a lookup in version 1.4. The third component stands in the last place too; that matters
// only where the modifier divides by it.
std::string ARBTranslator::GetTEXLDTexcoordSourceReg(DWORD token) {
    const auto type = RegisterType(token);
    UseRegister(type, RegisterNumber(token));
    const DWORD modifier = token & D3DSP_SRCMOD_MASK;
    const std::string swizzle = D3DShader_GetSwizzleString(token);
    const bool isDivided = modifier == D3DSPSM_DZ || modifier == D3DSPSM_DW;
    // Capital T names the coordinate itself, not a looked-up colour. The division isn't done here,
    // as the modifier affects just the swizzle.
    return Concat(type == D3DSPR_TEXTURE ? " T" : " r", RegisterNumber(token),
                  isDivided || swizzle != ".xyzz" ? swizzle : "");
}

// The texture coordinate that the output register carries, or -1.
int ARBTranslator::GetCoordinateSlot(unsigned output) const {
    // Before version 3 the register number is the slot. From then on the number says nothing about
    // the use, so the slot is looked up in m_varyings.
    if (m_major < 3)
        return output < CoordinateCount ? static_cast<int>(output) : -1;
    const auto varying = m_varyings.find(output);
    return varying == m_varyings.end() ? -1 : varying->second.slot;
}
