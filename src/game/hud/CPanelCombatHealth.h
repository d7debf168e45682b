#pragma once

// The hero's bars of health, chi and focus, and a timer and a counter that scripts set.

#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiProgressBar.h"

class CManagerVorlings;
class CPlayerCreature;
class SavedFields;

class CPanelCombatHealth : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::CombatHealth;

    enum class TimerState { CountingDown = 0, Off = 1, CountingUp = 2, SwitchedOn = 3 };

    explicit CPanelCombatHealth(CManagerVorlings* manager);

    void Update(float dt) override;
    void Draw(float dt) override;
    // Takes the bars' maxima from the hero.
    void UpdateStats();
    // Blinks the health bar once, unless it is blinking.
    void PulseHealth(float seconds);
    // The timer and the counter.
    void SaveTimer(SavedFields fields) const;
    void LoadTimer(const SavedFields& fields);

    // The next update gives the bars the lengths that the hero's bases call for.
    bool m_bResizeBars = true;

    // A timer that is switched on runs towards its finish, and then runs the script once.
    TimerState m_nTimerState = TimerState::Off;
    int m_nTimerMinutes = 0;
    double m_fTimerSeconds = 0;
    int m_nTimerFinishMinutes = 0;
    double m_fTimerFinishSeconds = 0;
    CResRef m_sTimerFinishScript;

    static constexpr int NoCounter = -2;
    int m_nCounter = NoCounter;
    CGuiLabel m_lCounter; // The counter is on while this is visible.
    CGuiLabel m_lTimer;

    CGuiProgressBar m_pbHealth;
    CGuiProgressBar m_pbChi;
    CGuiProgressBar m_pbChiReserve;
    CGuiProgressBar m_pbFocus;
    CGuiLabel m_lHealthFlash;
    CGuiLabel m_lChiFlash;
    CGuiLabel m_lFocusFlash;

private:
    void ShowStats(CPlayerCreature& player);
    // True when a value has changed.
    bool UpdateBars(CPlayerCreature& player);
    void ResizeProgressBars(CPlayerCreature& player);
    void WarnOfLowHealth(CPlayerCreature& player);
    void AdvanceTimer();
    void FinishTimer();
    void ShowTimerAndCounter();

    CGuiLabel m_lBack;
    CGuiLabel m_lLowHealth;
    CGuiLabel m_lLowChi;
    int m_counterLeft = 0; // beside the timer
};
