/*
 * Declares a settings panel whose edits stay in two fields until WriteOptions stores them.
 */
#pragma once

// The subtitles, and gore where the edition has it.

#include "game/app/CGameOptions.h"
#include "game/menus/options/SettingsScreen.h"

class CPanelOptionsFeedback : public SettingsScreen {
public:
    static constexpr Panel Type = Panel::OptionsFeedback;

    explicit CPanelOptionsFeedback(CManagerVorlings* manager);

private:
    void Adjust(int row, int direction, bool held) override;
    void OnEnterRow(int row) override;
    void ShowDefaults() override;
    bool HasChanges() const override;
    void WriteOptions() override;

    void OnGoreClicked(CGuiControl* control, long value);
    void ShowValues();

    CGuiLabel m_subtitleLabel;
    // Used as an index into the captions, so it has to stay within 0 to 3.
    SubtitleMode m_subtitles;
    bool m_gore;
};
