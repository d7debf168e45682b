/*
 * Checks what an object does to the things around it as it is named, scaled, attached, faded by
 * distance and deleted. Each test builds its own ObjectBench, makes objects from small kit models
 * and compares names, counts, scales or alphas. SafePointer serves as the witness of a deletion,
 * since it turns null when its object dies. Where an event is to delete something, the action is a
 * local std::function registered by address, so it is declared before the event can fire and must
 * outlast the object that holds it.
 */
#include "ObjectBench.h"
#include "engine/animation/CZypBehavior.h"
#include "engine/backend/BufferPools.h"
#include "engine/materials/MaterialLibrary.h"
#include "engine/models/ModelRegistry.h"

namespace {

TEST(ObjectLife, NamesAreMadeUniqueAndCut) {
    ObjectBench bench;
    const std::string long31(31, 'x');
    // Names are compared without regard to case, so "DOOR" collides with "door" and gets 1, and
    // the next "door" gets 2. "scene" is taken before the test makes any object. A name of 33
    // characters is cut to 31.
    const std::pair<std::string, std::string> cases[] = {
        {"door", "door"}, {"DOOR", "DOOR1"}, {"door", "door2"}, {"scene", "scene1"}, {long31 + "yz", long31},
    };
    // The earlier objects must stay alive, for a name is taken only as long as its owner exists.
    std::vector<std::unique_ptr<Gob>> objects;
    for (const auto& [wanted, given] : cases) {
        objects.push_back(std::make_unique<Gob>(wanted.c_str()));
        EXPECT_EQ(objects.back()->GetName(), given);
        EXPECT_EQ(FindGob(given.c_str()), objects.back().get());
    }
    // Removing DOOR1 frees that name alone; door2 isn't renumbered.
    objects[1].reset();
    EXPECT_EQ(FindGob("door1"), nullptr);
    EXPECT_EQ(FindGob("Door2"), objects[2].get());
    // A missing model yields null and must not leave a half-made object behind under the wanted
    // name.
    EXPECT_EQ(NewCZypObject("missing", "ghost"), nullptr);
    EXPECT_EQ(FindGob("ghost"), nullptr);
}

TEST(ObjectLife, TheLastObjectOfAModelTakesEverythingWithIt) {
    ObjectBench bench;
    bench.AddPlainMaterial(1, "red", 0xFFFF0000);
    bench.Add(BoxModel("hat", 1));
    const kit::Model grandparent = SkinnedQuadModel("a", 1);
    // Neither b nor the later c declares an animation, so "move" has to be found in a, two
    // supermodels up from the object.
    const kit::Model parent{.name = "b", .nodes = {grandparent.nodes[0]}, .supermodel = &grandparent};
    bench.Add(grandparent);
    bench.Add(parent);
    // What the first frame sets up is thereby part of the count taken before.
    bench.RenderFrame();

    // The tuple holds the numbers of models, parts, meshes, objects, materials and buffer pools,
    // so one comparison shows a leak in any of them.
    const auto census = [] {
        return std::tuple(Models().count, countpart, counttrimesh, gobs.count, g_pMaterialLibrary->GetCount(),
                          ZypDirectX::RequestPoolManager::GetRef().CountPools());
    };
    const auto before = census();
    Gob* object = bench.Make({.name = "c", .nodes = {grandparent.nodes[0]}, .supermodel = &parent});
    ASSERT_TRUE(object->Append("hat", "bone"));
    ASSERT_TRUE(object->SetLocalMaterial(1u));
    ASSERT_TRUE(object->PlayAnimation("move", 1, 2, 0, -1, nullptr));
    bench.Step(0.5f);
    // The bone has moved by now, so the object is deleted with its animation, appended model and
    // own material in use.
    EXPECT_NEAR(WorldPositionOf(object, "mesh").z, 1, 0.01f);

    delete object;
    EXPECT_EQ(census(), before);
}

TEST(ObjectLife, AnObjectMayBeDeletedFromAnyOfItsEvents) {
    struct Case {
        ZyphraEvent event;
        void (*cause)(Gob& object, Gob& other);
    };
    // The other object gets values that differ from the defaults, and AttachFlag::All hands them
    // on. One attachment thus causes five of the events below, each in the midst of the attaching.
    constexpr auto attach = [](Gob& object, Gob& other) {
        other.SetAnimationSpeed(2);
        other.SetBaseAnimationSpeed(2, true);
        other.SetModAlpha(0.5f);
        object.AttachToObject(&other, "mesh", AttachKind::Plain, AttachFlag::All);
    };
    const Case cases[] = {
        {ZyphraEvent::Moved, attach},
        {ZyphraEvent::SceneChanged, attach},
        {ZyphraEvent::AnimationSpeedChanged, attach},
        {ZyphraEvent::BaseAnimationSpeedChanged, attach},
        {ZyphraEvent::ModAlphaChanged, attach},
        {ZyphraEvent::PartTreeProcessed, [](Gob& object, Gob&) { object.Append("box", "mesh"); }},
        {ZyphraEvent::EnteredView,
         [](Gob& object, Gob&) {
             // Leaving the view volume first makes the enabling a fresh entry, which fires the
             // event.
             object.DisableInViewVolume();
             object.EnableInViewVolume();
         }},
    };

    ObjectBench bench;
    bench.LookDown();
    bench.Add(BoxModel("box"));
    for (const Case& c : cases) {
        // The victim is once the object that fires the event and once the one it is being attached
        // to.
        for (const bool otherDies : {false, true}) {
            SCOPED_TRACE(testing::Message() << static_cast<int>(c.event) << (otherDies ? ", the other" : ""));
            Gob *object = bench.AddObject("box"), *other = bench.AddObject("box");
            const SafePointer<Gob> victim = otherDies ? other : object;
            // Destruction can fire the same event again. Without the check of IsBeingDestroyed the
            // action would delete its victim a second time.
            std::function<void()> kill = [&] {
                if (victim && !victim->IsBeingDestroyed())
                    delete victim;
            };
            On(object, c.event, kill);
            c.cause(*object, *other);
            // This also proves that the event was fired at all.
            EXPECT_EQ(victim, nullptr);
            // A frame walks through the scene, where a pointer left to the victim would be used.
            bench.RenderFrame(0.1f);
            // The survivor goes before kill leaves its scope, because the registration holds just
            // the address of that function.
            delete (otherDies ? object : other);
        }
    }
}

TEST(ObjectLife, AnAmputatedReferenceMayTakeItsOwnerAlong) {
    ObjectBench bench;
    bench.Add(BoxModel("spark"));
    const SafePointer<Gob> owner =
        bench.Make({.name = "staff",
                    .nodes = {{.name = "head"},
                              {.name = "end", .content = kit::Reference{.model = "spark"}, .parent = "head"},
                              {.name = "smoke", .content = kit::Emitter{}, .parent = "head"},
                              {.name = "flag", .content = HangingCloth(), .parent = "head"}}});
    // The spark dies while Amputate is still at work on the owner, and its event deletes that
    // owner. Amputate must therefore finish, and still return true, without touching the object
    // again.
    std::function<void()> kill = [&] { delete owner; };
    On(FindGob("spark"), ZyphraEvent::Destroyed, kill);
    EXPECT_TRUE(owner->Amputate("head"));
    EXPECT_EQ(owner, nullptr);
    EXPECT_EQ(BinaryFindModel("staff"), nullptr);
}

TEST(ObjectLife, AScaleIsABaseTimesAFactorAndReachesAttachedObjects) {
    ObjectBench bench;
    Gob *a = bench.Make(BoxModel("box")), *b = bench.AddObject("box");
    b->SetObjectScale(0.5f, true);
    b->AttachToObject(a, "mesh", AttachKind::Plain, 0);
    // Attaching anew replaces the first attachment, so the carrier's scale must not be counted
    // twice.
    b->AttachToObject(a, "root", AttachKind::Plain, 0);
    a->SetObjectScale(3, false);
    a->SetObjectScale(2, true);
    // The two values are kept apart by the flag: 3 times 2 is 6. Setting the unflagged one to 2
    // replaces the 3 and gives 4. The attached object has its own 0.5 times the carrier's 4, which
    // is 2, although no attach flag was given.
    EXPECT_EQ(a->m_scale, 6);
    a->SetObjectScale(2, false);
    EXPECT_EQ(a->m_scale, 4);
    EXPECT_EQ(b->m_scale, 2);

    // A zero wipes out the other value too: the following 5 gives 5, not 5 times 2.
    a->SetObjectScale(0, true);
    a->SetObjectScale(5, true);
    EXPECT_EQ(a->m_scale, 5);
}

TEST(ObjectLife, ObjectsMayBeAttachedToEachOther) {
    ObjectBench bench;
    bench.LookDown();
    Gob *a = bench.Make(BoxModel("box")), *b = bench.AddObject("box");
    a->AttachToObject(b, "mesh", AttachKind::Plain, AttachFlag::All);
    // This closes the circle. Passing on a scale and drawing a frame must both come to an end, and
    // the 2 must not return to its origin as a 4.
    b->AttachToObject(a, "mesh", AttachKind::Plain, AttachFlag::All);
    a->SetObjectScale(2, true);
    bench.RenderFrame(0.1f);
    EXPECT_EQ(a->m_scale, 2);
    EXPECT_EQ(b->m_scale, 2);
}

TEST(ObjectLife, AFailedAttachmentMovesTheObjectOrDropsItsBehavior) {
    ObjectBench bench;
    Gob *carrier = bench.Make(BoxModel("box"), {3, 0, 0}), *object = bench.AddObject("box");
    CZypBehavior* own = new CZypBehavior(object);
    object->SetBehavior(own, true);

    // An unknown kind fails late: the object already stands where the carrier is and keeps its
    // behavior. An unknown part, below, costs it the behavior.
    EXPECT_EQ(object->AttachToObject(carrier, "mesh", 7, 0), nullptr);
    ExpectNear(object->GetPosition(), {3, 0, 0});
    EXPECT_EQ(object->GetBehavior(BehaviorType::Any), own);
    EXPECT_EQ(object->AttachToObject(carrier, "nothing", AttachKind::Plain, 0), nullptr);
    EXPECT_EQ(object->GetBehavior(BehaviorType::Any), nullptr);
}

TEST(ObjectDetail, CharactersFadeWithDistanceAndTakeTheirWeaponsAlong) {
    ObjectBench bench;
    Gob *figure = bench.Make(BoxModel("figure")), *weapon = bench.Make(BoxModel("weapon"));
    figure->SetAsCharacter();
    weapon->AttachToObject(figure, "mesh", AttachKind::Plain, 0);
    const auto alphaAt = [&](float distance) {
        bench.camera->SetPosition({0, 0, distance + 1});
        // Both calls go to the weapon, yet the figure's distance is updated as well, so an
        // attached object leads to its carrier. The distance comes first because the level of
        // detail is reckoned from it.
        weapon->CalculateDistance(bench.camera.get());
        weapon->CalculateLOD();
        return weapon->GetTotalAlpha();
    };

    // The camera is at z = 0.5 here, within the figure's box, where the distance is 0 and not
    // negative.
    EXPECT_EQ(alphaAt(-0.5f), 1);
    EXPECT_EQ(figure->ISRGetDistance(), 0);
    EXPECT_FLOAT_EQ(alphaAt(20), 0.5f);
    EXPECT_TRUE(weapon->ISRIsTransparent());
    EXPECT_EQ(alphaAt(30), 0);
    // The distances are static and count for the figure at once: at 20 its alpha rises from 0.5 to
    // 0.875.
    CZypRenderOptions::SetCharacterFadeDistance(16, 24);
    EXPECT_FLOAT_EQ(alphaAt(20), 0.875f);
    CZypRenderOptions::SetCharacterFadeDistance(16, 12);
    figure->SetLODFadingEnabled(false);
    EXPECT_EQ(alphaAt(100), 1);
}

TEST(ObjectDetail, WhoeverFadesBeforeTheCameraKeepsTheEffectsOnHim) {
    ObjectBench bench;
    kit::Model glow = BoxModel("glow");
    glow.flags = kit::Model::Effect;
    Gob *figure = bench.Make(BoxModel("figure")), *weapon = bench.Make(BoxModel("weapon"));
    Gob* effect = bench.Make(glow);
    weapon->AttachToObject(figure, "mesh", AttachKind::Plain, 0);
    effect->AttachToObject(weapon, "mesh", AttachKind::Plain, 0);
    // The first alpha is for the figure and what it carries, the second for models flagged as
    // effects. The effect hangs two steps away, on the weapon, and asking it alone settles the
    // alphas of both.
    figure->SetNearAlpha(0.25f, 0.75f);
    effect->CalculateLOD();
    EXPECT_EQ(weapon->GetTotalAlpha(), 0.25f);
    EXPECT_EQ(effect->GetTotalAlpha(), 0.75f);
}

TEST(ObjectDetail, LargeObjectsKeepTheirDetailFartherAway) {
    ObjectBench bench;
    // Three equal sides of 3.52 / sqrt(3) have a diagonal of 3.52. For a box of this size a
    // distance of 100 from its top counts as 50.
    Gob* object = bench.Make(BoxModel("box", -1, 3.52f / std::sqrt(3.0f)));
    bench.camera->SetPosition({0, 0, 100 + object->m_looseBoxMax.z});
    object->CalculateDistance(bench.camera.get());
    object->CalculateLOD();
    EXPECT_NEAR(object->GetLODDistance(), 50, 0.01f);
}

TEST(ObjectDetail, ABillboardTurnsToTheCameraAboutItsAxes) {
    ObjectBench bench;
    Gob* object =
        bench.Make(OneNodeModel("sign", kit::GobNode{.billboard = true, .billboardAxis = {1, 1, 0}}));
    // The camera is also 3 higher than the sign, but the sign turns about z alone: its y axis
    // swings round to x and its z axis stays upright.
    bench.camera->SetPosition({5, 0, 3});
    object->BillBoard(bench.camera.get());
    ExpectNear(object->GetOrientation() * yaxis, xaxis);
    ExpectNear(object->GetOrientation() * zaxis, zaxis);
}

} // namespace
