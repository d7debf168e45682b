// Timed events and queues of actions, in the running game.

#include "game/ai/CAIMaster.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/commands/CScriptEvent.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/GameBench.h"
#include "game/support/Spawning.h"
#include "game/world/things/CArtPlaceable.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace {

// Appends to a campaign string, so the final text shows both which commands ran and in what order.
// It is put in front of the scripts that use it.
const std::string Note =
    R"(void Note(string what) { SetStringVar("LampsLit", GetStringVar("LampsLit") + what); })";

// Runs a game in which scripts leave their traces in two campaign variables of one name: a string,
// written by Note and read by Notes, and an integer that counts runs. The two are stored apart, so
// resetting the counter keeps the text. Events and actions are carried out as the game is stepped,
// so a test has to let time pass before it looks.
class ClockAndQueue : public testing::Test {
protected:
    ClockAndQueue() { game.NewGame("testyard"); }

    void Script(const std::string& body, CObjectId self = {}) {
        game.RunScript(Note + "void main() {" + body + "}", self);
    }
    static std::string Notes() { return Campaign()->m_varTable.GetString(0, 0).CStr(); }

    // The scripts twice, on_talk and on_lock each cause themselves two more times, by a delayed
    // command, an event and a lock handler. The helper's other handlers note event numbers, count
    // sightings and open a blocking door.
    GameBench game{{
        {"helper.objects", "creature helper\n    appearance teveth\n    health 10\n    on user on_user\n    "
                           "on perceived on_sight\n    on blocked on_blocked\n    on conversation on_talk\n"},
        {"on_user.script", Note + "void main() { Note(IntToString(GetUserDefinedEventNumber())); }"},
        {"twice.script", R"(void main() {
            SetIntVar("LampsLit", GetIntVar("LampsLit") + 1);
            DelayCommand(0, ExecuteScript(self, "twice"));
            DelayCommand(0, ExecuteScript(self, "twice"));
        })"},
        {"on_talk.script", R"(void main() {
            SetIntVar("LampsLit", GetIntVar("LampsLit") + 1);
            SignalEvent(self, EventConversation());
            SignalEvent(self, EventConversation());
        })"},
        {"on_lock.script", R"(void main() {
            SetIntVar("LampsLit", GetIntVar("LampsLit") + 1);
            SetLocked(self, true);
            SetLocked(self, true);
        })"},
        {"casket.objects", "placeable casket\n    model chest\n    on lock on_lock\n"},
        {"on_blocked.script", "void main() { ActionOpenDoorNow(GetBlockingDoor()); }"},
        {"on_sight.script", "void main() { SetIntVar(\"LampsLit\", GetIntVar(\"LampsLit\") + 1); }"},
    }};
};

TEST_F(ClockAndQueue, EventsComeByTheirTimeAndThenInOrder) {
    const CObjectId helper = SpawnCreature("helper", {8, 6, 0}).GetId();
    // What is due at once still waits for the next step. "b" is posted while "a" runs and so comes
    // a step later, and a negative delay drops the command.
    Script(R"(
        DelayCommand(1, Note("c"));
        DelayCommand(0, { Note("a"); DelayCommand(0, Note("b")); });
        DelayCommand(1, Note("d"));
        SignalEvent(self, EventUserDefined(3));
        DelayCommand(-1, Note("never"));
        DelayCommand(2, Note("cleared"));)",
           helper);
    EXPECT_EQ(Notes(), "");
    game.Step();
    EXPECT_EQ(Notes(), "a3");
    game.Run(0.9f);
    EXPECT_EQ(Notes(), "a3b");

    // The second spent paused must not count, or "c" and "d" would already be due.
    App().SetGamePaused(true);
    game.Run(1);
    EXPECT_EQ(Notes(), "a3b");
    App().SetGamePaused(false);
    game.Run(0.2f);
    // About 1.1 seconds of game time have passed, so "cleared", due at 2, is still waiting and is
    // removed.
    Script("ClearDelayCommands();", helper);
    game.Run(1.5f);
    EXPECT_EQ(Notes(), "a3bcd");
    EXPECT_EQ(Campaign()->m_varTable.GetInt(0, 0), 1) << "It has seen the player, once.";
}

TEST_F(ClockAndQueue, AWaitEndsByItsTimeOrItsSignalsAndSurvivesASave) {
    const CObjectId chest = game.Object("chest").GetId();
    // This wait ends after 60 seconds or two signals, the later one after 1 second whatever
    // signals come. Actions run one after another, so "a" and "b" mark the ends of the two waits.
    FindAI(chest)->AddAction(ActionId::Wait, NewActionGroup, 60.0f, 2);
    Script("ActionDoCommand(Note(\"a\")); DelayCommand(3, Note(\"c\"));", chest);
    FindAI(chest)->AddAction(ActionId::Wait, NewActionGroup, 1.0f, CGameObject_AI::NoSignalLimit);
    Script("ActionDoCommand(Note(\"b\"));", chest);
    game.Run(0.5f);
    Script("SignalWait(self);", chest);
    game.Run(0.5f);
    // One of the two signals has been given by now. The load has to restore that count, because a
    // single further signal ends the wait.
    ASSERT_EQ(game.Save("queue"), SaveResult::Ok);
    ASSERT_TRUE(game.Load("queue"));
    EXPECT_EQ(Notes(), "");

    Script("SignalWait(self);", chest);
    game.Run(0.9f);
    EXPECT_EQ(Notes(), "a");
    // The second wait started when the first ended: 0.9 seconds are too short for it, 1.3 are
    // enough.
    game.Run(0.4f);
    EXPECT_EQ(Notes(), "ab");
    // "c" was due after 3 seconds. One passed before the save and 2.3 after it, so the delay also
    // goes on across a load.
    game.Run(1);
    EXPECT_EQ(Notes(), "abc");
}

