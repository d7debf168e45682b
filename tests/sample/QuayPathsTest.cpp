// Lantern Quay as the game's walkers find it.

#include "game/world/WalkedPath.h"
#include "sample/PlaceBench.h"

TEST(Quay, EveryPlaceCanBeReachedFromThePier) {
    const PlaceBench quay("quay", 64, 64);
    const RoomSet& rooms = *quay.rooms;
    const CGrid grid = CGrid::Load("quay", rooms);
    CPathEngine engine(grid, rooms);

    const Vector arrival{31, 9, 0};
    const struct {
        const char *name, *room;
        Vector point;
    } places[] = {{"the chest", "quay_reeds", {12, 55.6f, -0.7f}},
                  {"Ysolt", "quay_pier", {27, 9.8f, 0}},
                  {"Teveth", "quay_square", {27, 39, 0}},
                  {"Orsa", "quay_square", {40.6f, 36, 0}},
                  {"the way to the steps", "quay_gate", {37, 61, 1.2f}}};
    for (const auto& [name, room, point] : places) {
        SCOPED_TRACE(name);
        EXPECT_EQ(rooms.GetRoom(point), rooms.FindRoom(room));
        const std::vector<Vector> path = PlanPath(engine, grid, {arrival, point});
        ASSERT_TRUE(CanBeWalked(path, rooms));
        // A path that ends at the right spot but on another level would miss this height.
        EXPECT_NEAR(path.back().z, point.z, 0.05f);
        // A detour may take up to 1.4 times the straight line: Teveth stands about 30.3 away, so
        // the walk there must stay under 42.4.
        EXPECT_LT(LengthOf(path), 1.4f * magnitude(point - arrival));
    }
    // An empty path means that there is no way, which is right for a point in the water.
    EXPECT_TRUE(PlanPath(engine, grid, {arrival, {10, 12, 0}}).empty()) << "into the sea";
}
