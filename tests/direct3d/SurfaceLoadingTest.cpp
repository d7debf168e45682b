// Images that are loaded into surfaces: converted, scaled, compressed.

#include <array>
#include <cstring>

#include "DeviceBench.h"
#include "direct3d/d3dx9.h"
#include "direct3d/resources/Formats.h"

namespace {

using Bytes = std::vector<BYTE>;

// Pixels in memory, row after row without gaps, which is what Pitch tells the loader.
struct Image {
    D3DFORMAT format;
    UINT width, height;
    Bytes pixels;

    RECT Area() const { return {0, 0, static_cast<LONG>(width), static_cast<LONG>(height)}; }
    UINT Pitch() const { return D3DUtils::GetD3DFORMATBytesPerPixel(format) * width; }
};

class SurfaceLoading : public testing::Test {
protected:
    // The body runs before the members are destroyed, so the objects are released while the bench
    // and its device still exist.
    ~SurfaceLoading() override {
        for (IUnknown* object : m_objects)
            object->Release();
    }

    // The fixture keeps the reference, so tests must not release the surface themselves.
    IDirect3DSurface9* MakeSurface(D3DFORMAT format, UINT width, UINT height) {
        IDirect3DSurface9* surface = nullptr;
        EXPECT_EQ(
            m_bench->CreateOffscreenPlainSurface(width, height, format, D3DPOOL_SYSTEMMEM, &surface, nullptr),
            S_OK);
        m_objects.push_back(surface);
        return surface;
    }

    static HRESULT Load(IDirect3DSurface9* surface, const Image& image, DWORD filter = D3DX_DEFAULT,
                        const PALETTEENTRY* palette = nullptr) {
        // The source area has to be given; the loader refuses a null one. The two null pointers in
        // the call stand for no destination palette and the whole destination.
        const RECT area = image.Area();
        return D3DXLoadSurfaceFromMemory(surface, nullptr, nullptr, image.pixels.data(), image.format,
                                         image.Pitch(), palette, &area, filter, 0);
    }

    // Without padding.
    static Bytes Read(IDirect3DSurface9* surface) {
        D3DSURFACE_DESC desc;
        EXPECT_EQ(surface->GetDesc(&desc), S_OK);
        D3DLOCKED_RECT locked;
        EXPECT_EQ(surface->LockRect(&locked, nullptr, D3DLOCK_READONLY), S_OK);
        const auto* data = static_cast<const BYTE*>(locked.pBits);
        // The size follows from format, width and height and not from the pitch of the lock, so
        // this relies on rows that lie back to back. For compressed formats it is the size of the
        // blocks.
        Bytes bytes(data, data + D3DUtils::GetD3DFORMATSize(desc.Format, desc.Width, desc.Height, 1));
        EXPECT_EQ(surface->UnlockRect(), S_OK);
        return bytes;
    }

    DeviceBench m_bench{4, 4};
    std::vector<IUnknown*> m_objects;
};

} // namespace

