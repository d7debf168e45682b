// Files of surfaces, read by a program that knows nothing of ours.

#include <cstdlib>
#include <filesystem>

#include "DeviceBench.h"
#include "direct3d/d3dx9.h"
#include "support/TemporaryFolder.h"

namespace {

// The width of 33 leaves one column beyond the last whole block of 4, and a row of 33 pixels at 3
// bytes is 99 bytes, which BMP pads to 100. A width of 32 would reach neither case.
constexpr int Width = 33, Height = 32;

// Four areas, in a size that ends amid blocks and whose rows need padding.
Color AreaColor(int x, int y) {
    // The borders at 16 lie between blocks of 4, so a compressed block holds a single colour. The
    // index counts right and down: (20, 5) gives 1, green, and (20, 20) gives 3, the mixed colour.
    constexpr Color Colors[] = {{255, 0, 0}, {0, 255, 0}, {0, 0, 255}, {200, 100, 48}};
    return Colors[(x < 16 ? 0 : 1) + (y < 16 ? 0 : 2)];
}

Picture Areas() {
    Picture picture(Width, Height);
    for (int i = 0; i < Width * Height; ++i)
        picture.pixels[i] = AreaColor(i % Width, i / Width);
    return picture;
}

// The file becomes three bare bytes a pixel without a header, so the caller must know the size,
// and the byte count is the check on it. Fewer bytes leave the rest of the picture as it was
// constructed; more of them make at() throw.
Picture ReadWithImageMagick(const std::string& file, int width, int height) {
    const std::string raw = file + ".raw";
    // The orientation a file states is applied here, so that the bytes come out in rows from the
    // top.
    EXPECT_EQ(std::system(("convert " + file + " -auto-orient -alpha off -depth 8 rgb:" + raw).c_str()), 0);
    const std::string bytes = ReadWholeFile(raw);
    Picture picture(width, height);
    EXPECT_EQ(bytes.size(), picture.pixels.size() * 3);
    for (size_t i = 0; i < bytes.size() / 3; ++i)
        picture.pixels.at(i) = {static_cast<uint8_t>(bytes[i * 3]), static_cast<uint8_t>(bytes[i * 3 + 1]),
                                static_cast<uint8_t>(bytes[i * 3 + 2])};
    return picture;
}

class SurfaceSaving : public testing::Test {
protected:
    // This body runs before the members are destroyed, so the objects are released while the
    // device in m_bench still lives.
    ~SurfaceSaving() override {
        for (IUnknown* object : m_objects)
            object->Release();
    }

    // The pixels are handed over as A8B8G8R8, which has red first in memory, and the loader
    // converts or compresses them to the format of the surface. The fixture keeps the reference,
    // so a test must not release the surface itself.
    IDirect3DSurface9* MakeSurface(D3DFORMAT format, const Picture& picture) {
        IDirect3DSurface9* surface = nullptr;
        EXPECT_EQ(m_bench->CreateOffscreenPlainSurface(picture.width, picture.height, format,
                                                       D3DPOOL_SYSTEMMEM, &surface, nullptr),
                  S_OK);
        m_objects.push_back(surface);
        const RECT area = {0, 0, picture.width, picture.height};
        EXPECT_EQ(D3DXLoadSurfaceFromMemory(surface, nullptr, nullptr, picture.pixels.data(), D3DFMT_A8B8G8R8,
                                            picture.width * 4, nullptr, &area, D3DX_DEFAULT, 0),
                  S_OK);
        return surface;
    }

    void ExpectSaved(IDirect3DSurface9* surface, D3DXIMAGE_FILEFORMAT format, const char* name,
                     const Picture& expected, int tolerance) {
        SCOPED_TRACE(name);
        const std::string file = m_folder / name;
        // A failed save ends this helper alone; the calling test goes on with its next file.
        ASSERT_EQ(D3DXSaveSurfaceToFileA(file.c_str(), format, surface, nullptr, nullptr), S_OK);
        EXPECT_TRUE(SamePicture(expected, ReadWithImageMagick(file, expected.width, expected.height),
                                tolerance, false));
    }

    DeviceBench m_bench{Width, Height};
    TemporaryFolder m_folder;
    std::vector<IUnknown*> m_objects;
};

} // namespace

TEST_F(SurfaceSaving, OtherProgramsSeeTheSameColors) {
    const Picture areas = Areas();
    for (const D3DFORMAT format : {D3DFMT_A8R8G8B8, D3DFMT_X8R8G8B8, D3DFMT_DXT1, D3DFMT_DXT5}) {
        SCOPED_TRACE(format);
        // Blocks store colours in 5-6-5 bits, where a red of 200 falls between 197 and 206, so
        // they need some room. Uncompressed surfaces must come back exactly, except for what JPG
        // loses.
        const int tolerance = format == D3DFMT_DXT1 || format == D3DFMT_DXT5 ? 8 : 0;
        IDirect3DSurface9* surface = MakeSurface(format, areas);
        ExpectSaved(surface, D3DXIFF_BMP, "areas.bmp", areas, tolerance);
        ExpectSaved(surface, D3DXIFF_TGA, "areas.tga", areas, tolerance);
        ExpectSaved(surface, D3DXIFF_JPG, "areas.jpg", areas, tolerance + 3);
        // The other three formats are left out because DDS is written from DXT1;
        // FailuresAreReported expects a refusal for A8R8G8B8 and DXT5.
        if (format == D3DFMT_DXT1)
            ExpectSaved(surface, D3DXIFF_DDS, "areas.dds", areas, tolerance);
    }
}

