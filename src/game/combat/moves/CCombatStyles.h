#pragma once

// Turns the player's buttons into the moves of a style, and plays moves by their rows for scripts, cut-scenes
// and the combat AI. The combat system owns the one instance, and with it the tables of all styles.
//
// Where a function takes the player, null stands for the campaign's.

#include "game/combat/moves/CombatButtons.h"
#include "game/combat/styles/CStyleTreeStorage.h"

class CCombat;
class CCreature;
class CPlayerCreature;

struct CSimpleMoveStorage {
    uint32_t m_nButtons = 0;
    int m_nComboState = NoCombo;
};

class CCombatStyles {
public:
    static constexpr int NoMove = -1;

    explicit CCombatStyles(CCombat* combat);
    void Reset();

    // ---- The player's buttons, as bits of MoveButton (CCombatStyles.cpp) ----

    void ExecuteMove(uint32_t buttons, CPlayerCreature* player = nullptr);
    // These give the row of the move, and its animation. A resolution also goes on with the combo.
    int DoMoveResolution(const CSimpleMoveStorage& move, int* animation, CPlayerCreature* player);
    int DoMoveLookup(uint32_t buttons, int comboState, bool release, int* animation, CPlayerCreature* player);
    int ReleaseMove(uint32_t buttons, CPlayerCreature* player = nullptr);
    int DoMoveReleaseResolution(const CSimpleMoveStorage& move, CPlayerCreature* player);
    // The button of this CombatAction is no longer held.
    void UpdateCombo(int action);
    // Walks by the stick, or evades while the block button is held.
    void ExecuteMovement(float x, float y, CPlayerCreature* player = nullptr);

    void ActivateBlocking(int animation, CCreature* creature);
    void DeactivateBlocking(CCreature* creature);

    // The button that a tutorial watches for, or None.
    CombatButton GetMonitoredButton() const;
    // These send a user-defined event to the script of the player, or of the creature.
    void FireMonitoredButtonEvent(ButtonEvent event);
    static void SignalButtonEvent(const CCreature& creature, ButtonEvent event);
    void CheckMonitoredCombo(int row);

    // ---- Moves by their rows (CCombatStyles_Rows.cpp) ----

    // Queues the combo that ends in this move. Gives the move's animation, and 0 when there is no such move.
    int ExecuteMoveByLineNumber(int row, CCreature* creature);
    // The row is one of the style's moves for cut-scenes. With `checkRange` the attacker first walks up.
    int ExecuteCutSceneMoveByLineNumber(int row, CCreature* attacker, CCreature* defender, bool checkRange);
    // As the table gives it, so among the style's own rows for one of those. -1 when none follows.
    int GetContinuingAnimation(int animation, int style) const;
    // The animations that follow this one by themselves, as GetMoveByIndex counts them.
    std::vector<int> GetFollowUps(int animation, int style) const;
    int GetLastMoveAnimation(int animation, CCreature* creature) const;

    uint32_t m_nHeldButtons = 0;
    uint32_t m_nCurrentButtons = 0;
    int m_nComboState = NoCombo; // the row of the last move
    CStyleTreeStorage m_StyleTreeStorage;

private:
    void NotePress(uint32_t buttons);
    void QueueInputMove(int row, int animation, bool continuesCombo, CPlayerCreature& player);
    void ReportBlock(ButtonEvent event);

    CCombat* m_pCombat;
    bool m_bActivatingBlock = false;
};
