/*
 * Shoots projectiles at a foe or into the open and checks where they end and how much harm they
 * do. A shot is created, given its payload and its flight, and activated; after that it is known
 * by its id alone, because it may be deleted in any frame. Most tests therefore wait until no
 * projectile is left before they compare health.
 */
#include "engine/objects/Gob.h"
#include "game/app/CAppBase.h"
#include "game/combat/projectiles/CProjectile.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/effects/EffectRow.h"
#include "game/effects/handlers/EffectHandlers.h"
#include "game/world/things/CArtPlaceable.h"
#include "tests/game/combat/Arena.h"

#include <gtest/gtest.h>

namespace {

// The sample's table has the first, the third and the last of these rows too.
enum Row { Bolt = 1, Homing = 3, Beam = 4, Chain = 5, Spiralling = 7 };
// The row numbers here must agree with Row, which is how the tests choose a flight.
const BenchSource EveryFlight{"projectiles.table", R"(
columns  Model:model  Type:int  TypeNoTarget:int  SpawnPoint:int  TargetPoint:int  BeamModel:model
gaps     cinder_bolt  1         1                 2               1                brine_bolt
1  cinder
3  homing  cinder_bolt  2
4  beam    cinder_bolt  4
5  chain   cinder_bolt  5
7  spiral  cinder_bolt  3
)"};

constexpr int CinderSpell = 1;
constexpr int Damage = 5;

// The payload is attached before the shot is activated, so that even one which hits at once
// carries its harm.
CObjectId ShootFrom(CObjectId source, Row row, CObjectId target, float speed, float range = 20) {
    CProjectile& shot = *Objects().CreateDynamicProjectile();
    shot.m_pPayloadEffect = MakeEffect(EffectRow::DrainHealth, Damage, source);
    EXPECT_TRUE(shot.ResolveBehaviors(row, source, target, speed, range));
    shot.Activate();
    return shot.GetId();
}

CObjectId Shoot(Row row, CObjectId target, float speed, float range = 20) {
    return ShootFrom(Player()->GetId(), row, target, speed, range);
}

// False for a shot that has ended but still exists, and also for one that is already gone.
bool IsFlying(CObjectId shot) {
    return FindObject(shot) && FindObject(shot)->AsCProjectile()->m_bFlying;
}

bool NoneIsLeft() {
    return Objects().GetAll(ObjectType::Projectile).empty();
}

} // namespace

TEST(Projectiles, EachKindOfFlightReachesItsTargetOnce) {
    Arena game({EveryFlight});
    CCreature& foe = game.AddFoe("sandbag", {10, 38, 0});
    Arena::Toughen(foe);
    ASSERT_TRUE(game.BeginFight());

    struct Case {
        const char* name;
        Row row;
        float speed;
    };
    // At 30 frames a second a speed of 30 makes one metre a frame and 150 makes five, more than
    // the foe is wide, so a check of the end points alone would miss him.
    for (const auto& [name, row, speed] : {Case{"a bolt that crosses a metre in a frame", Bolt, 30},
                                           {"one that crosses five", Bolt, 150},
                                           {"with a beam", Beam, 20},
                                           {"a chain", Chain, 20},
                                           {"homing", Homing, 4},
                                           {"homing, and faster than it can stop", Homing, 70},
                                           {"spiralling", Spiralling, 0.25f}}) {
        SCOPED_TRACE(name);
        const float health = foe.m_fHealth;
        Shoot(row, foe.GetId(), speed);
        EXPECT_TRUE(game.RunUntil(NoneIsLeft, 6));
        // Exact, so a shot that hit twice, or in two successive frames, would be noticed.
        EXPECT_EQ(foe.m_fHealth, health - Damage);
    }

    const float health = foe.m_fHealth;
    const int style = Player()->GetCurrentStyle(), move = BaseAnimationCount() + 1;
    Player()->CastSpell(CinderSpell, foe.GetId(), style, move, 1);
    EXPECT_TRUE(game.RunUntil(NoneIsLeft, 3));
    EXPECT_EQ(health - foe.m_fHealth, StyleAnimation(style, move).m_nHealth)
        << "a spell does what its move says";
}

