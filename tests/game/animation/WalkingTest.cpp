/*
 * Steers the hero by keys and stick and checks how far it gets, which animation plays and whether
 * its feet slide. Most tests place it with Put, hold a key for some time and compare the way
 * covered with what RunSpeed allows. Others look at walls, steps and people in the way, at
 * evasions, and at turns that scripts ask for. The last one checks, without a running game, how an
 * angle becomes one of eight directions.
 */
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CMoveData.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/GameBench.h"
#include "game/support/Soles.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ground/FlatGeometry.h"

#include <gtest/gtest.h>

namespace {

constexpr float RunSpeed = 4.5f;
// The way covered in one frame at a run, which serves as the tolerance for distances.
constexpr float OneStep = RunSpeed * GameBench::FrameSeconds;

class Walking : public testing::Test {
protected:
    Walking() { game.NewGame("testyard"); }

    // Places the hero and lets it come to rest. The facing matters to the keys as well, since W
    // leads where the hero was made to look.
    void Put(const Vector& position, const Vector& facing = yaxis) {
        Player()->SetPositionFar(position, true);
        Player()->SetOrientationFar(facing);
        // A key that comes again sooner than this is a double tap.
        game.Run(0.4f);
    }

    static std::string Playing(const CCreature& creature = *Player()) {
        // The name starts out empty, so that a string can be made of it even if no animation is
        // reported.
        const char* name = "";
        creature.GetBodyModel()->GetCurrentAnimationState(&name, nullptr, nullptr, nullptr, nullptr);
        return name;
    }

