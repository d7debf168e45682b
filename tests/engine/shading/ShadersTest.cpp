/*
 * Checks that the engine's vertex and pixel shaders load, translate and link, and that the engine
 * chooses the right one. Draws is the common probe: it binds a program and a pixel shader, draws
 * one triangle and reports whether the device accepted it. The picture tests apply it to every
 * shader by itself and then to a table of pairs, for both shader variants. The remaining tests
 * look at damaged files, at the substitutes for fixed vertex formats and at the shader in force
 * after an effect is enabled. An EngineBench has to exist first, because it brings up the device
 * and loads the shaders.
 */
#include "direct3d/Held.h"
#include "engine/backend/D3DRender.h"
#include "engine/shading/PixelEffects.h"
#include "engine/shading/ShaderFiles.h"
#include "engine/shading/VertexPrograms.h"
#include "tests/engine/support/EngineBench.h"

#include <gtest/gtest.h>

namespace {

// A reference to the renderer's static manager, so it sees the programs of whichever bench is
// currently alive.
VertexProgramManager& Programs = D3DRender::cm_VertexProgramManager;

// The device translates and links a pair of shaders only when it draws with them.
bool Draws(VertexProgram* program, IDirect3DPixelShader9* shader) {
    // Wide enough for the vertex formats used here; three vertices of 64 bytes make a buffer of
    // 192.
    constexpr UINT stride = 64;
    IDirect3DDevice9* device = D3DRender::cm_lpd3dDevice;
    Held<IDirect3DVertexBuffer9> zeros;
    device->CreateVertexBuffer(3 * stride, 0, 0, D3DPOOL_MANAGED, Into(zeros), nullptr);
    // The same buffer serves all four streams, so a program finds data whichever of them its
    // declaration reads. Only the result of the draw call matters, not the picture.
    for (UINT stream = 0; stream < 4; ++stream)
        device->SetStreamSource(stream, zeros.get(), 0, stride);
    program->Enable();
    device->SetPixelShader(shader);
    // Errors in translation or linking come out here and not when the shaders are created, so this
    // result is the actual test.
    return device->DrawPrimitive(D3DPT_TRIANGLELIST, 0, 1) == S_OK;
}

TEST(ShaderPictures, EveryShaderTranslatesAndLinks) {
    EngineBench bench;
    bench.BeginFrame();
    // Fixed counts, here and for the pixel shaders below, keep the loops from passing with too few
    // shaders. Whoever adds or removes one has to adjust them.
    ASSERT_EQ(Programs.GetPrograms().size(), 63);
    for (const auto& program : Programs.GetPrograms())
        EXPECT_TRUE(Draws(program.get(), D3DRender::cm_hPassv0PixelShader)) << program->GetName();

    int pixelShaders = 0;
    for (const auto& file : std::filesystem::directory_iterator(bench.data.Path() / "shaderpc")) {
        // The folder also holds the vertex programs, which the loop above has already covered.
        if (file.path().extension() != ".pso")
            continue;
        ++pixelShaders;
        // If the file cannot be read, value() throws and the test fails.
        const auto code = ReadShaderFile(("shaderpc\\" + file.path().filename().string()).c_str());
        Held<IDirect3DPixelShader9> shader;
        bench.Device()->CreatePixelShader(code.value().data(), Into(shader));
        EXPECT_TRUE(Draws(Programs.IrradianceSphereVP, shader.get())) << file.path();
    }
    EXPECT_EQ(pixelShaders, 56 + 6);
    bench.EndFrame();
}

// Within a row, the engine may bind any of the programs together with any of the pixel shaders.
void DrawEveryPair(const char* settings) {
    using R = D3DRender;
    const VertexProgramManager& p = Programs;
    EngineBench bench(16, 16, settings);
    // Each row stands for the full product of its two lists: three programs and three shaders make
    // nine draws. The table copies the pointers as they are at this moment, so the bench has to be
    // constructed before it.
    const std::pair<std::vector<VertexProgram*>, std::vector<IDirect3DPixelShader9*>> rows[] = {
        {{p.NonRimLitVP, p.SkinFlatDecalVP}, {R::cm_hTintedDecalPixelShader}},
        {{p.FFVP, p.FFTex1VP, p.FFTex2VP, p.FFTex3VP, p.FFTex4VP, p.FFDiffuseVP, p.FFDiffuseTex1VP,
          p.FFDiffuseTex2VP, p.FFDiffuseTex3VP, p.FFDiffuseTex4VP, p.FFLitVP, p.SkinFlatNonTexturedVP,
          p.ShadowGPUVariantVP, p.ShadowSkinVariantVP},
         {R::cm_hPassv0PixelShader}},
        {{p.FFTex1VP, p.FFDiffuseTex1VP, p.XformedLitTex0VP}, {R::cm_hDecalPixelShader}},
        {{p.LightMappedVP, p.SkinTexVP, p.LightmapGrassVP}, {R::cm_hLightMapPixelShader}},
        {{p.LightMappedVP, p.SkinTexVP}, {R::cm_hLightMapOnlyPixelShader}},
        {{p.VertexColorVP, p.SkinTexVP}, {R::cm_hDecalColorPixelShader, R::cm_hColorOnlyPixelShader}},
        {{p.LightMapOverlayVP}, {R::cm_hOverlayLMPixelShader}},
        {{p.VertexColorOverlayVP, p.VertexColorOverlayTex1VP}, {R::cm_hOverlayColorPixelShader}},
        {{p.IrradianceSphereVP, p.SkinIrradianceSphereVP, p.IrradianceNoTexVP},
         {R::cm_hIrradianceSphereMapShader, R::cm_hEnvPixelShader, R::cm_hDecalPixelShader}},
        {{p.IrradianceVertexAlphaVP, p.SkinIrradianceVertexAlphaVP, p.IrradianceNoTexVP},
         {R::cm_hIrradianceVertexAlphaShader, R::cm_hEnvPixelShader, R::cm_hDecalPixelShader}},
        {{p.LightMapIrradianceSphereVP, p.SkinLightMapIrradianceSphereVP},
         {R::cm_hIrradianceSphereMapLightShader}},
        {{p.VertexColorIrradianceSphereVP, p.SkinLightMapIrradianceSphereVP},
         {R::cm_hIrradianceSphereMapColorShader}},
        {{p.GlazeEnvVP, p.SkinGlazeEnvVP}, {R::cm_hBumpyShinyPixelShader}},
        {{p.GlazeVP_TOVAN, p.SkinGlazeVP}, {R::cm_hGlazeDecalRimlightShader}},
        {{p.LightMapGlazeEnvVP_TOVAN, p.VertexColorGlazeEnvVP_TOVAN, p.SkinLightMapGlazeEnvVP},
         {R::cm_hBumpyShinyUnlitPixelShader}},
        {{p.LightMapGlazeVP, p.SkinLightMapGlazeVP}, {R::cm_hGlazeLightmapDecalShader}},
        {{p.VertexColorGlazeVP, p.SkinLightMapGlazeVP}, {R::cm_hGlazeColorDecalShader}},
        {{p.FabricVP, p.FabricVertexALphaVP, p.ClothFabricVP, p.ClothFabricVertexAlphaVP, p.SkinFabricVP,
          p.SkinFabricVertexAlphaVP},
         {R::cm_hFabricPixelShader}},
        {{p.LightMapFabricVP}, {R::cm_hFabricLightPixelShader}},
        {{p.VertexColorFabricVP}, {R::cm_hFabricColorPixelShader}},
        {{p.LightMapFresnelVP}, {R::cm_hFresnelLightPixelShader}},
        {{p.VertexColorFresnelVP}, {R::cm_hFresnelColorPixelShader}},
        {{p.RimLitVP, p.SkinRimLitVP},
         {R::cm_hDecalRimLightPixelShader, R::cm_hDecalRimLightTintMaskPixelShader}},
        {{p.BumpedIrradianceVP, p.SkinBumpedIrradianceVP}, {R::cm_hBumpedIrradianceShader}},
        {{p.BumpedDecalVP, p.SkinBumpedDecalVP}, {R::cm_hBumpedDecalShader, R::cm_hBumpedDecalOnlyShader}},
        {{p.OceanPlaneVP, p.OceanPlane2PassVP}, {R::cm_hBumpyShinyOceanPixelShader}},
        {{p.FFTex1VP}, {R::cm_hOverbrightenShader, R::cm_hPerPixelFlareShader}},
        {{p.FFTex2VP}, {R::cm_hSaturationShader, R::cm_hSingleSaturationShader}},
        {{p.FFTex3VP}, {R::cm_hAccumulationShader}},
        {{p.FFTex4VP}, {R::cm_h4DecalAlphaPixelShader}},
        {{p.FFTex4VPass}, {R::cm_hFullScreenShadowShader}},
    };
    bench.BeginFrame();
    for (const auto& [programs, shaders] : rows)
        for (VertexProgram* program : programs)
            for (size_t i = 0; i < shaders.size(); ++i)
                EXPECT_TRUE(Draws(program, shaders[i])) << program->GetName() << " with shader " << i;
    bench.EndFrame();
}

TEST(ShaderPictures, EveryPairThatTheEngineBindsDraws) {
    DrawEveryPair("");
}

// Forcing the older shaders loads other code behind the same pointers, so the whole table is drawn
// again.
TEST(ShaderPictures, SoDoTheOlderVariants) {
    DrawEveryPair("[Render]\nForceShader1=1\n");
}

// Two files are deleted and two are cut to 10 bytes, one pixel shader and one vertex program each
// time. Those four must be absent afterwards, while their neighbors still load and draw.
TEST(Shaders, AMissingOrCutFileCostsOnlyItsOwnShader) {
    EngineBench bench;
    const auto folder = bench.data.Path() / "shaderpc";
    const auto copy = bench.data.Path() / "copy";
    // The test works on a copy that takes the folder's place, since it is about to damage the
    // files. The trailing separator makes the path lead into the folder even if it is a link.
    std::filesystem::copy(folder / "", copy);
    // If the folder is a symbolic link, remove_all removes only the link and not the files behind
    // it.
    std::filesystem::remove_all(folder);
    std::filesystem::rename(copy, folder);
    for (const char* name : {"fog.pso", "ffvp.vso"})
        std::filesystem::remove(folder / name);
    for (const char* name : {"env.pso", "fftex2vp.vso"})
        std::filesystem::resize_file(folder / name, 10);
    // The bench loaded intact files when it started. The reset makes the engine read the changed
    // folder.
    bench.ResetDevice();

    EXPECT_FALSE(D3DRender::cm_hFogPixelShader || D3DRender::cm_hEnvPixelShader);
    EXPECT_FALSE(Programs.FFVP->IsCreated() || Programs.FFTex2VP->IsCreated());
    // Drawing with a program that was not created has to fail in an orderly way, without a crash.
    EXPECT_FALSE(Draws(Programs.FFVP, D3DRender::cm_hPassv0PixelShader));
    EXPECT_TRUE(Draws(Programs.FFTex1VP, D3DRender::cm_hDecalPixelShader));
    EXPECT_TRUE(D3DRender::cm_hDepthOfField256);
}

// The flags describe a vertex format, and the digit after Tex is its number of texture coordinate
// sets. Normals have a substitute only without texture coordinates, and a format without a
// position has none, so these give null.
TEST(Shaders, SubstitutesFollowTheVertexFormat) {
    using namespace FixedFunctionFlag;
    EngineBench bench;
    const std::pair<unsigned, VertexProgram*> cases[] = {
        {Position | Tex0, Programs.FFVP},
        {Position | Tex4, Programs.FFTex4VP},
        {Position | FixedFunctionFlag::Color | Tex2, Programs.FFDiffuseTex2VP},
        {Position | Normal | Tex0, Programs.FFLitVP},
        {Position | Normal | Tex1, nullptr},
        {Tex1, nullptr},
    };
    for (const auto& [flags, expected] : cases)
        EXPECT_EQ(Programs.GetFixedFunctionShader(flags, true), expected) << flags;
    EXPECT_EQ(Programs.GetFixedFunctionShader(Position | Normal, false), nullptr);
}

TEST(Shaders, DecalEffectHasItsShaderForATextureThatIsBoundLater) {
    EngineBench bench;
    // GetPixelShader adds a reference, which is released at once. The pointer that remains is only
    // compared, never used to call the shader.
    const auto shaderInForce = [&] {
        IDirect3DPixelShader9* shader = nullptr;
        bench.Device()->GetPixelShader(&shader);
        shader->Release();
        return shader;
    };
    // With no texture bound yet, the effect starts with the shader that passes the vertex color
    // through, and EnableDecalShader switches to the one that samples the decal.
    D3DRender::EnablePixelShaders(PixelEffect::Decal, true);
    EXPECT_EQ(shaderInForce(), D3DRender::cm_hPassv0PixelShader);
    EnableDecalShader();
    EXPECT_EQ(shaderInForce(), D3DRender::cm_hDecalPixelShader);
    // Numbers without an effect must leave the shader in force untouched, so the decal shader from
    // above is still expected.
    for (const int unknown : {-1, 28, 39}) {
        D3DRender::EnablePixelShaders(static_cast<PixelEffect>(unknown), true);
        EXPECT_EQ(shaderInForce(), D3DRender::cm_hDecalPixelShader);
    }
}

} // namespace
