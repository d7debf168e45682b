// Textures as OpenGL has them, drawn by a small program of the test's own.

#include <array>
#include <cstring>
#include <span>
#include <string>

#include "DeviceBench.h"
#include "direct3d/device/Device.h"
#include "direct3d/resources/BaseTexture.h"
#include "direct3d/resources/Formats.h"
#include "platform/opengl/OpenGLES.h"

namespace {

// The bias is counted in levels, and OpenGL stops at the last one. An 8 x 8 texture has three
// levels below its first, so 16 goes well past the end.
constexpr float WithSmallestLevel = 16;

GLuint CompileShader(GLenum kind, const char* text) {
    const GLuint shader = glCreateShader(kind);
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    return shader;
}

// Fills the current target with a texture. The bias makes the levels smaller than the size asks for.
class TextureView {
public:
    // The sample is a GLSL expression that becomes the colour of the pixel; it may use uv, bias,
    // direction and one of the two samplers. OpenGL must already have a context, so a bench has to
    // exist before a view.
    TextureView(const char* sample) {
        m_program = glCreateProgram();
        // The vertical axis is turned over: the corner (-1, 1) gets uv (0, 0), which puts the
        // first row of the texture at the top.
        glAttachShader(m_program, CompileShader(GL_VERTEX_SHADER, R"(
            attribute vec2 corner;
            varying vec2 uv;
            void main() {
                uv = vec2(corner.x + 1.0, 1.0 - corner.y) / 2.0;
                gl_Position = vec4(corner, 0.0, 1.0);
            })"));
        // Neither sampler is given a unit, so both stay at OpenGL's default of 0, where Draw puts
        // the texture. Two kinds of sampler in use on one unit would be an error, which is why a
        // sample takes just one of them.
        const std::string pixel = std::string(R"(
            precision mediump float;
            varying vec2 uv;
            uniform float bias;
            uniform vec4 direction;
            uniform sampler2D flat2D;
            uniform samplerCube cube;
            void main() { gl_FragColor = )") +
                                  sample + "; }";
        glAttachShader(m_program, CompileShader(GL_FRAGMENT_SHADER, pixel.c_str()));
        // A location given to an attribute takes effect when the program is linked, so this must
        // come first. Draw relies on it being 0.
        glBindAttribLocation(m_program, 0, "corner");
        glLinkProgram(m_program);
        glUseProgram(m_program);
    }

    // Draws past the device with plain OpenGL calls, so the device is first asked to bind its
    // target and to apply the texture with its sampler states. The uniforms go to the program in
    // use, which is the one the constructor set.
    Picture Draw(DeviceBench& bench, IDirect3DBaseTexture9* texture, float bias = 0,
                 std::array<float, 3> direction = {}) {
        auto* device = static_cast<IDirect3DDevice_Mac*>(bench.device);
        EXPECT_EQ(device->PLXSyncRenderTargets(), S_OK);
        device->ApplySampler(0, IDirect3DBaseTexture_Mac::From(texture));
        // A uniform that the sample does not use has the location -1, and OpenGL ignores values
        // set there. One Draw can therefore serve flat and cube samples.
        glUniform1f(glGetUniformLocation(m_program, "bias"), bias);
        glUniform4f(glGetUniformLocation(m_program, "direction"), direction[0], direction[1], direction[2],
                    0);
        constexpr float Corners[] = {-1, -1, 1, -1, -1, 1, 1, 1};
        // The triangles must appear whichever way they wind, so culling left on by the device is
        // switched off.
        glDisable(GL_CULL_FACE);
        glEnableVertexAttribArray(0);
        // Corners is read from the program's own memory at the time of the draw, so no vertex
        // buffer may be bound here.
        glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, 0, Corners);
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
        return bench.Read();
    }

private:
    GLuint m_program;
};

constexpr const char* Flat = "texture2D(flat2D, uv, bias)";

using Bytes = std::vector<BYTE>;

// Writes the same pixel, or the same block, everywhere.
void Fill(const D3DLOCKED_RECT& locked, D3DFORMAT format, UINT size, const Bytes& unit) {
    // Compressed formats are counted in blocks of 4 x 4: a size of 8 gives 2 each way. The size
    // must then be a multiple of 4.
    const UINT units = D3DUtils::IsCompressed(format) ? size / 4 : size;
    for (UINT y = 0; y < units; ++y) {
        for (UINT x = 0; x < units; ++x) {
            // Rows are stepped by the pitch of the lock, which need not equal the bytes that the
            // pixels take.
            std::memcpy(static_cast<BYTE*>(locked.pBits) + y * locked.Pitch + x * unit.size(), unit.data(),
                        unit.size());
        }
    }
}

// The unit is one pixel or one block as its bytes lie in memory, low byte first; the color is what
// a shader must get from it.
struct FormatCase {
    const char* name;
    D3DFORMAT format;
    Bytes unit;
    Color color;
};

// R5G6B5 is 0xF810: red 31 gives 255 and blue 16 gives 16 * 255 / 31 = 132. The formats with 5
// bits for each colour are expected to be shifted instead, so 31 gives 31 * 8 = 248. Four bits are
// multiplied by 17: 0x8F42 has alpha 8, so 136. Sixteen bits keep their high byte. Formats without
// alpha must give 255, even where the unused byte is 0.
const FormatCase PixelFormats[] = {
    {"A8R8G8B8", D3DFMT_A8R8G8B8, {32, 64, 255, 128}, {255, 64, 32, 128}},
    {"X8R8G8B8", D3DFMT_X8R8G8B8, {32, 64, 255, 255}, {255, 64, 32, 255}},
    {"R8G8B8", D3DFMT_R8G8B8, {32, 64, 255}, {255, 64, 32, 255}},
    {"R5G6B5", D3DFMT_R5G6B5, {0x10, 0xF8}, {255, 0, 132, 255}},
    {"X1R5G5B5", D3DFMT_X1R5G5B5, {0x10, 0x7C}, {248, 0, 128, 255}},
    {"A1R5G5B5", D3DFMT_A1R5G5B5, {0x10, 0x7C}, {248, 0, 128, 0}},
    {"A4R4G4B4", D3DFMT_A4R4G4B4, {0x42, 0x8F}, {255, 68, 34, 136}},
    {"A8", D3DFMT_A8, {128}, {0, 0, 0, 128}},
    {"L8", D3DFMT_L8, {128}, {128, 128, 128, 255}},
    {"A8L8", D3DFMT_A8L8, {64, 128}, {64, 64, 64, 128}},
    {"A4L4", D3DFMT_A4L4, {0x84}, {68, 68, 68, 136}},
    {"A8B8G8R8", D3DFMT_A8B8G8R8, {255, 64, 32, 128}, {255, 64, 32, 128}},
    {"X8B8G8R8", D3DFMT_X8B8G8R8, {255, 64, 32, 0}, {255, 64, 32, 255}},
    {"L16", D3DFMT_L16, {0, 128}, {128, 128, 128, 255}},
    {"V8U8", D3DFMT_V8U8, {64, 128}, {64, 128, 255, 255}},
    {"A16B16G16R16", D3DFMT_A16B16G16R16, {0, 255, 0, 64, 0, 32, 0, 128}, {255, 64, 32, 128}},
    {"A16B16G16R16F", D3DFMT_A16B16G16R16F, {0, 0x3C, 0, 0x38, 0, 0, 0, 0x38}, {255, 128, 0, 128}},
    {"R32F", D3DFMT_R32F, {0, 0, 0, 0x3F}, {128, 0, 0, 255}},
    {"P8", D3DFMT_P8, {7}, {255, 64, 32, 128}},
};

// The index bits are all 0, so each pixel takes the first colour of its block, 0xF810, with red 31
// * 8 = 248 and blue 16 * 8 = 128. DXT3 holds 4 bits of alpha a pixel, 8 * 17 = 136, and DXT5
// takes its first alpha value, 128.
const FormatCase BlockFormats[] = {
    {"DXT1", D3DFMT_DXT1, {0x10, 0xF8, 0, 0, 0, 0, 0, 0}, {248, 0, 128, 255}},
    {"DXT3",
     D3DFMT_DXT3,
     {0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0x10, 0xF8, 0, 0, 0, 0, 0, 0},
     {248, 0, 128, 136}},
    {"DXT5", D3DFMT_DXT5, {128, 0, 0, 0, 0, 0, 0, 0, 0x10, 0xF8, 0, 0, 0, 0, 0, 0}, {248, 0, 128, 128}},
};

} // namespace

// Drawn large, and small enough for the smallest level.
class TextureFormatPictures : public testing::Test {
protected:
    // Direct3D uses no smaller levels by default, so without this filter the bias would change
    // nothing.
    TextureFormatPictures() { m_bench->SetSamplerState(0, D3DSAMP_MIPFILTER, D3DTEXF_LINEAR); }

