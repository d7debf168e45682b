/*
 * Splits a piece into nearly flat charts, finds the spot on the surface behind each of their
 * texels, and packs their rectangles into one. MakeCharts grows the charts and has LayFlat fix
 * their axes, size and origin, which TexelsOf then reads through Locate. Pack only sets left and
 * bottom, so it can run after the texels are worked out. A chart points to its piece, which must
 * therefore outlive it and stay where it is.
 */
#include "kit/rooms/Charts.h"

#include <bit>

namespace kit::shapes {

namespace {

// The cosine of the steepest slope within a chart: bevels go with the faces beside them.
constexpr float FlatEnough = 0.62f;
// In texels. A longer chart gets coarser instead: 100 m at 6 texels a metre would need 601, and is
// squeezed into 512.
constexpr int WidestChart = 512;
// Filtering reads texels that lie up to this far from a triangle.
constexpr float FilterReach = 1.5f;
// Light is measured a little within a triangle, as its edge often touches something else.
constexpr float Inset = 0.015f;

// Measured along the chart's axes as they are at the time: in metres while LayFlat still turns
// them, in texels once it has scaled them.
Bounds Extent(const Chart& chart) {
    Bounds box;
    for (const uint32_t triangle : chart.triangles)
        for (const Vec3& corner : CornersOf(*chart.piece, chart.piece->triangles[triangle]))
            box.Add({Dot(corner, chart.across), Dot(corner, chart.up), 0});
    return box;
}

// Turns the chart along the edge of its first triangle that gives the smallest rectangle.
void LayFlat(Chart& chart, float texelsPerMetre) {
    const auto corners = CornersOf(*chart.piece, chart.piece->triangles[chart.triangles[0]]);
    // Changes the chart's axes as it measures, and leaves them along the edge it was given last.
    const auto turnAlong = [&](size_t edge) {
        chart.across = Unit(corners[(edge + 1) % 3] - corners[edge]);
        chart.up = Cross(Unit(AreaNormal(corners)), chart.across);
        return Extent(chart).Size();
    };
    const auto areaAlong = [&](size_t edge) {
        const Vec3 size = turnAlong(edge);
        return size.x * size.y;
    };
    // The search has left the axes along the last edge it tried, so the best edge is applied once
    // more.
    const Vec3 size = turnAlong(std::ranges::min(std::array<size_t, 3>{0, 1, 2}, {}, areaAlong));
    // One texel more than there are gaps, and the gaps are mostly rounded up: 3.1 m at 6 texels a
    // metre gives 18.6 + 1.7, so 20 texels with 19 gaps. Fewer than 2 would leave no gap to scale
    // by.
    const auto texels = [&](float metres) {
        return std::clamp(static_cast<int>(metres * texelsPerMetre + 1.7f), 2, WidestChart);
    };
    chart.width = texels(size.x);
    chart.height = texels(size.y);
    // Stretches the axes so that the chart spans exactly width - 1 by height - 1, which puts the
    // outermost middles on its edge. The lower limit keeps a chart without extent from dividing by
    // zero.
    chart.across = chart.across * (static_cast<float>(chart.width - 1) / std::max(size.x, 1e-4f));
    chart.up = chart.up * (static_cast<float>(chart.height - 1) / std::max(size.y, 1e-4f));
    // Lying charts make lower shelves in Pack. The swap mirrors the chart, which does no harm as
    // long as places are found through Locate.
    if (chart.height > chart.width) {
        std::swap(chart.width, chart.height);
        std::swap(chart.across, chart.up);
    }
    // Taken last, as it is measured along the final axes.
    chart.origin = Extent(chart).min.Flat();
}

// The weights of the corners at the triangle's point that is nearest to the given one.
Vec3 NearestWeights(const std::array<Vec2, 3>& corners, Vec2 point) {
    const auto& [a, b, c] = corners;
    // Each weight is the share of the area opposite its corner. Dividing by the signed whole makes
    // this work for mirrored charts too. A triangle without area gives no finite weights and falls
    // through to the edges.
    const Vec3 weights =
        Vec3{Cross(b - point, c - point), Cross(c - point, a - point), Cross(a - point, b - point)} *
        (1 / Cross(b - a, c - a));
    if (weights.x >= 0 && weights.y >= 0 && weights.z >= 0 && std::isfinite(Length(weights)))
        return weights;
    constexpr Vec3 Alone[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    Vec3 best = Alone[0];
    float least = 1e30f;
    // The point lies outside, so the nearest place is on an edge. The small addend gives an edge
    // without length a share of 0.
    for (size_t from = 0; from < 3; ++from) {
        const size_t to = (from + 1) % 3;
        const Vec2 edge = corners[to] - corners[from];
        const float share =
            std::clamp(Dot(point - corners[from], edge) / (Dot(edge, edge) + 1e-12f), 0.0f, 1.0f);
        if (const float distance = Length(corners[from] + edge * share - point); distance < least) {
            least = distance;
            best = Mix(Alone[from], Alone[to], share);
        }
    }
    return best;
}

template <class V>
V Weigh(const std::array<V, 3>& values, Vec3 weights) {
    return values[0] * weights.x + values[1] * weights.y + values[2] * weights.z;
}

} // namespace

std::array<Vec3, 3> CornersOf(const Piece& piece, const Triangle& triangle) {
    const auto& [a, b, c] = triangle;
    return {piece.vertices[a].position, piece.vertices[b].position, piece.vertices[c].position};
}

// Each chart grows from the largest triangle that is left.
std::vector<Chart> MakeCharts(const Piece& piece, const std::vector<uint32_t>& triangles,
                              float texelsPerMetre) {
    const auto corners = [&](uint32_t triangle) { return CornersOf(piece, piece.triangles[triangle]); };
    // Goes by the place of a corner and not by its vertex, so triangles with vertices of their own
    // still count as neighbours.
    std::map<Spot, std::vector<uint32_t>> touching;
    for (const uint32_t triangle : triangles)
        for (const Vec3& corner : corners(triangle))
            touching[SpotOf(corner)].push_back(triangle);
    auto bySize = triangles;
    std::ranges::stable_sort(bySize, std::greater(),
                             [&](uint32_t t) { return Length(AreaNormal(corners(t))); });

    std::vector<Chart> charts;
    // Sized for the whole piece, as the triangles are numbered within it and not within the given
    // list.
    std::vector<bool> taken(piece.triangles.size());
    for (const uint32_t seed : bySize) {
        if (taken[seed])
            continue;
        taken[seed] = true;
        Chart chart{&piece, {seed}, {}, {}, {}};
        const Vec3 normal = Unit(AreaNormal(corners(seed)));
        // The list grows while it is walked, hence the index. Each candidate is compared with the
        // seed and not with its neighbour, so a gentle curve can't bend a chart further than about
        // 52 degrees from its seed.
        for (size_t i = 0; i < chart.triangles.size(); ++i)
            for (const Vec3& corner : corners(chart.triangles[i]))
                for (const uint32_t next : touching[SpotOf(corner)])
                    if (!taken[next] && Dot(Unit(AreaNormal(corners(next))), normal) > FlatEnough) {
                        taken[next] = true;
                        chart.triangles.push_back(next);
                    }
        LayFlat(chart, texelsPerMetre);
        charts.push_back(std::move(chart));
    }
    return charts;
}

std::vector<Texel> TexelsOf(const Chart& chart) {
    std::vector<Texel> texels(chart.width * chart.height);
    // Holds the distance to the nearest triangle so far. Texels that no triangle comes closer to
    // than FilterReach keep a facing of zero.
    std::vector<float> distances(texels.size(), FilterReach);
    for (const uint32_t index : chart.triangles) {
        const Triangle& triangle = chart.piece->triangles[index];
        const auto corners = CornersOf(*chart.piece, triangle);
        std::array<Vec2, 3> flat;
        std::array<Vec3, 3> normals;
        Bounds box;
        for (size_t k = 0; k < 3; ++k) {
            flat[k] = chart.Locate(corners[k]);
            normals[k] = chart.piece->vertices[triangle[k]].normal;
            box.Add({flat[k].x, flat[k].y, 0});
        }
        // One texel further than the triangle reaches, within the chart: from 2.3 to 4.6 it covers
        // columns 2 to 5.
        const int right = std::min(static_cast<int>(box.max.x) + 1, chart.width - 1);
        const int top = std::min(static_cast<int>(box.max.y) + 1, chart.height - 1);
        for (int y = static_cast<int>(box.min.y); y <= top; ++y)
            for (int x = static_cast<int>(box.min.x); x <= right; ++x) {
                const Vec2 middle{static_cast<float>(x), static_cast<float>(y)};
                const Vec3 weights = NearestWeights(flat, middle);
                const float distance = Length(Weigh(flat, weights) - middle);
                if (distance >= distances[y * chart.width + x])
                    continue;
                distances[y * chart.width + x] = distance;
                // The weights were found on the flat chart but are applied to the corners in
                // space, which puts the spot on the triangle itself. It moves inwards by Inset at
                // most, and not past the middle.
                const Vec3 position = Weigh(corners, weights), inwards = MiddleOf(corners) - position;
                texels[y * chart.width + x] = {position + Unit(inwards) * std::min(Inset, Length(inwards)),
                                               Unit(Weigh(normals, weights)), Unit(AreaNormal(corners))};
            }
    }
    return texels;
}

// In shelves, the highest charts first.
std::pair<int, int> Pack(std::vector<Chart*> charts) {
    std::ranges::stable_sort(charts, std::greater(), &Chart::height);
    int area = 0, widest = 1;
    for (const Chart* chart : charts) {
        area += chart->width * chart->height;
        widest = std::max(widest, chart->width);
    }
    const auto roundUp = [](int size) {
        return static_cast<int>(std::bit_ceil(static_cast<unsigned>(size)));
    };
    // About a square, but no narrower than the widest chart, so that each fits on an empty shelf.
    // An area of 5000 with charts up to 40 wide gives 70, rounded up to 128.
    const int width = roundUp(std::max(widest, static_cast<int>(std::sqrt(area))));
    int left = 0, bottom = 0, top = 0;
    for (Chart* chart : charts) {
        if (left + chart->width > width) {
            left = 0;
            bottom = top;
        }
        chart->left = left;
        chart->bottom = bottom;
        left += chart->width;
        top = std::max(top, bottom + chart->height);
    }
    // Without charts this is 1 by 1, as rounding up 0 gives 1.
    return {width, roundUp(top)};
}

} // namespace kit::shapes
