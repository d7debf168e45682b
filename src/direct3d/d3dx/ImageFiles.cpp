#include "direct3d/d3dx/ImageFiles.h"

#include <cstring>

namespace {

#pragma pack(push, 1)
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
    DWORD size = 124;
    DWORD flags = 0x1006; // Height, width and pixel format are given.
    DWORD height;
    DWORD width;
    DWORD unused[14] = {};
    DWORD formatSize = 32;
    DWORD formatFlags = 4; // Four characters name the format.
    D3DFORMAT format = D3DFMT_DXT1;
    DWORD masks[5] = {};
    DWORD caps[5] = {};
};
static_assert(sizeof(DDSHeader) == 128);

template <class Header>
void Append(std::vector<BYTE>& file, const Header& header) {
    const auto* bytes = reinterpret_cast<const BYTE*>(&header);
    file.insert(file.end(), bytes, bytes + sizeof header);
}

// Rows are filled up with zeros to a multiple of the alignment.
void AppendFromBottomUp(std::vector<BYTE>& file, const FilePicture& picture, size_t alignment) {
    const size_t rowSize = size_t{picture.width} * picture.bytesPerPixel;
    const size_t padding = (alignment - rowSize % alignment) % alignment;
    file.reserve(file.size() + picture.height * (rowSize + padding));
    for (size_t row = picture.height; row-- > 0;) {
        const auto start = picture.pixels.begin() + static_cast<ptrdiff_t>(row * rowSize);
        file.insert(file.end(), start, start + static_cast<ptrdiff_t>(rowSize));
        file.insert(file.end(), padding, 0);
    }
}

} // namespace

std::vector<BYTE> EncodeBMP(const FilePicture& picture) {
    const UINT rowSize = (picture.width * picture.bytesPerPixel + 3) / 4 * 4;
    std::vector<BYTE> file;
    Append(file, BMPHeader{.fileSize = static_cast<DWORD>(sizeof(BMPHeader)) + rowSize * picture.height,
                           .width = static_cast<LONG>(picture.width),
                           .height = static_cast<LONG>(picture.height),
                           .bitsPerPixel = static_cast<WORD>(picture.bytesPerPixel * 8)});
    AppendFromBottomUp(file, picture, 4);
    return file;
}

std::vector<BYTE> EncodeTGA(const FilePicture& picture) {
    std::vector<BYTE> file;
    Append(file, TGAHeader{.width = static_cast<WORD>(picture.width),
                           .height = static_cast<WORD>(picture.height),
                           .bitsPerPixel = static_cast<BYTE>(picture.bytesPerPixel * 8)});
    AppendFromBottomUp(file, picture, 1);
    return file;
}

std::vector<BYTE> EncodeDDS(UINT width, UINT height, const std::vector<BYTE>& blocks) {
    std::vector<BYTE> file;
    Append(file, DDSHeader{.height = height, .width = width});
    file.insert(file.end(), blocks.begin(), blocks.end());
    return file;
}