    // Only the first level is written. The second draw therefore shows whether the smaller levels
    // were filled as well; as the picture has one colour, their averages must have it too.
    void ExpectColors(std::span<const FormatCase> cases) {
        for (const FormatCase& c : cases) {
            SCOPED_TRACE(c.name);
            IDirect3DTexture9* texture = nullptr;
            ASSERT_EQ(m_bench->CreateTexture(8, 8, 0, 0, c.format, D3DPOOL_MANAGED, &texture, nullptr), S_OK);
            D3DLOCKED_RECT locked;
            ASSERT_EQ(texture->LockRect(0, &locked, nullptr, 0), S_OK);
            Fill(locked, c.format, 8, c.unit);
            EXPECT_EQ(texture->UnlockRect(0), S_OK);
            const Picture expected(8, 8, c.color);
            // The tolerance of 1 is for rounding, as when a stored 0.5 becomes 127 or 128.
            EXPECT_TRUE(SamePicture(expected, m_view.Draw(m_bench, texture), 1));
            EXPECT_TRUE(SamePicture(expected, m_view.Draw(m_bench, texture, WithSmallestLevel), 1));
            texture->Release();
        }
    }

    // The bench comes before the view, as members are built in this order and the view compiles
    // its shaders in the bench's context.
    DeviceBench m_bench{8, 8};
    TextureView m_view{Flat};
};

TEST_F(TextureFormatPictures, PixelsKeepTheirColors) {
    std::array<PALETTEENTRY, 256> palette{};
    // The P8 case stores the index 7 in its pixels. The last field of an entry, its flags, serves
    // as alpha.
    palette[7] = {255, 64, 32, 128};
    m_bench->SetPaletteEntries(0, palette.data());
    ExpectColors(PixelFormats);
}

TEST_F(TextureFormatPictures, BlocksKeepTheirColors) {
    ExpectColors(BlockFormats);
}

TEST(TexturePictures, RowsOfOddSizesStayInPlace) {
    DeviceBench bench(3, 2);
    TextureView view(Flat);
    // Rows of 3, 6 and 9 bytes are not multiples of 4, the row alignment OpenGL assumes by
    // default. Read with that alignment, the second row would be shifted.
    for (const auto& [format, pixelSize] :
         {std::pair{D3DFMT_L8, 1u}, {D3DFMT_A8L8, 2u}, {D3DFMT_R8G8B8, 3u}}) {
        SCOPED_TRACE(format);
        IDirect3DTexture9* texture = nullptr;
        ASSERT_EQ(bench->CreateTexture(3, 2, 0, 0, format, D3DPOOL_MANAGED, &texture, nullptr), S_OK);
        // All levels were asked for, but 3 is not a power of two, so there is just the first.
        EXPECT_EQ(texture->GetLevelCount(), 1u);
        Picture expected(3, 2);
        D3DLOCKED_RECT locked;
        ASSERT_EQ(texture->LockRect(0, &locked, nullptr, 0), S_OK);
        for (int i = 0; i < 6; ++i) {
            const auto gray = static_cast<BYTE>(40 * i);
            // For i = 4 this is one pitch down and one pixel to the right. The highest gray is 40
            // * 5 = 200.
            std::memset(static_cast<BYTE*>(locked.pBits) + i / 3 * locked.Pitch + i % 3 * pixelSize, gray,
                        pixelSize);
            expected.pixels[i] = {gray, gray, gray, 255};
        }
        EXPECT_EQ(texture->UnlockRect(0), S_OK);
        // In A8L8 the alpha gets the gray value too, while the expected picture says 255, so alpha
        // is left out of the comparison.
        EXPECT_TRUE(SamePicture(expected, view.Draw(bench, texture), 0, false));
        texture->Release();
    }
}

TEST(TexturePictures, AddressModesContinueThePicture) {
    DeviceBench bench(16, 1);
    Picture picture(4, 1);
    for (int i = 0; i < 4; ++i)
        picture.pixels[i] = {static_cast<uint8_t>(60 * i), 0, 0, 255};
    Quad quad;
    quad.textures = {bench.MakeTexture(picture)};
    // From two widths left of the picture to two widths right of its left edge.
    quad.pixelShader = R"(
        ps_2_0
        def c0, 4, 1, 0, 0
        def c1, -2, 0, 0, 0
        dcl t0.xy
        dcl_2d s0
        mad r0, t0, c0, c1
        texld r0, r0, s0
        mov oC0, r0)";

