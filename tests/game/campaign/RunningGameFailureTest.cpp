// No save is ever lost, as the player meets it: each change of the disk fails in turn during a quick save and
// during an area change. SaveFailureTest.cpp does the same, and more, to the store alone.

#include "game/campaign/RunningGame.h"

#include "game/app/AppTexts.h"
#include "game/app/CAppBase.h"
#include "game/campaign/FailingDisk.h"
#include "game/loading/LoadingScreen.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"

#include <sys/wait.h>

using FailingDisk::Fault;

// One round is played for each change of the disk that a quick save makes. Round 0 spoils the
// first change, round 1 the second, and so on. Disarm() tells whether the spoiled change was
// reached, so the first round that gets through without meeting its fault ends the loop.
TEST(RunningGameFailure, AFailedQuickSaveIsToldAndKeepsTheOldOne) {
    GameBench game;
    game.NewGame("testcell");
    ASSERT_EQ(game.Save("Quick save"), SaveResult::Ok);
    int failures = 0;
    bool reached = true;
    for (int call = 0; reached; ++call) {
        SCOPED_TRACE(testing::Message() << "call " << call);
        const std::string before = ReadWholeFile(ArchiveOf(game, "Quick save"));
        // A new chapter makes this round's save differ from the one on the disk, so that comparing
        // the bytes below shows whether the archive was replaced.
        ++Campaign()->m_nChapter;
        g_wqkQuickSave = true;
        FailingDisk::Arm(Fault::Once, call);
        game.Step();
        reached = FailingDisk::Disarm();

        const bool told = TakeMessage(game, AppText::SaveFailed);
        failures += told;
        // The message and the old archive belong together: a player who is told of a failure still
        // has the old save, and one who isn't has the new one.
        ASSERT_EQ(told, ReadWholeFile(ArchiveOf(game, "Quick save")) == before);
        ASSERT_EQ(LookIntoSave("Quick save", CCampaign::IsLoadable), SaveResult::Ok);
    }
    EXPECT_GT(failures, 10);
    // The last round met no fault, so the chapter in memory is the one that was saved, and loading
    // must bring it back.
    const int lastSaved = Campaign()->m_nChapter;
    ASSERT_TRUE(game.Load("Quick save"));
    EXPECT_EQ(Campaign()->m_nChapter, lastSaved);
}

TEST(RunningGameFailure, ALoadWithoutRoomOnTheDiskDoesNotBlameTheSave) {
    GameBench game;
    game.NewGame("testcell");
    ASSERT_EQ(game.Save("a"), SaveResult::Ok);
    RequestLoadGame("a");
    FailingDisk::Arm(Fault::Always, 0);
    game.Step();
    // Without this check the test could pass although no change of the disk had been tried.
    EXPECT_TRUE(FailingDisk::Disarm());
    EXPECT_TRUE(TakeMessage(game, AppText::NoRoomToLoad));
    // The same save loads once the disk works again, so the failed attempt has left it whole.
    EXPECT_TRUE(game.Load("a"));

    // This is written while the disk still works. Opening the panel then meets the fault, and has
    // to give the same message as a load.
    ASSERT_EQ(Campaign()->SaveMorvMaster(), SaveResult::Ok);
    FailingDisk::Arm(Fault::Always, 0);
    Gui().NewPanel(Panel::Master);
    EXPECT_TRUE(FailingDisk::Disarm());
    EXPECT_TRUE(TakeMessage(game, AppText::NoRoomToLoad));
}

TEST(RunningGameFailure, AProcessThatDiesWhileSavingLeavesTheOldGameOrTheNew) {
    // A child takes the save's picture, and has none of the driver's threads.
    setenv("LP_NUM_THREADS", "0", 1);
    // Set before the game starts, since the driver reads its environment then. fork() copies the
    // calling thread alone, so a child that waited for a driver's thread would hang.
    setenv("MESA_SHADER_CACHE_DISABLE", "true", 1);
    GameBench game;
    game.NewGame("testcell");
    ASSERT_EQ(game.Save("Quick save"), SaveResult::Ok);
    int kept = 0, replaced = 0;
    // The child's exit status steers the loop: 0 means that the save was finished before change
    // number `call` came up. The -1 merely lets the first round begin.
    for (int call = 0, status = -1; status != 0; ++call) {
        SCOPED_TRACE(testing::Message() << "call " << call);
        const std::string before = ReadWholeFile(ArchiveOf(game, "Quick save"));
        // Raised before the fork, so that the child saves this number and the parent knows which
        // one to expect.
        const int chapter = ++Campaign()->m_nChapter;
        const pid_t child = fork();
        if (child == 0) {
            FailingDisk::Arm(Fault::Death, call);
            // _exit() skips the destructors and exit handlers, which would otherwise tear down
            // what the child shares with the parent.
            _exit(game.Save("Quick save") == SaveResult::Ok ? 0 : 1);
        }
        waitpid(child, &status, 0);
        ASSERT_TRUE(status == 0 || (WIFEXITED(status) && WEXITSTATUS(status) == FailingDisk::DeathCode));

        // Does the repair that follows a death, before anything is looked at.
        RecoverSaves();
        ASSERT_TRUE(CCampaign::IsLoadable(WorkingFolder));
        if (ReadWholeFile(ArchiveOf(game, "Quick save")) == before) {
            ++kept;
            continue;
        }
        ++replaced;
        ASSERT_TRUE(game.Load("Quick save"));
        ASSERT_EQ(Campaign()->m_nChapter, chapter);
    }
    EXPECT_GT(kept, 10);
    // The last round, in which nobody dies, counts as one replacement. A second one proves that a
    // death after the exchange of the archives was met as well.
    EXPECT_GT(replaced, 1);
}

TEST(RunningGameFailure, AFailedAreaChangeIsToldAndKeepsThePlayerWhereHeIs) {
    GameBench game;
    game.NewGame("testcell");
    Campaign()->m_nChapter = 2;
    int failures = 0;
    bool reached = true;
    for (int call = 0; reached; ++call) {
        SCOPED_TRACE(testing::Message() << "call " << call);
        // A successful change turns the direction round for the next one, while a failed one
        // leaves the player where he was and the same way is tried again.
        const CExoString from = ActiveArea()->GetTag(), to = from == "testcell" ? "testyard" : "testcell";
        // One follower waits where he stands.
        Player()->SetHenchmanState(0, 0, HenchmanState::InParty);
        ASSERT_TRUE(
            Player()->ActivateHenchman(0, 0, Player()->GetPosition() + xaxis, yaxis, false, {}, true, true));
        Campaign()->SetPendingNewArea(to, "start");
        FailingDisk::Arm(Fault::Once, call);
        game.Step();
        reached = FailingDisk::Disarm();

        const bool told = TakeMessage(game, AppText::SaveFailed);
        failures += told;
        ASSERT_NE(ActiveArea(), nullptr);
        ASSERT_EQ(ActiveArea()->GetTag(), told ? from : to);
        const CCreature* follower = Player()->GetHenchmanObject(0);
        // The follower is still active beside the player after a failure. After a success he is
        // either gone or inactive.
        ASSERT_EQ(follower && follower->IsActive(), told);
        ASSERT_EQ(Campaign()->m_nChapter, 2);
    }
    EXPECT_GT(failures, 5);
}
