/*
 * Declares a settings panel that works on its own InputSettings and hands them back in
 * WriteOptions.
 */
#pragma once

// The options of the input, and the ways to the picture of the controls and to the key bindings.

#include "game/menus/options/SettingsScreen.h"
#include "input/InputSettings.h"

class CPanelOptionsControl : public SettingsScreen {
public:
    static constexpr Panel Type = Panel::OptionsControl;

    explicit CPanelOptionsControl(CManagerVorlings* manager);

private:
    void Adjust(int row, int direction, bool held) override;
    void OnEnterRow(int row) override;
    void ShowDefaults() override;
    bool HasChanges() const override;
    void WriteOptions() override;

    void AddButtonBeside(CGuiButton& button, CGuiButton& neighbour, const char* name,
                         GuiHandlerOf<CPanelOptionsControl> handler);
    // Event handlers receive just the control and a value, so each switch has a small handler that
    // adds its option.
    void ToggleKBMS(CGuiControl*, long value) { Toggle(InputOption::ExpertTouch, value); }
    void ToggleAutoRun(CGuiControl*, long value) { Toggle(InputOption::AutoRun, value); }
    void Toggle(int option, long value);
    void OnContScreen(CGuiControl* control, long value);
    void OnKeysScreen(CGuiControl* control, long value);
    CExoString GetOptionText(int row) const;
    void ShowValues();

    // Also lends its look to m_keys and m_autoRun, so it is loaded before them.
    CGuiButton m_expert;
    CGuiButton m_picture;
    CGuiButton m_autoRun;
    CGuiButton m_keys;
    // The working copy. HasChanges compares it with the application's settings.
    InputSettings m_settings;
};
