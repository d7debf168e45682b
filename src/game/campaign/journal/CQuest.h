#pragma once

// A quest of the journal, with its tasks and the groups in which they are set.
//
// Scripts activate a group and complete its tasks. A group is complete with any one of its tasks, or with all
// of them; the task that completes it says what comes next. Groups and tasks belong to their quest, and stay
// where they are for as long as it lives. kit/formats/Quest.h describes the resource, which a saved quest
// follows too.

#include "core/base/CExoLocString.h"
#include "core/resources/CResRef.h"

#include <memory>
#include <vector>

class CQuest;
class SavedFields;

class CTask {
public:
    // Besides the index of a group, what may come after a task.
    static constexpr int NoNextGroup = -1;
    static constexpr int QuestCompletes = -2;

    CTask(CQuest& quest, const SavedFields& fields);
    void Save(SavedFields& out) const;

    int GetIdentifier() const { return m_nIdentifier; }
    const CExoLocString& GetName() const { return m_sName; }
    const CExoLocString& GetSummary() const { return m_sSummary; }
    bool IsComplete() const { return m_bComplete; }
    // Completing a task moves the quest on.
    void SetComplete(bool complete);

private:
    friend class CQuest;
    friend class CTaskGroup;

    CQuest* m_pQuest;
    int m_nIdentifier;
    CExoLocString m_sName;
    CExoLocString m_sSummary;
    // What the quest's description becomes when the task is due, and when it is done.
    CExoLocString m_sSummaryBefore;
    CExoLocString m_sSummaryAfter;
    int m_nNextTaskGroup;
    bool m_bComplete;
};

class CTaskGroup {
public:
    CTaskGroup(CQuest& quest, const SavedFields& fields);
    void Save(SavedFields& out) const;

    int GetIdentifier() const { return m_nIdentifier; }
    int GetTaskCount() const { return static_cast<int>(m_taskIndices.size()); }
    // Null for an index out of range.
    CTask* GetTask(int index) const;
    bool NeedsAllTasks() const { return m_bNeedsAllTasks; }
    // Once this has been true, it stays so.
    bool IsComplete();
    bool IsActive() const { return m_bActive; }
    void SetActive(bool active);

private:
    friend class CQuest;
    friend class CTask;

    // -1 for a task of another group.
    int GetPositionOf(const CTask& task) const;

    CQuest* m_pQuest;
    int m_nIdentifier;
    std::vector<int> m_taskIndices;
    bool m_bNeedsAllTasks;
    bool m_bActive;
    bool m_bComplete;
};

class CQuest {
public:
    // Null when an index in the fields leads nowhere.
    static std::unique_ptr<CQuest> Load(const CResRef& resource, const SavedFields& fields);
    void Save(SavedFields& out) const;

    CQuest(const CQuest&) = delete;
    CQuest& operator=(const CQuest&) = delete;

    const CResRef& GetResRef() const { return m_cResRef; }
    const CExoLocString& GetName() const { return m_sName; }
    const CExoLocString& GetDescription() const { return m_sDescription; }
    // 0 or 1: the journal's screen has a filter for each.
    int GetType() const { return m_nType; }

    bool IsComplete() const { return m_bComplete; }
    bool IsFailed() const { return m_bFailed; }
    void FailQuest();

    // The four that give a pointer give null when there is none.
    int GetTaskGroupCount() const { return static_cast<int>(m_groups.size()); }
    CTaskGroup* GetTaskGroup(int index);
    CTaskGroup* GetTaskGroupByIdentifier(int identifier);
    CTask* GetTaskByIdentifier(int identifier);
    // The group must exist, but the task needn't be one of its own.
    CTask* GetTaskFromTaskGroupByIdentifier(int group, int task);

    bool m_bActive;
    bool m_bUpdated;       // since the player last looked at it
    uint64_t m_nTimeStamp; // the file time at which it entered the journal

private:
    friend class CTask;
    friend class CTaskGroup;

    CQuest(const CResRef& resource, const SavedFields& fields);
    bool IsWhole() const;
    // A text without words leaves the description as it is.
    void Describe(const CExoLocString& summary);
    void Complete();

    CResRef m_cResRef;
    CExoLocString m_sName;
    CExoLocString m_sDescription;
    int m_nType;
    bool m_bComplete;
    bool m_bFailed;
    std::vector<CTaskGroup> m_groups;
    std::vector<CTask> m_tasks;
};
