#pragma once

// The in-game menu's page about the hero: his attributes, level, money and alignment beside his model. Its
// buttons lead to further sheets, and to the level-up screen while he has points to give out.

#include "game/hud/CAutoRimLoader.h"
#include "game/hud/Panel.h"
#include "game/screens/hero/HeroScreen.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiProgressBar.h"
#include "gui/controls/CGuiSlider.h"

class CPlayerCreature;

class CPanelCharacterRecord : public HeroScreen {
public:
    static constexpr Panel Type = Panel::CharacterRecord;

    explicit CPanelCharacterRecord(CManagerVorlings* manager);

    void Draw(float dt) override;

private:
    void LoadLabels();
    void LoadButtons();
    void ShowValues(const CPlayerCreature& player);
    void ShowExperience(const CPlayerCreature& player);
    // The values are read here too, since the level-up screen may have changed them.
    void PlaceModelView(CPanelModelView& view) override;

    // These open the skills of conversation, the techniques, the progress and the level-up screen.
    void OnY(CGuiControl* control, long value);
    void OnX(CGuiControl* control, long value);
    void OnProgressButton(CGuiControl* control, long value);
    void OnLevelUp(CGuiControl* control, long value);
    static void ShowInventory();

    CGuiLabel m_LabelName;
    CGuiLabel m_LabelBodyDisplay, m_LabelMindDisplay, m_LabelSpiritDisplay;
    CGuiLabel m_LabelHealthDisplay, m_LabelFocusDisplay, m_LabelChiDisplay;
    CGuiLabel m_LabelLevelDisplay;
    CGuiProgressBar m_LevelProgress;
    CGuiLabel m_LabelLevelCurrent;
    CGuiLabel m_LabelCashDisplay;
    CGuiButton m_ButtonConv;
    CGuiButton m_ButtonTechniques;
    CGuiButton m_ButtonStats;
    CGuiButton m_ButtonBack;
    CGuiButton m_ButtonLevelUp;

    // These are hidden, and give their places to labels of the model view.
    CGuiLabel m_LabelLevelUp;
    CGuiLabel m_GoodEvilBack;
    CGuiSlider m_GoodEvil;

    CAutoFullscreenGuiRimLoader m_RimLoader{false};
};
