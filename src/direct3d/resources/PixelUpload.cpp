/*
 * Decides how Direct3D pixel formats are stored in OpenGL and rewrites pixels that OpenGL can't
 * take as they are. One table of rules serves both jobs: GetTextureStorage takes a format's
 * storage from it and ConvertPixels its converter, so the two must agree that a converted format
 * has four-byte RGBA storage. Compressed formats and P8 are not in the table, and both functions
 * handle them before they search it. Depth formats and renderbuffers bypass the table and are
 * chosen by bit counts or a switch.
 */
#include "direct3d/resources/PixelUpload.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "direct3d/d3dx/BlockCompression.h"
#include "direct3d/resources/Formats.h"
#include "platform/opengl/Capabilities.h"
#include "platform/opengl/OpenGLConstants.h"

namespace {

// A pixel whose bytes are red, green, blue and alpha in memory.
constexpr uint32_t Pack(uint32_t red, uint32_t green, uint32_t blue, uint32_t alpha) {
    // Nothing is masked here, so each argument must already fit in 8 bits. Red ends up first in
    // memory because the lowest byte of a little-endian integer does.
    return red | green << 8 | blue << 16 | alpha << 24;
}

using ThreeBytes = std::array<BYTE, 3>;

constexpr uint32_t FromR8G8B8(ThreeBytes pixel) {
    // Blue comes first in the source: the bytes 10 20 30 become 30 20 10 FF.
    return Pack(pixel[2], pixel[1], pixel[0], 0xFF);
}
constexpr uint32_t FromA8R8G8B8(uint32_t pixel) {
    // Green and alpha stay in place while red and blue trade places: 0x80112233 becomes
    // 0x80332211.
    return (pixel & 0xFF00FF00) | (pixel >> 16 & 0xFF) | (pixel & 0xFF) << 16;
}
constexpr uint32_t FromX8B8G8R8(uint32_t pixel) {
    return pixel | 0xFF000000;
}
// The low three bits of each channel stay 0.
constexpr uint32_t FromX1R5G5B5(uint16_t pixel) {
    // Each shift brings the top bit of a five-bit channel to bit 7 and the mask drops its
    // neighbours, so full red, 0x7C00, gives a red of 0xF8.
    return Pack(pixel >> 7 & 0xF8, pixel >> 2 & 0xF8, pixel << 3 & 0xF8, 0xFF);
}
constexpr uint32_t FromA1R5G5B5(uint16_t pixel) {
    // The alpha of 0xFF set by the other converter is masked off first; the single alpha bit then
    // becomes 0 or 0xFF.
    return (FromX1R5G5B5(pixel) & 0xFFFFFF) | (pixel & 0x8000 ? 0xFF000000 : 0);
}
constexpr uint32_t FromA4R4G4B4(uint16_t pixel) {
    // Multiplying by 0x11 doubles the digit in all four channels at once, 0x8 to 0x88 and 0xF to
    // 0xFF. No channel carries into the next, since 0xF * 0x11 still fits in a byte.
    return Pack(pixel >> 8 & 0xF, pixel >> 4 & 0xF, pixel & 0xF, pixel >> 12) * 0x11;
}
constexpr uint32_t FromA4L4(uint8_t pixel) {
    const uint32_t luminance = (pixel & 0xF) * 0x11;
    return Pack(luminance, luminance, luminance, (pixel >> 4) * 0x11);
}
constexpr uint32_t FromL16(uint16_t pixel) {
    // Only the high byte survives: 0xABCD becomes a grey of 0xAB.
    return Pack(pixel >> 8, pixel >> 8, pixel >> 8, 0xFF);
}
constexpr uint32_t FromV8U8(uint16_t pixel) {
    // The low byte goes to red and the high one to green, both unchanged.
    return Pack(pixel & 0xFF, pixel >> 8, 0xFF, 0xFF);
}
constexpr uint32_t FromA16B16G16R16(uint64_t pixel) {
    // Keeps the high byte of each 16-bit channel; red lies in the lowest 16 bits.
    return Pack(pixel >> 8 & 0xFF, pixel >> 24 & 0xFF, pixel >> 40 & 0xFF, pixel >> 56);
}

using Converter = void (*)(const BYTE* source, BYTE* target, size_t count);

// Wraps a pixel function in the plain signature that the table can hold. The copies through memcpy
// allow unaligned rows, as with three-byte pixels. Source and target must not overlap, because a
// pixel can grow: one byte of A4L4 becomes four.
template <typename Pixel, uint32_t (*toRGBA)(Pixel)>
void Convert(const BYTE* source, BYTE* target, size_t count) {
    for (size_t i = 0; i < count; ++i) {
        Pixel pixel;
        std::memcpy(&pixel, source + i * sizeof pixel, sizeof pixel);
        const uint32_t rgba = toRGBA(pixel);
        std::memcpy(target + i * sizeof rgba, &rgba, sizeof rgba);
    }
}

// With a converter the storage is that of its result.
struct Rule {
    D3DFORMAT format;
    // The defaults describe RGBA bytes, so a format with that layout needs no more than its name
    // in the table.
    GLenum glFormat = GL_RGBA;
    GLenum type = GL_UNSIGNED_BYTE;
    Converter convert = nullptr;
};

constexpr Rule Converted(D3DFORMAT format, Converter convert) {
    return {format, GL_RGBA, GL_UNSIGNED_BYTE, convert};
}

// An entry without a converter hands its pixels to OpenGL unchanged, so its format and type must
// match the Direct3D layout exactly.
constexpr Rule Rules[] = {
    Converted(D3DFMT_A8R8G8B8, Convert<uint32_t, FromA8R8G8B8>),
    Converted(D3DFMT_X8R8G8B8, Convert<uint32_t, FromA8R8G8B8>),
    {D3DFMT_A8B8G8R8},
    {D3DFMT_A8L8, GL_LUMINANCE_ALPHA},
    {D3DFMT_L8, GL_LUMINANCE},
    {D3DFMT_A8, GL_ALPHA},
    {D3DFMT_R5G6B5, GL_RGB, GL_UNSIGNED_SHORT_5_6_5},
    Converted(D3DFMT_R8G8B8, Convert<ThreeBytes, FromR8G8B8>),
    Converted(D3DFMT_X8B8G8R8, Convert<uint32_t, FromX8B8G8R8>),
    Converted(D3DFMT_X1R5G5B5, Convert<uint16_t, FromX1R5G5B5>),
    Converted(D3DFMT_A1R5G5B5, Convert<uint16_t, FromA1R5G5B5>),
    Converted(D3DFMT_A4R4G4B4, Convert<uint16_t, FromA4R4G4B4>),
    Converted(D3DFMT_A4L4, Convert<uint8_t, FromA4L4>),
    Converted(D3DFMT_L16, Convert<uint16_t, FromL16>),
    Converted(D3DFMT_V8U8, Convert<uint16_t, FromV8U8>),
    Converted(D3DFMT_A16B16G16R16, Convert<uint64_t, FromA16B16G16R16>),
    {D3DFMT_R16F, GL_RED, GL_HALF_FLOAT},
    {D3DFMT_A16B16G16R16F, GL_RGBA, GL_HALF_FLOAT},
    {D3DFMT_R32F, GL_RED, GL_FLOAT},
    {D3DFMT_A32B32G32R32F, GL_RGBA, GL_FLOAT},
};

const Rule* FindRule(D3DFORMAT format) {
    const auto found = std::ranges::find(Rules, format, &Rule::format);
    return found == std::end(Rules) ? nullptr : found;
}

constexpr PixelStorage RGBA8 = {GL_RGBA, GL_RGBA, GL_UNSIGNED_BYTE, 4};

// The float-texture extensions of OpenGL ES 2.0 use unsized internal formats.
PixelStorage GetFloatStorage(const Rule& rule) {
    // The internal format starts out equal to the format, as OpenGL ES 2.0 wants it. Version 3
    // replaces it with a sized one; before that, half floats need the extension's own type
    // constant, which has another value.
    PixelStorage storage = {rule.glFormat, rule.glFormat, rule.type,
                            D3DUtils::GetD3DFORMATBytesPerPixel(rule.format)};
    if (GetGLESVersion() >= 3)
        D3DUtils::GetGLFormatFromD3DFORMAT(rule.format, &storage.internalFormat, nullptr, nullptr, false);
    else if (rule.type == GL_HALF_FLOAT)
        storage.type = GL_HALF_FLOAT_OES;
    return storage;
}

// The four bytes of an entry are copied as they stand, so its flags byte becomes the alpha.
void ApplyPalette(const BYTE* source, const PALETTEENTRY* palette, BYTE* target, size_t count) {
    for (size_t i = 0; i < count; ++i)
        std::memcpy(target + 4 * i, &palette[source[i]], 4);
}

} // namespace

