#pragma once

// NAME.qst: a quest, as a GFF of the type "QST ". Texts are LOCALIZED, and a missing field is 0 or empty.
//
//     QuestName, QuestSummary, INT QuestType
//     LIST TaskGroups     INT Identifier, INT ANDGroup, LIST TaskIndexList of INT Index into "Tasks"
//     LIST Tasks          INT Identifier, TaskName, TaskSummary, QuestSummaryPre, QuestSummaryPost,
//                         INT NextTaskGroup: an index into "TaskGroups", -1 (also when missing) or -2
//
// A quest in a save has the same fields, and its state: NAME QuestResRef, DWORD64 TimeStamp, and the INTs
// QuestActive, QuestComplete, QuestFailed and QuestUpdated; Active and Complete in a group; Complete in a task.

#include "kit/Bytes.h"

#include <optional>

namespace kit {

struct Quest {
    using Text = std::optional<uint32_t>; // a number in the talk table

    struct Task {
        static constexpr int NoGroup = -1;
        static constexpr int QuestCompletes = -2;

        int identifier = 0;
        Text name{}, summary{};
        Text before{}, after{}; // the quest's summary when the task is due, and when it is done
        int nextGroup = NoGroup;
    };
    struct Group {
        int identifier = 0;
        bool needsAllTasks = false;
        std::vector<Task> tasks{};
    };

    Text name{}, summary{};
    uint8_t type = 0;
    std::vector<Group> groups{};
};

Bytes WriteQuest(const Quest& quest);

} // namespace kit
