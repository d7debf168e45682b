// Loading and releasing the pixel shaders.

#include "direct3d/shaders/ShaderTranslation.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/RenderSystem.h"
#include "engine/shading/ShaderFiles.h"
#include "platform/win32/windows.h"

#include <string>

namespace {

// Ties a shader file to the handle that it fills. Loading and releasing both walk the same table,
// so a new row is enough to have a shader created and given back.
struct PixelShaderRow {
    // The file's name without folder and ending. It need not match the handle: "Pass0coord" fills
    // cm_hPasst0coordPixelShader.
    const char* name;
    // A reference to the static member itself, so a const row can still have its shader stored or
    // cleared.
    IDirect3DPixelShader9*& handle;
    bool hasVariant = false; // For version 1.1, in a file whose name ends in "1_1".
};
constexpr bool HasVariant = true;

// Each row is loaded by itself, so the order has no effect. A row marked HasVariant needs two
// files, and one without the mark uses the same file on every device.
constexpr PixelShaderRow PSLoad[] = {
    {"Passv0", D3DRender::cm_hPassv0PixelShader},
    {"Passv1", D3DRender::cm_hPassv1PixelShader},
    {"Passt0", D3DRender::cm_hPasst0PixelShader},
    {"Passt1", D3DRender::cm_hPasst1PixelShader},
    {"Passt2", D3DRender::cm_hPasst2PixelShader},
    {"Passt3", D3DRender::cm_hPasst3PixelShader},
    {"Pass0coord", D3DRender::cm_hPasst0coordPixelShader},
    {"Pass1coord", D3DRender::cm_hPasst1coordPixelShader},
    {"Pass2coord", D3DRender::cm_hPasst2coordPixelShader},
    {"Pass3coord", D3DRender::cm_hPasst3coordPixelShader},
    {"Decal", D3DRender::cm_hDecalPixelShader},
    {"TintedDecal", D3DRender::cm_hTintedDecalPixelShader},
    {"TintedDecalAlphaTex", D3DRender::cm_hTintedDecalAlphaTexPixelShader},
    {"DecalRimLightTintMask", D3DRender::cm_hDecalRimLightTintMaskPixelShader},
    {"DecalAlpha4", D3DRender::cm_h4DecalAlphaPixelShader},
    {"Decal4", D3DRender::cm_h4DecalPixelShader},
    {"Decal3", D3DRender::cm_h3DecalPixelShader},
    {"Fog", D3DRender::cm_hFogPixelShader},
    {"Env", D3DRender::cm_hEnvPixelShader},
    {"BumpedDecal", D3DRender::cm_hBumpedDecalShader, HasVariant},
    {"BumpedIrradiance", D3DRender::cm_hBumpedIrradianceShader},
    {"BumpedDecalOnly", D3DRender::cm_hBumpedDecalOnlyShader},
    {"IrradianceSphereMap", D3DRender::cm_hIrradianceSphereMapShader, HasVariant},
    {"IrradianceVertexAlpha", D3DRender::cm_hIrradianceVertexAlphaShader, HasVariant},
    {"IrradianceSphereMapLight", D3DRender::cm_hIrradianceSphereMapLightShader, HasVariant},
    {"IrradianceSphereMapColor", D3DRender::cm_hIrradianceSphereMapColorShader, HasVariant},
    {"GlazeDecalRimLight", D3DRender::cm_hGlazeDecalRimlightShader},
    {"GlazeLightmapDecal", D3DRender::cm_hGlazeLightmapDecalShader},
    {"GlazeColorDecal", D3DRender::cm_hGlazeColorDecalShader},
    {"LightMap", D3DRender::cm_hLightMapPixelShader},
    {"DecalColor", D3DRender::cm_hDecalColorPixelShader},
    {"DecalRimLight", D3DRender::cm_hDecalRimLightPixelShader},
    {"LightMapOnly", D3DRender::cm_hLightMapOnlyPixelShader},
    {"ColorOnly", D3DRender::cm_hColorOnlyPixelShader},
    {"BumpyShiny", D3DRender::cm_hBumpyShinyPixelShader},
    {"BumpShinyUnlit", D3DRender::cm_hBumpyShinyUnlitPixelShader},
    {"BumpyShinyOcean", D3DRender::cm_hBumpyShinyOceanPixelShader},
    {"PerPixelFlare", D3DRender::cm_hPerPixelFlareShader},
    {"FilmNoise", D3DRender::cm_hFilmNoiseShader},
    {"Accumulation", D3DRender::cm_hAccumulationShader},
    {"ShockDistortion", D3DRender::cm_hShockDistortionShader},
    {"Saturation", D3DRender::cm_hSaturationShader, HasVariant},
    {"SingleSaturation", D3DRender::cm_hSingleSaturationShader},
    {"Overbrighten", D3DRender::cm_hOverbrightenShader},
    {"Blur", D3DRender::cm_hBlurShader},
    {"OverlayLM", D3DRender::cm_hOverlayLMPixelShader},
    {"OverlayColor", D3DRender::cm_hOverlayColorPixelShader},
    {"RimLight", D3DRender::cm_hRimLightOnlyPixelShader},
    {"Fabric", D3DRender::cm_hFabricPixelShader},
    {"FabricLight", D3DRender::cm_hFabricLightPixelShader},
    {"FabricColor", D3DRender::cm_hFabricColorPixelShader},
    {"FresnelLight", D3DRender::cm_hFresnelLightPixelShader},
    {"FresnelColor", D3DRender::cm_hFresnelColorPixelShader},
    {"FullScreenShadow", D3DRender::cm_hFullScreenShadowShader},
    {"DepthOfFieldShader64", D3DRender::cm_hDepthOfField64},
    {"DepthOfFieldShader256", D3DRender::cm_hDepthOfField256},
};

} // namespace

