/*
 * Turns DCL instructions into ARB declarations and settles how values travel between vertex and
 * pixel shaders. IdentifyVaryings scans the shader ahead of translation and fills m_varyings;
 * TranslateDcl later handles one instruction at a time and builds OUTPUT or ATTRIB lines from
 * those entries. Vertex inputs are noted in m_attributes, with a reordering step in the prologue
 * for swizzled colours. Float constants are marked as used from the shader's constant table or,
 * without one, from a default range.
 */
#include <algorithm>

#include "direct3d/d3dx/ConstantTable.h"
#include "direct3d/shaders/ShaderTables.h"
#include "direct3d/shaders/ShaderTranslation.h"
#include "direct3d/shaders/arb/ARBTranslator.h"

namespace {

// The float constants of vertex shaders without a table.
constexpr unsigned DefaultConstants = 256;

bool IsSwizzledColor(DWORD usage) {
    return usage == D3DDECLUSAGE_COLOR && D3DShader_GetSwizzleD3DCOLOR();
}

usageMappingDX9_t GetUsage(DWORD usage) {
    usageMappingDX9_t description;
    D3DShader_FindUsageDesc(static_cast<D3DDECLUSAGE>(usage), &description);
    return description;
}

DWORD GetUsageIndex(DWORD declaration) {
    return (declaration & D3DSP_DCL_USAGEINDEX_MASK) >> D3DSP_DCL_USAGEINDEX_SHIFT;
}

} // namespace

// With swizzling on, a colour in register 3 is declared as v3_bgra, which leaves the name v3 free
// for the reordered temporary. The switch is read here and again in DeclareInput, so it must not
// change during a translation.
std::string ARBTranslator::Attribute::GetDeclaration() const {
    return Concat("ATTRIB v", reg, IsSwizzledColor(usage) ? "_bgra" : "", " = vertex.attrib[", reg, "];\n");
}

void ARBTranslator::TranslateDcl(ShaderTokenReader& in) {
    const DWORD declaration = in.Read();
    const DWORD token = in.Read();
    const auto type = RegisterType(token);
    const unsigned reg = RegisterNumber(token);
    // Use entries of outputs hold the components written, and a declaration writes none.
    if (type != D3DSPR_OUTPUT)
        UseRegister(type, reg);
    switch (type) {
    case D3DSPR_INPUT:
        DeclareInput(reg, declaration & D3DSP_DCL_USAGE_MASK, GetUsageIndex(declaration));
        break;
    case D3DSPR_TEXTURE:
        break;
    case D3DSPR_OUTPUT:
        m_declarations += DeclareVarying(type, reg);
        break;
    case D3DSPR_SAMPLER:
        m_requestedTypes =
            AddDeclaredTextureType(reg, declaration & D3DSP_TEXTURETYPE_MASK, m_requestedTypes);
        break;
    case D3DSPR_MISCTYPE:
        DeclareMisc(reg);
        break;
    default:
        Error(Concat("DCL: Unknown register type '", static_cast<unsigned>(type), "'"));
    }
}

void ARBTranslator::DeclareInput(unsigned reg, DWORD usage, DWORD usageIndex) {
    if (m_pixelShader) {
        if (m_major >= 3)
            m_declarations += DeclareVarying(D3DSPR_INPUT, reg);
        // Before version 3 there are no varyings to look up; the mark set in TranslateDcl records
        // the input.
        return;
    }
    // This is only a comment in the program, but it tells which vertex data belongs to the attribute.
    Emit("#pragma dcl_", GetUsage(usage).name, usageIndex, ' ', reg, '\n');
    // A repeated declaration of the same register keeps the first entry, so its reordering line
    // isn't added twice.
    const bool isNew = m_attributes.try_emplace(reg, Attribute{reg, usage}).second;
    if (isNew && IsSwizzledColor(usage)) {
        AddTempRegister(Concat('v', reg));
        // The attribute holds blue, green, red, alpha in x, y, z, w; reading it as zyxw yields
        // red, green, blue, alpha.
        Append(m_prologue, "MOV v", reg, ", v", reg, "_bgra.zyxw;\n");
    }
}

void ARBTranslator::DeclareMisc(unsigned reg) {
    if (reg == 0) {
        m_declarations += "ATTRIB vPosGL = fragment.position;\n";
        m_readsPosition = true;
    } else if (reg == 1 && m_caps.hasNVFragmentProgram2) {
        AddOption("NV_fragment_program2");
        AddTempRegister("vFace");
        m_declarations += "ATTRIB vFaceGL = fragment.facing;\n";
        // The single component x is spread to all four components of vFace.
        m_prologue += "MOV vFace, vFaceGL.x;\n";
    } else {
        Error(Concat("DCL: Unsupported ps special input '", reg, "'"));
    }
}

