/*
 * Checks the way from a hexagonal grid of costs to a path that can be walked. The search finds a
 * chain of cells by their costs, and the path engine weighs it against the walk meshes of the
 * rooms, so a wall that the grid doesn't know still has to be avoided. The first tests need the
 * grid alone; the others use two rooms, where a wall at x = 5 leaves a door beyond y = 7. A grid
 * file has to be added before the grid is loaded.
 */
#include "TwoRooms.h"
#include "WalkedPath.h"
#include "core/math/Near.h"
#include "kit/formats/HexGrid.h"
#include "platform/ByteReader.h"
#include "support/DamagedFiles.h"

#include <random>

namespace {

using Paths = TwoRooms;

kit::HexGrid FreeGrid() {
    return {.x = 0.25f, .y = 0.25f, .columns = 20, .costs = std::vector<uint8_t>(20 * 12)};
}

TEST(Grid, CellsAreHexagons) {
    const CGrid grid = CGrid::Read(ByteReader(kit::WriteHexGrid({-3, 5, 2, 5, std::vector<uint8_t>(20)}))).value();
    // Cells are 2 wide, five to a row, and row 1 is set half a cell to the right. Cell 6 is the
    // second of that row: x = -3 + 2 + 1 = 0, and rows are sqrt(3) apart.
    ExpectNear(grid.GetCenterOfCell(6), {0, 5 + std::sqrt(3.0f), 0});
    for (int cell = 0; cell < grid.GetCellCount(); ++cell)
        for (int direction = 0; direction < CGrid::Directions; ++direction) {
            const Vector step = Quaternion(zaxis, DegToRad(60.0f * direction)) * xaxis;
            // A side is 1 from the centre, so 0.99 is still inside and 1.01 is in the neighbour,
            // or in no cell at the rim.
            const Vector before = grid.GetCenterOfCell(cell) + step * 0.99f, behind = before + step * 0.02f;
            const int neighbour = grid.GetNeighbourOfCell(cell, direction);
            EXPECT_TRUE(grid.CellContainsPoint(cell, before.x, before.y));
            EXPECT_EQ(grid.GetCellAtPoint(behind.x, behind.y), neighbour);
            EXPECT_EQ(grid.IsNeighbour(cell, neighbour), neighbour != CGrid::NoCell);
        }
    // Cell 19 is 3 rows and 4.5 widths away; three diagonal steps cover 1.5 of these widths and
    // three straight ones the rest, 6 in all.
    EXPECT_EQ(grid.EstimateCost(0, 19), 6);
    EXPECT_EQ(grid.EstimateCost(4, 15), 5);
    EXPECT_EQ(grid.GetCellAtPoint(NAN, 1e30f), CGrid::NoCell);
}

TEST(Grid, DamagedFilesAreRefusedOrHarmless) {
    const kit::Bytes file = kit::WriteHexGrid({0, 0, 1, 3, std::vector<uint8_t>(9)});
    ForEachDamagedCopy(file, [&](std::span<const std::byte> copy) {
        if (const std::optional<CGrid> grid = CGrid::Read(ByteReader(copy))) {
            EXPECT_EQ(copy.size(), file.size());
            grid->DearestCostOnLine(grid->GetCenterOfCell(0), grid->GetCenterOfCell(grid->GetCellCount() - 1));
        }
    });
}

TEST(Grid, TheSearchFindsTheCheapestWay) {
    std::mt19937 random(1);
    std::vector<uint8_t> costs(15 * 15);
    for (uint8_t& cost : costs)
        cost = random() % 3 ? random() % Cost_EnterOnly : uint8_t{Cost_Blocked};
    const CGrid grid({}, 1, 15, costs);

    // Every cell is relaxed until nothing can change any more.
    constexpr int Source = 112;
    // Large but finite, so that adding a step to it can't wrap around to a small number.
    constexpr unsigned Unreached = 1'000'000;
    std::vector<unsigned> least(costs.size(), Unreached);
    least[Source] = 0;
    // As many rounds as cells are enough, since a cheapest way visits no cell twice. The cost is
    // asked before the index is used, so GetCost has to put NoCell above Cost_Dearest. Entering a
    // cell costs 1 + cost / 32, so a cost of 70 makes 3.
    for (size_t round = 0; round < costs.size(); ++round)
        for (int cell = 0; cell < grid.GetCellCount(); ++cell)
            for (int direction = 0; direction < CGrid::Directions; ++direction)
                if (const int next = grid.GetNeighbourOfCell(cell, direction); grid.GetCost(next) <= Cost_Dearest)
                    least[next] = std::min(least[next], least[cell] + 1 + costs[next] / 32);

    GridSearch search(grid);
    for (int cell = 0; cell < grid.GetCellCount(); ++cell) {
        if (costs[cell] > Cost_Dearest)
            continue;
        const std::vector<int> path = search.Find({Source, cell, Cost_Dearest, Unreached, [](int, int) { return true; }});
        unsigned cost = path.empty() ? Unreached : 0;
        for (size_t i = 1; i < path.size(); ++i) {
            EXPECT_TRUE(grid.IsNeighbour(path[i - 1], path[i]));
            cost += 1 + costs[path[i]] / 32;
        }
        // Costs are compared, not cells, as several ways may be equally cheap. An empty path
        // counts as Unreached, so cells without a way are checked as well.
        EXPECT_EQ(cost, least[cell]) << cell;
    }
}

TEST_F(Paths, LeadAroundAWallByWayOfTheDoor) {
    const RoomSet& rooms = Load();
    for (const bool fromFile : {false, true}) {
        SCOPED_TRACE(fromFile ? "a file that doesn't know the wall" : "built from the walk meshes");
        if (fromFile)
            bench.AddResource("two.hex", kit::WriteHexGrid(FreeGrid()));
        const CGrid grid = CGrid::Load("two", rooms);
        // The first round has no grid file, so the grid is built and must differ in size from the
        // file's 240 cells.
        EXPECT_EQ(grid.GetCellCount() == 20 * 12, fromFile);
        CPathEngine engine(grid, rooms);

        const std::vector<Vector> path = PlanPath(engine, grid, {{2, 2, 0}, {15, 2, 0}});
        ASSERT_TRUE(CanBeWalked(path, rooms));
        EXPECT_LE(path.size(), 5);
        // Straight through the wall it would be 13, so the detour by the door has to show in the
        // length.
        EXPECT_NEAR(LengthOf(path), 18.5f, 1);
        EXPECT_NEAR(path.back().z, TerraceHeight(15, 2), 1e-5);

        // The cell of such a start or end may have its centre beyond the wall.
        for (float y = 1; y < 3; y += 0.25f) {
            EXPECT_TRUE(CanBeWalked(PlanPath(engine, grid, {{4.6f, y, 0}, {7, y, 0}}), rooms)) << y;
            EXPECT_TRUE(CanBeWalked(PlanPath(engine, grid, {{7, y, 0}, {4.6f, y, 0}, 2}), rooms)) << y;
        }
        EXPECT_EQ(PlanPath(engine, grid, {{7, 2, 0}, {18, 8, 0}}).size(), 2) << "a free line has no nodes";
    }
}

TEST_F(Paths, KeepToTheCostsOfCellsAndTheirLimits) {
    bench.AddResource("two.hex", kit::WriteHexGrid(FreeGrid()));
    const RoomSet& rooms = Load();
    CGrid grid = CGrid::Load("two", rooms);
    CPathEngine engine(grid, rooms);
    const Vector west{11, 5, 0}, middle = grid.GetCenterOfCell(5 * 20 + 14), east{18, 5, 0};
    const struct {
        const char* name;
        uint8_t column; // the cost of all cells of the middle's column
        PathWish wish;
        bool found;
    } cases[] = {
        {"through a dear cell", 201, {west, east}, true},
        {"above the cost limit", 201, {.from = west, .to = east, .costLimit = 200}, false},
        {"within the path's limit", 0, {.from = west, .to = east, .pathCostLimit = 7}, true},
        {"above the path's limit", 0, {.from = west, .to = east, .pathCostLimit = 6}, false},
        {"into an enter-only cell", Cost_EnterOnly, {west, middle}, true},
        {"through an enter-only cell", Cost_EnterOnly, {west, east}, false},
        {"into a blocked cell", Cost_Blocked, {west, middle}, false},
        {"to a target in a blocked cell", Cost_Blocked, {west, middle, 2}, true},
        {"out of a blocked cell", Cost_Blocked, {middle, east}, true},
        {"out of the grid", 0, {west, {50, 5, 0}}, false},
    };
    for (const auto& [name, cost, wish, found] : cases) {
        // The whole column is set for each case, so nothing stays from the one before and no way
        // leads around it. The engine was made earlier and has to see the new costs.
        for (int row = 0; row < 12; ++row)
            grid.SetCost(grid.CellAt({14, row}), cost);
        EXPECT_EQ(!PlanPath(engine, grid, wish).empty(), found) << name;
    }
}

TEST_F(Paths, AvoidCreaturesOtherThanWalkerAndTarget) {
    const RoomSet& rooms = Load();
    const CGrid grid = CGrid::Load("two", rooms);
    CPathEngine engine(grid, rooms);
    const Vector from{7, 5.2f, 0}, to{18, 5.2f, 0};
    const PathBody bystander{2, {13, 5.2f, 0}, 0.6f};
    // Both bodies stand on the straight line. The walker's own must not hinder him, so it is the
    // bystander that makes the path bend.
    engine.SetCreatures({bystander, {WalkerId, {8, 5.2f, 0}, 1}});

    const std::vector<Vector> path = PlanPath(engine, grid, {from, to});
    ASSERT_TRUE(CanBeWalked(path, rooms));
    for (size_t i = 1; i < path.size(); ++i)
        EXPECT_GT(FlatDistance(bystander.position, path[i - 1], path[i]), 0.97f);
    // As the target of the path the bystander is no obstacle, and the straight line of two points
    // returns.
    EXPECT_EQ(PlanPath(engine, grid, {from, to, bystander.id}).size(), 2);
    engine.ResetCreatureCosts();
    EXPECT_EQ(PlanPath(engine, grid, {from, to}).size(), 2);
}

} // namespace
