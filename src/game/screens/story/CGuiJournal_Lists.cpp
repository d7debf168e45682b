/*
 * Fills the journal's two lists and its description. LoadJournal builds the quest rows for the
 * current filter; the focus on one of them leads to OnQuestSelect, which builds the task rows and
 * shows the quest's text, and the focus on a task shows that task's summary instead. Rows carry a
 * key in m_nUserData: for a quest its index in the journal, for a task its index in
 * m_taskSummaries. The summaries and the task rows therefore have to be renewed together.
 */
#include "game/screens/story/CGuiJournal.h"

#include "game/Game.h"
#include "game/campaign/journal/CJournal.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/BrowsedList.h"

namespace {

using Filter = CGuiJournal::Filter;

constexpr uint32_t FilterNames[] = {20461, 27364, 27370, 35742};
constexpr uint32_t SeparatorText = 2090;
// The key of the row that stands between two tasks of which one is enough.
constexpr int64_t Separator = -1;

// A failed quest with a task left can still be mended. One that a script has removed as well is listed nowhere.
bool IsOver(CQuest& quest) {
    // Just a failed quest that is still active needs a look at its task groups. For the others the
    // quest's own word on completion decides.
    if (!quest.IsFailed() || !quest.m_bActive)
        return quest.IsComplete();
    for (int index = 0; index < quest.GetTaskGroupCount(); ++index)
        if (quest.GetTaskGroup(index)->IsActive())
            return false;
    return true;
}

bool Passes(CQuest& quest, Filter filter) {
    if (filter == Filter::Complete)
        return IsOver(quest);
    // A quest whose type is neither 0 nor 1 passes Open but neither Story nor Side.
    const bool hasType = filter == Filter::Open || quest.GetType() == (filter == Filter::Story ? 0 : 1);
    return quest.m_bActive && !IsOver(quest) && hasType;
}

// As high as its text. Null without a prototype.
std::unique_ptr<CGuiLabelHilight> NewRow(CGuiListBox& list, const CExoString& text, int64_t key) {
    const auto* prototype = list.GetProtoItem<CGuiLabelHilight>();
    if (!prototype)
        return nullptr;
    auto row = std::make_unique<CGuiLabelHilight>();
    row->Initialize({0, 0, RowWidth(list), prototype->m_Extent.height}, prototype);
    row->m_Text.m_Params.SetText(text);
    // The width has to be set by Initialize before the text is measured for its height. The least
    // height of 1 keeps MakeRoomForRow from dividing by zero.
    Resize(*row, row->m_Extent.width, std::max(HeightOfText(row->m_Text), 1));
    row->m_nUserData = key;
    return row;
}

// A list grows upwards by the unit or two that a row would otherwise lose.
void MakeRoomForRow(CGuiExtent& list, int prototypeHeight, int rowHeight) {
    constexpr int MostGrowth = 2;
    // A prototype of 20 and a row of 11 leave 20 % 11 = 9, which lacks 2, so the top rises by 2
    // and the bottom stays. A row of 12 lacks 4 and changes nothing. The growth adds up over the
    // rows.
    if (const int lack = rowHeight - prototypeHeight % rowHeight; lack <= MostGrowth) {
        list.top -= lack;
        list.height += lack;
    }
}

} // namespace

void CGuiJournal::LoadJournal() {
    const CJournal& journal = *Player()->m_pJournal;
    SetText({});
    m_FilterLabel.m_Text.m_Params.SetStrRef(FilterNames[static_cast<size_t>(m_nFilter)]);
    // With no quest under this filter there is no row to select, and the tasks of the last quest
    // would stay.
    m_TaskList.ClearItems();

    CGuiExtent place = m_questListPlace;
    std::vector<CGuiControl*> rows;
    // Goes backwards, so the quest with the highest index comes first. If quests 1 and 3 of 5
    // pass, rows 0 and 1 have the keys 3 and 1, which is why a row's position can't stand for its
    // quest.
    for (int index = journal.GetQuestCount() - 1; index >= 0; --index) {
        CQuest& quest = *journal.GetQuest(index);
        const CExoString name = quest.GetName().GetString(m_nGender);
        auto row = Passes(quest, m_nFilter) && !name.IsEmpty() ? NewRow(m_QuestList, name, index) : nullptr;
        if (!row)
            continue;
        row->m_Text.m_Params.m_bPulsing = quest.m_bUpdated && !IsOver(quest);
        row->AddEvent(GuiEvent::FocusIn, this, &CGuiJournal::OnQuestSelect);
        MakeRoomForRow(place, m_QuestList.m_pProtoItem->m_Extent.height, row->m_Extent.height);
        // The row is given up here for the list to take over in AddControls.
        rows.push_back(row.release());
    }
    m_QuestList.AddControls(rows, {.unequal = true, .prune = true});
    m_QuestList.SetExtent(place);
    m_QuestList.SetSelectedControl(0, Silently);
}