TEST_F(ClockAndQueue, ScriptsMayClearTheirQueueLoseTheirObjectOrReboot) {
    const CObjectId helper = SpawnCreature("helper", {8, 6, 0}).GetId();
    Script(R"(
        ActionDoCommand({ ClearAllActions(); ActionDoCommand(Note("a")); });
        ActionDoCommand(Note("cleared"));)",
           helper);
    game.Step(4);
    EXPECT_EQ(Notes(), "a");

    // The destruction is posted before the script's own commands, so the object is gone when their
    // turn comes and neither may run.
    AIMaster().AddEventDeltaTime(0, 0, helper, helper, EVENT_DESTROY_OBJECT);
    Script(R"(DelayCommand(0, Note("gone")); ActionDoCommand(Note("gone"));)", helper);
    game.Step(4);
    EXPECT_FALSE(FindObject(helper));

    Script(R"(DelayCommand(0, Note("b")); DelayCommand(1, Note("left behind"));)");
    // The change of area drops the command due in 1 second, while the campaign's variables survive
    // and still hold "a".
    Campaign()->SetPendingNewArea("testcell", "start");
    game.Run(3);
    EXPECT_EQ(Notes(), "ab");
}

TEST_F(ClockAndQueue, ACreatureWalksUpToUnlockAndOpenADoor) {
    CCreature& helper = SpawnCreature("helper", {10, 10, 0});
    CArtPlaceable& gate = *game.Object("gate").AsCArtPlaceable();
    // True means that the queue emptied within 20 seconds, not that the action succeeded, so the
    // state of the gate is checked separately.
    const auto runs = [&](ActionId action) {
        helper.m_pAI->AddAction(action, NewActionGroup, gate.GetId(), 1);
        return game.RunUntil([&] { return helper.m_pAI->GetActions().empty(); }, 20);
    };
    gate.m_nKeyName = CGameObject_Inventory::GetItemId("gate_key");
    // The gate is locked, so this merely brings the helper up to it, from y = 10 to beyond 16.
    ASSERT_TRUE(runs(ActionId::OpenDoor));
    EXPECT_GT(helper.GetPosition().y, 16);
    ASSERT_TRUE(runs(ActionId::OpenLock));
    EXPECT_TRUE(gate.m_nLocked && !gate.IsOpen());

    helper.m_cInventory.AddItem(gate.m_nKeyName, 1, true);
    // The order matters: the door opens only once the key has unlocked it.
    ASSERT_TRUE(runs(ActionId::OpenLock) && runs(ActionId::OpenDoor));
    EXPECT_TRUE(gate.IsOpen());
}

TEST_F(ClockAndQueue, AScriptOpensTheDoorThatBlocksItsCreature) {
    CCreature& helper = SpawnCreature("helper", {10, 17, 0});
    CArtPlaceable& gate = *game.Object("gate").AsCArtPlaceable();
    gate.m_nLocked = false;
    // The way from y = 17 to 24 leads through the closed gate. Nothing here asks for it to open;
    // that is left to on_blocked.
    helper.AddMoveToPointAction(NewActionGroup, {10, 24, 0}, {}, MoveMode::Walk);
    EXPECT_TRUE(game.RunUntil([&] { return gate.IsOpen(); }, 5));
}

TEST_F(ClockAndQueue, ScriptsThatKeepCausingTwoOfThemselvesAreHeldBack) {
    // Unchecked, the runs would double with each step, up to 2^16 = 65,536 in the last one.
    constexpr int Doublings = 16; // would run them 65,000 times
    const CObjectId helper = SpawnCreature("helper", {8, 6, 0}).GetId();
    const CObjectId casket = Spawn("casket", ObjectType::ArtPlaceable, {8, 8, 0}).GetId();
    for (const auto& [body, self] : {std::pair{R"(ExecuteScript(self, "twice");)", CObjectId()},
                                     {"SignalEvent(self, EventConversation());", helper},
                                     {"SetLocked(self, true);", casket}}) {
        SCOPED_TRACE(body);
        Campaign()->m_varTable.SetInt(0, 0, 0);
        Script(body, self);
        game.Step(Doublings);
        const int runs = Campaign()->m_varTable.GetInt(0, 0);
        // The lower bound shows that scripts may still cause many others, the upper one that
        // growth is stopped.
        EXPECT_GT(runs, 4'000);
        EXPECT_LT(runs, 30'000);
        // An event that arrives amid the flood must still be delivered. Clearing the rest
        // afterwards lets the next case start without leftovers.
        Script("SignalEvent(self, EventUserDefined(3));", helper);
        game.Step();
        AIMaster().ClearAllEvents();
    }
    EXPECT_EQ(Notes(), "333") << "What comes once is kept.";
    EXPECT_NE(ReadWholeFile("logs/d3d.log").find("Scripts post events faster"), std::string::npos);
}

} // namespace