TEST_F(SurfaceLoading, ColorsArriveInTheirNewFormat) {
    std::array<PALETTEENTRY, 256> palette{};
    // Red 1, green 2, blue 3 and alpha 4. In D3DFMT_A8R8G8B8 blue comes first in memory, hence {3,
    // 2, 1, 4} below. D3DFMT_A8P8 brings an alpha of its own, the 9.
    palette[3] = {1, 2, 3, 4};
    struct Case {
        const char* name;
        D3DFORMAT from;
        Bytes pixel;
        D3DFORMAT to;
        Bytes expected; // None when the conversion is refused.
        bool withPalette = false;
    };
    // Pixels are little endian: {0x00, 0x7C} is 0x7C00, five set bits of red. Widening shifts and
    // leaves the low bits empty, so 31 becomes 31 << 3 = 0xF8 and not 255; six bits of green end
    // at 63 << 2 = 0xFC. Likewise 0x1234 turns into alpha 0x10, red 0x20, green 0x30 and blue
    // 0x40.
    for (const Case& c : {
             // Half floats are clamped and cut off: 0x3800 is 0.5 and gives 127, 0xBC00 is -1 and
             // gives 0. Slopes are shifted by 128, so red 255 becomes 0x7F and green 0 becomes
             // 0x80. An alpha of 127 is below the middle and clears the single bit. Some
             // conversions work in one direction: D3DFMT_A8 goes to D3DFMT_L8, but not back.
             Case{"unchanged", D3DFMT_R5G6B5, {1, 2}, D3DFMT_R5G6B5, {1, 2}},
             {"X8 keeps its fourth byte", D3DFMT_X8R8G8B8, {1, 2, 3, 4}, D3DFMT_A8R8G8B8, {1, 2, 3, 4}},
             {"red, green, blue", D3DFMT_A8B8G8R8, {1, 2, 3, 4}, D3DFMT_A8R8G8B8, {3, 2, 1, 4}},
             {"three bytes", D3DFMT_R8G8B8, {1, 2, 3}, D3DFMT_A8R8G8B8, {1, 2, 3, 255}},
             {"red, 5 bits", D3DFMT_A1R5G5B5, {0x00, 0x7C}, D3DFMT_A8R8G8B8, {0, 0, 0xF8, 0}},
             {"all bits", D3DFMT_A1R5G5B5, {0xFF, 0xFF}, D3DFMT_A8R8G8B8, {0xF8, 0xF8, 0xF8, 255}},
             {"no alpha", D3DFMT_X1R5G5B5, {0x1F, 0x00}, D3DFMT_A8R8G8B8, {0xF8, 0, 0, 255}},
             {"green, 6 bits", D3DFMT_R5G6B5, {0xE0, 0x07}, D3DFMT_A8R8G8B8, {0, 0xFC, 0, 255}},
             {"4 bits", D3DFMT_A4R4G4B4, {0x34, 0x12}, D3DFMT_A8R8G8B8, {0x40, 0x30, 0x20, 0x10}},
             {"10 bits", D3DFMT_A2R10G10B10, {0, 0, 0xF0, 0xFF}, D3DFMT_A8R8G8B8, {0, 0, 255, 0xC0}},
             {"half floats", D3DFMT_G16R16F, {0, 0x38, 0, 0xBC}, D3DFMT_A8R8G8B8, {0, 0, 127, 255}},
             {"palette", D3DFMT_P8, {3}, D3DFMT_A8R8G8B8, {3, 2, 1, 4}, true},
             {"palette, own alpha", D3DFMT_A8P8, {3, 9}, D3DFMT_A8R8G8B8, {3, 2, 1, 9}, true},
             {"to 5 bits", D3DFMT_A8R8G8B8, {0, 0, 255, 127}, D3DFMT_A1R5G5B5, {0x00, 0x7C}},
             {"to slopes", D3DFMT_A8R8G8B8, {0, 0, 255, 0}, D3DFMT_V8U8, {0x7F, 0x80}},
             {"alpha as luminance", D3DFMT_A8, {7}, D3DFMT_L8, {7}},
             {"luminance as alpha", D3DFMT_L8, {7}, D3DFMT_A8, {}},
             {"to red, green, blue", D3DFMT_A8R8G8B8, {1, 2, 3, 4}, D3DFMT_A8B8G8R8, {}},
         }) {
        SCOPED_TRACE(c.name);
        IDirect3DSurface9* surface = MakeSurface(c.to, 1, 1);
        EXPECT_EQ(
            Load(surface, {c.from, 1, 1, c.pixel}, D3DX_DEFAULT, c.withPalette ? palette.data() : nullptr),
            c.expected.empty() ? D3DERR_NOTFOUND : S_OK);
        // After a refusal there is nothing to compare.
        if (!c.expected.empty()) {
            EXPECT_EQ(Read(surface), c.expected);
        }
    }
}

