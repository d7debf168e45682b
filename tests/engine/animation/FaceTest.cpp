// Looking, speaking, and the runs that play through a table of keys.

#include "tests/engine/animation/Listener.h"
#include "tests/engine/support/MotionBench.h"
#include "tests/engine/support/NearVectors.h"

namespace {

// The keys of "talk" stand at multiples of this, so frame n is the pose at n / 24 s.
constexpr float Frame = 1.0f / 24;

// In "talk", frame 1 is an expression, frames 12 and 18 are mouth shapes, and frame 22 closes the lid.
kit::Model Talker() {
    const kit::Vec3 x{1, 0, 0};
    // The expression and the two mouth shapes move the jaw along different axes, so its position
    // shows the weight of each one separately.
    kit::ModelAnimation talk{
        .name = "talk",
        .tracks = {kit::PositionTrack(
                       "jaw", {{0, {}}, {Frame, x}, {12 * Frame, {0, 1, 0}}, {18 * Frame, {0, 0, 1}}}),
                   kit::OrientationTrack(
                       "jaw", {{0, {}}, {Frame, {}}, {12 * Frame, kit::Turn(x, 40)}, {18 * Frame, {}}}),
                   kit::NumberTrack("lid", "scale", {{0, 1}, {Frame, 1}, {22 * Frame, 3}}),
                   kit::OrientationTrack("FBeyeL", {{0, {}}}), kit::OrientationTrack("FBeyeR", {{0, {}}})},
        .visemeIndices = {{"lid", 22}}};
    return {
        .name = "talker",
        .nodes = {{.name = "neck", .position = {0, 0, 1}},
                  {.name = "head_bob", .parent = "neck"},
                  {.name = "jaw", .parent = "head_bob", .position = {0, 0, 5}},
                  {.name = "lid", .parent = "head_bob"},
                  {.name = "FBeyeL", .parent = "head_bob"},
                  {.name = "FBeyeR", .parent = "head_bob"}},
        .animations = {
            talk,
            {.name = "idle", .tracks = {kit::OrientationTrack("neck", {{0, {}}})}},
            {.name = "rise", .length = 2, .tracks = {kit::PositionTrack("lid", {{0, {}}, {2, {0, 0, 1}}})}}}};
}

class Face : public testing::Test {
protected:
    // This run stays in the background, which is why a count of one run later means that the
    // tested one has gone.
    Face() { Play(talker, "idle"); }

    Part& Named(const char* name) const { return *talker->PartNamed(name); }
    Gob* LookAt(const Vector& place, float easeTime = 0.5f) {
        Gob* target = bench.AddObject("talker", place);
        talker->BeginLookAtAnimate(target, "neck", "neck", -60, 200, easeTime, 10);
        return target;
    }

    MotionBench bench;
    Gob* talker = bench.Make(Talker());
};

TEST_F(Face, TurnsTowardItsTargetWithinTheLimits) {
    // Both necks sit 1 above their objects, so the offset between them equals the place. Forward
    // is y: {-1, 1, 0} gives yaw 45, while {1, -5, 0} would need about -169 and is cut to -60.
    // Straight down stops at -89, although the limit passed is 200.
    const struct {
        Vector place;
        float yaw, pitch;
    } cases[] = {{{-1, 1, 0}, 45, 0}, {{1, -5, 0}, -60, 0}, {{0, 2, 2}, 0, 45}, {{0, 0.001f, -5}, 0, -89}};
    for (const auto& [place, yaw, pitch] : cases) {
        LookAt(place, 0);
        bench.Step(0.3f);
        EXPECT_TRUE(IsTurned(Named("neck").m_orientation, YawPitchRoll(yaw, pitch, 0)));
    }
}

TEST_F(Face, EasesInAndLetsGoOfATargetThatLeavesOrDies) {
    // The look ends by request, by a target beyond the distance of 10, by its deletion, or by the
    // loss of the node looked at. The fade has to be the same for each.
    const std::function<void(Gob*)> endings[] = {[&](Gob*) { talker->EndLookAtAnimate(); },
                                                 [](Gob* target) {
                                                     target->SetPosition({0, 11, 0});
                                                 },
                                                 [](Gob* target) { delete target; },
                                                 [](Gob* target) { target->Amputate("neck"); }};
    Listener listener(talker);
    for (const auto& end : endings) {
        Gob* target = LookAt({-1, 1, 0});
        bench.Steps(2, 0.125f);
        // Half of the 0.5 s has passed, but the ease is quick at first: 1 - (1 - 0.5)^2 = 0.75 of
        // the 45 degrees.
        EXPECT_NEAR(Yaw(Named("neck").m_orientation), 45 * 0.75f, 1);
        bench.Step(0.3f);
        end(target);
        bench.Step(0.25f);
        // The step before the ending completed the turn to 45, and 0.25 s of the fade takes half
        // of it away.
        EXPECT_NEAR(Yaw(Named("neck").m_orientation), 22.5f, 0.1f);
        bench.Steps(2, 0.25f);
        EXPECT_NEAR(Yaw(Named("neck").m_orientation), 0, 0.1f);
        // Take empties the listener, so an exact match shows one event for each ending.
        EXPECT_EQ(listener.Take(), "doneLookAtAnimation");
        EXPECT_EQ(talker->m_lookAt, nullptr);
    }
}

TEST_F(Face, ScrubsThroughAnAnimationAndFadesOut) {
    // Both arrays hold fractions, the first of the 4 s of playing and the second of the
    // animation's length. After 1 s, a quarter of the way, the moment is 0.5 and the lid is at
    // height 0.5.
    const float keys[] = {0, 0.5f, 1}, moments[] = {0, 1, 0};
    talker->PlayOutOfOrderAnimation("rise", keys, moments, 3, 4);
    for (const float height : {0.5f, 1.0f, 0.5f, 0.0f}) {
        bench.Step(1);
        EXPECT_NEAR(Named("lid").m_position.z, height, 0.01f);
    }
    bench.Steps(3, 0.3f);
    EXPECT_EQ(talker->GetNumberAnimations(), 1);
}

TEST_F(Face, SpeaksWithMouthShapesOverItsExpression) {
    // The first key is at rest. The second has one shape in full, another by a fifth, and the lid closed.
    const float keys[] = {0, 1};
    const uint8_t visemes[] = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 127, 255, 191, 51, 0, 255, 0};
    // Seven angles belong to each key. They come out doubled, and yaw with its sign turned: the 10
    // for the head becomes yaw -20, and the 5 for the left eye becomes pitch 10.
    const float angles[] = {0, 0, 0, 0, 0, 0, 0, 0, 0, 10, 5, 0, 0, 15};
    talker->SetEmotionalState(1);
    talker->PlayWeightedOutOfOrderAnimation("talk", keys, visemes, angles, 2, 2, 6);

