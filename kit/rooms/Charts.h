#pragma once

// Charts: patches of a piece that are flat enough to be laid on a rectangle of a lightmap.
//
// The outermost texels of a chart have their middles on its edge, so that filtering never reaches a
// neighbour.

#include "kit/shapes/Builder.h"

namespace kit::shapes {

struct Chart {
    const Piece* piece;
    std::vector<uint32_t> triangles;
    Vec3 across, up; // in texels for each metre
    Vec2 origin;
    int width = 0, height = 0;
    int left = 0, bottom = 0; // set by Pack

    // In texels from the middle of the chart's first.
    Vec2 Locate(Vec3 point) const { return Vec2{Dot(point, across), Dot(point, up)} - origin; }
};

// The place on the piece that a texel stands for.
struct Texel {
    Vec3 position;
    Vec3 normal;
    Vec3 facing; // the normal of its triangle; zero for a texel that no triangle reads
};

std::vector<Chart> MakeCharts(const Piece& piece, const std::vector<uint32_t>& triangles,
                              float texelsPerMetre);

// Row by row.
std::vector<Texel> TexelsOf(const Chart& chart);

// Gives each chart its place, and returns the width and height of the whole, both powers of two.
std::pair<int, int> Pack(std::vector<Chart*> charts);

std::array<Vec3, 3> CornersOf(const Piece& piece, const Triangle& triangle);

// Its length is twice the triangle's area.
inline Vec3 AreaNormal(const std::array<Vec3, 3>& corners) {
    return Cross(corners[1] - corners[0], corners[2] - corners[0]);
}
inline Vec3 MiddleOf(const std::array<Vec3, 3>& corners) {
    return (corners[0] + corners[1] + corners[2]) * (1.0f / 3);
}

} // namespace kit::shapes
