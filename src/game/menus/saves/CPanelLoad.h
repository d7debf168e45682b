#pragma once

// The load screen. It stands alone after the main menu and the death panel, and is a page of the in-game
// menu.

#include "game/hud/Panel.h"
#include "game/menus/saves/CPanelSaveLoad.h"

enum class SaveResult;

class CPanelLoad : public CPanelSaveLoad {
public:
    static constexpr Panel Type = Panel::Load;

    explicit CPanelLoad(CManagerVorlings* manager);

    // Opens the screen alone. Going back from it opens the given panel.
    static void OpenAlone(Panel returnPanel);
    static void DisplayErrorMessage(SaveResult result, const CExoString& name);

    void Update(float dt) override;

private:
    void LoadGames() override;
    void DisableLoading();
    void OnEnterButton(CGuiControl* row, long value);
    void OnSelectButton(CGuiControl* control, long value);
    void OnMasterButton(CGuiControl* control, long value);
    void OnLoadGameConfirmation(CGuiControl* control, long value);
    void OnDeleteButton(CGuiControl* control, long value);
    void OnSortButton(CGuiControl* control, long value);
    void OnBackButton(CGuiControl* control, long value);

    CGuiListBox m_PlotList;
    CGuiLabel m_title;
    CGuiButton m_reverse;
    CGuiButton m_load;
    CGuiButton m_back;
    CGuiButton m_delete;
    CGuiButton m_master;
    CGuiLabel m_noGames;
    CGuiLabel m_caption;

    bool m_bBackLocked = true;
    Panel m_nReturnPanel = Panel::Menu;
    float m_fPreviewDelay = 0.5f; // seconds until the first picture is shown
    bool m_bLoadAsMaster = false;
};
