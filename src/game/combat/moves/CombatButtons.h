#pragma once

// The buttons of a fight, as moves, scripts and tutorials know them.

#include <cstdint>

// The bits by which a style's moves name what must be pressed.
namespace MoveButton {
enum : uint32_t {
    FirstAttack = 0x1,
    Block = 0x10,
    SecondAttack = 0x100,
    Charge = 0x1000,
    BothAttacks = FirstAttack | SecondAttack,
    All = FirstAttack | Block | SecondAttack | Charge,
};
}

// Scripts can switch off those up to StyleMapper, and a tutorial can watch for any one of them.
enum class CombatButton : int {
    None = -1,
    FirstAttack = 0,
    SecondAttack = 1,
    Block = 2,
    Heal = 3,
    Chi = 4,
    Focus = 5,
    NextTarget = 6,
    PreviousTarget = 7,
    AnyTarget = 8, // while it is on, a tutorial hears of this one in place of the two before it
    Pause = 9,
    TargetLock = 10,
    HeavyAttack = 11,
    AreaAttack = 12,
    StyleMapper = 13,
    FirstAttackCombo2 = 15, // the second move of a combo, and so on
    FirstAttackCombo3 = 16,
    FirstAttackCombo4 = 17,
    SecondAttackCombo2 = 18,
    SecondAttackCombo3 = 19,
    SecondAttackCombo4 = 20,
    BlockedHit = 21,
};

// The user-defined events by which the player's script hears of the button that it watches for.
enum class ButtonEvent : int {
    FirstAttack = 1040,
    FirstAttackCombo2 = 1041,
    FirstAttackCombo3 = 1042,
    FirstAttackCombo4 = 1043,
    SecondAttack = 1044,
    SecondAttackCombo2 = 1045,
    SecondAttackCombo3 = 1046,
    SecondAttackCombo4 = 1047,
    FocusOn = 1048,
    FocusOff = 1049,
    BlockStarted = 1050, // also for an evasion
    BlockReleased = 1051,
    NextTarget = 1052,
    PreviousTarget = 1053,
    AnyTarget = 1054,
    TargetUnlocked = 1055,
    Paused = 1056,
    Resumed = 1057,
    ChiOff = 1058,
    ChiOn = 1059,
    HealingStarted = 1060,
    HealingStopped = 1061,
    HeavyAttack = 1062,
    AreaAttack = 1063,
    StyleMapper = 1064,
    OtherButton = 1065,
    BlockedHit = 1066,
    BlockBroken = 1067,
};
