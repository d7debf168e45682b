#pragma once

// What a growing store of focus brings, and how far the hero has come. Choosing an effect explains it. The
// game stands still meanwhile.
//
// The layout needs a button and a label for each row of the table "focuseffects" that has a name.

#include "game/app/CGamePause.h"
#include "game/hud/Captions.h"
#include "game/hud/Panel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiProgressBar.h"

class C2DA;
class CManagerVorlings;

class CPanelFocusStats : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::FocusStats;

    explicit CPanelFocusStats(CManagerVorlings* manager);

    void Update(float dt) override;

private:
    void InitStats(const C2DA& effects, int focus);
    void InitBar(const C2DA& effects, int focus);
    void OnStatButton(CGuiControl* control, long value);
    void OnB(CGuiControl* control, long value);

    CGamePause m_pause;
    Captions m_labels;
    CGuiProgressBar m_pbFocus;
    CGuiLabel m_lCurFocus;
    std::deque<CGuiButton> m_effects;
    bool m_bPlaceCurFocus = false;
    Vector m_LockedColor{}; // of effects that he hasn't reached
};
