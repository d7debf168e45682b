#pragma once

// The grid of hexagons over an area's ground on which paths are planned. Its file (.hex) is described in
// kit/formats/HexGrid.h.
//
// Cells are numbered row by row, from the south-west. The cell size is the distance between the centres of
// two neighbours, and odd rows lie half a cell farther east. Each cell has a cost. Walls that are too thin to
// block a cell close the exits between the cells on their two sides. The grid has one level only: where
// floors lie above each other, it follows the highest.

#include "core/math/Vector.h"

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

class ByteReader;
class CResRef;
class RoomSet;

// Every cost up to the dearest is walkable.
enum CellCost : uint8_t {
    Cost_Free = 0,
    Cost_NearWall = 64,
    Cost_Dearest = 252,
    Cost_EnterOnly = 253, // A path may end here, but not pass.
    Cost_Blocked = 254,   // and above
    Cost_NoGround = 255,
};

class CGrid {
public:
    static constexpr int NoCell = -1;
    static constexpr int Directions = 6; // 0 is east, and they go round counter-clockwise
    static constexpr int MostCellsAcross = 2048;
    // Walls are looked for up to this height above the ground.
    static constexpr float WalkerHeight = 1.8f;

    struct Place {
        int column, row;
    };

    // The origin is the centre of cell 0. The costs fill whole rows.
    CGrid(const Vector& origin, float cellSize, int columns, std::vector<uint8_t> costs);

    // Nothing for a damaged file.
    static std::optional<CGrid> Read(ByteReader file);
    // The grid of a layout: its file, or without a usable one a grid that is built from the walk meshes.
    static CGrid Load(const CResRef& layout, const RoomSet& rooms);

    int GetCellCount() const { return static_cast<int>(m_costs.size()); }
    float GetCellSize() const { return m_fCellSize; }
    bool HasCell(int cell) const { return cell >= 0 && cell < GetCellCount(); }

    // A cell that doesn't exist is blocked, and stays so.
    uint8_t GetCost(int cell) const { return HasCell(cell) ? m_costs[cell] : uint8_t{Cost_NoGround}; }
    void SetCost(int cell, uint8_t cost);

    // Both give NoCell outside the grid.
    int GetCellAtPoint(float x, float y, int = 0) const;
    int GetNeighbourOfCell(int cell, int direction) const;
    // The centre's z is 0.
    Vector GetCenterOfCell(int cell) const;
    // The centre, above every floor: the ground that is found from there is the one that the grid follows.
    Vector GetPointAboveCell(int cell) const;
    bool IsNeighbour(int a, int b) const { return HasCell(a) && HasCell(b) && EstimateCost(a, b) == 1; }
    bool CellContainsPoint(int cell, float x, float y) const {
        return HasCell(cell) && GetCellAtPoint(x, y) == cell;
    }
    // The least number of steps between two cells.
    int EstimateCost(int a, int b) const { return StepsBetween(PlaceOf(a), PlaceOf(b)); }

    // The highest cost among the cells that a straight line enters. The cell of its start doesn't count.
    uint8_t DearestCostOnLine(const Vector& from, const Vector& to) const;

    // --- For the search, whose cells are known to exist.

    Place PlaceOf(int cell) const { return {cell % m_nColumns, cell / m_nColumns}; }
    int CellAt(Place place) const { return place.row * m_nColumns + place.column; }
    // Bit d is set when there is a neighbour in direction d, with no wall between the two centres.
    uint8_t GetExits(int cell) const { return m_exits[cell]; }

    static Place Step(Place place, int direction) {
        return {place.column + ColumnSteps[place.row & 1][direction], place.row + RowSteps[direction]};
    }
    static int StepsBetween(Place a, Place b) {
        // The columns are counted along a slanted axis, which moves one cell east every second row.
        const int rows = b.row - a.row, columns = b.column - (b.row >> 1) - a.column + (a.row >> 1);
        return (std::abs(rows) + std::abs(columns) + std::abs(rows + columns)) / 2;
    }
    static int Opposite(int direction) { return (direction + Directions / 2) % Directions; }

private:
    static constexpr int RowSteps[Directions] = {0, 1, 1, 0, -1, -1};
    // For even and for odd rows.
    static constexpr int ColumnSteps[2][Directions] = {{1, 0, -1, -1, -1, 0}, {1, 1, 0, -1, 0, 1}};

    static CGrid FromWalkMeshes(const RoomSet& rooms);
    void CloseExitsAtWalls(const RoomSet& rooms);

    bool IsInside(Place place) const;
    Vector CenterOf(Place place) const;

    Vector m_vOrigin;
    float m_fCellSize;
    int m_nColumns, m_nRows;
    std::vector<uint8_t> m_costs;
    std::vector<uint8_t> m_exits;
};
