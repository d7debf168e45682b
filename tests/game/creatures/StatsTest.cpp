/*
 * Checks stats, effects and events of creatures spawned in a bench. Two tests bring their own
 * table, so the expected numbers follow from the rows in their text. Changes go in through
 * setters, ApplyEffect or signalled events, frames run where time matters, and results are read
 * from fields or from the log. The scripts add a digit to that log for an event, and TakeLog
 * empties it, so each check sees only what is new.
 */
#include "game/ai/CAIMaster.h"
#include "game/combat/CFocus.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/commands/CScriptEvent.h"
#include "game/creatures/CreatureBench.h"
#include "game/effects/EffectRow.h"

namespace {

constexpr int Debilitation = 4, Shield = 96; // rows of the table of effects
// A row in the table of debilitations, given to bench.Effect after the kind of effect and before
// the duration.
constexpr int Smothered = 2;

TEST(CreatureStats, LossesGoToShieldsAndStopAtTheLimits) {
    CreatureBench bench({BenchSource{"shields.table", "columns Label Health:int Chi:int Focus:int Drunk:int\n"
                                                      "1 shell - 30\n2 bark - 30\n3 ward - 0 10 10 10\n"}});
    CCreature& probe = bench.Spawn({6, 4, 0});
    EXPECT_EQ(probe.m_fHealth, 40) << "a template's creature starts at its base";

    for (const int kind : {1, 2}) {
        SCOPED_TRACE(kind);
        ASSERT_TRUE(probe.ApplyEffect(bench.Effect(Shield, kind, 10)));
        // The shield starts with 30 and takes this loss whole, which leaves 10. Of the next loss
        // of 15 it takes those 10, the other 5 bring health from 40 to 35, and the used-up effect
        // disappears. The gain of 100 then stops at the base of 40, so the second kind starts from
        // the same state.
        probe.ModifyStat(Stat::Health, -20);
        EXPECT_EQ(probe.GetStatusFlag(Status::HealthShield), 10u);
        EXPECT_EQ(probe.m_fHealth, 40);
        probe.ModifyStat(Stat::Health, -15);
        EXPECT_EQ(probe.m_fHealth, 35);
        EXPECT_FALSE(probe.m_pEffects->FindEffect(EffectType::StatShield));
        EXPECT_FALSE(probe.GetStatus(Status::HealthShield));
        probe.ModifyStat(Stat::Health, 100);
        EXPECT_EQ(probe.m_fHealth, 40);
    }

    constexpr Stat Others[] = {Stat::Chi, Stat::Focus, Stat::Drunk};
    probe.SetDrunkBase(40);
    probe.SetDrunk(40);
    probe.SetFocus(40);
    ASSERT_TRUE(probe.ApplyEffect(bench.Effect(Shield, 3, 10)));
    EXPECT_FALSE(probe.GetStatus(Status::Transformed));
    for (const Stat stat : Others) {
        SCOPED_TRACE(static_cast<int>(stat));
        const int before = probe.GetStat(stat);
        // Five points will get through the shield, so a smaller value would stop at zero and spoil
        // the comparison.
        ASSERT_GT(before, 5);
        EXPECT_TRUE(probe.m_pEffects->FindEffect(EffectType::StatShield)) << "it holds while one stat has it";
        // Row 3 holds 10 for each of these stats. A loss of 4 leaves 6, and the following 11 lose
        // 6 to the shield and take 5 from the stat.
        probe.ModifyStat(stat, -4);
        EXPECT_EQ(probe.GetStat(stat), before);
        probe.ModifyStat(stat, -11);
        EXPECT_EQ(probe.GetStat(stat), before - 5);
    }
    EXPECT_FALSE(probe.m_pEffects->FindEffect(EffectType::StatShield));

    probe.SetFlag(GameObjectFlag::Plot, true);
    // The plot flag makes this call do nothing; the same call with true as its second argument
    // gets through.
    probe.SetHealth(20);
    EXPECT_EQ(probe.m_fHealth, 40);
    probe.SetHealth(20, true);
    EXPECT_EQ(probe.m_fHealth, 20);
    probe.SetFlag(GameObjectFlag::Plot, false);

    probe.m_nMinimumHealth = 5;
    probe.SetHealth(-10);
    EXPECT_EQ(probe.m_fHealth, 5);
    EXPECT_FALSE(probe.IsDeadOrDying());

    // With true, the current value moves along with the base: the base goes from 40 to 50 and
    // health from 5 to 15.
    probe.ModifyStatBase(Stat::Health, 10, true);
    EXPECT_EQ(probe.GetHealthBase(), 50u);
    EXPECT_EQ(probe.m_fHealth, 15);
    probe.m_cFocus->SetStatCur(5);
    probe.ModifyStatBase(Stat::Focus, 10, true);
    EXPECT_EQ(probe.GetStat(Stat::Focus), 15) << "the focus follows its maximum only once";
    // A loss larger than the base stops at 0 and doesn't wrap round.
    probe.ModifyStatBase(Stat::Chi, -1000, false);
    EXPECT_EQ(probe.GetChiBase(), 0u);
}

TEST(CreatureStats, ChiIsChargedAndTradedForHealth) {
    CreatureBench bench;
    CCreature& probe = bench.Spawn({6, 4, 0});

    // The charge doesn't grow in proportion to the base: 5 of 40 would make 31.25 of 250, but 20
    // is expected. A base of 0 must give 0.
    for (const auto& [base, charged] : {std::pair{40u, 5.f}, {250u, 20.f}, {0u, 0.f}}) {
        probe.SetChiMode(ChiMode::Charging);
        probe.SetChiBase(base);
        probe.m_fChi = static_cast<float>(base);
        probe.SetStatus(Status::ChargingChi, true);
        bench.game.Step(10);
        EXPECT_EQ(probe.m_fChargedChi, charged) << "with a base of " << base;
    }
    probe.SetChiMode(ChiMode::Powered);

    // Each point of health costs two of chi, and the chi runs out first.
    probe.SetChiBase(20);
    // 20 points of chi buy 10 of health, so health ends near 20, well below its base of 40. That
    // is why the chi is what ends the healing.
    probe.SetChi(20);
    probe.SetHealth(10);
    probe.GetCurrentStyleDescriptor()->m_fHealSpeed = 50;
    probe.GetCurrentStyleDescriptor()->m_fChiHealCost = 2;
    probe.SetStatus(Status::HealingWithChi, true);
    ASSERT_TRUE(bench.game.RunUntil([&] { return !probe.GetStatus(Status::HealingWithChi); }, 2));
    EXPECT_EQ(probe.m_fChi, 0);
    EXPECT_NEAR(probe.m_fHealth, 20, 1);
    // The end of the healing also raises an event for the creature's script, which needs these
    // frames to arrive.
    bench.game.Step(2);
    EXPECT_EQ(bench.TakeLog(), "4");
    EXPECT_EQ(probe.m_pAI->m_nUserDefinedEventNumber, 1022);
}

TEST(CreatureEffects, TimedOnesAreCappedAndExtendedInsteadOfStacked) {
    CreatureBench bench;
    CCreature& probe = bench.Spawn({6, 4, 0});
    const auto running = [&] { return probe.m_pEffects->FindEffect(EffectType::Debilitation); };

    ASSERT_TRUE(probe.ApplyEffect(bench.Effect(Debilitation, Smothered, 1)));
    // The second effect adds its second to the first one, so a single effect lasts about 2
    // seconds: it still runs after 1.7 and is gone after 2.2. Two stacked effects would both have
    // ended after 1.
    ASSERT_TRUE(probe.ApplyEffect(bench.Effect(Debilitation, Smothered, 1)));
    EXPECT_EQ(probe.m_pEffects->GetEffectCount(), 1);
    bench.game.Run(1.7f);
    EXPECT_TRUE(running());
    bench.game.Run(0.5f);
    EXPECT_FALSE(running());

    probe.ApplyEffect(bench.Effect(Debilitation, Smothered, 30));
    Player()->ApplyEffect(bench.Effect(Debilitation, Smothered, 30));
    // Both asked for 30 seconds. The creature's effect is cut to 20 and the player's to 5.
    EXPECT_EQ(running()->m_fDuration, 20);
    EXPECT_EQ(Player()->m_pEffects->FindEffect(EffectType::Debilitation)->m_fDuration, 5);

    probe.m_pCombatAI->SetNeutralStatus(NeutralStatus::ImmuneToEffects, true);
    EXPECT_FALSE(probe.ApplyEffect(bench.Effect(EffectRow::DamageHealth, 10)));
    EXPECT_EQ(probe.m_fHealth, 40);
}

TEST(CreatureEffects, BossesTakeVariantsAndNoCircleOfThemHangs) {
    CreatureBench bench({BenchSource{"debilitations.table", R"(
columns  Status:int  BossEffect:int  BossEffectParam:int  BossEffectDuration:float  BossEffectFeedback:int
1  plain     15   0
2  immune    15  -1
3  weakened  15   4  1  2  1
4  itself    15   4  4  3
5  there     15   4  6  1
6  back      15   4  5  4
)"}});
    CCreature& boss = bench.Spawn({6, 4, 0});
    // The rank makes the Boss columns of the table count for this creature.
    boss.m_pCombatAI->m_nRankBoss = 1;

    struct Case {
        // A takenRow of 0 means that the effect has to be refused.
        int row, takenRow;
        float seconds;
    };
    // Row 1 names no variant and is only cut to 5 seconds, and the -1 in row 2 refuses the effect.
    // Row 3 leads to row 1 for 2 seconds. Row 4 names itself and takes its own 3 seconds. Row 5
    // leads to row 6, which leads back to row 5 with 4 seconds, and there the search has to stop.
    for (const auto& [row, takenRow, seconds] : {Case{1, 1, 5}, {2, 0, 0}, {3, 1, 2}, {4, 4, 3}, {5, 5, 4}}) {
        SCOPED_TRACE(row);
        // Without this, an effect left from the previous case could be extended or found instead
        // of the new one.
        boss.ClearAllEffects();
        EXPECT_EQ(boss.ApplyEffect(bench.Effect(Debilitation, row, 30)), takenRow != 0);
        const CGameEffect* taken = boss.m_pEffects->FindEffect(EffectType::Debilitation);
        EXPECT_EQ(taken ? taken->m_nRowIndex : 0, takenRow);
        EXPECT_EQ(taken ? taken->m_fDuration : 0, seconds);
    }
}

TEST(CreatureEvents, RunTheirScripts) {
    CreatureBench bench;
    CCreature& near = bench.Spawn({8, 4, 0});
    CCreature& far = bench.Spawn({4, 8, 0});
    const CObjectId player = Player()->GetId();

    struct Case {
        CCreature& target;
        ScriptEventType type;
        CObjectId caller;
        const char* log;
    };
    // Of the three clicks only the player's on the near creature runs a script. A click by another
    // creature, or by the player on the far one, leaves the log empty.
    for (const Case& event : {Case{near, ScriptEventType::Damaged, far.GetId(), "1"},
                              {near, ScriptEventType::Clicked, player, "5"},
                              {near, ScriptEventType::Clicked, far.GetId(), ""},
                              {far, ScriptEventType::Clicked, player, ""},
                              {far, ScriptEventType::Blocked, player, "6"}}) {
        AIMaster().SignalEvent(event.caller, event.target.GetId(), CScriptEvent(event.type));
        bench.game.Run(0.7f); // Clicks are dropped for a while after each.
        EXPECT_EQ(bench.TakeLog(), event.log);
    }
    EXPECT_EQ(near.m_oidLastDamager, far.GetId());
    EXPECT_EQ(far.m_oidBlockingObject, player);

    const CObjectId id = far.GetId();
    AIMaster().AddEventDeltaTime(0, 0, id, id, EVENT_DESTROY_OBJECT);
    // The same event that removes a creature must leave the player in place.
    AIMaster().AddEventDeltaTime(0, 0, id, player, EVENT_DESTROY_OBJECT);
    bench.game.Step(2);
    EXPECT_FALSE(FindCreature(id));
    EXPECT_TRUE(Player()->IsActive());
}

} // namespace
