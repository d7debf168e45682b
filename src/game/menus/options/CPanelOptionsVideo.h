#pragma once

// The brightness, which the display follows at once, and three changing pictures to judge it by.

#include "game/menus/options/SettingsScreen.h"
#include "gui/controls/CGuiSlider.h"

class CPanelOptionsVideo : public SettingsScreen {
public:
    static constexpr Panel Type = Panel::OptionsVideo;

    explicit CPanelOptionsVideo(CManagerVorlings* manager);

    void Draw(float dt) override;

private:
    void Adjust(int row, int direction, bool held) override;
    void OnEnterRow(int row) override;
    void ShowDefaults() override;
    bool HasChanges() const override;
    void WriteOptions() override;
    void UndoPreviews() override;
    std::optional<CGuiExtent> PlaceOfValue(int row) override { return m_slider.m_Extent; }

    void OnScrollVal(CGuiControl*, long) { SetBrightness(m_slider.m_nCurValue); }
    void SetBrightness(int brightness);
    void InitScreensSetup();
    void CheckScreenScroll();
    void ShowNextPicture(CGuiLabel& screen);

    CGuiSlider m_slider;
    std::array<CGuiLabel, 3> m_screens;
    int m_nextPicture = 0;
    int m_nBuffer = 0; // the repeats since the last step
};
