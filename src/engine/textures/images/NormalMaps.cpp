/*
 * Turns heights into normals and shrinks normal maps level by level. The weight in a texel's
 * fourth byte links the two: the first level gets full weight, and each smaller level stores how
 * well the normals it merged agree. WeightedNormal and AppendTexel convert between bytes and
 * vectors on the way in and out.
 */
#include "engine/textures/images/NormalMaps.h"

#include "core/math/Vector.h"

#include <algorithm>

namespace {

constexpr int TexelSize = 4;
// The components of a Vector stand here in the order of the texel's bytes.
constexpr Vector Flat{1, 0, 0};

void AppendTexel(PixelBytes& map, const Vector& normal, uint8_t weight) {
    // Components of -1, 0 and 1 become 1, 128 and 255.
    for (const float component : {normal.x, normal.y, normal.z})
        map.push_back(static_cast<uint8_t>(FloatToInt(128 + 127 * component)));
    map.push_back(weight);
}

Vector WeightedNormal(const uint8_t* texel) {
    return Vector{texel[0] / 127.0f - 1, texel[1] / 127.0f - 1, texel[2] / 127.0f - 1} * (texel[3] / 255.0f);
}

} // namespace

PixelBytes convertHeightFieldToNormalMap(const uint8_t* heights, int width, int height, int pitch, int rows,
                                         float scale) {
    const auto at = [&](int y, int x) { return heights[size_t(y % rows) * pitch + x % pitch] / 255.0f; };
    PixelBytes map;
    map.reserve(size_t(width) * height * TexelSize);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            // The slopes come from the right and lower neighbours, which wrap around at the edges.
            // Equal heights give the texel 255, 128, 128, 255.
            const float dx = (at(y, x) - at(y, x + 1)) * scale;
            const float dy = (at(y, x) - at(y + 1, x)) * scale;
            AppendTexel(map, Vector{1, -dx, dy} * (1 / std::sqrt(dx * dx + dy * dy + 1)), 255);
        }
    }
    return map;
}

PixelBytes downSampleNormalMap(const PixelBytes& source, int sourceWidth, int sourceHeight, int width,
                               int height) {
    const auto at = [&](int y, int x) {
        return WeightedNormal(
            &source[(size_t(y % sourceHeight) * sourceWidth + x % sourceWidth) * TexelSize]);
    };
    // The sizes are those of the new level. A flat level skips the source; its length of 1 gives
    // the weight 63.
    const bool flat = width == 1 || height == 1 || (width < 3 && height < 3);
    const float slope = width <= 4 && height <= 4 ? 0.5f : 1;
    PixelBytes map;
    map.reserve(size_t(width) * height * TexelSize);
    for (int y = 0; y < 2 * height; y += 2) {
        for (int x = 0; x < 2 * width; x += 2) {
            const Vector sum =
                flat ? Flat
                     : cmul(at(y, x) + at(y, x + 1) + at(y + 1, x) + at(y + 1, x + 1), {1, slope, slope});
            // Four full normals that agree add up to a length of about 4, hence weight 255; the
            // more they differ, the shorter the sum and the lower the weight. Normals that cancel
            // out give a length of 0, which must not be divided by.
            const float length = magnitude(sum);
            const Vector normal = length == 0 ? Flat : Vector{sum.x / length, sum.y / length, sum.z / length};
            AppendTexel(map, normal, static_cast<uint8_t>(std::min(length / 4, 1.0f) * 255));
        }
    }
    return map;
}
