#pragma once

// The four volumes, which are heard as they change, and the switch for the echo of rooms.

#include "game/menus/options/SettingsScreen.h"

class CPanelOptionsAudio : public SettingsScreen {
public:
    static constexpr Panel Type = Panel::OptionsAudio;

    explicit CPanelOptionsAudio(CManagerVorlings* manager);

private:
    void Adjust(int row, int direction, bool held) override;
    void OnEnterRow(int row) override;
    void ShowDefaults() override;
    bool HasChanges() const override;
    void WriteOptions() override;
    void UndoPreviews() override;

    void OnScrollVal(CGuiControl* slider, long value);
    void SetVolume(int row, int volume);
    void SetEnvironmentalFX(bool on);

    std::array<int, 4> m_volumes;
    bool m_environmentalFX;
    int m_nTimeBuffer = 0; // the repeats since the last step
};
