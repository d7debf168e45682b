/*
 * Holds the costs and exits of a hexagon grid, and turns points into cells and back. Load takes
 * the costs from a file or works them out from the walk meshes, and then closes exits at walls in
 * either case. The constructor opens exits by the grid's outline alone, so walls count only after
 * CloseExitsAtWalls. Outside the grid, lookups yield NoCell or Cost_NoGround, while Place
 * arithmetic also works beyond the edge and needs IsInside before it becomes an index.
 */
#include "game/world/paths/CGrid.h"

#include "engine/resources/Refusals.h"
#include "game/world/ResourceBytes.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/ground/SurfaceMaterials.h"
#include "game/world/rooms/RoomSet.h"

namespace {

// The distance between rows, and the steps to the neighbours, for a cell size of 1.
constexpr float RowDistance = 0.8660254f;
constexpr Vector UnitSteps[CGrid::Directions] = {
    {1, 0, 0},  {0.5f, RowDistance, 0},   {-0.5f, RowDistance, 0},
    {-1, 0, 0}, {-0.5f, -RowDistance, 0}, {0.5f, -RowDistance, 0}};

constexpr float LeastCellSize = 0.01f, LargestCellSize = 1000;

// A grid that is built from walk meshes has cells of this size, unless the area is too large for that.
constexpr float BuiltCellSize = 1;
// A cell is free when its centre has the full clearance from every wall, and blocked without the least.
constexpr float FullClearance = 0.5f, LeastClearance = 0.25f;
// The way between two centres must be free for a circle of this radius.
constexpr float ExitRadius = 0.2f;

uint8_t CostOfGround(const RoomSet& rooms, const Vector& centre) {
    const std::optional<float> height = rooms.FindHeight(centre, Surface_Walkable);
    if (!height)
        return Cost_NoGround;
    const float clearance =
        rooms.DistanceToWall({centre.x, centre.y, *height}, FullClearance, CGrid::WalkerHeight);
    return clearance >= FullClearance    ? Cost_Free
           : clearance >= LeastClearance ? Cost_NearWall
                                         : Cost_NoGround;
}

// The lowest bit is also right for negative rows: row -1 counts as odd, which GetCellAtPoint needs
// just south of the grid.
float ShiftOfRow(int row) {
    return row & 1 ? 0.5f : 0;
}

} // namespace

// The row count is taken before the costs are moved away, and the exits are sized from the moved
// vector, so the order in which the members are declared matters. Columns must be at least 1, even
// without cells.
CGrid::CGrid(const Vector& origin, float cellSize, int columns, std::vector<uint8_t> costs)
    : m_vOrigin(Flat(origin))
    , m_fCellSize(cellSize)
    , m_nColumns(columns)
    , m_nRows(static_cast<int>(costs.size()) / columns)
    , m_costs(std::move(costs))
    , m_exits(m_costs.size()) {
    for (int cell = 0; cell < GetCellCount(); ++cell) {
        const Place place = PlaceOf(cell);
        // In a grid of at least two columns and two rows, cell 0 has neighbours only in directions
        // 0 and 1, so its exits are 3.
        for (int direction = 0; direction < Directions; ++direction)
            m_exits[cell] |= IsInside(Step(place, direction)) << direction;
    }
}

std::optional<CGrid> CGrid::Read(ByteReader file) {
    constexpr std::string_view Signature = "HEXGRID v1.0";
    if (file.Text(Signature.size()) != Signature)
        return std::nullopt;
    const auto [x, y, cellSize] = file.Read<std::array<float, 3>>();
    const auto [columns, rows] = file.Read<std::array<int32_t, 2>>();
    // The size test is written as a negated range so that NaN is refused too. The limits on
    // columns and rows must come before their product: at most 2048 * 2048, it fits an int.
    if (!IsInWorld({x, y, 0}) || !(cellSize >= LeastCellSize && cellSize <= LargestCellSize) ||
        std::min(columns, rows) < 1 || std::max(columns, rows) > MostCellsAcross)
        return std::nullopt;
    const std::string_view costs = file.Text(columns * rows);
    if (!file.Ok())
        return std::nullopt;
    return CGrid({x, y, 0}, cellSize, columns, {costs.begin(), costs.end()});
}

CGrid CGrid::Load(const CResRef& layout, const RoomSet& rooms) {
    const ResourceBytes<RESTYPE_HEX> file(layout);
    std::optional<CGrid> grid = Read(file.Reader());
    if (!grid) {
        // A layout without a file gets a built grid silently; only a file that exists but can't be
        // read is reported.
        if (file.Found())
            ReportRefusal(layout.GetResRefStr(), ".hex", "the grid is damaged");
        grid = FromWalkMeshes(rooms);
    }
    grid->CloseExitsAtWalls(rooms);
    return std::move(*grid);
}

CGrid CGrid::FromWalkMeshes(const RoomSet& rooms) {
    Vector min{}, max{};
    // Without bounds the grid has no cells, and its single column only keeps the division by
    // columns valid.
    if (!rooms.GetBounds(min, max))
        return CGrid({}, BuiltCellSize, 1, {});

    // The first column and row lie on the box, and the last ones beyond it.
    constexpr int Border = 2;
    const float width = max.x - min.x, depth = (max.y - min.y) / RowDistance;
    // Cells grow when the area would need too many. A width of 4092 with a smaller depth gives
    // 4092 / 2046 = 2, and so 2046 + 2 = 2048 columns.
    const float cellSize = std::max(BuiltCellSize, std::max(width, depth) / (MostCellsAcross - Border));
    const int columns = FloatToInt(width / cellSize) + Border, rows = FloatToInt(depth / cellSize) + Border;
    // The costs start as zeros because the grid must exist before it can tell where its centres
    // lie.
    CGrid grid(min, cellSize, columns, std::vector<uint8_t>(columns * rows));
    for (int cell = 0; cell < grid.GetCellCount(); ++cell)
        grid.m_costs[cell] = CostOfGround(rooms, grid.GetPointAboveCell(cell));
    return grid;
}

