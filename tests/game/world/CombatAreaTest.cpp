// When the fight of a combat area begins and ends, and what the hero can do afterwards.

#include "game/app/CAppBase.h"
#include "game/campaign/saves/SaveList.h"
#include "game/combat/Arena.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"

#include <gtest/gtest.h>

namespace {

// Stages fights in the test arena and checks how the trigger, the hero's combat mode and the input
// follow when somebody comes, leaves, falls or changes sides. The usual path is to place a
// creature with a tag, wait for the fight, change one thing by a script that finds the creature by
// this tag, and then see whether the fight ends or goes on. Tests that run several cases in one
// game begin the area again before each, since factions, deaths and the state of the trigger would
// otherwise carry over.
constexpr Vector Outside{10, 10, 0}, Inside{10, 34, 0};

class Ring : public Arena {
public:
    using Arena::Arena;

    // Puts the names in front of the script, in the same function. The tags are looked up anew in
    // each call, so a creature has to have its tag before a script can use its name.
    void Do(const std::string& script) {
        const std::string names = R"(
            object ring = GetObjectByTag("arena");
            object foe = GetObjectByTag("foe");
            object other = GetObjectByTag("other");
            object hero = GetPlayer();
        )";
        RunScript("void main() {" + names + script + "}");
    }

    // The tag is the one by which Do finds the creature. With its combat AI off it doesn't fight
    // by itself, so what changes in the fight comes from the test.
    CCreature& AddIdle(const char* tag, const Vector& position, const char* templateName = "sandbag") {
        CCreature& creature = AddFoe(templateName, position);
        creature.SetTag(tag);
        creature.DisableCreatureCombatAIFromScripting(true);
        return creature;
    }

    CCombatAreaInfo& Area() { return *Object("arena").AsCTrigger()->GetCombatAreaInfo(); }

    // Everybody forgets the fight before.
    void BeginAgain() { NewGame("testarena"); }

    // Leaving the combat mode isn't enough, the input has to be back to exploration as well. This
    // is also true if no fight has begun, so a test has to see the beginning first.
    bool Ends(float seconds = 8) {
        return RunUntil(
            [] { return !Player()->IsInCombatMode() && App().m_eInputClass == InputClass::Exploration; },
            seconds);
    }

    // Presses the key as a player would, because the modes may look right while the hero is still
    // held. Less than 2 of way in a second counts as being stuck.
    bool HeroCanWalk() {
        Step(3);
        const Vector before = Player()->GetPosition();
        HoldKey(SDL_SCANCODE_W, 1);
        return magnitude(Player()->GetPosition() - before) > 2;
    }
};

TEST(CombatAreas, EndTheirFightWhenNobodyIsHostile) {
    struct Case {
        const char* name;
        Vector foe;
        const char* script;
    };
    Ring game;
    // The first three foes never set foot in the ring and are only added to the fight, so no step
    // out of the trigger can tell the area that they are gone. In the last case the foe keeps its
    // faction, and the regard between the factions changes in both directions.
    for (const auto& [name, foe, script] : {
             Case{"dead outside", Outside, "SetHealth(foe, 0);"},
             {"destroyed outside", Outside, "DestroyObject(foe);"},
             {"switched off outside", Outside, "SetObjectActive(foe, false);"},
             {"gives up", Inside, "JoinFaction(foe, FACTION_NEUTRAL);"},
             {"gives up in a scene", Inside,
              "StartCutscene(); JoinFaction(foe, FACTION_NEUTRAL); DelayCommand(1, EndCutscene());"},
             {"surrenders", Inside, "AssignCommand(foe, SurrenderToEnemies());"},
             {"makes peace", Inside,
              "SetFactionReputation(FACTION_HOSTILE, 0, 100); SetFactionReputation(0, FACTION_HOSTILE, "
              "100);"},
         }) {
        SCOPED_TRACE(name);
        game.BeginAgain();
        game.AddIdle("foe", foe);
        game.Step(2);
        game.Do("AddCombatAreaParticipant(ring, foe);");
        // Waits for the input of combat, so that each script acts on a fight that has really
        // begun.
        EXPECT_TRUE(game.RunUntil([] { return App().m_eInputClass == InputClass::Combat; }));
        game.Step(5);
        game.Do(script);
        EXPECT_TRUE(game.Ends());
        EXPECT_FALSE(game.Area().IsActive());
        EXPECT_TRUE(game.HeroCanWalk());
    }
}

