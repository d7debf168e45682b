// What the commands of effects do, and a creature's whole life in scripts.

#include "game/app/CAppBase.h"
#include "game/commands/Conditions.h"
#include "game/effects/EffectBench.h"
#include "game/effects/visual/CCrustEffect.h"
#include "support/Diagnostics.h"

namespace {

// From its spawn script on, this crosses the machine, delayed work, tables, pulses, events and death.
TEST(EffectCommands, ACreaturePoisonsItselfAtAnyFrameRate) {
    // Row 1 of the table takes 30 health at an interval of 1, and the spawn script applies it
    // after a delay of 1 second, for 6 seconds. From 100 health that leaves 70, 40 and 10, so the
    // fourth pulse kills, about 5 seconds after the spawn and before the effect runs out by
    // itself.
    EffectBench game({
        {"overtime.table", "columns A B Interval Health\n1 strong - - 1 30\n"},
        {"doomed.objects", "creature doomed\n appearance wader\n faction hostile\n experience 25\n"
                           " on spawn doom\n on damaged note_damaged\n on death note_death\n"},
        {"doom.script", R"(void main() {
            SetIntVar("Log", 9);
            SetHealth(self, 100);
            SetIntVar("Runs", GetIntVar("Runs") + 7);
            DelayCommand(1, ApplyEffectToObject(self, DURATION_HEARTBEAT,
                                                Create2DAEffect(effects.damage_over_time, "1"), 6));
        })"},
    });
    // Declared outside the loop, so that the second victim stands at 8 and not where the first one
    // fell, at 6.
    float x = 4;
    // The steps are in microseconds: about 30 frames a second, then 10. What follows must come out
    // the same for both.
    for (const uint64_t step : {33'333, 100'000}) {
        SCOPED_TRACE(step);
        App().m_worldTimer.SetFixedStep(step);
        App().m_combatTimer.SetFixedStep(step);
        // Experience and time are read before the spawn, because the spawn script already starts
        // the delay that leads to the death.
        const uint32_t experience = Player()->m_nExperience;
        const uint64_t start = WorldTimer().GetSnapshotTime();
        const CCreature& victim = game.Dummy({x += 2, 8, 0}, "doomed");
        ASSERT_TRUE(game.RunUntil([&] { return victim.IsDeadOrDying(); }));
        // The window runs from 5.0 to 5.8 seconds. It has room for the late frames of the coarse
        // step, but not for a pulse more or less.
        EXPECT_NEAR(static_cast<double>(WorldTimer().GetSnapshotTime() - start), 5.4e6, 0.4e6);
        ASSERT_TRUE(game.RunUntil([&] { return victim.GetDead(); }));
        game.Step(5);
        // The spawn script starts the log at 9 for each victim, and the events add digits: a 1 for
        // each of the three hurts and a 2 for the death. The fatal pulse therefore leaves no 1 of
        // its own.
        EXPECT_EQ(game.TakeLog(), 91112) << "It is hurt three times, and dies once.";
        EXPECT_EQ(Player()->m_nExperience, experience + 25);
    }
    // Each spawn script adds 7, so 14 means that it ran once for each of the two victims. A second
    // run for either would give 21.
    ExpectAllHold(game, "", {R"(GetIntVar("Runs") == 14)"});
}

TEST(EffectCommands, MakeApplyWalkAndRemove) {
    EffectBench game;
    // The two stand 2 apart, inside the radius of 3 that the script uses, and the script finds the
    // other one as the creature nearest to self. A creature placed closer would take its part.
    CCreature& self = game.Dummy({8, 8, 0});
    const CCreature& near = game.Dummy({10, 8, 0});
    // The walk over the effects of near finds the poison, then nothing, and the call after that
    // finds the poison again, so a walk that has ended begins anew. Removing by row and value
    // needs both to match: "2" leaves the poison in place, which kept records before "1" is tried.
    // The death is applied as permanent, yet the effect found on near afterwards is a temporary
    // one.
    ExpectAllHold(
        game, R"(
        object near = FindNearestToObject(self, TYPE_CREATURE);
        ApplyEffectInRadius(GetLocation(self), DURATION_INSTANT, EffectModHealth(-10), 0, 3);
        ApplyEffectToObject(self, DURATION_INSTANT, EffectDamageHealth(30));
        ApplyEffectToObject(self, DURATION_INSTANT, EffectModChi(-20));
        ApplyEffectToObject(self, DURATION_INSTANT, EffectMovementSpeedDecrease(50));
        effect linked = EffectLinkEffects(EffectModHealth(-5), EffectModChi(-5));
        ApplyEffectToObject(self, DURATION_INSTANT, linked);

        effect poison = Create2DAEffect(effects.damage_over_time, "1");
        ApplyEffectInRadius(GetLocation(self), DURATION_HEARTBEAT, poison, 9, 3, false);
        effect first = FindFirstEffect(near);
        effect second = FindNextEffect(near);
        effect again = FindNextEffect(near);
        RemoveEffect(near, EffectEmpty(), effects.damage_over_time, "2");
        int kept = IsEffectValid(FindFirstEffect(near));
        RemoveEffect(near, EffectEmpty(), effects.damage_over_time, "1");
        RemoveEffect(self, first);
        CreateCrustEffect(self, visualcrusts.healing);
        ApplyEffectToObject(near, DURATION_PERMANENT, EffectDeath());)",
        {
            "GetHealth(self) == 70 && GetChi(self) == 30",
            "GetEffectCreator(EffectModHealth(1)) == nobody && GetEffectCreator(EffectModChi(1)) == self",
            "GetEffectSubType(linked) == 24 && !IsEffectValid(EffectEmpty())",
            "GetEffectType(first) == EFFECT_DAMAGE_OVER_TIME && GetEffectDurationType(first) == 5",
            "!IsEffectValid(second) && IsEffectValid(again) && kept",
            "!IsEffectValid(FindFirstEffect(self))",
            "GetIsDead(near) && GetEffectDurationType(FindFirstEffect(near)) == DURATION_TEMPORARY",
        },
        self.GetId());
    // Must agree with visualcrusts.healing in the scripts, which create and destroy the crust by
    // that name while the checks here ask by number.
    constexpr int HealingCrust = 10;
    EXPECT_TRUE(CCrustEffect::IsEffectActive(self.GetId(), HealingCrust, true));
    // The next script looks for a corpse to revive, so the dying must be over before it starts.
    ASSERT_TRUE(game.RunUntil([&] { return near.GetDead(); }));

    // Declared here and not at the top, so that it covers the second script and not the first.
    const ExpectedAssertions complaints;
    // Each round links the chain to itself, which doubles it, until linking yields an invalid
    // effect. The round that fails is counted too, so the bounds mean that between two and eight
    // links succeed; the limit of 30 ends the loop if linking never fails. The chain is never
    // applied, so the damage of 30 is what the first script dealt.
    ExpectAllHold(game, R"(
        object corpse = FindNearestToObject(self, TYPE_CREATURE);
        ApplyEffectToObject(corpse, DURATION_INSTANT, EffectResurrection());
        DestroyCrustEffect(self, visualcrusts.healing);
        effect chain = EffectModHealth(-1);
        int links = 0;
        while (links < 30 && GetEffectType(chain) != EFFECT_INVALID) {
            chain = EffectLinkEffects(chain, chain);
            links = links + 1;
        })",
                  {"links > 2 && links < 10", "!GetIsDead(corpse) && GetHealth(corpse) == 100",
                   "GetTotalDamageDealt() == 30 && GetDamageDealtByType(0) == -30",
                   R"(!IsEffectValid(Create2DAEffect(0, "5")))"},
                  self.GetId());
    EXPECT_FALSE(CCrustEffect::IsEffectActive(self.GetId(), HealingCrust, true));
}