// Half the directions are enough, because each pair of neighbours is met from one of its two cells
// and both bits are cleared together: direction 1 here is 4 from the other side. Pairs with a
// blocked cell keep their exits untested, so an open bit there says nothing about walls.
void CGrid::CloseExitsAtWalls(const RoomSet& rooms) {
    for (int cell = 0; cell < GetCellCount(); ++cell)
        for (int direction = 0; direction < Directions / 2 && m_costs[cell] < Cost_Blocked; ++direction) {
            const int neighbour = GetNeighbourOfCell(cell, direction);
            // A missing neighbour also costs Cost_NoGround, so the loop moves on before NoCell
            // could be used as an index.
            if (GetCost(neighbour) >= Cost_Blocked ||
                rooms.TestWalls(GetPointAboveCell(cell), GetCenterOfCell(neighbour), ExitRadius, WalkerHeight,
                                nullptr) == Line_Free)
                continue;
            m_exits[cell] &= ~(1 << direction);
            m_exits[neighbour] &= ~(1 << Opposite(direction));
        }
}

// The exits stay as they are, whatever the new cost.
void CGrid::SetCost(int cell, uint8_t cost) {
    if (HasCell(cell))
        m_costs[cell] = cost;
}

bool CGrid::IsInside(Place place) const {
    return place.column >= 0 && place.column < m_nColumns && place.row >= 0 && place.row < m_nRows;
}

Vector CGrid::CenterOf(Place place) const {
    const Vector offset{static_cast<float>(place.column) + ShiftOfRow(place.row),
                        static_cast<float>(place.row) * RowDistance, 0};
    return m_vOrigin + offset * m_fCellSize;
}

Vector CGrid::GetCenterOfCell(int cell) const {
    return CenterOf(PlaceOf(cell));
}

Vector CGrid::GetPointAboveCell(int cell) const {
    return GetCenterOfCell(cell) + zaxis * WorldLimit;
}

int CGrid::GetCellAtPoint(float x, float y, int) const {
    const Vector point{x, y, 0};
    // Stops NaN and far points before they are converted to integers.
    if (!IsInWorld(point))
        return NoCell;
    const Vector offset = (point - m_vOrigin) / m_fCellSize;
    const auto nearestInRow = [&](int row) { return Place{RoundToInt(offset.x - ShiftOfRow(row)), row}; };
    const auto distance = [&](Place place) { return magnitudesqr(CenterOf(place) - point); };

    // The nearest centre is in the row below the point or the one above. With size 1 and origin 0,
    // the point (0.6, 0.5) has row 0 below it. The candidates are (1, 0) and (0.5, 0.866), at
    // squared distances of 0.41 and about 0.14, so row 1 wins.
    const int rowBelow = FloatToInt(std::floor(offset.y / RowDistance));
    const Place nearest = std::ranges::min(nearestInRow(rowBelow), nearestInRow(rowBelow + 1), {}, distance);
    return IsInside(nearest) ? CellAt(nearest) : NoCell;
}

int CGrid::GetNeighbourOfCell(int cell, int direction) const {
    if (!HasCell(cell) || direction < 0 || direction >= Directions)
        return NoCell;
    const Place neighbour = Step(PlaceOf(cell), direction);
    return IsInside(neighbour) ? CellAt(neighbour) : NoCell;
}

uint8_t CGrid::DearestCostOnLine(const Vector& from, const Vector& to) const {
    const int first = GetCellAtPoint(from.x, from.y), last = GetCellAtPoint(to.x, to.y);
    if (first == NoCell || last == NoCell)
        return Cost_NoGround;

    // The last cell is counted at once, since rounding may end the walk just before it. A line
    // within one cell is free whatever that cell costs.
    uint8_t dearest = first == last ? uint8_t{Cost_Free} : m_costs[last];
    for (Place place = PlaceOf(first); CellAt(place) != last && dearest < Cost_Blocked;) {
        // The line leaves the cell through the side that it reaches first.
        const Vector centre = CenterOf(place) - Flat(from);
        int exit = 0;
        float earliest = 1; // as a share of the line
        for (int direction = 0; direction < Directions; ++direction) {
            // The gap is the distance from the line's start to this side, and the approach is how
            // far the whole line moves that way. From a centre, 3 east with size 1, the east side
            // comes at 0.5 / 3, before the north-east one at 0.5 / 1.5.
            const float gap = dot(centre, UnitSteps[direction]) + m_fCellSize / 2;
            const float approach = dot(Flat(to - from), UnitSteps[direction]);
            if (approach > 0 && gap < earliest * approach) {
                earliest = gap / approach;
                exit = direction;
            }
        }
        // No side is reached before the line ends, so it ends in this cell.
        if (earliest >= 1)
            break;
        place = Step(place, exit);
        // Leaving the grid gives Cost_NoGround, which also ends the loop before another step.
        dearest = std::max(dearest, IsInside(place) ? m_costs[CellAt(place)] : uint8_t{Cost_NoGround});
    }
    return dearest;
}
