// What pixel shaders know of the geometry, and textures that were drawn.

#include "direct3d/DeviceBench.h"

namespace {

// Passes position and coordinate through unchanged. Pixel shaders of version 3 need a vertex
// shader of version 3 beside them.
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

// Swapping left and right mirrors the rectangle, which turns its back to the viewer. Culling has
// to be off, or the back would not be drawn at all.
TEST(PixelRegisterPictures, FacesAndSlopesAreKnown) {
    DeviceBench bench(4, 1);
    struct Case {
        const char* name;
        const char* pixelShader;
        float left;
        Color expected;
    };
    // The cmp takes c0.x, a 1, where vFace is at least 0, and c0.y, a 0, elsewhere. So the front
    // is white and the back is 0 in all components, alpha included.
    constexpr const char* face = "ps_3_0\ndcl vFace\ndef c0, 1, 0, 0, 0\ncmp oC0, vFace, c0.x, c0.y";
    // The coordinate grows by 1 over 4 pixels, so dsx gives 0.25, and twice that is 0.5, or 128.
    // It doesn't change downwards, so green is 0.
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

// If the depth from the shader were ignored, the first rectangle would lie at 0.9 everywhere and
// the second one, at 0.5, would cover all of it.
TEST(PixelRegisterPictures, DepthMayComeFromTheShader) {
    DeviceBench bench(4, 1);
    bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0, 1, 0);
    // It grows from left to right.
    bench.Draw(
        {.pixelShader = "ps_2_0\ndcl t0\ndef c0, 0, 0, 0, 1\nmov oC0, c0\nmov oDepth, t0.x", .z = 0.9F});
    // The stored depth is below 0.5 in the left two pixels, which therefore stay black, and above
    // it in the right two, which the nearer white rectangle covers.
    Picture expected(4, 1, White);
    expected.At(0, 0) = expected.At(1, 0) = {};
    EXPECT_TRUE(SamePicture(expected, bench.Draw({.z = 0.5F})));
}

// Targets of other heights are other ways around in OpenGL.
TEST(PixelRegisterPictures, PositionsCountFromTheTopLeft) {
    DeviceBench bench(4, 2);
    IDirect3DTexture9* texture = nullptr;
    IDirect3DSurface9* surface = nullptr;
    ASSERT_EQ(bench->CreateTexture(4, 4, 1, D3DUSAGE_RENDERTARGET, D3DFMT_A8R8G8B8, D3DPOOL_DEFAULT, &texture,
                                   nullptr),
              S_OK);
    ASSERT_EQ(texture->GetSurfaceLevel(0, &surface), S_OK);
    // The first round draws to the bench's own target with 2 rows, the second one to the texture
    // with 4. Were the position counted from the bottom, the rows would come out in reverse.
    for (const int height : {2, 4}) {
        Picture expected(4, height);
        // Positions are taken at the middle of a pixel: x = 1 gives 1.5 * 0.25 * 255 = 95.6, and
        // the expected 96 is within the tolerance of 1.
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < 4; ++x)
                expected.At(x, y) = {static_cast<uint8_t>(64 * x + 32), static_cast<uint8_t>(64 * y + 32), 0};
        EXPECT_TRUE(SamePicture(expected,
                                bench.Draw({.states = {{D3DRS_ZENABLE, FALSE}},
                                            .pixelShader = "ps_3_0\ndcl vPos.xy\ndef c0, 0.25, 0.25, 0, 0\n"
                                                           "def c1, 0, 0, 0, 1\nmad oC0, vPos, c0, c1",
                                            .vertexShader = VertexShader}),
                                1))
            << height << " rows";
        // Switches to the texture for the next round, so it has to come after the draw. Setting a
        // target also sets the viewport to its full size.
        bench->SetRenderTarget(0, surface);
    }
    surface->Release();
    texture->Release();
}

TEST(PixelRegisterPictures, DrawnDepthIsComparedOrRead) {
    DeviceBench bench(2, 2);
    IDirect3DSurface9* depthBuffer = nullptr;
    // Adds a reference, which the last line of the test gives back.
    bench->GetDepthStencilSurface(&depthBuffer);
    // Textures of this format return the stored depth itself, whereas D24X8 returns the result of
    // comparing it with the coordinate's third component.
    constexpr auto rawDepth = static_cast<D3DFORMAT>(MAKEFOURCC('D', 'F', '2', '4'));
    // The coordinate's depth of 0.5 lies behind the top left quarter and before the others.
    for (const auto& [format, near, far] :
         {std::tuple{D3DFMT_D24X8, Color{0, 0, 0, 0}, White}, {rawDepth, Color{64, 64, 64, 64}, White}}) {
        SCOPED_TRACE(format);
        IDirect3DTexture9* texture = nullptr;
        IDirect3DSurface9* surface = nullptr;
        ASSERT_EQ(
            bench->CreateTexture(2, 2, 1, D3DUSAGE_DEPTHSTENCIL, format, D3DPOOL_DEFAULT, &texture, nullptr),
            S_OK);
        ASSERT_EQ(texture->GetSurfaceLevel(0, &surface), S_OK);
        bench->SetDepthStencilSurface(surface);
        // The quarter drawn next stores 0.25, and the rest keeps this 1. Read raw, they show as 64
        // and 255. Compared with 0.5, the quarter fails and gives 0, and the rest passes and gives
        // 1.
        bench->Clear(0, nullptr, D3DCLEAR_ZBUFFER, 0, 1, 0);
        bench.Draw({.right = 0, .bottom = 0, .z = 0.25F});
        // The texture must no longer be the depth buffer when the next draw reads from it.
        bench->SetDepthStencilSurface(depthBuffer);

        Picture expected(2, 2, far);
        expected.At(0, 0) = near;
        EXPECT_TRUE(SamePicture(expected,
                                bench.Draw({.textures = {texture},
                                            .states = {{D3DRS_ZENABLE, FALSE}},
                                            .pixelShader = "ps_2_0\ndcl t0\ndcl_2d s0\ndef c0, 0, 0, 0.5, 1\n"
                                                           "mov r0, t0\nmov r0.zw, c0\ntexld r0, r0, s0\n"
                                                           "mov oC0, r0.x"}),
                                1));
        surface->Release();
        texture->Release();
    }
    depthBuffer->Release();
}

