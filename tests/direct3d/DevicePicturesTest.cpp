/*
 * Draws, clears, copies and presents with a real device and compares the resulting pixels with
 * pictures built by hand. Tests set up a bench, run device calls and read back either the render
 * target or the window, which can differ in size and gamma. Orange and blue exist both as picture
 * colours and as Direct3D colours, so an exchange of red and blue shows up at once. Objects
 * fetched from the device are released before the bench goes, except textures that the bench made.
 */
#include "DeviceBench.h"

#include "platform/opengl/Blitter.h"
#include "platform/opengl/TextDrawing.h"

namespace {

constexpr Color Orange{255, 128, 0, 255};
constexpr Color Blue{0, 0, 255, 255};
constexpr D3DCOLOR OrangeARGB = D3DCOLOR_XRGB(255, 128, 0);
constexpr D3DCOLOR BlueARGB = D3DCOLOR_XRGB(0, 0, 255);

// Right and bottom are exclusive: {0, 0, 40, 5} fills the rows 0 to 4. Nothing is clipped here, so
// the rectangle has to lie within the picture.
void Fill(Picture& picture, const RECT& rect, Color color) {
    for (LONG y = rect.top; y < rect.bottom; ++y) {
        for (LONG x = rect.left; x < rect.right; ++x)
            picture.At(x, y) = color;
    }
}

// Gives a borrowed pointer: it is good only while the texture lives, and callers must not release
// it.
IDirect3DSurface9* GetLevel(IDirect3DTexture9* texture) {
    IDirect3DSurface9* surface = nullptr;
    EXPECT_EQ(texture->GetSurfaceLevel(0, &surface), S_OK);
    surface->Release(); // The texture holds it.
    return surface;
}

// The caller owns the texture and has to release it before the bench is destroyed.
IDirect3DTexture9* CreateTarget(IDirect3DDevice9* device, UINT width, UINT height) {
    IDirect3DTexture9* texture = nullptr;
    EXPECT_EQ(device->CreateTexture(width, height, 1, D3DUSAGE_RENDERTARGET, D3DFMT_A8R8G8B8, D3DPOOL_DEFAULT,
                                    &texture, nullptr),
              S_OK);
    return texture;
}

} // namespace

TEST(DevicePictures, ShowTheBackBuffer) {
    Picture expected(40, 20, Orange);
    Fill(expected, {0, 0, 40, 5}, Blue);
    // The second device finds everything as the first one did.
    for (int i = 0; i < 2; ++i) {
        DeviceBench bench(40, 20);
        EXPECT_EQ(bench.parameters.BackBufferWidth, 40u);
        EXPECT_EQ(bench.parameters.BackBufferHeight, 20u);
        EXPECT_EQ(bench.parameters.BackBufferFormat, D3DFMT_A8R8G8B8);
        EXPECT_EQ(bench.parameters.BackBufferCount, 1u);

        const D3DRECT top{0, 0, 40, 5};
        EXPECT_EQ(bench->Clear(0, nullptr, D3DCLEAR_TARGET, OrangeARGB, 1, 0), S_OK);
        EXPECT_EQ(bench->Clear(1, &top, D3DCLEAR_TARGET, BlueARGB, 1, 0), S_OK);
        // What a pass left switched off must not reach the window.
        bench->SetRenderState(D3DRS_COLORWRITEENABLE, 0);
        EXPECT_EQ(bench->Present(nullptr, nullptr, nullptr, nullptr), S_OK);
        EXPECT_TRUE(SamePicture(expected, bench.ReadWindow(), 0, false));

        // Green 128 becomes 255 * (128 / 255)^2.2, about 56, at the lower left, where the picture
        // is orange. The back buffer isn't drawn again; only presenting it differs.
        PLXSetBlitterGamma(2.2F);
        EXPECT_EQ(bench->Present(nullptr, nullptr, nullptr, nullptr), S_OK);
        EXPECT_NEAR(bench.ReadWindow().At(0, 19).g, 56, 1);
        // The gamma isn't set through the device, so it goes back to 1 before the next round
        // compares exact colours.
        PLXSetBlitterGamma(1);
    }
}

TEST(DevicePictures, KeepTheirProportionsBetweenBars) {
    DeviceBench bench(40, 20);
    // A blue window first: the bars must be painted black by the second Present, not merely left
    // as they were.
    bench->Clear(0, nullptr, D3DCLEAR_TARGET, BlueARGB, 1, 0);
    bench->Present(nullptr, nullptr, nullptr, nullptr);
    D3DPRESENT_PARAMETERS square = bench.parameters;
    square.BackBufferWidth = square.BackBufferHeight = 10;
    ASSERT_EQ(bench->Reset(&square), S_OK);
    bench->Clear(0, nullptr, D3DCLEAR_TARGET, OrangeARGB, 1, 0);
    bench->Present(nullptr, nullptr, nullptr, nullptr);

    // A 10 by 10 picture fits into 40 by 20 at twice its size, as 20 by 20. That leaves (40 - 20)
    // / 2 = 10 columns of black on either side.
    Picture expected(40, 20, Color{0, 0, 0, 255});
    Fill(expected, {10, 0, 30, 20}, Orange);
    EXPECT_TRUE(SamePicture(expected, bench.ReadWindow(), 0, false));
}

