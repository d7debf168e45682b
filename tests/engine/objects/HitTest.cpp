/*
 * Shoots segments at objects and checks which object, part and face answers, at which point and
 * with which normal. A CHitInfo carries the conditions into HitCheck and the details of the hit
 * out again, while HitCheckHack does without one. The tests go from plain meshes, parts and poses
 * to the options of the query: ignored objects, boxes instead of triangles, materials and
 * collision parts. A walk mesh is also compared with a plain mesh of the same triangles.
 */
#include "ObjectBench.h"
#include "engine/backend/Zyphra.h"
#include "engine/objects/CHitInfo.h"
#include "engine/objects/PartAABB.h"

#include <random>

namespace {

// Both triangles contain the points (0, 0) and (0.5, 0.5) used by the segments, and run
// counter-clockwise seen from above, so their normals point up. The order of the heights is the
// order of the faces.
kit::ModelMesh TwoLayers(float firstHeight, float secondHeight) {
    kit::ModelMesh mesh{.indices = {0, 1, 2, 3, 4, 5}};
    for (const float z : {firstHeight, secondHeight})
        mesh.positions.insert(mesh.positions.end(), {{-2, -1, z}, {2, -1, z}, {0, 2, z}});
    return mesh;
}

TEST(Hits, TheNearestSurfaceAnswersWithItsPointNormalAndName) {
    // (0.5, 0.5) lies in the second triangle of the strip, whose corners run the other way round;
    // its normal must still point up.
    const kit::ModelMesh strip{.positions = {{-1, -1, 0}, {1, -1, 0}, {-1, 1, 0}, {1, 1, 0}},
                               .indices = {0, 1, 2, 3},
                               .strip = true};
    const kit::ModelMesh box = kit::BoxMesh({-1, -1, -1}, {1, 1, 1});
    const kit::Cloth flatCloth{.mesh = kit::GridMesh({-1, -1, 0}, {2, 0, 0}, {0, 2, 0}, 2, 2)};
    struct Case {
        const char* name;
        std::vector<kit::ModelNode> nodes;
        float height; // at which a segment down through (0.5, 0.5) meets the node "hit"
    };
    // The heights follow from the boxes, which reach 1 from their centre: at position 1 the top is
    // at 2, and with a scale of 2 at 1 + 2 = 3. Below the mover the box would be missed if the
    // offset of 5 counted. Among the siblings the nearest box stands between two lower ones, so
    // neither the first nor the last hit may simply win.
    const Case cases[] = {
        {"near_first", {{.name = "hit", .content = TwoLayers(1, 0)}}, 1},
        {"near_last", {{.name = "hit", .content = TwoLayers(0, 1)}}, 1},
        {"odd_of_strip", {{.name = "hit", .content = strip}}, 0},
        {"siblings",
         {{.name = "low", .content = box, .position = {0, 0, -2}},
          {.name = "hit", .content = box, .position = {0, 0, 1}},
          {.name = "lower", .content = box, .position = {0, 0, -3}}},
         2},
        {"turned_part",
         {{.name = "hit", .content = box, .position = {0, 0, 1}, .orientation = kit::Turn({1, 0, 0}, 90)}},
         2},
        {"scaled_part", {{.name = "hit", .content = box, .position = {0, 0, 1}, .scale = 2}}, 3},
        {"below_gob_node",
         {{.name = "mover", .content = kit::GobNode{}, .position = {5, 0, 0}},
          {.name = "hit", .content = box, .parent = "mover"}},
         1},
        {"beside_cloth",
         {{.name = "cape", .content = flatCloth, .position = {0, 0, -3}}, {.name = "hit", .content = box}},
         1},
        {"cloth",
         {{.name = "low", .content = box, .position = {0, 0, -3}}, {.name = "hit", .content = flatCloth}},
         0},
        {"walk_mesh",
         {{.name = "hit",
           .content =
               kit::WalkMesh{.positions = TwoLayers(0.5f, 1).positions, .indices = {0, 1, 2, 3, 4, 5}}}},
         1},
    };

    ObjectBench bench;
    for (const Case& c : cases) {
        Gob* object = bench.Make({.name = c.name, .nodes = c.nodes});
        for (const float scale : {1.0f, 2.0f}) {
            SCOPED_TRACE(testing::Message() << c.name << " at scale " << scale);
            // The second round moves, turns and doubles the object at once. The segment is put
            // through the same pose, so the expected heights stay valid in the object's own space.
            const Pose pose = scale == 1 ? Pose{} : Pose{{3, 4, 5}, Quaternion(normalize({1, 2, 3}), 1)};
            object->SetPositionFar(pose.position);
            object->SetOrientationFar(pose.orientation);
            object->SetObjectScale(scale, true);
            const auto world = [&](float z) { return pose.Apply(Vector{0.5f, 0.5f, z} * scale); };

            CHitInfo query;
            Vector hit{};
            ASSERT_EQ(object->HitCheck(world(9), world(-9), &hit, &query), object);
            ExpectNear(hit, world(c.height));
            ExpectNear(query.m_point, hit);
            ExpectNear(query.m_normal, pose.orientation * zaxis);
            EXPECT_STREQ(query.m_partName, "hit");
            // This segment ends 0.1 short of the surface, so hits beyond its end must not count.
            EXPECT_EQ(object->HitCheckHack(world(9), world(c.height + 0.1f), nullptr), nullptr);
        }
    }
}

TEST(Hits, TheQueryAndTheObjectDecideWhatIsPassedBy) {
    struct Case {
        const char* name;
        void (*prepare)(Gob& object, CHitInfo& query);
        bool hit;
    };
    const Case cases[] = {
        {"ignored", [](Gob& o, CHitInfo&) { o.SetIgnoreHitCheck(true); }, true},
        {"ignored and skipped", [](Gob& o, CHitInfo& q) { o.SetIgnoreHitCheck(q.m_skipIgnored = true); },
         false},
        {"nearly faded", [](Gob& o, CHitInfo&) { o.SetColorShifting({}, 0.26f, false); }, true},
        {"faded", [](Gob& o, CHitInfo&) { o.SetColorShifting({}, 0.25f, false); }, false},
        {"no meshes", [](Gob&, CHitInfo& q) { q.m_testMeshes = false; }, false},
    };
    ObjectBench bench;
    bench.Add(BoxModel("box"));
    for (const Case& c : cases) {
        Gob* object = bench.AddObject("box");
        CHitInfo query;
        c.prepare(*object, query);
        EXPECT_EQ(object->HitCheck({0, 0, 5}, {}, nullptr, &query) != nullptr, c.hit) << c.name;
    }

    kit::Model room = BoxModel("room");
    room.flags = kit::Model::Room;
    // Rooms and skinned figures do not answer this check, even to a segment through their middle.
    for (const kit::Model& model : {room, SkinnedQuadModel("figure")})
        EXPECT_EQ(bench.Make(model)->HitCheckHack({0, 0, 5}, {0, 0, -5}, nullptr), nullptr) << model.name;
}

TEST(Hits, BoxesStandInForTrianglesAndCountFromInsideOnlyOnRequest) {
    ObjectBench bench;
    Gob* object = bench.Make(OneNodeModel("layers", TwoLayers(-1, 1)));
    CHitInfo query(false, true);
    Vector hit;
    // The segment runs level between the two layers and meets neither triangle, so only the box
    // around them, from -2 to 2 along x, can answer.
    ASSERT_EQ(object->HitCheck({-5, 0, 0}, {}, &hit, &query), object);
    ExpectNear(hit, {-2, 0, 0});
    EXPECT_EQ(object->HitCheck({}, {5, 0, 0}, &hit, &query), nullptr);
    // From inside there is no hit, yet the query's normal is filled in, so only the returned
    // object tells whether something was hit.
    ExpectNear(query.m_normal, -xaxis);

    query.m_insideCounts = true;
    ASSERT_EQ(object->HitCheck({}, {5, 0, 0}, &hit, &query), object);
    // When the inside counts, the point is the end of the segment and not the wall of the box at
    // 2.
    ExpectNear(hit, {5, 0, 0});
}

TEST(Hits, OnePartCanBeAskedAlone) {
    ObjectBench bench;
    Gob* object = bench.Make({.name = "shelf",
                              .nodes = {{.name = "upper", .content = kit::QuadMesh(), .position = {0, 0, 1}},
                                        {.name = "lower", .content = kit::QuadMesh()}}},
                             {7, 0, 0});
    Vector hit;
    // The upper quad would stop this segment first if the whole object were asked. The points are
    // in world space, as the object's place at 7 shows.
    ASSERT_EQ(object->HitCheckPart(object->GetPart("lower"), {7, 0, 5}, {7, 0, -5}, &hit, nullptr), object);
    ExpectNear(hit, {7, 0, 0});
}

TEST(Hits, AWalkMeshPassesFacesOfTheWrongMaterial) {
    constexpr int Water = 0, Stone = 1;
    // Indexed by material: water cannot be walked on, stone can.
    constexpr bool Walkable[] = {false, true};
    ObjectBench bench;
    ZypSetFaceMaterials(2, 2, Walkable, nullptr, nullptr, nullptr, nullptr);
    Gob* object = bench.Make(OneNodeModel("ford", kit::WalkMesh{.positions = TwoLayers(1, 0).positions,
                                                                .indices = {0, 1, 2, 3, 4, 5},
                                                                .surfaces = {Water, Stone}}));

    for (const bool walkable : {false, true}) {
        CHitInfo query;
        // The water layer lies above the stone. Asking for walkable ground has to go through face
        // 0 and carry on to face 1 at height 0, and asking for the opposite stops at the water.
        query.SetMaterialRequirement(FaceWalkable, walkable);
        ASSERT_EQ(object->HitCheck({0, 0, 5}, {0, 0, -5}, nullptr, &query), object);
        EXPECT_EQ(query.m_material, walkable ? Stone : Water);
        EXPECT_EQ(query.m_face, walkable ? 1 : 0);
        ExpectNear(query.m_point, {0, 0, walkable ? 0.0f : 1.0f});
    }
}

TEST(Hits, TheTreeOfBoxesFindsWhatTryingEveryTriangleFinds) {
    std::mt19937 random(1);
    const auto any = [&](float reach) { return std::uniform_real_distribution(-reach, reach)(random); };
    kit::ModelMesh hills = kit::GridMesh({-8, -8, 0}, {16, 0, 0}, {0, 16, 0}, 16, 16);
    for (kit::Vec3& position : hills.positions)
        position.z = any(1);

    ObjectBench bench;
    Gob* plain = bench.Make(OneNodeModel("plain", hills));
    Gob* walk = bench.Make(
        OneNodeModel("walk", kit::WalkMesh{.positions = hills.positions, .indices = hills.indices}));
    int hits = 0;
    for (int i = 0; i < 400; i++) {
        // The reach of 9 goes beyond the grid, which ends at 8, so misses are compared too; both
        // points then keep their zeros.
        const Vector start{any(9), any(9), any(3)};

        // Some segments run straight down along the borders of the boxes.
        const Vector corner{std::round(start.x), std::round(start.y), 3};
        const auto [from, to] =
            i % 4 ? std::pair(start, Vector{any(9), any(9), any(3)}) : std::pair(corner, corner - zaxis * 6);
        Vector expected{}, actual{};
        const bool hit = plain->HitCheckHack(from, to, &expected);
        EXPECT_EQ(walk->HitCheckHack(from, to, &actual) != nullptr, hit) << i;
        ExpectNear(actual, expected);
        hits += hit;
    }
    // Guards against a run in which nearly all segments miss and the comparison proves little.
    EXPECT_GT(hits, 150);

    List<int> faces;
    walk->PartNamed("mesh")->AsPartAABB()->GetTrianglesInCapsule({-7.5f, -7.5f, 2}, {-7.5f, -7.5f, -2}, 0.1f,
                                                                 faces);
    // The capsule stands in the first cell, so face 0 has to be found. Neighbours may be listed
    // with it, but fewer than 20 of the 512 triangles shows that the search is narrowed down.
    EXPECT_GE(faces.IndexOf(0), 0);
    EXPECT_LT(faces.count, 20);
}

TEST(Hits, TheFirstMarkedCollisionPartAnswersEvenWhenAnotherIsNearer) {
    ObjectBench bench;
    Gob* object =
        bench.Make({.name = "figure",
                    .nodes = {{.name = "mesh", .content = kit::BoxMesh({-1, -1, -3}, {1, 1, 3})},
                              {.name = "clear", .content = kit::CollisionVolume{.blocksLensFlares = false}},
                              {.name = "far", .content = kit::CollisionVolume{}, .position = {0, 0, -2}},
                              {.name = "near", .content = kit::CollisionVolume{}, .position = {0, 0, 2}}}});
    CHitInfo query;
    query.m_useCollisionParts = true;
    // "clear" comes first but is not marked, and "far" comes before "near" in the model, so the
    // order of the parts decides and not the distance.
    ASSERT_EQ(object->HitCheck({0, 0.1f, 5}, {0, 0.1f, -5}, nullptr, &query), object);
    EXPECT_STREQ(query.m_partName, "far");
    // The point is not where the segment enters. It lies beside the core, on the side where the
    // segment passes, at the radius 0.5 plus a thousandth of it.
    ExpectNear(query.m_point, {0, 0.5005f, -2});
    // 0.6 is outside the volumes but inside the mesh, which must not answer in their place.
    EXPECT_EQ(object->HitCheck({0, 0.6f, 5}, {0, 0.6f, -5}, nullptr, &query), nullptr);
}

} // namespace
