/*
 * A whole game runs in these tests, and its combat camera is judged by what it shows: the fighters
 * are put in place, frames are stepped, and then the eye, the heading and the place of points in
 * the picture are measured. Tests first let the view come to rest, since the camera moves
 * gradually and would otherwise still carry the last scene's motion. CombatCamera walks or moves
 * the hero into a fight, CombatMoveCamera strikes blows with its own table of camera moves, and
 * the last test checks the line geometry alone.
 */
#include "CameraBench.h"
#include "engine/objects/Gob.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CCameraCombat.h"
#include "game/cameras/SightLine.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/world/CObjectStorage.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"
#include "tests/game/combat/Arena.h"

namespace {

constexpr Vector Middle{10, 31, 0}, AtWall{4, 21, 0};

// How far beside the hero's back the camera stands: in degrees, and positive on his right.
float Aside(const CCreature& foe) {
    const Vector hero = Player()->GetPosition();
    // The remainder folds the difference into -180 to 180, so that yaws of 350 and 10 degrees are
    // 20 apart and not 340.
    return std::remainder(Yaw(hero - MainCamera()->GetPosition()) - Yaw(foe.GetPosition() - hero), 360.0f);
}

class CombatCamera : public CameraBench {
protected:
    void SetUp() override {
        game.NewGame("testyard", "before_arena");
        WalkIntoFight();
    }

    // The foe's own AI is off before the hero arrives, so that he stays where a test puts him. An
    // ASSERT in here leaves this helper alone, and the calling test goes on.
    void WalkIntoFight() {
        foe = &game.Creature("foe");
        foe->DisableCreatureCombatAIFromScripting(true);
        game.HoldKey(SDL_SCANCODE_W, 1.3f);
        ASSERT_TRUE(WaitFor(CameraType::Combat));
        game.Run(1);
    }

    // From here on foe means the new creature. One who was there before stays in the area, but the
    // fixture no longer points to him.
    void AddFoe(const Vector& position) {
        foe = Objects().CreateDynamicGameObject(CResRef("sandbag"), ObjectType::Creature)->AsCCreature();
        foe->m_cPositional.SetPosition(position);
        foe->Activate();
    }

    // The camera stands in the south, where a wall ends the arena.
    void FightBeforeWall() {
        // The foe of the first area is left behind with it, so AddFoe has to set the pointer anew
        // before anything uses it.
        game.ChangeArea("testarena", "start");
        AddFoe(Middle + yaxis * 2);
        Put(*Player(), Middle, yaxis);
        ASSERT_TRUE(WaitFor(CameraType::Combat));
        foe->DisableCreatureCombatAIFromScripting(true);
        game.Run(1);
    }

    void ExpectInView(const CCreature& fighter) {
        // Feet and head must both lie inside the picture. A point behind the camera counts as
        // infinitely far from the middle and fails too.
        for (const float height : {0.0f, 1.8f})
            EXPECT_LT(OffCentre(fighter.GetPosition() + zaxis * height), 1);
    }

    // The camera looks along its own negative z axis.
    static float Heading() { return Yaw(MainCamera()->GetOrientation() * -zaxis); }

    // Without a jump or a sudden turn.
    void ExpectToGlide(float seconds) {
        // These limits hold for the bench's usual frame rate; at another one the same motion would
        // be cut into larger or smaller steps.
        constexpr float FastestTurn = 3, FastestTilt = 1.5f, LongestStep = 0.5f; // in a frame
        for (int frame = 0; frame < seconds * GameBench::FramesPerSecond; ++frame) {
            const Vector eye = Eye();
            const float before = Heading(), tiltBefore = Pitch(MainCamera()->GetLookDir());
            game.Step();
            EXPECT_LT(magnitude(Eye() - eye), LongestStep);
            EXPECT_LT(std::abs(std::remainder(Heading() - before, 360.0f)), FastestTurn);
            EXPECT_LT(std::abs(Pitch(MainCamera()->GetLookDir()) - tiltBefore), FastestTilt);
        }
    }