TEST(DevicePictures, ClearWhatViewportAndScissorLeave) {
    DeviceBench bench(16, 8);
    // The viewport and the scissor are given by their corners. Without rects the clear gets a
    // count of 0 and covers what viewport and scissor leave; an empty cleared list means that the
    // picture stays orange.
    struct Case {
        const char* name;
        RECT viewport;
        RECT scissor;
        std::vector<D3DRECT> rects;
        std::vector<RECT> cleared;
    };
    constexpr RECT Whole{0, 0, 16, 8};
    // The cleared area is the intersection. For "both", {2, 1, 6, 4} and {3, 2, 9, 5} share {3, 2,
    // 6, 4}: the larger left and top, the smaller right and bottom. A rectangle reaching to 30, 30
    // is cut at the target's edge, 16, 8, and one that misses the viewport clears nothing but
    // still succeeds.
    for (const auto& [name, viewport, scissor, rects, cleared] : {
             Case{"everything", Whole, Whole, {}, {Whole}},
             Case{"a viewport", {2, 1, 6, 4}, Whole, {}, {{2, 1, 6, 4}}},
             Case{"a scissor rectangle", Whole, {3, 2, 9, 5}, {}, {{3, 2, 9, 5}}},
             Case{"both", {2, 1, 6, 4}, {3, 2, 9, 5}, {}, {{3, 2, 6, 4}}},
             Case{"two rectangles",
                  Whole,
                  Whole,
                  {{0, 0, 2, 2}, {10, 6, 30, 30}},
                  {{0, 0, 2, 2}, {10, 6, 16, 8}}},
             Case{"a rectangle outside of the viewport", {2, 1, 6, 4}, Whole, {{8, 5, 9, 6}}, {}},
             Case{"a first rectangle that covers the rest",
                  Whole,
                  Whole,
                  {{0, 0, 16, 8}, {1, 1, 2, 2}},
                  {Whole}},
         }) {
        SCOPED_TRACE(name);
        EXPECT_EQ(bench->Clear(0, nullptr, D3DCLEAR_TARGET, OrangeARGB, 1, 0), S_OK);
        // Direct3D wants a corner and a size: {2, 1, 6, 4} becomes X 2, Y 1, width 4 and height 3.
        const D3DVIEWPORT9 part{static_cast<DWORD>(viewport.left),
                                static_cast<DWORD>(viewport.top),
                                static_cast<DWORD>(viewport.right - viewport.left),
                                static_cast<DWORD>(viewport.bottom - viewport.top),
                                0,
                                1};
        bench->SetViewport(&part);
        bench->SetScissorRect(&scissor);
        bench->SetRenderState(D3DRS_SCISSORTESTENABLE, TRUE);
        // A clear must ignore the write mask. If it obeyed, blue over orange would change red
        // alone and give (0, 128, 0). The mask also stays set for the orange clear of the next
        // round.
        bench->SetRenderState(D3DRS_COLORWRITEENABLE, D3DCOLORWRITEENABLE_RED);
        EXPECT_EQ(
            bench->Clear(static_cast<DWORD>(rects.size()), rects.data(), D3DCLEAR_TARGET, BlueARGB, 1, 0),
            S_OK);

        Picture expected(16, 8, Orange);
        for (const RECT& rect : cleared)
            Fill(expected, rect, Blue);
        EXPECT_TRUE(SamePicture(expected, bench.Read()));

        // The next round starts by clearing the whole target to orange, so neither the scissor nor
        // the small viewport may remain.
        bench->SetRenderState(D3DRS_SCISSORTESTENABLE, FALSE);
        const D3DVIEWPORT9 all{0, 0, 16, 8, 0, 1};
        bench->SetViewport(&all);
    }
}