TEST(Projectiles, EndAtTheirRangeAtWallsAndWithoutATarget) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", {10, 38, 0});
    ASSERT_TRUE(game.BeginFight());

    // Three metres at a speed of 10 take 0.3 seconds, and the foe stands farther away than that.
    const CObjectId spent = Shoot(Bolt, foe.GetId(), 10, 3);
    ASSERT_TRUE(game.RunUntil([&] { return !IsFlying(spent); }, 0.5f));
    // The shot has stopped but is still there, playing its end, which is why it can be looked up
    // here.
    EXPECT_TRUE(FindObject(spent)->AsCProjectile()->GetModel()->GetAnimation("expire", nullptr, nullptr));
    EXPECT_TRUE(game.RunUntil(NoneIsLeft, 1));

    Player()->SetPositionFar({5, 24, 0}, true);
    Player()->SetOrientationFar(-yaxis);
    // Without a target it flies where the hero looks, from y 24 towards the wall.
    const CObjectId stopped = Shoot(Bolt, {}, 10);
    ASSERT_TRUE(game.RunUntil([&] { return !IsFlying(stopped); }, 1));
    EXPECT_NEAR(FindObject(stopped)->GetPosition().y, 20.2f, 0.25f) << "the wall";
    EXPECT_EQ(foe.m_fHealth, 30);

    Shoot(Homing, foe.GetId(), 1);
    game.Step(5);
    // The target vanishes in mid-flight, and the homing shot must then end by itself within a
    // second.
    Objects().DeleteGameObject(foe.GetId());
    EXPECT_TRUE(game.RunUntil(NoneIsLeft, 1));
}

TEST(Projectiles, FlyAtTheirOwnSpeedOnceFocusHasEnded) {
    constexpr float Speed = 6;
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", {10, 38, 0});
    ASSERT_TRUE(game.BeginFight());
    App().ActivateFocusMode(Player()->GetId());
    const CObjectId shot = ShootFrom(foe.GetId(), Bolt, Player()->GetId(), Speed);
    // Gives the speed over a single frame: the metres covered times the frames in a second. The
    // shot must still exist after the step.
    const auto flown = [&] {
        const Vector from = FindObject(shot)->GetPosition();
        game.Step();
        return magnitude(FindObject(shot)->GetPosition() - from) * GameBench::FramesPerSecond;
    };
    game.Step(2);
    EXPECT_LT(flown(), 0.9f * Speed);
    App().DeactivateFocusMode();
    EXPECT_NEAR(flown(), Speed, 0.1f);
}

TEST(Projectiles, LeaveNothingInTheirSlots) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", {10, 33, 0});
    Arena::Toughen(foe);
    ASSERT_TRUE(game.BeginFight());

    const float health = foe.m_fHealth;
    // Of 1000 shots the 500 with odd numbers reach the foe, and the others end after half a metre.
    // The expected loss is thus 500 * 5 = 2500, which also shows that no shot has used the effect
    // of another.
    for (int volley = 0; volley < 20; ++volley) {
        // Those with the short range take their effects with them.
        for (int shot = 0; shot < 50; ++shot)
            Shoot(Bolt, foe.GetId(), 30, shot % 2 ? 20 : 0.5f);
        ASSERT_TRUE(game.RunUntil(NoneIsLeft, 2));
    }
    EXPECT_EQ(health - foe.m_fHealth, 500 * Damage);

    CArtPlaceable& turret = *game.Object("turret").AsCArtPlaceable();
    for (const int effect : {CProjectile::None, int{EffectRow::DrainHealth}}) {
        const float before = foe.m_fHealth;
        turret.CastSpell(CinderSpell, {12, 35, 1.3f}, foe.GetId(), effect, Damage);
        // Had nothing been launched, the wait below would succeed at once, and the case without an
        // effect would pass for nothing.
        ASSERT_FALSE(NoneIsLeft());
        ASSERT_TRUE(game.RunUntil(NoneIsLeft, 2));
        EXPECT_EQ(before - foe.m_fHealth, effect == CProjectile::None ? 0 : Damage);
    }
}
