/*
 * Bakes a small quest from text and drives it through CJournal by completing its tasks. SetUp()
 * adds the quest, makes it active and opens group 5, and the tests go on from there. StateOf()
 * turns a quest into one line of text, so that a whole state is compared at once, and
 * SaveAndLoad() carries the quest into a second journal to show that nothing is lost on the way.
 */
#include "game/campaign/journal/CJournal.h"

#include "core/formats/CResGFF.h"

#include "game/BakedResources.h"
#include "support/Diagnostics.h"

class Journal : public BakedResources {
protected:
    void SetUp() override {
        // Group 5 has two ways out: task 50 leads on to group 9, task 51 leads nowhere. Group 9 is
        // marked "all", so it opens group 2 only when 90 and 91 are both done. Task 20 ends the
        // quest.
        Bake({{"lamps.quest", R"(
name "Lamplighter"
    female "Lamplightress"
summary "Dark."
side
group 5
    task 50 "Ask"
        before "Ask him."
        next 9
    task 51 "Leave"
        after "You left."
group 9 all
    task 90 "First lamp"
        before "Light one."
    task 91 "Second lamp"
        before "Light another."
        after "Both burn."
    next 2
group 2
    task 20 "Rest"
        after "Done."
        next end
)"}});
        quest = journal.AddQuest("Lamps");
        ASSERT_TRUE(quest);
        quest->m_bActive = true;
        quest->GetTaskGroupByIdentifier(5)->SetActive(true);
    }

    // The description, the active groups, and the quest's own state.
    static std::string StateOf(CQuest& quest) {
        std::string state = quest.GetDescription().GetString(0).CStr();
        // GetTaskGroup() takes an index here, not an identifier, and its null past the last group
        // ends the loop.
        for (int i = 0; CTaskGroup* group = quest.GetTaskGroup(i); ++i)
            if (group->IsActive())
                state += " " + std::to_string(group->GetIdentifier());
        return state + (quest.m_bActive ? " active" : "") + (quest.IsComplete() ? " complete" : "") +
               (quest.IsFailed() ? " failed" : "") + (quest.m_bUpdated ? " updated" : "");
    }

    static CQuest* SaveAndLoad(const CJournal& from, CJournal& to) {
        CResGFF save;
        CResStruct top;
        save.CreateGFFFile(&top, "SAV ");
        // Expects a journal with exactly one quest: index 1 must be refused, index 0 saved.
        EXPECT_FALSE(from.SaveQuest(&top, &save, 1));
        EXPECT_TRUE(from.SaveQuest(&top, &save, 0));
        return to.AddQuest(&top, &save);
    }

    CJournal journal;
    CQuest* quest = nullptr;
};

TEST_F(Journal, RunsAQuestThroughItsGroupsAndOverSaves) {
    EXPECT_EQ(StateOf(*quest), "Ask him. 5 active updated");
    const uint64_t stamp = quest->m_nTimeStamp;
    EXPECT_NE(stamp, 0u);
    for (const auto& [group, task, state] : {std::tuple{5, 50, "Light one. 9 active updated"},
                                             {9, 90, "Light another. 9 active"},
                                             {9, 91, "Both burn. 2 active updated"},
                                             {2, 20, "Done. complete"}}) {
        // Cleared so that "updated" can only come from this step. Task 90 leaves it off, as group
        // 9 stays open; tasks 50 and 91 open a new group and set it.
        quest->m_bUpdated = false;
        quest->GetTaskFromTaskGroupByIdentifier(group, task)->SetComplete(true);
        EXPECT_EQ(StateOf(*quest), state);
        CJournal loaded;
        quest = SaveAndLoad(journal, loaded);
        ASSERT_TRUE(quest);
        EXPECT_EQ(StateOf(*quest), state);
        // The pointer already leads into the loaded journal, so the move must leave the quest
        // itself in its place.
        journal = std::move(loaded);
    }
    // The quest was added as "Lamps": case doesn't matter, and adding it again gives the one that
    // is there.
    EXPECT_EQ(journal.AddQuest("lamps"), quest);
    EXPECT_EQ(std::tuple(quest->m_nTimeStamp, quest->GetType()), std::tuple(stamp, 1));
    EXPECT_STREQ(quest->GetTaskGroup(1)->GetTask(1)->GetName().GetString(0).CStr(), "Second lamp");
}

TEST_F(Journal, KeepsAQuestThatStopsFailsOrIsRemoved) {
    quest->GetTaskByIdentifier(51)->SetComplete(true);
    EXPECT_EQ(StateOf(*quest), "You left. active updated");
    // Index 1 is group 9, whose first task brings "Light one." Failing the quest then closes the
    // group.
    quest->GetTaskGroup(1)->SetActive(true);
    quest->FailQuest();
    // Removal reports success, yet the quest stays in the journal and can still be saved below.
    EXPECT_TRUE(journal.RemoveQuest("lamps"));
    EXPECT_FALSE(journal.RemoveQuest("other"));
    CJournal loaded;
    EXPECT_EQ(StateOf(*SaveAndLoad(journal, loaded)), "Light one. failed updated");
}

TEST_F(Journal, FindsAQuestByTheWordsOnTheScreen) {
    for (const char* name : {"Lamplighter", "Lamplightress"})
        EXPECT_EQ(journal.GetQuestByName(CExoLocString(name)), quest);
    const RecordedWarnings warnings;
    EXPECT_FALSE(journal.GetQuestByName(CExoLocString("Baker")));
    // An unknown group gives null without a warning; an unknown task in a known group warns.
    EXPECT_FALSE(quest->GetTaskFromTaskGroupByIdentifier(1, 50));
    EXPECT_FALSE(quest->GetTaskFromTaskGroupByIdentifier(5, 7));
    EXPECT_EQ(warnings.texts,
              (std::vector<std::string>{"GetQuestByName(): Quest \"Baker\" Not Found!",
                                        "GetTaskByIdentifier(): Task \"7\" in Quest \"LAMPS\" Not Found!\n"}));
    EXPECT_FALSE(journal.AddQuest("missing"));
    EXPECT_EQ(journal.GetQuestCount(), 1);
}

TEST_F(Journal, SurvivesDamagedQuests) {
    int refused = 0;
    ForEachDamaged("lamps.qst", [&] {
        CJournal other;
        CQuest* damaged = other.AddQuest("lamps");
        refused += !damaged;
        for (int i = 0; CTaskGroup* group = damaged ? damaged->GetTaskGroup(i) : nullptr; ++i)
            for (int task = 0; task < group->GetTaskCount(); ++task)
                group->GetTask(task)->SetComplete(true);
    });
    // Some damage may still load, but if none were refused, the test would have shown little.
    EXPECT_GT(refused, 0);
}
