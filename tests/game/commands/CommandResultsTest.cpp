// What an author expects of single commands who has only read their list.

#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/commands/CScriptEvent.h"
#include "game/commands/Conditions.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CObjectStorage.h"
#include "game/world/things/CArtPlaceable.h"

namespace {

// One row of the table below: the script runs, the seconds pass, and then the condition in holds
// is tested by a second script. The text in what names the row when it fails.
struct Call {
    const char* what;
    std::string script; // runs on the player
    float seconds;      // that pass before the condition is tested
    std::string holds;
};

TEST(CommandResults, AreWhatTheListPromises) {
    GameBench game;
    game.NewGame("testyard");
    // The rows share one game and run in order, so later ones build on earlier ones: the quest
    // that goes back a step is the one completed in the row before. Waits are chosen to outlast
    // what must not happen. The fog's animation would end after 0.3 seconds, so 0.5 would reveal
    // it, and the first effect would end after 3, so 4 shows that the endless one took over. Of
    // the three amber drops one is removed and one is handed over, which leaves one on each side.
    const Call calls[] = {
        // Some of the others bring up boxes, which stop the game.
        {"what is set ends its animation",
         "AnimateFogFar(50, 0.3); SetFogFar(100); AnimateOceanWaveHeight(1, 1, 1, 1, 0.3); "
         "SetOceanWaveHeight(2, 5);",
         0.5f, "Near(GetFogFar(), 100) && Near(GetOceanWaveHeight(2), 5) && Near(GetOceanWaveHeight(1), 1)"},
        {"an effect that is made endless",
         "ApplyEffectToObject(talker, DURATION_TEMPORARY, Create2DAEffect(effects.debilitation, \"1\"), 3);"
         "ApplyEffectToObject(talker, DURATION_TEMPORARY, Create2DAEffect(effects.debilitation, \"1\"), -1);",
         4, "IsEffectValid(FindFirstEffect(talker))"},
        {"a row that the table of effects lacks", "", 0, "!IsEffectValid(Create2DAEffect(9999, \"1\"))"},
        {"the nearest is never the origin", "SetPosition(chest, GetPosition(gate) - [0, 1, 0]);", 0,
         "FindNearestToObject(chest, TYPE_PLACEABLE) == gate && "
         "FindNearestToObject(chest, TYPE_PLACEABLE, -1) == nobody"},
        {"the judge is self", "", 0,
         "GetRegard(foe) == REPUTATION_HOSTILE && GetRegard2(foe) == GetRegard(foe)"},
        {"a direction that also rises", "", 0, "Near(FacingOfDirection([1, 0, 1]), 0)"},
        {"a power without an answer", "", 0, "Power(-8, 0.33) == 0"},
        {"a gem is an item like others",
         "AddItem(self, items.amber_drop, 3); RemoveItem(self, items.amber_drop);"
         "TransferItem(self, chest, items.amber_drop); TransferItem(chest, self, items.gate_key);",
         0,
         "GetItemCount(self, items.amber_drop) == 1 && GetItemCount(chest, items.amber_drop) == 1 && "
         "IsItemPossessedBy(self, items.amber_drop) && !IsItemPossessedBy(self, items.sea_glass) && "
         "GetItemAquired() == items.gate_key"},
        {"a charm that is handed over can be taken on a flight",
         "AddItem(chest, items.ward); TransferItem(chest, self, items.ward);", 0.1f,
         "GetItemCount(self, items.ward) == 1 && GetItemAquired() == items.ward"},
        {"a task that is done again",
         R"(StartTaskGroup("orsas_oil", 1); SetTaskComplete("orsas_oil", 1, 10); SetTaskComplete("orsas_oil", 2, 20);
            SetTaskComplete("orsas_oil", 1, 10);)",
         0, R"(GetQuestComplete("orsas_oil") && !GetTaskGroupActive("orsas_oil", 2))"},
        {"a quest that goes back a step",
         R"(SwitchToTaskGroup("orsas_oil", 1); SetTaskComplete("orsas_oil", 1, 10);)", 0,
         R"(GetTaskGroupActive("orsas_oil", 2) && !GetTaskGroupActive("orsas_oil", 1))"},
        {"a store opens with its own prices", "OpenStore(shop);", 0,
         "GetBuyPrice(shop, items.amber_drop) == 90 && GetSellPrice(shop, items.amber_drop) == 30"},
    };
    for (const auto& [what, script, seconds, holds] : calls) {
        SCOPED_TRACE(what);
        // The objects are declared here and again for the condition, since the two are separate
        // scripts and share no variables.
        game.RunScript("void main() {" + YardObjects + script + "}");
        game.Run(seconds);
        ExpectAllHold(game, YardObjects, {holds});
    }
}

