// What pixel shaders know of the geometry, and textures that were drawn.

#include "direct3d/DeviceBench.h"

namespace {

constexpr const char* VertexShader = R"(
    vs_3_0
    dcl_position v0
    dcl_texcoord v1
    dcl_position o0
    dcl_texcoord o1
    mov o0, v0
    mov o1, v1)";
constexpr Color White{255, 255, 255};

} // namespace

TEST(PixelRegisterPictures, FacesAndSlopesAreKnown) {
    DeviceBench bench(4, 1);
    struct Case {
        const char* name;
        const char* pixelShader;
        float left;
        Color expected;
    };
    constexpr const char* face = "ps_3_0\ndcl vFace\ndef c0, 1, 0, 0, 0\ncmp oC0, vFace, c0.x, c0.y";
    constexpr const char* slope = R"(
        ps_3_0
        dcl_texcoord v0
        def c0, 2, 0, 0, 1
        mov r0, c0
        dsx r0.x, v0.x
        mul r0.x, r0.x, c0.x
        dsy r0.y, v0.x
        mov oC0, r0)";
    for (const auto& [name, pixelShader, left, expected] : {Case{"front", face, -1, White},
                                                            {"back", face, 1, {0, 0, 0, 0}},
                                                            {"slope", slope, -1, {128, 0, 0}}}) {
        EXPECT_TRUE(
            SamePicture(Picture(4, 1, expected),
                        bench.Draw({.states = {{D3DRS_CULLMODE, D3DCULL_NONE}, {D3DRS_ZENABLE, FALSE}},
                                    .pixelShader = pixelShader,
                                    .vertexShader = VertexShader,
                                    .left = left,
                                    .right = -left}),
                        1))
            << name;
    }
}

TEST(PixelRegisterPictures, DepthMayComeFromTheShader) {
    DeviceBench bench(4, 1);
    bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0, 1, 0);
    // It grows from left to right.
    bench.Draw(
        {.pixelShader = "ps_2_0\ndcl t0\ndef c0, 0, 0, 0, 1\nmov oC0, c0\nmov oDepth, t0.x", .z = 0.9F});
    Picture expected(4, 1, White);
    expected.At(0, 0) = expected.At(1, 0) = {};
    EXPECT_TRUE(SamePicture(expected, bench.Draw({.z = 0.5F})));
}

// Drawn textures stand upside down in OpenGL, and a cube must still fit together.
TEST(PixelRegisterPictures, DrawnCubesAreSeenFromTheirMiddle) {
    DeviceBench bench(1, 1);
    IDirect3DCubeTexture9* cube = nullptr;
    IDirect3DSurface9* backBuffer = nullptr;
    ASSERT_EQ(bench->CreateCubeTexture(4, 1, D3DUSAGE_RENDERTARGET, D3DFMT_A8R8G8B8, D3DPOOL_DEFAULT, &cube,
                                       nullptr),
              S_OK);
    bench->GetRenderTarget(0, &backBuffer);

    constexpr int faces = 6;
    for (int face = 0; face < faces; ++face) {
        IDirect3DSurface9* surface = nullptr;
        cube->GetCubeMapSurface(static_cast<D3DCUBEMAP_FACES>(face), 0, &surface);
        EXPECT_EQ(bench->SetRenderTarget(0, surface), S_OK);
        // Red tells the face, green the way to the right, blue the way down.
        bench.Draw({.states = {{D3DRS_ZENABLE, FALSE}},
                    .pixelShader = "ps_2_0\ndcl t0\ndef c0, " + std::to_string(face / 5.0) +
                                   ", 0, 0, 1\nmov r0, t0.xxyy\nmov r0.xw, c0\nmov oC0, r0"});
        surface->Release();
    }
    bench->SetRenderTarget(0, backBuffer);

    // To the right and further down from the middle of each face.
    constexpr const char* directions[faces] = {"1, -0.75, -0.25", "-1, -0.75, 0.25", "0.25, 1, 0.75",
                                               "0.25, -1, -0.75", "0.25, -0.75, 1",  "-0.25, -0.75, -1"};
    for (int face = 0; face < faces; ++face) {
        const Color expected{static_cast<uint8_t>(51 * face), 159, 223};
        EXPECT_TRUE(
            SamePicture(Picture(1, 1, expected),
                        bench.Draw({.textures = {cube},
                                    .states = {{D3DRS_ZENABLE, FALSE}},
                                    .pixelShader = std::string("ps_2_0\ndcl_cube s0\ndef c0, ") +
                                                   directions[face] + ", 0\ntexld r0, c0, s0\nmov oC0, r0"}),
                        1))
            << "face " << face;
    }
    backBuffer->Release();
    cube->Release();
}
