// The Hundred Steps as the game's walkers and its camera find them.

#include "game/world/WalkedPath.h"
#include "sample/PlaceBench.h"

namespace {

const Vector Arrival{40, 7, 0};

} // namespace

TEST(Steps, EveryPlaceCanBeReachedFromTheGate) {
    const PlaceBench steps("steps", 64, 64);
    const RoomSet& rooms = *steps.rooms;
    const CGrid grid = CGrid::Load("steps", rooms);
    CPathEngine engine(grid, rooms);

    const struct {
        const char *name, *room;
        Vector point;
    } places[] = {{"the way back", "steps_wreck", {40, 0, 0}},
                  {"the first lamp", "steps_wreck", {43.5f, 28, 2.4f}},
                  {"the eel-caller", "steps_court", {40, 49.6f, 5.4f}},
                  {"the second lamp", "steps_court", {34, 45.6f, 5.4f}},
                  {"the crate", "steps_court", {54, 47.5f, 5.4f}},
                  {"the long flight", "steps_span", {22.8f, 50.7f, 8.1f}},
                  {"the barnacle", "steps_ledge", {2.6f, 50, 10.8f}},
                  {"the third lamp", "steps_ledge", {5.5f, 54.6f, 10.8f}},
                  {"the gangplank", "steps_top", {9.6f, 82.6f, 15}}};
    for (const auto& [name, room, point] : places) {
        SCOPED_TRACE(name);
        EXPECT_EQ(rooms.GetRoom(point), rooms.FindRoom(room));
        const std::vector<Vector> path = PlanPath(engine, grid, {Arrival, point});
        // Stops before back() is taken from a path that can't be walked.
        ASSERT_TRUE(CanBeWalked(path, rooms));
        EXPECT_NEAR(path.back().z, point.z, 0.05f);
    }
}

TEST(Steps, LandingsAreFreeAndTheLedgeRingsOut) {
    const PlaceBench steps("steps", 64, 64);
    const RoomSet& rooms = *steps.rooms;
    const struct {
        Vector middle;
        float halfWidth;
    } landings[] = {{{37.5f, 21.5f, 2.4f}, 6.5f}, {{38.9f, 44.9f, 5.4f}, 5.5f}, {{9.4f, 49.5f, 10.8f}, 5.5f}};
    // Samples a grid one unit apart: a half width of 6.5 gives 14 values of x, from -6.5 to 6.5,
    // and y gives 12, from -5.5 to 5.5. Halves are exact in a float, so the last value isn't lost
    // to rounding.
    for (const auto& [middle, halfWidth] : landings)
        for (float x = -halfWidth; x <= halfWidth; ++x)
            for (float y = -5.5f; y < 6; ++y)
                EXPECT_NEAR(rooms.ComputeHeight(middle + Vector{x, y, 0}, 1, 0), middle.z, 0.01f) << x << ", " << y;

    constexpr int RingOut = 22;
    for (float y = 47; y < 55; ++y) {
        const Vector beyond{0.9f, y, 10.8f};
        // Just past the ledge the mesh still has a surface, marked with this number, yet it offers
        // no height to stand on.
        EXPECT_EQ(rooms.FindRoom("steps_ledge")->m_surfaceMesh.GetSurfaceMaterial(beyond), RingOut) << y;
        EXPECT_EQ(rooms.ComputeHeight(beyond, 1, 0), NoHeight) << y;
    }
}

// Where walls hold the camera, it comes close to the hero or has to go round him. The cloister's arches can't stand back
// any further.
TEST(Steps, TheFightsCameraHasRoomRoundTheOuterLandings) {
    constexpr float Height = 3.1f, Distance = 5.5f;
    // The directions lie 22.5 degrees apart, and 12 of 16 free means that at most 4 may be
    // blocked.
    constexpr int Directions = 16, LeastFree = 12;
    const PlaceBench steps("steps", 64, 64);
    const struct {
        Vector low, high; // as far as a fight lets the hero go
    } landings[] = {{{31.5f, 17.4f, 2.4f}, {44.4f, 28.4f, 2.4f}}, {{2, 44, 10.8f}, {13.5f, 55.5f, 10.8f}}};
    for (const auto& [low, high] : landings)
        for (float x = low.x; x <= high.x; ++x)
            for (float y = low.y; y <= high.y; ++y) {
                // The eye is lifted from the landing's floor, to 2.4 + 3.1 = 5.5 on the first one.
                // The line to the other end stays level.
                const Vector from{x, y, low.z + Height};
                int free = 0;
                for (int i = 0; i < Directions; ++i)
                    free += steps.rooms->ClearLineOfSight(
                        from, from + YawPitchRoll(i * 360.0f / Directions, 0, 0) * yaxis * Distance, nullptr);
                EXPECT_GE(free, LeastFree) << x << ", " << y;
            }
}

TEST(Steps, TheTrackSeesTheHeroOnTheLongFlightFromBehindWhicheverWayHeWalks) {
    const PlaceBench steps("steps", 64, 64);
    const CBezierTrack* track = steps.rooms->FindRoom("steps_span")->m_pCameraParameters->m_pBezierTrack.get();
    ASSERT_TRUE(track);
    EXPECT_FALSE(track->m_bCamStationary);
    // Three points up the flight, which climbs 2.7 for every 7.2 that it runs west. The middle one
    // is 1.8 above the place on the long flight that the first test walks to.
    for (const Vector& head :
         {Vector{30, 50.7f, 7.2f}, Vector{22.8f, 50.7f, 9.9f}, Vector{15.6f, 50.7f, 12.6f}})
        for (const float behind : {-track->m_fCamTargetDistance, track->m_fCamTargetDistance}) {
            SCOPED_TRACE(testing::Message() << head.x << ", " << behind);
            Vector eye;
            track->ProjectPointToTrackLine(head + xaxis * behind, eye);
            // The track needn't pass through the wanted point, so the eye may be off by 1.5 along
            // x, but it has to stay above the head with a clear view.
            EXPECT_NEAR(eye.x, head.x + behind, 1.5f);
            EXPECT_GT(eye.z, head.z);
            EXPECT_TRUE(steps.rooms->ClearLineOfSight(eye, head, nullptr));
        }
}