    // How far apart the fighters are, across the line of sight.
    float GapInView() const {
        const Vector toHero = Flat(Player()->GetPosition() - Eye()), toFoe = Flat(foe->GetPosition() - Eye());
        // Just one side is normalized, so the product is a length and not a sine. With the hero
        // straight ahead at {0, 3} and the foe at {0.5, 4.5} from the eye, it is 0.5; with both in
        // one line it is 0.
        return std::abs(cross_z(normalize(toHero), toFoe));
    }

    CCreature* foe = nullptr;
};

TEST_F(CombatCamera, KeepsBothFightersInViewWithoutJumpsAsTheyCircle) {
    EXPECT_EQ(App().m_eInputClass, InputClass::Combat);
    for (const float apart : {1.3f, 6.0f}) {
        Put(*Player(), Middle, yaxis);
        Put(*foe, Middle + yaxis * apart, -yaxis);
        game.Run(2);
        // The foe goes round by one degree a frame, which is about 0.1 m at a distance of 6. The
        // first failure ends the circle, lest each later degree report it again; as HasFailure
        // stays true, a later distance is then skipped as well.
        for (int degrees = 0; degrees <= 360 && !HasFailure(); ++degrees) {
            SCOPED_TRACE(testing::Message() << apart << " m at " << degrees);
            const Vector way = YawPitchRoll(static_cast<float>(degrees), 0, 0) * yaxis, before = Eye();
            Put(*foe, Middle + way * apart, -way);
            game.Step();
            EXPECT_LT(magnitude(Eye() - before), 0.5f);
            ExpectInView(*Player());
            ExpectInView(*foe);
        }
    }
}

TEST_F(CombatCamera, ShowsAFoeAtArmsLengthBesideTheHeroAndGoesRoundThem) {
    constexpr float ArmsLength = 1.3f, LeastGap = 0.5f, Clearance = 1.5f;
    Put(*Player(), Middle, yaxis);
    Put(*foe, Middle + yaxis * ArmsLength, -yaxis);
    game.Run(2);
    EXPECT_GT(GapInView(), LeastGap);

    // The hero has got behind his foe.
    Put(*Player(), Middle + yaxis * (2 * ArmsLength), -yaxis);
    // The camera has to change ends without passing through the hero, so its distance is checked
    // in each frame on the way and not just at the end.
    for (int frame = 0; frame < 3 * GameBench::FramesPerSecond; ++frame) {
        game.Step();
        EXPECT_GT(FlatDistance(Eye(), Player()->GetPosition()), Clearance);
    }
    // The hero now faces south, so his back, and the camera with it, is on the north side.
    EXPECT_GT(Eye().y, Player()->GetPosition().y);
    EXPECT_GT(GapInView(), LeastGap);
}

TEST_F(CombatCamera, KeepsItsDirectionWhileTheHeroStepsRoundHisFoeAndBack) {
    constexpr float Apart = 1.6f, MostTurned = 45;
    // The hero is put on a circle around the foe and faces its centre, so that the line between
    // them turns by exactly the given degrees.
    const auto stand = [&](float degrees) {
        const Vector way = YawPitchRoll(degrees, 0, 0) * yaxis;
        Put(*Player(), Middle - way * Apart, way);
    };
    Put(*foe, Middle, -yaxis);
    stand(0);
    game.Run(2);
    const float before = Heading();
    for (const float degrees : {90.0f, 0.0f, -90.0f, 0.0f}) {
        stand(degrees);
        for (int frame = 0; frame < GameBench::FramesPerSecond / 2; ++frame) {
            game.Step();
            // The comparison is with the heading before the first step, so small turns that add up
            // over the four quarter circles are caught too.
            EXPECT_LT(std::abs(std::remainder(Heading() - before, 360.0f)), MostTurned) << degrees;
        }
    }
}

TEST_F(CombatCamera, GoesRoundAHeroWhoTurnsToAFoeAtHisBack) {
    Put(*Player(), Middle, yaxis);
    Put(*foe, Middle + yaxis * 2, -yaxis);
    game.Run(2);
    // The line from hero to foe turns by 180 degrees at once; the camera has to spread that over
    // many frames.
    Put(*foe, Middle - yaxis * 2, yaxis);
    ExpectToGlide(2);
    ExpectInView(*Player());
    ExpectInView(*foe);
}

TEST_F(CombatCamera, NeverTurnsFasterThanItsPlayerCanFollow) {
    constexpr float Fastest = 75, Start = 15; // in degrees per second, the second after a thirtieth of one
    constexpr float FastestTilt = 91;
    struct Turn {
        const char* name;
        Vector hero, foe; // as they stand afterwards
    };
    FightBeforeWall();
    // The same scenes run at three frame rates, because a limit that is kept per frame and not per
    // second would show at one of them.
    for (const int rate : {60, 30, 10}) {
        game.SetFrameRate(rate);
        for (const auto& [name, hero, other] :
             {Turn{"the next foe is behind him", Middle, Middle - yaxis * 2},
              {"the next foe is below the camera", Middle, Middle - yaxis * 4.5f},
              {"he has passed his foe", Middle + yaxis * 3.5f, Middle + yaxis * 2},
              {"a wall is at his back", AtWall, AtWall + yaxis * 2},
              {"he has fled into a corner", {0.8f, 20.8f, 0}, {5, 25, 0}}}) {
            SCOPED_TRACE(testing::Message() << name << ", " << rate << " frames a second");
            Put(*Player(), Middle, yaxis);
            Put(*foe, Middle + yaxis * 2, -yaxis);
            // Three seconds of rest bring the camera to a standstill, which is why the speed can
            // start from 0 and even the first frame's change counts.
            game.Run(3);
            Put(*Player(), hero, FlatDirection(other - hero));
            Put(*foe, other, FlatDirection(hero - other));
            float speed = 0;
            for (int frame = 0; frame < 3 * rate; ++frame) {
                const float before = Heading(), speedBefore = speed;
                const float tiltBefore = Pitch(MainCamera()->GetLookDir());
                game.Step();
                // The turn of one frame times the rate is a speed in degrees per second: 2 degrees
                // at 30 frames are 60, which is below the limit.
                speed = std::remainder(Heading() - before, 360.0f) * static_cast<float>(rate);
                const float tilt = Pitch(MainCamera()->GetLookDir()) - tiltBefore;
                EXPECT_LT(std::abs(tilt) * static_cast<float>(rate), FastestTilt);
                EXPECT_LT(std::abs(speed), Fastest);
                // The allowed change of speed shrinks with the frame: 7.5 at 60 frames a second,
                // 15 at 30 and 45 at 10. It is the same acceleration of 450 degrees per second
                // squared each time.
                EXPECT_LT(std::abs(speed - speedBefore), Start * 30 / static_cast<float>(rate));
            }
            ExpectInView(*Player());
            ExpectInView(*foe);
        }
    }
}

TEST_F(CombatCamera, StandsStillInAPausedFight) {
    Put(*Player(), Middle, yaxis);
    Put(*foe, Middle + yaxis * 2, -yaxis);
    game.Run(2);
    // The pause has to come before the foe is moved, or the camera could begin to follow him.
    App().SetCombatPaused(true, true);
    Put(*foe, Middle - yaxis * 2, yaxis);
    const Vector eye = Eye();
    const float heading = Heading();
    game.Run(1);
    EXPECT_EQ(Eye(), eye);
    EXPECT_NEAR(Heading(), heading, 0.01f);
}

TEST_F(CombatCamera, FollowsTheFightAsQuicklyInLongFrames) {
    constexpr int SlowMachine = 3;
    Put(*Player(), Middle - xaxis * 4, yaxis);
    Put(*foe, Middle - xaxis * 4 + yaxis * 2, -yaxis);
    game.Run(2);
    game.SetFrameRate(SlowMachine);
    Put(*Player(), Middle + xaxis * 4, yaxis);
    Put(*foe, Middle + xaxis * 4 + yaxis * 2, -yaxis);
    // Three frames at this rate make one second, in which the camera must catch up with a fight
    // that has jumped 8 m sideways. A limit of 0.5 asks for the inner half of the picture and not
    // merely for its edge.
    game.Step(SlowMachine);
    for (const CCreature* fighter :
         {static_cast<const CCreature*>(Player()), static_cast<const CCreature*>(foe)})
        EXPECT_LT(OffCentre(fighter->GetPosition() + zaxis), 0.5f);
}

TEST_F(CombatCamera, KeepsTheHeroInViewWithAWallAtHisBack) {
    FightBeforeWall();
    // The near foe could be hidden by the hero and the far one could drop out of the picture,
    // while the wall takes away the room for stepping back.
    for (const float apart : {1.4f, 7.0f}) {
        SCOPED_TRACE(apart);
        Put(*Player(), AtWall, yaxis);
        Put(*foe, AtWall + yaxis * apart, -yaxis);
        game.Run(2);
        ExpectInView(*Player());
        ExpectInView(*foe);
    }
}

TEST_F(CombatCamera, ShowsADistantFoeAlsoToAHeroInACorner) {
    FightBeforeWall();
    for (const Vector& corner : {Vector{0.8f, 20.8f, 0}, Vector{7, 20.8f, 0}, Vector{19.2f, 20.8f, 0}}) {
        SCOPED_TRACE(corner.x);
        // The way leads into the arena, so a foe 9.5 m along it still stands on open ground, short
        // of the middle.
        const Vector way = FlatDirection(Middle - corner);
        Put(*Player(), corner, way);
        Put(*foe, corner + way * 9.5f, -way);
        game.Run(3);
        ExpectInView(*Player());
        ExpectInView(*foe);
    }
}

TEST_F(CombatCamera, GoesRoundAHeroBeforeHeHasBackedIntoAWall) {
    constexpr float Beside = 125; // in degrees; beyond, it looks at his face
    FightBeforeWall();
    Put(*Player(), AtWall + yaxis * 4, yaxis);
    Put(*foe, AtWall + yaxis * 6.2f, -yaxis);
    game.Run(2);
    // The key stays down for the rest of the test, so the hero walks backward by himself and the
    // camera sees a steady approach to the wall instead of a jump.
    game.Key(SDL_SCANCODE_S, true);
    for (int frame = 0; frame < 3 * GameBench::FramesPerSecond; ++frame) {
        game.Step();
        ExpectInView(*Player());
        ExpectInView(*foe);
        EXPECT_LT(std::abs(Aside(*foe)), Beside);
    }
    // If he hadn't come to the wall, the checks above would prove nothing about it.
    EXPECT_LT(Player()->GetPosition().y, AtWall.y + 0.2f);
}

TEST_F(CombatCamera, DoesNotRushUpToAHeroWhoRunsAlongAWall) {
    constexpr float West = 1, East = 7, Speed = 6, LeastDistance = 2.5f, Leap = 0.8f;
    FightBeforeWall();
    Put(*foe, AtWall + yaxis * 2, -yaxis);
    for (const auto& [from, to] : {std::pair(West, East), std::pair(East, West)}) {
        Put(*Player(), {from, AtWall.y, 0}, yaxis);
        game.Run(3);
        float before = FlatDistance(Eye(), Player()->GetPosition());
        // He covers 6 m at 6 m a second, so the run lasts one second of frames.
        const int frames = FloatToInt((East - West) / Speed * GameBench::FramesPerSecond);
        for (int frame = 0; frame <= frames; ++frame) {
            const float x = std::lerp(from, to, static_cast<float>(frame) / static_cast<float>(frames));
            Put(*Player(), {x, AtWall.y, 0}, yaxis);
            game.Step();
            const float distance = FlatDistance(Eye(), Player()->GetPosition());
            EXPECT_GT(distance, LeastDistance) << x;
            // The change from one frame to the next is limited too, because a camera that the wall
            // pushes in and lets go again may keep its least distance and still jump.
            EXPECT_LT(std::abs(distance - before), Leap) << x;
            before = distance;
        }
    }
}

TEST_F(CombatCamera, BeginsAtTheAnglesThatAnAreaAsksFor) {
    for (const float angle : {-25.0f, 25.0f}) {
        game.NewGame("testyard", "before_arena");
        // The angle has to be set before the hero walks in, as the view is meant to begin with it.
        // That is why each round starts a new game instead of using the fight from SetUp.
        game.Object("arena").AsCTrigger()->GetCombatAreaInfo()->m_fInitialCameraAngle = angle;
        WalkIntoFight();
        const float line = Yaw(foe->GetPosition() - Player()->GetPosition());
        EXPECT_NEAR(std::remainder(Heading() - line, 360.0f), angle, 5);
    }
}

// The fight is moved beside the yard's southern wall, so that the camera finds room at its gate.
TEST_F(CombatCamera, DoesNotHideTheFoeBehindTheCornerOfAWall) {
    constexpr Vector BesideTheWall{2.2f, 24, 0}, BesideTheGate{6.9f, 22, 0}, BeyondTheGate{9.9f, 17, 3};
    CGameObject* arena = Objects().GetObjectByTag("arena");
    ASSERT_TRUE(arena);
    arena->SetPositionFar({10, 27.2f, 0}, true);
    Put(*foe, BesideTheWall, -yaxis);
    Put(*Player(), BesideTheGate, yaxis);
    // The camera is put there by hand, so that it starts where the gate's corner can come between
    // it and the foe.
    MainCamera()->SetPosition(BeyondTheGate);
    for (int frame = 0; frame < 2 * GameBench::FramesPerSecond; ++frame) {
        // The facing is set again before each step, so that the hero can't turn away from it in
        // the course of the two seconds.
        Player()->SetOrientationFar(YawPitchRoll(70, 0, 0) * yaxis);
        game.Step();
    }
    // The line runs level at the height of the eye, from above the foe to the camera. With a
    // radius of 0 it asks for sight alone and not for room for the camera.
    EXPECT_FALSE(FindWallOnLine(Flat(foe->GetPosition()) + zaxis * Eye().z, Eye(), 0));
    ExpectInView(*Player());
    ExpectInView(*foe);
}

TEST_F(CombatCamera, HasTheGreatBellBehindIt) {
    constexpr float BellsRadius = 1.52f, Swaying = 0.1f;
    game.ChangeArea("beacon", "start");
    const Vector bell = Flat(game.Object("great_bell").GetPosition()), out = normalize(bell);
    for (const float aside : {-2.0f, 0.0f, 2.0f}) {
        // The line starts 7 m out from the origin towards the bell and ends 1 m past its centre,
        // up to 2 m to either side. It would lead through or close by the bell if nothing stopped
        // it earlier.
        const Vector from = out * 7 + zaxis * 1.5f, to = bell + cross(out, zaxis) * aside + out + zaxis * 4;
        const std::optional<Vector> wall = FindWallOnLine(from, to, CCameraCombat::HitRadius);
        ASSERT_TRUE(wall);
        EXPECT_GT(FlatDistance(*wall, bell), BellsRadius + Swaying);
    }
}

TEST_F(CombatCamera, StaysOnThePlayersSideOfAWall) {
    Put(*Player(), {4, 26.6f, 0}, yaxis);
    Put(*foe, {4, 38, 0}, -yaxis);
    // The larger factor draws the camera back as far as the wall. The check of m_bClipped makes
    // sure that it was really stopped, since in open ground the other checks would mean little.
    Cameras().m_pCombatCamera->m_fDistanceFactor = 2.5f;
    game.Run(2);
    EXPECT_TRUE(Cameras().m_pCombatCamera->m_bClipped);
    EXPECT_GT(Eye().y, 20);
    ExpectInView(*foe);
}

TEST_F(CombatCamera, LeavesAloneWhatAScriptHasFaded) {
    const CArtPlaceable* gate = game.Object("gate").AsCArtPlaceable();
    // The script's fade takes no time, so the gate is at 0 before the camera has had a chance to
    // fade it itself.
    game.RunScript("void main() { FadeObjectAlpha(self, 0, 0); }", gate->GetId());
    game.Run(1);
    EXPECT_EQ(gate->GetBodyModel()->GetModAlpha(), 0);
    foe->SetHealth(0);
    EXPECT_TRUE(game.RunUntil([] { return CurrentCameraType() == CameraType::Exploration; }));
    // The view has changed by now, and this is time enough for a fade back to begin. The gate must
    // not be brought back to full alpha with it.
    game.Run(1.5f);
    EXPECT_EQ(gate->GetBodyModel()->GetModAlpha(), 0);
}

TEST_F(CombatCamera, SeesTheHeroThroughWhoeverStandsBeforeHim) {
    CCreature& other =
        *Objects().CreateDynamicGameObject(CResRef("sandbag"), ObjectType::Creature)->AsCCreature();
    other.m_cPositional.SetPosition(Middle + xaxis * 3);
    other.Activate();
    other.DisableCreatureCombatAIFromScripting(true);
    // The alpha is read after both a step and a look, so that it belongs to the new position and
    // not to the one before.
    const auto alphaAt = [&](const Vector& position) {
        Put(other, position, yaxis);
        game.Step();
        game.Look();
        return other.GetBodyModel()->GetTotalAlpha();
    };
    const Vector hero = Player()->GetPosition(), toEye = Flat(Eye() - hero);
    ASSERT_GT(magnitude(toEye), 3) << "so that he doesn't stand beside the camera";
    // The place is 2.2 m from the camera on the line to the hero: with the camera 4 m away, that
    // is 1.8 m in front of him.
    const Vector before = normalize(toEye) * (magnitude(toEye) - 2.2f);
    EXPECT_LT(alphaAt(hero + before), 0.6f);
    // Turning the direction by a right angle moves the same creature 1.5 m out of the line of
    // sight, where he must be wholly opaque again.
    EXPECT_EQ(alphaAt(hero + before + Vector{-toEye.y, toEye.x, 0} / magnitude(toEye) * 1.5f), 1);
    EXPECT_EQ(foe->GetBodyModel()->GetTotalAlpha(), 1);

    Put(*foe, hero + before, -yaxis);
    game.Step();
    game.Look();
    EXPECT_LT(foe->GetBodyModel()->GetTotalAlpha(), 0.5f) << "his target hides him no less";
    EXPECT_GT(foe->GetBodyModel()->GetTotalAlpha(), 0.2f) << "but its blows have to be seen";
}

// The Bell is broad, and the view of his foe has to last for as long as his form.
TEST_F(CombatCamera, StandsFurtherAsideOfTheBellAlsoAfterFocus) {
    constexpr int Quayside = 0, Bell = 4;
    constexpr float NearFoe = 1.8f, GapBesideTheBell = 1.2f;
    // The fighters are put in place after the change of style, so that both styles are measured
    // from the same positions and with the transformation over.
    const auto switchTo = [&](int style) {
        Player()->StartStyleSwitch(style, false, 1);
        ASSERT_TRUE(game.RunUntil([&] {
            return Player()->GetCurrentStyle() == style && !Player()->GetStatus(Status::SwitchingStyle) &&
                   !Player()->GetStatus(Status::Transforming);
        }));
        Put(*Player(), Middle, yaxis);
        Put(*foe, Middle + yaxis * NearFoe, -yaxis);
        game.Run(2);
    };
    Player()->AddStyle(Bell);
    switchTo(Quayside);
    // This is the measure for what follows: with the same positions an ordinary form leaves less
    // than the gap, so the wider one must come from the Bell.
    EXPECT_LT(GapInView(), GapBesideTheBell);
    switchTo(Bell);
    EXPECT_GT(GapInView(), GapBesideTheBell);
    game.PressKey(SDL_SCANCODE_F);
    EXPECT_TRUE(App().IsInFocusMode());
    // The second press leaves the focus mode. The view that comes back has to be the Bell's and
    // not the usual one.
    game.PressKey(SDL_SCANCODE_F);
    game.Run(1);
    EXPECT_GT(GapInView(), GapBesideTheBell);
}

TEST_F(CombatCamera, OrbitsWhileTheBlockIsHeldAndReturnsAfterTheFight) {
    const float before = Yaw(Player()->GetPosition() - Eye());
    game.Key(SDL_SCANCODE_SPACE, true);
    for (int frame = 0; frame < 30; ++frame) {
        // The mouse moves by 600 in all, in small steps, while the block key is down. The camera
        // has to go round by more than 20 degrees and keep the hero in view.
        game.TurnMouse(20, 0);
        game.Step();
    }
    EXPECT_LT(std::remainder(Yaw(Player()->GetPosition() - Eye()) - before, 360.0f), -20);
    ExpectInView(*Player());
    game.Key(SDL_SCANCODE_SPACE, false);
    ExpectToGlide(2);
    ExpectInView(*Player());
    // The key alone, without the mouse, must not start an orbit, or each block would take the
    // camera from its place.
    game.PressKey(SDL_SCANCODE_SPACE);
    EXPECT_FALSE(Cameras().m_pCombatCamera->m_bOrbiting) << "the mouse rests";

    foe->SetHealth(0);
    EXPECT_TRUE(game.RunUntil([] { return App().m_eInputClass == InputClass::Exploration; }, 15));
    EXPECT_TRUE(WaitFor(CameraType::Exploration));
}

TEST_F(CombatCamera, ShowsAFoeWhoWasChosenInAPause) {
    // Both the hero's target and the camera's are cleared during the pause. Two steps later each
    // must hold the foe again, although the fight itself stands still.
    App().m_bCombatPaused = true;
    Player()->m_TargetingSystem->SetMainCombatTarget({});
    Cameras().m_pCombatCamera->SetTargets(Player()->GetId(), {}, false);
    game.Step(2);
    EXPECT_EQ(Arena::Target(), foe->GetId());
    EXPECT_EQ(Cameras().m_pCombatCamera->GetOtherTarget(), foe);
}

TEST_F(CombatCamera, TurnsToTheFoeWhoIsChosenInAPause) {
    Put(*Player(), Middle, yaxis);
    Put(*foe, Middle + yaxis * 2, -yaxis);
    game.Run(2);
    // The first foe remains the hero's target, while foe now means the newcomer behind him. The
    // check that he is out of the picture makes sure that the camera has something to do.
    AddFoe(Middle + Vector{5, -5, 0});
    foe->DisableCreatureCombatAIFromScripting(true);
    game.Run(0.5f);
    ASSERT_GT(OffCentre(foe->GetPosition()), 1);
    App().SetCombatPaused(true, true);
    game.PressKey(SDL_SCANCODE_TAB);
    ASSERT_EQ(Arena::Target(), foe->GetId());
    // The pause lasts on through these four seconds, so a new choice of target moves the camera
    // although the movement of a fighter would not.
    game.Run(4);
    ExpectInView(*foe);
    ExpectInView(*Player());
}

TEST_F(CombatCamera, OrbitsAsFarWhereFramesAreLong) {
    constexpr int Distance = 600; // of the mouse, in a second
    std::vector<float> turns;
    for (const int rate : {30, 10}) {
        game.SetFrameRate(rate);
        // In the second round this also gives the camera time to return from the orbit of the
        // first.
        game.Run(2);
        const float before = Heading();
        game.Key(SDL_SCANCODE_SPACE, true);
        for (int frame = 0; frame < rate; ++frame) {
            // The mouse covers the same way in a second at either rate, 20 a frame at 30 frames
            // and 60 at 10, so the two turns should be alike within a quarter.
            game.TurnMouse(Distance / rate, 0);
            game.Step();
        }
        turns.push_back(std::remainder(Heading() - before, 360.0f));
        game.Key(SDL_SCANCODE_SPACE, false);
    }
    EXPECT_NEAR(turns[1] / turns[0], 1, 0.25f);
}

// The rows of the camera moves that a blow asks for.
constexpr int Swept = 1, Wide = 2;

// This fixture starts from an arena with a table of its own, so that the angles and sides expected
// below don't depend on the game's data.
class CombatMoveCamera : public testing::Test {
protected:
    void SetUp() override {
        foe = &game.AddFoe("sandbag", {10, 31.5f, 0});
        Arena::Toughen(*foe);
        ASSERT_TRUE(game.BeginFight());
        game.Run(2); // until the view rests
    }

