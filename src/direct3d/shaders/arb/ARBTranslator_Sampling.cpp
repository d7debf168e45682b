// Lookups in textures, and what their coordinates need: textures that are stored upside down are read from
// the other end, and rectangle textures in texels.

#include "direct3d/shaders/Disassembler.h"
#include "direct3d/shaders/ShaderTables.h"
#include "direct3d/shaders/arb/ARBTranslator.h"

namespace {

// Bits of a four-bit mask in which x is 1, as GetUse returns it for an output register.
constexpr unsigned MaskY = 2, MaskZ = 4, MaskW = 8;

// Multiplying with the lowest write mask bit moves the mask to its place in a token, so 12, MaskZ
// | MaskW, selects z and w.
std::string GetMaskText(unsigned mask) {
    return D3DShader_GetWritemaskString(mask * D3DSP_WRITEMASK_0);
}

} // namespace

eShaderTextureType ARBTranslator::GetTextureType(unsigned sampler, eShaderTextureType declaredType) {
    return D3DShader_GetTextureType(static_cast<int>(sampler), m_requestedTypes, declaredType,
                                    &m_resolvedTypes, &m_usedSamplers, m_pixelShader);
}

// Takes the lookup by value because the coordinate is replaced on the way, first by
// AdjustPSTexcoords and then by the copy in rShad.
void ARBTranslator::Sample(Lookup lookup) {
    const eShaderTextureType type = GetTextureType(lookup.sampler, lookup.declaredType);
    const bool isShadow = type == TextureTypeShadow2D || type == TextureTypeShadowRectangle;
    const bool isCompared = isShadow && RequestHardwareShadowMapping();
    const bool isProjected = lookup.kind == LookupKind::Projected;
    // A shadow texture that the hardware doesn't compare is read as a plain 2D or rectangle
    // texture, and the SGE below does the comparison.
    const eShaderTextureType target = !isShadow || isCompared       ? type
                                      : type == TextureTypeShadow2D ? TextureType2D
                                                                    : TextureTypeRectangle;
    AdjustPSTexcoords(lookup, type);
    // Brings the depth from -1..1 to 0..1. When projected, the division by w is still to come, so
    // w is added instead of 1: z 1 and w 2 give 1.5, and 1.5 / 2 is 0.75, the same as 0.5 * 0.5 +
    // 0.5. This copies the coordinate that AdjustPSTexcoords left, so it has to follow that call.
    if (isShadow) {
        AddTempRegister("rShad");
        Emit("MOV rShad,", lookup.coordinate, ";\n",
             isProjected ? "ADD rShad.z, rShad.z, rShad.w;\nMUL rShad.z, rShad.z, 0.5;\n"
                         : "MAD rShad.z, rShad.z, 0.5, 0.5;\n");
        lookup.coordinate = " rShad";
    }
    // Indexed by LookupKind, so the order must stay that of the enumeration.
    constexpr std::string_view operations[] = {"TEX", "TXP", "TXB", "TXL"};
    const std::string& destination = lookup.destination;
    const bool comparesItself = isShadow && !isCompared;
    // The depth to compare with is the first component, which the lookup's mask may leave out.
    const std::string result = comparesItself ? " rShad.x" : Concat(destination, lookup.mask);
    Emit(operations[static_cast<int>(lookup.kind)], result, ',', lookup.coordinate, ", texture[",
         lookup.sampler, "], ", sTextureTypeList[target], ";\n");

    if (comparesItself) {
        // TXP divides only for its own lookup. The result went to rShad.x alone, so z and w still
        // hold the coordinate's values and can be divided here.
        if (isProjected)
            Emit("RCP rShad.w, rShad.w;\nMUL rShad.z, rShad.z, rShad.w;\n");
        // Gives 1 where the stored depth is at least that of the coordinate, else 0: stored 0.6
        // against 0.5 gives 1.
        Emit("SGE", destination, lookup.mask, ", rShad.x, rShad.z;\n");
    } else if (!isShadow && lookup.sampler < MaximumSamplers && m_depthSamplers >> lookup.sampler & 1) {
        // Spreads the upper half of the depth range over 0..1: 0.75 becomes 0.5, and 0.5 or less
        // becomes 0.
        Emit("MAD_SAT", destination, lookup.mask, ',', destination, ", 2.0, -1.0;\n");
    }
}