TEST_F(SurfaceLoading, ScalingFollowsTheFilter) {
    // Each value is ten times its row plus its column, so a result tells which pixels went into
    // it.
    const Image square = {D3DFMT_L8, 4, 4, {0, 1, 2, 3, 10, 11, 12, 13, 20, 21, 22, 23, 30, 31, 32, 33}};
    // Blue adds up to 27 and alpha to 1; a quarter of that, cut off, is 6 and 0.
    const Image colors = {D3DFMT_A8R8G8B8, 2, 2, {0, 9, 0, 0, 4, 9, 0, 0, 8, 9, 0, 0, 15, 9, 0, 1}};
    const Image step = {D3DFMT_R8G8B8, 4, 1, {0, 0, 0, 0, 40, 0, 240, 0, 80, 240, 0, 80}};
    struct Case {
        const char* name;
        const Image& image;
        DWORD filter;
        UINT width, height;
        Bytes expected;
    };
    // The last two cases expect the same bytes, because box needs both sides to be halved and here
    // the height stays 1. A mere average of pairs would end in 240, 0, 80. The triangle also takes
    // in the second pixel: 0 / 4 + 240 / 2 + 240 / 4 = 180. At the left edge the second pixel
    // counts twice, which makes 20 of its 40.
    for (const Case& c : {
             // Point takes the pixel at the centre of each 2 by 2 square, such as 11. Box averages
             // the square and cuts off: (0 + 1 + 10 + 11) / 4 gives 5. Without a filter the upper
             // left corner is copied as it is, and a pixel beyond the source comes out as 0.
             Case{"point", square, D3DX_FILTER_POINT, 2, 2, {11, 13, 31, 33}},
             {"box", square, D3DX_FILTER_BOX, 2, 2, {5, 7, 25, 27}},
             {"none, smaller", square, D3DX_FILTER_NONE, 2, 1, {0, 1}},
             {"none, larger", square, D3DX_FILTER_NONE, 5, 1, {0, 1, 2, 3, 0}},
             {"box of colours", colors, D3DX_FILTER_BOX, 1, 1, {6, 9, 0, 0}},
             // The pixels themselves, and what lies between them; the last one is mirrored.
             {"linear, larger", step, D3DX_FILTER_LINEAR, 8, 1, {0, 0,   0,   0,  20,  0,   0,  40,
                                                                 0, 120, 20,  40, 240, 0,   80, 240,
                                                                 0, 80,  240, 0,  80,  240, 0,  80}},
             // A quarter, a half and a quarter around every second pixel.
             {"triangle, smaller", step, D3DX_DEFAULT, 2, 1, {0, 20, 0, 180, 10, 60}},
             {"box, not half", step, D3DX_FILTER_BOX, 2, 1, {0, 20, 0, 180, 10, 60}},
         }) {
        SCOPED_TRACE(c.name);
        IDirect3DSurface9* surface = MakeSurface(c.image.format, c.width, c.height);
        EXPECT_EQ(Load(surface, c.image, c.filter), S_OK);
        EXPECT_EQ(Read(surface), c.expected);
    }
}

TEST_F(SurfaceLoading, WhatCannotBeLoadedIsRefused) {
    const Image image = {D3DFMT_A8R8G8B8, 4, 4, Bytes(64)};
    IDirect3DSurface9* surface = MakeSurface(D3DFMT_A8R8G8B8, 4, 4);
    // Load always passes the full area and no colour key; here both can vary, and so can the
    // destination area.
    const auto load = [&](const RECT* from, const RECT* to, D3DCOLOR colorKey = 0) {
        return D3DXLoadSurfaceFromMemory(surface, nullptr, to, image.pixels.data(), image.format,
                                         image.Pitch(), nullptr, from, D3DX_DEFAULT, colorKey);
    };
    // The inner area lies within the image but doesn't start at its corner, which is refused for
    // images in memory. The reversed one has a negative width, and the outside one reaches to 6 in
    // a surface of 4.
    const RECT whole = image.Area(), inner = {1, 1, 4, 4}, reversed = {0, 0, -4, 4}, outside = {2, 2, 6, 6};
    EXPECT_EQ(load(&whole, nullptr), S_OK);
    // D3DERR_NOTFOUND marks a well-formed request that isn't supported, as here a colour key and
    // further down the scaling of D3DFMT_A8. Wrong arguments give D3DERR_INVALIDCALL.
    EXPECT_EQ(load(&whole, nullptr, 0xFF000000), D3DERR_NOTFOUND);
    EXPECT_EQ(load(nullptr, nullptr), D3DERR_INVALIDCALL);
    EXPECT_EQ(load(&inner, nullptr), D3DERR_INVALIDCALL);
    EXPECT_EQ(load(&reversed, nullptr), D3DERR_INVALIDCALL);
    EXPECT_EQ(load(&whole, &outside), D3DERR_INVALIDCALL);
    EXPECT_EQ(Load(surface, {D3DFMT_P8, 4, 4, Bytes(16)}), D3DERR_INVALIDCALL) << "no palette";
    EXPECT_EQ(Load(surface, {D3DFMT_A8R8G8B8, 2, 2, Bytes(16)}, 9), D3DERR_INVALIDCALL) << "no such filter";
    EXPECT_EQ(Load(MakeSurface(D3DFMT_A8, 2, 2), {D3DFMT_A8, 4, 4, Bytes(16)}, D3DX_FILTER_LINEAR),
              D3DERR_NOTFOUND);
    // Unlocking fails when no lock is held, so this shows that neither the loads that worked nor
    // the refused ones left the surface locked.
    EXPECT_EQ(surface->UnlockRect(), D3DERR_INVALIDCALL) << "a lock was left open";
}

