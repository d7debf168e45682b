/*
 * Drives the scripted camera of a cut-scene and checks its moves, its waypoints, its shots of two
 * speakers and its return to the hero. SetUp stands the player face to face with the talker, lets
 * a second pass and calls Begin, which opens the scene and fetches the camera behaviour. The tests
 * give that camera orders, let game time pass with Run or Step, and compare the main camera's
 * place and direction with what they noted before. Those about the return first end the scene of
 * SetUp, so that the exploration camera has a place to come back to, and then call Begin again.
 */
#include "CameraBench.h"
#include "engine/objects/Gob.h"
#include "game/ai/CGameObject_AI.h"
#include "game/cameras/CCutsceneCamera.h"
#include "game/campaign/CCampaign.h"

namespace {

constexpr float WholeTime = 2;

class CutsceneCamera : public CameraBench {
protected:
    void SetUp() override {
        game.NewGame("testyard");
        talker = &game.Creature("talker");
        Put(*Player(), talker->GetPosition() + xaxis * 1.6f, -xaxis);
        game.Run(1);
        Begin();
    }

    // Both speakers get the talker as owner of the conversation before the scene starts, which is
    // why Holds reads the count of waits from the talker alone. A test that ends the scene calls
    // this again, which also fetches the camera pointer afresh.
    void Begin() {
        for (CCreature* speaker : std::initializer_list<CCreature*>{talker, Player()})
            speaker->m_pAI->SetConversationOwner(talker->GetId());
        Campaign()->StartCutscene(talker->GetId(), false, true);
        camera = Campaign()->GetCutsceneCameraBehavior();
    }

    int Holds() const { return talker->m_pAI->m_nConversationWaitCount; }

    // Passes on the camera's answer: false means that the wanted shot was not possible. The camera
    // has been placed even then, as the test with the wall shows.
    bool Shoot(DialogShot shot, const CCreature& speaker, const CCreature& listener,
               ShotSide side = ShotSide::Undecided) {
        return camera->DialogShotCamera(shot, 0, false, speaker.GetId(), listener.GetId(), false, side);
    }

    static Vector HeadOf(const CCreature& creature) {
        Vector head{};
        creature.GetBodyModel()->GetPartPosition("HeadBone", &head, nullptr);
        return head;
    }

