/*
 * Attaches objects to a part of another object, or lets a camera follow one, and checks where they
 * end up and what happens when either side changes or dies. The fixture registers one model, whose
 * hand can be lifted by an animation, and Attach() hangs further objects of that model on the
 * hand. Tests change the target, advance the bench and read the attached objects; safe pointers
 * tell whether an object has been deleted.
 */
#include "engine/animation/CZypBehaviorAttach.h"
#include "tests/engine/animation/Listener.h"
#include "tests/engine/support/MotionBench.h"
#include "tests/engine/support/NearVectors.h"

namespace {

class Behaviors : public testing::Test {
protected:
    // Makes a new object of the fixture's model, so it has a hand of its own and can be a target
    // in turn.
    Gob* Attach(Gob* target, int kind = AttachKind::Plain, int flags = 0) {
        Gob* object = bench.AddObject("carrier");
        object->AttachToObject(target, "hand", kind, flags);
        return object;
    }

    // Must come before carrier, whose initializer uses it and registers the model that AddObject()
    // asks for by name.
    MotionBench bench;
    Gob* carrier = bench.Make({.name = "carrier",
                               .nodes = {{.name = "hand", .position = {1, 0, 0}}},
                               .animations = {{.name = "lift",
                                               .tracks = {kit::PositionTrack("hand", {{0, {0, 0, 2}}})},
                                               .events = {{0, "lifted"}}}}});
};

TEST_F(Behaviors, HoldEachKindOfAttachmentToThePartWithoutLag) {
    const Quaternion turned = YawPitchRoll(90, 0, 0);
    const struct {
        int kind;
        const char* message;
        Pose expected;
    } cases[] = {
        {AttachKind::Plain, "m_vTranslation 5 0 0", {{0, 1, 2}, turned}},
        {AttachKind::Translate, "M_VTRANSLATION 5 0 0", {{0, 6, 2}, turned}},
        {AttachKind::Rotate, "m_vRotation 30 0 45", {{0, 1, 2}, YawPitchRoll(135, 30, 0)}},
        {AttachKind::NoOrientation, "", {{0, 1, 2}, {}}},
    };
    std::vector<Gob*> objects;
    for (const auto& [kind, message, expected] : cases)
        objects.emplace_back(Attach(carrier, kind))->BehaviorMessage(message);
    // The target turns and starts its animation after the attaching, so the very first step
    // already has to show both.
    carrier->SetOrientation(turned);
    Play(carrier, "lift");
    for (int frame = 0; frame < 2; frame++) {
        bench.Step(0.1f);
        for (size_t i = 0; i < objects.size(); i++) {
            EXPECT_TRUE(IsAt(objects[i]->GetPosition(), cases[i].expected.position)) << i;
            EXPECT_TRUE(IsTurned(objects[i]->GetOrientation(), cases[i].expected.orientation)) << i;
        }
    }
}

TEST_F(Behaviors, PassChangesOfTheTargetOn) {
    carrier->SetObjectScale(2, true);
    Gob* plain = Attach(carrier);
    Gob* following = Attach(carrier, AttachKind::Plain, AttachFlag::All);
    // Hangs on another attached object, so changes must travel two links to reach it.
    Gob* second = Attach(following, AttachKind::Plain, AttachFlag::All);
    carrier->SetAnimationSpeed(3);
    carrier->SetBaseAnimationSpeed(0.5f, true);
    carrier->SetModAlpha(0.25f);
    carrier->SetColorShifting({1, 0, 0}, 0.5f, true);
    carrier->AttachToScene(nullptr, AttachFlag::All);

    // 3 * 0.5 * 0.25 = 0.375, exact in binary. The object without flags keeps 1 for all three, but
    // still takes over scale, colour and scene.
    EXPECT_EQ(second->GetAnimationSpeed() * second->GetBaseAnimationSpeed() * second->GetModAlpha(), 0.375f);
    EXPECT_EQ(plain->GetAnimationSpeed() * plain->GetBaseAnimationSpeed() * plain->GetModAlpha(), 1);
    for (Gob* object : {plain, second}) {
        EXPECT_EQ(object->m_scale, 2);
        EXPECT_EQ(object->m_colorAlpha, 0.5f);
        EXPECT_EQ(object->GetScene(), nullptr);
    }
}

TEST_F(Behaviors, EndWhenTheTargetOrItsPartIsGone) {
    for (const bool amputate : {false, true}) {
        Gob* target = bench.AddObject("carrier");
        const SafePointer<Gob> staying = Attach(target);
        const SafePointer<Gob> dying = Attach(target, AttachKind::Translate);
        // Just this one dies with its parent. The other loses its behavior and stays where the
        // hand last was.
        dying->BehaviorMessage("diewithoutparent TRUE");
        if (amputate)
            target->Amputate("hand");
        else
            delete target;
        bench.Step(0.1f);
        staying->AnimateExternal(0.1f);
        EXPECT_FALSE(dying);
        EXPECT_EQ(staying->GetBehavior(BehaviorType::Any), nullptr);
        EXPECT_TRUE(IsAt(staying->GetPosition(), {1, 0, 0}));
    }
}

TEST_F(Behaviors, KeepTheTargetsListRightThroughReattachingAndRings) {
    const SafePointer<Gob> object = Attach(carrier);
    // Attaching again to the same target replaces the old entry instead of adding a second.
    object->AttachToObject(carrier, "hand", AttachKind::Rotate, AttachFlag::All);
    EXPECT_EQ(carrier->m_attachments.count, 1);

    // Closes a ring: each object is now attached to the other and passes changes on. The calls
    // below must still return, and deleting one must clear it from the other's list.
    carrier->AttachToObject(object, "hand", AttachKind::Plain, AttachFlag::All);
    EXPECT_EQ(carrier->GetScene(), bench.scene.get());
    object->SetColorShifting({1, 0, 0}, 0.5f, true);
    bench.Step(0.1f);
    delete object.Get();
    EXPECT_EQ(carrier->m_attachments.count, 0);
}

TEST_F(Behaviors, SurviveACallbackOfTheTargetThatDeletesEitherObject) {
    for (const bool deleteTarget : {false, true}) {
        Gob* target = bench.AddObject("carrier");
        const SafePointer<Gob> object = Attach(target, AttachKind::Rotate);
        object->BehaviorMessage("diewithoutparent 1");
        Play(target, "lift");
        const Listener listener(target, "lifted",
                                [&](auto&) { delete (deleteTarget ? target : object.Get()); });
        // Nothing else advances the target here, so its event fires inside this call and the
        // object or its target disappears while the call is running. The object is gone both
        // times: deleted directly, or because it dies without its parent.
        object->AnimateExternal(0.1f);
        EXPECT_FALSE(object);
    }
}

TEST_F(Behaviors, LetACameraOrbitOnASpring) {
    Camera& camera = *bench.camera;
    camera.SetFollow(carrier);
    // An unknown name and a value that is no number are mixed in, and must not disturb the others.
    for (const char* message : {"offset 0 0 0", "dist 0", "pitch 90", "turn 90", "nonsense 1", "spring x"})
        camera.BehaviorMessage(message);
    carrier->SetPosition({8, 0, 0});
    bench.Steps(10, 0.1f);
    EXPECT_TRUE(IsAt(camera.GetPosition(), {4, 0, 0}));
    // 90 times one step of 0.1 is 9; a turn that lasted all ten steps would give 90.
    EXPECT_FLOAT_EQ(camera.GetYaw(), 9);

    for (const char* message : {"clampyaw 1", "maxyaw 90", "yaw 150", "dist 8", "speed 2", "spring 100"})
        camera.BehaviorMessage(message);
    bench.Step(1);
    EXPECT_TRUE(IsAt(camera.GetPosition(), {12, 0, 0}));
    EXPECT_TRUE(IsAt(camera.GetLookDir(), -xaxis));

    // Losing the followed object must end the camera's behavior at the next step.
    delete carrier;
    bench.Step(0.1f);
    EXPECT_EQ(camera.GetBehavior(BehaviorType::Any), nullptr);
}

} // namespace
