#pragma once

// The heights of a simulated surface, which wraps around at its edges.

#include "engine/textures/images/Image.h"

#include <algorithm>
#include <vector>

class HeightGrid {
public:
    HeightGrid() = default;
    HeightGrid(int width, int height, float value)
        : m_width(width)
        , m_height(height)
        , m_cells(size_t(width) * height, value) {}

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    std::span<float> Cells() { return m_cells; }

    float& At(int row, int column) { return m_cells[row * m_width + column]; }
    // The place may lie one step outside.
    float Wrapped(int row, int column) const {
        return m_cells[(row + m_height) % m_height * m_width + (column + m_width) % m_width];
    }
    float SumOfEdgeNeighbours(int row, int column) const {
        return Wrapped(row, column - 1) + Wrapped(row, column + 1) + Wrapped(row - 1, column) +
               Wrapped(row + 1, column);
    }

    // The height under a pixel of a picture that covers the whole grid.
    float Under(int x, int y, int pictureWidth, int pictureHeight) const {
        return SampleBilinear(m_cells.data(), static_cast<float>(x) * m_width / pictureWidth,
                              static_cast<float>(y) * m_height / pictureHeight, m_width, m_height);
    }

    // Calls visit(row, column) for every cell, row by row.
    template <class Visit>
    void ForEachCell(Visit visit) const {
        for (int row = 0; row < m_height; ++row) {
            for (int column = 0; column < m_width; ++column)
                visit(row, column);
        }
    }

private:
    int m_width = 0;
    int m_height = 0;
    std::vector<float> m_cells;
};
