#pragma once

// The main menu: a list of choices in front of a 3D room. The screens that it opens hide it, and show it
// again through ReturnToMainMenu. The first menu of a process opens the start-up sequence over itself.

#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGui3DSceneView.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"

class CManagerVorlings;

class CPanelMenu : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::Menu;
    // What the screens of a new game need. The menu loads it, and holds it until it goes.
    static constexpr const char* NewGameImage = "HD0:\\Data\\mmenu-a";

    // Two string references. The caption also tells what the item does.
    struct CMenuItem {
        uint32_t caption;
        uint32_t help;
    };

    // A program that began with the minigame has no start-up sequence to show.
    CPanelMenu(CManagerVorlings* manager, bool afterMiniGame);
    ~CPanelMenu() override;

    // Changes between the page with the list and the page with the title alone.
    void ShowMenu(bool show, float seconds);
    void ShowTitleControls(bool show);
    // Takes the camera back, after another screen has shown a scene.
    void ReloadRoomParameters();
    bool ShowsAchievements() const;

    void PostCreation() override;
    void SetToBeDeleted(RemovalTime time) override;
    void Update(float dt) override;

    static inline bool boShown = false; // the first menu of the process has been made

private:
    void AddGameCenterButton();
    CExoString GetRoomToLoad();
    void LoadRoom();
    void InitMenuItems();
    void FillList();
    void OnSelectButton(CGuiControl* control, long value);
    void OnControlSelect(CGuiControl* control, long value);
    void OnQuitConfirmation(CGuiControl* control, long value);
    void OnRight(CGuiControl* control, long value);
    void OnGameCenterSelect(CGuiControl* control, long value);
    void OnGameCenterPressed(CGuiControl* control, long value);
    void Act(uint32_t caption);
    void Leave(Panel screen);
    void StartNewGame();
    void OnNewGameConfirmation(CGuiControl* control, long value);
    void LoadNewGameImage(bool inBackground);

    CGuiLabel m_TitleLabel;
    CGuiListBox m_ListBox;
    CGuiLabel m_LabelLegend;
    CGuiLabel m_Labellegends;
    CGuiLabel m_LabelHelp;
    CGuiLabel m_LabelLogos;
    CGuiButton m_GameCenterButton;
    CGui3DSceneView m_SceneView;
    CRoom* m_pCurrentRoom = nullptr;
    bool m_bMenuShown = false;
    bool m_bNewGamePending = false;
    bool m_bShowsAchievements = false;
    CResRef m_ListFillImage;
    const bool m_bAfterMiniGame;
    std::vector<CMenuItem> aButtonStrRefPreGame;
};

// A room over the whole screen, and nothing else. The main menu removes it when an item is chosen.
class CPanelStartScene : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::StartScene;

    explicit CPanelStartScene(CManagerVorlings* manager);

private:
    CGui3DSceneView m_SceneView;
};
