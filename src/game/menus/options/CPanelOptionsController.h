#pragma once

// What the buttons of a controller do while exploring and in a fight, in one of two layouts each.

#include "game/app/CGameOptions.h"
#include "game/app/CGamePause.h"
#include "game/hud/Captions.h"
#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"
#include "input/CInputTypeManager.h"

class CManagerVorlings;

// A line of text that any button of the controller, or a click, closes.
class CPanelNewButton : public CGuiPanel {
public:
    CPanelNewButton(CManagerVorlings* manager, uint32_t text);

private:
    void OnButton(CGuiControl* control, long value);

    CGuiLabel m_press;
};

class CPanelOptionsController : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::OptionsController;

    explicit CPanelOptionsController(CManagerVorlings* manager);

private:
    void LoadControls();
    void ShowMode(int mode);
    void ShowLayout(int layout);

    void OnControlSchemeSelect(CGuiControl* control, long value);
    void ControlSchemePressed(CGuiControl* control, long value);
    void OnRightLeftTrigger(CGuiControl* control, long value);
    void OnModeClicked(CGuiControl*, long) { ShowMode(1 - m_mode); }
    void SpawnNewButton(CGuiControl* control, long value);
    void SaveAndExit(CGuiControl*, long value) { Leave(value, GuiSound::Accept); }
    void OnBackButton(CGuiControl*, long value) { Leave(value, GuiSound::Back); }
    void Leave(long value, GuiSound sound);

    CGuiListBox m_layouts;
    CGuiLabel m_description;
    CGuiLabel m_controller;
    CGuiLabel m_modeName;
    Captions m_captions;
    // The user data of each is the action that it shows.
    std::array<CGuiButton, CGameOptions::ButtonCount> m_actionButtons;
    std::array<CGuiLabel, CGameOptions::ButtonCount> m_buttonImages;
    int m_mode = 0;
    CInputTypeManager m_input{INPUT_GUI};
    CGamePause m_pause;
};
