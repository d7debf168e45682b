// Surface formats: their sizes, and what OpenGL calls them.

#include "direct3d/resources/Formats.h"

#include <algorithm>
#include <limits>

#include "platform/opengl/OpenGLConstants.h"

namespace {

// The order matters: IsCompressed takes everything after Pixels for compressed, so a new
// uncompressed kind has to go before it.
enum class Size : uint8_t { None, Pixels, Blocks8, Blocks16, TwoBits, FourBits };

// OpenGL has depth formats too, but their pixels can't be uploaded.
enum class Counterpart : uint8_t { None, Depth, Pixels };

// For compressed formats only the internal format counts, because OpenGL's compressed uploads take
// no pixel format or type.
struct Triple {
    GLenum internalFormat = 0;
    GLenum pixelFormat = 0;
    GLenum type = 0;
};

struct Facts {
    D3DFORMAT format;
    // 0 for the formats stored in blocks, whose size comes from the next field instead.
    uint8_t bytesPerPixel;
    Size size;
    // Rows that leave this out have no OpenGL format, even if their size is known. G16R16 is one:
    // its images can be measured, but GetGLFormatFromD3DFORMAT returns false.
    Counterpart counterpart = Counterpart::None;
    Triple gl = {};
};

constexpr auto Depth = Counterpart::Depth;
constexpr auto Pixels = Counterpart::Pixels;

// Each format has one row. Size::None may stand beside a pixel width, as for R3G3B2:
// GetD3DFORMATBytesPerPixel then gives 1, while GetD3DFORMATSize gives 0. The PVR rows name no
// triple, so looking them up succeeds with three zeros.
constexpr Facts FormatTable[] = {
    {D3DFMT_A8R8G8B8, 4, Size::Pixels, Pixels, {GL_RGBA, GL_RGBA, GL_UNSIGNED_BYTE}},
    {D3DFMT_A8B8G8R8, 4, Size::Pixels, Pixels, {GL_RGBA8, GL_RGBA, GL_UNSIGNED_INT_8_8_8_8_REV}},
    {D3DFMT_DXT1, 0, Size::Blocks8, Pixels, {GL_COMPRESSED_RGBA_S3TC_DXT1_EXT, 0, 0}},
    {D3DFMT_DXT5, 0, Size::Blocks16, Pixels, {GL_COMPRESSED_RGBA_S3TC_DXT5_EXT, 0, 0}},
    {D3DFMT_DXT3, 0, Size::Blocks16, Pixels, {GL_COMPRESSED_RGBA_S3TC_DXT3_EXT, 0, 0}},
    {D3DFMT_DXT2, 0, Size::Blocks16, Pixels, {GL_COMPRESSED_RGBA_S3TC_DXT1_EXT, 0, 0}},
    {D3DFMT_DXT4, 0, Size::Blocks16, Pixels, {GL_COMPRESSED_RGBA_S3TC_DXT3_EXT, 0, 0}},
    {FormatPVR0, 0, Size::TwoBits, Pixels},
    {FormatPVR1, 0, Size::TwoBits, Pixels},
    {FormatPVR2, 0, Size::FourBits, Pixels},
    {FormatPVR3, 0, Size::FourBits, Pixels},

    {D3DFMT_R8G8B8, 3, Size::Pixels, Pixels, {GL_RGB8, GL_BGR, GL_UNSIGNED_BYTE}},
    {D3DFMT_X8R8G8B8, 4, Size::Pixels, Pixels, {GL_RGBA, GL_RGBA, GL_UNSIGNED_BYTE}},
    {D3DFMT_R5G6B5, 2, Size::Pixels, Pixels, {GL_RGB5, GL_RGB, GL_UNSIGNED_SHORT_5_6_5}},
    {D3DFMT_X1R5G5B5, 2, Size::Pixels, Pixels, {GL_RGB5, GL_BGRA, GL_UNSIGNED_SHORT_1_5_5_5_REV}},
    {D3DFMT_A1R5G5B5, 2, Size::Pixels, Pixels, {GL_RGB5_A1, GL_BGRA, GL_UNSIGNED_SHORT_1_5_5_5_REV}},
    {D3DFMT_A4R4G4B4, 2, Size::Pixels, Pixels, {GL_RGBA4, GL_BGRA, GL_UNSIGNED_SHORT_4_4_4_4_REV}},
    {D3DFMT_R3G3B2, 1, Size::None},
    {D3DFMT_A8, 1, Size::Pixels, Pixels, {GL_ALPHA8, GL_ALPHA, GL_UNSIGNED_BYTE}},
    {D3DFMT_A8R3G3B2, 2, Size::None},
    {D3DFMT_X4R4G4B4, 2, Size::None},
    {D3DFMT_A2B10G10R10, 4, Size::None},
    {D3DFMT_X8B8G8R8, 4, Size::Pixels, Pixels, {GL_RGB8, GL_RGBA, GL_UNSIGNED_INT_8_8_8_8_REV}},
    {D3DFMT_G16R16, 4, Size::Pixels},
    {D3DFMT_A2R10G10B10, 4, Size::None},
    {D3DFMT_A16B16G16R16, 8, Size::Pixels, Pixels, {GL_RGBA16, GL_BGRA, GL_UNSIGNED_SHORT}},
    {D3DFMT_A8P8, 2, Size::None},
    {D3DFMT_P8, 1, Size::Pixels},
    {D3DFMT_L8, 1, Size::Pixels, Pixels, {GL_LUMINANCE8, GL_LUMINANCE, GL_UNSIGNED_BYTE}},
    {D3DFMT_A8L8, 2, Size::Pixels, Pixels, {GL_LUMINANCE8_ALPHA8, GL_LUMINANCE_ALPHA, GL_UNSIGNED_BYTE}},
    {D3DFMT_A4L4, 1, Size::Pixels, Pixels, {GL_LUMINANCE4_ALPHA4, GL_LUMINANCE_ALPHA, GL_UNSIGNED_BYTE}},
    {D3DFMT_V8U8, 2, Size::Pixels, Pixels, {GL_LUMINANCE8_ALPHA8, GL_LUMINANCE_ALPHA, GL_UNSIGNED_BYTE}},
    {D3DFMT_L16, 2, Size::Pixels, Pixels, {GL_LUMINANCE16, GL_LUMINANCE, GL_UNSIGNED_SHORT}},

    {D3DFMT_R16F, 2, Size::Pixels, Pixels, {GL_R16F, GL_RED, GL_HALF_FLOAT}},
    {D3DFMT_G16R16F, 4, Size::Pixels},
    {D3DFMT_A16B16G16R16F, 8, Size::Pixels, Pixels, {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT}},
    {D3DFMT_R32F, 4, Size::Pixels, Pixels, {GL_R32F, GL_RED, GL_FLOAT}},
    {D3DFMT_G32R32F, 8, Size::Pixels},
    {D3DFMT_A32B32G32R32F, 16, Size::Pixels, Pixels, {GL_RGBA32F, GL_RGBA, GL_FLOAT}},

    {D3DFMT_D24S8, 4, Size::Pixels, Pixels, {GL_DEPTH_STENCIL, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8}},
    {D3DFMT_D32, 4, Size::Pixels, Depth},
    {D3DFMT_D24X8, 4, Size::Pixels, Depth},
    {D3DFMT_D16, 2, Size::Pixels, Depth},
    {D3DFMT_D24FS8, 4, Size::Pixels, Depth},
    {FormatDF16, 2, Size::Pixels, Depth},
    {FormatDF24, 4, Size::Pixels, Depth},
};

// OpenGL versions above 2 have no luminance formats, so red and red-green formats stand in.
struct ModernTriple {
    D3DFORMAT format;
    Triple gl;
};
// Replaces the triple of FormatTable when the caller asks for modern formats. Red and red-green
// textures return their values in other channels than alpha and luminance ones did, and these five
// formats are the ones that get the swizzles 1 to 3 below.
constexpr ModernTriple ModernTable[] = {{D3DFMT_A8, {GL_R8, GL_RED, GL_UNSIGNED_BYTE}},
                                        {D3DFMT_L8, {GL_R8, GL_RED, GL_UNSIGNED_BYTE}},
                                        {D3DFMT_A8L8, {GL_RG8, GL_RG, GL_UNSIGNED_BYTE}},
                                        {D3DFMT_A4L4, {GL_RG8, GL_RG, GL_UNSIGNED_BYTE}},
                                        {D3DFMT_L16, {GL_R16, GL_RED, GL_UNSIGNED_SHORT}}};

struct DepthWidths {
    D3DFORMAT format;
    int depthBits;
    int stencilBits;
};
// Separate from FormatTable and not limited to its formats: INTZ and RAWZ have widths here
// although GetGLFormatFromD3DFORMAT doesn't know them.
constexpr DepthWidths DepthTable[] = {
    {D3DFMT_D16_LOCKABLE, 16, 0}, {D3DFMT_D16, 16, 0},           {D3DFMT_D32, 32, 0},
    {D3DFMT_D24X4S4, 32, 0},      {D3DFMT_D32F_LOCKABLE, 32, 0}, {D3DFMT_D15S1, 15, 1},
    {D3DFMT_D24S8, 24, 8},        {D3DFMT_D24FS8, 24, 8},        {D3DFMT_D24X8, 24, 0},
    {FormatINTZ, 32, 0},          {FormatRAWZ, 32, 0},           {FormatDF24, 24, 0},
    {FormatDF16, 16, 0}};

// Serves all three tables, since each entry type has a member called format. The search is linear,
// and null means that the format has no row.
template <typename Entry, size_t count>
const Entry* Find(const Entry (&table)[count], D3DFORMAT format) {
    const auto found = std::ranges::find(table, format, &Entry::format);
    return found == std::end(table) ? nullptr : found;
}

// Works in 64 bits so that large images don't wrap before GetD3DFORMATSize checks the result. An
// image of 65536 by 65536 pixels of 4 bytes needs 2^34 bytes, which 32 bits can't hold.
uint64_t ImageSize(const Facts& facts, uint64_t width, uint64_t height, uint64_t depth) {
    // Blocks cover 4 by 4 pixels and partial ones count in full. A 5 by 5 image takes 2 by 2
    // blocks, so 32 bytes at 8 bytes a block; a 1 by 1 image still takes a whole block.
    const uint64_t blocks = (width + 3) / 4 * ((height + 3) / 4) * depth;
    switch (facts.size) {
    case Size::None:
        return 0;
    case Size::Pixels:
        return width * height * depth * facts.bytesPerPixel;
    case Size::Blocks8:
        return blocks * 8;
    case Size::Blocks16:
        return blocks * 16;
    case Size::TwoBits:
        // Small images are raised to a minimum of 16 bytes: 4 by 4 pixels would need only 4, while
        // 16 by 16 need 64. The depth plays no part in this case or the next.
        return std::max<uint64_t>(width * height / 4, 16);
    case Size::FourBits:
        return std::max<uint64_t>(width * height / 2, 16);
    }
    return 0;
}

} // namespace

