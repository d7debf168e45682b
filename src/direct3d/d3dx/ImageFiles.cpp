/*
 * Builds BMP, TGA and DDS files in memory. The constant header fields come from the default
 * initialisers, and each encoder fills in only what depends on the picture. StartFile then puts
 * the header in front of zeroed room, into which the pixels or blocks are copied. Headers are
 * copied as they lie in memory, which gives the little-endian fields of these formats only on a
 * little-endian machine.
 */
#include "direct3d/d3dx/ImageFiles.h"

#include <cstring>

namespace {

#pragma pack(push, 1)
// Without the packing, two bytes of padding would follow the type and the header would take 56
// bytes instead of 54.
struct BMPHeader {
    WORD type = 0x4D42; // "BM"
    DWORD fileSize;
    DWORD reserved = 0;
    DWORD pixelOffset = sizeof(BMPHeader);
    DWORD infoSize = 40;
    LONG width;
    LONG height; // Positive: the last row comes first.
    WORD planes = 1;
    WORD bitsPerPixel;
    DWORD compression = 0;
    DWORD imageSize = 0;
    DWORD pixelsPerMeter[2] = {};
    DWORD colorsUsed = 0;
    DWORD colorsImportant = 0;
};
static_assert(sizeof(BMPHeader) == 54);

struct TGAHeader {
    BYTE idLength = 0;
    BYTE colorMapType = 0;
    BYTE imageType = 2; // True colour, not packed.
    BYTE colorMap[5] = {};
    WORD left = 0;
    WORD top = 0;
    WORD width;
    WORD height;
    BYTE bitsPerPixel;
    BYTE descriptor = 0; // The last row comes first.
};
static_assert(sizeof(TGAHeader) == 18);
#pragma pack(pop)

struct DDSHeader {
    DWORD magic = MAKEFOURCC('D', 'D', 'S', ' ');
    // Counts the header without the magic number: 128 - 4.
    DWORD size = 124;
    DWORD flags = 0x1007; // Kind, height, width and pixel format are given.
    DWORD height;
    DWORD width;
    DWORD unused[14] = {};
    // Covers the fields from this one to the masks: 4 + 4 + 4 + 20 bytes.
    DWORD formatSize = 32;
    DWORD formatFlags = 4; // Four characters name the format.
    D3DFORMAT format = D3DFMT_DXT1;
    DWORD masks[5] = {};
    DWORD kind = 0x1000; // a texture
    DWORD reserved[4] = {};
};
static_assert(sizeof(DDSHeader) == 128);

// A file with its header, and zeros for what follows.
template <class Header>
std::vector<BYTE> StartFile(const Header& header, size_t sizeOfRest) {
    std::vector<BYTE> file(sizeof header + sizeOfRest);
    std::memcpy(file.data(), &header, sizeof header);
    return file;
}

// Reads the rows from the last to the first while the target moves forward. Where the pitch
// exceeds the row, the bytes between keep the zeros from StartFile. A height of 0 writes nothing.
void WriteFromBottomUp(const FilePicture& picture, BYTE* target, size_t pitch) {
    const size_t rowSize = size_t{picture.width} * picture.bytesPerPixel;
    for (size_t row = picture.height; row-- > 0; target += pitch)
        std::memcpy(target, &picture.pixels[row * rowSize], rowSize);
}

} // namespace

std::vector<BYTE> EncodeBMP(const FilePicture& picture) {
    // BMP rows end on a multiple of four bytes: 3 pixels of 3 bytes take 9 bytes and get a pitch
    // of 12.
    const UINT pitch = (picture.width * picture.bytesPerPixel + 3) / 4 * 4;
    const UINT size = pitch * picture.height;
    const BMPHeader header = {.fileSize = static_cast<DWORD>(sizeof header) + size,
                              .width = static_cast<LONG>(picture.width),
                              .height = static_cast<LONG>(picture.height),
                              .bitsPerPixel = static_cast<WORD>(picture.bytesPerPixel * 8)};
    std::vector<BYTE> file = StartFile(header, size);
    WriteFromBottomUp(picture, &file[sizeof header], pitch);
    return file;
}

std::vector<BYTE> EncodeTGA(const FilePicture& picture) {
    const TGAHeader header = {.width = static_cast<WORD>(picture.width),
                              .height = static_cast<WORD>(picture.height),
                              .bitsPerPixel = static_cast<BYTE>(picture.bytesPerPixel * 8)};
    // TGA rows have no padding, so the pixels must be exactly width * height * bytesPerPixel
    // bytes, which is what gets written below.
    std::vector<BYTE> file = StartFile(header, picture.pixels.size());
    WriteFromBottomUp(picture, &file[sizeof header], size_t{picture.width} * picture.bytesPerPixel);
    return file;
}

std::vector<BYTE> EncodeDDS(UINT width, UINT height, const std::vector<BYTE>& blocks) {
    const DDSHeader header = {.height = height, .width = width};
    std::vector<BYTE> file = StartFile(header, blocks.size());
    std::memcpy(&file[sizeof header], blocks.data(), blocks.size());
    return file;
}
