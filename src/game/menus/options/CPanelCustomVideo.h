/*
 * Declares a settings screen that edits its own copy of the render settings through the row hooks
 * of SettingsScreen.
 */
#pragma once

// Four switches of the renderer, and the way to the brightness.

#include "engine/backend/RenderSettings.h"
#include "game/menus/options/SettingsScreen.h"

class CPanelCustomVideo : public SettingsScreen {
public:
    static constexpr Panel Type = Panel::CustomVideo;

    explicit CPanelCustomVideo(CManagerVorlings* manager);

private:
    void Adjust(int row, int direction, bool held) override;
    void OnEnterRow(int row) override;
    void ShowDefaults() override;
    bool HasChanges() const override;
    void WriteOptions() override;
    std::optional<CGuiExtent> PlaceOfValue(int row) override;

    void OnBrightness(CGuiControl* control, long value);
    void ShowValues();

    CGuiLabel m_namesHeading;
    CGuiLabel m_valuesHeading;
    // Starts as a copy of the renderer's settings. The switches act on this, so leaving without
    // WriteOptions needs no undo.
    RenderSettings m_Settings;
};