    CCreature* talker = nullptr;
    CCutsceneCamera* camera = nullptr;
};

TEST_F(CutsceneCamera, ChannelsRunTogetherAndHoldTheConversationUntilTheyEnd) {
    const Vector start = Eye(), view = MainCamera()->GetLookDir();
    const float viewAngle = MainCamera()->GetViewAngle();
    camera->Dolly(4, WholeTime, true, true);
    // The second Dolly replaces the first instead of adding to it: the move ends 4 ahead, not 8,
    // and the two together hold the conversation once. With the Boom that makes 2 holds, as the
    // Zoom asks for none.
    camera->Dolly(4, WholeTime, true, true);
    camera->Boom(1, WholeTime / 2, true, false);
    camera->Zoom(10, WholeTime, false, false);
    EXPECT_EQ(Holds(), 2);
    game.Run(WholeTime / 4);
    // After 0.5 s the eased Dolly has done a quarter of its time but an eighth of its way, 0.5 of
    // 4. The Boom runs evenly and lasts 1 s, so it is halfway, at 0.5 of 1.
    EXPECT_LT(magnitude(Eye() - (start + view * 0.5f + zaxis * 0.5f)), 0.01f);
    game.Run(WholeTime / 2);
    EXPECT_EQ(Holds(), 1);
    game.Run(WholeTime / 4 + 0.1f);
    EXPECT_EQ(Holds(), 0);
    EXPECT_LT(magnitude(Eye() - (start + view * 4 + zaxis)), 0.01f);
    EXPECT_NEAR(MainCamera()->GetViewAngle(), viewAngle - 10, 0.01f);
}

TEST_F(CutsceneCamera, WhateverCutsAMoveShortLetsTheConversationGoOn) {
    const std::function<void()> interruptions[] = {
        [&] { camera->Stop(); },
        [&] { camera->LoadCameraWaypoint(game.Object("overlook").GetId(), 0, false, false); },
        [&] { camera->Reset(MainCamera()->AsCZypObject(), talker->GetId()); },
        [&] { Shoot({}, *talker, *Player()); },
    };
    // Truck and TargetObject each hold the conversation once. The interruption has to release both
    // at once, without a frame in between, and the next round relies on the count being back at 0.
    for (const auto& interrupt : interruptions) {
        camera->Truck(4, WholeTime, true, false);
        camera->TargetObject(talker->GetId(), WholeTime, 0, TargetMode::LookAt, true);
        game.Run(WholeTime / 2);
        ASSERT_EQ(Holds(), 2);
        interrupt();
        EXPECT_EQ(Holds(), 0);
    }
}

TEST_F(CutsceneCamera, KeepsFacingItsTargetOnAnOrbitAndAfterAShake) {
    const Vector chest = talker->GetPosition() + zaxis * 1.5f;
    const float radius = FlatDistance(Eye(), chest);
    camera->TargetObject(talker->GetId(), 0, 0, TargetMode::LookAt, false);
    // The speed is a length per second. Half the circle is radius * HalfTurn long, so at half of
    // that per second the camera reaches the opposite side in the 2 s below.
    camera->OrbitObject(talker->GetId(), radius * HalfTurn / 2);
    const Vector opposite = chest * 2 - Eye();
    game.Run(2);
    EXPECT_LT(FlatDistance(Eye(), opposite), 0.05f);
    EXPECT_LT(OffCentre(chest), 0.001f);

    camera->Stop();
    camera->Shake(1, 100, 500);
    // The largest deviation shows that the shake was visible at all. Without it the last check
    // would also pass if Shake did nothing.
    float most = 0;
    for (int frame = 0; frame < 25; ++frame) {
        game.Step();
        most = std::max(most, OffCentre(chest));
    }
    EXPECT_GT(most, 0.005f);
    EXPECT_LT(OffCentre(chest), 0.001f);
}

TEST_F(CutsceneCamera, QueuedWaypointsFollowAtWholeSeconds) {
    const CGameObject& overlook = game.Object("overlook");
    const Vector start = Eye(), way = overlook.GetPosition() - start;
    camera->LoadCameraWaypoint(overlook.GetId(), 2.5f, true, false);
    camera->LoadCameraWaypoint(overlook.GetId(), 0, true, false);
    // The first waypoint takes 2.5 s, so at 1.9 s the camera has gone 76 % of the way. The queued
    // one takes over at 2 s and needs no time, so at 2.1 s the camera is there, where the first
    // alone would have reached 84 %.
    game.Run(1.9f);
    EXPECT_NEAR(magnitude(Eye() - start) / magnitude(way), 1.9f / 2.5f, 0.03f);
    game.Run(0.2f);
    EXPECT_EQ(Eye(), overlook.GetPosition());
    EXPECT_NEAR(Pitch(MainCamera()->GetLookDir()), -25, 0.1f);
    EXPECT_FLOAT_EQ(MainCamera()->GetViewAngle(), 50);
}

TEST_F(CutsceneCamera, NoQueuedWaypointFollowsAStopOrAShotOfTheSpeakers) {
    const CObjectId overlook = game.Object("overlook").GetId();
    const std::function<void()> endings[] = {[&] { camera->Stop(); }, [&] { Shoot({}, *talker, *Player()); }};
    for (const auto& end : endings) {
        camera->LoadCameraWaypoint(overlook, 1, true, false);
        camera->LoadCameraWaypoint(overlook, 1, true, false);
        // The second waypoint is still waiting at 0.5 s and would start at 1 s. The 1.5 s after
        // the ending go well past that.
        game.Run(0.5f);
        end();
        const Vector place = Eye();
        game.Run(1.5f);
        EXPECT_EQ(Eye(), place);
    }
}

TEST_F(CutsceneCamera, AutomaticShotsRepeatAndShowTheSpeakerFromOneSide) {
    const auto converse = [&] {
        std::vector<Vector> places;
        for (int line = 0; line < 8; ++line) {
            const CCreature &speaker = line % 2 ? *Player() : *talker,
                            &listener = line % 2 ? *talker : *Player();
            EXPECT_TRUE(Shoot({}, speaker, listener)) << line;
            EXPECT_LT(std::min(OffCentre(HeadOf(speaker)), OffCentre(HeadOf(listener))), 0.5f) << line;
            places.push_back(Eye());
            // The speakers stand on a line along x, so comparing y tells on which side of it the
            // camera is. Changing sides would swap the speakers' places in the picture.
            EXPECT_EQ(Eye().y > talker->GetPosition().y, places.front().y > talker->GetPosition().y) << line;
        }
        return places;
    };
    const Vector start = Eye() + yaxis;
    MainCamera()->SetPosition(start);
    const std::vector<Vector> first = converse();
    // The first place may come back at most four times in eight lines, so one shot for all of them
    // would fail.
    EXPECT_LT(std::ranges::count(first, first.front()), 5);

    Campaign()->EndCutscene(false, true, true);
    Begin();
    MainCamera()->SetPosition(start);
    // The places must be exactly equal: from the same start the choice of shots depends on nothing
    // that the first scene left behind.
    EXPECT_EQ(converse(), first);

    for (const ShotType type : {ShotType::OverTheShoulder, ShotType::Single, ShotType::Frontal})
        for (const ShotSize size : {ShotSize::Face, ShotSize::Chest}) {
            SCOPED_TRACE(testing::Message() << static_cast<int>(type) << " " << static_cast<int>(size));
            EXPECT_TRUE(Shoot({type, size}, *talker, *Player()));
            EXPECT_LT(OffCentre(HeadOf(*talker)), 0.5f);
        }
}

TEST_F(CutsceneCamera, AWallInTheWayGivesTheFallbackShot) {
    Put(*talker, {11.8f, 11, 0}, yaxis);
    Put(*Player(), {11.8f, 13, 0}, -yaxis);
    const DialogShot both{ShotType::TwoShot, ShotSize::Shoulders, ShotFraming::Centred};
    // The wall is on the right of the talker, who looks along y. The same shot therefore works
    // from the left and fails from the right, where a close view of the talker's head takes its
    // place.
    EXPECT_TRUE(Shoot(both, *talker, *Player(), ShotSide::Left));
    EXPECT_FALSE(Shoot(both, *talker, *Player(), ShotSide::Right));
    EXPECT_LT(magnitude(Eye() - HeadOf(*talker)), 1);
    EXPECT_LT(OffCentre(HeadOf(*talker)), 0.5f);
}

TEST_F(CutsceneCamera, ReturnsToWhereItStoodBehindTheHero) {
    Campaign()->EndCutscene(false, true, true);
    game.Run(1);
    const Vector before = Eye();
    Begin();
    // Lifts the camera by 20 at once, so that the last check can't pass just because the camera
    // has stayed where it was.
    camera->Boom(20, 0, false, false);
    game.Step();
    Campaign()->EndCutscene(false, true, true);
    game.Step(2);
    EXPECT_EQ(CurrentCameraType(), CameraType::Exploration);
    EXPECT_LT(magnitude(Eye() - before), 0.1f);
}

// A box that comes up in the first frame would keep it there.
TEST_F(CutsceneCamera, DoesNotReturnBehindAWall) {
    Campaign()->EndCutscene(false, true, true);
    Put(*Player(), {7, 12, 0}, xaxis);
    game.Run(2);
    Begin();
    // The scene began with the hero at x 7, so the place the camera came from now has the wall
    // between it and him. The first frame after the scene must already show the camera on his
    // side.
    Put(*Player(), {15.5f, 12, 0}, xaxis);
    game.Step();
    Campaign()->EndCutscene(false, true, true);
    game.Step();
    EXPECT_GT(Eye().x, 13.1f);
}

} // namespace