TEST(DevicePictures, CopyBetweenTargets) {
    DeviceBench bench(16, 8);
    IDirect3DTexture9* texture = CreateTarget(bench.device, 8, 8);
    IDirect3DSurface9* target = GetLevel(texture);
    IDirect3DSurface9* backBuffer = nullptr;
    bench->GetBackBuffer(0, 0, D3DBACKBUFFER_TYPE_MONO, &backBuffer);
    // A small viewport that fills and copies must neither obey nor change; it is read back after
    // them.
    const D3DVIEWPORT9 part{1, 2, 3, 4, 0, 1};
    bench->SetViewport(&part);

    EXPECT_EQ(bench->ColorFill(target, nullptr, BlueARGB), S_OK);
    EXPECT_EQ(bench->ColorFill(backBuffer, nullptr, OrangeARGB), S_OK);
    // Source and destination differ in shape, so 4 by 4 pixels are stretched to 8 by 2.
    const RECT from{0, 0, 4, 4};
    const RECT to{8, 0, 16, 2};
    EXPECT_EQ(bench->StretchRect(target, &from, backBuffer, &to, D3DTEXF_NONE), S_OK);
    Picture expected(16, 8, Orange);
    Fill(expected, to, Blue);
    EXPECT_TRUE(SamePicture(expected, bench.Read()));

    D3DVIEWPORT9 viewport;
    bench->GetViewport(&viewport);
    EXPECT_EQ(viewport.X, 1u);
    EXPECT_EQ(viewport.Height, 4u);

    IDirect3DSurface9* plain = nullptr;
    ASSERT_EQ(bench->CreateOffscreenPlainSurface(16, 8, D3DFMT_A8R8G8B8, D3DPOOL_SYSTEMMEM, &plain, nullptr),
              S_OK);
    // Filling part of the back buffer is refused, and so is filling a surface in system memory.
    // Stretching from such a surface fails with a different code.
    EXPECT_EQ(bench->ColorFill(backBuffer, &from, BlueARGB), D3DERR_INVALIDCALL);
    EXPECT_EQ(bench->ColorFill(plain, nullptr, BlueARGB), D3DERR_INVALIDCALL);
    EXPECT_EQ(bench->StretchRect(plain, nullptr, backBuffer, nullptr, D3DTEXF_NONE), D3DERR_NOTAVAILABLE);

    // Callers rely on the order red, green, blue, alpha here.
    EXPECT_EQ(bench->GetRenderTargetData(backBuffer, plain), S_OK);
    D3DLOCKED_RECT locked{};
    ASSERT_EQ(plain->LockRect(&locked, nullptr, D3DLOCK_READONLY), S_OK);
    const auto* pixels = static_cast<const BYTE*>(locked.pBits);
    // The first pixel lies in the orange part. Bytes 60 to 63 are pixel 15 of the same row, the
    // last one of the blue rectangle.
    EXPECT_EQ(std::vector(pixels, pixels + 4), (std::vector<BYTE>{255, 128, 0, 255}));
    EXPECT_EQ(std::vector(pixels + 60, pixels + 64), (std::vector<BYTE>{0, 0, 255, 255}));
    plain->UnlockRect();

    // The target isn't in this list because GetLevel only lent it; it goes with its texture.
    for (IUnknown* object : std::initializer_list<IUnknown*>{plain, backBuffer, texture})
        object->Release();
}

// A picture goes from a texture into a target texture and from there to the back buffer. Its blue
// rectangle lies off centre, so a picture turned upside down or mirrored on either way would be
// noticed.
TEST(DevicePictures, DrawIntoTexturesAndBack) {
    DeviceBench bench(64, 32);
    Picture picture(64, 32, Orange);
    Fill(picture, {3, 2, 20, 7}, Blue);
    IDirect3DTexture9* source = bench.MakeTexture(picture);

    IDirect3DSurface9* backBuffer = nullptr;
    IDirect3DSurface9* depth = nullptr;
    bench->GetRenderTarget(0, &backBuffer);
    IDirect3DTexture9* texture = CreateTarget(bench.device, 64, 32);
    ASSERT_EQ(bench->CreateDepthStencilSurface(64, 32, D3DFMT_D24S8, D3DMULTISAMPLE_NONE, 0, FALSE, &depth,
                                               nullptr),
              S_OK);
    EXPECT_EQ(bench->SetRenderTarget(0, GetLevel(texture)), S_OK);
    EXPECT_EQ(bench->SetDepthStencilSurface(depth), S_OK);
    // The new depth surface needs a first value: 1 lets the quad at 0.5 pass.
    EXPECT_EQ(bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0, 1, 0), S_OK);
    EXPECT_TRUE(SamePicture(picture, bench.Draw({.textures = {source}})));

    // The depth surface isn't cleared again and holds what the first quad left, so the next draw
    // does without the depth test.
    EXPECT_EQ(bench->SetRenderTarget(0, backBuffer), S_OK);
    EXPECT_TRUE(
        SamePicture(picture, bench.Draw({.textures = {texture}, .states = {{D3DRS_ZENABLE, FALSE}}})));

    // A target that dies while it is the current one leaves none.
    EXPECT_EQ(bench->SetRenderTarget(0, GetLevel(texture)), S_OK);
    depth->Release();
    texture->Release();
    // Starts as something other than null, so that the null checked below must come from the call,
    // which still reports success.
    IDirect3DSurface9* none = backBuffer;
    EXPECT_EQ(bench->GetRenderTarget(0, &none), S_OK);
    EXPECT_EQ(none, nullptr);
    EXPECT_EQ(bench->Clear(0, nullptr, D3DCLEAR_TARGET, 0, 1, 0), D3DERR_INVALIDCALL);
    // Once a target is set again, drawing works as before, although the test has given up the
    // depth surface.
    EXPECT_EQ(bench->SetRenderTarget(0, backBuffer), S_OK);
    EXPECT_TRUE(SamePicture(picture, bench.Draw({.textures = {source}})));
    backBuffer->Release();
}

