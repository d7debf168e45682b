/*
 * Checks that creatures come back from a save as they were. Three tests save and load a whole
 * game, then find the creature again by its id and compare fields, position and the log of its
 * scripts. The last one works on a single creature in memory: it writes the fields to bytes and
 * reads them into short-lived copies, over several rounds and with damaged bytes.
 */
#include "game/SavedBench.h"
#include "game/ai/CAIMaster.h"
#include "game/combat/CFocus.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/commands/CScriptEvent.h"
#include "game/creatures/CreatureBench.h"
#include "support/DamagedFiles.h"
#include "support/Diagnostics.h"

namespace {

kit::GffStruct SavedState(CCreature& creature) {
    return Saved([&](CResGFF* file, CResStruct* top) { EXPECT_TRUE(creature.Save(file, top)); });
}

auto SavedBytes(CCreature& creature) {
    return kit::WriteGff("SAV ", SavedState(creature));
}

// A creature leaves its fight by being loaded, and stands at rest.
auto WithoutAnimations(std::span<const std::byte> bytes) {
    // Only labels at the top level are compared with "Anim"; fields inside nested structures and
    // lists stay. Bytes that can't be read make value() throw, so this is for undamaged saves.
    kit::GffStruct state = kit::ReadGff(bytes).value().top;
    std::erase_if(state.fields, [](const auto& field) { return field.label.starts_with("Anim"); });
    return kit::WriteGff("SAV ", state);
}

// The health base is raised to 70 before health is set to 55, so the two differ and a load that
// merely refilled health would be noticed. Style 1 is made current before style 0 is removed
// again, and must still be current after a load.
void ChangeEverything(CCreature& creature) {
    creature.SetHealthBase(70);
    creature.SetHealth(55);
    creature.SetChi(7);
    creature.m_cFocus->SetStatCur(3);
    creature.SetAlignment(200);
    creature.SetPlotGiver(true);
    creature.SetAggressivenessValue(12);
    creature.m_fCombatProbabilities[2] = 0.9f;
    creature.m_bUseDefaultDeath = false;
    creature.m_fSize = 1.05f;
    creature.IlluminationSet({0, 0.5f, 1}, 100);
    creature.AddStyle(0);
    creature.AddStyle(1);
    creature.SetCurrentStyle(1);
    creature.RemoveStyle(0);
}

TEST(CreatureSaving, ALoadedGameHasTheCreatureAsItWas) {
    CreatureBench bench;
    CCreature& before = bench.Spawn({6, 8, 0}, {1, 0, 0});
    CCreature& corpse = bench.Spawn({6, 3, 0}, bench.North, "probe_walker");
    const CObjectId id = before.GetId(), corpseId = corpse.GetId();
    corpse.SetHealth(0);
    bench.game.Run(4);
    const Vector grave = corpse.GetPosition();
    // Empties the log, which by now holds the "2" of the corpse's death. A "2" found at the end
    // can therefore only come from a second death.
    bench.TakeLog();
    ChangeEverything(before);

    ASSERT_EQ(bench.game.Save("probe"), SaveResult::Ok);
    ASSERT_TRUE(bench.game.Load("probe"));
    bench.game.Step(3);

    const CCreature* after = FindCreature(id);
    ASSERT_TRUE(after && after->IsActive());
    EXPECT_EQ(after->GetPosition(), (Vector{6, 8, 0}));
    EXPECT_GT(after->GetOrientation().x, 0.999f);
    EXPECT_EQ(after->GetHealthBase(), 70u);
    EXPECT_EQ(after->m_fHealth, 55);
    EXPECT_EQ(after->m_fChi, 7);
    EXPECT_EQ(after->GetStat(Stat::Focus), 3);
    EXPECT_EQ(after->m_nAlignment, 200);
    EXPECT_TRUE(after->m_bPlotGiver);
    // ChangeEverything asked for 12, but the creature ends up with 9.
    EXPECT_EQ(after->m_nAggressiveness, 9);
    EXPECT_EQ(after->m_fCombatProbabilities[2], 0.9f);
    EXPECT_FALSE(after->m_bUseDefaultDeath);
    EXPECT_EQ(after->m_fSize, 1.05f);
    EXPECT_EQ(after->m_vIllumination, (Vector{0, 0.5f, 1}));
    EXPECT_EQ(after->GetCurrentStyle(), 1);
    EXPECT_EQ(after->m_lstStyles.size(), 2u);

    const CCreature* body = FindCreature(corpseId);
    ASSERT_TRUE(body && body->IsActive());
    EXPECT_TRUE(body->GetDead());
    EXPECT_LT(FlatDistance(body->GetPosition(), grave), 0.01f);
    EXPECT_EQ(bench.TakeLog().find('2'), std::string::npos) << "it doesn't die a second time";
}

TEST(CreatureSaving, OrdersAndEventsGoOnAfterALoad) {
    CreatureBench bench;
    CCreature& walker = bench.Spawn({6, 3, 0});
    const CObjectId id = walker.GetId();
    const Vector goal{9, 9, 0};
    walker.AddMoveToPointAction(NewActionGroup, {6, 9, 0});
    walker.AddMoveToPointAction(NewActionGroup, goal);
    // The event is due after 3000 ms. One second passes before the save and 1.5 after the load,
    // 2.5 in all, so the log is still empty. One second more makes 3.5, and the "4" must be there.
    // If the load started the delay again, only 2.5 seconds of it would have passed by then.
    AIMaster().SignalEvent(id, id, CScriptEvent(ScriptEventType::UserDefined), 3000);
    bench.game.Run(1);
    // The save has to catch the creature while it walks, or the test would say nothing about
    // orders in progress.
    ASSERT_TRUE(walker.m_fWalkSpeed > 0);

    ASSERT_EQ(bench.game.Save("walk"), SaveResult::Ok);
    ASSERT_TRUE(bench.game.Load("walk"));
    bench.game.Run(1.5f);
    EXPECT_EQ(bench.TakeLog(), "");
    bench.game.Run(1);
    EXPECT_EQ(bench.TakeLog(), "4");
    EXPECT_TRUE(bench.RunActions(*FindCreature(id), 15));
    EXPECT_LT(FlatDistance(FindCreature(id)->GetPosition(), goal), 0.2f);
}

TEST(CreatureSaving, OneThatHasJustDiedDoesNotDieAgain) {
    CreatureBench bench;
    CCreature& victim = bench.Spawn({6, 3, 0}, bench.North, "probe_walker");
    const CObjectId id = victim.GetId();
    victim.SetHealth(0);
    // Three frames are enough for the "2" of the death, while the "3" that follows it is still to
    // come. After the load the log must hold just "3", and the area one pile; a repeated death
    // would log "2" again.
    bench.game.Step(3);
    ASSERT_EQ(bench.TakeLog(), "2");

    ASSERT_EQ(bench.game.Save("fall"), SaveResult::Ok);
    ASSERT_TRUE(bench.game.Load("fall"));
    bench.game.Run(4);
    EXPECT_TRUE(FindCreature(id)->GetDead());
    EXPECT_EQ(bench.TakeLog(), "3");
    EXPECT_EQ(ActiveArea()->GetGroundPiles().size(), 1u);
}

TEST(CreatureSaving, AFighterSurvivesRoundTripsAndDamagedSaves) {
    CreatureBench bench;
    CCreature& fighter = bench.Spawn({6, 8, 0});
    ChangeEverything(fighter);
    fighter.StartCombatMode();
    bench.game.Run(0.5f);

    // Reads the bytes into a new creature that has the fighter's id and template, and tells
    // whether they were accepted. The callback runs only then, between Activate and Deactivate,
    // and must not keep the reference, because the copy ends with the call.
    const auto reload = [&](std::span<const std::byte> bytes, const std::function<void(CCreature&)>& use) {
        CCreature copy;
        copy.SetId(fighter.GetId());
        copy.m_cTemplateResRef = fighter.m_cTemplateResRef;
        copy.Init();
        copy.CreateStaticCResObject();
        bool accepted = false;
        LoadBytes(bytes, [&](CResGFF* file, CResStruct* top) { accepted = copy.Load(file, top); });
        if (accepted) {
            copy.Activate();
            use(copy);
            copy.Deactivate(0);
        }
        return accepted;
    };

    const auto first = SavedBytes(fighter);
    // The starting value only gives the variable its type; the callback replaces it.
    auto loaded = first;
    ASSERT_TRUE(reload(first, [&](CCreature& copy) { loaded = SavedBytes(copy); }));
    auto latest = loaded;
    // The same variable is read and overwritten in one call. That works because reload has
    // finished reading the bytes when it runs the callback.
    for (int round = 0; round < 4; ++round)
        ASSERT_TRUE(reload(latest, [&](CCreature& copy) { latest = SavedBytes(copy); }));
    EXPECT_EQ(latest, loaded);
    EXPECT_EQ(WithoutAnimations(loaded), WithoutAnimations(first));

    const ExpectedAssertions badRows;
    // A damaged copy may be refused or accepted, so the result is ignored. One that is accepted
    // has to get through an update.
    ForEachDamagedCopy(first, [&](std::span<const std::byte> damaged) {
        reload(damaged, [](CCreature& copy) { copy.Update(); });
    });
}

} // namespace
