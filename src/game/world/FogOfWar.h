#pragma once

// Which parts of an area's map the player has explored.
//
// The cells cover the map picture. Row 0 is its northern edge, and column c of a row is bit c % 32 of the
// row's word c / 32. A set bit means explored. An area that isn't in the world-map table has no fog of war.

#include "core/math/Vector.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>

class C2DA;
class CExoString;

class FogOfWar {
public:
    static constexpr int MapWidth = 512, MapHeight = 256; // in pixels
    static constexpr int Columns = 128, Rows = 64;
    // A point explores the cells whose centres are within this distance of it, and its own.
    static constexpr float Reach = 8;

    // What the map shows of the world. Nothing when that has no width or no height.
    static std::optional<FogOfWar> Covering(float left, float top, float right, float bottom);
    // From the area's row in the world-map table.
    static std::optional<FogOfWar> OfArea(const C2DA& worldMap, const CExoString& tag);

    // Pixels of the map for each unit of the world.
    float GetScaleX() const { return MapWidth / (m_cellWidth * Columns); }
    float GetScaleY() const { return MapHeight / (m_cellHeight * Rows); }

    void SetFOWCellWorldSpace(const Vector& point) { MarkAround(point, true); }
    void ClearFOWCellWorldSpace(const Vector& point) { MarkAround(point, false); }
    void SetAllFOWExplored();
    // 0 outside the map.
    int GetFOWCellWorldSpace(const Vector& point) const;

    // The cells that changed since the rectangle was cleared. Right and bottom lie just outside it.
    void GetFogOfWarDirtyRect(int& left, int& top, int& right, int& bottom) const;
    void ClearFogOfWarDirtyRect() { m_dirty = {}; }

    // The rows as CZypGUIBitfield::SetBitsFromBitfield takes them.
    std::array<const uint32_t*, Rows> GetRows() const;
    // The cells for a saved game. Restoring refuses bytes of another length.
    std::span<const std::byte> GetBytes() const { return std::as_bytes(std::span(m_words)); }
    bool Restore(std::span<const std::byte> bytes);

private:
    static constexpr int BitsInWord = 32, WordsInRow = Columns / BitsInWord;

    struct Rectangle {
        int left = 0, top = 0, right = 0, bottom = 0;
    };

    FogOfWar() = default;

    // Both give the cell just outside the grid for a point beyond it.
    int ColumnAt(float x) const;
    int RowAt(float y) const;
    bool IsExplored(int column, int row) const;
    void MarkAround(const Vector& point, bool explored);
    void Mark(int column, int row, bool explored);

    float m_left = 0, m_top = 0, m_cellWidth = 0, m_cellHeight = 0;
    std::array<uint32_t, WordsInRow * Rows> m_words{};
    Rectangle m_dirty;
};
