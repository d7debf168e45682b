/*
 * Simulates small pinned cloths frame by frame and checks the vertex positions, the normals and
 * the rendered pictures. Make() builds an object around one cloth and returns its part, Frames()
 * renders and so moves it, and the tests then read the part's arrays directly. The cloth is a grid
 * of three by three vertices, one unit wide and long, whose first row is pinned; at rest it hangs
 * from z = 0 to z = -1 in the plane y = 0.
 */
#include "engine/animation/PartCloth.h"
#include "engine/animation/WindManager.h"
#include "engine/scene/CZypRoom.h"
#include "tests/engine/support/MotionBench.h"
#include "tests/engine/support/NearVectors.h"

namespace {

constexpr float FrameTime = 1.0f / 30;

class ClothPictures : public testing::Test {
protected:
    ClothPictures() {
        bench.InstallTexture("white", 0xFFFFFFFF);
        bench.Add(kit::MaterialResource(1, {.textures = {"white"}}));
        bench.Aim({0.5f, -4, -0.5f}, {0.5f, 0, -0.5f});
    }

    // The reference points into the object and is good for as long as that lives. Other nodes,
    // such as volumes that the cloth names as colliders, come before the cloth.
    PartCloth& Make(const kit::Cloth& cloth, std::vector<kit::ModelNode> others = {}, uint16_t flags = 0) {
        others.push_back({.name = "cloth", .content = cloth});
        object = bench.Make({.name = "banner", .nodes = others, .flags = flags});
        return *object->PartNamed("cloth")->AsPartCloth();
    }

    void Frames(int count) {
        for (int i = 0; i < count; i++)
            bench.RenderFrame(FrameTime);
    }

    // It starts level, and reaches from its pinned edge toward +y.
    static kit::Cloth LevelCloth() {
        kit::Cloth cloth = HangingCloth(2, 1);
        cloth.mesh = kit::GridMesh({}, {1, 0, 0}, {0, 1, 0}, 2, 2, 1);
        cloth.gravity = {0, 0, -50};
        cloth.friction = 0.1f;
        return cloth;
    }

    // Vertices count row by row: 7 is column 7 % 3 = 1 of row 7 / 3 = 2, at (0.5, 0, -1) when at
    // rest.
    static constexpr int MiddleOfHem = 7;

