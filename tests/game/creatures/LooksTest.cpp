/*
 * Checks what can be seen of a creature: tint, materials, gaze, face, marker, transparency and
 * head. Several tests change the model or hide the creature while an effect is running, because
 * such an effect has to end properly on whatever model is there by then. Most of these changes
 * show only after some frames, so orders alternate with short runs of the game. Colours are
 * gathered mesh by mesh and compared as whole lists.
 */
#include "engine/materials/Material.h"
#include "engine/objects/Gob.h"
#include "engine/objects/PartTree.h"
#include "engine/objects/PartTriMesh.h"
#include "game/app/CGameOptions.h"
#include "game/creatures/CreatureBench.h"
#include "game/creatures/Surroundings.h"
#include "game/effects/EffectRow.h"

namespace {

// Gives one colour for each mesh in the order of the part tree, so two lists can be compared only
// if they come from the same model.
std::vector<Vector> GlowOf(const CCreature& creature) {
    std::vector<Vector> colours;
    ForEachPart(creature.GetBodyModel()->m_root, &Part::AsPartTriMesh,
                [&](PartTriMesh* mesh) { colours.push_back(mesh->m_selfIllumColor); });
    return colours;
}

TEST(CreatureLooks, ATintEndsCleanlyWhateverHappensToTheModel) {
    constexpr Vector Red{1, 0, 0};
    CreatureBench bench;
    // This creature has the model that the probe is changed into later. It is never tinted, so its
    // glow shows what must be left at the end.
    const std::vector<Vector> ysoltsGlow = GlowOf(bench.Spawn({4, 4, 0}, bench.North, "probe_walker"));
    CCreature& probe = bench.Spawn({6, 4, 0});
    const std::vector<Vector> ownGlow = GlowOf(probe);

    probe.IlluminationSet({0, 1, 0}, 5);
    // The second tint replaces the first, colour and time alike: after 0.6 seconds nothing may be
    // left, though the green one was given 5.
    probe.IlluminationSet(Red, 0.5f);
    EXPECT_EQ(GlowOf(probe), std::vector(ownGlow.size(), Red));
    probe.Deactivate(0);
    probe.Activate();
    EXPECT_EQ(GlowOf(probe), std::vector(ownGlow.size(), Red));
    bench.game.Run(0.6f);
    EXPECT_EQ(probe.m_fIlluminationDuration, 0);
    EXPECT_NE(GlowOf(probe).front(), Red);

    probe.IlluminationSet(Red, 0.5f);
    const Vector place = probe.GetPosition();
    // The model changes in the middle of the tint. When the time is up the new model must show its
    // own glow, not the one that belonged to the old model.
    probe.Transform(bench.Ysolt, -1);
    bench.game.Run(0.6f);
    EXPECT_EQ(GlowOf(probe), ysoltsGlow);
    EXPECT_STRCASEEQ(probe.GetBodyModel()->GetModelName(), "ysolt");
    EXPECT_EQ(probe.m_nAppearanceBeforeTransform, bench.Wader);
    EXPECT_EQ(probe.GetPosition(), place);
    constexpr float YsoltsSpace = 0.55f;
    EXPECT_FLOAT_EQ(probe.m_fPersonalSpace, YsoltsSpace);
    EXPECT_TRUE(probe.HasCollisionVolume());
}

TEST(CreatureLooks, ACreatureKeepsItsTintWhenALentMaterialIsTakenOff) {
    CreatureBench bench;
    CCreature& probe = bench.Spawn({6, 4, 0}, bench.North, "probe_walker");
    const auto tints = [&] {
        std::vector<Vector> colours;
        ForEachPart(probe.GetBodyModel()->m_root, &Part::AsPartTriMesh, [&](PartTriMesh* mesh) {
            if (const CBaseMaterial* material = mesh->Material())
                colours.push_back(material->Diffuse);
        });
        return colours;
    };
    const std::vector<Vector> own = tints();
    probe.GetBodyModel()->DeleteLocalMaterial();
    // Shows that taking the material off did change the colours; without this the last check would
    // pass even if RestoreMaterials did nothing.
    EXPECT_NE(tints(), own);
    probe.RestoreMaterials();
    EXPECT_EQ(tints(), own);
}

TEST(CreatureLooks, TheHeadTheFaceAndTheMarkerFollowOrders) {
    CreatureBench bench;
    CCreature& probe = bench.Spawn({10, 6.5f, 0}, -bench.North, "probe_walker");
    const CObjectId player = Player()->GetId();
    bench.game.Step(3);
    EXPECT_EQ(probe.m_oidLookAtTarget, player);
    EXPECT_FALSE(probe.LookAt(player, 1)) << "out of range";
    // Looking at oneself switches the gaze off, and even a target in range is then refused until
    // an empty id switches it on again.
    probe.LookAt(probe.GetId());
    EXPECT_FALSE(probe.LookAt(player, 10)) << "switched off";
    probe.LookAt({});
    EXPECT_TRUE(probe.LookAt(player, 10));

    // The last argument delays the change by half a second: the face is still neutral after 0.4
    // and changed after 0.6.
    probe.SetEmotion(ECreatureEmotions::Sad, 0, 0.5f);
    bench.game.Run(0.4f);
    EXPECT_EQ(probe.GetBodyModel()->GetEmotionalState(), 0);
    bench.game.Run(0.2f);
    EXPECT_EQ(probe.GetBodyModel()->GetEmotionalState(), 3);

    probe.Hilite();
    probe.UpdateFloatyIcons();
    EXPECT_EQ(probe.m_nSelectionMarkerKind, CCreature::SelectionMarker::InReach);
    probe.SetPlotGiver(true);
    probe.UpdateFloatyIcons();
    EXPECT_EQ(probe.m_nSelectionMarkerKind, CCreature::SelectionMarker::SelectedPlotGiver);
    const uint32_t marker = probe.m_nSelectionMarker;
    probe.UpdateFloatyIcons();
    EXPECT_EQ(probe.m_nSelectionMarker, marker) << "it isn't made anew in every frame";

    // With an animation set, Deactivate only starts it. The creature stays active until it has
    // been played, and its marker must be gone afterwards.
    probe.m_nDeactivateAnimation = AnimationId::Die;
    probe.Deactivate(0);
    bench.game.Run(0.3f);
    EXPECT_TRUE(probe.IsActive());
    EXPECT_TRUE(bench.game.RunUntil([&] { return !probe.IsActive(); }, 4));
    EXPECT_EQ(probe.m_nSelectionMarkerKind, CCreature::SelectionMarker::None);
}

TEST(CreatureLooks, AFollowerGivesWayToTheViewAndIsParkedOutsideTheRooms) {
    CreatureBench bench;
    const Vector behindPlayer = Player()->GetPosition() - Player()->GetOrientation() * 1.2f, aside{6, 4, 0};
    CCreature& follower = bench.Spawn(behindPlayer, bench.North, "probe_walker");
    follower.m_bIsHenchman = true;
    follower.m_nHenchmanActivation = HenchmanActivation::Active;
    bench.game.Step(2);
    EXPECT_NEAR(follower.GetBodyModel()->GetModAlpha(), 0.4f, 0.1f);
    const Vector camera = *CameraPosition();
    // Puts him about 0.9 to the side of the camera, not right in front of it.
    follower.SetPositionFar({camera.x + 0.6f, camera.y + 0.7f, 0}, true);
    bench.game.Step(2);
    bench.game.Look();
    EXPECT_LT(follower.GetBodyModel()->GetTotalAlpha(), 0.3f) << "what he holds may be before the camera";
    follower.SetPositionFar(aside, true);
    bench.game.Step(2);
    bench.game.Look();
    EXPECT_EQ(follower.GetBodyModel()->GetTotalAlpha(), 1);

    // Outside the rooms he is made inactive, and active again once he is back. His henchman
    // activation must stay as it was.
    follower.SetPositionFar({-50, -50, 0}, true);
    bench.game.Step(2);
    EXPECT_FALSE(follower.IsActive());
    follower.SetPositionFar(aside, true);
    bench.game.Step(2);
    EXPECT_TRUE(follower.IsActive());
    EXPECT_EQ(follower.m_nHenchmanActivation, HenchmanActivation::Active);
}

TEST(CreatureLooks, AHeadOfItsOwnIsKeptInASaveAndLostOnlyWhereGoreIsShown) {
    constexpr int Whole = 1, AnyNeck = 1;
    // The decapitation row names head 2, the stump, as the replacement for any neck.
    CreatureBench bench({
        {"heads.table", "columns MODEL:model SocketType:int AnimGroupsBlocked:int\n"
                        "1 whole whole_head 5 0\n2 stump stump 6 0\n"},
        {"decapitations.table", "columns NeckSocket:int ReplacementHead:int\n1 any 0 2\n"},
        {"whole_head.figure", "supermodel human\non chest\n    block size=0.3,0.3,0.3 material=felt\n"},
        {"stump.figure", "supermodel human\non chest\n    block size=0.1,0.1,0.1 material=felt\n"},
    });
    const auto head = [](const CCreature& creature) -> std::string {
        return creature.GetHeadModel() ? creature.GetHeadModel()->GetModelName() : "none";
    };
    CCreature& probe = bench.Spawn({6, 4, 0}, bench.North, "probe_walker");
    probe.SetTag("headed");
    EXPECT_EQ(head(probe), "none");
    probe.Transform(bench.Wader, Whole);
    EXPECT_EQ(head(probe), "whole_head");

    ASSERT_EQ(bench.game.Save("headed"), SaveResult::Ok);
    ASSERT_TRUE(bench.game.Load("headed"));
    // The creature is looked up by its tag, since the reference from before the load must not be
    // used any more.
    EXPECT_EQ(head(bench.game.Creature("headed")), "whole_head");

    for (const bool gore : {false, true}) {
        Options().m_bGore = gore;
        bool lost = false;
        for (int victim = 0; victim < 10; ++victim) {
            CCreature& creature = bench.Spawn({6, 5, 0}, bench.North, "probe_walker");
            creature.Transform(bench.Wader, Whole);
            creature.ApplyEffect(bench.Effect(EffectRow::Decapitation, AnyNeck));
            EXPECT_TRUE(creature.GetStatus(Status::Dying));
            // One stump among ten victims is enough with gore on, so not every blow has to take
            // the head; with gore off a single one is a failure.
            lost |= head(creature) == "stump";
        }
        EXPECT_EQ(lost, gore);
    }
}

} // namespace
