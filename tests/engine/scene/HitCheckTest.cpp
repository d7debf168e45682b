/*
 * Casts rays into small scenes, through a pixel of the camera or between two points, and compares
 * what they hit. A CHitInfo carries data both ways: filters are set in it before the call, and the
 * object, node, material or trigger data is read from it afterwards. Candidates stand at different
 * heights, so the hit point tells which one won.
 */
#include "engine/backend/Zyphra.h"
#include "engine/objects/CHitInfo.h"
#include "engine/objects/PartTrigger.h"
#include "tests/engine/scene/Stage.h"

namespace {

constexpr int32_t Road = 0, Water = 1, TriggerSurface = 2;

void SetSurfaces() {
    const bool walkable[] = {true, false, false};
    ZypSetFaceMaterials(3, TriggerSurface, walkable, nullptr, nullptr, nullptr, nullptr);
}

} // namespace

TEST(HitCheck, APickedPointMapsBackToItsPixel) {
    Stage stage(160, 90);
    SetSurfaces();
    // The slope is z = y / 4. Its western half is road, and its eastern half water.
    const kit::ModelMesh grid = kit::GridMesh({-40, -40, -10}, {80, 0, 0}, {0, 80, 20}, 2, 1);
    stage.PlaceRoom(OneNodeModel("slope", kit::WalkMesh{.positions = grid.positions,
                                                        .indices = grid.indices,
                                                        .surfaces = {Road, Road, Water, Water}}));
    stage.camera->SetViewAngle(50);
    stage.Aim({1, -8, 9}, {0.3f, 0, 0});

    std::array<int, 2> pixelsOf{};
    for (int y = 0; y < 90; y += 11)
        for (int x = 0; x < 160; x += 13) {
            SCOPED_TRACE(testing::Message() << x << ", " << y);
            Vector point;
            CHitInfo any, walkable;
            ASSERT_EQ(stage.camera->HitCheck(x, y, &point, &any), SceneHit_Static);
            EXPECT_NEAR(point.z, point.y / 4, 1e-3f);
            EXPECT_TRUE(IsAbout(Vector(x, y, 0), stage.camera->MapToScreen(point, false), 0.5f));
            // This form of the position is a fraction that runs upwards: row 0 gives 1, and row 22
            // gives 1 - 22 / 90 = 0.76.
            EXPECT_TRUE(IsAbout({x / 160.f, 1 - y / 90.f, 0}, stage.camera->MapToScreen(point, true)));

            ++pixelsOf.at(any.m_material);
            // With this requirement the ray passes through the water, and as nothing lies behind
            // it, the eastern half gives no hit.
            walkable.SetMaterialRequirement(FaceWalkable, true);
            EXPECT_EQ(stage.camera->HitCheck(x, y, nullptr, &walkable),
                      point.x < 0 ? SceneHit_Static : SceneHit_Nothing);
        }
    // The steps give 13 x 9 = 117 rays. More than 40 on each half prove that both surfaces were
    // really tried.
    EXPECT_GT(std::min(pixelsOf[Road], pixelsOf[Water]), 40);
}

TEST(HitCheck, TheQueryChoosesAmongRoomsAndObjects) {
    Stage stage;
    const CZypRoom* lower = stage.PlaceRoom(FloorRoom("lower", RedPaint));
    stage.PlaceRoom(FloorRoom("upper", RedPaint), {0, 0, 7});
    const auto place = [&](const char* name, float height, uint16_t flags = 0) {
        kit::Model model = BoxModel(name, RedPaint, 0.25f);
        model.flags = flags;
        // Puts the top of the box at the given height, where the ray from above meets it.
        return stage.Place(model, {0, 0, height - 0.25f});
    };
    Gob* buried = place("buried", -3);
    Gob* hero = place("hero", 2, kit::Model::Character);
    place("spark", 3, kit::Model::Effect);
    place("ghost", 4, kit::Model::NotHitByScene);
    place("haze", 5)->EnableDistortion();
    stage.RenderFrame();
    // Placed after the frame, so it hasn't been drawn yet and the query for visible objects passes
    // over it.
    Gob* newcomer = place("newcomer", 1);

    struct Case {
        const char* name;
        std::function<void(CHitInfo&)> prepare;
        const Gob* object;
        float height;
    };
    for (const Case& c : std::initializer_list<Case>{
             {"the nearest object", [](CHitInfo&) {}, hero, 2},
             {"the first room, not the nearest", [](CHitInfo& query) { query.m_staticOnly = true; }, nullptr,
              0},
             {"no characters", [](CHitInfo& query) { query.m_skipCharacters = true; }, newcomer, 1},
             {"a drawn object, also behind the floor",
              [&](CHitInfo& query) {
                  // The newcomer is undrawn and the hero ignored, so the buried box at -3 is left,
                  // and it wins over the floor at 0.
                  query.m_visibleObjectsOnly = true;
                  query.m_ignoredObjects.Add(hero);
              },
              buried, -3}}) {
        SCOPED_TRACE(c.name);
        CHitInfo query;
        c.prepare(query);
        Vector point;
        EXPECT_EQ(stage.scene->HitCheck({0.1f, 0, 10}, {0.1f, 0, -10}, &point, &query),
                  c.object ? SceneHit_Object : SceneHit_Static);
        EXPECT_EQ(query.m_object.Get(), c.object);
        // The ray meets the upper floor at 7 first, but the lower room was placed first and is the
        // one reported in each case.
        EXPECT_EQ(query.m_node, lower);
        EXPECT_TRUE(IsAbout({0.1f, 0, c.height}, point));
    }
}

TEST(HitCheck, ATriggerJoinsEveryRoomAtItsCentreAndIsHitWhereNoFloorIs) {
    Stage stage;
    SetSurfaces();
    kit::Model pit = FloorRoom("pit", RedPaint);
    pit.nodes.push_back({.name = "rim", .content = LevelGround(1), .position = {0, 0, 2}});
    const CZypRoom* west = stage.PlaceRoom(pit, {-4, 0, 0});
    const CZypRoom* east = stage.AddRoom("pit", {4, 0, 0});
    // The two floors meet at x = 0, so the trigger's centre lies on the edge of both rooms.
    Vector outline[] = {{-1, -1, 1}, {1, -1, 1}, {1, 1, 1}, {-1, 1, 1}};
    const float white[] = {1, 1, 1, 1};
    int marker;
    const std::unique_ptr<PartTrigger> trigger(
        ZypPartTriggerCreate(stage.scene.get(), outline, 4, true, white, &marker));
    EXPECT_EQ(west->m_triggers.count + east->m_triggers.count, 2);

    CHitInfo query, floorsOnly;
    floorsOnly.m_walkMeshOnly = true;
    // The ray crosses the trigger at height 1 and ends at 0.5, above the floor, so the trigger is
    // all it can hit.
    EXPECT_EQ(stage.scene->HitCheck({0.5f, 0, 3}, {0.5f, 0, 0.5f}, nullptr, &query), SceneHit_Static);
    EXPECT_EQ(query.m_triggerData, &marker);
    EXPECT_EQ(stage.scene->HitCheck({0.5f, 0, 3}, {0.5f, 0, 0.5f}, nullptr, &floorsOnly), SceneHit_Nothing);

    ZypPartTriggerDelete(stage.scene.get(), trigger.get());
    EXPECT_EQ(west->m_triggers.count + east->m_triggers.count, 0);
}
