/*
 * Measures flat outlines and cuts them into triangles by clipping ears. Triangles are made of
 * indices into the outline and keep its direction, so a counter-clockwise outline gives
 * counter-clockwise triangles.
 */
#include "kit/shapes/Shapes.h"

#include <numeric>

namespace kit::shapes {

float SignedArea(const std::vector<Vec2>& outline) {
    float twice = 0;
    // Adds up a fan around the first point, counter-clockwise as positive. A square of side 2
    // gives 4 + 4, halved to 4; fewer than three points give 0.
    for (size_t i = 2; i < outline.size(); ++i)
        twice += Cross(outline[i - 1] - outline[0], outline[i] - outline[0]);
    return twice / 2;
}

// Cuts off one corner after the other, always the one that the shortest cut frees.
std::vector<Triangle> Triangulate(const std::vector<Vec2>& outline) {
    constexpr float Straight = 1e-4f;
    const float way = SignedArea(outline) < 0 ? -1.0f : 1.0f;
    // How far the point lies from the line, positive towards the inside for either direction of
    // the outline.
    const auto side = [&](uint32_t from, uint32_t to, uint32_t point) {
        return way * Cross(Unit(outline[to] - outline[from]), outline[point] - outline[from]);
    };
    std::vector<uint32_t> left(outline.size());
    std::iota(left.begin(), left.end(), 0u);

    std::vector<Triangle> triangles;
    while (left.size() >= 3) {
        std::optional<Triangle> best;
        const auto cut = [&](const Triangle& t) { return Length(outline[t[2]] - outline[t[0]]); };
        for (size_t i = 0; i < left.size(); ++i) {
            const Triangle t{left[i], left[(i + 1) % left.size()], left[(i + 2) % left.size()]};
            // Points at the same spot as a corner don't count, so an outline that touches itself
            // can still be cut. Points on an edge do count and block the cut.
            const auto isInside = [&](uint32_t p) {
                return std::ranges::none_of(t,
                                            [&](uint32_t corner) { return outline[corner] == outline[p]; }) &&
                       std::min({side(t[0], t[1], p), side(t[1], t[2], p), side(t[2], t[0], p)}) > -Straight;
            };
            // The middle corner has to stick out; straight and hollow ones are left until other
            // cuts have changed their neighbours.
            if (side(t[2], t[0], t[1]) > Straight && (!best || cut(t) < cut(*best)) &&
                std::ranges::none_of(left, isInside))
                best = t;
        }
        if (!best)
            break;
        triangles.push_back(*best);
        // Each round removes one point, so the loop comes to an end.
        std::erase(left, (*best)[1]);
    }
    return triangles;
}

} // namespace kit::shapes
