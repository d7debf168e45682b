#pragma once

// The animations that a fighter is to play: a ring of ten elements, of which the head is playing.
//
// Removing an element only marks it, and never the head. A copy of the head stays until the next one begins.

#include "game/combat/moves/CCombatAnimationElement.h"

#include <array>

class CCombatAdvAnimQueue {
public:
    static constexpr int Size = 10;
    static constexpr int Next(int slot) { return (slot + 1) % Size; }

    CCombatAnimationElement& Head() { return m_aElements[m_nHead]; }
    const CCombatAnimationElement& Head() const { return m_aElements[m_nHead]; }
    // The element that will play after the head. It is empty when there is none.
    const CCombatAnimationElement& AfterHead() const;

    int NumberOfAnimsPlaying() const;
    int NumberOfInputBasedMovesOnQueue() const;
    // The slot of the first element of this kind, or -1.
    int GetTypeOnQueue(ElementKind kind) const;
    bool Holds(ElementKind kind) const { return GetTypeOnQueue(kind) != -1; }
    // 0 when there is none.
    uint32_t GetInputOfLastInputBasedMove() const;

    void Reset();
    // The slot after the last is the copy of the head.
    void RemoveElement(int slot);
    // Drops the element when the ring is full, and a block when one is there already.
    void AddToQueue(const CCombatAnimationElement& element);
    void AdvanceQueue();
    void AddTransitionAnimationsToEndOfQueue();

    void RemoveAllExceptHead(bool removeMeta);
    void RemoveAllExceptHeadAndFollowUps(bool removeMeta);
    void RemoveAllOfTypeButHead(ElementKind kind);
    // With `advance`, a head of another kind goes too.
    void RemoveAllNotOfType(ElementKind kind, bool advance, bool keepFollowUps, bool keepMeta);
    // Keeps the rest of the head's combo, blocks and meta elements.
    void RemoveAllNonComboNonBlockExceptHead();
    // True when the head itself came from the buttons.
    bool RemoveLastInputBasedMoveAndFollowUpButNotHead();
    void RemoveAllButFirstInputBasedMoveAndFollowUp();

    void RecalculateEndOfQueue();
    // Makes the first element that is there the head. False when there is none.
    bool ResynchAnimQueue();

    std::array<CCombatAnimationElement, Size> m_aElements;
    CCombatAnimationElement m_Current;
    int m_nEnd = 0; // the slot of the element that was added last
    int m_nHead = 0;

private:
    void CloseGaps();
    // Marks each live element behind the head for which `removes` says so. They are visited in their order.
    template <class Test>
    void MarkBehindHead(Test removes);
    // The slot of the last live element that matches, or -1.
    template <class Test>
    int FindLast(Test matches) const;
};
