#pragma once

// The types of game effects, which choose what happens when an effect is applied, pulses and is removed.
// The column "EffectID" of the table of effects holds these numbers, and so do saves.

#include <cstdint>

enum class EffectType : uint16_t {
    Invalid = 0,
    AreaEffect = 1,
    Armor = 2,
    DamageOverTime = 3, // pulses
    Death = 4,
    Debilitation = 5,
    EffectOverTime = 6, // pulses
    Knockback = 8,
    Resurrection = 11,
    StatBattery = 12, // pulses
    StatModify = 13,
    StatTransfer = 14,
    Transform = 15,
    Transformation = 16,
    CountdownEffect = 17,
    Floaty = 18,
    StatModifyBase = 19,
    Decapitation = 20,
    Dying = 21,
    Evade = 22,
    Transformed = 23, // pulses
    ViralEffect = 24,
    ModIntimidate = 25,
    ModIntuition = 26,
    ModCharm = 27,
    RingOut = 28,
    Confusion = 29,
    ModStatOverTime = 30, // pulses
    StyleDescriptorMod = 31,
    MultipleEffect = 32,
    ModStyleTypeDamage = 33,
    ReleasePowerUp = 34, // pulses
    AddFocusPacket = 35,
    Stealth = 36,
    DelayedEffect = 37,
    CrustEffect = 38,
    StatBatteryProjectile = 39,
    TextureReplace = 40,
    AddFocusDamageBonus = 41,
    AddFocusSpeed = 42,
    AddFocusInvul = 43,
    AddFocusVul = 44,
    AddFocusDazed = 45,
    ScaleObject = 46, // pulses
    ModStatPercentageBased = 47,
    SignalEvent = 48,
    Unblockable = 49,
    StatShield = 50,
    TimeStop = 51,
    HarmonicStart = 52,
    NoWeaponDrain = 53,
    DEBUGShowDuration = 54, // pulses
    DamageIncrease = 55,
};

// The types under which script commands build effects. Where a number has a meaning above, that one decides
// what the effect does; effects of the other numbers do nothing.
constexpr EffectType EFFECT_INVALIDEFFECT{0};
constexpr EffectType EFFECT_LINK{1};
constexpr EffectType EFFECT_ABILITY_INCREASE{7};
constexpr EffectType EFFECT_ABILITY_DECREASE{8};
constexpr EffectType EFFECT_EFFECT_ICON{9};
constexpr EffectType EFFECT_MOVEMENT_SPEED_INCREASE{10};
constexpr EffectType EFFECT_MOVEMENT_SPEED_DECREASE{11};
constexpr EffectType EFFECT_CHICHARGED{35};