    // The number of a table row is written into an animation of the hero's current style before
    // the blow is struck. It stays there after the call, so each test sets the row that it needs.
    void Strike(int cameraBehaviour) {
        // The tables never change in the game.
        const_cast<CAnimMoveStorage&>(StyleAnimation(Player()->GetCurrentStyle(), BaseAnimationCount() + 1))
            .m_nCameraBehaviour = cameraBehaviour;
        game.PressKey(Arena::Strike);
        game.Run(1.6f);
    }

    // Row 1 names just OtherSide and row 2 just Angle, 70 against 35 in the gaps row, so each test
    // sees the effect of a single column.
    Arena game{{{"cameramoves.table", R"(
columns  Label  Follow:int  Distance:float  Height:float  LookHeight:float  Angle:float  OtherSide:int  Reaim:int  Snap:int
gaps     -      0           0.65            1.25          0.7               35           0              0          0
0  usual  -
1  swept  -
    OtherSide 1
2  wide   -
    Angle 70
)"}}};
    CCreature* foe = nullptr;
};

TEST_F(CombatMoveCamera, ShowsAMoveFromTheOtherSide) {
    for (int blow = 0; blow < 2; ++blow) {
        const float before = Aside(*foe);
        Strike(Swept);
        // A negative product means that the camera has changed sides. The second blow must bring
        // it back, so the side is taken from where it stands and isn't fixed.
        EXPECT_LT(Aside(*foe) * before, 0);
    }
}

TEST_F(CombatMoveCamera, StaysWhereItIsOnceItHasShownAMoveFromTheOtherSide) {
    Strike(Swept);
    game.Run(2);
    const Vector hero = Player()->GetPosition(), ahead = FlatDirection(hero - MainCamera()->GetPosition());
    const float before = Yaw(ahead);
    // Aside falls as the foe's yaw grows, so a turn with its own sign puts him across the line of
    // sight: from 35 to about -40. The camera then already stands well aside and has no reason to
    // move.
    foe->SetPositionFar(hero + CCameraCombat::Rotate2D(ahead, std::copysign(40.0f, Aside(*foe))) * 1.5f,
                        true);
    game.Run(3);
    EXPECT_NEAR(std::remainder(Yaw(hero - MainCamera()->GetPosition()) - before, 360.0f), 0, 15);
}

TEST_F(CombatMoveCamera, ShowsAMoveFromFurtherAside) {
    constexpr float Usual = 40, Further = 50;
    game.Run(2);
    const Vector hero = Player()->GetPosition(), ahead = FlatDirection(hero - MainCamera()->GetPosition());
    // Turning the foe by -40 degrees gives an Aside of 40 while the camera rests. That is below
    // 50, so passing 50 afterwards is the work of the blow's wider angle.
    foe->SetPositionFar(hero + CCameraCombat::Rotate2D(ahead, -Usual) * 1.5f, true);
    game.Run(1);
    EXPECT_LT(Aside(*foe), Further);
    Strike(Wide);
    EXPECT_GT(Aside(*foe), Further);
}

TEST(CombatFraming, LinesMeetInEveryDirection) {
    for (int degrees = 0; degrees < 360; degrees += 15) {
        const Vector along = CCameraCombat::Rotate2D(xaxis, static_cast<float>(degrees));
        const Vector across = CCameraCombat::Rotate2D(along, -90), meeting{30, 40, 0};
        Vector found{};
        // The first line starts 3 past the meeting point and the second 2 before it, so the point
        // must be found backward as well as forward. Steps of 15 degrees include lines along both
        // axes, where a slope would be zero or infinite.
        ASSERT_TRUE(
            CCameraCombat::LineIntersect2D(meeting + along * 3, along, meeting - across * 2, across, found));
        EXPECT_LT(magnitude(found - meeting), 1e-4f) << degrees;
        // Opposite directions are parallel too and have no meeting point. The lines never
        // coincide, because the point {30, 40} lies at about 53 degrees from the origin, which is
        // no multiple of 15.
        EXPECT_FALSE(CCameraCombat::LineIntersect2D({}, along, meeting, -along, found));
    }
}

} // namespace
