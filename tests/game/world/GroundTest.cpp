/*
 * Asks a set of two rooms about its floors, walls and lines of sight. The yard spans x from 0 to
 * 10 and has a wall at x = 5 that ends at y = 7; the terrace follows up to x = 20 with a wooden
 * floor of its own height. A test that needs another walk mesh adds it to the bench under a room's
 * name before it calls Load. Points are given in world coordinates, also when a single room's mesh
 * is asked.
 */
#include "TwoRooms.h"
#include "core/math/Near.h"
#include "platform/ByteReader.h"
#include "support/DamagedFiles.h"

#include <random>

namespace {

using Ground = TwoRooms;

constexpr float Radius = 0.5f, Height = 1.8f;

TEST_F(Ground, HeightsAreThoseOfThePlanes) {
    const RoomSet& rooms = Load();
    std::mt19937 random(1);
    std::uniform_real_distribution<float> across(0, 10);
    for (int i = 0; i < 50; ++i) {
        const bool onTerrace = i % 2;
        // The fixed seed gives the same points in each run. Adding 10 to x moves a point from the
        // yard, index 0, to the terrace, index 1.
        const Vector point{across(random) + (onTerrace ? 10.0f : 0), across(random), i % 3 ? 5 : NoHeight};
        EXPECT_NEAR(rooms.ComputeHeight(point, 1, 0), onTerrace ? TerraceHeight(point.x, point.y) : 0, 1e-5);
        EXPECT_EQ(rooms.GetRoomIndex(point), onTerrace);
    }
    EXPECT_EQ(rooms.ComputeHeight({3, 3, 0}, 1, 0), 0) << "on the edge between two triangles";
    // A near miss, a huge number and NAN must all come out the same. Comparisons with NAN are
    // false, so a test for being outside would let it through where a test for being inside
    // wouldn't.
    for (const Vector outside : {Vector{-0.01f, 5, 0}, {5, 10.01f, 0}, {1e30f, 5, 0}, {NAN, NAN, 0}}) {
        EXPECT_EQ(rooms.ComputeHeight(outside, 1, 0), -9);
        EXPECT_EQ(rooms.GetRoomIndex(outside), RoomSet::NoRoom);
    }
    EXPECT_EQ(rooms.ComputeHeight({15, 5, 0}, 0, 1), NoHeight) << "wood isn't drivable";
}

TEST_F(Ground, APointsHeightChoosesAmongFloors) {
    kit::WalkMesh bridged = Yard();
    AddQuad(bridged, {{{0, 0, 4}, {4, 0, 4}, {4, 4, 4}, {0, 4, 4}}}, Wood);
    bench.AddResource("yard.wok", kit::WriteSurfaces(bridged, kit::SurfacesOf::Room));
    const RoomSet& rooms = Load();
    // A floor slightly above the point still counts: 3.7 gives the one at 4, while 2 is too far
    // below it and gives 0. NoHeight gives the lower floor.
    for (const auto& [z, floor] : {std::pair{NoHeight, 0}, {0, 0}, {2, 0}, {3.7f, 4}, {100, 4}})
        EXPECT_EQ(rooms.ComputeHeight({1, 2, z}, 1, 0), floor) << z;
}

TEST_F(Ground, TheLikelyRoomKeepsItsThreshold) {
    // With the yard's flat mesh in both rooms, x = 10 belongs to either at the same height, so the
    // likely room decides.
    bench.AddResource("terrace.wok", kit::WriteSurfaces(Yard(), kit::SurfacesOf::Room));
    const RoomSet& rooms = Load();
    for (CRoom* likely : {rooms.FindRoom("yard"), rooms.FindRoom("terrace")}) {
        EXPECT_EQ(rooms.GetRoom({10, 5, 0}, nullptr, likely), likely);
        EXPECT_EQ(rooms.GetRoom({9, 5, 0}, nullptr, likely), rooms.FindRoom("yard"));
    }
}

TEST_F(Ground, TrianglesKnowTheirMaterialAndWater) {
    kit::ByteWriter file;
    file.Text("WOK V1.0").U32(3).U32(1).U32(1);
    for (const float number : {0, 0, 0, 4, 0, 0, 0, 4, 0})
        file.F32(number);
    bench.AddResource("terrace.wok", file.U32(0).U32(1).U32(2).U32(Wood).U32(0).F32(0.25f).Take());
    const RoomSet& rooms = Load();
    const CRoomSurfaceMesh &yard = rooms.GetRoomAt(0)->m_surfaceMesh, &pond = rooms.GetRoomAt(1)->m_surfaceMesh;

    // The triangle's corners are in the room's own coordinates. The room stands 10 further along
    // x, so 11, 1 in the world is 1, 1 in the mesh.
    const int dry = yard.FindTriangle({1, 2, 0}), wet = pond.FindTriangle({11, 1, 0});
    EXPECT_EQ(yard.GetTriangleMaterial(dry), 16 * Stone + Surface_Walkable + Surface_Drivable);
    EXPECT_EQ(yard.GetTriangleFootstepVisualEffect(dry, surfaces), CResRef("dust"));
    EXPECT_EQ(yard.GetWaterPlaneHeight(dry), -1);
    EXPECT_EQ(pond.GetWaterPlaneHeight(wet), 0.25f);
    EXPECT_EQ(pond.GetSurfaceMaterial({11, 1, 0}), Wood);
    EXPECT_EQ(pond.FindTriangle({1, 2, 0}), -1);
    EXPECT_EQ(pond.GetSurfaceMaterial({1, 2, 0}), 0);
}

TEST_F(Ground, AWallReportsItsEdgePointAndNormal) {
    const RoomSet& rooms = Load();
    // The path at y = 7.3 passes the wall's end at y = 7 by 0.3, less than the radius of 0.5. The
    // circle touches when its centre is sqrt(0.25 - 0.09) = 0.4 short of x = 5, after 2.6 of its
    // way, and the normal is (-0.4, 0.3) / 0.5 = (-0.8, 0.6).
    const float slant = std::sqrt(0.25f - 0.09f);
    const struct {
        const char* name;
        Vector from, to;
        LineResult result;
        Vector point, normal;
        float distance;
    } cases[] = {
        {"head on", {2, 3, 0}, {8, 3, 0}, Line_Wall, {5, 3, 0}, -xaxis, 2.5f},
        {"from behind", {9, 1, 0}, {3, 7, 0}, Line_Wall, {5, 4.5f, 0}, xaxis, 3.5f * std::sqrt(2.0f)},
        {"at its end", {2, 7.3f, 0}, {8, 7.3f, 0}, Line_Corner, {5 - slant, 7.3f, 0}, {-2 * slant, 0.6f, 0}, 3 - slant},
    };
    for (const auto& [name, from, to, result, point, normal, distance] : cases) {
        SCOPED_TRACE(name);
        CWalkHitInfo hit;
        EXPECT_EQ(rooms.TestWalls(from, to, Radius, Height, &hit), result);
        EXPECT_EQ(hit.m_eKind, WalkHitKind::Edge);
        ExpectNear(hit.m_vHitPoint, point);
        ExpectNear(hit.m_vNormal, normal);
        EXPECT_NEAR(hit.m_fDistance, distance, 1e-4);
    }
}

// A circle already closer to the wall than its radius may slide along it or leave it; a step that
// brings it nearer is blocked.
TEST_F(Ground, OnlyWallsAndTheEndOfTheGroundBlockALine) {
    const RoomSet& rooms = Load();
    const struct {
        const char* name;
        Vector from, to;
        LineResult result;
        int mask = Blocking_NonWalkable;
    } cases[] = {
        {"over the step", {7, 3, 0}, {13, 3, 0}, Line_Free},
        {"through the door", {2, 8, 0}, {19, 8, 0}, Line_Free},
        {"along the wall", {4.49f, 1, 0}, {4.49f, 9, 0}, Line_Free},
        {"along the wall, too near", {4.8f, 1, 0}, {4.8f, 9, 0}, Line_Free},
        {"away from the wall", {4.8f, 1, 0}, {4, 2, 0}, Line_Free},
        {"still nearer", {4.8f, 1, 0}, {4.9f, 1, 0}, Line_Wall},
        {"off the ground", {2, 3, 0}, {-2, 3, 0}, Line_Corner},
        {"from nowhere", {-2, 3, 0}, {2, 3, 0}, Line_NoGround},
        {"a ghost", {2, 3, 0}, {8, 3, 0}, Line_Free, Blocking_None},
        {"driving onto wood", {7, 3, 0}, {13, 3, 0}, Line_Wall, Blocking_NonDrivable},
    };
    for (const auto& [name, from, to, result, mask] : cases) {
        // The hit record carries input as well: the mask that says what blocks the line goes in
        // with it.
        CWalkHitInfo hit{.m_nBlockingMask = mask};
        EXPECT_EQ(rooms.TestWalls(from, to, Radius, Height, &hit), result) << name;
    }

    const CRoom& yard = *rooms.FindRoom("yard");
    EXPECT_FALSE(yard.NoNonWalkPolysOnRoom({2, 3, 3}, {8, 3, 3}, 2, 4, 0.1f, nullptr));
    EXPECT_TRUE(yard.NoNonWalkPolysOnRoom({2, 3, 4}, {8, 3, 4}, 3, 5, 0.1f, nullptr));
}

TEST_F(Ground, SightEndsAtTheFirstFaceOfAnyRoom) {
    const RoomSet& rooms = Load();
    Vector hit{};
    EXPECT_TRUE(rooms.ClearLineOfSight({1, 3, 3}, {19, 3, 3}, &hit));
    EXPECT_FALSE(rooms.ClearLineOfSight({1, 5, 1}, {19, 5, 1}, &hit));
    ExpectNear(hit, {5, 5, 1});
    // Seen from the other end the nearest face is in the other room, so the order of the rooms
    // must not decide which hit is reported.
    EXPECT_FALSE(rooms.ClearLineOfSight({19, 5, 1}, {1, 5, 1}, &hit));
    ExpectNear(hit, {16, 5, 1});

    EXPECT_EQ(rooms.GetListOfIntersectingRooms({1, 5, 9}, {9, 5, 9}), std::vector{rooms.GetRoomAt(0)});
    EXPECT_EQ(rooms.GetListOfIntersectingRooms({1, 5, 0}, {12, 5, 0}).size(), 2);
}

TEST_F(Ground, APlaceablesMeshIsPlacedAnewEachTime) {
    bench.AddResource("gate.pwk", kit::WriteSurfaces(Yard(), kit::SurfacesOf::Placeable));
    CCollisionMesh gate;
    ASSERT_TRUE(gate.Load("gate", WalkMeshKind::Placeable));
    gate.TransformToWorld({{100, 0, 0}, {}});
    // The quarter turn takes the wall's point 5, 3 to -3, 5, and the shift puts it at -3, 25. Had
    // the first placement stayed in effect, the wall would lie elsewhere.
    gate.TransformToWorld({{0, 20, 0}, Quaternion(zaxis, HalfTurn / 2)});
    CWalkHitInfo hit;
    ASSERT_TRUE(gate.SweepCircle({-3, 0, 0}, {-3, 40, 0}, Radius, {0, 1}, hit));
    ExpectNear(hit.m_vHitPoint, {-3, 25, 0});
}

TEST_F(Ground, DamagedWalkMeshesAreRefusedOrHarmless) {
    const kit::Bytes file = kit::WriteSurfaces(Yard(), kit::SurfacesOf::Room);
    EXPECT_FALSE(ReadWalkMesh(ByteReader(file), WalkMeshKind::Placeable));
    ForEachDamagedCopy(file, [&](std::span<const std::byte> copy) {
        const std::optional<WalkMeshData> data = ReadWalkMesh(ByteReader(copy), WalkMeshKind::Room);
        // A copy that is cut short must be refused; one of full length may pass and then has to
        // stand the calls below. A refused one goes on as an empty mesh.
        EXPECT_TRUE(!data || copy.size() == file.size());
        CRoomSurfaceMesh mesh;
        mesh.SetGeometry(data.value_or(WalkMeshData()));
        CWalkHitInfo hit;
        mesh.SweepCircle({1, 1, 0}, {9, 4, 0}, Radius, {-1, 1}, hit);
        mesh.GetWaterPlaneHeight(mesh.FindTriangle({1, 2, 0}));
    });

    bench.AddResource("yard.wok", std::span(file).first(40));
    EXPECT_EQ(Load().ComputeHeight({1, 2, 0}, 1, 0), 0) << "the model's walk mesh steps in";
    EXPECT_NE(bench.Log().find(".wok is refused"), std::string::npos);
}

} // namespace
