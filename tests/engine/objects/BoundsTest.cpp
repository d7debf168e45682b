/*
 * Checks the boxes and spheres an object reports around itself, and the view test. Loose boxes are
 * in world space and follow what is done to the object, while the minimum box leaves out the
 * object's own place and turn. The expected numbers come from simple shapes, so that they can be
 * worked out by hand.
 */
#include "ObjectBench.h"

namespace {

void ExpectLooseBox(Gob* object, const Vector& expectedMin, const Vector& expectedMax) {
    Vector min, max;
    object->GetLooseBoundingBox(min, max);
    ExpectNear(min, expectedMin);
    ExpectNear(max, expectedMax);
}

TEST(Bounds, EachKindOfPartAddsItsOwnToTheLooseBox) {
    kit::ModelMesh faded = kit::QuadMesh();
    faded.alpha = 0.0005f;
    kit::ModelMesh skin = kit::GridMesh({}, {1.2f, 0, 0}, {0, 1.6f, 0}, 1, 1);
    // Each vertex needs its own list of weights, here with the one bone "mesh".
    skin.weights.assign(skin.positions.size(), {{"mesh"}});
    struct Case {
        const char* name;
        kit::NodeContent content;
        Vector min, max; // with the node at (10, 0, 0), turned by a quarter about z
    };
    // The turn takes (x, y) to (-y, x): the box reaches 2 in y, so it goes from 10 - 2 = 8 to 10
    // in x. The tiny mesh is flat but gets depth, half its diagonal of 0.1 each way. The skin's
    // half diagonal is 1, and its box reaches 1.15 from the turned middle (9.2, 0.6, 0). What is
    // nearly transparent, or a collision volume, adds nothing.
    const Case cases[] = {
        {"box", kit::BoxMesh({0, 0, 0}, {1, 2, 3}), {8, 0, 0}, {10, 1, 3}},
        {"tiny",
         kit::GridMesh({}, {0.06f, 0, 0}, {0, 0.08f, 0}, 1, 1),
         {9.98f, -0.01f, -0.05f},
         {10.08f, 0.09f, 0.05f}},
        {"skin", skin, {8.05f, -0.55f, -1.15f}, {10.35f, 1.75f, 1.15f}},
        {"faded", faded, {}, {}},
        {"volume", kit::CollisionVolume{}, {}, {}},
    };

    ObjectBench bench;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        kit::Model model = OneNodeModel(c.name, c.content);
        model.nodes[0].position = {10, 0, 0};
        model.nodes[0].orientation = kit::Turn({0, 0, 1}, 90);
        ExpectLooseBox(bench.Make(model), c.min, c.max);
    }
}

TEST(Bounds, TheLooseBoxFollowsMovesTurnsScalesAndAppendedParts) {
    ObjectBench bench;
    Gob* object = bench.Make(OneNodeModel("bar", kit::BoxMesh({0, 0, 0}, {2, 1, 1})));
    ExpectLooseBox(object, {0, 0, 0}, {2, 1, 1});
    object->SetPosition({0, 0, 5});
    ExpectLooseBox(object, {0, 0, 5}, {2, 1, 6});
    object->SetOrientation(QuarterTurnAboutZ);
    ExpectLooseBox(object, {-1, 0, 5}, {0, 2, 6});
    object->SetObjectScale(2, false);
    // The scale works from the object's position, so z goes from 5 to 7 and not from 10 to 12.
    ExpectLooseBox(object, {-2, 0, 5}, {0, 4, 7});
    bench.Add(BoxModel("cube"));
    object->Append("cube", "root");
    // The cube reaches 1 each way and takes over the object's scale, which makes it 2 each way
    // around (0, 0, 5).
    ExpectLooseBox(object, {-2, -2, 3}, {2, 4, 7});

    Vector centre;
    float radius;
    object->GetLooseBoundingSphere(centre, radius);
    ExpectNear(centre, {0, 1, 5});
    // The radius is the whole diagonal of the 4 by 6 by 4 box, not half of it.
    EXPECT_FLOAT_EQ(radius, magnitude({4, 6, 4}));
}

TEST(Bounds, TheMinimumBoxHoldsJustTheVerticesOfRigidMeshes) {
    ObjectBench bench;
    const kit::ModelMesh triangle{.positions = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, .indices = {0, 1, 2}};
    Gob* object = bench.Make({.name = "things",
                              .nodes = {{.name = "cape", .content = HangingCloth(), .position = {9, 9, 9}},
                                        {.name = "mesh",
                                         .content = triangle,
                                         .position = {0, 0, 1},
                                         .orientation = kit::Turn({0, 0, 1}, 45)},
                                        {.name = "floor", .content = LevelGround(0.25f)}}},
                             {7, 7, 7});
    object->SetOrientation(Quaternion(xaxis, 1));
    object->SetObjectScale(2, true);

    Vector min, max;
    object->GetMinimumBoundingBox(min, max);
    // The triangle's corners turn to 0.7071 on either side in x and 0.7071 in y, and the scale of
    // 2 makes that the square root of 2. Turning its box instead of its vertices would give twice
    // that in y. The floor brings the -0.5 and the z of 0; the cloth at (9, 9, 9) does not count.
    ExpectNear(min, {-std::sqrt(2.0f), -0.5f, 0});
    ExpectNear(max, {std::sqrt(2.0f), std::sqrt(2.0f), 2});
}

TEST(Bounds, TheMinimumSphereJustHoldsThoseOfTheMeshes) {
    ObjectBench bench;
    const kit::ModelMesh unit = kit::QuadMesh(std::sqrt(0.5f));
    Gob* object = bench.Make(
        {.name = "pair",
         .nodes = {{.name = "a", .content = unit}, {.name = "b", .content = unit, .position = {4, 0, 0}}}});
    Vector centre;
    float radius;
    object->m_root->GetMinimumSphere(centre, radius);
    ExpectNear(centre, {2, 0, 0});
    // Each quad has a sphere of radius 1, and the middles are 4 apart, so (1 + 4 + 1) / 2 = 3. The
    // vertices alone would fit into about 2.8.
    EXPECT_NEAR(radius, 3, 1e-4);
}

TEST(Bounds, APositionIsInViewWhileAnyOfTheBoxWouldBe) {
    ObjectBench bench;
    bench.LookDown();
    Gob* object = bench.Make(BoxModel("box"));
    bench.RenderFrame();
    // The object itself stays where it is; only the position asked about moves. The box reaches 1
    // from its middle, so it begins at 2.9 in the first case and at 3.1 in the second, and the
    // edge of the view lies between.
    EXPECT_TRUE(object->CheckPositionInView({3.9f, 0, 0}, bench.camera.get()));
    EXPECT_FALSE(object->CheckPositionInView({4.1f, 0, 0}, bench.camera.get()));
}

} // namespace
