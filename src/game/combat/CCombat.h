#pragma once

// The combat system: what all fights share, and the player's choice of a target.
//
// The application owns the one instance (`Combat()`), and makes it anew at each reboot. Nothing of it is
// saved. Except for `GetCombatState`, the functions do nothing without a player.

#include "game/combat/ai/CProbabilityModifiers.h"

#include <memory>

class CCombatCD;
class CCombatInput;
class CCombatStyles;
class CCutsceneMoveSystem;

enum class CombatState {
    None = 0,
    PlayerFighting = 1,
    CombatAreasPresent = 2, // others may be fighting
};

// The way round the player in which targets are cycled, seen from above.
enum class TargetCycle { CounterClockwise = 0, Clockwise = 1 };

class CCombat {
public:
    static constexpr int NoMonitoredButton = -1;

    CCombat();
    ~CCombat();

    // Once a frame while the combat state isn't None: the player's buttons, then the blows that land.
    void Update();
    // Forgets the buttons and the running combo.
    void ResetCombatSystem();
    CombatState GetCombatState() const;

    // Gives the player a target when one is needed, and chooses the camera by whether there is one.
    void CombatCameraUpdate();
    bool CheckSelectNewTarget();
    void SelectNextCombatTarget(TargetCycle direction);

    // With `deactivate`, ends the combat areas in which the player stands.
    void DeactivatePlayerCombatAreas(bool deactivate);
    // For every creature of the area.
    void DisableCombatAI(bool disable);

    std::unique_ptr<CCombatInput> m_pCombatInput;
    std::unique_ptr<CCombatStyles> m_pCombatStyles;
    std::unique_ptr<CCombatCD> m_pCombatCD;
    std::unique_ptr<CCutsceneMoveSystem> m_pCutsceneMoveSystem;
    // Asks the next camera update to see whether any opponent is left near the player.
    bool m_bCheckRemainingTargets = false;
    // While the tutorial mode isn't 0, the player's scripts are told whether this button was the one pressed.
    int m_nMonitoredButton = NoMonitoredButton;
    int m_nTutorialMode = 0;
    CProbabilityModifiers m_ProbabilityModifiers;
};