    bench.Step(0.5f);
    // A quarter of the 2 s gives the shapes weights of 0.25 and 0.05, added to the jaw's rest
    // height of 5. The expression blends in on its own and is halfway, hence x = 0.5.
    EXPECT_TRUE(IsAt(Named("jaw").m_position, {0.5f, 0.25f, 5.05f}));
    EXPECT_NEAR(Named("lid").m_scale, 1.5f, 0.001f);

    bench.Step(1.5f);
    EXPECT_TRUE(IsAt(Named("jaw").m_position, {1, 1, 5.2f}));
    // Offsets add up, but turns are averaged by weight: (40 * 1 + 0 * 0.2) / 1.2.
    EXPECT_NEAR(Pitch(Named("jaw").m_orientation), 40 / 1.2f, 0.1f);
    EXPECT_NEAR(Named("lid").m_scale, 3, 0.001f);
    EXPECT_TRUE(IsTurned(Named("head_bob").m_orientation, YawPitchRoll(-20, 0, 0)));
    EXPECT_TRUE(IsTurned(Named("FBeyeL").m_orientation, YawPitchRoll(0, 10, 0)));
    EXPECT_TRUE(IsTurned(Named("FBeyeR").m_orientation, YawPitchRoll(-30, 0, 0)));
}

TEST_F(Face, EyesThatTheGameHoldsTurnFromTheirRestPose) {
    const float keys[] = {0}, angles[] = {0, 0, 0, 0, 5, 0, 0};
    const uint8_t visemes[9] = {};
    talker->EnableControllingFrom("head_bob", false);
    talker->PlayWeightedOutOfOrderAnimation("talk", keys, visemes, angles, 1, 100, 6);
    bench.Steps(5, 0.5f);
    EXPECT_TRUE(IsTurned(Named("FBeyeL").m_orientation, YawPitchRoll(-10, 0, 0)));
}

TEST_F(Face, StopsOnlyTheSpeechThatIsPlaying) {
    const float keys[] = {0}, angles[] = {0, 0, 10, 0, 0, 0, 0};
    const uint8_t visemes[9] = {};
    talker->PlayWeightedOutOfOrderAnimation("talk", keys, visemes, angles, 1, 100, 6);
    Listener listener(talker);
    // A name that is not playing must leave the speech as it is.
    talker->StopOutOfOrderAnimation("rise");
    bench.Step(0.5f);
    talker->StopOutOfOrderAnimation("talk");
    bench.Steps(2, 0.125f);
    // Half of the 0.5 s fade has passed, so half of the yaw of -20 is left.
    EXPECT_NEAR(Yaw(Named("head_bob").m_orientation), -10, 0.1f);
    // Taking an eye away during the fade must not keep the run from finishing.
    talker->Amputate("FBeyeL");
    bench.Steps(3, 0.1f);
    EXPECT_EQ(listener.Take(), "donetalk");
}

TEST_F(Face, StopsALineThatBeganWhileTheLastOneFaded) {
    const float keys[] = {0}, angles[7] = {};
    const uint8_t visemes[9] = {};
    for (int line = 0; line < 2; ++line) {
        // The second line begins 0.05 s into the fade of the first. Both have the same name, so
        // the next stop must reach the new run and not the one already fading.
        talker->PlayWeightedOutOfOrderAnimation("talk", keys, visemes, angles, 1, 100, 6);
        bench.Step(0.05f);
        talker->StopOutOfOrderAnimation("talk");
        bench.Step(0.05f);
    }
    bench.Steps(3, 0.3f);
    // The line would last 100 s, so it can only be gone by now if the stop reached it.
    EXPECT_EQ(talker->GetAnimation("talk", nullptr, nullptr), nullptr);
}

} // namespace