TEST(DevicePictures, ComeOutAtTheSizeOfAReset) {
    DeviceBench bench(16, 8);
    IDirect3DSurface9* old = nullptr;
    bench->GetBackBuffer(0, 0, D3DBACKBUFFER_TYPE_MONO, &old);

    // Reset writes to the structure it is given and leaves it emptied, so it gets a copy and
    // bench.parameters stays usable for the later attempts.
    D3DPRESENT_PARAMETERS same = bench.parameters;
    EXPECT_EQ(bench->Reset(&same), S_OK);
    EXPECT_EQ(same.BackBufferWidth, 0u);
    EXPECT_EQ(same.BackBufferFormat, D3DFMT_UNKNOWN);
    IDirect3DSurface9* backBuffer = nullptr;
    bench->GetBackBuffer(0, 0, D3DBACKBUFFER_TYPE_MONO, &backBuffer);
    // With an unchanged size the back buffer survives as the same object.
    EXPECT_EQ(backBuffer, old);
    backBuffer->Release();

    D3DPRESENT_PARAMETERS larger = bench.parameters;
    larger.BackBufferWidth = 32;
    larger.BackBufferHeight = 16;
    EXPECT_EQ(bench->Reset(&larger), S_OK);
    old->Release(); // Outlived its time; the device must not suffer.
    EXPECT_EQ(bench->Clear(0, nullptr, D3DCLEAR_TARGET, OrangeARGB, 1, 0), S_OK);
    EXPECT_TRUE(SamePicture(Picture(32, 16, Orange), bench.Read()));
    EXPECT_EQ(bench->Present(nullptr, nullptr, nullptr, nullptr), S_OK);
    // The window keeps its 16 by 8 pixels. The back buffer of 32 by 16 has the same proportions,
    // so it is scaled down without bars.
    EXPECT_TRUE(SamePicture(Picture(16, 8, Orange), bench.ReadWindow(), 0, false));

    // 1 << 20 is a width of 1048576. The second attempt shows that one failure doesn't alter the
    // answer to the next.
    for (const char* attempt : {"first", "second"}) {
        D3DPRESENT_PARAMETERS impossible = bench.parameters;
        impossible.BackBufferWidth = 1 << 20;
        EXPECT_EQ(bench->Reset(&impossible), D3DERR_NOTAVAILABLE) << attempt;
    }
}

// Subtitles and labels are drawn into the device's picture without its knowledge.
TEST(DevicePictures, TextInBetweenLeavesTheNextDrawAlone) {
    DeviceBench bench(96, 48);
    // The quad starts at x = (1 - 0.5) / 2 * 96 = 24 and y = (1 - 0.5) / 2 * 48 = 12 and reaches
    // the lower right corner. The text's box ends at column 24, so the letter falls on plain blue.
    const Quad quad{.textures = {bench.MakeTexture(Picture(2, 2, Orange))}, .left = -0.5F, .top = 0.5F};
    const auto draw = [&] {
        EXPECT_EQ(bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, BlueARGB, 1, 0), S_OK);
        return bench.Draw(quad);
    };
    const Picture before = draw();
    PLX::PLX_GLDrawTextWrapped("M", true, 20, 96, 48, 0, 0, 24, 24, 1, false);
    const Picture withText = bench.Read();
    // Counts the pixels that the text changed. They have to stay within the box of 24 by 24, and
    // there must be more than a few, or the last comparison would prove nothing.
    int lit = 0;
    for (int y = 0; y < 48; ++y) {
        for (int x = 0; x < 96; ++x) {
            const bool isLit = withText.At(x, y) != before.At(x, y);
            EXPECT_FALSE(isLit && (x >= 24 || y >= 24)) << x << ", " << y;
            lit += isLit;
        }
    }
    EXPECT_GT(lit, 20);
    EXPECT_TRUE(SamePicture(before, draw()));
}
