/*
 * Checks trigger areas from the outline of points to triangles, hits and pictures. The fixture
 * provides a room with a floor and makes the triggers through the engine's own functions, with
 * itself as the data a hit hands back. The triangles cut from an outline serve both the ray tests
 * and the drawing, so the L shape with its notch is used for all of them.
 */
#include "ObjectBench.h"
#include "engine/backend/Zyphra.h"
#include "engine/objects/CHitInfo.h"
#include "engine/objects/PartTrigger.h"

#include <random>

namespace {

// A room whose floor lies at z = 3 and reaches from -5 to 5.
class TriggerPictures : public testing::Test {
protected:
    TriggerPictures() {
        kit::Model room = OneNodeModel("room", LevelGround(5));
        room.nodes[0].position = {0, 0, 3};
        bench.Add(room);
        bench.scene->SetCurrentRoom(bench.AddRoom("room"));
    }

    // The triggers have to leave the scene while it still exists. This body runs before the
    // members die; then the pointers free the triggers, and the bench goes last because it is
    // declared first.
    ~TriggerPictures() override {
        for (const std::unique_ptr<PartTrigger>& trigger : m_triggers)
            ZypPartTriggerDelete(bench.scene.get(), trigger.get());
    }

    // The list owns the triggers by pointer, so a returned reference stays valid when the list
    // grows.
    PartTrigger& Make(std::vector<Vector> points, bool keepHeights = true) {
        constexpr float HalfGreen[] = {0, 1, 0, 0.5f};
        return *m_triggers.emplace_back(ZypPartTriggerCreate(
            bench.scene.get(), points.data(), static_cast<int>(points.size()), keepHeights, HalfGreen, this));
    }

    ObjectBench bench{32, 32};

private:
    std::vector<std::unique_ptr<PartTrigger>> m_triggers;
};

// The corner at index 3, (1, 1), points inward; the square beyond it, up to (2, 2), is outside.
const std::vector<Vector> LShape = {{0, 0, 4}, {2, 0, 4}, {2, 1, 4}, {1, 1, 4}, {1, 2, 4}, {0, 2, 4}};

TEST_F(TriggerPictures, TrianglesCoverAPolygonExactlyOnce) {
    const PartTrigger& corner = Make(LShape);
    std::vector<int> order;
    for (const Vector& point : corner.m_triangles)
        order.push_back(corner.m_outline.IndexOf(point));
    // Six corners give four triangles. Their areas of 1, 0.5, 1 and 0.5 add up to the 3 of the L.
    EXPECT_EQ(order, (std::vector{3, 0, 1, 2, 3, 1, 5, 0, 3, 4, 5, 3}));
    EXPECT_EQ(Make({{0, 0, 0}, {1, 0, 0}}).m_triangles.count, 0);

    std::mt19937 random(1);
    for (int trial = 0; trial < 200; trial++) {
        // The points go round the centre at growing angles, so the outline can't cross itself
        // however the radii fall. The fixed seed repeats the same 200 shapes of 5 to 24 corners.
        std::vector<Vector> star(5 + trial % 20);
        for (size_t i = 0; i < star.size(); i++)
            star[i] = Quaternion(zaxis, 2 * HalfTurn * i / star.size()) * xaxis *
                      std::uniform_real_distribution(0.5f, 4.0f)(random);
        // Both sums are twice the area, so they compare directly. The absolute values below keep
        // overlapping triangles from cancelling out.
        float area = 0;
        for (size_t i = 0; i < star.size(); i++)
            area += cross_z(star[i], star[(i + 1) % star.size()]);

        const List<Vector>& corners = Make(star).m_triangles;
        float covered = 0;
        for (int i = 0; i < corners.count; i += 3)
            covered += std::abs(cross_z(corners[i + 1] - corners[i], corners[i + 2] - corners[i]));
        ASSERT_NEAR(covered, area, 1e-3) << trial;
    }
}

TEST_F(TriggerPictures, PointsDropOntoTheFloorUnlessTheyHangOverAHole) {
    // Without kept heights a point lands 0.01 above the floor, whether it began above it or below.
    // The second one, at x = 8, is past the floor's edge and keeps its 9.
    const PartTrigger& trigger = Make({{0, 0, 9}, {8, 0, 9}, {0, 2, -4}}, false);
    ExpectNear(trigger.m_outline[0], {0, 0, 3.01f});
    ExpectNear(trigger.m_outline[1], {8, 0, 9});
    EXPECT_NEAR(trigger.m_outline[2].z, 3.01f, 1e-3);
}

TEST_F(TriggerPictures, AHitHandsBackTheGamesDataWhenTheQueryAcceptsTriggers) {
    constexpr bool IsTrigger[] = {false, false, true};
    ZypSetFaceMaterials(3, 2, nullptr, nullptr, IsTrigger, nullptr, nullptr);
    PartTrigger& trigger = Make(LShape);

    CHitInfo query;
    query.SetMaterialRequirement(FaceTrigger, true);
    // This ray goes through the notch, and the floor at z = 3 is not accepted in place of a
    // trigger.
    EXPECT_EQ(bench.scene->HitCheck({1.5f, 1.5f, 9}, {1.5f, 1.5f, 0}, nullptr, &query), SceneHit_Nothing);
    ASSERT_EQ(bench.scene->HitCheck({0.5f, 1.5f, 9}, {0.5f, 1.5f, 0}, nullptr, &query), SceneHit_Static);
    EXPECT_EQ(query.m_triggerData, this);
    EXPECT_EQ(query.m_material, 2);
    ExpectNear(query.m_point, {0.5f, 1.5f, 4});

    query.Reset(0, 0);
    query.SetMaterialRequirement(FaceTrigger, false);
    // Even when asked directly, the trigger refuses a query that excludes trigger faces.
    EXPECT_EQ(trigger.HitCheck({0.5f, 1.5f, 9}, {0.5f, 1.5f, 0}, nullptr, &query, 1), nullptr);
}

TEST_F(TriggerPictures, TheFillShowsInItsColorAndAHighlightIsAClosedVolume) {
    PartTrigger& trigger = Make(LShape);
    bench.LookDown();
    // From 2 above the outline the picture shows 4 units, 8 pixels for each. Pixel (12, 12) is
    // near (0.56, 1.44), in the L, and (20, 12) near (1.56, 1.44), in the notch.
    bench.camera->SetPosition({1, 1, 6});
    const auto shoot = [&] { return bench.ShootAlone([&] { trigger.Draw(false); }); };
    const Picture picture = shoot();
    EXPECT_NEAR(picture.At(12, 12).g, 127, 2);
    EXPECT_EQ(picture.At(20, 12).g, 0);
    trigger.m_color[3] = 0;
    EXPECT_EQ(shoot().At(12, 12).g, 0);

    ZypPartTriggerSetHighlight(&trigger, true, -2, false);
    // Switching off with a height of 5 leaves the volume as it was: 2 to either side of z = 4.
    ZypPartTriggerSetHighlight(&trigger, false, 5, false);
    ExpectNear(trigger.m_boxMin, {0, 0, 2});
    ExpectNear(trigger.m_boxMax, {2, 2, 6});
    // Two points for each of the six corners, and the first pair again to close the ring. The
    // bottom starts with the outline's last corner, as it runs the other way round to face
    // downward.
    ASSERT_EQ(trigger.m_highlightWalls.count, 14);
    ExpectNear(trigger.m_highlightWalls[13], trigger.m_highlightWalls[1]);
    ExpectNear(trigger.m_highlightBottom[0], {0, 2, 2});
}

} // namespace