    MotionBench bench;
    Gob* object = nullptr;
};

TEST_F(ClothPictures, HangsAndSettlesBetweenItsPinsAndIsSeenFromBothSides) {
    const PartCloth& cloth = Make(LevelCloth());
    // Five seconds let the level sheet swing down and come to rest. One frame more must then move
    // no vertex by more than 0.0001.
    Frames(150);
    const std::vector<Vector> settled = cloth.m_aPositions;
    Frames(1);
    for (size_t i = 0; i < settled.size(); i++) {
        const Vector place{static_cast<float>(i % 3) / 2, 0, static_cast<float>(i / 3) / -2};
        EXPECT_TRUE(IsAt(cloth.m_aPositions[i], place, i < 3 ? 1e-6f : 0.03f));
        EXPECT_TRUE(IsAt(cloth.m_aPositions[i], settled[i], 1e-4f));
    }

    // The pixels that one unit covers in a picture of 64 seen from 4 away with a view of 45
    // degrees: about 19.3. The cloth should light some 373 of them, and the tolerance of 2 * side
    // allows half a pixel all around its border.
    const float side = 64 / (2 * 4 * std::tan(DegToRad(22.5f)));
    for (const float y : {-4.0f, 4.0f}) {
        bench.Aim({0.5f, y, -0.5f}, {0.5f, 0, -0.5f});
        EXPECT_NEAR(CountLit(bench.Shot(FrameTime)), side * side, 2 * side);
    }
}

TEST_F(ClothPictures, ShowsEachObjectOfOneModelInItsOwnPlace) {
    Make(HangingCloth(2, 1));
    object->SetPositionFar({-0.75f, 0, 0});
    bench.AddObject("banner")->SetPositionFar({0.75f, 0, 0});
    Frames(2);
    const Picture picture = bench.Read();
    // The view is centred on x = 0.5 and the cloths cover -0.75 to 0.25 and 0.75 to 1.75. Columns
    // 17 and 47 fall near their middles, column 32 in the gap.
    EXPECT_EQ(picture.At(17, 32).r, 255);
    EXPECT_EQ(picture.At(32, 32).r, 0);
    EXPECT_EQ(picture.At(47, 32).r, 255);
}

TEST_F(ClothPictures, BlowsInTheWindUnlessItIsFrozenOrFarAway) {
    const PartCloth& cloth = Make(HangingCloth(2, 1));
    Frames(1);
    ZypSetGlobalWind({0, 1, 0});
    // At this speed the cloth counts as frozen: the wind must leave the hem at exactly 0.
    object->SetBaseAnimationSpeed(0.04f, false);
    Frames(5);
    EXPECT_EQ(cloth.m_aPositions[MiddleOfHem].y, 0);

    object->SetBaseAnimationSpeed(1, false);
    Frames(20);
    EXPECT_GT(cloth.m_aPositions[MiddleOfHem].y, 0.2f);

    // From this far away the cloth returns to its resting shape although the wind still blows.
    bench.Aim({0.5f, -26, 0}, {});
    Frames(2);
    EXPECT_TRUE(IsAt(cloth.m_aPositions[MiddleOfHem], {0.5f, 0, -1}));
}

TEST_F(ClothPictures, DrapesOverItsOwnVolumes) {
    kit::Cloth sheet = LevelCloth();
    sheet.colliders = {"bar"};
    // The bar reaches past both sides of the cloth, so its ends play no part. Its axis lies at y =
    // 0, z = -0.7, and the hem must rest on the surface, 0.5 from the axis and on the far side.
    const kit::CollisionVolume bar{.points = {{-1, 0, -0.7f}, {2, 0, -0.7f}}, .clothRadius = 0.5f};
    const PartCloth& cloth = Make(sheet, {{.name = "bar", .content = bar}});
    Frames(100);
    const Vector hem = cloth.m_aPositions[MiddleOfHem];
    EXPECT_NEAR(std::hypot(hem.y, hem.z + 0.7f), 0.5f, 0.03f);
    EXPECT_GT(hem.y, 0.4f);
}

TEST_F(ClothPictures, OfARoomGivesWayToObjects) {
    const PartCloth& cloth = Make(HangingCloth(2, 1), {}, kit::Model::Room);
    // The ball's centre is 0.1 in front of the hem, so it pushes toward +y, up to -0.1 + 0.4 =
    // 0.3. The cloth lists no colliders; it has to find the object by itself.
    bench.Make(OneNodeModel("ball", kit::CollisionVolume{.clothRadius = 0.4f}), {0.5f, -0.1f, -1});
    Frames(20);
    EXPECT_GT(cloth.m_aPositions[MiddleOfHem].y, 0.2f);
}

TEST_F(ClothPictures, KeepsItsNormalsWhenItIsTooFarAwayToMove) {
    const PartCloth& cloth = Make(HangingCloth(2, 1));
    Frames(2);
    const Vector normal = cloth.m_aNormals[MiddleOfHem];
    ASSERT_NEAR(std::abs(normal.y), 1, 0.01f);

    bench.Aim({0.5f, -30, 0}, {});
    Frames(2);
    EXPECT_TRUE(IsAt(cloth.m_aNormals[MiddleOfHem], normal));
}

TEST_F(ClothPictures, ThatARoomRefersToStartsAtRestInItsPlace) {
    bench.Add(OneNodeModel("flag", HangingCloth(2, 1), "cloth"));
    bench.Add(kit::Model{.name = "yard",
                         .nodes = {{.name = "pole",
                                    .content = kit::Reference{.model = "flag"},
                                    .position = {10, 0, 5},
                                    .orientation = kit::Turn({0, 0, 1}, 90)}}});
    const CZypRoom* yard = bench.AddRoom("yard");
    const PartCloth& cloth = *AsGob(yard->m_referenceObjects[0])->m_clothParts[0];
    // The hem's middle (0.5, 0, -1) turns to (0, 0.5, -1) and moves with the pole to (10, 0.5, 4).
    // No frame has run yet, and the previous positions must match, so that the cloth starts
    // without motion.
    EXPECT_TRUE(IsAt(cloth.m_aPositions[MiddleOfHem], {10, 0.5f, 4}));
    EXPECT_TRUE(IsAt(cloth.m_aPreviousPositions[MiddleOfHem], {10, 0.5f, 4}));
}

} // namespace
