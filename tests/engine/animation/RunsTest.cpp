/*
 * Follows runs from the call that starts them to their last event, and checks the order in which
 * they are listed, blended and removed. The fixture makes an object whose "walk" moves it and
 * whose "up" and "out" hold the arm in one place, so a position tells which run is in effect and
 * how strongly. Listeners collect the events as text, or change the object from inside a callback.
 * Several tests delete the object that way, and nothing may use it afterwards.
 */
#include "engine/models/ModelRegistry.h"
#include "tests/engine/animation/Listener.h"
#include "tests/engine/support/MotionBench.h"
#include "tests/engine/support/NearVectors.h"

namespace {

using namespace AnimFlag;

// Key times are cut to 1/256 s.
constexpr float KeyRounding = 0.02f;

// One key holds the arm still for the whole run, and the transition of 1 s makes the blended share
// equal to the seconds passed.
kit::ModelAnimation Holding(std::string name, kit::Vec3 place) {
    return {.name = std::move(name), .tracks = {kit::PositionTrack("arm", {{0, place}})}, .transition = 1};
}

// "walk" carries the object 2 ahead in 2 s.
kit::Model Walker() {
    // The walk covers 1 unit in a second, so distance and time in the run are the same number.
    return {.name = "walker",
            .nodes = {{.name = "gob", .content = kit::GobNode{}}, {.name = "arm"}},
            .animations = {{.name = "walk",
                            .length = 2,
                            .tracks = {kit::PositionTrack("gob", {{0, {}}, {2, {0, 2, 0}}})},
                            .events = {{0, "lift"}, {1.5f, "step", -7}},
                            .movesObject = true},
                           Holding("up", {0, 0, 1}),
                           Holding("out", {1, 0, 0})}};
}

std::string RunNames(Gob* object) {
    std::string names;
    const char* name;
    // The name is only read after the call has returned true, and the first false ends the list.
    for (int i = 0; object->GetAnimationState(i, &name, nullptr, nullptr, nullptr, nullptr); i++)
        names += (i ? " " : "") + std::string(name);
    return names;
}

class Runs : public testing::Test {
protected:
    Vector Arm() const { return object->PartNamed("arm")->m_position; }

