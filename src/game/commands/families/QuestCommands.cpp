// The quests of the player's journal, with their groups of tasks.

#include "core/base/CExoDebug.h"
#include "core/base/FormatText.h"
#include "core/formats/C2DA.h"
#include "game/Game.h"
#include "game/campaign/journal/CJournal.h"
#include "game/commands/families/Families.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/player/Gains.h"
#include "game/world/CRules.h"

namespace {

// The name fills the one %s that a format may have, and stays empty for texts without one. The
// logged line is the one in this function for every warning, so the text itself must name the
// command.
void Warn(const char* format, const CExoString& quest = {}) {
    CExoDebug::Warning(__LINE__, __FILE__, FormatText(format, quest).CStr());
}

// The player owns the journal, and callers merely borrow it. Null while there is no player.
CJournal* Journal() {
    return Player() ? Player()->m_pJournal.get() : nullptr;
}

// The warning is for a quest that the journal doesn't have.
CQuest* FindQuest(const CExoString& name, const char* warning = nullptr) {
    CQuest* quest = Journal() ? Journal()->GetQuestByResRef(name) : nullptr;
    // Without a journal there is no warning, since then no quest could be found at all.
    if (!quest && Journal() && warning)
        Warn(warning, name);
    return quest;
}

CTaskGroup* FindGroup(const CExoString& name, int group) {
    CQuest* quest = FindQuest(name);
    // A missing quest and a missing group both give null.
    return quest ? quest->GetTaskGroupByIdentifier(group) : nullptr;
}

// --- Tasks

void Announce(CQuest& quest) {
    constexpr uint32_t JournalUpdatedText = 46843;
    constexpr float Seconds = 2, Height = 1.8f;
    quest.m_bActive = true;
    CFloatyText notice;
    notice.SetText(JournalUpdatedText);
    // Player() isn't tested here: LoadTaskGroup has found the journal, and so the player, before
    // it calls this.
    notice.m_oidObject = Player()->GetId();
    notice.m_fDuration = Seconds;
    // With equal start and end heights the text doesn't rise.
    notice.m_fStartHeight = notice.m_fEndHeight = Height;
    CFloatyManager::AddElementFireAndForget(notice);
    ShowGainIcon(PlayerStatus::JournalUpdated, CPanelPlayerStatus::UntilRemoved);
}

// Both numbers lead to the same function. The first starts a group if no other is active, and the
// second puts it in place of those that are.
enum GroupCommand { StartGroup = 743, SwitchToGroup = 1028 };

bool ExecuteCommandLoadTaskGroup(CommandCall& call, const CExoString& name, int32_t identifier) {
    if (!Journal())
        return false;
    // This must be asked before AddQuest, after which the quest would be found in any case.
    const bool isNew = !FindQuest(name), switches = call.Number() == SwitchToGroup;
    CQuest* quest = Journal()->AddQuest(name);
    if (!quest) {
        Warn("ExecuteCommandLoadTaskGroup(): Failed to add quest '%s'\n", name);
        return false;
    }
    // Starting a group of a quest that the journal already has isn't announced and leaves the
    // quest's active flag alone.
    if (isNew || switches)
        Announce(*quest);
    // Say group 1 of a known quest is active and the script names group 2. StartGroup returns
    // false and changes nothing, while SwitchToGroup turns 1 off, then 2 on, and returns true. A
    // new quest goes through the loop without effect.
    for (int index = 0; index < quest->GetTaskGroupCount(); ++index) {
        CTaskGroup* other = quest->GetTaskGroup(index);
        if (switches)
            other->SetActive(false);
        else if (!isNew && other->IsActive())
            return false;
    }
    // The others are already off by now, so a switch to an unknown identifier returns false and
    // leaves no group active.
    CTaskGroup* group = quest->GetTaskGroupByIdentifier(identifier);
    if (group)
        group->SetActive(true);
    return group != nullptr;
}

void ExecuteCommandSetTaskComplete(const CExoString& name, int32_t group, int32_t identifier) {
    CQuest* quest = FindQuest(name);
    if (!quest)
        return;
    if (CTask* task = quest->GetTaskFromTaskGroupByIdentifier(group, identifier))
        task->SetComplete(true);
    // The quest is asked after the task was marked, so its last task already brings up the icon
    // for completion. Earlier ones show the update icon.
    ShowGainIcon(quest->IsComplete() ? PlayerStatus::TaskCompleted : PlayerStatus::JournalUpdated,
                 CPanelPlayerStatus::UntilRemoved);
}

// A task that the journal doesn't have counts as complete.
bool ExecuteCommandGetTaskComplete(const CExoString& name, int32_t group, int32_t identifier) {
    CQuest* quest = FindQuest(name);
    const CTask* task = quest ? quest->GetTaskFromTaskGroupByIdentifier(group, identifier) : nullptr;
    return !task || task->IsComplete();
}

bool ExecuteCommandGetTaskGroupActive(const CExoString& name, int32_t identifier) {
    const CTaskGroup* group = FindGroup(name, identifier);
    // Unlike with a single task, a group that isn't found counts as neither active nor complete.
    return group && group->IsActive();
}

bool ExecuteCommandGetTaskGroupComplete(const CExoString& name, int32_t identifier) {
    CTaskGroup* group = FindGroup(name, identifier);
    return group && group->IsComplete();
}

// --- Quests

bool ExecuteCommandGetQuestActive(const CExoString& name) {
    const CQuest* quest = FindQuest(name);
    // A complete quest is no longer active for scripts, even while its flag is still set.
    return quest && quest->m_bActive && !quest->IsComplete();
}

bool ExecuteCommandGetQuestComplete(const CExoString& name) {
    const CQuest* quest = FindQuest(name, "ExecuteCommandGetQuestComplete(): Quest \"%s\" Not Found!\n");
    return quest && quest->IsComplete();
}

bool ExecuteCommandGetQuestFailed(const CExoString& name) {
    const CQuest* quest = FindQuest(name, "ExecuteCommandGetQuestFailed(): Quest \"%s\" Not Found!\n");
    return quest && quest->IsFailed();
}

void ExecuteCommandSetQuestActive(const CExoString& name, int32_t active) {
    // Only 1 activates the quest; any other number, such as 2 or -1, deactivates it.
    if (CQuest* quest = FindQuest(name, "ExecuteCommandSetQuestActive(): Quest \"%s\" Not Found!\n"))
        quest->m_bActive = active == 1;
}

void ExecuteCommandFailQuest(const CExoString& name) {
    if (CQuest* quest = FindQuest(name))
        quest->FailQuest();
}

bool ExecuteCommandRemoveQuest(const CResRef& name) {
    return Journal() && Journal()->RemoveQuest(name);
}

void ExecuteCommandCompleteQuest(const CExoString&) {
    // Nothing is completed here: scripts that still call this get a warning and run on.
    Warn("ExecuteCommandCompleteQuest(): This Command is now gone. Use SetTaskComplete() Instead.");
}

int32_t ExecuteCommandGetJournalQuestExperience(const CExoString& name) {
    const C2DA* table = g_pRules->GetTable(RulesTable::QuestExperience);
    // The experience comes from the rules and not from the journal, so neither a player nor a
    // known quest is needed. Without the table the answer is 0.
    if (!table)
        Warn("No QuestXP.2DA file.");
    return table ? TableRow(table, table->GetRowIndex(name)).Int("XP") : 0;
}

} // namespace

void AddQuestCommands(CommandTable& table) {
    // One function serves both numbers and tells them apart by call.Number().
    table.Add({StartGroup, SwitchToGroup}, ExecuteCommandLoadTaskGroup);
    table.Add(749, ExecuteCommandSetTaskComplete);
    table.Add(744, ExecuteCommandGetTaskComplete);
    table.Add(901, ExecuteCommandGetTaskGroupActive);
    table.Add(745, ExecuteCommandGetTaskGroupComplete);

    table.Add(787, ExecuteCommandGetQuestActive);
    table.Add(789, ExecuteCommandGetQuestComplete);
    table.Add(790, ExecuteCommandGetQuestFailed);
    table.Add(786, ExecuteCommandSetQuestActive);
    table.Add(757, ExecuteCommandFailQuest);
    table.Add(1038, ExecuteCommandRemoveQuest);
    table.Add(788, ExecuteCommandCompleteQuest);
    table.Add(384, ExecuteCommandGetJournalQuestExperience);
}
