// The sample's quests and state machines, read by the game.

#include "core/formats/CTlkTable.h"
#include "game/campaign/journal/CJournal.h"
#include "game/world/CFSM.h"

#include "sample/SampleFolders.h"
#include "support/ResourceLibrary.h"

#include <gtest/gtest.h>

#include <set>

class SampleStory : public testing::Test, protected ResourceLibrary {
protected:
    void SetUp() override {
        std::filesystem::current_path(SampleFiles());
        ASSERT_EQ(resources.AddFixedKeyTableFile("HD0:CHITIN"), 1);
        ASSERT_EQ(texts.OpenFile("HD0:dialog"), 1);
        // The global object borrows the fixture's table, which has been opened by then.
        g_pExoBase->m_pTalkTable = &texts;
    }

    // Has to stand before texts, which is built from it.
    CIniParser ini;
    CTlkTable texts{ini};
};

TEST_F(SampleStory, TellsSomethingNewAtEachStepToTheEndOfEachQuest) {
    for (const char* name : {"last_lamp", "orsas_oil"}) {
        CJournal journal;
        CQuest* quest = journal.AddQuest(name);
        ASSERT_TRUE(quest) << name;
        // Only the first group is started by hand; completing a group has to activate the next,
        // which the loop checks.
        quest->GetTaskGroup(0)->SetActive(true);
        std::set<std::string> told = {"", quest->GetDescription().GetString(0).CStr()};
        for (int i = 0; CTaskGroup* group = quest->GetTaskGroup(i); ++i) {
            ASSERT_TRUE(group->IsActive()) << name << " " << i;
            for (int task = 0; !group->IsComplete(); ++task) {
                group->GetTask(task)->SetComplete(true);
                // The set refuses a text that it already holds, so a completed task that leaves
                // the quest's description as it was, or brings back an earlier one, fails here.
                EXPECT_TRUE(told.insert(quest->GetDescription().GetString(0).CStr()).second) << name << " " << i;
            }
        }
        EXPECT_TRUE(quest->IsComplete()) << name;
    }
}

TEST_F(SampleStory, HasAGateAndAChestThatOpen) {
    for (const char* name : {"tide_gate", "chest"}) {
        const auto machine = CFSM::Load(name);
        // The null check comes first, so a machine that failed to load isn't asked for its move.
        ASSERT_TRUE(machine && machine->FindMove(0, DoorAction::Open)) << name;
        EXPECT_STREQ(machine->GetStateTag(machine->FindMove(0, DoorAction::Open)->to), "OPEN");
    }
}
