/*
 * Checks how key tables become poses, by making a model with one animation, freezing a run at a
 * chosen time and reading the parts. Most of the tests go through the fixture's Make and PoseAt,
 * which rely on the animation being called "a". The rest let a run move on, to follow the keys it
 * passes, the parts it keeps together or the texture coordinates it scrolls. One test edits the
 * bytes of a written model to get links that the writer does not produce.
 */
#include "engine/backend/BufferPools.h"
#include "engine/models/MdlNodeTriMesh.h"
#include "engine/objects/PartLight.h"
#include "engine/objects/PartTriMesh.h"
#include "tests/engine/support/MotionBench.h"
#include "tests/engine/support/NearVectors.h"

#include <cstring>

namespace {

class Keys : public testing::Test {
protected:
    // A model of its own with the animation "a".
    Gob* Make(std::vector<kit::ModelNode> nodes, std::vector<kit::Track> tracks,
              std::string animationRoot = {}) {
        return bench.Make({.name = "model" + std::to_string(m_models++),
                           .nodes = std::move(nodes),
                           .animations = {{.name = "a", .length = 4, .tracks = std::move(tracks)}},
                           .animationRoot = std::move(animationRoot)});
    }

    void PoseAt(Gob* object, float time) {
        // Speed 0 keeps the run at the given time while the step applies its pose. Without
        // NoFadeIn the pose would be mixed with the one before, and NeverReuse makes a repeated
        // call start a new run at its own time.
        Play(object, "a", AnimFlag::NoFadeIn | AnimFlag::NeverReuse, 0, time);
        bench.Step(0.1f);
    }