    // Each digit is the column of the texture expected at that place. Four pixels cover one width,
    // so the 16 columns run through u from -2 to 2. Mirroring turns every second width round, and
    // clamping repeats column 0 for all of the negative half.
    for (const auto& [mode, columns] : {std::pair{D3DTADDRESS_WRAP, "0123012301230123"},
                                        {D3DTADDRESS_MIRROR, "0123321001233210"},
                                        {D3DTADDRESS_CLAMP, "0000000001233333"}}) {
        SCOPED_TRACE(columns);
        Picture expected(16, 1);
        for (int x = 0; x < 16; ++x)
            expected.pixels[x] = picture.pixels[columns[x] - '0'];
        bench->SetSamplerState(0, D3DSAMP_ADDRESSU, mode);
        EXPECT_TRUE(SamePicture(expected, bench.Draw(quad), 0, false));
    }
}

TEST(TexturePictures, CubesHaveSixFacesDownToTheSmallestLevel) {
    DeviceBench bench(4, 4);
    // The direction is the same for the whole picture, so a draw shows one spot of one face.
    TextureView view("textureCube(cube, direction.xyz, bias)");
    bench->SetSamplerState(0, D3DSAMP_MIPFILTER, D3DTEXF_LINEAR);
    // In the order of D3DCUBEMAP_FACES, so the number of a face is also its index here.
    constexpr std::array<float, 3> Directions[] = {{1, 0, 0},  {-1, 0, 0}, {0, 1, 0},
                                                   {0, -1, 0}, {0, 0, 1},  {0, 0, -1}};
    for (const auto& [format, unit] :
         {std::pair{D3DFMT_A8R8G8B8, 4u}, {D3DFMT_R5G6B5, 2u}, {D3DFMT_L8, 1u}}) {
        IDirect3DCubeTexture9* texture = nullptr;
        ASSERT_EQ(bench->CreateCubeTexture(16, 0, 0, format, D3DPOOL_MANAGED, &texture, nullptr), S_OK);
        for (BYTE face = 0; face < 6; ++face) {
            D3DLOCKED_RECT locked;
            ASSERT_EQ(texture->LockRect(D3DCUBEMAP_FACES(face), 0, &locked, nullptr, 0), S_OK);
            // Round brackets make a vector of that many equal bytes; braces would make one of two
            // elements. Opposite faces get black and white, so a mix-up of the two shows.
            Fill(locked, format, 16, Bytes(unit, face % 2 ? 0xFF : 0));
            EXPECT_EQ(texture->UnlockRect(D3DCUBEMAP_FACES(face), 0), S_OK);
        }
        // Drawing waits for a second loop because OpenGL needs all six faces before a cube is
        // complete.
        for (BYTE face = 0; face < 6; ++face) {
            SCOPED_TRACE(testing::Message() << "format " << format << ", face " << +face);
            const BYTE gray = face % 2 ? 0xFF : 0;
            const Picture expected(4, 4, {gray, gray, gray, 255});
            // Black A8R8G8B8 pixels have an alpha of 0 here, so alpha is not compared.
            EXPECT_TRUE(SamePicture(expected, view.Draw(bench, texture, 0, Directions[face]), 0, false));
            EXPECT_TRUE(SamePicture(expected, view.Draw(bench, texture, WithSmallestLevel, Directions[face]),
                                    0, false));
        }
        // The faces end at 5, so 6 is the first number out of range.
        EXPECT_EQ(texture->UnlockRect(D3DCUBEMAP_FACES(6), 0), D3DERR_INVALIDCALL);
        texture->Release();
    }
}

