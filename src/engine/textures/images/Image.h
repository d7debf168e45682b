#pragma once

// Operations on pictures in memory: rows of pixels of one to four bytes, without gaps between them.

#include <cstdint>
#include <span>
#include <vector>

struct RasterAttributes;
struct Vector;

using PixelBytes = std::vector<uint8_t>;

// --- Uncompressed TGA files. In memory the order is red, green, blue, alpha.

// The top row comes first in memory, and last in the file.
void ImageWriteTGA(const char* path, int width, int height, int bytesPerPixel, const uint8_t* pixels);
// A new array with the rows in the order of the file. Null for a file that is missing, compressed or cut
// short. The path may lack its ".tga".
uint8_t* ImageReadTGA(const char* path, int32_t* width, int32_t* height, int32_t* bytesPerPixel);

// The raster callbacks of an engine without a game: files, and no processed pictures.
uint8_t* ImageRead(const char* path, int32_t* width, int32_t* height, int32_t* bytesPerPixel);
int ImageReadHeader(const char* path, int32_t* width, int32_t* height, int32_t* bytesPerPixel);
uint8_t* ImageReadProcessed(const char* path, RasterAttributes* attributes);
int ImageReadProcessedHeader(const char* path, RasterAttributes* attributes);

// --- Pictures of any pixel size.

void ImageFlipY(uint8_t* pixels, int width, int height, int bytesPerPixel);
void ImageGammaCorrect(int width, int height, int bytesPerPixel, uint8_t* pixels, float gamma);
// The means lie between 0 and 1. A picture without alpha is opaque.
float ImageGetAlphaMean(const uint8_t* pixels, int width, int height, int bytesPerPixel);
float ImageGetByteMean(const uint8_t* pixels, int width, int height, int bytesPerPixel, int stride);
PixelBytes ImageGetSubImage(const uint8_t* pixels, int sourceWidth, int sourceHeight, int bytesPerPixel,
                            int x, int y, int width, int height);
// Lays a picture with alpha over a colour, which makes it opaque.
void ImageFillAlpha(uint8_t* pixels, int width, int height, int bytesPerPixel, const Vector& colour);

// --- Pictures of one byte per pixel, which wrap around at their edges.

void ImageLowpassLowQualityBlur2(uint8_t* pixels, int width, int height);
uint8_t ImageInterpolate(const uint8_t* pixels, float x, float y, int width, int height);
// A square of noise around 127.
PixelBytes ImageBuildPerlin(int size, float amplitude);
// The sum of layers of noise at one pixel of a square. The first layer has the base size, each next twice the
// last.
uint8_t ImageGetPerlinPixel(std::span<const PixelBytes> layers, int row, int column, int baseSize,
                            int imageSize);

// The bilinear sample of a grid of any kind of number. The place must not be negative.
template <class T>
float SampleBilinear(const T* cells, float x, float y, int width, int height) {
    const int column = static_cast<int>(x);
    const int row = static_cast<int>(y);
    const auto along = [&, fraction = x - column](int line) {
        const T* start = cells + line % height * width;
        return (1 - fraction) * start[column % width] + fraction * start[(column + 1) % width];
    };
    return (1 - (y - row)) * along(row) + (y - row) * along(row + 1);
}
