/*
 * Checks surfaces from both sides: the addresses and results their locks give, and the pictures
 * that OpenGL shows after fills, clears and uploads. Each test builds its own small DeviceBench,
 * makes surfaces or a texture on it, and compares what the bench reads or draws with an expected
 * Picture. Some behaviour hangs on state outside the bench: two global switches act while a
 * texture is written and are put back by the test, and a preference is written before the bench is
 * built.
 */
#include "DeviceBench.h"
#include "direct3d/resources/Surface.h"
#include "platform/opengl/OpenGLES.h"
#include "support/Preferences.h"

namespace {

// The caller owns the returned reference and has to release it.
IDirect3DSurface9* MakeSurface(DeviceBench& bench, UINT width, UINT height, D3DFORMAT format) {
    IDirect3DSurface9* surface = nullptr;
    EXPECT_EQ(bench->CreateOffscreenPlainSurface(width, height, format, D3DPOOL_SYSTEMMEM, &surface, nullptr),
              S_OK);
    return surface;
}

} // namespace

TEST(SurfacePictures, LocksGiveWhatTheyAskForAndNothingOutside) {
    DeviceBench bench(4, 4);
    struct Case {
        const char* name;
        D3DFORMAT format;
        UINT width, height;
        RECT rect;
        // Bytes from the start of the whole surface to the start of the locked part. For R5G6B5,
        // 64 wide, a row is 128 bytes, so (4, 2) is at 2 * 128 + 4 * 2 = 264. For DXT1 a row of 16
        // blocks is also 128 bytes, so (8, 4) is at 128 + 2 * 8 = 144.
        int offset; // -1: refused.
    };
    // A rectangle may cover the whole block of an image smaller than that, and may be empty, but
    // not reversed or outside. In the last case row 0x10000000 times 16 bytes is 2^32, which
    // becomes 0 in 32 bits, so the bounds must be checked before the address is computed.
    for (const Case& c : {Case{"pixels", D3DFMT_R5G6B5, 64, 64, {4, 2, 8, 6}, 264},
                          {"blocks", D3DFMT_DXT1, 64, 64, {8, 4, 16, 8}, 144},
                          {"a block larger than the image", D3DFMT_DXT5, 2, 2, {0, 0, 4, 4}, 0},
                          {"nothing", D3DFMT_L8, 4, 4, {2, 2, 2, 2}, 10},
                          {"left of the image", D3DFMT_L8, 4, 4, {-1, 0, 4, 4}, -1},
                          {"right of it", D3DFMT_L8, 4, 4, {0, 0, 5, 4}, -1},
                          {"below it", D3DFMT_L8, 4, 4, {0, 0, 4, 5}, -1},
                          {"reversed", D3DFMT_L8, 4, 4, {3, 0, 1, 4}, -1},
                          {"far below", D3DFMT_A8R8G8B8, 4, 4, {0, 0x10000000, 4, 0x10000001}, -1}}) {
        SCOPED_TRACE(c.name);
        IDirect3DSurface9* surface = MakeSurface(bench, c.width, c.height, c.format);
        D3DLOCKED_RECT whole, part;
        // This lock stays open while the part is locked, since its address is what the offset is
        // measured from.
        ASSERT_EQ(surface->LockRect(&whole, nullptr, D3DLOCK_READONLY), S_OK);
        if (c.offset < 0) {
            EXPECT_EQ(surface->LockRect(&part, &c.rect, 0), D3DERR_INVALIDCALL);
        } else {
            ASSERT_EQ(surface->LockRect(&part, &c.rect, 0), S_OK);
            EXPECT_EQ(static_cast<BYTE*>(part.pBits) - static_cast<BYTE*>(whole.pBits), c.offset);
            EXPECT_EQ(part.Pitch, whole.Pitch);
            EXPECT_EQ(surface->UnlockRect(), S_OK);
        }
        EXPECT_EQ(surface->UnlockRect(), S_OK);
        // Locks are counted: as many unlocks as successful locks are accepted, and one more is
        // refused. A refused lock does not count.
        EXPECT_EQ(surface->UnlockRect(), D3DERR_INVALIDCALL);
        surface->Release();
    }
}

TEST(SurfacePictures, TargetsOfEveryFormatTakeColors) {
    DeviceBench bench(4, 4);
    for (D3DFORMAT format : {D3DFMT_A8R8G8B8, D3DFMT_X8R8G8B8, D3DFMT_R5G6B5, D3DFMT_X1R5G5B5,
                             D3DFMT_A1R5G5B5, D3DFMT_A4R4G4B4, D3DFMT_A16B16G16R16F}) {
        SCOPED_TRACE(format);
        IDirect3DSurface9* surface = nullptr;
        ASSERT_EQ(bench->CreateRenderTarget(4, 4, format, D3DMULTISAMPLE_NONE, 0, FALSE, &surface, nullptr),
                  S_OK);
        // Magenta has each channel at 0 or 255, so even 4 and 5 bits hold it exactly and no
        // tolerance is needed.
        EXPECT_EQ(bench->ColorFill(surface, nullptr, 0xFFFF00FF), S_OK);
        ASSERT_EQ(bench->SetRenderTarget(0, surface), S_OK);
        // For the half-float target the test stops at filling and binding.
        if (format != D3DFMT_A16B16G16R16F) {
            EXPECT_TRUE(SamePicture(Picture(4, 4, {255, 0, 255, 255}), bench.Read()));
        }
        surface->Release();
    }
}

