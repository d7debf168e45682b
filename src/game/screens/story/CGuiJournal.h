#pragma once

// The journal's page of the in-game menu: the quests that pass a filter, the open tasks of the selected one,
// and what either is about. A quest that has changed blinks until the player has looked at its tasks.

#include "game/hud/CAutoRimLoader.h"
#include "game/hud/DescriptionBox.h"
#include "game/hud/Panel.h"
#include "game/screens/CExplainedPanel.h"
#include "gui/controls/CGuiLabel.h"

class CQuest;
class CTaskGroup;

class CGuiJournal : public CExplainedPanel {
public:
    static constexpr Panel Type = Panel::Journal;

    // In the order in which the button offers them. The two in the middle are the quests' types 0 and 1.
    enum class Filter { Open = 0, Story = 1, Side = 2, Complete = 3 };

    // Without a journal the page leaves at once.
    explicit CGuiJournal(CManagerVorlings* manager);

    void OnPanelAdded() override;

private:
    // --- The buttons and the focus (CGuiJournal.cpp).
    void InitButtons();
    void ShrinkPlotCaption();
    void BindEvents();
    void OnFilterChange(CGuiControl* control, long value);
    void OnMessageButton(CGuiControl* control, long value);
    void OnPlotButton(CGuiControl* control, long value);
    void OnClose(CGuiControl* control, long value);

    // Null while a button has the focus.
    CGuiListBox* GetActiveList();
    // The list to which up and down lead from the active button. Null while both are empty.
    CGuiListBox* GetListAboveButton();
    // The focus couldn't be seen in an empty list, so it goes to the first button instead.
    void Enter(CGuiListBox& list);
    void OnLeftRightButton(CGuiControl* control, long value);
    void OnListUpDown(CGuiControl* control, long value);
    void OnPageUp(CGuiControl*, long value) { TurnPage(GuiEvent::PageUp, value); }
    void OnPageDown(CGuiControl*, long value) { TurnPage(GuiEvent::PageDown, value); }
    void TurnPage(GuiEvent direction, long value);
    void OnMouseMove(CGuiControl* control, long value);

    // --- The lists (CGuiJournal_Lists.cpp).
    void LoadJournal();
    CQuest* GetSelectedQuest() const;
    void AddTaskRows(const CTaskGroup& group, std::vector<CGuiControl*>& rows);
    void SetText(const CExoString& text);
    void FlagCurrentQuestAsViewed();
    void OnQuestSelect(CGuiControl* row, long value);
    void OnTaskSelect(CGuiControl* row, long value);

    CAutoFullscreenGuiRimLoader m_RimLoader{false};
    CGuiButton m_FilterButton;
    CGuiButton m_MessagesButton;
    CGuiButton m_PlotButton;
    CGuiButton m_ExitButton;
    CGuiListBox m_QuestList;
    CGuiListBox m_TaskList;
    DescriptionBox m_DescList;
    CGuiLabel m_Description; // the one row of that list
    CGuiLabel m_FilterLabel;
    CGuiLabel m_LegendText;
    CGuiLabel m_JournalText;

    CGuiExtent m_questListPlace;             // as the layout has it
    std::vector<CExoString> m_taskSummaries; // by the keys of the tasks' rows
    int m_nLastTask = 0;
    Filter m_nFilter = Filter::Open;
    uint8_t m_nGender = 0;
};
