/*
 * Builds a quest from its fields and writes it back. Quest resources and saved quests pass through
 * the same constructors, so the labels read and written here must stay in step. Loading fills both
 * lists before it checks them, since groups point to tasks by position and tasks point to groups.
 * Code that uses a group's task indices later relies on that check and doesn't repeat it.
 */
#include "game/campaign/journal/CQuest.h"

#include "game/world/SavedFields.h"

#include <algorithm>

// Without the field "NextTaskGroup" a task leads nowhere. A fallback of 0 would open the first
// group instead.
CTask::CTask(CQuest& quest, const SavedFields& fields)
    : m_pQuest(&quest)
    , m_nIdentifier(fields.Value<int>("Identifier"))
    , m_sName(fields.Text("TaskName"))
    , m_sSummary(fields.Text("TaskSummary"))
    , m_sSummaryBefore(fields.Text("QuestSummaryPre"))
    , m_sSummaryAfter(fields.Text("QuestSummaryPost"))
    , m_nNextTaskGroup(fields.Value<int>("NextTaskGroup", NoNextGroup))
    , m_bComplete(fields.Value<bool>("Complete")) {}

void CTask::Save(SavedFields& out) const {
    out.Write("Identifier", m_nIdentifier);
    out.WriteText("TaskName", m_sName);
    out.WriteText("TaskSummary", m_sSummary);
    out.WriteText("QuestSummaryPre", m_sSummaryBefore);
    out.WriteText("QuestSummaryPost", m_sSummaryAfter);
    out.Write("NextTaskGroup", m_nNextTaskGroup, NoNextGroup);
    out.Write("Complete", m_bComplete);
}

CTaskGroup::CTaskGroup(CQuest& quest, const SavedFields& fields)
    : m_pQuest(&quest)
    , m_nIdentifier(fields.Value<int>("Identifier"))
    , m_taskIndices(fields.ReadValues<int>("TaskIndexList", "Index"))
    , m_bNeedsAllTasks(fields.Value<bool>("ANDGroup"))
    , m_bActive(fields.Value<bool>("Active"))
    , m_bComplete(fields.Value<bool>("Complete")) {}

void CTaskGroup::Save(SavedFields& out) const {
    out.Write("Identifier", m_nIdentifier);
    out.Write("ANDGroup", m_bNeedsAllTasks);
    out.Write("Active", m_bActive);
    out.Write("Complete", m_bComplete);
    out.WriteValues("TaskIndexList", 0, "Index", m_taskIndices);
}

CQuest::CQuest(const CResRef& resource, const SavedFields& fields)
    : m_bActive(fields.Value<bool>("QuestActive"))
    , m_bUpdated(fields.Value<bool>("QuestUpdated"))
    , m_nTimeStamp(fields.Value<uint64_t>("TimeStamp"))
    , m_cResRef(resource)
    , m_sName(fields.Text("QuestName"))
    , m_sDescription(fields.Text("QuestSummary"))
    , m_nType(fields.Value<bool>("QuestType"))
    , m_bComplete(fields.Value<bool>("QuestComplete"))
    , m_bFailed(fields.Value<bool>("QuestFailed")) {
    // Groups and tasks keep a pointer to this quest, so it must never move; that is why it can't
    // be copied and lives on the heap from the start.
    for (const SavedFields& group : fields.GetList("TaskGroups"))
        m_groups.emplace_back(*this, group);
    for (const SavedFields& task : fields.GetList("Tasks"))
        m_tasks.emplace_back(*this, task);
}

std::unique_ptr<CQuest> CQuest::Load(const CResRef& resource, const SavedFields& fields) {
    // Uses new because the constructor is private, where make_unique can't reach it.
    std::unique_ptr<CQuest> quest(new CQuest(resource, fields));
    // The move must be written out, as a conditional expression doesn't move a local by itself.
    return quest->IsWhole() ? std::move(quest) : nullptr;
}

bool CQuest::IsWhole() const {
    const auto isTask = [&](int index) { return index >= 0 && index < std::ssize(m_tasks); };
    const auto hasItsTasks = [&](const CTaskGroup& group) {
        return std::ranges::all_of(group.m_taskIndices, isTask);
    };
    const auto leadsOn = [&](const CTask& task) {
        // With three groups, -2 to 2 pass, while -3 and 3 make the whole quest invalid.
        return task.m_nNextTaskGroup >= CTask::QuestCompletes && task.m_nNextTaskGroup < GetTaskGroupCount();
    };
    return std::ranges::all_of(m_groups, hasItsTasks) && std::ranges::all_of(m_tasks, leadsOn);
}

void CQuest::Save(SavedFields& out) const {
    out.WriteText("QuestName", m_sName);
    out.WriteText("QuestSummary", m_sDescription);
    out.Write("QuestType", m_nType);
    out.Write("QuestActive", m_bActive);
    out.Write("QuestComplete", m_bComplete);
    out.Write("QuestFailed", m_bFailed);
    out.Write("QuestUpdated", m_bUpdated);
    // The constructor doesn't read this one: the journal does, to learn which quest the element
    // holds before loading it.
    out.Write("QuestResRef", m_cResRef);
    out.Write("TimeStamp", m_nTimeStamp);
    // Writes the parts in the order of their vector, because the stored indices are positions in
    // it.
    const auto saveAll = [&](GffLabel label, const auto& parts) {
        auto part = parts.begin();
        for (SavedFields& element : out.AddList(label, parts.size(), 0))
            part++->Save(element);
    };
    saveAll("TaskGroups", m_groups);
    saveAll("Tasks", m_tasks);
}