// The result is 1 even when shaders fail. A failure shows only in the debug output and in the
// handle, so code that uses a handle can't take this result as proof that it is set.
int D3DRender::LoadPixelShaders() {
    // Makes a second call possible without leaking the shaders of the first. It also sets the
    // handles to null, so a row whose file is missing ends up null and doesn't keep an old shader.
    ReleasePixelShaders();
    const bool version2 = UsesShaderVersion2(RenderSystem::Caps().PixelShaderVersion);
    for (const PixelShaderRow& row : PSLoad) {
        // With version 2, "BumpedDecal" gives "shaderpc\BumpedDecal.pso", and otherwise
        // "shaderpc\BumpedDecal1_1.pso". "Fog" has no variant and gives "shaderpc\Fog.pso" in both
        // cases.
        const std::string path = std::string("shaderpc\\") + row.name + (row.hasVariant && !version2 ? "1_1.pso" : ".pso");
        const auto code = ReadShaderFile(path.c_str());
        // A missing file costs only its own shader, and the loop goes on with the next row.
        if (!code) {
            OutputDebugStringA(("LoadPixelShaders(): CAN'T OPEN A FILE: " + path + "\n").c_str());
            continue;
        }
        // The hint applies to the one creation below. It is cleared before `path` goes out of
        // scope, so no later shader gets this name and no pointer into the string is left behind.
        MacSetShaderNameHint(path.c_str());
        if (FAILED(cm_lpd3dDevice->CreatePixelShader(code->data(), &row.handle)))
            OutputDebugStringA(("CreatePixelShader() fails: " + path + "\n").c_str());
        MacSetShaderNameHint(nullptr);
    }
    return 1;
}

void D3DRender::ReleasePixelShaders() {
    // The handle becomes null before the release, so a second call, or one before any loading,
    // finds nothing to release.
    for (const PixelShaderRow& row : PSLoad)
        if (IDirect3DPixelShader9* shader = std::exchange(row.handle, nullptr))
            shader->Release();
}
