#pragma once

// The moves of a fight that a script has laid out. They play in their order, and several at once as long as
// no creature takes part in two. The combat system owns the one instance.

#include "core/math/Vector.h"
#include "game/world/CObjectId.h"

#include <vector>

class CCreature;

struct CCutsceneStyleMove {
    static constexpr int BlockReaction = -10;

    // Null when the move has none, or the creature is gone.
    CCreature* GetAttacker() const;
    CCreature* GetDefender() const;

    CObjectId m_oidAttacker, m_oidDefender;
    int m_nMoveLine = 0;
    int m_nReaction = 0; // above 0 it is the defender's animation
    int m_nEffect = -1;  // takes the place of the move's own effect
    int m_nEffectParameter = 0;
    float m_fEffectDuration = 0; // in 0.03 seconds
    int m_nFinishAnimation = -1; // the move ends with it
    bool m_bWaiting = false;     // the attacker's combat AI starts the move when the attacker is free
    int m_nStyleValue1 = 0;      // not 0: the attacker walks up until the move reaches
    int m_nStyleValue2 = 0;      // not 0: the defender keeps its target
    bool m_bStarted = false;
    uint64_t m_nStartTime = 0;    // microseconds
    bool m_bReactionDone = false; // the hit has played it already
};

class CCutsceneMoveSystem {
public:
    static constexpr int LeftSide = 2;
    static constexpr int RightSide = 3;

    void AddNewCutsceneMove(CCreature* attacker, CCreature* defender, int moveLine, int reaction, int effect,
                            int effectParameter, float effectDuration, int styleValue1, int styleValue2);
    // Null outside the queue. The move stays where it is until the queue changes.
    CCutsceneStyleMove* GetCutsceneMove(int index);
    int GetCount() const { return static_cast<int>(m_lstMoves.size()); }
    // Whether a move that has started has this creature block.
    bool HasBlock(CObjectId defender) const;

    void SelectNextMove();
    void ExecuteNextCutsceneMove(int index, bool passStyleValue);
    void RemoveCutsceneMove(int index, bool cancelled, bool selectNext);
    // Cancels all moves of attackers who leave the fight, also those that they have yet to begin.
    void RemoveMovesOf(const std::vector<CObjectId>& attackers);
    void ExecuteReactionParameters(const CCutsceneStyleMove& move);

    // Puts everybody in the first attacker's combat area into the ready stance.
    void CleanCreatures();
    // Forgets all moves, without their reactions.
    void Clear();
    void StartCreatureMovement(CCreature* creature);
    // Sends the creature sideways, as far as it stands from the point.
    Vector CalculateNewPosition(CCreature* creature, int side, Vector point);

private:
    int CountBatch() const;

    std::vector<CCutsceneStyleMove> m_lstMoves;
};