namespace D3DUtils {

bool IsCompressed(D3DFORMAT format) {
    // An unknown format has no row and counts as uncompressed.
    const Facts* facts = Find(FormatTable, format);
    return facts && facts->size > Size::Pixels;
}

unsigned GetD3DFORMATBytesPerPixel(D3DFORMAT format) {
    const Facts* facts = Find(FormatTable, format);
    return facts ? facts->bytesPerPixel : 0;
}

unsigned GetD3DFORMATSize(D3DFORMAT format, unsigned width, unsigned height, unsigned depth) {
    const Facts* facts = Find(FormatTable, format);
    const uint64_t size = facts ? ImageSize(*facts, width, height, depth) : 0;
    // A size that doesn't fit the return type becomes 0 instead of being cut off, so callers can't
    // tell it from an unknown format. For A8R8G8B8, 65536 by 16384 pixels come to exactly 2^32
    // bytes and give 0.
    return size <= std::numeric_limits<unsigned>::max() ? static_cast<unsigned>(size) : 0;
}

bool GetGLFormatFromD3DFORMAT(D3DFORMAT format, GLenum* internalFormat, GLenum* pixelFormat, GLenum* type,
                              bool modern) {
    const Facts* facts = Find(FormatTable, format);
    if (!facts || facts->counterpart == Counterpart::None)
        return false;
    // Returns before any output is written, so callers have to initialize their variables to
    // recognize this case. D24S8 doesn't end up here, because its row has a full triple.
    if (facts->counterpart == Counterpart::Depth)
        return true;

    // Formats without a modern row keep their ordinary triple.
    const ModernTriple* renamed = modern ? Find(ModernTable, format) : nullptr;
    const Triple& gl = renamed ? renamed->gl : facts->gl;
    // Each output is optional, and a null pointer skips it.
    if (internalFormat)
        *internalFormat = gl.internalFormat;
    if (pixelFormat)
        *pixelFormat = gl.pixelFormat;
    if (type)
        *type = gl.type;
    return true;
}

bool GetDepthFormatBits(D3DFORMAT format, int* depthBits, int* stencilBits) {
    // Unlike the outputs of GetGLFormatFromD3DFORMAT, both pointers are required.
    const DepthWidths* widths = Find(DepthTable, format);
    *depthBits = widths ? widths->depthBits : 0;
    *stencilBits = widths ? widths->stencilBits : 0;
    return widths;
}

// Depends on the format alone, not on whether the modern triples are in use. The number 4 is never
// returned.
int GetTexSwizzleForD3DFORMAT(D3DFORMAT format) {
    switch (format) {
    case D3DFMT_A8:
        return 1;
    case D3DFMT_L8:
    case D3DFMT_L16:
        return 2;
    case D3DFMT_A8L8:
    case D3DFMT_A4L4:
        return 3;
    case D3DFMT_R16F:
    case D3DFMT_R32F:
        return 5;
    // Of these four, only V8U8 has an OpenGL format in the table above.
    case D3DFMT_G16R16:
    case D3DFMT_V8U8:
    case D3DFMT_G16R16F:
    case D3DFMT_G32R32F:
        return 6;
    default:
        return 0;
    }
}

} // namespace D3DUtils
