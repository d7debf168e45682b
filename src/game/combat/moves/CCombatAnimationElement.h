#pragma once

// A request to play one animation of a fight. Whoever makes a creature fight fills one in and hands it to the
// creature's CCombatAnimation.

#include <cstdint>

// The rows of the base animation table that the code asks for by number.
namespace CombatAnim {
enum : int {
    None = -1,
    GetUpFromBack = 48,
    GetUpFromBack2 = 49,
    GetUpFromFront = 59,
    GetUpFromFront2 = 60,
    DieOnFront2 = 63,
    Die = 65,
    Block = 74,
    EvadeOverTarget = 87,
    EvadeBack = 89,
    EvadeRight = 90,
    EvadeLeft = 91,
    Taunt = 102,
    EvadeForward = 183,
    DieOnFront3 = 184,
};
}

enum class ElementKind : int {
    Move = 0,
    HitReaction = 1, // also that of a ring-out
    Block = 2,
    HeldReaction = 3,
    Death = 4,
    KnockbackFront = 5,
    Knockback = 6, // starts the slide when it is queued
    KnockdownFront = 7,
    Knockdown = 8,
    StyleSwitch = 9,
    GetUp = 10,
    Evasion = 11,
    EffectReaction = 12,
    BlockReaction = 13, // the block goes on after it
    Meta = 14,
    None = 15, // is never queued
    KnockbackSlide = 16,
    Interruptible = 17, // an evasion cuts it short
    ReadyToPause = 18,
};

// The instruction of a meta element, which is carried out when the element reaches the head of the queue.
enum class MetaKind : int {
    EmptyQueue = 0,
    Reset = 1,
    StyleSwitch = 2,         // m_nMoveRow holds the style's index in the creature's list
    ControllerAnimation = 3, // m_nMoveRow holds a row of the table "animations"
    Skip = 4,
};

struct CCombatAnimationElement {
    static CCombatAnimationElement Meta(MetaKind instruction) {
        return {.m_nAnimation = static_cast<int>(instruction), .m_nKind = ElementKind::Meta};
    }

    bool IsEmpty() const { return m_nAnimation == CombatAnim::None; }
    bool IsLive() const { return !IsEmpty() && !m_bRemoved; }
    bool IsMeta() const { return m_nKind == ElementKind::Meta; }
    bool IsMeta(MetaKind instruction) const {
        return IsMeta() && m_nAnimation == static_cast<int>(instruction);
    }

    int m_nAnimation = CombatAnim::None; // among the style's animations, or a MetaKind
    int m_nMoveRow = -1;                 // the move that it belongs to, whose costs are paid
    int m_nStyle = 0;
    uint8_t m_nStyleLevel = 0;
    float m_fSpeed = 1; // 1 takes the speed of the animation's row
    int m_nQueueValue1 = 0;
    int m_nQueueValue2 = 0;
    int m_nPlayFlags = 1;
    ElementKind m_nKind = ElementKind::Move;
    bool m_bInputBased = false;
    bool m_bTransition = false; // plays the way from the animation back to the ready stance
    uint32_t m_nInput = 0;      // the buttons that made it
    bool m_bCombo = false;      // belongs to the element before it
    float m_fBlendTime = 0;     // seconds; 0 takes the usual time
    bool m_bFollowUp = false;   // was added because the row before it continues with it
    bool m_bRemoved = false;
};