TEST_F(SurfaceLoading, PartsOfSurfacesAreCopiedIntoParts) {
    IDirect3DSurface9* source = MakeSurface(D3DFMT_L8, 4, 2);
    IDirect3DSurface9* destination = MakeSurface(D3DFMT_L8, 3, 3);
    ASSERT_EQ(Load(source, {D3DFMT_L8, 4, 2, {1, 2, 3, 4, 5, 6, 7, 8}}), S_OK);
    // Right and bottom are exclusive, so both areas are 2 by 2 and nothing is scaled. Columns 1
    // and 2 of the source, 2 and 3 over 6 and 7, land in the lower right corner, and the rest of
    // the destination stays 0.
    const RECT from = {1, 0, 3, 2}, to = {1, 1, 3, 3};
    EXPECT_EQ(D3DXLoadSurfaceFromSurface(destination, nullptr, &to, source, nullptr, &from, D3DX_DEFAULT, 0),
              S_OK);
    EXPECT_EQ(Read(destination), (Bytes{0, 0, 0, 0, 2, 3, 0, 6, 7}));
}

TEST_F(SurfaceLoading, SurfacesAreCompressedAndComeBack) {
    // From one corner to the other, in a size that ends amid blocks.
    constexpr UINT width = 21, height = 10;
    Image image = {D3DFMT_A8R8G8B8, width, height, {}};
    for (UINT i = 0; i < width * height; ++i) {
        // At most 4 * (20 + 2 * 9) = 152, so neither the byte nor the differences below overflow.
        // The colours change slowly, which lets the few colours of a block come close to them.
        const auto distance = static_cast<BYTE>(4 * (i % width + 2 * (i / width)));
        image.pixels.insert(image.pixels.end(), {distance, 128, static_cast<BYTE>(240 - distance),
                                                 static_cast<BYTE>(255 - distance / 2)});
    }
    IDirect3DSurface9* source = MakeSurface(D3DFMT_A8R8G8B8, width, height);
    ASSERT_EQ(Load(source, image), S_OK);
    for (D3DFORMAT format : {D3DFMT_DXT1, D3DFMT_DXT3, D3DFMT_DXT5}) {
        SCOPED_TRACE(format);
        IDirect3DSurface9* blocks = MakeSurface(format, width, height);
        IDirect3DSurface9* decoded = MakeSurface(D3DFMT_A8R8G8B8, width, height);
        EXPECT_EQ(
            D3DXLoadSurfaceFromSurface(blocks, nullptr, nullptr, source, nullptr, nullptr, D3DX_DEFAULT, 0),
            S_OK);
        EXPECT_EQ(
            D3DXLoadSurfaceFromSurface(decoded, nullptr, nullptr, blocks, nullptr, nullptr, D3DX_DEFAULT, 0),
            S_OK);
        const Bytes result = Read(decoded);
        for (UINT i = 0; i < result.size(); ++i) {
            // D3DFMT_DXT1 has no room for graded alpha. The values here, 179 and more, come back
            // as 255.
            const bool isOpaque = format == D3DFMT_DXT1 && i % 4 == 3;
            // Compression loses detail, so values may be off by up to 13.
            EXPECT_NEAR(result[i], isOpaque ? 255 : image.pixels[i], 13) << i;
        }
        // A part smaller than the destination would have to be scaled, and that is refused when
        // the destination is compressed.
        const RECT part = {0, 0, 4, 4};
        EXPECT_EQ(
            D3DXLoadSurfaceFromSurface(blocks, nullptr, nullptr, source, nullptr, &part, D3DX_DEFAULT, 0),
            D3DERR_INVALIDCALL);
    }
}

