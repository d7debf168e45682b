/*
 * Turns operand tokens into GLSL text. A destination gives the register with its mask, together
 * with the modifiers and the conversion that Assign later wraps around the expression. A source
 * gives the register, then its modifier, then its swizzle. Both find the register through
 * GetRegisterName, which registers temporaries, varyings, helpers and extensions as a side effect.
 * The functions below it return an empty name for a register that they can't serve, and
 * GetRegisterName turns that into an error and a text that doesn't compile.
 */
#include "direct3d/shaders/glsl/Translator.h"

#include <bit>

#include "direct3d/shaders/TextPieces.h"

namespace GLSLTranslator {

namespace {

// The first component for an address that version 1 leaves out: register a0.
constexpr DWORD ImpliedAddress = 0x80000000 | D3DSPR_ADDR << D3DSP_REGTYPE_SHIFT;

// A result shift by a power of two, held in four bits as a signed number: 3 multiplies by 8, and
// 13 stands for -3 and divides by 8. Values that the table lacks add no modifier.
struct Shift {
    DWORD value;
    Helper helper;
    std::string_view call;
};
constexpr Shift Shifts[] = {
    {1, Helper::imod_x2, "imod_x2("},  {2, Helper::imod_x4, "imod_x4("},  {3, Helper::imod_x8, "imod_x8("},
    {13, Helper::imod_d8, "imod_d8("}, {14, Helper::imod_d4, "imod_d4("}, {15, Helper::imod_d2, "imod_d2("},
};

// What surrounds a source with each modifier.
constexpr std::string_view SourceModifiers[][2] = {
    {"", ""},
    {"(-(", "))"},
    {"(", " - 0.5)"},
    {"(0.5 - ", ")"},
    {"(", " * 2.0 - 1.0)"},
    {"(1.0 - ", " * 2.0)"},
    {"(1.0 - ", ")"},
    {"(", " * 2.0)"},
    {"(", " * -2.0)"},
    {"", ""},
    {"", ""},
    {"abs(", ")"},
    {"(-abs(", "))"},
};

// By write mask. A vector is cut to its first components by a constructor, to others by their names.
struct Mask {
    std::string_view name;
    std::string_view before;
    std::string_view after;
};
// Indexed by the mask: 5 has the bits of x and z, so an assignment becomes "r0.xz =
// (expression).xz". A full mask needs neither a name nor a conversion.
constexpr Mask Masks[] = {
    {"", "", ""},         {".x", "float(", ")"},  {".y", "(", ").y"},     {".xy", "vec2(", ")"},
    {".z", "(", ").z"},   {".xz", "(", ").xz"},   {".yz", "(", ").yz"},   {".xyz", "vec3(", ")"},
    {".w", "(", ").w"},   {".xw", "(", ").xw"},   {".yw", "(", ").yw"},   {".xyw", "(", ").xyw"},
    {".zw", "(", ").zw"}, {".xzw", "(", ").xzw"}, {".yzw", "(", ").yzw"}, {"", "", ""},
};

} // namespace

std::string_view Translator::GetMaskText(unsigned mask) {
    return Masks[mask & 0xF].name;
}

char Translator::GetComponent(DWORD token, unsigned component) {
    return "xyzw"[SwizzleComponent(token, component)];
}

std::string Translator::GetSwizzleString(DWORD token) {
    // The identity swizzle is left out, so plain registers stay short.
    if ((token & D3DSP_SWIZZLE_MASK) == D3DSP_NOSWIZZLE)
        return "";
    return {'.', GetComponent(token, 0), GetComponent(token, 1), GetComponent(token, 2),
            GetComponent(token, 3)};
}

Translator::Destination Translator::GetDestOperand(ShaderTokenReader& in) {
    Destination destination;
    const DWORD token = in.Read();
    // The empty destination makes Assign write a statement without a left side, which no compiler
    // accepts.
    if (!IsParameter(token)) {
        Error("Invalid operand found");
        return destination;
    }
    // Dividing by the lowest mask bit moves the four bits down to 0 to 3.
    const unsigned mask = (token & D3DSP_WRITEMASK_ALL) / D3DSP_WRITEMASK_0;
    MarkWritten(token, mask);

    // The shift goes in before the saturation, so that the scaled result is what gets clamped.
    const DWORD shift = (token & D3DSP_DSTSHIFT_MASK) >> D3DSP_DSTSHIFT_SHIFT;
    for (const Shift& known : Shifts) {
        if (known.value == shift) {
            m_helpers.Add(known.helper);
            destination.modifiers.push_back({known.call, ")"});
        }
    }
    if (token & D3DSPDM_SATURATE) {
        m_helpers.Add(Helper::imod_sat);
        destination.modifiers.push_back({"imod_sat(", ")"});
    }

    destination.mask = mask;
    destination.text = GetRegisterName(token, true);
    if (RegisterType(token) == D3DSPR_DEPTHOUT && m_pixelShader) {
        // From Direct3D's depth to that of the framebuffer.
        destination.scalar = true;
        // Pushed after shift and saturation, so these end up outermost: "clamp(float(expression),
        // 0.0, 1.0) * 0.5 + 0.5". A depth of 0.5 becomes 0.75.
        destination.modifiers.push_back({"float(", ")"});
        destination.modifiers.push_back({"clamp(", ", 0.0, 1.0) * 0.5 + 0.5"});
    } else if (destination.text == "gl_PointSize") {
        destination.scalar = true;
        destination.modifiers.push_back({"float(", ")"});
    } else {
        destination.text += Masks[mask].name;
        destination.conversion = {Masks[mask].before, Masks[mask].after};
        destination.scalar = std::has_single_bit(mask);
        // The position of the only set bit: mask 4 gives component 2, which is z.
        destination.component = destination.scalar ? std::countr_zero(mask) : 0;
    }
    return destination;
}

void Translator::MarkWritten(DWORD token, unsigned mask) {
    // The bits add up over all instructions, since a shader may write an output piece by piece.
    if (!m_pixelShader && RegisterType(token) == D3DSPR_OUTPUT)
        m_writtenOutputs[RegisterNumber(token)] |= mask;
    if (m_pixelShader && RegisterType(token) == D3DSPR_COLOROUT && RegisterNumber(token) == 0)
        m_writesColor = true;
}

std::string Translator::GetSourceOperand(ShaderTokenReader& in, SourceForm form, unsigned component) {
    const DWORD token = in.Read();
    if (!IsParameter(token)) {
        Error("Invalid operand found");
        return "";
    }
    std::string text = IsRelative(token) ? GetRelativeName(token, in) : GetRegisterName(token);
    // The modifier goes around the whole register and the swizzle follows it: "(-(r0)).x".
    text = ApplySourceModifier(token, std::move(text));
    switch (form) {
    case SourceForm::Raw:
        return text;
    case SourceForm::Vector:
        return text + GetSwizzleString(token);
    case SourceForm::Scalar:
        component = 0;
        break;
    case SourceForm::Component:
        break;
    }
    return Concat(text, '.', GetComponent(token, component));
}

std::string Translator::GetRelativeName(DWORD token, ShaderTokenReader& in) {
    // From version 2 on the address has a token of its own right behind the register's. It is read
    // before the type is checked, so that the next operand starts at the right token even after an
    // error.
    const DWORD address = m_major >= 2 ? in.Read() : ImpliedAddress;
    const std::string index = Concat(GetRegisterName(address), '.', GetComponent(address, 0));
    const auto type = RegisterType(token);
    if (type != D3DSPR_CONST && type != D3DSPR_CONSTINT) {
        Error("Can only use relative addressing with D3DSPR_CONST or D3DSPR_CONSTINT!");
        return "";
    }
    const Uniform* uniform = GetUniform(RegisterNumber(token), type, true);
    return uniform ? uniform->GetName(RegisterNumber(token), index) : MakeUnsupported();
}

std::string Translator::ApplySourceModifier(DWORD token, std::string text) {
    const DWORD modifier = token & D3DSP_SRCMOD_MASK;
    switch (modifier) {
    case D3DSPSM_NONE:
        return text;
    case D3DSPSM_DZ:
        Error("Source register modifier D3DSPSM_DZ not implemented");
        return text;
    case D3DSPSM_DW:
        Error("Source register modifier D3DSPSM_DW not implemented");
        return text;
    case D3DSPSM_NOT:
        Error("Source register modifier D3DSPSM_NOT not implemented");
        return text;
    }
    // Number 4 turns r0 into "(r0 * 2.0 - 1.0)". The empty entries 9 and 10 belong to modifiers
    // refused above and keep the later ones in place.
    const size_t number = modifier >> D3DSP_SRCMOD_SHIFT;
    if (number >= std::size(SourceModifiers)) {
        Error("Source register modifier not supported!");
        return text;
    }
    return Concat(SourceModifiers[number][0], text, SourceModifiers[number][1]);
}

std::string Translator::GetRegisterName(DWORD token, bool destination) {
    const auto type = RegisterType(token);
    const unsigned reg = RegisterNumber(token);
    std::string name;
    switch (type) {
    case D3DSPR_TEMP:
        return AddTemporary(Concat('r', reg));
    case D3DSPR_CONST:
    case D3DSPR_CONSTINT:
    case D3DSPR_CONSTBOOL:
        if (const Uniform* uniform = GetUniform(reg, type, false))
            name = uniform->GetName(reg);
        break;
    case D3DSPR_MISCTYPE:
        // DeclareMisc defines both variables in the prologue.
        if (reg <= 1)
            return reg == 0 ? "vPos" : "vFace";
        Error("Register type not supported");
        break;
    case D3DSPR_LOOP:
    case D3DSPR_LABEL:
    case D3DSPR_PREDICATE:
        Error("Register type not supported");
        break;
    default:
        name =
            m_pixelShader ? GetPixelRegisterName(type, reg) : GetVertexRegisterName(type, reg, destination);
    }
    return name.empty() ? MakeUnsupported() : name;
}

std::string Translator::MakeUnsupported() {
    Error("Unsupported register");
    return "<UNSUPPORTED>";
}

std::string Translator::GetVertexRegisterName(D3DSHADER_PARAM_REGISTER_TYPE type, unsigned reg,
                                              bool destination) {
    switch (type) {
    case D3DSPR_INPUT:
        // The input must have been declared; otherwise neither an attribute nor a variable of this
        // name would exist.
        return m_attributes.contains(reg) ? Concat('v', reg) : "";
    case D3DSPR_ADDR:
        return AddTemporary(Concat('a', reg));
    case D3DSPR_RASTOUT: {
        // Indexed by register number: 0 is the position, 1 the fog and 2 the point size.
        constexpr DWORD usages[] = {D3DDECLUSAGE_POSITION, D3DDECLUSAGE_FOG, D3DDECLUSAGE_PSIZE};
        return reg < std::size(usages) ? AddVarying(usages[reg], 0) : "";
    }
    case D3DSPR_ATTROUT:
        return AddVarying(D3DDECLUSAGE_COLOR, reg);
    case D3DSPR_OUTPUT:
        return GetOutputName(reg, destination);
    default:
        Error("Unknown register type");
        return "";
    }
}

// Coordinates that must be corrected are gathered in a temporary.
std::string Translator::GetOutputName(unsigned reg, bool destination) {
    // Up to version 2 the register number is that of the texture coordinate; from version 3 on the
    // dcl tells what the output carries.
    Semantic varying{D3DDECLUSAGE_TEXCOORD, reg};
    if (m_major > 2) {
        const auto declared = m_declaredVaryings.find(reg);
        if (declared == m_declaredVaryings.end())
            return "";
        varying = declared->second;
    }
    // Only writes are redirected. For an adjusted coordinate 3 they go to TXC3, and up to version
    // 2 its varying isn't recorded here.
    if (varying.usage == D3DDECLUSAGE_TEXCOORD && destination && IsCoordinateAdjusted(varying.usageIndex))
        return AddTemporary(Concat("TXC", varying.usageIndex));
    return m_major > 2 ? GetVaryingName(varying) : AddVarying(varying.usage, varying.usageIndex);
}

std::string Translator::GetPixelRegisterName(D3DSHADER_PARAM_REGISTER_TYPE type, unsigned reg) {
    switch (type) {
    case D3DSPR_INPUT: {
        if (m_major <= 2)
            return AddVarying(D3DDECLUSAGE_COLOR, reg);
        const auto declared = m_declaredVaryings.find(reg);
        return declared == m_declaredVaryings.end() ? "" : GetVaryingName(declared->second);
    }
    case D3DSPR_TEXTURE:
        // Up to version 1.3 texture instructions write their results to these registers, so they
        // must be variables. Later they are read-only coordinates, which a varying can serve.
        if (m_major == 1 && m_minor <= 3)
            return AddTemporary(Concat('t', reg));
        return m_major <= 2 ? AddVarying(D3DDECLUSAGE_TEXCOORD, reg) : "";
    case D3DSPR_COLOROUT:
        // Only the first colour reaches the framebuffer. Writes to the others land in a temporary,
        // so their statements still compile.
        return reg == 0 ? "gl_FragColor" : AddTemporary(Concat("plxIgnoreFragData", reg));
    case D3DSPR_DEPTHOUT:
        // With "enable" a missing extension gives a warning, while "require" would make the shader
        // fail.
        AddExtension("GL_EXT_frag_depth", "enable");
        m_helpers.Add(Helper::fragDepth);
        return "plxgl_FragDepth";
    case D3DSPR_SAMPLER:
        return GetSamplerName(reg);
    default:
        Error("Unknown register type");
        return "";
    }
}

} // namespace GLSLTranslator
