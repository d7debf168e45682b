/*
 * Resizes images whose components are single bytes, whatever those components mean.
 * PLXScaleImage_8BitCmp chooses the method from the filter: a lookup of single source pixels for
 * none and point, a weighted sum over neighbours for linear and triangle, and a 2 by 2 average for
 * box. The weighted path first computes which source pixels feed each scaled column or row, then
 * applies these lists in two passes with a temporary image between them. Rows are reached through
 * the pitch of the locked rectangles, so padding behind a row is neither read nor written.
 */
#include <algorithm>
#include <cmath>
#include <cstring>

#include "direct3d/d3dx/PixelConversion.h"

namespace {

BYTE* RowOf(const D3DLOCKED_RECT& image, size_t y) {
    return static_cast<BYTE*>(image.pBits) + y * image.Pitch;
}

// Pixels outside the source become 0.
void TakeNearest(UINT bytesPerPixel, const D3DLOCKED_RECT& source, const D3DLOCKED_RECT& destination,
                 ImageSize sourceSize, ImageSize destSize, float scaleX, float scaleY) {
    // Samples at pixel centres. Halving 4 pixels gives scaleX 2, so x = 0 reads pixel 1 and x = 1
    // reads pixel 3. With a scale of 1 the added half is cut off again and x reads pixel x.
    for (UINT y = 0; y < destSize.height; ++y) {
        BYTE* target = RowOf(destination, y);
        // The row is cleared before the range checks below, so that pixels they skip are 0 rather
        // than what the destination held.
        std::memset(target, 0, size_t{destSize.width} * bytesPerPixel);
        const auto sourceY = static_cast<UINT>(scaleY * (static_cast<float>(y) + 0.5F));
        if (sourceY >= sourceSize.height)
            continue;
        const BYTE* row = RowOf(source, sourceY);
        for (UINT x = 0; x < destSize.width; ++x, target += bytesPerPixel) {
            const auto sourceX = static_cast<UINT>(scaleX * (static_cast<float>(x) + 0.5F));
            if (sourceX < sourceSize.width)
                std::memcpy(target, row + size_t{sourceX} * bytesPerPixel, bytesPerPixel);
        }
    }
}

// The pixels of a line that make up one pixel of the scaled line.
struct Contributors {
    struct Pixel {
        size_t index;
        double weight;
    };
    std::vector<Pixel> pixels;
    double factor; // Brings the sum of the weights to 1.
};

// Weights fall to 0 over one pixel, or over one scaled pixel where that is larger. A line is mirrored before
// its start and clamped after its end.
std::vector<Contributors> FindContributors(UINT sourceSize, UINT destSize) {
    // Example for 4 pixels to 2: scale and narrowing are 0.5, so weights reach 2 pixels to either
    // side. Scaled pixel 1 has its center at 2 and takes j from 0 to 4 with weights 0, 0.5, 1, 0.5
    // and 0. They sum to 2, so factor is 0.5.
    const double scale = static_cast<double>(destSize) / sourceSize;
    // Capped at 1 so that enlarging still blends neighbours one pixel apart instead of using a
    // narrower reach.
    const double narrowing = std::min(scale, 1.0);
    std::vector<Contributors> all(destSize);
    for (UINT i = 0; i < destSize; ++i) {
        const double center = i / scale;
        double sum = 0;
        const auto last = static_cast<int>(std::floor(center + 1 / narrowing));
        for (auto j = static_cast<int>(std::ceil(center - 1 / narrowing)); j <= last; ++j) {
            const double weight = std::max(1 - std::abs((center - j) * narrowing), 0.0);
            // Index -1 becomes 1 and an index past the end becomes the last pixel. The minimum
            // comes after the mirroring, so a line of one pixel yields 0 for both.
            const auto index = std::min(static_cast<UINT>(std::abs(j)), sourceSize - 1);
            all[i].pixels.push_back({index, weight});
            sum += weight;
        }
        // Without the test, a sum of 0 would divide by zero.
        all[i].factor = sum == 0 ? 1 : 1 / sum;
    }
    return all;
}

// One component; the step leads to the same component of the next pixel.
BYTE Mix(const Contributors& contributors, const BYTE* line, size_t step) {
    double sum = 0;
    for (const auto& [index, weight] : contributors.pixels)
        sum += line[index * step] * weight;
    // Rounds to the nearest value, unlike the box filter, and clamps before the cast because a
    // double outside the range of BYTE has no defined conversion.
    return static_cast<BYTE>(std::clamp(std::round(sum * contributors.factor), 0.0, 255.0));
}

// Works in two passes: each source row is brought to the new width, then the columns of that
// result to the new height. The intermediate image therefore has the destination's width and the
// source's height.
void Zoom(UINT bytesPerPixel, const D3DLOCKED_RECT& source, const D3DLOCKED_RECT& destination,
          ImageSize sourceSize, ImageSize destSize) {
    const size_t rowSize = size_t{destSize.width} * bytesPerPixel;
    std::vector<BYTE> narrowed(rowSize * sourceSize.height);
    const auto columns = FindContributors(sourceSize.width, destSize.width);
    for (UINT y = 0; y < sourceSize.height; ++y) {
        // Byte i belongs to pixel i / bytesPerPixel and is its component i % bytesPerPixel.
        for (size_t i = 0; i < rowSize; ++i)
            narrowed[y * rowSize + i] =
                Mix(columns[i / bytesPerPixel], RowOf(source, y) + i % bytesPerPixel, bytesPerPixel);
    }
    const auto rows = FindContributors(sourceSize.height, destSize.height);
    for (UINT y = 0; y < destSize.height; ++y) {
        // A step of rowSize makes Mix walk down a column of the packed intermediate image.
        for (size_t i = 0; i < rowSize; ++i)
            RowOf(destination, y)[i] = Mix(rows[y], &narrowed[i], rowSize);
    }
}

} // namespace

