/*
 * Checks the cameras of play outside cut-scenes: the one behind the hero, the view through his
 * eyes, the flying one, those on a room's track, and the blends between them. The tests put the
 * hero somewhere in a test area, steer him with mouse and keys, and compare the camera's place and
 * direction with his, often frame by frame. After a Put they let frames pass, so that the camera
 * can settle or change its type before it is measured. LayTrack alters the settings of a loaded
 * room and therefore comes after NewGame. The last test needs no game and adds up the shares of a
 * blend directly.
 */
#include "CameraBench.h"
#include "engine/objects/Gob.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CCameraKingdom.h"
#include "game/cameras/CCameraParameters.h"
#include "game/cameras/CCameraTransition.h"
#include "game/campaign/CCampaign.h"
#include "game/world/CArea.h"

namespace {

// Measured flat along the ground from the hero to the camera when nothing is in the way. The
// camera's height of 2 comes on top.
constexpr float Distance = 4.5f;
constexpr Vector Head{0, 0, 1.6f};

using ExplorationCameras = CameraBench;

// A straight one, with the settings of the room that has it now. On a stationary one the camera stays at the start.
CCameraParameters& LayTrack(const char* room, const Vector& start, const Vector& end, bool stationary) {
    auto track = std::make_unique<CBezierTrack>();
    // Doubling the end points as control points makes the curve a straight line from start to end.
    track->AddCurve(start, start, end, end);
    track->m_bCamStationary = stationary;
    // The room has to belong to the active area and to have camera settings, as both pointers are
    // followed straight away.
    CCameraParameters& settings = *ActiveArea()->GetRooms().FindRoom(room)->m_pCameraParameters;
    // The settings own the track from here on. The caller gets them back to adjust the track or
    // the time of the blend.
    settings.SetBezierTrack(std::move(track));
    return settings;
}

TEST_F(ExplorationCameras, TheCameraStaysBehindTheHeroAsTheMouseTurnsHim) {
    game.NewGame("testyard");
    Put(*Player(), {7, 10, 0}, yaxis);
    for (int frame = 0; frame < 15; ++frame) {
        // A unit of the mouse turns the hero by 0.18 degrees. Fifteen frames of 12 units make 180
        // units or 32.4 degrees, for which facing.x is about 0.54.
        game.TurnMouse(12, 0);
        game.Step();
    }
    game.Run(1);
    const Vector facing = Player()->GetOrientation();
    EXPECT_GT(facing.x, 0.3f);
    EXPECT_LT(magnitude(Eye() - (Player()->GetPosition() - facing * Distance + zaxis * 2)), 0.1f);
    EXPECT_LT(OffCentre(Player()->GetPosition() + Head), 0.2f);
}

TEST_F(ExplorationCameras, AQuickSweepOfTheMouseTurnsTheHeroAsFarAsASlowOne) {
    game.NewGame("testyard");
    game.SetFrameRate(10);
    // The same 500 units come once in a single frame and once as 50 in each of ten. Both make 90
    // degrees, from y to x, so a limit on the turn in one frame would show in the first round.
    for (const int steps : {1, 10}) {
        Put(*Player(), {7, 10, 0}, yaxis);
        game.Run(0.5f);
        for (int step = 0; step < steps; ++step) {
            game.TurnMouse(500 / steps, 0);
            game.Step();
        }
        game.Run(0.5f);
        EXPECT_GT(Player()->GetOrientation().x, 0.99f) << steps;
    }
}

TEST_F(ExplorationCameras, TheViewSoonFollowsAQuickSweepOfTheMouse) {
    game.NewGame("testyard");
    game.SetFrameRate(60);
    Put(*Player(), {8, 10, 0}, yaxis);
    game.Run(1);
    for (int frame = 0; frame < 6; ++frame) {
        game.TurnMouse(80, 0);
        game.Step();
    }
    // The hero has turned by 6 * 80 * 0.18 = 86.4 degrees, to the right and so to a negative yaw.
    // The view gets 0.2 s to come within 10 degrees of him.
    game.Run(0.2f);
    const float hero = Yaw(Player()->GetOrientation());
    EXPECT_LT(hero, -80);
    // The remainder brings the difference between -180 and 180, so that 179 and -179 count as 2
    // degrees apart and not as 358. The other tests compare angles in the same way.
    EXPECT_NEAR(std::remainder(Yaw(MainCamera()->GetLookDir()) - hero, 360.0f), 0, 10);
}

// A box that comes up in the first frame stops the camera where it is.
TEST_F(ExplorationCameras, TheCameraLooksAtTheHeroAsSoonAsASaveIsLoaded) {
    // The second room has a track for the camera.
    for (const auto& [area, place] :
         {std::pair{"testyard", Vector{7, 10, 0}}, {"steps", {24, 50.7f, 7.7f}}}) {
        game.NewGame(area);
        Put(*Player(), place, -xaxis);
        // Long enough for the camera to come to rest, so that the place noted before the save is
        // the one a loaded game should settle on.
        game.Run(4);
        const Vector before = Eye();
        ASSERT_EQ(game.Save("here"), SaveResult::Ok);
        ASSERT_TRUE(game.Load("here"));
        // These checks follow Load without a Step of the test in between, so a camera that first
        // had to glide to its place would fail them.
        EXPECT_LT(OffCentre(Player()->GetPosition() + Head), 0.3f) << area;
        EXPECT_LT(magnitude(Eye() - before), 0.1f) << area;
    }
}

TEST_F(ExplorationCameras, TheViewStaysAsAMenuOrAPauseBeginsAndEnds) {
    game.NewGame("testyard");
    Put(*Player(), {14.2f, 12, 0}, xaxis);
    game.Run(1);
    const Vector before = Eye();
    for (const SDL_Scancode key : {SDL_SCANCODE_J, SDL_SCANCODE_ESCAPE}) {
        // The first press opens the menu or the pause and the second closes it. All frames are
        // compared with the one place noted at the start, so small shifts can't add up unnoticed.
        for (int press = 0; press < 2; ++press) {
            game.PressKey(key);
            for (int frame = 0; frame < 45; ++frame) {
                game.Step();
                ASSERT_LT(magnitude(Eye() - before), 0.1f) << key << ", " << press << ", frame " << frame;
            }
        }
    }
}

TEST_F(ExplorationCameras, AWallPullsTheCameraInFrontOfIt) {
    game.NewGame("testyard");
    Put(*Player(), {15.5f, 12, 0}, xaxis);
    game.Run(1.5f);
    // Without the wall the camera would be at x 15.5 - 4.5 = 11. The bounds say that it stands
    // close in front of the wall, and the walk afterwards shows that it falls back to its full
    // distance.
    EXPECT_GT(Eye().x, 13.2f);
    EXPECT_LT(Eye().x, 13.6f);
    game.HoldKey(SDL_SCANCODE_W, 0.8f);
    game.Run(1);
    EXPECT_NEAR(FlatDistance(Eye(), Player()->GetPosition()), Distance, 0.1f);
}

TEST_F(ExplorationCameras, TheViewTurnsEvenlyWithAHeroWhoHasBackedAgainstAWall) {
    constexpr float MostBeyondSweep = 7, Tolerance = 10; // in degrees, the first in a frame
    const auto view = [] { return Yaw(MainCamera()->GetLookDir()); };
    const auto body = [] { return Yaw(Player()->GetOrientation()); };
    const auto difference = [](float a, float b) { return std::remainder(a - b, 360.0f); };
    for (const auto& [area, place, yaw] :
         {std::tuple{"testyard", Vector{15.5f, 12, 0}, -90.0f}, {"testcell", {8.5f, 1.5f, 0}, 45}}) {
        game.NewGame(area);
        // Both directions are tried, as what stands beside the hero may differ on his left and
        // right.
        for (const int side : {-1, 1}) {
            SCOPED_TRACE(area + std::to_string(side));
            Put(*Player(), place, YawPitchRoll(yaw, 0, 0) * yaxis);
            game.Run(1);
            const float start = view();
            game.HoldKey(SDL_SCANCODE_S, 1.5f);
            EXPECT_GT(FlatDistance(Eye(), Player()->GetPosition()), 1.6f)
                << "nearer, it would see but his hat";
            EXPECT_NEAR(difference(view(), start), 0, Tolerance);
            for (int sweep = 0; sweep < 6; ++sweep) {
                const float viewBefore = view(), bodyBefore = body();
                for (int frame = 0; frame < 12; ++frame) {
                    const float before = view();
                    // Three frames of 40 units turn him by 21.6 degrees. The other nine frames of
                    // the sweep give the view time to catch up.
                    game.TurnMouse(frame < 3 ? side * 40 : 0, 0);
                    game.Step();
                    // Moving the mouse to the right lowers the yaw, so the sign is turned round: a
                    // positive turn goes with the sweep on either side.
                    const float turn = -side * difference(view(), before);
                    EXPECT_GT(turn, -1) << "against the sweep";
                    EXPECT_LT(turn, 40 * 0.18f + MostBeyondSweep);
                }
                // Makes sure that the hero has really turned by more than 20 of his 21.6 degrees.
                // If both he and the view stood still, the comparison below would pass.
                EXPECT_GT(std::abs(difference(body(), bodyBefore)), 2 * Tolerance);
                EXPECT_NEAR(difference(view(), viewBefore), difference(body(), bodyBefore), Tolerance)
                    << sweep;
            }
        }
    }
}

TEST_F(ExplorationCameras, TheViewTurnsWithTheMouseAlsoBesideWalls) {
    constexpr float Start = 10, Sweep = 340, MostBeyondSweep = 5; // in degrees, the last in a frame
    game.NewGame("testyard");
    for (const int side : {-1, 1}) {
        SCOPED_TRACE(side);
        Put(*Player(), {14.2f, 12, 0}, -xaxis);
        game.Run(1.5f);
        float swept = 0;
        // At 16 units or 2.88 degrees a frame, 340 degrees take about 119 frames. The limit of 8 s
        // keeps a hero who is stuck from looping for ever, and the check after the loop tells the
        // two endings apart.
        for (int frame = 0; swept < Sweep && frame < 8 * GameBench::FramesPerSecond; ++frame) {
            const float body = Yaw(Player()->GetOrientation()), view = Yaw(MainCamera()->GetLookDir());
            game.TurnMouse(side * 16, 0);
            game.Step();
            const float turn = -side * std::remainder(Yaw(Player()->GetOrientation()) - body, 360.0f);
            const float seen = -side * std::remainder(Yaw(MainCamera()->GetLookDir()) - view, 360.0f);
            swept += turn;
            // During the first 10 degrees the view may lag behind. After that it has to turn at
            // least a third as far as the hero in every frame, which rules out a view that stops
            // beside a wall and jumps later.
            EXPECT_TRUE(swept < Start || seen > turn / 3) << swept << ": " << seen;
            EXPECT_LT(seen, turn + MostBeyondSweep) << swept;
        }
        EXPECT_GT(swept, Sweep);
    }
}

TEST_F(ExplorationCameras, EqualSweepsOfTheMouseTurnTheViewEquallyAlsoWhereALampsFootPassesBehindTheHero) {
    // A sweep is 3 * 20 units or 10.8 degrees, so 34 of them make 367 degrees.
    constexpr int Sweeps = 34; // once round
    constexpr float Tolerance = 4;
    const auto turn = [](float from, float to) { return std::remainder(to - from, 360.0f); };
    game.NewGame("quay");
    Put(*Player(), {30.5f, 36.5f, 0}, yaxis);
    game.Run(1.5f);
    for (int sweep = 0; sweep < Sweeps; ++sweep) {
        const float body = Yaw(Player()->GetOrientation()), view = Yaw(MainCamera()->GetLookDir());
        for (int frame = 0; frame < 3; ++frame) {
            game.TurnMouse(-20, 0);
            game.Step();
        }
        // Waits until the view has caught up, so that each sweep is measured from rest to rest. A
        // lamp's foot that pushed the view aside would show as a sweep whose turn differs from the
        // hero's.
        game.Run(0.6f);
        EXPECT_NEAR(turn(view, Yaw(MainCamera()->GetLookDir())), turn(body, Yaw(Player()->GetOrientation())),
                    Tolerance)
            << sweep;
    }
}

TEST_F(ExplorationCameras, AHeroAtAWallIsSolidAndInThePicturesMiddleAndTheViewTurnsEvenly) {
    constexpr float MostTurn = 7; // in degrees a frame, more than the hero
    constexpr Vector Shoulders{0, 0, 1.4f};
    // Of the picture: upwards, and to its right, which has a direction also where the camera looks straight down.
    const auto pitch = [] { return Pitch(MainCamera()->GetLookDir()); };
    const auto yaw = [] { return Yaw(MainCamera()->GetOrientation() * xaxis); };
    const auto difference = [](float a, float b) { return std::abs(std::remainder(a - b, 360.0f)); };
    // Takes the place of game.Step in this test, so that the conditions are checked in every frame
    // of walking and turning and not just at the end.
    const auto step = [&] {
        const float pitchBefore = pitch(), yawBefore = yaw(), heroBefore = Yaw(Player()->GetOrientation());
        game.Step();
        // The hero may not be faded out to make room for a camera that has come close.
        EXPECT_EQ(Player()->GetBodyModel()->GetModAlpha(), 1);
        EXPECT_LT(OffCentre(Player()->GetPosition() + Head), 0.5f);
        EXPECT_LT(OffCentre(Player()->GetPosition() + Shoulders), 0.5f);
        float nearClip = 0, farClip = 0;
        MainCamera()->GetClipDist(&nearClip, &farClip);
        EXPECT_LT(nearClip, 2) << "the ground would be missing at the picture's lower edge";
        EXPECT_LT(difference(pitch(), pitchBefore), MostTurn);
        // The picture may turn as far as the hero did in this frame and 7 degrees more. The pitch
        // has no such allowance, as the hero's turning gives no reason for it to change.
        EXPECT_LT(difference(yaw(), yawBefore),
                  difference(Yaw(Player()->GetOrientation()), heroBefore) + MostTurn);
    };
    // Nothing covers his back if the picture's middle changes as he vanishes.
    const auto isSeen = [&] {
        const Picture shown = game.Look();
        Player()->SetModelAlpha(0);
        const Picture hidden = game.Look();
        // Makes him solid again before the next step, which checks for an alpha of 1.
        Player()->SetModelAlpha(1);
        int changed = 0, pixels = 0;
        // A narrow upright strip around the middle, where his back should be. In a picture of 800
        // by 600 it would cover x from 375 to 424 and y from 240 to 479. More than half of it has
        // to change.
        for (int y = shown.height * 2 / 5; y < shown.height * 4 / 5; ++y)
            for (int x = shown.width * 15 / 32; x < shown.width * 17 / 32; ++x, ++pixels)
                changed += std::abs(shown.At(x, y).r - hidden.At(x, y).r) > 10;
        return changed > pixels / 2;
    };
    game.NewGame("quay");
    // Before the gate, a house, the stall, a lamp's foot and a low wall.
    for (const auto& [place, back] : {std::pair{Vector{41, 57, 1.2f}, 180.0f},
                                      {{43, 29.8f, 0}, 90},
                                      {{41.2f, 37.2f, 0}, 90},
                                      {{29.3f, 34.8f, 0}, 180},
                                      {{32.1f, 44.4f, 0}, 180}}) {
        SCOPED_TRACE(testing::Message() << place.x << ", " << place.y);
        Put(*Player(), place, YawPitchRoll(back, 0, 0) * yaxis);
        game.Run(1);
        // With his back to the wall he presses against it and then slides along it both ways, a
        // second for each key.
        for (const SDL_Scancode key : {SDL_SCANCODE_S, SDL_SCANCODE_A, SDL_SCANCODE_D}) {
            game.Key(key, true);
            for (int frame = 0; frame < GameBench::FramesPerSecond; ++frame)
                step();
            game.Key(key, false);
            step();
            EXPECT_TRUE(isSeen()) << key;
        }
        // 125 frames of 16 units at 0.18 degrees make 360 degrees.
        constexpr int OnceRound = 125; // in frames
        for (int frame = 0; frame < OnceRound; ++frame) {
            game.TurnMouse(16, 0);
            step();
        }
    }
}

TEST_F(ExplorationCameras, TheCameraComesToRestAtTheEndOfAWall) {
    game.NewGame("testyard");
    for (const auto& [place, yaw] : {std::pair{Vector{16.3f, 8.8f, 0}, -60.0f}, {{15.7f, 16.8f, 0}, -90}}) {
        SCOPED_TRACE(place.x);
        Put(*Player(), place, YawPitchRoll(yaw, 0, 0) * yaxis);
        game.Run(1.5f);
        const Vector before = Eye();
        // One frame is enough once the camera has had time to settle: if it swung between two
        // places at the wall's end, it would move by more than this from one frame to the next.
        game.Step();
        EXPECT_LT(magnitude(Eye() - before), 0.005f);
    }
}

TEST_F(ExplorationCameras, TheViewGoesEvenlyAlongFlightsOfSteps) {
    constexpr float LongestStep = 0.4f; // in a frame
    game.NewGame("steps");
    // With the foes gone no fight can take over the camera on the way.
    for (const char* foe : {"wader1", "wader2", "wader3", "wader4", "eel_caller", "barnacle"})
        game.Creature(foe).Deactivate(0);
    // Down one beside its wall, and up and down the long one, whose room has a track for the camera.
    for (const auto& [place, yaw, key, seconds] :
         {std::tuple{Vector{40.5f, 35, 4.1f}, 75.0f, SDL_SCANCODE_S, 2},
          {{33, 52.5f, 5.4f}, 90, SDL_SCANCODE_W, 5},
          {{13, 50.7f, 10.8f}, 90, SDL_SCANCODE_S, 5}}) {
        SCOPED_TRACE(place.x);
        Put(*Player(), place, YawPitchRoll(yaw, 0, 0) * yaxis);
        game.Run(1);
        game.Key(key, true);
        for (int frame = 0; frame < seconds * GameBench::FramesPerSecond; ++frame) {
            const Vector before = Eye();
            game.Step();
            EXPECT_LT(magnitude(Eye() - before), LongestStep);
        }
        game.Key(key, false);
        // Shows that he has really climbed or descended. If he were stuck, the camera would pass
        // the check above by standing still.
        EXPECT_GT(std::abs(Player()->GetPosition().z - place.z), 0.5f);
    }
}

TEST_F(ExplorationCameras, TheCameraStaysBehindAHeroWhoEvadesIntoAWallOnASlowMachine) {
    constexpr int SlowMachine = 8;
    game.NewGame("testyard");
    Put(*Player(), {15, 12, 0}, -xaxis);
    game.Run(1);
    // Set after the camera has settled. At 8 frames a second a single frame covers 0.125 s, so the
    // hero gets far in one step and the camera has to keep up with it.
    game.SetFrameRate(SlowMachine);
    for (int evasion = 0; evasion < 4; ++evasion) {
        game.Key(SDL_SCANCODE_SPACE, true);
        for (int frame = 0; frame < SlowMachine; ++frame) {
            game.Step();
            // He faces along -x, so behind him means a greater x. The camera has to stay more than
            // 2 behind in every frame, also while the wall stops him.
            EXPECT_GT(Eye().x, Player()->GetPosition().x + 2);
        }
        game.Key(SDL_SCANCODE_SPACE, false);
        game.Step();
    }
    // He began at 15, so the evasions have really brought him towards the wall.
    EXPECT_LT(Player()->GetPosition().x, 14);
}

TEST_F(ExplorationCameras, TheFirstPersonViewHidesAndTurnsTheHero) {
    game.NewGame("testyard");
    game.PressKey(SDL_SCANCODE_PERIOD);
    ASSERT_TRUE(WaitFor(CameraType::FirstPerson));
    game.Step(2);
    EXPECT_LT(magnitude(Eye() - (Player()->GetPosition() + Head)), 0.3f);
    // His model is taken out of the scene, not just made transparent, since the camera stands
    // inside his head. Leaving the view has to put it back with full alpha.
    EXPECT_EQ(Player()->GetBodyModel()->GetScene(), nullptr);

    for (int frame = 0; frame < 30; ++frame) {
        // The mouse goes 90 units to the left, about 16 degrees, and 1200 units down. The pitch
        // stops at its limit of -30 long before that.
        game.TurnMouse(-3, 40);
        game.Step();
    }
    game.Step(3);
    const Vector view = MainCamera()->GetLookDir();
    EXPECT_NEAR(Pitch(view), -30, 0.1f);
    EXPECT_GT(Yaw(view), 5);

    game.PressKey(SDL_SCANCODE_PERIOD);
    ASSERT_TRUE(WaitFor(CameraType::Exploration));
    game.Run(1);
    // On leaving, the hero takes over the yaw of the view, so that the camera behind him looks the
    // same way.
    EXPECT_NEAR(Yaw(Player()->GetOrientation()), Yaw(view), 1);
    EXPECT_EQ(Player()->GetBodyModel()->GetScene(), Campaign()->GetScene());
    EXPECT_EQ(Player()->GetBodyModel()->GetModAlpha(), 1);

    // Transitions that cut each other short leave no hold on the input behind.
    for (const CameraType type : {CameraType::FirstPerson, CameraType::FirstPerson, CameraType::Exploration})
        Player()->SetCameraBehavior(type);
    ASSERT_TRUE(WaitFor(CameraType::Exploration));
    game.Step();
    EXPECT_EQ(App().m_eInputClass, InputClass::Exploration);
}

TEST_F(ExplorationCameras, TheFlyingCameraMovesInsteadOfTheHero) {
    game.NewGame("testyard");
    Player()->SetCameraBehavior(CameraType::Fly);
    ASSERT_TRUE(WaitFor(CameraType::Fly));
    game.Step(2);
    const Vector hero = Player()->GetPosition(), start = Eye(), view = MainCamera()->GetLookDir();
    game.HoldKey(SDL_SCANCODE_W, 0.2f);
    // The dot product measures how far the camera has gone along its own view. The key that would
    // make the hero walk moves the camera here, and he stays exactly where he was.
    EXPECT_GT(dot(Eye() - start, view), 2);
    EXPECT_EQ(Player()->GetPosition(), hero);

    Player()->SetCameraBehavior(CameraType::Exploration);
    ASSERT_TRUE(WaitFor(CameraType::Exploration));
    game.Run(1);
    EXPECT_LT(magnitude(Eye() - start), 0.2f);
}

TEST_F(ExplorationCameras, ARoomWithATrackTakesTheCameraAndGivesItBack) {
    game.NewGame("testyard");
    CCameraParameters& room = LayTrack("yard_north", {6, 15, 3}, {6, 40, 3}, false);
    // The camera keeps 2 behind the hero along the track. With him at y 24 it stands at y 22,
    // while x 6 and z 3 come from the track.
    room.m_pBezierTrack->m_fCamTargetDistance = 2;
    room.m_bCamAllowFirstPerson = 0;
    Put(*Player(), {10, 22, 0}, yaxis);
    ASSERT_TRUE(WaitFor(CameraType::Track));
    game.HoldKey(SDL_SCANCODE_W, 0.5f);
    EXPECT_GT(Player()->GetPosition().y, 24);
    EXPECT_LT(magnitude(Eye() - Vector{6, Player()->GetPosition().y - 2, 3}), 0.01f);
    EXPECT_LT(OffCentre(Player()->GetPosition() + Head), 0.01f);

    game.PressKey(SDL_SCANCODE_PERIOD); // Nobody may look through his eyes there.
    // Takes him out of the track's room. Had the key opened the first-person view, the camera
    // would not come back to Exploration here.
    Put(*Player(), {10, 17, 0}, yaxis);
    EXPECT_TRUE(WaitFor(CameraType::Exploration));
    Put(*Player(), {10, 17, 0}, xaxis);
    game.HoldKey(SDL_SCANCODE_W, 1);
    EXPECT_GT(MainCamera()->GetLookDir().x, 0.8f) << "it follows him again";
}

TEST_F(ExplorationCameras, AStationaryTrackTurnsAfterTheHeroFromItsStart) {
    game.NewGame("testyard");
    constexpr Vector Start{6, 21, 3};
    LayTrack("yard_north", Start, {6, 40, 3}, true);
    Put(*Player(), {10, 22, 0}, yaxis);
    ASSERT_TRUE(WaitFor(CameraType::Track));
    // The two places lie on either side of the track's line, so the camera has to turn from one
    // side to the other without leaving the start.
    for (const Vector& place : {Vector{10, 25, 0}, {3, 23, 0}}) {
        Put(*Player(), place, yaxis);
        game.Step(3);
        EXPECT_LT(magnitude(Eye() - Start), 0.01f);
        EXPECT_LT(OffCentre(place + Head), 0.01f);
    }
    game.PressKey(SDL_SCANCODE_PERIOD);
    ASSERT_TRUE(WaitFor(CameraType::FirstPerson));
    game.PressKey(SDL_SCANCODE_PERIOD);
    // Leaving the first-person view must lead back to the camera of the room, not simply to the
    // one behind the hero.
    EXPECT_TRUE(WaitFor(CameraType::Track)) << "after a look through his eyes";
}

TEST_F(ExplorationCameras, TheViewGlidesOntoATrackAlsoAfterAFightAndFromAnotherTrack) {
    constexpr float LongestStep = 0.5f; // in a frame
    // Follows two seconds frame by frame, longer than the blends of 1 s. No frame may make a jump,
    // and at the end the camera has to stand on the track, whose x is the same all along.
    const auto expectToGlideTo = [&](float x) {
        for (int frame = 0; frame < 2 * GameBench::FramesPerSecond; ++frame) {
            const Vector before = Eye();
            game.Step();
            EXPECT_LT(magnitude(Eye() - before), LongestStep) << "to " << x << ", frame " << frame;
        }
        EXPECT_NEAR(Eye().x, x, 0.01f);
    };
    game.NewGame("testyard", "before_arena");
    CCreature& foe = game.Creature("foe");
    // The foe just stands there. It is needed to bring up the combat camera, not to fight.
    foe.DisableCreatureCombatAIFromScripting(true);
    Put(*Player(), {10, 29, 0}, yaxis);
    ASSERT_TRUE(WaitFor(CameraType::Combat));
    game.Run(1);
    // Laid while the fight still has the camera, so that the end of the fight leads straight onto
    // the track.
    LayTrack("yard_north", {14, 21, 3}, {14, 39, 3}, false).m_fCamTransTime = 1;
    foe.Deactivate(0);
    expectToGlideTo(14);

    LayTrack("yard_south", {7, 10, 3}, {7, 19, 3}, false).m_fCamTransTime = 1;
    Put(*Player(), {10, 18, 0}, yaxis);
    expectToGlideTo(7);
}

TEST_F(ExplorationCameras, AFightDoesNotWaitUntilTheCameraStandsOnItsTrack) {
    game.NewGame("testyard", "before_gate");
    game.Creature("foe").DisableCreatureCombatAIFromScripting(true);
    LayTrack("yard_north", {16, 21, 3}, {16, 39, 3}, true).m_fCamTransTime = 3;
    Put(*Player(), {10, 22, 0}, yaxis);
    // The blend takes 3 s and is still going on after 0.5 s. The fight gets 1 s to take the
    // camera, so it has to cut the blend short at 1.5 s at the latest.
    game.Run(0.5f);
    ASSERT_EQ(CurrentCameraType(), CameraType::Transition);
    Put(*Player(), {10, 28, 0}, yaxis);
    EXPECT_TRUE(game.RunUntil([] { return CurrentCameraType() == CameraType::Combat; }, 1));
}

TEST_F(ExplorationCameras, ABlendLastsAsLongAsItsRoomSaysUnlessTheHeroIsFarOff) {
    game.NewGame("testyard");
    for (const auto& [distance, lasts] : {std::pair{2.0f, true}, {6.0f, false}}) {
        ActiveArea()->GetRoom(Player()->GetPosition())->m_pCameraParameters->m_fCamTransTime = 1;
        // Puts the camera behind the head at 2 and then at 6. After 0.3 s of a blend of 1 s the
        // near one must still be gliding, while the far one must have arrived already.
        MainCamera()->SetPosition(Player()->GetPosition() + Head - yaxis * distance);
        Player()->SetCameraBehavior(CameraType::Exploration);
        game.Run(0.3f);
        EXPECT_EQ(CurrentCameraType() == CameraType::Transition, lasts);
        EXPECT_TRUE(WaitFor(CameraType::Exploration));
    }
}

TEST(CameraTransition, TheSharesOfEveryBlendAddUpToTheWholeMove) {
    using enum CCameraTransition::BlendMode;
    // The linear share of 0.4 for 0.12 s means a blend of 0.3 s. The others bend the same 0.4: its
    // square is 0.16, its square root 0.632, and the sine of 0.4 of a right angle 0.588.
    for (const auto& [mode, firstShare] :
         {std::pair{Linear, 0.4f}, {SineOut, 0.588f}, {QuadraticIn, 0.16f}, {SquareRootOut, 0.632f}}) {
        // The shares come from the mode and the time alone, so no cameras are needed.
        CCameraTransition transition(nullptr, nullptr);
        transition.m_nBlendMode = mode;
        float sum = transition.GetBlendFactor(0.12f);
        EXPECT_NEAR(sum, firstShare, 0.001f);
        // The steps end at 0.12, 0.24 and 0.36 s. The last one goes beyond 0.3 s, so its share has
        // to be cut to what is left, or the sum would exceed 1.
        while (transition.m_fElapsed < transition.m_fDuration)
            sum += transition.GetBlendFactor(0.12f);
        EXPECT_NEAR(sum, 1, 1e-5f);
    }
}

} // namespace