// Which animation the body shows.
std::string PoseOf(const CCreature& creature) {
    // A time below 0 means that the pose is not playing, so a pose whose time is never filled in
    // is passed over. The dead poses are asked for first and win over "pause" if both are found.
    // An empty result means that none of the three is shown.
    float time = -1, length = 0;
    for (const char* pose : {"deadbck2", "deadfnt2", "pause"})
        if (creature.GetBodyModel() && creature.GetBodyModel()->GetAnimation(pose, &time, &length) &&
            time >= 0)
            return pose;
    return "";
}

TEST(CommandResults, ReachWhoeverIsSwitchedOffDeadOrFightsAlone) {
    GameBench game;
    game.NewGame("testyard");
    CCreature &talker = game.Creature("talker"), &foe = game.Creature("foe");

    // This creature is made directly in the object storage and takes no part in a fight. Asking
    // for its style must still give an answer, 0.
    const CGameObject* idle = Objects().CreateDynamicGameObject("test_villager", ObjectType::Creature);
    ExpectAllHold(game, "", {"GetCurrentStyle(self) == 0"}, idle->GetId());

    // Both use something within half a second.
    game.RunScript("void main() {" + YardObjects + R"(
        SetLocked(gate, false);
        SetPosition(talker, GetPosition(chest) + [0, -1.2, 0]);
        object other = CreateObject(TYPE_CREATURE, "test_villager", Location(GetArea(), GetPosition(gate) - [0, 1, 0], 0));
        AssignCommand(talker, ActionUsePlaceableNow(chest));
        AssignCommand(other, ActionUsePlaceableNow(gate));
    })");
    // Long enough for both to reach for their things and for the chest and the gate to open.
    game.Run(3);
    // The two orders were given in the same script and overlap, so neither may displace the other.
    ExpectAllHold(game, YardObjects, {"GetIsOpen(chest)", "GetIsOpen(gate)"});

    // In an area of combat in which the player has no part.
    game.RunScript("void main() { SetHealth(GetObjectByTag(\"foe\"), 0); }");
    // Setting the health to 0 must lead to death by itself, without a blow or an attacker.
    EXPECT_TRUE(game.RunUntil([&] { return foe.GetDead(); }, 5));
    EXPECT_EQ(foe.m_fHealth, 0);

    // The turn is followed at once by a change of body, and the new body must take over the facing
    // of the old one.
    game.RunScript(R"(void main() {
        object talker = GetObjectByTag("talker");
        FaceAngle(180, false, talker);
        SetAppearance(talker, appearance.wader);
    })");
    game.Run(0.3f);
    ExpectAllHold(game, YardObjects, {"Near(GetFacing(talker), 180)"});
    // The talker is switched off while he is turned and given another appearance. Both changes
    // must be kept and show once he is active again.
    game.RunScript(R"(void main() {
        object talker = GetObjectByTag("talker");
        SetObjectActive(talker, false, 0, 0);
        FaceAngle(90, true, talker);
        SetAppearance(talker, appearance.ysolt);
        SetObjectActive(talker, true, 0, 0);
    })");
    game.Run(0.3f);
    ExpectAllHold(game, YardObjects,
                  {"Near(GetFacing(talker), 90)", "GetAppearance(talker) == appearance.ysolt"});

    game.RunScript(
        "void main() { ApplyEffectToObject(GetObjectByTag(\"talker\"), DURATION_INSTANT, EffectDeath()); }");
    ASSERT_TRUE(game.RunUntil([&] { return talker.GetDead(); }, 5));
    // Each change hits the same dead talker in turn: switching him off and on, giving him a new
    // body, and playing a standing pose on him in a cut-scene. After each one he must lie as
    // before and not stand up.
    for (const char* change :
         {"SetObjectActive(talker, false, 0, 0); SetObjectActive(talker, true);",
          "SetAppearance(talker, appearance.wader);",
          "StartCutscene(); CutsceneStuntAnimation(talker, \"human\", \"pause\"); EndCutscene();"}) {
        game.RunScript("void main() {" + YardObjects + change + "}");
        // Half a second lets a wrong standing pose take hold before the body is looked at.
        game.Run(0.5f);
        EXPECT_EQ(PoseOf(talker), "deadbck2") << change;
    }
}

