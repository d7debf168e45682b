#pragma once

// A ship's health, chi and spare lives. The panel has no type; the GUI manager keeps it for a whole run.

#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiProgressBar.h"

#include <array>

class CManagerVorlings;

class CPanelMGInGameStats : public CGuiPanel {
public:
    explicit CPanelMGInGameStats(CManagerVorlings* manager);

    // Chi runs up to 100, and health up to 10.
    void UpdateStats(int chi, int health);
    // There are icons for one life or two.
    void SetLives(int lives);
    // The bar blinks twice.
    void SetChiIsPulsing(bool pulsing);

private:
    std::array<CGuiLabel, 2> m_lives;
    CGuiProgressBar m_health;
    CGuiProgressBar m_chi;
};
