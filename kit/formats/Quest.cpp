/*
 * Flattens the nested groups and tasks of a quest into the two lists of a GFF. All tasks share one
 * list, in the order of their groups, and a group keeps only their positions.
 */
#include "kit/formats/Quest.h"

#include "kit/formats/Gff.h"

namespace kit {

namespace {

// Leaves the field out when there is no text. Number 0 counts as a text and is written.
void AddText(GffStruct& owner, std::string_view label, const Quest::Text& text) {
    if (text)
        owner.Localized(label, *text);
}

GffStruct FieldsOf(const Quest::Task& task) {
    GffStruct fields(0);
    fields.Int("Identifier", task.identifier).Int("NextTaskGroup", task.nextGroup);
    AddText(fields, "TaskName", task.name);
    AddText(fields, "TaskSummary", task.summary);
    AddText(fields, "QuestSummaryPre", task.before);
    AddText(fields, "QuestSummaryPost", task.after);
    return fields;
}

} // namespace

Bytes WriteQuest(const Quest& quest) {
    std::vector<GffStruct> groups, tasks;
    for (const auto& group : quest.groups) {
        std::vector<GffStruct> indices;
        for (const auto& task : group.tasks) {
            // Taken before the push, the size is the position that this task gets: groups of two
            // tasks and one hold 0, 1 and 2.
            indices.emplace_back(0).Int("Index", static_cast<int32_t>(tasks.size()));
            tasks.push_back(FieldsOf(task));
        }
        groups.emplace_back(0)
            .Int("Identifier", group.identifier)
            .Int("ANDGroup", group.needsAllTasks)
            .List("TaskIndexList", std::move(indices));
    }
    GffStruct top;
    AddText(top, "QuestName", quest.name);
    AddText(top, "QuestSummary", quest.summary);
    top.Int("QuestType", quest.type).List("TaskGroups", std::move(groups)).List("Tasks", std::move(tasks));
    return WriteGff("QST ", top);
}

} // namespace kit