TEST(TexturePictures, TexturesThatOpenGLCannotHoldAreRefused) {
    DeviceBench bench(4, 4);
    // A reference, not a copy: changing it below changes what this bench's device believes about
    // OpenGL.
    auto& caps = static_cast<IDirect3DDevice_Mac*>(bench.device)->m_display.glCaps;
    const auto largest = static_cast<UINT>(caps.maxTextureSize);
    struct Case {
        UINT width, height;
        D3DFORMAT format;
        HRESULT result;
    };
    IDirect3DTexture9* texture = nullptr;
    for (const Case& c : {Case{0, 4, D3DFMT_A8R8G8B8, D3DERR_INVALIDCALL},
                          {4, 0, D3DFMT_A8R8G8B8, D3DERR_INVALIDCALL},
                          {largest + 1, 1, D3DFMT_L8, D3DERR_INVALIDCALL},
                          {4, 4, D3DFMT_R3G3B2, D3DERR_NOTAVAILABLE},
                          {4, 4, D3DFMT_UNKNOWN, D3DERR_NOTAVAILABLE}}) {
        SCOPED_TRACE(testing::Message() << c.width << " x " << c.height << ", format " << c.format);
        EXPECT_EQ(bench->CreateTexture(c.width, c.height, 0, 0, c.format, D3DPOOL_MANAGED, &texture, nullptr),
                  c.result);
        EXPECT_EQ(texture, nullptr);
    }

    // What only OpenGL itself knows comes out with the pixels.
    caps.maxTextureSize *= 4;
    ASSERT_EQ(bench->CreateTexture(largest * 2, 1, 1, 0, D3DFMT_L8, D3DPOOL_MANAGED, &texture, nullptr),
              S_OK);
    D3DLOCKED_RECT locked;
    EXPECT_EQ(texture->LockRect(0, &locked, nullptr, 0), S_OK);
    EXPECT_TRUE(FAILED(texture->UnlockRect(0)));
    texture->Release();
}

