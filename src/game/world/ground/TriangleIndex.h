#pragma once

// Finds the triangles of a mesh that lie near a point or a segment, seen from above. It is a uniform grid of
// squares, each with the list of the triangles whose boxes touch it.

#include "core/math/Vector.h"

#include <algorithm>
#include <array>
#include <span>
#include <vector>

using TriangleCorners = std::array<Vector, 3>;

class TriangleIndex {
public:
    TriangleIndex() = default;
    // Triangles without an area are left out, so no test ever meets one.
    explicit TriangleIndex(std::span<const TriangleCorners> triangles);

    // The box around all triangles. An empty index has its minimum above its maximum.
    const Vector& Min() const { return m_min; }
    const Vector& Max() const { return m_max; }

    // Calls `visit` with the number of every triangle within `margin` of the segment. It may also get other
    // triangles, and the same one more than once.
    template <class Visit>
    void ForEachNear(const Vector& from, const Vector& to, float margin, Visit visit) const {
        const Range rows = RowsNear(from, to, margin);
        for (int row = rows.first; row <= rows.last; ++row) {
            const Range columns = ColumnsNear(from, to, margin, row);
            for (int column = columns.first; column <= columns.last; ++column)
                for (const int triangle : m_squares[row * m_columns + column])
                    visit(triangle);
        }
    }

private:
    struct Range {
        int first = 0, last = -1;
    };

    // The squares that reach from `low` to `high` along an axis, measured from the box's minimum.
    Range Cover(float low, float high, int count) const;
    Range RowsNear(const Vector& from, const Vector& to, float margin) const;
    Range ColumnsNear(const Vector& from, const Vector& to, float margin, int row) const;

    Vector m_min{1, 1, 1}, m_max{};
    float m_side = 1;
    int m_columns = 0, m_rows = 0;
    std::vector<std::vector<int>> m_squares;
};
