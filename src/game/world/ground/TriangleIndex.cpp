/*
 * Sorts triangles into a grid of squares over the mesh's box, so that a query looks only at
 * squares near its segment. A query first picks the rows, and then for each row the columns that
 * the segment passes there. The squares hold triangle numbers, so the index must be built again
 * when the triangles change.
 */
#include "game/world/ground/TriangleIndex.h"

namespace {

constexpr float LeastSide = 1;
constexpr int MostSquaresAcross = 64;
// Queries reach this much farther, so that rounding never hides a triangle at a square's border.
constexpr float Slack = 0.01f;

Vector MinOf(const TriangleCorners& corners) {
    return VectorMin(corners[0], VectorMin(corners[1], corners[2]));
}

Vector MaxOf(const TriangleCorners& corners) {
    return VectorMax(corners[0], VectorMax(corners[1], corners[2]));
}

bool HasArea(const TriangleCorners& corners) {
    // The area is taken in space, not from above, so upright triangles stay in the index.
    return magnitudesqr(cross(corners[1] - corners[0], corners[2] - corners[0])) > 0;
}

} // namespace

TriangleIndex::TriangleIndex(std::span<const TriangleCorners> triangles) {
    if (triangles.empty())
        return;
    m_min = m_max = triangles[0][0];
    for (const TriangleCorners& corners : triangles) {
        m_min = VectorMin(m_min, MinOf(corners));
        m_max = VectorMax(m_max, MaxOf(corners));
    }

    // There are about as many squares as triangles.
    const Vector size = m_max - m_min;
    // A mesh of 200 by 50 with 400 triangles gets sides of sqrt(10000 / 400) = 5, which is more
    // than 200 / 64.
    m_side = std::max({LeastSide, std::sqrt(size.x * size.y / static_cast<float>(triangles.size())),
                       std::max(size.x, size.y) / MostSquaresAcross});
    m_columns = FloatToInt(size.x / m_side) + 1;
    m_rows = FloatToInt(size.y / m_side) + 1;
    m_squares.resize(m_columns * m_rows);

    for (int triangle = 0; triangle < std::ssize(triangles); ++triangle) {
        if (!HasArea(triangles[triangle]))
            continue;
        const Vector low = MinOf(triangles[triangle]) - m_min, high = MaxOf(triangles[triangle]) - m_min;
        const Range rows = Cover(low.y, high.y, m_rows), columns = Cover(low.x, high.x, m_columns);
        for (int row = rows.first; row <= rows.last; ++row)
            for (int column = columns.first; column <= columns.last; ++column)
                m_squares[row * m_columns + column].push_back(triangle);
    }
}

TriangleIndex::Range TriangleIndex::Cover(float low, float high, int count) const {
    // A span wholly outside the grid comes out with first above last, so loops over it do nothing.
    return {std::max(FloatToInt(std::floor(low / m_side)), 0),
            std::min(FloatToInt(std::floor(high / m_side)), count - 1)};
}

TriangleIndex::Range TriangleIndex::RowsNear(const Vector& from, const Vector& to, float margin) const {
    const auto [low, high] = std::minmax(from.y, to.y);
    return Cover(low - m_min.y - margin - Slack, high - m_min.y + margin + Slack, m_rows);
}

TriangleIndex::Range TriangleIndex::ColumnsNear(const Vector& from, const Vector& to, float margin,
                                                int row) const {
    const float reach = margin + Slack;
    float first = from.x, second = to.x;
    if (from.y != to.y) {
        const auto xAt = [&](float y) {
            return std::lerp(from.x, to.x, std::clamp((y - from.y) / (to.y - from.y), 0.0f, 1.0f));
        };
        // The row is widened by the reach, since a triangle in it may be close to a part of the
        // segment in the next row. With the box at 0, squares of 5 and no margin, a segment from
        // (0,0) to (20,20) gives row 1 the columns 0 to 2.
        const float bottom = m_min.y + static_cast<float>(row) * m_side;
        first = xAt(bottom - reach);
        second = xAt(bottom + m_side + reach);
    }
    const auto [low, high] = std::minmax(first, second);
    return Cover(low - m_min.x - reach, high - m_min.x + reach, m_columns);
}
