/*
 * Builds the GLSL expression for one texture lookup. Sample settles the sampler's type, lets
 * AdjustPSTexcoords flip or scale the coordinates in a temporary, has GetSampleOperation choose
 * and fill in the function call, and wraps the result in a swizzle. Depth comparisons branch off
 * into GetShadowOperation, which may call GetSampleOperation again with a plain type. The
 * adjustments are appended to m_body at once, so the returned expression is only valid in code
 * that is appended after them.
 */
#include "direct3d/shaders/glsl/Translator.h"

#include "direct3d/shaders/ProgramBindings.h"
#include "direct3d/shaders/TextPieces.h"

namespace GLSLTranslator {

namespace {

// GLSL's functions by eShaderTextureType. Rectangles have no levels; cubes are projected by hand.
struct Functions {
    std::string_view plain;
    std::string_view projected;
    std::string_view level;
    // How many components the unprojected functions take. For shadow lookups the last one is the
    // depth to compare with.
    int coordinates;
};
// Indexed directly by the enum's value, so the rows must keep the enum's order.
constexpr Functions FunctionsOfTypes[] = {
    {"textureNone", "textureNone", "textureNone", 0},
    {"texture2D", "texture2DProj", "texture2DLod", 2},
    {"texture2DRect", "texture2DRectProj", "texture2DRect", 2},
    {"texture3D", "texture3DProj", "texture3DLod", 3},
    {"textureCube", "textureCube", "textureCubeLod", 3},
    {"shadow2D", "shadow2DProj", "shadow2DLod", 3},
    {"shadow2DRect", "shadow2DRectProj", "shadow2DRect", 3},
};

bool IsShadow(eShaderTextureType type) {
    return type == TextureTypeShadow2D || type == TextureTypeShadowRectangle;
}

bool IsRectangle(eShaderTextureType type) {
    return type == TextureTypeRectangle || type == TextureTypeShadowRectangle;
}

} // namespace

std::string Translator::Sample(Lookup lookup) {
    const eShaderTextureType type = AddSampler(lookup.sampler, lookup.declaredType);
    // A bias belongs to the coordinates that the shader gives, a level to those that are looked up.
    const std::string bias = Concat(", (", lookup.coordinates.text, ").w");
    // May replace lookup.coordinates with the temporary, which is why the bias text is built
    // before this call and the level text after it.
    AdjustPSTexcoords(lookup, type);
    // The rectangle functions accept neither a bias nor a level, so lookup.extra stays as it came.
    if (!IsRectangle(type)) {
        if (lookup.kind == LookupKind::Biased)
            lookup.extra = bias;
        else if (lookup.kind == LookupKind::Level)
            lookup.extra = Concat(", (", lookup.coordinates.text, ").w");
    }
    return SwizzleSample(lookup.sampler, GetSampleOperation(lookup, type));
}

void Translator::AdjustPSTexcoords(Lookup& lookup, eShaderTextureType type) {
    const bool flip = IsFlipped(lookup.sampler);
    const bool scale = IsScaledRectangle(type);
    if (!flip && !scale)
        return;
    const std::string adjusted = AddTemporary(Concat("TXC", lookup.sampler));
    if (flip) {
        // Widened to four components so that w survives for a projection, bias or level. The
        // negated y is then completed by type: a cube direction needs only the new sign, a
        // projected y gets w added, and any other y gets 1. Projected y 1 with w 4 becomes 3, and
        // 3 / 4 is 1 - 0.25.
        Append(m_body, adjusted, " = ", FitCoordinates(lookup.coordinates, 4),
               " * vec4(1.0, -1.0, 1.0, 1.0)");
        if (type == TextureTypeCube)
            m_body += ";\n";
        else if (lookup.kind == LookupKind::Projected)
            Append(m_body, ";\n", adjusted, ".y = ", adjusted, ".y + ", adjusted, ".w;\n");
        else
            m_body += " + vec4(0.0, 1.0, 0.0, 0.0);\n";
        // Lets the scaling below start from the flipped value. Otherwise it would read the
        // shader's coordinates again and overwrite the flip.
        lookup.coordinates = {adjusted};
    }
    if (scale)
        Append(m_body, adjusted, " = ", FitCoordinates(lookup.coordinates, 4), " * ",
               AddSpecialUniform(UniformTextureSize + lookup.sampler), ";\n");
    lookup.coordinates = {adjusted};
}

// A constructor of the wanted size. A missing third component is 0, a missing fourth 1.
std::string Translator::FitCoordinates(const Coordinates& coordinates, int size) {
    // Surplus components need no care, since a GLSL vector constructor drops them: vec2 of a vec4
    // keeps x and y. A two-component UVP widened to four becomes vec4(UVP, 0.0, 1.0).
    std::string text = Concat("vec", size, '(', coordinates.text);
    for (int i = coordinates.size; i < size; ++i)
        text += i < 3 ? ", 0.0" : ", 1.0";
    return text + ')';
}

std::string Translator::GetSampleOperation(const Lookup& lookup, eShaderTextureType type) {
    if (IsShadow(type))
        return GetShadowOperation(lookup, type);
    const Functions& functions = FunctionsOfTypes[type];
    const std::string& coordinates = lookup.coordinates.text;
    const bool projected = lookup.kind == LookupKind::Projected;
    std::string sample(projected                          ? functions.projected
                       : lookup.kind == LookupKind::Level ? functions.level
                                                          : functions.plain);
    // Here the bare name is the whole expression, without arguments. A projected lookup passes its
    // coordinates unfitted because the function itself divides by their last component; only
    // cubes, which lack such a function, get the division written out.
    if (type == TextureType1D)
        m_helpers.Add(Helper::textureNone);
    else if (projected && type == TextureTypeCube)
        Append(sample, '(', lookup.name, ", vec3(", coordinates, " / ", coordinates, ".w))");
    else if (projected)
        Append(sample, '(', lookup.name, ", ", coordinates, ')');
    else
        Append(sample, '(', lookup.name, ", ", FitCoordinates(lookup.coordinates, functions.coordinates),
               lookup.extra, ')');

    // The sampler number is compared first because it is the shift count for the mask.
    if (lookup.sampler < MaximumSamplers && m_key.depthSamplers >> lookup.sampler & 1) {
        m_helpers.Add(Helper::depthAdjustRead);
        return Concat("depthAdjustRead(", sample, ')');
    }
    return sample;
}

// 1 where the texture's depth isn't nearer than the coordinates' third component.
std::string Translator::GetShadowOperation(const Lookup& lookup, eShaderTextureType type) {
    m_helpers.Add(Helper::depthAdjustWrite);
    const bool projected = lookup.kind == LookupKind::Projected;
    // A projected lookup keeps w for the division, any other needs just the two coordinates and
    // the depth.
    const std::string reference =
        Concat("depthAdjustWrite(",
               projected ? lookup.coordinates.text : FitCoordinates(lookup.coordinates, 3), ')');
    if (m_hardwareShadow) {
        const Functions& functions = FunctionsOfTypes[type];
        const std::string_view function = projected                          ? functions.projected
                                          : lookup.kind == LookupKind::Level ? functions.level
                                                                             : functions.plain;
        return Concat(function, '(', lookup.name, ", ", reference, lookup.extra, ')');
    }
    // Without hardware comparison the depth is fetched as an ordinary texture. The plain type also
    // ends the recursion, because GetSampleOperation sends only shadow types back here.
    const auto plainType = type == TextureTypeShadow2D ? TextureType2D : TextureTypeRectangle;
    // The projected fetch divides only the position it looks up, so the reference depth has to be
    // divided by w separately.
    const std::string divisor = projected ? Concat(" / (", lookup.coordinates.text, ").w") : "";
    return Concat("vec4(greaterThanEqual(vec4(", GetSampleOperation(lookup, plainType), ".x), vec4(",
                  reference, ".z", divisor, ")))");
}

std::string Translator::SwizzleSample(unsigned sampler, std::string sample) const {
    // With this flag set the sample is passed through unchanged; otherwise components that the
    // selected case doesn't keep are replaced by 1 in the shader text.
    if (m_hasTextureSwizzle)
        return sample;
    switch (static_cast<unsigned>(D3DShader_GetTT(sampler, m_key.textureSwizzles))) {
    case 5:
        return Concat("vec4(", sample, ".r, vec3(1.0))");
    case 6:
        return Concat("vec4(", sample, ".rg, vec2(1.0))");
    default:
        return sample;
    }
}

} // namespace GLSLTranslator