    MotionBench bench;

private:
    int m_models = 0;
};

TEST_F(Keys, AreHeldOutsideTheirRangeAndInterpolatedWithin) {
    // A bezier key holds its value, then the offsets of its incoming and outgoing controls. The
    // curve here has the points 1, 1 + 4 = 5, 3 + 8 = 11 and 3, so halfway it is (1 + 15 + 33 + 3)
    // / 8 = 6.5.
    const kit::Track bezier{
        .node = "bone", .attribute = "scale", .keys = {{1, {1, 0, 4}}, {3, {3, 8, 0}}}, .bezier = true};
    // Position keys are added to the place of the node, so x stays 10 throughout.
    Gob* object =
        Make({{.name = "bone", .position = {10, 0, 0}}},
             {kit::PositionTrack("bone", {{1, {0, 1, 0}}, {2, {0, 3, 0}}, {3, {0, 3, 4}}}), bezier});
    // The times lie before the first key, between two keys, on a key and after the last one. At
    // 1.5 s, y is midway between 1 and 3.
    const struct {
        float time;
        Vector position;
        float scale;
    } cases[] = {
        {0.5f, {10, 1, 0}, 1}, {1.5f, {10, 2, 0}, 4.125f}, {2, {10, 3, 0}, 6.5f}, {3.5f, {10, 3, 4}, 3}};
    for (const auto& [time, position, scale] : cases) {
        SCOPED_TRACE(time);
        PoseAt(object, time);
        EXPECT_TRUE(IsAt(object->PartNamed("bone")->m_position, position, 0.02f));
        EXPECT_NEAR(object->PartNamed("bone")->m_scale, scale, 0.03f);
    }
}

TEST_F(Keys, TurnPartsInEveryPacking) {
    using enum kit::RotationPacking;
    for (const kit::RotationPacking packing : {None, Bits32, Bits64}) {
        // The turn keeps one axis, so at 1 s of 4 the angle is a quarter of 120 degrees.
        kit::Track track = kit::OrientationTrack("bone", {{0, {}}, {4, kit::Turn({1, 2, 3}, 120)}});
        track.packing = packing;
        Gob* object = Make({{.name = "bone"}}, {track});
        PoseAt(object, 1);
        EXPECT_TRUE(
            IsTurned(object->PartNamed("bone")->m_orientation, {normalize(Vector{1, 2, 3}), DegToRad(30)}));
    }
}

TEST_F(Keys, TurnPartsAlongBezierCurvesWhoseControlsStandInTheEarlierKey) {
    // Appends each turn as four floats: first the key's own turn, then its two controls.
    const auto key = [](float time, std::initializer_list<float> degrees) {
        kit::TrackKey key{.time = time};
        for (const float angle : degrees) {
            const kit::Quat turn = kit::Turn({0, 0, 1}, angle);
            key.values.insert(key.values.end(), {turn.x, turn.y, turn.z, turn.w});
        }
        return key;
    };
    using enum kit::RotationPacking;
    for (const kit::RotationPacking packing : {None, Bits32, Bits64}) {
        Gob* object = Make({{.name = "bone"}}, {{.node = "bone",
                                                 .attribute = "orientation",
                                                 .keys = {key(0, {0, 60, 120}), key(3, {20, 90, 90})},
                                                 .bezier = true,
                                                 .packing = packing}});
        // The curve runs through 0, 60, 120 and 20 degrees, with both controls taken from the
        // first key. Halfway that is (0 + 180 + 360 + 20) / 8 = 70. The 90s in the later key would
        // show in the result if they were used.
        for (const auto& [time, degrees] : {std::pair{0.755f, 42.5f}, {1.505f, 70}, {3.5f, 20}}) {
            PoseAt(object, time);
            EXPECT_TRUE(IsTurned(object->PartNamed("bone")->m_orientation, {zaxis, DegToRad(degrees)}))
                << time;
        }
    }
}

TEST_F(Keys, DriveLightsAndMeshes) {
    Gob* object =
        Make({{.name = "lamp", .content = kit::ModelLight{}}, {.name = "mesh", .content = kit::QuadMesh()}},
             {kit::VectorTrack("lamp", "color", {{0, {0.1f, 0.2f, 0.3f}}}),
              kit::NumberTrack("lamp", "radius", {{0, 7}}), kit::NumberTrack("mesh", "alpha", {{0, 0.5f}}),
              kit::VectorTrack("mesh", "selfillumcolor", {{0, {1, 0, 1}}})});
    // A single key holds for the whole run, so the values at 1 s are those of time 0 and can be
    // compared exactly.
    PoseAt(object, 1);
    const PartLight* lamp = object->PartNamed("lamp")->AsPartLight();
    const PartTriMesh* mesh = object->PartNamed("mesh")->AsPartTriMesh();
    EXPECT_TRUE(IsAt(lamp->m_color, {0.1f, 0.2f, 0.3f}));
    EXPECT_EQ(lamp->m_radius, 7);
    EXPECT_EQ(mesh->m_alpha, 0.5f);
    EXPECT_TRUE(IsAt(mesh->m_selfIllumColor, {1, 0, 1}));
}

TEST_F(Keys, LeavePartsAloneThatAreHeldFarAwayOrAboveTheAnimationRoot) {
    std::vector<kit::Track> tracks;
    // The four nodes get the same track, so a difference in height can only come from how each
    // node is treated.
    for (const char* node : {"hips", "chest", "held", "finger"})
        tracks.push_back(kit::PositionTrack(node, {{1, {0, 0, 1}}, {2, {0, 0, 2}}}));
    Gob* object = Make({{.name = "hips"},
                        {.name = "chest", .parent = "hips"},
                        {.name = "held", .parent = "chest"},
                        {.name = "finger", .parent = "held", .maxAnimDistance = 5}},
                       tracks, "chest");
    // Placing the part by hand takes it from the animation, but its child "finger" can still be
    // animated.
    object->SetPartLocalPosition("held", {}, {});
    object->m_lodDistance = 11;
    // This pose comes before the first key and puts the animated parts at height 1. The next would
    // put them at 2, so the 1 that "finger" keeps, with the distance of 11 beyond its limit of 5,
    // shows that it was left out the second time.
    PoseAt(object, 0.5f);
    PoseAt(object, 3);
    for (const auto& [name, height] : {std::pair{"hips", 0}, {"chest", 2}, {"held", 0}, {"finger", 1}})
        EXPECT_EQ(object->PartNamed(name)->m_position.z, height) << name;
}

TEST_F(Keys, MoveTheWholeModelWhenItsFileNamesNoAnimationRootInTheTree) {
    // These are byte positions in the file. The links stored there count from the end of the
    // header, so headerSize is added when one is followed.
    constexpr size_t headerSize = 20, imageSize = 4, rootLink = headerSize + 40,
                     animationRootLink = headerSize + 172;
    constexpr size_t nodeSize = 60;
    kit::Model model{.nodes = {{.name = "bone"}},
                     .animations = {{.name = "a", .tracks = {kit::PositionTrack("bone", {{0, {0, 0, 1}}})}}}};
    for (const bool hasExtraNode : {false, true}) {
        SCOPED_TRACE(hasExtraNode);
        model.name = hasExtraNode ? "extra" : "none";
        kit::Bytes file = kit::WriteModel(model).mdl;
        // The node is appended in both rounds and the stored size grows with it. Only the
        // animation root link differs between them.
        const auto end = static_cast<uint32_t>(file.size() - headerSize), size = end + uint32_t{nodeSize};
        uint32_t root;
        std::memcpy(&root, &file[rootLink], sizeof root);
        file.resize(file.size() + nodeSize);
        // A copy of the root node makes a well-formed node that nothing in the tree points to. The
        // resize has to come first, as the copy lands in the new bytes.
        std::memcpy(&file[headerSize + end], &file[headerSize + root], nodeSize);
        std::memcpy(&file[imageSize], &size, sizeof size);
        // The link names either the node outside the tree or, with 0, no node. In both cases the
        // track must still move the bone.
        const uint32_t animationRoot = hasExtraNode ? end : 0;
        std::memcpy(&file[animationRootLink], &animationRoot, sizeof animationRoot);

        bench.AddResource(model.name + ".mdl", file);
        Gob* object = bench.AddObject(model.name.c_str(), {});
        ASSERT_TRUE(object);
        object->SetForceAnimate(true);
        PoseAt(object, 0.5f);
        EXPECT_EQ(object->PartNamed("bone")->m_position.z, 1);
    }
}

TEST_F(Keys, KeepSnappedPartsTogetherWhileARunBlendsIn) {
    // The sword is no child of the hand and has no track. The object stands away from the origin,
    // so mixing up world and local places would shift the result.
    Gob* object = bench.Make(
        {.name = "snapped",
         .nodes = {{.name = "hand"}, {.name = "sword", .position = {1, 0, 0}}},
         .animations = {{.name = "a",
                         .tracks = {kit::OrientationTrack("hand", {{0, kit::Turn({0, 0, 1}, 90)}})},
                         .transition = 1}},
         .transitionSnaps = {{"sword", "hand"}}},
        {3, 4, 5});
    Play(object, "a", 0);
    bench.Step(0.5f);
    // Half of the 1 s blend turns the hand by 45 degrees, and the sword, 1 away from it, is
    // carried to (cos 45, sin 45).
    EXPECT_TRUE(IsAt(object->PartNamed("sword")->m_position, {0.7071f, 0.7071f, 0}));
}

TEST_F(Keys, AreReportedByATracedRunAlsoAcrossTheWrap) {
    Gob* object = Make({{.name = "bone"}},
                       {kit::PositionTrack("bone", {{0.5f, {1, 0, 0}}, {1, {2, 0, 0}}, {3.5f, {3, 0, 0}}})});
    using Reports = std::vector<std::pair<int, int>>; // hundredths of a second, and x or -1
    Reports reports;
    object->RegisterIDCallBack(
        [](CZypObject*, ZyphraEvent, void* user, void* data) {
            const auto& report = *static_cast<KeyReport*>(data);
            static_cast<Reports*>(user)->emplace_back(std::lround(report.deltaTime * 100),
                                                      report.position ? std::lround(report.position->x) : -1);
        },
        ZyphraEvent::KeysPassed, &reports, 0, true);
    Play(object, "a", AnimFlag::NoFadeIn | AnimFlag::Trace);
    bench.Step(3);
    // Each report gives the time since the one before, and the last covers the remainder without a
    // key: 0 to 0.5, 0.5 to 1, then 1 to 3.
    EXPECT_EQ(std::exchange(reports, {}), (Reports{{50, 1}, {50, 2}, {200, -1}}));
    bench.Step(0);
    // A step of no time still sends its closing report.
    EXPECT_EQ(std::exchange(reports, {}), (Reports{{0, -1}}));
    bench.Step(1.75f);
    // From 3 s the run meets the key at 3.5, wraps at 4 and meets the key at 0.5, which is 1 s
    // later. The last 0.25 s brings the sum to 1.75.
    EXPECT_EQ(std::exchange(reports, {}), (Reports{{50, 3}, {100, 1}, {25, -1}}));

    const SafePointer<Gob> alive = object;
    // The object dies during the first report, in the middle of its own step. The run must then
    // stop reporting and clear the static pointer to the traced run.
    object->RegisterIDCallBack([](CZypObject* self, ZyphraEvent, void*, void*) { delete self; },
                               ZyphraEvent::KeysPassed, nullptr, 0, true);
    bench.Step(3);
    EXPECT_FALSE(alive);
    EXPECT_EQ(AnimRun::m_pTraceRun, nullptr);
}

TEST_F(Keys, ScrollASharedMeshOnceInAFrameAndWithinBounds) {
    kit::ModelMesh quad = kit::QuadMesh();
    quad.scroll = {60, -0.25f};
    Gob* object = bench.Make(OneNodeModel("river", quad));
    // A second object draws on the same mesh. If each of them scrolled it, the coordinates would
    // move twice in a frame.
    bench.AddObject("river")->SetForceAnimate(true);
    const MeshStream stream =
        object->PartNamed("mesh")->AsPartTriMesh()->MeshNode()->GetStream(TexCoordStream);
    const auto lastCoord = [&] {
        const auto pool = ZypDirectX::RequestPoolManager::GetRef().GetContents(stream.pool);
        Vector coord{};
        // The fourth vertex is the last of the quad, so reading it shows that the scroll reaches
        // the end of the stream.
        std::memcpy(&coord, &pool[stream.offset + 3 * stream.vertexSize], sizeof(TexCoord));
        return coord;
    };
    const Vector before = lastCoord();
    bench.Steps(5, 0.1f);
    // Five frames add 300 to x, which is brought back by whole hundreds so that the picture does
    // not jump.
    EXPECT_EQ(std::fmod(lastCoord().x - before.x, 100), 0);
    EXPECT_LT(lastCoord().x, 200);
    // Five frames of -0.25 make -1.25. The amount counts by frame and not by the 0.1 s that each
    // one lasts.
    EXPECT_EQ(lastCoord().y - before.y, -1.25f);
}

} // namespace