TEST(CombatAreas, BeginTheFightOfWhoeverStandsThere) {
    struct Case {
        const char* name;
        const char* before;
        const char* script;
    };
    Ring game;
    // What stands in the way of the fight is set up first and taken away by the script. The foe
    // doesn't move in between, so the fight has to begin without anybody entering anew.
    for (const auto& [name, before, script] : {
             Case{"turns hostile", "JoinFaction(foe, FACTION_NEUTRAL);",
                  "JoinFaction(foe, FACTION_HOSTILE);"},
             {"a feud", "JoinFaction(foe, FACTION_NEUTRAL);",
              "SetFactionReputation(FACTION_NEUTRAL, 0, 0); SetFactionReputation(0, FACTION_NEUTRAL, 0);"},
             {"the trigger was off", "SetObjectActive(ring, false);", "SetObjectActive(ring, true);"},
             {"barred", "SetDoNotEnterCombatAreas(foe, true);", "SetDoNotEnterCombatAreas(foe, false);"},
         }) {
        SCOPED_TRACE(name);
        game.BeginAgain();
        // Starts outside, so that the obstacle is already in force when the foe enters.
        CCreature& foe = game.AddIdle("foe", Outside);
        game.Do(before);
        foe.SetPositionFar(Inside, true);
        game.Run(1);
        EXPECT_FALSE(Player()->IsInCombatMode());
        game.Do(script);
        EXPECT_TRUE(game.BeginFight());
        EXPECT_TRUE(foe.IsInCombatMode());
    }
}

TEST(CombatAreas, StayOnWhenSomebodyLeavesInPeace) {
    Ring game;
    game.AddIdle("other", {5, 30, 0}, "test_villager");
    game.Step(5);
    game.Do("SetPosition(other, [5, 10, 0]);");
    game.Run(1);
    Player()->SetPosition({10, 15, 0});
    game.Run(1);
    // The villager and the hero have both gone off without a fight. If the area took this for the
    // end of one, it would be switched off and the foe placed below would meet no fight.
    EXPECT_TRUE(game.Area().IsActive());
    Player()->SetPosition({10, 25, 0});
    game.AddIdle("foe", Inside);
    EXPECT_TRUE(game.BeginFight());
}

TEST(CombatAreas, WaitForTheHeroWhoseFollowerComesAheadOfHim) {
    Ring game;
    Player()->SetPosition({10, 10, 0});
    game.AddIdle("foe", Inside);
    Player()->SetHenchmanState(0, 0, HenchmanState::InParty);
    Player()->SetCurrentlySelectedHenchman(0, 0, {}, Player()->GetId(), true);
    CCreature& follower = *Player()->GetHenchmanObject(0);
    follower.SetTag("other");
    follower.SetPositionFar({10, 28, 0}, true);
    game.Run(1);
    // The follower has to be taken in without the hero first, or his leaving would prove nothing.
    // Once he has jumped back, the hero's own coming must still begin the fight.
    ASSERT_TRUE(game.Area().IsParticipant(follower.GetId()));
    game.Do("AssignCommand(other, ActionJumpToObject(hero));");
    ASSERT_TRUE(game.RunUntil([&] { return !game.Area().IsParticipant(follower.GetId()); }));
    Player()->SetPosition({10, 25, 0});
    EXPECT_TRUE(game.BeginFight());
}

TEST(CombatAreas, LetGoOfAHeroWhomAScriptPutsElsewhere) {
    Ring game;
    game.AddIdle("foe", Inside);
    ASSERT_TRUE(game.BeginFight());
    // Within a scene the hero is put outside and, a second later, back inside: the fight goes on.
    // The same move without a scene and without a return, further down, has to end it although the
    // foe still stands.
    game.Do("StartCutscene(); SetPosition(hero, [10, 8, 0]); "
            "DelayCommand(1, { SetPosition(GetPlayer(), [10, 29, 0]); EndCutscene(); });");
    game.Run(2);
    EXPECT_TRUE(Player()->IsInCombatMode() && game.Area().IsActive());
    game.Do("SetPosition(hero, [10, 8, 0]);");
    EXPECT_TRUE(game.Ends());
    EXPECT_TRUE(game.HeroCanWalk());
}

TEST(CombatAreas, GoOnWhenANewFoeComesAsTheLastOneFalls) {
    Ring game;
    game.AddIdle("other", Inside);
    ASSERT_TRUE(game.BeginFight());
    game.Do("SetHealth(other, 0);");
    // Long enough for the fall to be under way, but before the fight is over, so that the new foe
    // comes into an ending that has already begun.
    game.Run(0.8f);
    CCreature& foe = game.AddIdle("foe", Arena::InReach);
    ASSERT_TRUE(game.RunUntil([&] { return Arena::Target() == foe.GetId(); }));
    game.Run(2);
    game.Do("AddCombatStyle(hero, styles.lamp_pole, 1, QUICK_SLOT_ANY); SetCurrentStyle(hero, "
            "styles.lamp_pole);");
    game.Run(2);
    // The hero must still be able to fight properly: the weapon of the new style stays in his
    // hand, and a blow has to cost the new foe health.
    EXPECT_FALSE(Player()->GetValidStyleDescriptor()->GetWeaponModels().empty());
    const float health = foe.m_fHealth;
    game.PressKey(Arena::Strike);
    EXPECT_TRUE(game.RunUntil([&] { return foe.m_fHealth < health; }, 2));
    game.Do("SetHealth(foe, 0);");
    EXPECT_TRUE(game.Ends());
}