std::optional<PixelStorage> GetTextureStorage(D3DFORMAT format) {
    // These are expanded to RGBA by ConvertPixels before they are uploaded.
    if (D3DUtils::IsCompressed(format) || format == D3DFMT_P8)
        return RGBA8;
    const Rule* rule = FindRule(format);
    if (!rule)
        return std::nullopt;
    if (rule->convert)
        return RGBA8;
    if (rule->type == GL_HALF_FLOAT || rule->type == GL_FLOAT)
        return GetFloatStorage(*rule);
    return PixelStorage{rule->glFormat, rule->glFormat, rule->type,
                        D3DUtils::GetD3DFORMATBytesPerPixel(format)};
}

PixelStorage GetDepthTextureStorage(D3DFORMAT format, bool packedStencil) {
    int depthBits = 0, stencilBits = 0;
    D3DUtils::GetDepthFormatBits(format, &depthBits, &stencilBits);
    // Without packed stencil support a format such as D24S8 gets depth storage only, and the
    // stencil has to live elsewhere.
    if (stencilBits && packedStencil)
        return {GL_DEPTH_STENCIL, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8, 4};
    if (depthBits == 16)
        return {GL_DEPTH_COMPONENT, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, 2};
    return {GL_DEPTH_COMPONENT, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, 4};
}

