#include "direct3d/Held.h"
#include "engine/backend/D3DRender.h"
#include "engine/shading/PixelEffects.h"
#include "engine/shading/ShaderFiles.h"
#include "engine/shading/VertexPrograms.h"
#include "tests/engine/support/EngineBench.h"

#include <gtest/gtest.h>

namespace {

VertexProgramManager& Programs = D3DRender::cm_VertexProgramManager;

// The device translates and links a pair of shaders only when it draws with them.
bool Draws(VertexProgram* program, IDirect3DPixelShader9* shader) {
    constexpr UINT stride = 64;
    IDirect3DDevice9* device = D3DRender::cm_lpd3dDevice;
    Held<IDirect3DVertexBuffer9> zeros;
    device->CreateVertexBuffer(3 * stride, 0, 0, D3DPOOL_MANAGED, Into(zeros), nullptr);
    for (UINT stream = 0; stream < 4; ++stream)
        device->SetStreamSource(stream, zeros.get(), 0, stride);
    program->Enable();
    device->SetPixelShader(shader);
    return device->DrawPrimitive(D3DPT_TRIANGLELIST, 0, 1) == S_OK;
}

// The pairs of the render paths, the shadows, the ocean and the screen effects are drawn by their own tests.
TEST(ShaderPictures, EveryShaderTranslatesAndLinks) {
    EngineBench bench;
    bench.BeginFrame();
    ASSERT_EQ(Programs.GetPrograms().size(), 63);
    for (const auto& program : Programs.GetPrograms()) {
        const bool writesColor = program->GetName().find("GlazeEnv") == std::string::npos;
        EXPECT_TRUE(Draws(program.get(), writesColor ? D3DRender::cm_hPassv0PixelShader
                                                     : D3DRender::cm_hBumpyShinyUnlitPixelShader))
            << program->GetName();
    }

    int pixelShaders = 0;
    for (const auto& file : std::filesystem::directory_iterator(bench.data.Path() / "shaderpc")) {
        if (file.path().extension() != ".pso")
            continue;
        ++pixelShaders;
        const auto code = ReadShaderFile(("shaderpc\\" + file.path().filename().string()).c_str());
        Held<IDirect3DPixelShader9> shader;
        bench.Device()->CreatePixelShader(code.value().data(), Into(shader));
        EXPECT_TRUE(Draws(Programs.IrradianceSphereVP, shader.get())) << file.path();
    }
    EXPECT_EQ(pixelShaders, 56 + 6);

    for (VertexProgram* program : {Programs.FFTex1VP, Programs.FFDiffuseTex1VP, Programs.XformedLitTex0VP})
        EXPECT_TRUE(Draws(program, D3DRender::cm_hDecalPixelShader)) << program->GetName();
    EXPECT_TRUE(Draws(Programs.LightmapGrassVP, D3DRender::cm_hLightMapPixelShader));
    EXPECT_TRUE(Draws(Programs.IrradianceNoTexVP, D3DRender::cm_hIrradianceSphereMapShader));
    bench.EndFrame();
}

TEST(Shaders, AMissingOrCutFileCostsOnlyItsOwnShader) {
    EngineBench bench;
    const auto folder = bench.data.Path() / "shaderpc";
    const auto copy = bench.data.Path() / "copy";
    std::filesystem::copy(folder / "", copy);
    std::filesystem::remove_all(folder);
    std::filesystem::rename(copy, folder);
    for (const char* name : {"fog.pso", "ffvp.vso"})
        std::filesystem::remove(folder / name);
    for (const char* name : {"env.pso", "fftex2vp.vso"})
        std::filesystem::resize_file(folder / name, 10);
    bench.ResetDevice();

    EXPECT_FALSE(D3DRender::cm_hFogPixelShader || D3DRender::cm_hEnvPixelShader);
    EXPECT_FALSE(Programs.FFVP->IsCreated() || Programs.FFTex2VP->IsCreated());
    EXPECT_FALSE(Draws(Programs.FFVP, D3DRender::cm_hPassv0PixelShader));
    EXPECT_TRUE(Draws(Programs.FFTex1VP, D3DRender::cm_hDecalPixelShader));
    EXPECT_TRUE(D3DRender::cm_hDepthOfField256);
}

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

TEST(Shaders, DecalEffectWithoutATextureChoosesByItsMarker) {
    EngineBench bench;
    const auto shaderAfter = [&](PixelEffect effect, CZypTexture* fourth) {
        D3DRender::EnablePixelShaders(effect, true, nullptr, nullptr, nullptr, fourth);
        IDirect3DPixelShader9* shader = nullptr;
        bench.Device()->GetPixelShader(&shader);
        shader->Release();
        return shader;
    };
    EXPECT_EQ(shaderAfter(PixelEffect::Decal, nullptr), D3DRender::cm_hPassv0PixelShader);
    EXPECT_EQ(shaderAfter(PixelEffect::Decal, KeepDecalShader), D3DRender::cm_hDecalPixelShader);
    for (const int unknown : {-1, 28, 39})
        EXPECT_EQ(shaderAfter(static_cast<PixelEffect>(unknown), nullptr), D3DRender::cm_hDecalPixelShader);
}

} // namespace