TEST(CombatAreas, GoOnWhenANewFoeComesAsTheLastOneGivesUp) {
    Ring game;
    game.AddIdle("foe", Inside);
    ASSERT_TRUE(game.BeginFight());
    // The last foe gives up and the next one appears in the same command, so there is no frame
    // between them in which nobody is hostile.
    game.Do(R"(DelayCommand(0.1, {
        JoinFaction(GetObjectByTag("foe"), FACTION_NEUTRAL);
        CreateObject(TYPE_CREATURE, "sandbag", Location(GetArea(GetPlayer()), [10, 34, 0], 180));
    });)");
    EXPECT_FALSE(game.Ends(1));
    EXPECT_TRUE(game.Area().IsActive());
    // Otherwise it ends at once, so that the same script may ask for a save.
    game.Do(R"(DelayCommand(0.1, {
        JoinFaction(GetObjectByTag("sandbag"), FACTION_NEUTRAL);
        RequestPlotPointSave("", "", 1);
    });)");
    EXPECT_TRUE(game.Ends(1));
    // Exactly one save: the request was neither refused nor carried out twice.
    EXPECT_EQ(ListSaves().size(), 1u);
}

TEST(CombatAreas, EndWithoutTheMovesThatAreStillStaged) {
    Ring game;
    Player()->SetPositionFar(Outside, true);
    game.Step(3);
    game.AddIdle("foe", {10, 35, 0});
    game.Step(3);
    Player()->SetPositionFar({10, 30, 0}, true);
    ASSERT_TRUE(game.BeginFight());
    const Vector place = Player()->GetPosition();
    // Both moves are staged and the area is switched off in the same script, before a frame can
    // play them. The place is compared exactly, so even the start of a move would show.
    game.Do("PerformStyleMove(foe, hero, mv_wader.claw); PerformStyleMove(hero, foe, mv_quayside.straight); "
            "SetCombatAreaActive(ring, false);");
    game.Run(2);
    EXPECT_EQ(Player()->GetPosition(), place);
}

// A confusion makes everybody its victim's foe, for three seconds.
TEST(CombatAreas, OutliveAConfusionOnlyWithFoes) {
    Ring game({{"confusions.table", "columns Status:int ChangeFaction:int\n1 turned 2 1\n"}});
    // The rest of a call whose beginning, with the victim, is put in front of it below. The foe
    // dies in the same script, so from then on only the confusion or another foe can keep the
    // fight going.
    const std::string turn =
        R"(, DURATION_TEMPORARY, Create2DAEffect(effects.confusion, "1"), 3); SetHealth(foe, 0);)";
    game.AddIdle("foe", Inside);
    game.AddIdle("other", {5, 30, 0});
    ASSERT_TRUE(game.BeginFight());
    game.Do("ApplyEffectToObject(hero" + turn);
    // Five seconds outlast the confusion of three, so here it is the other foe who keeps the fight
    // alive.
    EXPECT_FALSE(game.Ends(5));
    EXPECT_TRUE(game.Area().IsActive() && Arena::Target().IsValid());

    game.BeginAgain();
    Player()->SetHenchmanState(0, 0, HenchmanState::InParty);
    Player()->SetCurrentlySelectedHenchman(0, 0, {}, Player()->GetId(), true);
    Player()->GetHenchmanObject(0)->DisableCreatureCombatAIFromScripting(true);
    Player()->GetHenchmanObject(0)->SetTag("other");
    game.AddIdle("foe", Inside);
    ASSERT_TRUE(game.BeginFight());
    game.Do("ApplyEffectToObject(other" + turn);
    // The follower is the only foe left, and only while he is confused. After two seconds the
    // fight still has to be on; the wait below reaches past the third, when it has to end.
    EXPECT_FALSE(game.Ends(2));
    EXPECT_TRUE(game.Ends());
}

TEST(CombatAreas, EndAfterASecondLife) {
    constexpr float Dying = 0.3f, Dead = 4;
    Ring game;
    // The hero is called back once while he is still falling and once when he has long been dead.
    for (const float wait : {Dying, Dead}) {
        SCOPED_TRACE(wait);
        game.BeginAgain();
        game.AddIdle("foe", Inside);
        ASSERT_TRUE(game.BeginFight());
        Player()->SetHealth(0);
        game.Run(wait);
        game.Do("DelayCommand(0.1, { ApplyEffectToObject(GetPlayer(), DURATION_INSTANT, "
                "EffectResurrection(1)); EndCutscene(); });");
        game.Run(3);
        EXPECT_FALSE(Player()->IsDeadOrDying());
        EXPECT_GT(Player()->m_fHealth, 1);
        // The foe still stands, so the second life goes on in the same fight, which then has to
        // end as usual with the foe's death.
        EXPECT_TRUE(Player()->IsInCombatMode());
        game.Do("SetHealth(foe, 0);");
        EXPECT_TRUE(game.Ends());
        EXPECT_TRUE(game.HeroCanWalk());
    }
}

} // namespace
