/*
 * Checks the outline of a trigger and the fog over an area's map with shapes small enough to work
 * out by hand. The outline is judged from above, and its heights serve to fill in the z of a
 * nearest point. The fog keeps one bit per cell, along with a rectangle around the cells that have
 * changed since that rectangle was last cleared.
 */
#include "core/formats/C2DA.h"
#include "core/math/Near.h"
#include "game/world/CTriggerGeometry.h"
#include "game/world/FogOfWar.h"
#include "kit/formats/Table.h"
#include "support/ResourceLibrary.h"

namespace {

TEST(TriggerGeometry, FollowsAConcaveOutline) {
    const CTriggerGeometry shape({{0, 0, 0}, {4, 0, 4}, {4, 2, 0}, {2, 2, 0}, {2, 4, 0}, {0, 4, 0}});
    for (const auto& [point, inside] : {std::pair{Vector{1, 1, 50}, true}, {{3, 1, 0}, true}, {{1, 2, 0}, true},
                                        {{3, 3, 0}, false}, {{-1, 2, 0}, false}})
        EXPECT_EQ(shape.InTrigger(point), inside) << point.x << ", " << point.y;
    EXPECT_TRUE(shape.IsCrossedBy({-1, 3, 0}, {5, 3, 0}));
    EXPECT_FALSE(shape.IsCrossedBy({3, 3, 0}, {5, 3, 0}));

    Vector nearest{};
    shape.CalculateNearestPoint(nearest, {3, -2, 0});
    // The nearest edge rises from z = 0 to 4 along x, so at x = 3 the height is 3.
    ExpectNear(nearest, {3, 0, 3});
    EXPECT_EQ(shape.NearestEndOfNearestEdge({2.2f, 3.5f, 0}), (Vector{2, 4, 0}));

    const CTriggerGeometry line({{0, 0, 0}, {4, 4, 0}});
    EXPECT_FALSE(line.InTrigger({2, 2, 0}) || line.IsCrossedBy({0, 4, 0}, {4, 0, 0}));
}

std::array<int, 4> DirtyRectangle(const FogOfWar& fog) {
    std::array<int, 4> sides{};
    fog.GetFogOfWarDirtyRect(sides[0], sides[1], sides[2], sides[3]);
    return sides;
}

TEST(FogOfWar, LiftsAroundAPoint) {
    // Each cell is one unit wide and two deep.
    FogOfWar fog = FogOfWar::Covering(-28, 128, 100, 0).value();
    // This is column 4 + 28 = 32 and row (128 - 118) / 2 = 5. The fog lifts for 8 units around, so
    // columns 24 to 39 and rows 1 to 8 change; the rectangle's right and bottom sides are one past
    // the last.
    fog.SetFOWCellWorldSpace({4, 118, 0});
    for (const auto& [point, explored] : {std::pair{Vector{11.5f, 119, 0}, true}, {{-3.5f, 117, 0}, true},
                                          {{12.5f, 119, 0}, false}, {{10.5f, 125, 0}, false}, {{4, 500, 0}, false}})
        EXPECT_EQ(fog.GetFOWCellWorldSpace(point), explored) << point.x << ", " << point.y;
    EXPECT_EQ(DirtyRectangle(fog), (std::array{24, 1, 40, 9}));
    // A word holds 32 columns, the leftmost in its lowest bit: columns 24 to 31 fill the top of
    // the first word, 32 to 39 the bottom of the second.
    EXPECT_EQ(fog.GetRows()[4][0], 0xFF000000);
    EXPECT_EQ(fog.GetRows()[4][1], 0x000000FF);

    FogOfWar loaded = FogOfWar::Covering(-28, 128, 100, 0).value();
    EXPECT_FALSE(loaded.Restore(fog.GetBytes().first(8)));
    EXPECT_TRUE(loaded.Restore(fog.GetBytes()) && loaded.GetFOWCellWorldSpace({4, 118, 0}));

    fog.SetAllFOWExplored();
    fog.ClearFogOfWarDirtyRect();
    // This point falls on column 128 and row 64, just off the grid, so the part of the patch that
    // reaches back into it is cleared and marked.
    fog.ClearFOWCellWorldSpace({100, 0, 0});
    fog.ClearFOWCellWorldSpace({1e30f, -1e30f, 0});
    EXPECT_EQ(DirtyRectangle(fog), (std::array{120, 60, 128, 64}));
    EXPECT_FALSE(fog.GetFOWCellWorldSpace({99, 1, 0}));
}

TEST(FogOfWar, TakesItsPlaceFromTheWorldMap) {
    ResourceLibrary library;
    library.data.Write("rules/map.2da", kit::WriteTableText({{"Tag", "Left", "Top", "Right", "Bottom"},
                                                             {{"0", {"flat", "5", "9", "5", "0"}},
                                                              {"1", {"Quay", "-2", "64", "62", "0"}}}}));
    library.resources.AddResourceDirectory("HD0:rules");
    C2DA table("map");
    ASSERT_TRUE(table.Load2DArray());
    const FogOfWar fog = FogOfWar::OfArea(table, "quay").value();
    EXPECT_EQ(fog.GetScaleX(), 8);
    EXPECT_EQ(fog.GetScaleY(), 4);
    EXPECT_FALSE(FogOfWar::OfArea(table, "flat") || FogOfWar::OfArea(table, "elsewhere"));
}

} // namespace
