/*
 * Moves a quest forward as its tasks are done. Completing a task changes the quest's description
 * and, when that completes its group, closes the group and opens the next one or completes the
 * quest. Groups refer to tasks by index and recognise them by address, so the quest's vectors must
 * not be reordered or resized after loading.
 */
#include "game/campaign/journal/CQuest.h"

#include "core/base/CExoDebug.h"

#include <algorithm>

void CTask::SetComplete(bool complete) {
    // If several groups list the task, the first of them counts as its own.
    const auto group = std::ranges::find_if(
        m_pQuest->m_groups, [&](const CTaskGroup& group) { return group.GetPositionOf(*this) >= 0; });
    const bool hasGroup = group != m_pQuest->m_groups.end();
    // A task that is done again would open the group behind it again, which may be finished by now. So it counts only
    // while its own group is active, for instance because the quest has gone back to it.
    const bool isOver = m_bComplete && !(hasGroup && group->IsActive());
    // Set only after isOver is worked out, or a first completion in an inactive group would look
    // like a repeat.
    m_bComplete = complete;
    if (!complete || isOver)
        return;
    m_pQuest->Describe(m_sSummaryAfter);
    if (!hasGroup)
        return;
    if (!group->IsComplete()) {
        // Goes by position, not by what is still undone: with tasks A, B, C that are all needed,
        // completing A shows the text for B even if B is done. After C there is no next task, and
        // the text stays.
        if (const CTask* next = group->GetTask(group->GetPositionOf(*this) + 1))
            m_pQuest->Describe(next->m_sSummaryBefore);
        return;
    }
    // Closes before it opens, because a task may lead back to its own group, which must then end
    // up active.
    group->SetActive(false);
    if (m_nNextTaskGroup == QuestCompletes)
        m_pQuest->Complete();
    else if (CTaskGroup* next = m_pQuest->GetTaskGroup(m_nNextTaskGroup))
        next->SetActive(true);
}

CTask* CTaskGroup::GetTask(int index) const {
    return index >= 0 && index < GetTaskCount() ? &m_pQuest->m_tasks[m_taskIndices[index]] : nullptr;
}

int CTaskGroup::GetPositionOf(const CTask& task) const {
    for (int position = 0; position < GetTaskCount(); ++position)
        if (GetTask(position) == &task)
            return position;
    return -1;
}

bool CTaskGroup::IsComplete() {
    const auto isDone = [&](int index) { return m_pQuest->m_tasks[index].IsComplete(); };
    // The result is kept, so reopening a task later doesn't undo the group.
    if (!m_bComplete)
        m_bComplete = m_bNeedsAllTasks ? std::ranges::all_of(m_taskIndices, isDone)
                                       : std::ranges::any_of(m_taskIndices, isDone);
    return m_bComplete;
}

void CTaskGroup::SetActive(bool active) {
    m_bActive = active;
    // In a completed quest the group's flag still changes, but the description stays as it ended.
    if (!active || m_pQuest->IsComplete())
        return;
    if (const CTask* first = GetTask(0))
        m_pQuest->Describe(first->m_sSummaryBefore);
    m_pQuest->m_bUpdated = true;
}

void CQuest::FailQuest() {
    for (CTaskGroup& group : m_groups)
        group.SetActive(false);
    m_bComplete = false;
    m_bFailed = true;
}

void CQuest::Complete() {
    m_bComplete = true;
    m_bFailed = false;
    m_bActive = false;
}

void CQuest::Describe(const CExoLocString& summary) {
    if (summary.m_dwStringReference != CExoLocString::NoReference || !summary.m_sText.IsEmpty())
        m_sDescription = summary;
}

CTaskGroup* CQuest::GetTaskGroup(int index) {
    return index >= 0 && index < GetTaskGroupCount() ? &m_groups[index] : nullptr;
}

CTaskGroup* CQuest::GetTaskGroupByIdentifier(int identifier) {
    const auto group = std::ranges::find(m_groups, identifier, &CTaskGroup::GetIdentifier);
    return group == m_groups.end() ? nullptr : &*group;
}

CTask* CQuest::GetTaskByIdentifier(int identifier) {
    const auto task = std::ranges::find(m_tasks, identifier, &CTask::GetIdentifier);
    if (task != m_tasks.end())
        return &*task;
    CExoString warning;
    warning.Format("GetTaskByIdentifier(): Task \"%d\" in Quest \"%s\" Not Found!\n", identifier,
                   m_cResRef.GetResRefStr());
    CExoDebug::Warning(__LINE__, __FILE__, warning.CStr());
    return nullptr;
}

CTask* CQuest::GetTaskFromTaskGroupByIdentifier(int group, int task) {
    return GetTaskGroupByIdentifier(group) ? GetTaskByIdentifier(task) : nullptr;
}
