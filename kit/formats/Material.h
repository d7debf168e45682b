#pragma once

// Materials, in their binary form (.mab). A mesh names its material by an id, and the material of id 7 is the
// resource "7.mab"; a material that the game puts on an object by name is "<name>.mab".

#include "kit/Resource.h"

#include <array>

namespace kit {

enum class RenderPath : int32_t {
    None = -1,
    FlatDecal = 1,
    EnvironmentMapped = 7,
    LightMapped = 8,
    OverlayLightMapped = 9,
    IrradianceSphereMapped = 10,
    IrradianceSphereMappedLight = 11,
    Glaze = 12,
    GlazeLightMapped = 13,
    Fabric = 14,
    FabricLightMapped = 15,
    FresnelLightMapped = 16,
    FlatRimLight = 17,
    FlatRimLightTintMask = 18,
    BumpedIrradiance = 19,
};

enum class Blending {
    Alpha,        // by the alpha of the picture
    Additive,     // adds to what lies behind, and writes no depth
    PunchThrough, // opaque, with the texels of low alpha cut out
};

struct Material {
    RenderPath renderPath = RenderPath::FlatDecal;
    Blending blending = Blending::PunchThrough;
    // Names of at most 31 characters; the empty name means no texture.
    std::array<std::string, 4> textures{};
    std::string bumpMap{};
    std::string environmentMap{};
    std::array<float, 3> diffuse{0.5f, 0.5f, 0.5f};
    std::array<float, 3> ambient{0.2f, 0.2f, 0.2f};
    bool doubleSided = false;
    bool bumpMapIsSpecular = false;
    int32_t opacity1 = 1;
    int32_t opacity2 = 1;
    float cubeMultiplier = 0;
    float bumpCoordMultiplier = 1;
    float terrainCoordMultiplier = 1;
    float falloff = 0;
    float waterAlpha = 1;
};

inline constexpr uint32_t NoMaterialId = 0xFFFFFFFF;

Bytes WriteMaterial(const Material& material, uint32_t id = NoMaterialId);
// The resource that meshes with this material id use: MaterialResource(7, {.textures = {"stone"}}).
Resource MaterialResource(uint32_t id, const Material& material);

} // namespace kit