void PLXScaleImage_8BitCmp(UINT bytesPerPixel, DWORD filter, const D3DLOCKED_RECT& source,
                           const D3DLOCKED_RECT& destination, ImageSize sourceSize, ImageSize destSize) {
    // Filters are compared as whole values. One without a case leaves the destination untouched.
    switch (filter) {
    case D3DX_FILTER_NONE:
        TakeNearest(bytesPerPixel, source, destination, sourceSize, destSize, 1, 1);
        break;
    case D3DX_FILTER_POINT:
        TakeNearest(bytesPerPixel, source, destination, sourceSize, destSize,
                    static_cast<float>(sourceSize.width) / static_cast<float>(destSize.width),
                    static_cast<float>(sourceSize.height) / static_cast<float>(destSize.height));
        break;
    case D3DX_FILTER_LINEAR:
    case D3DX_FILTER_TRIANGLE:
        Zoom(bytesPerPixel, source, destination, sourceSize, destSize);
        break;
    case D3DX_FILTER_BOX:
        PLXBoxFilter8BitCmp(bytesPerPixel, source, destination, sourceSize);
        break;
    }
}

void PLXBoxFilter8BitCmp(UINT bytesPerPixel, const D3DLOCKED_RECT& source, const D3DLOCKED_RECT& destination,
                         ImageSize sourceSize) {
    // An odd last column or row is left out: 5 pixels become 2. A side of 1 stays 1.
    const UINT width = std::max(sourceSize.width / 2, 1u);
    const UINT height = std::max(sourceSize.height / 2, 1u);
    // The offset to the second pixel of a pair; 0 in a line of one pixel.
    const size_t right = sourceSize.width > 1 ? bytesPerPixel : 0;
    // With an offset of 0 the same row counts twice, so the division by 4 still gives the average
    // of the two pixels.
    const size_t below = sourceSize.height > 1 ? source.Pitch : 0;
    for (size_t y = 0; y < height; ++y) {
        const BYTE* pair = RowOf(source, 2 * y);
        BYTE* target = RowOf(destination, y);
        for (UINT x = 0; x < width; ++x, pair += 2 * size_t{bytesPerPixel}) {
            // The sum is made in int and is at most 1020, so it can't overflow. Bytes 10, 11, 12
            // and 14 give 47 >> 2 = 11.
            for (const BYTE* byte = pair; byte < pair + bytesPerPixel; ++byte)
                *target++ =
                    static_cast<BYTE>((byte[0] + byte[right] + byte[below] + byte[below + right]) >> 2);
        }
    }
}