    GameBench game;
};

TEST_F(Walking, KeysMoveTheHeroWithAGaitWhoseFeetDoNotSlide) {
    struct Case {
        std::vector<SDL_Scancode> keys;
        Vector way;
        const char* animation;
    };
    // Each way has length 1, also the one of two keys: W and D together must give about 3.2 along
    // each axis in a second, not 4.5.
    for (const auto& [keys, way, animation] :
         {Case{{SDL_SCANCODE_W}, yaxis, "run"},
          {{SDL_SCANCODE_S}, -yaxis, "runb"},
          {{SDL_SCANCODE_A}, -xaxis, "runl"},
          {{SDL_SCANCODE_D}, xaxis, "runr"},
          {{SDL_SCANCODE_W, SDL_SCANCODE_D}, normalize({1, 1, 0}), "run"}}) {
        SCOPED_TRACE(animation);
        // The run starts 3 short of (8, 10) and so passes through that point whatever its way: W
        // starts at (8, 7), D at (5, 10).
        Put(Vector{8, 10, 0} - way * 3);
        for (const SDL_Scancode key : keys)
            game.Key(key, true);
        // These frames bring the hero up to speed. With the start taken earlier, the way covered
        // would fall short of a full second's run.
        game.Step(8);
        const Vector start = Player()->GetPosition();
        // The measurement itself runs the game, for about a second, which is why the next line can
        // expect a way of RunSpeed.
        EXPECT_LT(MeasureSliding(game, *Player()), OneStep / 8);
        EXPECT_LT(magnitude(Player()->GetPosition() - start - way * RunSpeed), OneStep);
        EXPECT_EQ(Playing(), animation);

        for (const SDL_Scancode key : keys)
            game.Key(key, false);
        game.Step(2);
        EXPECT_EQ(Playing(), "halt") << "it sets the feet down";
        game.Run(0.4f);
        EXPECT_EQ(Playing(), "pause");
    }

    // Half the stick's way is a walk.
    Put({8, 4, 0});
    game.PadAxis(SDL_CONTROLLER_AXIS_LEFTY, 0);
    game.Step(2);
    // Up is negative on a stick. The way expected is 0.45 of a run's, about 2 in a second, and not
    // 0.55.
    game.PadAxis(SDL_CONTROLLER_AXIS_LEFTY, -0.55f);
    game.Step(8);
    const float start = Player()->GetPosition().y;
    EXPECT_LT(MeasureSliding(game, *Player()), OneStep / 8);
    EXPECT_NEAR(Player()->GetPosition().y - start, RunSpeed * 0.45f, 0.5f);
    EXPECT_EQ(Playing(), "walk");
}

TEST_F(Walking, TheHeroSlidesAlongWallsAndStopsInCorners) {
    const float space = Player()->GetPersonalSpace();
    Put({12, 9, 0}, normalize({1, 1, 0}));
    // Unhindered, a second's diagonal run would add about 3.2 to both x and y. The wall stops x
    // one personal space before 12.8, while y must still gain its full share, so the slide costs
    // no speed along the wall.
    game.HoldKey(SDL_SCANCODE_W, 1);
    EXPECT_NEAR(Player()->GetPosition().x, 12.8f - space, 0.03f);
    EXPECT_NEAR(Player()->GetPosition().y, 9 + RunSpeed * std::sqrt(0.5f), 0.3f);

    Put({18, 17.5f, 0}, normalize({1, 1, 0}));
    game.Key(SDL_SCANCODE_W, true);
    game.Run(1.5f);
    const Vector corner = Player()->GetPosition();
    EXPECT_GT(corner.x, 19.4f);
    EXPECT_NEAR(corner.y, 19.4f - space, 0.15f);
    // The key is still down here. Pushing on into the corner must not make the hero tremble.
    for (int frame = 0; frame < 10; ++frame) {
        game.Step();
        EXPECT_LT(magnitude(Player()->GetPosition() - corner), 0.02f);
    }
}

TEST_F(Walking, TheNextWayIsFreeAfterASlide) {
    // Negative yaw turns clockwise, so this way is 10 degrees off the x axis and meets the wall
    // almost head-on.
    Put({12, 9, 0}, YawPitchRoll(-80, 0, 0) * yaxis);
    game.HoldKey(SDL_SCANCODE_W, 0.7f);
    const Vector start{8, 10, 0}, way = YawPitchRoll(-150, 0, 0) * yaxis;
    Put(start, way);
    game.HoldKey(SDL_SCANCODE_W, 0.7f);
    // The product counts progress along the new way alone. A direction left over from the slide
    // would bend the run and lower it: about 3.1 is possible, and 2.25 is demanded.
    EXPECT_GT(dot(Player()->GetPosition() - start, way), RunSpeed * 0.5f);
}

TEST_F(Walking, TheHeroClimbsStepsAndDoesNotPassThroughPeople) {
    Put({14, 6, 0}, xaxis);
    // At 4.5 a second this run covers up to 3.6, enough to get onto the steps and stand 0.3
    // higher.
    game.HoldKey(SDL_SCANCODE_W, 0.8f);
    EXPECT_NEAR(Player()->GetPosition().z, 0.3f, 0.01f);

    const CCreature& talker = game.Creature("talker");
    Put(talker.GetPosition() + xaxis * 2, -xaxis);
    game.Key(SDL_SCANCODE_W, true);
    // Each frame is checked, because a hero who had slipped through and come out behind would be
    // far enough away again at the end.
    for (int frame = 0; frame < 20; ++frame) {
        game.Step();
        EXPECT_GT(FlatDistance(Player()->GetPosition(), talker.GetPosition()),
                  Player()->GetPersonalSpace() + talker.GetPersonalSpace() - 0.05f);
    }
}

TEST(WalkingOnTheQuay, TheHeroPassesBetweenAnyTwoPeople) {
    constexpr float NextToEachOther = 3.5f, Before = 1.5f, Aside = 0.15f;
    GameBench game;
    game.NewGame("quay");
    int gaps = 0;
    // Each pair comes up twice, in both orders. The exchange turns the way around, so every gap is
    // tried from both sides.
    for (const CGameObject* one : Objects().GetAll(ObjectType::Creature)) {
        for (const CGameObject* other : Objects().GetAll(ObjectType::Creature)) {
            const Vector apart = other->GetPosition() - one->GetPosition();
            if (one == other || magnitude(apart) > NextToEachOther)
                continue;
            ++gaps;
            // The way is level and at right angles to the line between the two: if they stand
            // along x, it leads along -y.
            const Vector along = normalize(apart), way = cross(along, zaxis),
                         middle = one->GetPosition() + apart / 2;
            for (const float aside : {-Aside, Aside}) {
                // From 1.5 before the middle, 0.8 s of running could lead 2.1 beyond it. Passing
                // it by 1 counts as through.
                Player()->SetPositionFar(middle - way * Before + along * aside, true);
                Player()->SetOrientationFar(way);
                game.Run(0.4f);
                game.HoldKey(SDL_SCANCODE_W, 0.8f);
                EXPECT_GT(dot(Player()->GetPosition() - middle, way), 1)
                    << "between " << one->GetTag().CStr() << " and " << other->GetTag().CStr();
            }
        }
    }
    // Without a pair that stands close enough, the loops would pass without having tested
    // anything.
    EXPECT_GT(gaps, 0);
}

TEST_F(Walking, AnEvasionCarriesTheHeroForwardAndEnds) {
    const Vector start = Player()->GetPosition();
    game.PressKey(SDL_SCANCODE_SPACE);
    EXPECT_EQ(Playing(), "cddgrun");
    EXPECT_TRUE(game.RunUntil([] { return !Player()->GetStatus(Status::Evading); }, 1));
    game.Step(3);
    EXPECT_NEAR(Player()->GetPosition().y - start.y, 1.7f, 0.3f);
    game.Run(0.4f);
    EXPECT_EQ(Playing(), "pause");
}

TEST_F(Walking, AFurtherTapDoesNotChangeTheLeap) {
    const Vector start = Player()->GetPosition();
    // The taps follow each other well within 0.4 s. The second makes the double tap that starts
    // the leap, and the third falls into it, as does the key held below.
    for (int tap = 0; tap < 3; ++tap) {
        game.HoldKey(SDL_SCANCODE_W, 0.05f);
        game.Step();
    }
    ASSERT_TRUE(Player()->GetStatus(Status::Evading));
    game.Key(SDL_SCANCODE_W, true);
    EXPECT_TRUE(game.RunUntil([] { return !Player()->GetStatus(Status::Evading); }, 1));
    EXPECT_NEAR(Player()->GetPosition().y - start.y, 1.9f, 0.2f);
}

TEST_F(Walking, AnEvasionEndsWithTheBodyThatMadeIt) {
    game.PressKey(SDL_SCANCODE_SPACE);
    ASSERT_TRUE(Player()->GetStatus(Status::Evading));
    // The appearance stays the same, but the body is made anew in the middle of the evasion. Were
    // the evasion to live on without it, the hero would not obey the key that follows.
    Player()->Transform(Player()->GetAppearanceType(), -1);
    const Vector start = Player()->GetPosition();
    game.HoldKey(SDL_SCANCODE_W, 0.5f);
    EXPECT_GT(FlatDistance(Player()->GetPosition(), start), 1);
}

TEST_F(Walking, TheHeroTurnsWhenAScriptAsksWhileNobodySteers) {
    // Both the turn at a stroke and the gradual one must last: two seconds later the hero may be
    // off by less than 3 degrees.
    for (const bool snap : {true, false}) {
        const Vector facing = snap ? normalize({-0.3f, 1, 0}) : -yaxis;
        Put({5, 5, 0}, xaxis);
        Player()->SetOrientation(facing, snap);
        game.Run(2);
        EXPECT_GT(dot(Player()->GetOrientation(), facing), 0.999f);
    }
}

TEST_F(Walking, ALargeTurnIsMadeByItsAnimation) {
    CCreature& talker = game.Creature("talker");
    Put(talker.GetPosition() + Vector{1, -4, 0});
    talker.GetBodyModel()->SetForceAnimate(true);
    // The first turn leaves the talker looking 169 degrees counter-clockwise from the x axis, and
    // the second facing lies at 27 degrees. The shortest way there is 142 degrees to the right,
    // hence "turnr".
    for (const auto& [facing, animation] :
         {std::pair{normalize({-1, 0.2f, 0}), "turnl"}, {normalize({1, 0.5f, 0}), "turnr"}}) {
        talker.SetOrientation(facing, false, TurnDirection::Shortest, 15);
        game.Step(3);
        EXPECT_EQ(Playing(talker), animation);
        game.Run(1.5f);
        EXPECT_GT(dot(talker.m_pAnimBase->GetOrientation(), facing), 0.999f);
        EXPECT_EQ(Playing(talker), "pause");
    }
}

TEST(Movement, FallsIntoEightDirections) {
    using enum MoveDirection;
    // Each direction covers 45 degrees around its middle, so the borders lie at 22.5, 247.5 and
    // 337.5. The angles stand just beside them: 247 is still BackLeft, 248 is Left. The last pair
    // checks that Forward goes on across the full circle.
    for (const auto& [clockwise, expected] : {std::pair{22.4f, Forward},
                                              {22.6f, ForwardRight},
                                              {90, Right},
                                              {135, BackRight},
                                              {180, Back},
                                              {247, BackLeft},
                                              {248, Left},
                                              {337, ForwardLeft},
                                              {338, Forward}}) {
        MoveDirection direction;
        CMoveDataCreature::GetCombatMovementDirection(xaxis, YawPitchRoll(-clockwise, 0, 0) * xaxis * 3,
                                                      nullptr, &direction);
        EXPECT_EQ(direction, expected) << clockwise;
    }
}

} // namespace