CQuest* CGuiJournal::GetSelectedQuest() const {
    const CGuiControl* row = m_QuestList.GetSelectedControl();
    // The key is turned back into a quest through the journal, so it holds as long as the indices
    // there don't shift.
    return row ? Player()->m_pJournal->GetQuest(static_cast<int>(row->m_nUserData)) : nullptr;
}

void CGuiJournal::SetText(const CExoString& text) {
    m_DescList.ShowIn(m_Description, text);
}

void CGuiJournal::FlagCurrentQuestAsViewed() {
    if (CQuest* quest = GetSelectedQuest()) {
        quest->m_bUpdated = false;
        // The row was built with its own copy of the flag, so it has to stop blinking separately.
        m_QuestList.GetSelectedControl()->AsLabel()->m_Text.m_Params.m_bPulsing = false;
    }
}

void CGuiJournal::AddTaskRows(const CTaskGroup& group, std::vector<CGuiControl*>& rows) {
    for (int index = 0; index < group.GetTaskCount(); ++index) {
        const CTask& task = *group.GetTask(index);
        if (task.IsComplete())
            continue;
        // The key is the number of summaries so far, which is where this task's summary lands
        // below. One without the other would shift all later texts.
        auto row = NewRow(m_TaskList, task.GetName().GetString(m_nGender), std::ssize(m_taskSummaries));
        if (!row)
            return;
        rows.push_back(row.release());
        m_taskSummaries.push_back(task.GetSummary().GetString(m_nGender));

        // Three open tasks of which one is enough give task, separator, task, separator, task.
        if (!group.NeedsAllTasks() && index + 1 < group.GetTaskCount()) {
            // Needs no test for null, as the task's row has just been made from the same list's
            // prototype.
            row = NewRow(m_TaskList, FetchText(SeparatorText), Separator);
            row->m_Text.m_Params.SetAlignment(TextAlignment::Centre | TextAlignment::Middle);
            rows.push_back(row.release());
        }
    }
}

void CGuiJournal::OnQuestSelect(CGuiControl*, long value) {
    CQuest* quest = GetSelectedQuest();
    if (value != GuiPress || !quest)
        return;
    // The keys of the new rows start again at 0, so the old summaries have to go first.
    m_nLastTask = 0;
    m_taskSummaries.clear();
    std::vector<CGuiControl*> rows;
    // Finished quests show no tasks: under Complete the loop doesn't start.
    for (int index = 0; m_nFilter != Filter::Complete && index < quest->GetTaskGroupCount(); ++index)
        if (CTaskGroup& group = *quest->GetTaskGroup(index); group.IsActive() && !group.IsComplete())
            AddTaskRows(group, rows);
    SetText(quest->GetDescription().GetString(m_nGender));

    m_TaskList.AddControls(rows, {.unequal = true, .prune = true});
    for (CGuiControl* row : rows) {
        // Bound after the rows are in the list, so adding them can't call OnTaskSelect and replace
        // the quest's description.
        row->AddEvent(GuiEvent::FocusIn, this, &CGuiJournal::OnTaskSelect);
        row->m_nFlags.ignoresMouse = row->m_nUserData == Separator;
    }
}

// The selection passes over a separator in the direction in which it was moving.
void CGuiJournal::OnTaskSelect(CGuiControl* row, long value) {
    if (!IsPositive(value))
        return;
    const int index = m_TaskList.m_nSelected;
    // Going down from task 0 to a separator at 1 leads to 2, since 1 < 0 is false. Going up from 2
    // leads to 0, since 1 < 2. The last task is left as it was on a separator, or the direction
    // would be lost.
    if (row->m_nUserData == Separator)
        return m_TaskList.SetSelectedControl(index < m_nLastTask ? index - 1 : index + 1, Silently);
    m_nLastTask = index;
    SetText(m_taskSummaries[row->m_nUserData]);
}
