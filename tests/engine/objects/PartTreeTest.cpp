/*
 * Follows a model's nodes on their way into an object's tree of parts, and checks what the tree
 * does when it is moved, held, extended, cut or printed. Nodes become parts below the root, and
 * some of them are also entered in lists on the object, such as cloths, dangly bones and weapon
 * trails. A reference node creates a whole object that the owner carries. Whatever removes a part
 * therefore has to clear these lists and the links from other parts and objects, which the
 * amputation test goes through.
 */
#include "engine/objects/PartTree.h"
#include "ObjectBench.h"
#include "engine/animation/PartCloth.h"
#include "engine/animation/PartDanglyBone.h"
#include "engine/models/ModelRegistry.h"
#include "engine/objects/PartKinds.h"
#include "engine/objects/PartLight.h"

#include <regex>

namespace {

// The mover's offset of 5 doesn't show in the places of the parts below it. The quarter turn and
// the scale of 3 at "upper" make a wrong order of turning, scaling and moving visible at "lower".
kit::Model ArmModel() {
    return {.name = "arm",
            .nodes = {
                {.name = "mover", .content = kit::GobNode{}, .position = {5, 0, 0}},
                {.name = "upper",
                 .parent = "mover",
                 .position = {1, 0, 0},
                 .orientation = kit::Turn({0, 0, 1}, 90),
                 .scale = 3},
                {.name = "lower", .parent = "upper", .position = {1, 0, 0}},
                {.name = "hand", .parent = "lower"},
            }};
}

TEST(PartTree, NodesBecomePartsOfTheirKindsAndThoseWithoutOneAreLeftOut) {
    ObjectBench bench;
    Gob* object = bench.Make(
        {.name = "all",
         .nodes = {
             {.name = "trigger", .content = kit::TriggerNode{}},
             {.name = "lost", .parent = "trigger"},
             {.name = "lamp", .content = kit::ModelLight{.radius = 4}},
             {.name = "sun", .content = kit::ModelLight{.radius = 9}, .parent = "lamp"},
             {.name = "ball", .content = kit::CollisionVolume{}},
             {.name = "cape", .content = HangingCloth()},
             {.name = "tail", .content = kit::DanglyBone{.colliders = {"ball", "lamp", "nothing"}}},
             {.name = "tip", .content = kit::DanglyBone{}, .parent = "tail"},
             {.name = "blade", .content = kit::WeaponTrail{}},
         }});

    // The trigger node gets no part, and its child is lost with it.
    EXPECT_EQ(object->GetPart("lost"), nullptr);
    EXPECT_EQ(object->GetPart("ROOT"), object->m_root);
    EXPECT_EQ(object->GetPart("SUN")->GetParent(), object->GetPart("lamp"));
    // These are lamp, ball, cape, tail and blade; sun and tip hang below other parts.
    EXPECT_EQ(object->m_root->GetNumChildren(), 5);
    // The largest radius counts, also that of a light below another: 9 and not 4.
    EXPECT_EQ(object->GetMaximumLightRadius(), 9);
    EXPECT_TRUE(object->m_hasEffectParts);
    EXPECT_EQ(object->m_clothParts.count, 1);
    EXPECT_EQ(object->m_weaponTrails.count, 1);
    // The tip continues the chain that begins at the tail, so it has no entry of its own. Of the
    // three collider names only "ball" is kept: the lamp is no collision volume and the last name
    // has no part.
    ASSERT_EQ(object->m_danglyBones.count, 1);
    EXPECT_EQ(object->m_danglyBones[0]->m_lstColliders.count, 1);
    EXPECT_FALSE(object->PartNamed("lamp")->m_hasGeometry);
    EXPECT_TRUE(object->m_root->m_hasGeometry);
}

TEST(PartTree, WorldAndLocalSpaceLeadIntoEachOther) {
    ObjectBench bench;
    Gob* object = bench.Make(ArmModel(), {0, 0, 7});
    object->SetObjectScale(2, true);
    // The object's scale of 2 makes 2 of the offset 1. From there "lower" lies 1 times 3 times 2 =
    // 6 away, along y because of the quarter turn.
    ExpectNear(WorldPositionOf(object, "upper"), {2, 0, 7});
    ExpectNear(WorldPositionOf(object, "lower"), {2, 6, 7});

    // With a tilt about x, a conversion that forgets the object's own orientation can't pass.
    object->SetOrientation(Quaternion(xaxis, 1));
    Pose pose = object->PartNamed("lower")->WorldPose();
    // GetLocal changes its arguments in place. A part's own world pose, taken back into its space,
    // must be the origin without a turn.
    object->PartNamed("lower")->GetLocal(pose.position, pose.orientation);
    ExpectNear(pose.position, {});
    ExpectNear(pose.orientation * xaxis, xaxis);

    ASSERT_TRUE(object->SetPartPosition("lower", {1, 2, 3}, QuarterTurnAboutZ));
    ASSERT_TRUE(object->GetPartPosition("lower", &pose.position, &pose.orientation));
    ExpectNear(pose.position, {1, 2, 3});
    ExpectNear(pose.orientation * xaxis, yaxis);
    // Placing a part by hand also holds it, so that animations leave it where it was put.
    EXPECT_EQ(object->PartNamed("lower")->m_holdCount, Part::HeldByHand);
}

TEST(PartTree, HoldsAreCountedUpToTwoBelowTheNamedPart) {
    ObjectBench bench;
    Gob* object = bench.Make(ArmModel());
    // True releases and false holds. The hand goes 0, 0, 1, 2, 2, 1: no release below zero and no
    // hold above two. The named part itself is free again after a single release.
    for (const bool enable : {true, false, false, false, true})
        EXPECT_TRUE(object->EnableControllingFrom("upper", enable));
    EXPECT_EQ(object->PartNamed("upper")->m_holdCount, 0);
    EXPECT_EQ(object->PartNamed("hand")->m_holdCount, 1);
    EXPECT_FALSE(object->EnableControllingFrom("leg", true));
}

TEST(PartTree, AmputationReleasesAppendedModelsAndLeavesNoPointerBehind) {
    ObjectBench bench;
    bench.LookDown();
    kit::Cloth cape = HangingCloth();
    // The cape hangs outside the arm but is pinned to it, and both cape and tail collide with the
    // ball on it. These links cross the cut and have to be undone.
    cape.pinnedTo = "arm";
    cape.colliders = {"ball"};
    Gob* object = bench.Make({.name = "body",
                              .nodes = {
                                  {.name = "arm"},
                                  {.name = "ball", .content = kit::CollisionVolume{}, .parent = "arm"},
                                  {.name = "blade", .content = kit::WeaponTrail{}, .parent = "arm"},
                                  {.name = "mover", .content = kit::GobNode{}, .parent = "arm"},
                                  {.name = "cape", .content = cape},
                                  {.name = "tail", .content = kit::DanglyBone{.colliders = {"ball"}}},
                              }});
    bench.Add({.name = "torch",
               .nodes = {{.name = "flame", .content = kit::ModelLight{}},
                         {.name = "smoke",
                          .content = kit::Emitter{.values = {{"birthrate", 50}, {"lifeExp", 1}}}}}});
    ASSERT_TRUE(object->Append("torch", "arm"));
    Gob* ring = bench.Make(BoxModel("ring"));
    // The ring hangs on a part of the appended torch, not on one of the body's own, so its link
    // must be found there too.
    ring->AttachToObject(object, "flame", AttachKind::Plain, AttachFlag::All);
    bench.RenderFrame(0.1f);

    EXPECT_FALSE(object->Amputate("root"));
    // The cut comes in the midst of a frame, when parts of the arm may already be in use for
    // drawing.
    bench.RenderFrame(0.1f, [&] { EXPECT_TRUE(object->Amputate("arm")); });
    bench.RenderFrame(0.1f);
    // The frame before and this move visit the parts that remain, and would run into a pointer to
    // a removed one.
    object->SetPositionFar({1, 0, 0});
    // The torch had no other user, so its model is gone. The ring lives on without a carrier, and
    // with the ball and the mover the object has lost its collision parts and its movable offset.
    EXPECT_EQ(BinaryFindModel("torch"), nullptr);
    EXPECT_EQ(ring->Carrier(), nullptr);
    EXPECT_FALSE(object->GetObjectFlags(ObjectFlag::HasCollisionParts));
    EXPECT_FALSE(object->SetAnimatedGobPositionOffset({}));
}

TEST(PartTree, AReferenceBecomesAnAttachedObjectThatCanBeSentElsewhere) {
    ObjectBench bench;
    bench.Add(BoxModel("spark"));
    Gob* target = bench.Make(OneNodeModel("target", kit::Dummy{}, "heart"), {4, 0, 0});
    Gob* beam =
        bench.Make({.name = "beam",
                    .nodes = {{.name = "end",
                               .content = kit::Reference{.model = "spark", .reattachable = true, .scale = 3},
                               .position = {0, 1, 0}}}});
    // The carried object bears the name of its model. The safe pointer shows at the end whether it
    // died with the beam.
    const SafePointer<Gob> spark = FindGob("spark");
    ASSERT_NE(spark, nullptr);
    EXPECT_EQ(spark->m_scale, 3);
    EXPECT_EQ(spark->GetScene(), bench.scene.get());
    ExpectNear(spark->GetPosition(), {0, 1, 0});

    // The beam also turns its z axis to the target, which lies along x.
    beam->ReattachReference(target, "heart");
    EXPECT_EQ(spark->Carrier(), target);
    ExpectNear(beam->GetOrientation() * zaxis, xaxis);
    // Without a target the spark returns to the beam.
    beam->ReattachReference(nullptr, nullptr);
    EXPECT_EQ(spark->Carrier(), beam);

    delete beam;
    EXPECT_EQ(spark, nullptr);
}

TEST(PartTree, ReferencesThatLeadInACircleEnd) {
    ObjectBench bench;
    // The different case of "HEN" must not hide the circle.
    bench.Add(OneNodeModel("egg", kit::Reference{.model = "HEN"}));
    const int before = g_nCountOfGobs;
    bench.Make(OneNodeModel("hen", kit::Reference{.model = "egg"}));
    // One hen and one egg are made; the egg's reference back to the hen is not followed.
    EXPECT_EQ(g_nCountOfGobs, before + 2);
}

TEST(PartTree, PrintsOneLineOfPlacesForEachLevelOfAClass) {
    ObjectBench bench;
    Gob* object = bench.Make({.name = "kinds",
                              .nodes = {{.name = "mesh", .content = kit::QuadMesh()},
                                        {.name = "light", .content = kit::ModelLight{}},
                                        {.name = "emitter", .content = kit::Emitter{}}}});
    for (const auto& [name, secondLine] : {std::pair{"mesh", "-> PartTriMesh: ([0-9]+, ){9}"},
                                           {"light", "PartLight: ([0-9]+, )+[0-9]+"},
                                           {"emitter", " -> PartEmitter: ([0-9]+, ){72}[0-9]+"}}) {
        // printMemory writes to the standard output, so the text has to be caught there.
        testing::internal::CaptureStdout();
        object->PartNamed(name)->printMemory();
        const std::string text = testing::internal::GetCapturedStdout();
        // The whole text must match, so another line or another count of numbers fails. The first
        // line has ten numbers, the mesh adds nine and the emitter 73. A field added to or taken
        // from the printing needs a change here.
        const std::regex form(std::string("Part: ([0-9]+, ){9}[0-9]+\n") + secondLine + "\n");
        EXPECT_TRUE(std::regex_match(text, form)) << text;
    }
}

} // namespace