GLenum GetRenderbufferStorage(D3DFORMAT format) {
    switch (format) {
    case D3DFMT_R5G6B5:
        return GL_RGB565;
    case D3DFMT_A16B16G16R16F:
        return GL_RGBA16F;
    case D3DFMT_A32B32G32R32F:
        return GL_RGBA32F;
    // Color formats not named above are drawn into as RGBA8, also those without alpha.
    default:
        return GL_RGBA8;
    }
}

GLenum GetDepthRenderbufferStorage(D3DFORMAT format, bool packedStencil) {
    int depthBits = 0, stencilBits = 0;
    D3DUtils::GetDepthFormatBits(format, &depthBits, &stencilBits);
    if (stencilBits && packedStencil)
        return GL_DEPTH24_STENCIL8;
    return depthBits == 16 ? GL_DEPTH_COMPONENT16 : GL_DEPTH_COMPONENT24;
}

// The image's data is redirected into the buffer, which must therefore outlive the image. The
// buffer must come in empty: when decoding isn't possible it is left untouched, and its emptiness
// is what turns the data into null.
bool ConvertPixels(D3DFORMAT format, UINT width, UINT height, const PALETTEENTRY* palette, UploadImage& image,
                   std::vector<BYTE>& converted) {
    if (!image.data)
        return false;
    // Widened before multiplying, so that the product isn't cut to 32 bits where size_t is larger.
    const size_t count = size_t{width} * height;

    if (D3DUtils::IsCompressed(format)) {
        // Compressed formats that can't be decoded here get empty storage.
        const bool decoded = format == D3DFMT_DXT1 || format == D3DFMT_DXT3 || format == D3DFMT_DXT5;
        if (auto pixels = decoded ? DecompressDXTnTo8888(format, image.data, width, height, 0) : std::nullopt)
            converted = std::move(*pixels);
    } else if (format == D3DFMT_P8) {
        converted.resize(count * 4);
        ApplyPalette(image.data, palette, converted.data(), count);
    } else if (const Rule* rule = FindRule(format); rule && rule->convert) {
        converted.resize(count * 4);
        rule->convert(image.data, converted.data(), count);
    } else {
        return false;
    }
    image.data = converted.empty() ? nullptr : converted.data();
    return true;
}