TEST(SurfacePictures, DepthBuffersOfEveryFormatTakeDepthAndNoLocks) {
    DeviceBench bench(4, 4);
    // Takes over the caller's reference and releases it at the end. The colour is cleared together
    // with the depth, so a framebuffer that the depth buffer made incomplete would show in the
    // picture.
    const auto tryOut = [&](IDirect3DSurface9* surface) {
        D3DLOCKED_RECT locked;
        EXPECT_EQ(surface->LockRect(&locked, nullptr, 0), D3DERR_INVALIDCALL);
        ASSERT_EQ(bench->SetDepthStencilSurface(surface), S_OK);
        EXPECT_EQ(bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0xFF00FF00, 1, 0), S_OK);
        EXPECT_TRUE(SamePicture(Picture(4, 4, {0, 255, 0, 255}), bench.Read()));
        // A green picture would also come from a target without depth, so OpenGL is asked whether
        // something is attached. The query concerns the framebuffer bound at this moment, hence
        // its place after the clear and the read.
        GLint kind = GL_NONE;
        glGetFramebufferAttachmentParameterivOES(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT,
                                                 GL_FRAMEBUFFER_ATTACHMENT_OBJECT_TYPE, &kind);
        EXPECT_NE(kind, static_cast<GLint>(GL_NONE));
        surface->Release();
    };
    for (D3DFORMAT format : {D3DFMT_D16, D3DFMT_D24X8, D3DFMT_D32, D3DFMT_D24S8, D3DFMT_D15S1}) {
        SCOPED_TRACE(format);
        IDirect3DSurface9* surface = nullptr;
        ASSERT_EQ(
            bench->CreateDepthStencilSurface(4, 4, format, D3DMULTISAMPLE_NONE, 0, FALSE, &surface, nullptr),
            S_OK);
        tryOut(surface);

        IDirect3DTexture9* texture = nullptr;
        ASSERT_EQ(
            bench->CreateTexture(4, 4, 1, D3DUSAGE_DEPTHSTENCIL, format, D3DPOOL_DEFAULT, &texture, nullptr),
            S_OK);
        // The level comes with its own reference, which tryOut releases; the texture is released
        // separately.
        ASSERT_EQ(texture->GetSurfaceLevel(0, &surface), S_OK);
        tryOut(surface);
        texture->Release();
    }
    IDirect3DSurface9* surface = nullptr;
    EXPECT_EQ(bench->CreateDepthStencilSurface(4, 4, D3DFMT_D24X4S4, D3DMULTISAMPLE_NONE, 0, FALSE, &surface,
                                               nullptr),
              D3DERR_NOTAVAILABLE);
}

// As the cache of glyphs does it: several writes for one upload, with the channels as they stand.
TEST(SurfacePictures, UploadsCanWaitAndKeepTheOrderOfChannels) {
    DeviceBench bench(2, 1);
    IDirect3DTexture9* texture = bench.MakeTexture(Picture(2, 1));
    // Locks a single pixel, whose bytes lie in memory as blue, green, red, alpha.
    const auto write = [&](LONG x, D3DCOLOR color) {
        const RECT rect{x, 0, x + 1, 1};
        D3DLOCKED_RECT locked;
        ASSERT_EQ(texture->LockRect(0, &locked, &rect, 0), S_OK);
        *static_cast<D3DCOLOR*>(locked.pBits) = color;
        EXPECT_EQ(texture->UnlockRect(0), S_OK);
    };
    Picture expected(2, 1);
    // While this is set, a write reaches the memory of the texture but not OpenGL, so the first
    // draw still shows the old picture.
    IosIgnoreTextureUpload = true;
    write(0, 0xFF102030);
    EXPECT_TRUE(SamePicture(expected, bench.Draw({.textures = {texture}})));

    IosIgnoreTextureUpload = false;
    // Writing the second pixel brings the first one along, so an upload takes in more than the
    // rectangle last locked.
    write(1, 0xFF405060);
    expected.pixels = {{0x10, 0x20, 0x30}, {0x40, 0x50, 0x60}};
    EXPECT_TRUE(SamePicture(expected, bench.Draw({.textures = {texture}})));

    PLX_Surface_DoNotSwapRGBA = true;
    // The bytes 60 50 40 are now taken as red, green, blue. The first pixel turns round as well,
    // though it was not written again. The switch matters during the write, so it can be put back
    // before the draw.
    write(1, 0xFF405060);
    PLX_Surface_DoNotSwapRGBA = false;
    expected.pixels = {{0x30, 0x20, 0x10}, {0x60, 0x50, 0x40}};
    EXPECT_TRUE(SamePicture(expected, bench.Draw({.textures = {texture}})));
}

TEST(SurfacePictures, TargetsAreClearedOnceWhenThatWasPutOff) {
    // This has to precede the bench, so that the device finds the preference when it is made.
    WritePreferences(R"({"PLXDeferFBOClear": true})");
    DeviceBench bench(4, 1);
    IDirect3DSurface9* surface = nullptr;
    ASSERT_EQ(
        bench->CreateRenderTarget(4, 1, D3DFMT_A8R8G8B8, D3DMULTISAMPLE_NONE, 0, FALSE, &surface, nullptr),
        S_OK);
    ASSERT_EQ(bench->SetRenderTarget(0, surface), S_OK);
    // From -1 to -0.5 is a quarter of the width, so this covers pixel 0, and the next draw, from
    // 0.5 to 1, covers pixel 3. Pixel 0 would be lost if the second draw cleared the target again.
    bench.Draw({.right = -0.5F});
    Picture expected(4, 1, {0, 0, 0, 0});
    expected.At(0, 0) = expected.At(3, 0) = {255, 255, 255};
    EXPECT_TRUE(SamePicture(expected, bench.Draw({.left = 0.5F})));
    surface->Release();
}
