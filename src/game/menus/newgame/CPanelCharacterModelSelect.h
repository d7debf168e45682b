#pragma once

// Another way to make a hero, in two steps on one screen: the player shares out points, and then pages
// through the starting styles. The table "gui_char_model" has the places of the controls in each step.

#include "game/hud/DescriptionBox.h"
#include "game/hud/Panel.h"
#include "game/menus/newgame/NewGameScreen.h"
#include "gui/controls/CGui3DSceneView.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiProgressBar.h"

class CPanelCharacterModelSelect : public NewGameScreen {
public:
    static constexpr Panel Type = Panel::CharacterModelSelect;

    explicit CPanelCharacterModelSelect(CManagerVorlings* manager);
    ~CPanelCharacterModelSelect() override;

    void Draw(float dt) override { DrawWithoutFrameEffects(dt); }

private:
    enum eCustomSteps { StatsStep = 0, StylesStep = 1 };

    struct StyleInfo {
        int32_t m_nStyleRow;
        CExoString m_sRimPath;
    };

    struct StatRow {
        CGuiLabel caption;
        CGuiProgressBar bar; // its value is the stat
        CGuiLabel number;
        CGuiLabel pool;
    };

    void ReadPlaces();
    void LoadLayout();
    void LoadStyles();
    void LoadRoom();
    bool AddImage(const CExoString& name);
    void SetupMode(eCustomSteps step, float seconds);
    void SetStat(int delta);
    void MoveStatSelectTo(int stat, float seconds);
    void SetStyle(int index);
    void Change(int delta);
    void ChooseStat(int step);

    void OnSelectButton(CGuiControl* control, long value);
    void OnBackButton(CGuiControl* control, long value);
    void OnUp(CGuiControl* control, long value);
    void OnDown(CGuiControl* control, long value);
    void OnLeft(CGuiControl* control, long value);
    void OnRight(CGuiControl* control, long value);
    void OnClick(CGuiControl* control, long value);

    CGui3DSceneView m_room;
    CGuiLabel m_title;
    std::array<CGuiLabel, 2> m_arrows;
    std::array<StatRow, StatCount> m_rows;
    CGuiLabel m_pointsLeft;
    CGuiLabel m_selection;
    CGuiLabel m_statDescription;
    CGuiLabel m_styleName;
    CGuiLabel m_styleText;
    DescriptionBox m_styleDescription;
    std::array<CGuiProgressBar, 5> m_styleBars;
    CGuiLabel m_acceptText;
    CGuiLabel m_backText;
    // By the step in which they are seen.
    std::array<std::vector<CGuiControl*>, 2> m_controlsOfStep;

    eCustomSteps m_nStep = StatsStep;
    int m_nSelectedStat = 0;
    int m_nPointsLeft = StatTotal - StatCount * LeastStat;
    int m_nCurrentStyle = 0;
    std::vector<StyleInfo> m_lstStyles;
    std::array<CGuiExtent, 25> m_lstLayout;
    std::vector<CExoString> m_images; // the resource images that the screen has opened
};