TEST(CommandResults, AnArcLeavesOutWhoLooksAlongIt) {
    GameBench game;
    game.NewGame("testyard");
    // The script runs on the talker. The location lies 2 metres east of him and faces 0, which is
    // east, so the arc opens away from him and he is behind it.
    ExpectAllHold(game, "location east = Location(GetArea(), GetPosition(self) + [2, 0, 0], 0);",
                  {"FindFirstInShape(east, SHAPE_ARC, 1) == nobody"}, game.Object("talker").GetId());
}

TEST(CommandResults, WhoShootsAThingToPiecesHasItsSilver) {
    GameBench game;
    game.NewGame("testyard");
    CArtPlaceable& chest = *game.Object("chest").AsCArtPlaceable();
    // With one hit point left, a single hit breaks the chest.
    chest.m_nHitPoints = 1;
    // The purse is emptied first, so that the 25 at the end is the chest's silver and nothing
    // else.
    Player()->SetMoney(0, false);
    CScriptEvent hit(ScriptEventType::Damaged); // as a shot tells it
    hit.SetObjectID(0, chest.GetId());
    // The player is the sender and the chest the receiver. The sender is what later counts as the
    // killer and so decides who is paid.
    AIMaster().SignalEvent(Player()->GetId(), chest.GetId(), std::move(hit));
    // The event is handled as the game steps, not within SignalEvent, so the results are read
    // afterwards.
    game.Step(2);
    EXPECT_EQ(chest.m_oidLastKiller, Player()->GetId());
    EXPECT_EQ(Player()->GetMoney(), 25u);
}

TEST(CommandResults, ReachTheExploringHero) {
    GameBench game;
    game.NewGame("testyard");
    // The first turn, to 270, must not win over the queued turn to the chest. The wait of 0
    // seconds must end too, or the queue would never become empty.
    game.RunScript(
        "void main() { FaceAngle(270, true); ActionSetFacing(GetObjectByTag(\"chest\")); ActionWait(0); }");
    game.Run(3);
    ExpectAllHold(game, YardObjects, {"GetCurrentAction() == ACTION_NONE"});
    const Vector wanted = normalize(game.Object("chest").GetPosition() - Player()->GetPosition());
    // The body is measured, as that is what the player sees. Its front is its y axis, and 0.95
    // allows about 18 degrees of error.
    EXPECT_GT(dot(Player()->GetBodyModel()->GetOrientation() * yaxis, wanted), 0.95f);

    game.RunScript("void main() { FadeObjectAlpha(self, 0, 0.5); }");
    game.Run(3);
    EXPECT_EQ(Player()->GetBodyModel()->GetModAlpha(), 0);
    // A cut-scene that starts and ends at once is enough to make the faded hero visible again.
    game.RunScript("void main() { StartCutscene(); EndCutscene(); }");
    game.Run(2);
    EXPECT_EQ(Player()->GetBodyModel()->GetModAlpha(), 1);
}

} // namespace