    MotionBench bench;
    Gob* object = bench.Make(Walker());
};

TEST_F(Runs, MoveTheObjectAndFireEventsInEveryWayOfPlaying) {
    struct Frame {
        float seconds;
        float travelled;
        const char* events;
    };
    // Each frame gives its seconds, the total distance and the events heard. A run begun at 5 s
    // starts at 5 - 2 * 2 = 1 and is at 1.25 after 0.25 s. The loop goes back as well: 1.25 + 1 =
    // 2.25 leaves the object at 0.25. Stopping jumps to the end, fires the events on the way and
    // reports the end one frame later.
    const struct {
        const char* name;
        std::function<void(Gob*)> play;
        std::vector<Frame> frames;
    } cases[] = {
        {"once",
         [](Gob* walker) { Play(walker, "WALK", NoFadeIn | PlayOnce); },
         {{1, 1, "startwalk lift"}, {0.75f, 1.75f, "step=-7"}, {1, 2, ""}, {1, 2, "donewalk"}}},
        {"blended in",
         [](Gob* walker) { walker->PlayAnimation("walk", 1, PlayOnce, 0, 1, nullptr); },
         {{0.5f, 0.25f, "startwalk lift"}, {0.25f, 0.625f, ""}, {0.5f, 1.25f, ""}}},
        {"queued",
         [](Gob* walker) {
             // The queued walk counts the whole of the 0.5 s frame in which it begins, while
             // "doneup" is only heard in the frame after.
             Play(walker, "up", NoFadeIn | PlayOnce), Play(walker, "walk", NoFadeIn | Queued);
         },
         {{0.75f, 0, "startup"}, {0.5f, 0.5f, "startwalk lift"}, {0.5f, 1, "doneup"}}},
        {"looped",
         [](Gob* walker) { Play(walker, "walk", NoFadeIn | LoopEvent); },
         {{1.25f, 1.25f, "startwalk lift"},
          {1, 0.25f, "loopwalk step=-7 lift"},
          {2.5f, 0.75f, "loopwalk lift step=-7"}}},
        {"reversed",
         [](Gob* walker) { Play(walker, "walk", NoFadeIn | PlayOnce, -1); },
         {{0.25f, 1.75f, "startwalk"}, {1, 0.75f, "step=-7"}, {1, 0, "lift"}, {1, 0, "donewalk"}}},
        {"begun past its length",
         [](Gob* walker) { Play(walker, "walk", NoFadeIn, 1, 5); },
         {{0.25f, 1.25f, "startwalk"}}},
        {"stopped",
         [](Gob* walker) { Play(walker, "walk"), Play(walker, "walk", Stop); },
         {{0.1f, 2, "startwalk lift step=-7"}, {0.1f, 2, "donewalk"}}},
        {"frozen",
         [](Gob* walker) { Play(walker, "walk", NoFadeIn, 1, 1), Play(walker, "current", KeepGobPart, 0); },
         {{1, 1, "startwalk startwalk"}, {1, 1, ""}}},
    };
    for (const auto& [name, play, frames] : cases) {
        SCOPED_TRACE(name);
        Gob* walker = bench.AddObject("walker", {5, 0, 0});
        walker->SetForceAnimate(true);
        // The yaw of 90 turns forward from y to -x, so the distance is subtracted from the
        // starting x of 5.
        walker->SetOrientation(YawPitchRoll(90, 0, 0));
        // Registered before the play call, since the start event would otherwise be missed.
        Listener listener(walker);
        play(walker);
        for (const Frame& frame : frames) {
            bench.Step(frame.seconds);
            EXPECT_TRUE(IsAt(walker->GetPosition(), {5 - frame.travelled, 0, 0}, KeyRounding));
            EXPECT_EQ(listener.Take(), frame.events);
        }
    }
}

TEST_F(Runs, BlendFromThePresentPoseInEitherDirection) {
    for (const float speed : {1.0f, -1.0f}) {
        Play(object, "up");
        bench.Step(0.1f);
        Play(object, "out", 0, speed);
        // The old run has already left the list, so the blend works from the pose that it left
        // behind.
        EXPECT_EQ(RunNames(object), "out");
        bench.Step(0.25f);
        // A quarter of the 1 s blend has passed: a quarter of "out" and three quarters of "up".
        // Playing backward must not reverse the blend.
        EXPECT_TRUE(IsAt(Arm(), {0.25f, 0, 0.75f}));
        bench.Steps(3, 0.25f);
        EXPECT_TRUE(IsAt(Arm(), {1, 0, 0}));
    }
}

TEST_F(Runs, KeepTheirPlacesAsLayersQueuesAndSynchronizedRuns) {
    Play(object, "walk");
    bench.Step(0.5f);
    Play(object, "up", Layer | Replaceable | NoFadeIn);
    Play(object, "out", Queued);
    // The layer is listed before the base run, with the queued run between them.
    EXPECT_EQ(RunNames(object), "up out walk");
    Play(object, nullptr, RemoveQueued);
    // The layer below was marked as replaceable, so this one takes its place and does not stack on
    // it.
    Play(object, "out", Layer | NoFadeIn);
    bench.Step(0);
    EXPECT_EQ(RunNames(object), "out walk");

    Play(object, "out", Remove);
    Play(object, "up", Synchronize);
    float time = 0;
    object->GetAnimation("up", &time, nullptr);
    // The synchronized run takes over the 0.5 s that the walk has reached and does not begin at 0.
    EXPECT_FLOAT_EQ(time, 0.5f);
    EXPECT_EQ(RunNames(object), "up walk");
    bench.Steps(3, 0.6f);
    // The walk stands at 0.5 + 1.8 = 2.3 s, past its length of 2, and has left the list.
    EXPECT_EQ(RunNames(object), "up");
}

TEST_F(Runs, IgnoreNewRunsWhileAllAreStopped) {
    Play(object, "up");
    // The reaction runs while everything is being stopped, so its attempt to play must have no
    // effect. The flag for that state has to be down again afterwards.
    const Listener listener(object, "doneup", [&](auto&) { Play(object, "out"); });
    Play(object, "NULL");
    EXPECT_EQ(RunNames(object), "");
    EXPECT_FALSE(g_bPlayAnimationNullCalled);
}

TEST_F(Runs, TellWhyPlayingFailed) {
    const auto failureOf = [&](const char* name, const std::function<void()>& onDone) {
        // Starting another animation ends this run and calls the reaction from inside
        // PlayAnimation, which then finds its new run or its object gone.
        Play(object, "up");
        const Listener listener(object, "doneup", [&](auto&) { onDone(); });
        int failure = 0;
        EXPECT_EQ(object->PlayAnimation(name, 1, 0, 0, 0, &failure), 0);
        return failure;
    };
    EXPECT_EQ(failureOf("missing", [] {}), PlayError::NotFound);
    EXPECT_EQ(failureOf("out", [&] { Play(object, "walk"); }), PlayError::RunDeleted);
    // This one comes last because the object no longer exists after it.
    EXPECT_EQ(failureOf("out", [&] { delete object; }), PlayError::ObjectDeleted);
}

TEST_F(Runs, SurviveWhateverACallbackDeletes) {
    const std::function<void(Gob*)> deeds[] = {
        [](Gob* walker) { delete walker; },
        [](Gob* walker) { Play(walker, nullptr); },
        [](Gob* walker) { Play(walker, "out"); },
        [](Gob* walker) { walker->Amputate("gob"); },
        [&](Gob* walker) { walker->BeginLookAtAnimate(object, "arm", "arm", 60, 60, 1, 10); },
    };
    for (const char* event :
         {"startwalk", "lift", "step", "loopwalk", "doneup", "donewalk", "doneLookAtAnimation"}) {
        // Every deed meets every event, 7 * 5 = 35 pairs, each with a fresh object, since a deed
        // may destroy it.
        for (const auto& deed : deeds) {
            SCOPED_TRACE(event);
            const SafePointer<Gob> walker = bench.AddObject("walker");
            bool done = false;
            const Listener listener(walker, event, [&](auto&) {
                // The mark is set before the deed runs, so a deed that raises the same event again
                // does not enter itself.
                if (!std::exchange(done, true))
                    deed(walker);
            });
            walker->BeginLookAtAnimate(object, "arm", "arm", 60, 60, 1, 10);
            Play(walker, "up", PlayOnce);
            Play(walker, "walk", Queued | LoopEvent);
            bench.Steps(6, 0.7f);
            // The looping walk does not end by itself, so this is what brings "donewalk" when the
            // walk is still there.
            if (walker)
                Play(walker, nullptr);
            EXPECT_TRUE(done);
        }
    }
}

TEST_F(Runs, CallEachCallbackOnceNewestFirstWhileTheListChanges) {
    std::string order;
    std::optional<Listener> late;
    Listener a(object, "Land", [&](auto&) { order += "a"; });
    Listener b(object, "Land", [&](auto&) { order += "b"; });
    const Listener other(object, "jump", [&](auto&) { order += "j"; });
    Listener c(object, "Land", [&](auto&) {
        order += "c";
        // The reaction takes out a listener whose turn is still to come, then itself, and adds a
        // new one. The walk through the list must skip the first, survive the second and leave the
        // third for a later event.
        b.Leave();
        c.Leave();
        late.emplace(object, "land", [&](auto&) { order += "l"; });
        object->DoStringEvent("jump", nullptr);
    });
    object->DoStringEvent("land", nullptr);
    // The newest is called first: c, then j from the event raised inside it, then a. The names
    // match although one is written "Land" and the other "land".
    EXPECT_EQ(order, "cja");
}

TEST_F(Runs, ComeFromTheModelThenAddInsThenSupermodelsWithTheirScales) {
    kit::Model base = Walker();
    base.name = "base";
    kit::Model child{.name = "child", .nodes = base.nodes, .animations = {Holding("own", {0, 1, 0})}};
    child.supermodel = &base;
    child.animationScale = 2;
    bench.Add(base);
    bench.Add(kit::Model{.name = "low", .nodes = base.nodes, .animations = {Holding("up", {0, 0, 3})}});
    bench.Add(kit::Model{.name = "high", .nodes = base.nodes, .animations = {Holding("up", {0, 0, 4})}});
    object = bench.Make(child);
    const auto armAfter = [&](const char* name) {
        // NeverReuse makes the name be looked up again, which matters once the add-ins have
        // changed.
        Play(object, name, NoFadeIn | NeverReuse);
        bench.Step(0.1f);
        return Arm();
    };

    EXPECT_TRUE(IsAt(armAfter("own"), {0, 1, 0}));
    // The supermodel's height of 1 is doubled by the child's scale, while the child's own
    // animation above stays as written.
    EXPECT_TRUE(IsAt(armAfter("up"), {0, 0, 2}));
    EXPECT_FALSE(object->LoadAddInAnimations("missing", 0));
    // The higher number wins, although "low" is loaded later. The result below is 4 * 2 = 8.
    ASSERT_TRUE(object->LoadAddInAnimations("high", 5) && object->LoadAddInAnimations("low", 1));
    EXPECT_TRUE(IsAt(armAfter("up"), {0, 0, 8}));
    object->SetOverrideAnimScale(0.5f);
    bench.Step(0.1f);
    // The override replaces the scale of 2 and is not multiplied with it: 4 * 0.5 = 2.
    EXPECT_TRUE(IsAt(Arm(), {0, 0, 2}));

    object->RemoveAddInAnimations("high");
    // The run used keys of the removed model, so it has to go before that model does.
    EXPECT_EQ(RunNames(object), "");
    EXPECT_EQ(BinaryFindModel("high"), nullptr);
    EXPECT_TRUE(IsAt(armAfter("up"), {0, 0, 1.5f}));

    const Listener listener(object, "doneup", [&](auto&) { delete object; });
    // Null removes the remaining add-ins. That ends the run and deletes the object halfway
    // through, yet the model must still be released.
    object->RemoveAddInAnimations(nullptr);
    EXPECT_EQ(BinaryFindModel("low"), nullptr);
}

TEST_F(Runs, OnlyAdvanceOutOfViewAndOnlyOnceInAFrame) {
    object->SetForceAnimate(false);
    Play(object, "up");
    bench.Step(0.1f);
    Listener listener(object);
    Play(object, "walk");
    object->DisableInViewVolume();
    bench.Step(0.5f);
    // A second call in the same frame must add nothing, or the time below would be 1.
    bench.scene->Animate(0.5f, true);

    float time = 0;
    object->GetAnimation("walk", &time, nullptr);
    EXPECT_NEAR(time, 0.5f, 1e-5f);
    EXPECT_EQ(listener.Take(), "doneup startwalk lift");
    // Out of view the run kept its time and fired its events, but the object was not moved.
    EXPECT_TRUE(IsAt(object->GetPosition(), {}));

    object->EnableInViewVolume();
    object->AnimateExternal(0.5f);
    // The walk reaches 1 s here, so the object also makes up the half second that passed out of
    // view.
    EXPECT_TRUE(IsAt(object->GetPosition(), {0, 1, 0}, KeyRounding));
}

} // namespace