// Blocks with mixed colours: the other program's decoder gives what ours gives.
TEST_F(SurfaceSaving, CompressedPicturesLookTheSameEverywhere) {
    Picture gradient(Width, Height);
    for (int i = 0; i < Width * Height; ++i) {
        // The largest distance is 3 * 32 + 4 * 31 = 220, so neither it nor 240 - distance leaves
        // the range of a byte. Across one block it grows by up to 21, so the colours between a
        // block's two ends are needed too.
        const auto distance = static_cast<uint8_t>(3 * (i % Width) + 4 * (i / Width));
        gradient.pixels[i] = {distance, 128, static_cast<uint8_t>(240 - distance)};
    }
    ExpectSaved(MakeSurface(D3DFMT_DXT1, gradient), D3DXIFF_DDS, "gradient.dds", gradient, 13);
}

TEST_F(SurfaceSaving, ScreenshotsShowWhatWasDrawn) {
    // With the mark in one corner, a picture saved upside down or mirrored does not match.
    const D3DRECT corner = {0, 0, 16, 16};
    // The alpha of 0x80 must not darken what is saved: the files are expected to hold a blue of
    // 255.
    ASSERT_EQ(m_bench->Clear(0, nullptr, D3DCLEAR_TARGET, 0x800000FF, 1, 0), S_OK);
    ASSERT_EQ(m_bench->Clear(1, &corner, D3DCLEAR_TARGET, 0xFFFF8000, 1, 0), S_OK);
    Picture expected(Width, Height, {0, 0, 255});
    for (int i = 0; i < 256; ++i)
        expected.At(i % 16, i / 16) = {255, 128, 0};

    IDirect3DSurface9* backBuffer = nullptr;
    ASSERT_EQ(m_bench->GetBackBuffer(0, 0, D3DBACKBUFFER_TYPE_MONO, &backBuffer), S_OK);
    // GetBackBuffer adds a reference, which the destructor of the fixture gives back.
    m_objects.push_back(backBuffer);
    ExpectSaved(backBuffer, D3DXIFF_JPG, "screen.jpg", expected, 4);
    ExpectSaved(backBuffer, D3DXIFF_BMP, "screen.bmp", expected, 0);

    IDirect3DSurface9* copy = MakeSurface(D3DFMT_A8R8G8B8, expected);
    ASSERT_EQ(m_bench->GetRenderTargetData(backBuffer, copy), S_OK);
    ExpectSaved(copy, D3DXIFF_TGA, "copy.tga", expected, 0);
}

TEST_F(SurfaceSaving, PartsAndTexturesAreSaved) {
    const Picture areas = Areas();
    const std::string file = m_folder / "part.bmp";
    // Right and bottom are exclusive, so this is 5 x 2 pixels across both borders at 16, with all
    // four colours in it. The first row is two red and three green pixels.
    const RECT part = {14, 15, 19, 17};
    ASSERT_EQ(D3DXSaveSurfaceToFileA(file.c_str(), D3DXIFF_BMP, MakeSurface(D3DFMT_X8R8G8B8, areas), nullptr,
                                     &part),
              S_OK);
    Picture expected(5, 2);
    // For i = 7 this asks for (16, 16), the first pixel of the fourth area.
    for (int i = 0; i < 10; ++i)
        expected.pixels[i] = AreaColor(14 + i % 5, 15 + i / 5);
    EXPECT_TRUE(SamePicture(expected, ReadWithImageMagick(file, 5, 2)));

    IDirect3DTexture9* texture = m_bench.MakeTexture(areas);
    // This goes over the file of the part. Had the old one stayed, the byte count would be 30
    // instead of 3168.
    ASSERT_EQ(D3DXSaveTextureToFileA(file.c_str(), D3DXIFF_BMP, texture, nullptr), S_OK);
    EXPECT_TRUE(SamePicture(areas, ReadWithImageMagick(file, Width, Height)));
}

TEST_F(SurfaceSaving, FailuresAreReported) {
    const Picture areas = Areas();
    IDirect3DSurface9* surface = MakeSurface(D3DFMT_A8R8G8B8, areas);
    IDirect3DSurface9* blocks = MakeSurface(D3DFMT_DXT5, areas);
    const std::string file = m_folder / "refused";
    for (const auto& [source, format] : {std::pair{surface, D3DXIFF_PNG},
                                         {surface, D3DXIFF_DDS},
                                         {blocks, D3DXIFF_DDS},
                                         {surface, D3DXIMAGE_FILEFORMAT(5)},
                                         {MakeSurface(D3DFMT_A1R5G5B5, areas), D3DXIFF_BMP}})
        EXPECT_EQ(D3DXSaveSurfaceToFileA(file.c_str(), format, source, nullptr, nullptr), D3DERR_INVALIDCALL);
    // The refusals have to come before the file is opened, or an empty one would be left behind.
    EXPECT_FALSE(std::filesystem::exists(file));
    EXPECT_EQ(
        D3DXSaveSurfaceToFileA((m_folder / "none/a.bmp").c_str(), D3DXIFF_BMP, surface, nullptr, nullptr),
        D3DERR_INVALIDCALL);
    // On Linux /dev/full can be opened but fails writes for want of space, so this reaches the
    // errors that come after a successful open.
    std::filesystem::create_symlink("/dev/full", m_folder / "full");
    EXPECT_EQ(D3DXSaveSurfaceToFileA((m_folder / "full").c_str(), D3DXIFF_TGA, surface, nullptr, nullptr),
              D3DERR_INVALIDCALL);
}