// Each adjustment reads lookup.coordinate and leaves its result in the sampler's TXC register, so
// a second one continues from the first.
void ARBTranslator::AdjustPSTexcoords(Lookup& lookup, eShaderTextureType type) {
    const std::string adjusted = Concat(" TXC", lookup.sampler);
    const auto adjust = [&](const auto&... lines) {
        AddTempRegister(adjusted.substr(1));
        Emit(lines...);
        // Replaced only after Emit, because the lines hold a reference to the old coordinate and
        // must still print it.
        lookup.coordinate = adjusted;
    };
    // The sums take cTXC.y as -1, z as 0 and w as 1. A plain coordinate becomes 1 - y, so 0.25
    // turns into 0.75. A projected one becomes w - y, which the later division makes 1 - y / w: y
    // 1 and w 4 give 3, then 0.75. A cube's direction only changes the sign of y.
    if (D3DShader_GetYFlip(static_cast<int>(lookup.sampler), m_flags)) {
        m_needsTexcoordConstant = true;
        if (type == TextureTypeCube)
            adjust("MUL", adjusted, ',', lookup.coordinate, ", cTXC.wyww;\n");
        else if (lookup.kind == LookupKind::Projected)
            adjust("MUL", adjusted, ',', lookup.coordinate, ", cTXC.wyww;\nADD", adjusted, ".y,", adjusted,
                   ',', adjusted, ".w;\n");
        else
            adjust("MAD", adjusted, ',', lookup.coordinate, ", cTXC.wyww, cTXC.zwzz;\n");
    }
    // Has to follow the flip, which counts from 0 to 1. With a height of 256, 0.25 is flipped to
    // 0.75 and scaled to 192; scaled first, it would be 64 and flip to -63.
    if (IsScaledRectangle(type))
        adjust("MUL", adjusted, ',', lookup.coordinate, ", texDims", lookup.sampler, ";\n");
}

// The output register that carries the texture coordinate, or -1 when the shader writes none.
int ARBTranslator::GetCoordinateOutput(unsigned slot) const {
    // Before version 3 the register number is the slot itself. Later the slot is looked up among
    // the varyings, and the first register that the shader writes is taken.
    if (m_major < 3)
        return GetUse(D3DSPR_OUTPUT, slot) ? static_cast<int>(slot) : -1;
    for (const auto& [reg, varying] : m_varyings)
        if (varying.slot == static_cast<int>(slot) && GetUse(D3DSPR_OUTPUT, reg))
            return static_cast<int>(reg);
    return -1;
}

void ARBTranslator::AdjustVSTexcoords() {
    for (unsigned slot = 0; slot < CoordinateCount; ++slot) {
        const int reg = GetCoordinateOutput(slot);
        if (reg < 0)
            continue;
        // Asked before the test for adjustment, so the type is resolved for each written
        // coordinate, adjusted or not.
        const eShaderTextureType type = GetTextureType(slot, TextureType2D);
        if (m_adjustedCoordinates >> slot & 1)
            AdjustVSTexcoord(slot, reg, type);
    }
}

// Moves the coordinate from its TXC register to the output, through the mask of the components
// that the shader wrote. Cube and unscaled flips without w need a single instruction and return
// early; the others change y in place first and leave the final MOV or MUL to write the output.
void ARBTranslator::AdjustVSTexcoord(unsigned slot, unsigned reg, eShaderTextureType type) {
    const unsigned written = GetUse(D3DSPR_OUTPUT, reg);
    const std::string gathered = Concat(" TXC", slot);
    const std::string output = Concat(m_major < 3 ? " oT" : " o", reg, GetMaskText(written));
    AddTempRegister(gathered.substr(1));

    const bool isScaled = IsScaledRectangle(type);
    if (D3DShader_GetYFlip(static_cast<int>(slot), m_flags) && written & MaskY) {
        m_needsTexcoordConstant = true;
        if (!isScaled && type == TextureTypeCube) {
            Emit("MUL", output, ',', gathered, ", cTXC.wyww;\n");
            return;
        }
        if (!isScaled && !(written & MaskW)) {
            Emit("MAD", output, ',', gathered, ", cTXC.wyww, cTXC.zwzz;\n");
            return;
        }
        if (written & MaskW)
            Emit("ADD", gathered, ".y, -TXC", slot, ".y,", gathered, ".w;\n");
        else
            Emit("MAD", gathered, ".y,", gathered, ".y, cTXC.y, cTXC.w;\n");
    }
    if (!isScaled) {
        Emit("MOV", output, ',', gathered, ";\n");
        return;
    }
    // The texture's size is passed in the parameters of an otherwise unused light.
    Append(m_declarations, "PARAM texDims", slot, " = state.light[", slot, "].attenuation;\n");
    // The fourth component of a light's attenuation state is its spot exponent, so w is multiplied
    // with the third one instead.
    Emit("MUL", output, ',', gathered, ", texDims", slot, ".xyzz;\n");
}

// Pixel shaders read 0 and 1 where the vertex shader wrote no third and fourth component.
void ARBTranslator::FillVSTexcoords() {
    for (unsigned slot = 0; slot < CoordinateCount; ++slot) {
        const int reg = GetCoordinateOutput(slot);
        if (reg < 0)
            continue;
        if (m_major < 3)
            Append(m_declarations, "OUTPUT oT", reg, " = result.texcoord[", reg, "];\n");
        // Written .xy is 3 and leaves 12, so z and w are filled; written .xyz leaves 8, so only w
        // is. MOV copies component by component, which puts cTXC.z in z and cTXC.w in w. Missing x
        // or y stay as they are.
        if (const unsigned missing = ~GetUse(D3DSPR_OUTPUT, reg) & (MaskZ | MaskW)) {
            m_needsTexcoordConstant = true;
            Emit("MOV", m_major < 3 ? " oT" : " o", reg, GetMaskText(missing), ", cTXC;\n");
        }
    }
}
