/*
 * Reads and writes uncompressed TGA files. A read opens the file, takes the header, lets
 * ReadPixels check and load the rest, and only then hands out the measures. Writing turns a copy
 * of the picture into the order of the file, rows and colours both, while reading swaps the
 * colours back but leaves the rows as stored. The File handle closes the file on every way out.
 */
#include "engine/textures/images/Image.h"

#include "core/base/Log.h"
#include "engine/resources/Refusals.h"
#include "engine/resources/TgaHeader.h"

#include <cstdio>
#include <memory>
#include <string>

namespace {

struct FileCloser {
    void operator()(FILE* file) const { fclose(file); }
};
using File = std::unique_ptr<FILE, FileCloser>;

// The path is tried as given first, so ".tga" is added only when that doesn't open.
File OpenPicture(const char* path) {
    File file(fopen(path, "rb"));
    return file ? std::move(file) : File(fopen((std::string(path) + ".tga").c_str(), "rb"));
}

// Measures by seeking to the end, then puts the position back so that reading can go on from
// there.
uint64_t BytesLeft(FILE* file) {
    const long position = ftell(file);
    fseek(file, 0, SEEK_END);
    const long end = ftell(file);
    fseek(file, position, SEEK_SET);
    return end > position ? end - position : 0;
}

// The swap undoes itself, so reading and writing share it. Pixels of one or two bytes have no such
// channels here and stay as they are.
void SwapRedAndBlue(std::span<uint8_t> pixels, int bytesPerPixel) {
    for (size_t at = 0; bytesPerPixel >= 3 && at < pixels.size(); at += bytesPerPixel)
        std::swap(pixels[at], pixels[at + 2]);
}

bool IsRawPicture(const TgaFileHeader& header) {
    return (header.imageType == TgaFileHeader::TrueColour || header.imageType == TgaFileHeader::Grey) &&
           header.colourMapType == 0 && header.bitsPerPixel >= 8 && header.bitsPerPixel <= 32;
}

uint8_t* ReadPixels(FILE* file, const TgaFileHeader& header) {
    const int bytesPerPixel = header.bitsPerPixel / 8;
    const uint64_t size = uint64_t{header.width} * header.height * bytesPerPixel;
    // The order matters: the id field is skipped before the remaining bytes are counted. The size
    // is compared with them before memory is taken, so a header with huge sides can't cause a huge
    // allocation. A 2 x 2 picture of 24 bits needs 12 bytes.
    if (!IsRawPicture(header) || fseek(file, header.idLength, SEEK_CUR) != 0 || size > BytesLeft(file))
        return nullptr;
    auto pixels = std::make_unique<uint8_t[]>(size);
    if (fread(pixels.get(), 1, size, file) != size)
        return nullptr;
    SwapRedAndBlue({pixels.get(), size}, bytesPerPixel);
    // From here on the caller owns the array and must free it with delete[].
    return pixels.release();
}

} // namespace

void ImageWriteTGA(const char* path, int width, int height, int bytesPerPixel, const uint8_t* pixels) {
    TgaFileHeader header;
    // The header holds each side in 16 bits, so neither may exceed 65535.
    header.width = static_cast<uint16_t>(width);
    header.height = static_cast<uint16_t>(height);
    header.bitsPerPixel = static_cast<uint8_t>(8 * bytesPerPixel);
    PixelBytes stored(pixels, pixels + size_t(width) * height * bytesPerPixel);
    ImageFlipY(stored.data(), width, height, bytesPerPixel);
    SwapRedAndBlue(stored, bytesPerPixel);

    const File file(fopen(path, "wb"));
    if (!file || fwrite(&header, sizeof(header), 1, file.get()) != 1 ||
        fwrite(stored.data(), 1, stored.size(), file.get()) != stored.size())
        LogLine("The picture %s can't be written\n", path);
}

uint8_t* ImageReadTGA(const char* path, int32_t* width, int32_t* height, int32_t* bytesPerPixel) {
    // An empty path is turned away here, or else a file called just ".tga" would be tried.
    const File file = path && *path ? OpenPicture(path) : nullptr;
    if (!file)
        return nullptr;
    TgaFileHeader header;
    uint8_t* pixels =
        fread(&header, sizeof(header), 1, file.get()) == 1 ? ReadPixels(file.get(), header) : nullptr;
    // The measures are written only on success. A file that doesn't open gives null without a
    // report; one that opens but can't be used is reported.
    if (pixels)
        header.GetMeasures(width, height, bytesPerPixel);
    else
        ReportRefusal(path, "", "it is cut short, or no uncompressed TGA");
    return pixels;
}

uint8_t* ImageRead(const char* path, int32_t* width, int32_t* height, int32_t* bytesPerPixel) {
    return ImageReadTGA(path, width, height, bytesPerPixel);
}

// Reads the header alone and doesn't check the kind of picture, so success here doesn't promise
// that ImageRead will succeed. When the file is missing or too short for a header, the measures
// are left at 0.
int ImageReadHeader(const char* path, int32_t* width, int32_t* height, int32_t* bytesPerPixel) {
    if (!path || !*path)
        return 0;
    *width = *height = *bytesPerPixel = 0;
    const File file = OpenPicture(path);
    TgaFileHeader header;
    if (!file || fread(&header, sizeof(header), 1, file.get()) != 1)
        return 0;
    header.GetMeasures(width, height, bytesPerPixel);
    return 1;
}

uint8_t* ImageReadProcessed(const char*, RasterAttributes*) {
    return nullptr;
}

int ImageReadProcessedHeader(const char*, RasterAttributes*) {
    return 0;
}
