/*
 * Builds frames from angles, and reduces a frame that may be scaled or mirrored to a plain
 * rotation.
 */
#include "kit/shapes/Space.h"

namespace kit::shapes {

Frame Frame::Turned(Vec3 degrees) {
    const auto cos = [&](int axis) { return std::cos(Radians(degrees[axis])); };
    const auto sin = [&](int axis) { return std::sin(Radians(degrees[axis])); };
    const Frame aboutX{{1, 0, 0}, {0, cos(0), sin(0)}, {0, -sin(0), cos(0)}, {}};
    const Frame aboutY{{cos(1), 0, -sin(1)}, {0, 1, 0}, {sin(1), 0, cos(1)}, {}};
    const Frame aboutZ{{cos(2), sin(2), 0}, {-sin(2), cos(2), 0}, {0, 0, 1}, {}};
    // The rightmost frame acts first: x, then y, then z. Another order gives another pose.
    return aboutZ * aboutY * aboutX;
}

Quat Frame::Orientation() const {
    // x isn't read. It is rebuilt square to y and z, which drops scale, skew and mirroring.
    const Vec3 c = Unit(z), a = Unit(Cross(y, c)), b = Cross(c, a);
    // Each row is the quaternion times four times one of its components; the longest is the most exact.
    const std::array<std::array<float, 4>, 4> rows{{
        {1 + a.x + b.y + c.z, b.z - c.y, c.x - a.z, a.y - b.x},
        {b.z - c.y, 1 + a.x - b.y - c.z, a.y + b.x, c.x + a.z},
        {c.x - a.z, a.y + b.x, 1 - a.x + b.y - c.z, b.z + c.y},
        {a.y - b.x, c.x + a.z, b.z + c.y, 1 - a.x - b.y + c.z},
    }};
    size_t best = 0;
    for (size_t i = 1; i < rows.size(); ++i)
        if (rows[i][i] > rows[best][best])
            best = i;
    const auto& row = rows[best];
    // The diagonals add up to 4, so the largest is at least 1 and can't divide by zero. The
    // identity's row 4, 0, 0, 0 has length 4.
    const float length = 2 * std::sqrt(row[best]);
    return {row[0] / length, row[1] / length, row[2] / length, row[3] / length};
}

} // namespace kit::shapes