// The smaller levels of stripes are gray.
TEST(PixelRegisterPictures, BiasesChooseAmongLevels) {
    DeviceBench bench(4, 4);
    // Takes the texels from a single level instead of blending two, so a bias of 1 shows the
    // second level alone.
    bench->SetSamplerState(0, D3DSAMP_MIPFILTER, D3DTEXF_POINT);
    IDirect3DTexture9* texture = nullptr;
    // A level count of 0 asks for the whole chain, here 4, 2 and 1 texels wide.
    ASSERT_EQ(bench->CreateTexture(4, 4, 0, 0, D3DFMT_A8R8G8B8, D3DPOOL_MANAGED, &texture, nullptr), S_OK);
    D3DLOCKED_RECT locked{};
    ASSERT_EQ(texture->LockRect(0, &locked, nullptr, 0), S_OK);
    Picture stripes(4, 4, White);
    for (int y = 0; y < 4; ++y) {
        // Rows are Pitch bytes apart, which may be more than 4 texels take up.
        auto* row = reinterpret_cast<D3DCOLOR*>(static_cast<BYTE*>(locked.pBits) + y * locked.Pitch);
        for (int x = 0; x < 4; ++x)
            row[x] = x % 2 ? 0xFFFFFFFF : 0xFF000000;
        stripes.At(0, y) = stripes.At(2, y) = {0, 0, 0};
    }
    texture->UnlockRect(0);
    // The bias travels in the w of the coordinate, where texldb looks for it. One level down, a
    // texel covers a black and a white column, and their mean of 127.5 is expected as 128.
    for (const auto& [bias, expected] : {std::pair{"0", stripes}, {"1", Picture(4, 4, {128, 128, 128})}}) {
        EXPECT_TRUE(
            SamePicture(expected,
                        bench.Draw({.textures = {texture},
                                    .pixelShader = std::string("ps_2_0\ndcl t0\ndcl_2d s0\ndef c0, ") + bias +
                                                   ", 0, 0, 0\nmov r0, t0\nmov r0.w, c0.x\n"
                                                   "texldb r0, r0, s0\nmov oC0, r0"}),
                        1))
            << "bias " << bias;
    }
    texture->Release();
}

// Drawn textures stand upside down in OpenGL, and a cube must still fit together.
TEST(PixelRegisterPictures, DrawnCubesAreSeenFromTheirMiddle) {
    DeviceBench bench(1, 1);
    IDirect3DCubeTexture9* cube = nullptr;
    IDirect3DSurface9* backBuffer = nullptr;
    ASSERT_EQ(bench->CreateCubeTexture(4, 1, D3DUSAGE_RENDERTARGET, D3DFMT_A8R8G8B8, D3DPOOL_DEFAULT, &cube,
                                       nullptr),
              S_OK);
    // Adds a reference and remembers the target, since the loop below replaces it.
    bench->GetRenderTarget(0, &backBuffer);

    constexpr int faces = 6;
    for (int face = 0; face < faces; ++face) {
        IDirect3DSurface9* surface = nullptr;
        // Each call adds a reference to the face's surface, which is released at the end of the
        // round.
        cube->GetCubeMapSurface(static_cast<D3DCUBEMAP_FACES>(face), 0, &surface);
        EXPECT_EQ(bench->SetRenderTarget(0, surface), S_OK);
        // Red tells the face, green the way to the right, blue the way down.
        bench.Draw({.states = {{D3DRS_ZENABLE, FALSE}},
                    .pixelShader = "ps_2_0\ndcl t0\ndef c0, " + std::to_string(face / 5.0) +
                                   ", 0, 0, 1\nmov r0, t0.xxyy\nmov r0.xw, c0\nmov oC0, r0"});
        surface->Release();
    }
    // The cube must not be a target any more when it is sampled below.
    bench->SetRenderTarget(0, backBuffer);

    // To the right and further down from the middle of each face.
    constexpr const char* directions[faces] = {"1, -0.75, -0.25", "-1, -0.75, 0.25", "0.25, 1, 0.75",
                                               "0.25, -1, -0.75", "0.25, -0.75, 1",  "-0.25, -0.75, -1"};
    for (int face = 0; face < faces; ++face) {
        // On the first face, right is -z and down is -y. The direction 1, -0.75, -0.25 thus lies
        // at (0.25 + 1) / 2 = 0.625 to the right and (0.75 + 1) / 2 = 0.875 down, which are the
        // middles of the third and fourth of 4 texels. Times 255 they make 159 and 223, and red is
        // face / 5 * 255 = 51 * face.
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
