#pragma once

// A slide show that a script starts, and that ends in the main menu. Each row of its table has a picture, its
// time in seconds, and whether a press skips it.

#include "gui/CGuiPanel.h"

class C2DA;
class CManagerVorlings;

class CPanelSplashScreens : public CGuiPanel {
public:
    CPanelSplashScreens(CManagerVorlings* manager, const CResRef& table);
    ~CPanelSplashScreens() override;

    void Draw(float dt) override;

private:
    void DisplayCurrent();
    void OnSkip(CGuiControl* control, long value);

    int m_nCurrent = 0;
    float m_fTimeLeft = 0;
    bool m_bSkippable = false;
    bool m_bMusicFaded = false;
    std::unique_ptr<C2DA> m_pTable;
};
