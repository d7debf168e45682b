/*
 * Keeps one bit for each cell of an area's map and the rectangle of cells that changed. World
 * positions become columns and rows, counted from the left and from the top, so a greater y means
 * a smaller row. Changes by point go through MarkAround and Mark, which widens the rectangle;
 * exploring everything or restoring a save makes it the whole grid.
 */
#include "game/world/FogOfWar.h"

#include "core/formats/C2DA.h"
#include "platform/text/Ascii.h"

#include <algorithm>

std::optional<FogOfWar> FogOfWar::Covering(float left, float top, float right, float bottom) {
    FogOfWar fog;
    fog.m_left = left;
    fog.m_top = top;
    fog.m_cellWidth = (right - left) / Columns;
    fog.m_cellHeight = (top - bottom) / Rows;
    // Besides zero, this refuses NaN, infinity and sides given the wrong way round, as ColumnAt
    // and RowAt divide by these sizes.
    const auto isSize = [](float size) { return std::isnormal(size) && size > 0; };
    if (!isSize(fog.m_cellWidth) || !isSize(fog.m_cellHeight))
        return std::nullopt;
    return fog;
}

std::optional<FogOfWar> FogOfWar::OfArea(const C2DA& worldMap, const CExoString& tag) {
    for (int row = 0; row < worldMap.GetNumRows(); ++row) {
        CExoString rowTag;
        if (!worldMap.GetCExoStringEntry(row, "Tag", &rowTag) ||
            !EqualsIgnoringCase(rowTag.CStr(), tag.CStr()))
            continue;
        const auto side = [&](const char* column) {
            float value = 0;
            worldMap.GetFLOATEntry(row, column, &value);
            return value;
        };
        // The first row with the tag decides, even if its sides make no usable map.
        return Covering(side("Left"), side("Top"), side("Right"), side("Bottom"));
    }
    return std::nullopt;
}

int FogOfWar::ColumnAt(float x) const {
    // Rounding down before the conversion keeps a point just left of the map at -1; cutting off
    // the fraction would put it in column 0.
    return std::clamp(FloatToInt(std::floor((x - m_left) / m_cellWidth)), -1, Columns);
}

int FogOfWar::RowAt(float y) const {
    return std::clamp(FloatToInt(std::floor((m_top - y) / m_cellHeight)), -1, Rows);
}

bool FogOfWar::IsExplored(int column, int row) const {
    // The caller must keep both within the grid. Column 70 of row 2 is bit 6 of word 2 * 4 + 2 =
    // 10.
    return m_words[row * WordsInRow + column / BitsInWord] >> column % BitsInWord & 1;
}

int FogOfWar::GetFOWCellWorldSpace(const Vector& point) const {
    const int column = ColumnAt(point.x), row = RowAt(point.y);
    return column >= 0 && column < Columns && row >= 0 && row < Rows && IsExplored(column, row);
}

void FogOfWar::MarkAround(const Vector& point, bool explored) {
    if (IsNan(point))
        return;
    const int firstRow = std::max(RowAt(point.y + Reach), 0),
              lastRow = std::min(RowAt(point.y - Reach), Rows - 1);
    const int firstColumn = std::max(ColumnAt(point.x - Reach), 0);
    const int lastColumn = std::min(ColumnAt(point.x + Reach), Columns - 1);
    const int ownColumn = ColumnAt(point.x), ownRow = RowAt(point.y);
    for (int row = firstRow; row <= lastRow; ++row)
        for (int column = firstColumn; column <= lastColumn; ++column) {
            // The centre takes the point's own height, so that only the flat distance counts.
            const Vector centre{m_left + (static_cast<float>(column) + 0.5f) * m_cellWidth,
                                m_top - (static_cast<float>(row) + 0.5f) * m_cellHeight, point.z};
            // In a large cell the centre may lie beyond Reach, so the point's own cell is named
            // apart. Outside the grid its column or row never comes up in the loop.
            if (magnitudesqr(centre - point) <= Reach * Reach || (column == ownColumn && row == ownRow))
                Mark(column, row, explored);
        }
}

void FogOfWar::Mark(int column, int row, bool explored) {
    if (IsExplored(column, row) == explored)
        return;
    // The bit is known to differ by now, so flipping it sets or clears it as wanted.
    m_words[row * WordsInRow + column / BitsInWord] ^= 1u << column % BitsInWord;
    // Equal sides mean an empty rectangle. It starts anew at this cell, and the next step widens
    // it: cell (5, 3) gives 5, 3, 6, 4.
    if (m_dirty.left == m_dirty.right)
        m_dirty = {column, row, column, row};
    m_dirty = {std::min(m_dirty.left, column), std::min(m_dirty.top, row),
               std::max(m_dirty.right, column + 1), std::max(m_dirty.bottom, row + 1)};
}

void FogOfWar::SetAllFOWExplored() {
    m_words.fill(~0u);
    m_dirty = {0, 0, Columns, Rows};
}

void FogOfWar::GetFogOfWarDirtyRect(int& left, int& top, int& right, int& bottom) const {
    left = m_dirty.left;
    top = m_dirty.top;
    right = m_dirty.right;
    bottom = m_dirty.bottom;
}

std::array<const uint32_t*, FogOfWar::Rows> FogOfWar::GetRows() const {
    // The pointers lead into this object and are good only while it stays in place.
    std::array<const uint32_t*, Rows> rows;
    for (int row = 0; row < Rows; ++row)
        rows[row] = &m_words[row * WordsInRow];
    return rows;
}

bool FogOfWar::Restore(std::span<const std::byte> bytes) {
    if (bytes.size() != sizeof(m_words))
        return false;
    std::ranges::copy(bytes, std::as_writable_bytes(std::span(m_words)).begin());
    // Any cell may differ from what was shown before, so all count as changed.
    m_dirty = {0, 0, Columns, Rows};
    return true;
}
