// No save is ever lost, as the player meets it: each change of the disk fails in turn during a quick save and
// during an area change. SaveFailureTest.cpp does the same to the store alone, and also ends the process.

#include "game/campaign/RunningGame.h"

#include "game/app/AppTexts.h"
#include "game/app/CAppBase.h"
#include "game/campaign/FailingDisk.h"
#include "game/world/CArea.h"

using FailingDisk::Fault;

TEST(RunningGameFailure, AFailedQuickSaveIsToldAndKeepsTheOldOne) {
    GameBench game;
    game.NewGame("testcell");
    ASSERT_EQ(game.Save("quick save"), SaveResult::Ok);
    int failures = 0;
    for (const Fault fault : {Fault::Once, Fault::Always}) {
        bool reached = true;
        for (int call = 0; reached; ++call) {
            SCOPED_TRACE(testing::Message() << "fault " << int(fault) << " in call " << call);
            const std::string before = ReadWholeFile(ArchiveOf(game, "quick save"));
            g_wqkQuickSave = true;
            FailingDisk::Arm(fault, call);
            App().HandleRequests();
            reached = FailingDisk::Disarm();
            RecoverSaves();

            const bool told = TakeMessage(game, AppText::SaveFailed);
            failures += told;
            ASSERT_EQ(told, ReadWholeFile(ArchiveOf(game, "quick save")) == before);
            ASSERT_EQ(LookIntoSave("quick save", CCampaign::IsLoadable), SaveResult::Ok);
            ++Campaign()->m_nChapter;
        }
    }
    EXPECT_GT(failures, 10);
    const int lastSaved = Campaign()->m_nChapter - 1;
    ASSERT_TRUE(game.Load("quick save"));
    EXPECT_EQ(Campaign()->m_nChapter, lastSaved);
}

TEST(RunningGameFailure, AFailedAreaChangeIsToldAndKeepsThePlayerWhereHeIs) {
    GameBench game;
    game.NewGame("testcell");
    Campaign()->m_nChapter = 2;
    int failures = 0;
    bool reached = true;
    for (int call = 0; reached; ++call) {
        SCOPED_TRACE(testing::Message() << "call " << call);
        const CExoString from = ActiveArea()->GetTag(), to = from == "testcell" ? "testyard" : "testcell";
        Campaign()->SetPendingNewArea(to, "start");
        FailingDisk::Arm(Fault::Once, call);
        game.Step();
        reached = FailingDisk::Disarm();

        const bool told = TakeMessage(game, AppText::SaveFailed);
        failures += told;
        ASSERT_NE(ActiveArea(), nullptr);
        ASSERT_EQ(ActiveArea()->GetTag(), told ? from : to);
        ASSERT_EQ(Campaign()->m_nChapter, 2);
    }
    EXPECT_GT(failures, 5);
}
