#pragma once

// The steps that a creature's combat AI has planned. The newest is carried out first, so a reaction goes
// before the plans that it interrupts. Only the newest ten are kept.

#include "core/math/Vector.h"

#include <vector>

class CCombatAI;
class CCreature;

// A direction relative to a creature's facing: of a step, or of where something stands.
enum class MoveKind { ToPosition = -1, Closer = 0, Away = 1, Left = 2, Right = 3 };

// The direction of such a step, for a creature with this facing.
Vector StepDirection(MoveKind kind, const Vector& facing);

enum class EvasiveMove {
    Any = 0,
    Roll = -1, // toward the target, and over it when it is near
    Back = -2,
    Left = -3,
    Right = -4,
};

enum class AIStepType { Movement = 0, SpecialAnimation = 1, Idle = 2, Heal = 3, Attack = 5 };

struct CCombatAIElement {
    //                      m_nId                        m_fValue
    // Movement             a MoveKind                   the distance
    // SpecialAnimation     an animation, EvasiveMove    the frames of a block
    // Idle                 an animation                 the frames
    // Heal                 an animation                 the health to regain
    // Attack               a row of the move table      how often it is still to be made
    int m_nId = 0;
    AIStepType m_nType = AIStepType::Movement;
    float m_fValue = 0;
    Vector m_vPosition{}; // for MoveKind::ToPosition

    bool IsEvasion() const { return m_nType == AIStepType::SpecialAnimation && m_nId < 0; }
};

class CCombatAIQueue {
public:
    CCombatAIQueue(CCreature& creature, CCombatAI& ai)
        : m_creature(creature)
        , m_ai(ai) {}

    void Push(const CCombatAIElement& step);
    bool IsEmpty() const { return m_lstSteps.empty(); }
    bool NewestIs(AIStepType type) const { return !IsEmpty() && Newest().m_nType == type; }
    // The queue must not be empty.
    const CCombatAIElement& Newest() const { return m_lstSteps.back(); }

    void RemoveAll() { m_lstSteps.clear(); }
    void RemoveAllOfType(AIStepType type);
    // Drops all but the newest ten steps.
    void CleanCombatQueue();

    // Carries out the newest step, if the creature is ready for it. When there is none, or the creature has
    // gained a status, the AI first decides anew.
    void SendNextElementToCombatAnimationSystem();
    // Makes the newest step, if it is a movement that is long enough, the AI's destination.
    bool CalculateDesiredPosition();

private:
    bool CanQueueMove();
    bool IsCreatureReady();
    bool CanStartSpecialAnimation();
    bool ValidOrientation();
    void DropNewest() { m_lstSteps.pop_back(); }

    void VerifyNextMovePosition();
    void MakeRoomForAttack();
    bool CheckClearEvasion(int move) const;

    void Send(const CCombatAIElement& step);
    void SendSpecialAnimation(const CCombatAIElement& step);
    void SendIdle(const CCombatAIElement& step);
    void SendHeal(const CCombatAIElement& step);
    void SendAttack(const CCombatAIElement& step);
    void WalkPathTo(const Vector& point);

    CCreature& m_creature;
    CCombatAI& m_ai;
    std::vector<CCombatAIElement> m_lstSteps;
    bool m_bAttackSent = false;
    bool m_bBackedOff = false;    // to get room for an attack, which it does only once
    bool m_bClearEvasion = false; // an evasion follows the attack that was sent last
};
