/*
 * Works on pictures in the caller's memory: flips, gamma-corrects, averages, cuts, flattens and
 * blurs them, and makes noise. The functions rely on the sizes they are given, so a buffer must
 * really hold that many bytes. Noise takes two steps: ImageBuildPerlin fills one square per layer,
 * then ImageGetPerlinPixel adds the layers at one pixel, sampling each through ImageInterpolate.
 */
#include "engine/textures/images/Image.h"

#include "core/math/Vector.h"
#include "platform/win32/runtime/Runtime.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

namespace {

constexpr int NoiseMiddle = 127;

// The cast comes first so that the whole product is computed in size_t and not in int.
size_t ByteCount(int width, int height, int bytesPerPixel) {
    return size_t(width) * height * bytesPerPixel;
}

} // namespace

void ImageFlipY(uint8_t* pixels, int width, int height, int bytesPerPixel) {
    const size_t pitch = ByteCount(width, 1, bytesPerPixel);
    // The rows meet in the middle, so with an odd height the middle row stays where it is.
    for (int top = 0, bottom = height - 1; top < bottom; ++top, --bottom)
        std::swap_ranges(pixels + top * pitch, pixels + (top + 1) * pitch, pixels + bottom * pitch);
}

void ImageGammaCorrect(int width, int height, int bytesPerPixel, uint8_t* pixels, float gamma) {
    if (gamma == 1)
        return;
    // The power is computed once for each of the 256 byte values, not once per byte of the
    // picture. With gamma 2, 64 becomes about 128.
    std::array<uint8_t, 256> corrected;
    for (size_t value = 0; value < corrected.size(); ++value)
        corrected[value] = std::clamp(FloatToInt(std::pow(value / 255.0, 1.0 / gamma) * 255), 0, 255);
    for (uint8_t& byte : std::span(pixels, ByteCount(width, height, bytesPerPixel)))
        byte = corrected[byte];
}

float ImageGetAlphaMean(const uint8_t* pixels, int width, int height, int bytesPerPixel) {
    const size_t count = ByteCount(width, height, 1);
    if (bytesPerPixel < 4 || count == 0)
        return 1;
    uint64_t sum = 0;
    for (size_t pixel = 0; pixel < count; ++pixel)
        sum += pixels[pixel * bytesPerPixel + 3];
    return static_cast<float>(sum / 255.0 / count);
}

float ImageGetByteMean(const uint8_t* pixels, int width, int height, int bytesPerPixel, int stride) {
    // The count leaves out any padding that the stride, given in bytes, adds to a row.
    const size_t count = ByteCount(width, height, bytesPerPixel);
    uint64_t sum = 0;
    for (int row = 0; row < height; ++row, pixels += stride)
        sum = std::accumulate(pixels, pixels + ByteCount(width, 1, bytesPerPixel), sum);
    return count ? static_cast<float>(sum / 255.0 / count) : 0;
}

// The rectangle must lie within the source, as nothing is clipped. With a source 4 wide, one byte
// per pixel, x 1 and y 2, the first byte copied is 2 * 4 + 1 = 9.
PixelBytes ImageGetSubImage(const uint8_t* pixels, int sourceWidth, int, int bytesPerPixel, int x, int y,
                            int width, int height) {
    PixelBytes part;
    part.reserve(ByteCount(width, height, bytesPerPixel));
    for (int row = y; row < y + height; ++row) {
        const uint8_t* start =
            pixels + ByteCount(sourceWidth, row, bytesPerPixel) + ByteCount(x, 1, bytesPerPixel);
        part.insert(part.end(), start, start + ByteCount(width, 1, bytesPerPixel));
    }
    return part;
}

void ImageFillAlpha(uint8_t* pixels, int width, int height, int bytesPerPixel, const Vector& colour) {
    if (bytesPerPixel != 4)
        return;
    const float behind[] = {colour.x, colour.y, colour.z};
    // The colour's components run from 0 to 1. A byte of 200 with alpha 51, a fifth, over a
    // component of 1 gives 40 + 204 = 244.
    for (uint8_t* pixel = pixels; pixel < pixels + ByteCount(width, height, 4); pixel += 4) {
        const float alpha = pixel[3] / 255.0f;
        for (int channel = 0; channel < 3; ++channel)
            pixel[channel] =
                std::lround((pixel[channel] / 255.0f * alpha + behind[channel] * (1 - alpha)) * 255);
        pixel[3] = 255;
    }
}

void ImageLowpassLowQualityBlur2(uint8_t* pixels, int width, int height) {
    // The blur reads from a copy, because its neighbours would otherwise be blurred already. The
    // static buffer keeps its memory between calls, so two threads must not blur at once.
    static PixelBytes source;
    source.assign(pixels, pixels + ByteCount(width, height, 1));
    for (int y = 0; y < height; ++y) {
        const uint8_t* row = source.data() + y * width;
        const uint8_t* above = source.data() + (y + height - 1) % height * width;
        const uint8_t* below = source.data() + (y + 1) % height * width;
        for (int x = 0; x < width; ++x) {
            // The pixel weighs a half and each neighbour an eighth. Each quotient is rounded down,
            // so an even area of 255 becomes 127 + 4 * 31 = 251.
            const int left = row[x == 0 ? width - 1 : x - 1];
            const int right = row[x + 1 == width ? 0 : x + 1];
            *pixels++ = row[x] / 2 + left / 8 + right / 8 + above[x] / 8 + below[x] / 8;
        }
    }
}

uint8_t ImageInterpolate(const uint8_t* pixels, float x, float y, int width, int height) {
    return static_cast<uint8_t>(std::lround(SampleBilinear(pixels, x, y, width, height)));
}

PixelBytes ImageBuildPerlin(int size, float amplitude) {
    PixelBytes noise(ByteCount(size, size, 1));
    for (uint8_t& value : noise)
        value = static_cast<uint8_t>(FloatToInt((rand_wincompatible() % 128 - 64) * amplitude + NoiseMiddle));
    return noise;
}

uint8_t ImageGetPerlinPixel(std::span<const PixelBytes> layers, int row, int column, int baseSize,
                            int imageSize) {
    const float down = static_cast<float>(row) / imageSize;
    const float across = static_cast<float>(column) / imageSize;
    int value = NoiseMiddle;
    int side = baseSize;
    // Each layer adds its distance from the middle. Row 8 of 16 lies at 2 in a layer of side 4 and
    // at 4 in the next, of side 8; samples of 137 and 120 give 127 + 10 - 7 = 130.
    for (const PixelBytes& layer : layers) {
        value += ImageInterpolate(layer.data(), down * side, across * side, side, side) - NoiseMiddle;
        side *= 2;
    }
    return static_cast<uint8_t>(value);
}
