#pragma once

// What the load screen and the save screen share: the list of saves, the picture of the selected one, the way
// of the focus, deleting a save, and copying one to the cloud.
//
// Up and down always move in the list; left and right move the focus.

#include "game/menus/saves/CGuiFilenameButton.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"

class CManagerVorlings;

class CPanelSaveLoad : public CGuiPanel {
public:
    void Update(float dt) override;
    void SetToBeDeleted(RemovalTime time) override;

protected:
    static constexpr uint32_t DeleteHelp = 130087;

    struct FocusStop {
        CGuiNavigable* control;
        uint32_t help;
    };

    // The help bar shows `usualHelp` while no control has anything to say.
    CPanelSaveLoad(CManagerVorlings* manager, const CResRef& layout, uint32_t usualHelp);

    // The controls that take the focus, from left to right.
    void InitFocusStops(std::initializer_list<FocusStop> stops);
    // Left and right lead round the stops, wherever the layout would lead.
    void LinkFocusStops();
    // It comes after the last stop, and the stops must have been linked before.
    void InitCloudButton(const CGuiLabel& picture, const CGuiButton& model);

    // Reads the saves anew, and selects the first row.
    virtual void LoadGames() = 0;
    void ShowRows(const std::vector<CGuiControl*>& rows);
    // A row without a save, or with one whose picture can't be read, shows the game's logo.
    void ShowPreview(const CGuiFilenameButton* row);
    CGuiFilenameButton* SelectedRow() const { return CGuiFilenameButton::SelectedIn(m_GameList); }
    // The talk table's first custom token, by which the messages name a save or a number.
    static void SetMessageToken(const CExoString& value);
    void AskToDelete(const CGuiFilenameButton* row);

    CGuiButton m_CloudButton;
    CGuiListBox m_GameList;
    CGuiLabel m_Picture;
    CGuiLabel m_legend;
    CExoString m_sSaveName; // the folder that a question or a press is about
    bool m_bSortAscending = false;

private:
    void MoveInList(GuiEvent id, long value);
    void OnListUp(CGuiControl*, long value) { MoveInList(GuiEvent::Up, value); }
    void OnListDown(CGuiControl*, long value) { MoveInList(GuiEvent::Down, value); }
    void OnPageUp(CGuiControl*, long value) { MoveInList(GuiEvent::PageUp, value); }
    void OnPageDown(CGuiControl*, long value) { MoveInList(GuiEvent::PageDown, value); }

    void AddFocusStop(const FocusStop& stop);
    void MoveFocus(GuiDirection direction);
    void OnLeft(CGuiControl* control, long value);
    void OnRight(CGuiControl* control, long value);
    void OnEnter(CGuiControl* control, long value);
    void OnExit(CGuiControl* control, long value);

    void OnDeleteGameConfirmation(CGuiControl* control, long value);
    void ShowHideCloudButton();
    void OnCloudButton(CGuiControl* control, long value);
    void OnCloudConfirmation(CGuiControl* control, long value);

    std::vector<FocusStop> m_focusStops;
    uint32_t m_usualHelp;
};
