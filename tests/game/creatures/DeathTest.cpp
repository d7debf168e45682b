/*
 * Kills creatures in many ways and follows what comes after: the fall, the death, the pile, the
 * fade and the gains of the killer. Health that runs out first sets the Dying status, and GetDead
 * turns true only when the fall is over, so the tests run the game in between. The digits in the
 * log show which scripts ran and in what order. What happens to the body afterwards is read from
 * its model.
 */
#include "engine/objects/Gob.h"
#include "game/ai/CAIMaster.h"
#include "game/creatures/CreatureBench.h"
#include "game/effects/EffectRow.h"
#include "game/world/things/CGroundPile.h"

namespace {

// The first is a row for Effect, not the status of the same name; the second is the value that
// goes with it.
constexpr int DamageOverTime = 3, Poison = 1;

TEST(CreatureDeath, AFallIsFollowedByDeathAPileAndAFade) {
    CreatureBench bench;
    CCreature& probe = bench.Spawn({6, 8, 0});
    // The killer is taken from the last damager, so he is named before the blow.
    probe.m_oidLastDamager = Player()->GetId();

    probe.ApplyEffect(bench.Effect(EffectRow::DamageHealth, 1000));
    EXPECT_TRUE(probe.GetStatus(Status::Dying));
    bench.game.Step(3);
    EXPECT_FALSE(probe.GetDead()) << "the fall takes its time";
    ASSERT_TRUE(bench.game.RunUntil([&] { return probe.GetDead(); }, 4));
    bench.game.Step(2);
    EXPECT_FALSE(probe.GetStatus(Status::Dying));
    EXPECT_EQ(bench.TakeLog(), "23");
    EXPECT_EQ(probe.m_oidLastKiller, Player()->GetId());
    ASSERT_EQ(ActiveArea()->GetGroundPiles().size(), 1u);
    EXPECT_LT(FlatDistance(ActiveArea()->GetGroundPiles()[0]->m_vPosition, {6, 8, 0}), 1);

    const auto alpha = [&] { return probe.GetBodyModel()->GetModAlpha(); };
    ASSERT_TRUE(bench.game.RunUntil([&] { return alpha() < 0.6f; }));
    // The first value seen below 0.6 must still be above 0.5, which shows a gradual fade rather
    // than a sudden disappearance.
    EXPECT_GT(alpha(), 0.5f);
    ASSERT_TRUE(bench.game.RunUntil([&] { return alpha() == 0; }));
    // The invisible body stays active for about three seconds more: it is still there after 2.8
    // and gone by 3.2.
    bench.game.Run(2.8f);
    EXPECT_TRUE(probe.IsActive());
    bench.game.Run(0.4f);
    EXPECT_FALSE(probe.IsActive());
    EXPECT_EQ(bench.TakeLog(), "");
}

TEST(CreatureDeath, ComesByEveryRoad) {
    CreatureBench bench;
    struct Road {
        const char* name;
        std::function<void(CCreature&)> kill;
        bool bodyIsSeen;
    };
    const Road roads[] = {
        {"poison, whose pulse is running as the death removes it",
         [&](CCreature& probe) {
             probe.SetHealth(4);
             probe.ApplyEffect(bench.Effect(DamageOverTime, Poison, 10));
         },
         true},
        {"a scratch on a brittle creature",
         [](CCreature& probe) {
             probe.SetStatus(Status::Brittle, true);
             probe.ModifyStat(Stat::Health, -1);
         },
         false},
        {"no health at its first update",
         [](CCreature& probe) {
             // Writes the field directly instead of calling SetHealth, so that only the first
             // update can notice that he has no health.
             probe.m_fHealth = 0;
             probe.m_bFirstUpdate = true;
         },
         true},
        {"killed by the script that made it",
         [](CCreature& probe) {
             probe.SetHealth(0);
             probe.m_bFirstUpdate = true;
         },
         true},
        {"in the middle of a walk",
         [&](CCreature& probe) {
             probe.AddMoveToPointAction(NewActionGroup, probe.GetPosition() + Vector{0, 4, 0});
             bench.game.Run(1);
             probe.SetHealth(0);
         },
         true},
        {"in the middle of a gesture",
         [&](CCreature& probe) {
             probe.SetAnimation(AnimationId::Use);
             bench.game.Run(0.3f);
             probe.SetHealth(0);
         },
         true},
        {"hidden and shown again in the middle of the fall",
         [&](CCreature& probe) {
             probe.SetHealth(0);
             bench.game.Step(3);
             probe.Deactivate(0);
             bench.game.Step(3);
             probe.Activate();
         },
         true},
    };
    float x = 0;
    for (const Road& road : roads) {
        SCOPED_TRACE(road.name);
        // Each victim stands 2 further east than the last, clear of the bodies before it.
        CCreature& probe = bench.Spawn({x += 2, 3, 0});
        road.kill(probe);
        EXPECT_TRUE(bench.game.RunUntil([&] { return probe.GetDead(); }, 8));
        bench.game.Run(1);
        // One second after death the body must still be visible, except for the brittle creature,
        // which leaves none to see.
        EXPECT_EQ(probe.GetBodyModel()->GetModAlpha() > 0, road.bodyIsSeen);
        const char* pose = "";
        probe.GetBodyModel()->GetCurrentAnimationState(&pose, nullptr, nullptr, nullptr, nullptr);
        EXPECT_STRNE(pose, "pause");
        const std::string log = bench.TakeLog();
        // The death script must run exactly once and after the others: 23 passes, while 233 or 32
        // fails.
        EXPECT_TRUE(log.ends_with('3') && log.find('3') == log.size() - 1) << log;
    }
}

TEST(CreatureDeath, TheKillerGainsWhatTheWayToDieGives) {
    CreatureBench bench({BenchSource{"dying.table", R"(
columns  DeactivateDelay:float  UseDefaultDeathType:int  StatTransfer:int  Effect:effects  EffectParam:int
1  plain       2  1  1  battery_projectile  1
2  vanishing
4  shattering
9  hero
)"}});
    CCreature& probe = bench.Spawn({6, 8, 0});
    // Starting from 1, the killer gets 5 at once and 3 more later, which makes the 6 and the 9
    // checked below.
    Player()->SetChi(1);
    probe.m_oidLastDamager = Player()->GetId();
    probe.SetHealth(0);
    EXPECT_EQ(Player()->m_fChi, 6) << "some of the chi goes over at once";
    EXPECT_FALSE(probe.ApplyEffect(bench.Effect(EffectRow::ModChi, 1))) << "nothing else reaches the dying";
    EXPECT_TRUE(bench.game.RunUntil([] { return Player()->m_fChi == 9; }, 10)) << "some flies to the player";
}

TEST(CreatureDeath, ABodyBagLiesWhereTheTintedCreatureFell) {
    CreatureBench bench;
    CCreature& probe = bench.Spawn({6, 8, 0}, {1, 0, 0}, "probe_walker");
    probe.SetHealth(0);
    ASSERT_TRUE(bench.game.RunUntil([&] { return probe.GetDead(); }, 4));
    // The tint lasts half a second and the model is exchanged while it runs, so it ends on a model
    // it didn't start on. The full second below covers that end.
    probe.IlluminationSet({1, 0, 0}, 0.5f);
    const Vector place = probe.GetPosition();

    AIMaster().AddEventDeltaTime(0, 0, probe.GetId(), probe.GetId(), EVENT_SPAWN_BODY_BAG,
                                 CAIVariantData(std::make_unique<CResRef>("chest")));
    bench.game.Run(1);
    EXPECT_STRCASEEQ(probe.GetBodyModel()->GetModelName(), "chest");
    EXPECT_EQ(probe.GetPosition(), place);
    EXPECT_EQ(probe.GetBodyModel()->GetPosition(), place);
    EXPECT_FALSE(probe.HasCollisionVolume());
    EXPECT_EQ(probe.m_fIlluminationDuration, 0);
}

} // namespace
