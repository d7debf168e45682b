#pragma once

// The difficulty of fights and of the minigame. That of a master can be seen here, but neither chosen nor
// left.

#include "game/menus/options/SettingsScreen.h"

class CPanelOptionsDifficulty : public SettingsScreen {
public:
    static constexpr Panel Type = Panel::OptionsDifficulty;

    explicit CPanelOptionsDifficulty(CManagerVorlings* manager);

private:
    void Adjust(int row, int direction, bool held) override;
    void OnEnterRow(int row) override;
    void ShowDefaults() override;
    bool HasChanges() const override;
    void WriteOptions() override;
    bool MayAccept() override;

    void OnMouseWheel(CGuiControl* control, long value);
    // False in a game of a master, and the player has been told.
    bool MayChange();
    void ShowValue(int row);

    std::array<uint32_t, 2> m_levels;
};
