#pragma once

// The front end's list of missions for the ship, each with its high score. A mission can be flown from here
// once it has been finished in the campaign.

#include "game/hud/DescriptionBox.h"
#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"

class CManagerVorlings;

class CPanelMinigame : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::Minigame;

    explicit CPanelMinigame(CManagerVorlings* manager);

    void SetToBeDeleted(RemovalTime time) override;

private:
    struct Mission {
        bool IsUnlocked() const;

        int row; // of the table "mggroups"
        uint32_t title;
        uint32_t description;
        int group;
        int slot;
    };

    void LoadMGGroupData();
    void FillLists();
    const Mission* SelectedMission() const;
    void OnChangeItem(CGuiControl* control, long value);
    void OnListUp(CGuiControl*, long value) { PassToList(GuiEvent::Up, value); }
    void OnListDown(CGuiControl*, long value) { PassToList(GuiEvent::Down, value); }
    void PassToList(GuiEvent direction, long value);
    void OnEnter(CGuiControl* control, long value);
    void OnSelectButton(CGuiControl* control, long value);
    void OnBackButton(CGuiControl* control, long value);

    CGuiButton m_ButtonBack;
    CGuiButton m_ButtonSelect;
    CGuiLabel m_LabelTitle;
    CGuiListBox m_ListMissions;
    CGuiLabel m_LabelDesc;
    DescriptionBox m_ListDesc;
    CGuiListBox m_ListScore; // follows the list of missions
    CGuiLabel m_LabelHeading;
    CGuiLabel m_LabelHigh;
    std::vector<Mission> m_pMissions; // in the order of the screen
};