// The declarations leave out the optional arguments, or have one too many.
TEST(EffectCommands, OptionalArgumentsHaveTheirDefaultsAndASurplusEndsTheScript) {
    // The number after the equals sign chooses the command, so these declarations are free to use
    // names and parameter lists of their own.
    EffectBench game({
        {"odd/odd.commands", R"(
            void SetIntVar(string name, int value) = 581;
            effect Make(int row, string value) = 857;
            effect Haste(int amount, int surplus) = 165;
            void Apply(object target, int type, effect what, float seconds) = 220;
            void Remove(object target, effect what) = 87;
            void Wait(float seconds) = 202;)"},
        {"odd/short_forms.script", R"(void main() {
            effect poison = Make(3, "1");
            Apply(self, 5, poison, 9);
            Apply(self, 0, Make(9, "-7"), 0);
            Remove(self, poison);
            Wait(5);
            SetIntVar("Runs", 1);
            Haste(1, 2);
            SetIntVar("Runs", 2);
        })"},
    });
    const CCreature& dummy = game.Dummy({8, 8, 0});
    // Runs stays at 1 because the script ends at Haste, before it can store 2. The lost 7 health
    // come from Make(9, "-7"), and the wait queued earlier is still the current action.
    ExpectAllHold(game, R"(ExecuteScript(self, "short_forms");)",
                  {R"(GetIntVar("Runs") == 1)", "GetHealth(self) == 93 && GetCurrentAction() == ACTION_WAIT",
                   "!IsEffectValid(FindFirstEffect(self))"},
                  dummy.GetId());
}

TEST(EffectCommands, PutUpWithWildNumbersAndTablesThatLackColumns) {
    // Row 1 exists here, but the Interval and Health columns that the first test fills are
    // missing.
    EffectBench game({BenchSource{"overtime.table", "columns Label\n1 bare\n"}});
    const CCreature& dummy = game.Dummy({8, 8, 0});
    const ExpectedAssertions complaints;
    // Rows 1 to 119 are tried a tenth of a second apart, with two victims for each row. Every
    // victim is destroyed 0.2 seconds after it is made, so they don't pile up in the area.
    game.RunScript(R"(
        void Try(int row, string value) {
            object victim = CreateObject(TYPE_CREATURE, "dummy", Location(GetArea(), [6, 8, 0], 0));
            effect what = Create2DAEffect(row, value);
            ApplyEffectToObject(victim, GetEffectDurationType(what), what, 2);
            RemoveEffect(victim, what, row, "7");
            DestroyObject(victim, 0.2);
        }
        void main() {
            for (int row = 1; row < 120; row++) {
                DelayCommand(row * 0.1, Try(row, "-1"));
                DelayCommand(row * 0.1, Try(row, "2147483647"));
            }
            ApplyEffectToObject(self, DURATION_HEARTBEAT, Create2DAEffect(effects.damage_over_time, "1"), 2);
        })",
                   dummy.GetId());
    // The last tries start at 11.9 seconds and their victims go at 12.1, so 13 seconds cover them
    // all.
    game.Run(13);
    // The dummy's own poison finds no Health column and takes nothing, and its 2 seconds are long
    // over by now.
    EXPECT_EQ(dummy.m_fHealth, EffectBench::Health);
    EXPECT_EQ(dummy.m_pEffects->GetEffectCount(), 0);
}

} // namespace