// From version 3 on, shaders declare their varyings. Texture coordinates keep their numbers, and semantics
// that ARB programs lack use the remaining coordinates.
void ARBTranslator::IdentifyVaryings() {
    if (m_major < 3)
        return;
    unsigned taken = 0;
    ShaderTokenReader in(m_shader);
    while (!in.AtEnd()) {
        const ShaderTokens item = in.ReadItem();
        if (item.size() < 3 || Opcode(item[0]) != D3DSIO_DCL ||
            RegisterType(item[2]) != (m_pixelShader ? D3DSPR_INPUT : D3DSPR_OUTPUT))
            continue;
        Varying varying{.usage = item[1] & D3DSP_DCL_USAGE_MASK, .usageIndex = GetUsageIndex(item[1])};
        // An index of 8 or more gets no slot here and isn't given a spare one, so slot stays -1.
        if (varying.usage == D3DDECLUSAGE_TEXCOORD) {
            if (varying.usageIndex < CoordinateCount) {
                varying.slot = static_cast<int>(varying.usageIndex);
                taken |= 1u << varying.slot;
            }
        } else {
            varying.needsSlot = varying.usage != D3DDECLUSAGE_POSITION &&
                                varying.usage != D3DDECLUSAGE_PSIZE && varying.usage != D3DDECLUSAGE_COLOR &&
                                varying.usage != D3DDECLUSAGE_FOG;
        }
        m_varyings[RegisterNumber(item[2])] = varying;
    }
    // Spare slots are handed out after the whole scan, since a later declaration may claim a
    // coordinate by number. Registers are served in ascending order.
    for (auto& [reg, varying] : m_varyings) {
        if (!varying.needsSlot)
            continue;
        // The lowest clear bit is the next free coordinate: with 0, 1 and 3 taken, the value is 11
        // and the slot 2. With all eight taken the result is 8, which is out of range.
        const int slot = std::countr_one(taken);
        if (slot < static_cast<int>(CoordinateCount)) {
            varying.slot = slot;
            taken |= 1u << slot;
        } else {
            Error(Concat("DCL: No free texcoord regs available for varying ", reg));
        }
    }
}

std::string ARBTranslator::DeclareVarying(D3DSHADER_PARAM_REGISTER_TYPE kind, unsigned reg) {
    const auto varying = m_varyings.find(reg);
    // Below version 3 the map is empty, so nothing is declared.
    if (varying == m_varyings.end())
        return {};
    if (kind == D3DSPR_OUTPUT && !m_pixelShader)
        return DeclareVertexOutput(reg, varying->second);
    if (kind == D3DSPR_INPUT && m_pixelShader)
        return DeclarePixelInput(reg, varying->second);
    return {};
}

std::string ARBTranslator::DeclareVertexOutput(unsigned reg, const Varying& varying) {
    if (varying.slot >= 0)
        return Concat("OUTPUT o", reg, " = result.texcoord[", varying.slot, "];\n");
    const usageMappingDX9_t usage = GetUsage(varying.usage);
    // An index beyond the table's count must not fall back to the same result name, as arbName is
    // written without the index.
    if (!varying.needsSlot && *usage.arbName && varying.usageIndex < static_cast<DWORD>(usage.count))
        return Concat("OUTPUT o", reg, " = result.", usage.arbName, ";\n");
    if (varying.usage == D3DDECLUSAGE_COLOR && varying.usageIndex == 1)
        return Concat("OUTPUT o", reg, " = result.color.secondary;\n");
    Error(Concat("DCL: Unsupported vs output '", usage.name, varying.usageIndex, "'"));
    return {};
}

std::string ARBTranslator::DeclarePixelInput(unsigned reg, const Varying& varying) {
    const DWORD index = varying.usageIndex;
    // The closing quote is included because the messages below open one before the name.
    const std::string name = Concat(GetUsage(varying.usage).name, index, "'");
    switch (varying.usage) {
    case D3DDECLUSAGE_POSITION:
    case D3DDECLUSAGE_PSIZE:
        Error("DCL: Unsupported input '" + name);
        return {};
    case D3DDECLUSAGE_COLOR:
        if (index > 1)
            Error("DCL: Unsupported ps input '" + name);
        return Concat("ATTRIB v", reg, " = fragment.color.", index == 0 ? "primary" : "secondary", ";\n");
    case D3DDECLUSAGE_FOG:
        if (index > 0)
            Error("DCL: Unsupported ps input '" + name);
        return Concat("ATTRIB v", reg, " = fragment.fogcoord;\n");
    case D3DDECLUSAGE_TEXCOORD:
        if (varying.slot < 0)
            Error("DCL: ps input '" + name + " exceeds MAX_STAGES");
        break;
    default:
        if (varying.slot < 0)
            Error("DCL: Unsupported ps input '" + name);
    }
    return varying.slot < 0 ? "" : Concat("ATTRIB v", reg, " = fragment.texcoord[", varying.slot, "];\n");
}

// Relative reads may reach every constant that the shader's table names.
void ARBTranslator::UseConstantsFromCTAB() {
    const auto use = [&](unsigned first, unsigned count) {
        // The range is cut at MaximumConstants: 20 registers from 1000 on mark 1000 to 1008.
        for (unsigned reg = first; reg < std::min(first + count, MaximumConstants); ++reg)
            UseRegister(D3DSPR_CONST, reg);
    };
    ID3DXConstantTable* table = nullptr;
    if (FAILED(D3DXGetShaderConstantTable(m_shader.data(), &table))) {
        use(0, DefaultConstants);
        return;
    }
    ForEachConstant(table, [&](const D3DXCONSTANT_DESC& constant) {
        if (constant.RegisterSet == D3DXRS_FLOAT4)
            use(constant.RegisterIndex, constant.RegisterCount);
    });
    // The table was handed over with a reference that this method owns.
    table->Release();
}
