#pragma once

// Pixel effects: a pixel shader together with the set-up of its texture stages.

// D3DRender::EnablePixelShaders(effect, true, ...) and the same with false bracket the draws of one pass. The
// comments give the four texture arguments in their order; a null one leaves its stage empty, and an empty
// stage reads as opaque white. Switching an effect off leaves its shader and the texture of stage 0 bound.

#include "core/math/Vector.h"

class CZypTexture;

enum class PixelEffect : int {
    Reset = 0,       // No shader: all stages and states as for plain textured drawing.
    TintedDecal = 1, // decal
    VertexColor = 2,
    Fog = 3,
    RimLightOnly = 4,        // -, -, -, rim map
    Fabric = 5,              // decal, sheen, ramp, rim map
    FabricLight = 6,         // decal, sheen, ramp, lightmap
    FabricColor = 7,         // decal, sheen, ramp
    Environment = 8,         // -, environment
    EnvironmentOnly = 9,     // -, environment
    BumpyShiny = 10,         // After BumpAndEnvironment.
    BumpyShinyUnlit = 11,    // After BumpAndEnvironment.
    BumpyShinyOcean = 12,    // After BumpAndEnvironment.
    LightMap = 13,           // decal, lightmap
    LightMapShaderOnly = 14, // The caller binds decal and lightmap.
    LightMapOnly = 15,       // -, lightmap
    ColorOnly = 16,
    DecalColor = 17,            // decal
    DecalRimLight = 18,         // decal, -, -, rim map
    BumpAndEnvironment = 19,    // No shader: bump map, -, -, environment
    Blur = 20,                  // picture
    OverlayLight = 21,          // decal, lightmap, mask, overlay
    OverlayColor = 22,          // decal, -, mask, overlay
    Irradiance = 23,            // decal, environment, gloss, rim map
    IrradianceVertexAlpha = 24, // decal, environment, gloss, rim map
    IrradianceLight = 25,       // decal, lightmap, gloss, environment
    IrradianceColor = 26,       // decal, -, gloss, environment
    GlazeRimLight = 27,         // decal, -, -, rim map
    GlazePreparation = 28,      // Does nothing.
    GlazeLight = 29,            // decal, lightmap, bump map, normalisation cube
    GlazeColor = 30,            // decal, -, bump map, normalisation cube
    FresnelLight = 31,          // decal, gloss, environment, lightmap
    FresnelColor = 32,          // decal, gloss, environment
    Decal = 33,                 // decal; without one the vertex colour alone, but see EnableDecalShader.
    DecalRimLightTintMask = 34, // decal, -, -, rim map
    BumpedDecal = 35,           // decal, bump map, -, rim map
    BumpedIrradiance = 36,      // bump map, -, -, environment
    BumpedDecalOnly = 37,       // decal, bump map, -, rim map
    FullScreenShadow = 38,      // The caller binds the shadow's mask to all four stages.
};

// Begins PixelEffect::Decal for callers that bind their textures later.
void EnableDecalShader();

void SetPixelConstant(unsigned reg, float x, float y, float z, float w);
void SetPixelConstant(unsigned reg, const Vector& xyz, float w);

// Takes the textures off stages 0 to 3, on the device and in the back end's record.
void ClearTextureStages();

// The bits of D3DRender::FrameBufferModifications.
namespace ScreenEffect {
enum : unsigned {
    Overbrighten = 0x01,
    Bloom = 0x02,
    Noise = 0x04, // Has no effect.
    Saturation = 0x08,
    SpeedBlur = 0x10,
    Distortion = 0x20, // Only copies the frame into the frame-buffer texture.
    Flash = 0x80,      // Has no effect.
    DepthOfField = 0x100,
};
} // namespace ScreenEffect