TEST(TexturePictures, LevelsFollowTheSizeAndTheUse) {
    DeviceBench bench(4, 4);
    struct Case {
        UINT width, height, levels;
        DWORD usage;
        UINT count;
    };
    // The longer side decides: 256 halves down to 1 in 9 levels. A given number is kept, sizes
    // that are not powers of two get one level, and so do render targets whatever they ask for.
    for (const Case& c : {Case{256, 64, 0, 0, 9},
                          {256, 64, 3, 0, 3},
                          {100, 100, 0, 0, 1},
                          {64, 64, 5, D3DUSAGE_RENDERTARGET, 1}}) {
        IDirect3DTexture9* texture = nullptr;
        ASSERT_EQ(bench->CreateTexture(c.width, c.height, c.levels, c.usage, D3DFMT_A8R8G8B8, D3DPOOL_DEFAULT,
                                       &texture, nullptr),
                  S_OK);
        EXPECT_EQ(texture->GetLevelCount(), c.count);
        D3DSURFACE_DESC desc;
        // Levels count from 0, so the count itself is the first that does not exist.
        EXPECT_EQ(texture->GetLevelDesc(c.count, &desc), D3DERR_INVALIDCALL);
        EXPECT_EQ(texture->GetLevelDesc(c.count - 1, &desc), S_OK);
        EXPECT_EQ(desc.Width, c.width >> (c.count - 1));
        // The shorter side stops at 1: in the first case 64 >> 8 would be 0.
        EXPECT_EQ(desc.Height, std::max(c.height >> (c.count - 1), 1u));
        texture->Release();
    }
}

TEST(TexturePictures, DyingTexturesLeaveTheirSamplersAndSurfaces) {
    DeviceBench bench(4, 4);
    IDirect3DTexture9* texture = nullptr;
    IDirect3DSurface9* level = nullptr;
    ASSERT_EQ(bench->CreateTexture(8, 8, 0, D3DUSAGE_RENDERTARGET, D3DFMT_A8R8G8B8, D3DPOOL_DEFAULT, &texture,
                                   nullptr),
              S_OK);
    // The reference to the level does not keep the texture alive, which the rest of the test
    // depends on.
    ASSERT_EQ(texture->GetSurfaceLevel(0, &level), S_OK);
    bench->SetTexture(2, texture);
    bench->SetTexture(D3DVERTEXTEXTURESAMPLER0, texture);
    // Pixel samplers are numbered 0 to 15; the vertex samplers have numbers of their own further
    // up.
    EXPECT_EQ(bench->SetTexture(16, texture), D3DERR_INVALIDCALL);
    ASSERT_EQ(bench->SetRenderTarget(0, level), S_OK);
    EXPECT_TRUE(SamePicture(Picture(8, 8, {0, 0, 0, 0}), bench.Read())) << "new targets are clear";
    // This is the last reference to the texture, though two samplers and the render target still
    // point to it. They must all let go of it.
    texture->Release();

    for (DWORD sampler : {DWORD{2}, D3DVERTEXTEXTURESAMPLER0}) {
        // Starting from the old address, which is not followed, shows that GetTexture really
        // writes null.
        IDirect3DBaseTexture9* bound = texture;
        EXPECT_EQ(bench->GetTexture(sampler, &bound), S_OK);
        EXPECT_EQ(bound, nullptr);
    }
    IDirect3DSurface9* target = level;
    EXPECT_EQ(bench->GetRenderTarget(0, &target), S_OK);
    EXPECT_EQ(target, nullptr);
    D3DSURFACE_DESC desc;
    // The surface outlives its texture but has nothing left to describe, so it refuses. It must
    // still be released.
    EXPECT_EQ(level->GetDesc(&desc), D3DERR_INVALIDCALL);
    level->Release();
}