TEST_F(SurfaceLoading, SmallImagesWithClearPixelsAreCompressed) {
    // The image is smaller than a block. Its 248 and 252 fit into five and six bits without loss,
    // so the opaque pixels must come back exactly.
    const Image image = {
        D3DFMT_A8R8G8B8, 2, 2, {0, 0, 248, 255, 0, 252, 0, 0, 0, 252, 0, 255, 0, 0, 248, 200}};
    IDirect3DSurface9* blocks = MakeSurface(D3DFMT_DXT1, 2, 2);
    IDirect3DSurface9* decoded = MakeSurface(D3DFMT_A8R8G8B8, 2, 2);
    ASSERT_EQ(Load(blocks, image), S_OK);
    ASSERT_EQ(
        D3DXLoadSurfaceFromSurface(decoded, nullptr, nullptr, blocks, nullptr, nullptr, D3DX_DEFAULT, 0),
        S_OK);
    // The second pixel has alpha 0 and loses its green: what comes back is 40, 96, 40, still
    // clear. The alpha of 200 in the last one is rounded up to 255.
    EXPECT_EQ(Read(decoded), (Bytes{0, 0, 248, 255, 40, 96, 40, 0, 0, 252, 0, 255, 0, 0, 248, 255}));
}

// Callers know that the bytes of a target come as red, green, blue and alpha. Everywhere else colours are
// what they are called.
TEST_F(SurfaceLoading, TargetsComeWithRedFirst) {
    // Red 0x40, green 0x80 and blue 0xF8 are all different, so a swapped order shows. The target
    // has a single colour, so scaling it down to one pixel changes nothing.
    ASSERT_EQ(m_bench->Clear(0, nullptr, D3DCLEAR_TARGET, 0xFF4080F8, 1, 0), S_OK);
    IDirect3DSurface9* target = nullptr;
    ASSERT_EQ(m_bench->GetRenderTarget(0, &target), S_OK);
    // GetRenderTarget added a reference, which the fixture gives back at the end.
    m_objects.push_back(target);
    const auto load = [](IDirect3DSurface9* destination, IDirect3DSurface9* source) {
        return D3DXLoadSurfaceFromSurface(destination, nullptr, nullptr, source, nullptr, nullptr,
                                          D3DX_DEFAULT, 0);
    };
    IDirect3DSurface9* copy = MakeSurface(D3DFMT_A8R8G8B8, 1, 1);
    ASSERT_EQ(load(copy, target), S_OK);
    // Red comes first here, although the format would put blue there.
    EXPECT_EQ(Read(copy), (Bytes{0x40, 0x80, 0xF8, 0xFF}));

    IDirect3DSurface9* small = MakeSurface(D3DFMT_X1R5G5B5, 1, 1);
    ASSERT_EQ(load(small, copy), S_OK);
    // The copy is still read with red first when it becomes the source: its third byte, 0xF8,
    // arrives as blue, and 0xF8 >> 3 fills the low five bits.
    EXPECT_EQ(Read(small)[0] & 0x1F, 0x1F) << "blue";

    IDirect3DTexture9* texture = m_bench.MakeTexture(Picture(1, 1));
    IDirect3DSurface9* level = nullptr;
    ASSERT_EQ(texture->GetSurfaceLevel(0, &level), S_OK);
    m_objects.push_back(level);
    ASSERT_EQ(load(level, copy), S_OK);
    // In the level of a texture the same colour has blue first, as the format says.
    EXPECT_EQ(Read(level), (Bytes{0xF8, 0x80, 0x40, 0xFF}));
}
