#pragma once

// The rows of the minigame's tables, as its objects use them. A run reads them once, and they stay in place
// until it ends. Rows are named by their numbers, with NoRow for none.

#include "core/base/CExoString.h"
#include "core/resources/CResRef.h"

#include <array>

inline constexpr int NoRow = -1;

// The rows of the weapon table that a ship carries as its special weapons, filled from the front.
using MGSpecialRows = std::array<int, 3>;

enum class CMGElement { None = 0, Body = 1, Mind = 2, Spirit = 3 };

enum class MGWeaponType {
    Unknown = -1,
    AirToAir = 0,
    GroundRocket = 1,
    AirToGround = 2,
    GroundToAir = 3,
    Barrel = 4,
    Mine = 5,
    Explosion = 6,
    Homing = 7,
    Tracking = 8,
    DamageOverTime = 9,
    Invisibility = 10,
    Freeze = 11,
    LifeDrain = 12,
    AlongHook = 13, // flies the way its hook points, without aiming
};

enum class MGWeaponColumn {
    Type = 1,
    Model = 2,
    FireDelay = 3,
    Flag = 4,
    ParamA = 5,
    ParamB = 6,
    Speed = 7,
    HitPoints = 8,
    Damage = 9,
    FireSound = 10,
    DeathSound = 11,
    Explosion = 12,
    Score = 13,
    Remark = 14,
    Name = 16,
    ChiCost = 17,
    Icon = 18,
    Description = 19,
};

// A row of "mgweapons". What the flag and the two parameters mean depends on the type.
struct CMGWeaponParams {
    MGWeaponType m_eType = MGWeaponType::Unknown;
    bool m_bSpread = false;
    CExoString m_sModel;
    float m_fModelScale = 1;
    float m_fFireDelay = 0; // seconds
    int m_nFlag = 0;
    float m_fParamA = 0;
    float m_fParamB = 0;
    float m_fSpeed = 0;
    int m_nHitPoints = 0;
    int m_nDamage = 0;
    CExoString m_sFireSound;
    CExoString m_sDeathSound;
    CExoString m_sExplosion;
    int m_nScore = 0; // for shooting it down
    CExoString m_sRemark;
    int m_nChiCost = 0;
    int m_nNameStrRef = -1;
    CResRef m_Icon;
    int m_nDescriptionStrRef = -1;
};

// How an enemy is turned. Turrets aim and flyers on a path bank in any mode but the first.
namespace MGOrientation {
enum : int { Fixed = 0, Reversed = 1, AlongCourse = 2 };
}

// A row of "mgenemies".
struct CMGEnemyParams {
    bool IsFriendly() const { return m_nAllegiance < 0; }

    CExoString m_sModel;
    float m_fModelScale = 1;
    int m_nOrientation = MGOrientation::Fixed;
    int m_nHitPoints = 0;
    int m_nCollisionDamage = 0;
    int m_nPrimaryWeapon = NoRow;
    int m_nSecondaryWeapon = NoRow;
    CExoString m_sDeathSound;
    int m_nScore = 0;
    int m_nAllegiance = 0;
    CExoString m_sExplosion;
    CExoString m_sEngineSound;
    CMGElement m_eElement = CMGElement::None;
};

// What is said when a ship's damage passes a percentage. The text 0 says nothing.
struct CMGDamageBark {
    int32_t m_nPercent = 0;
    uint32_t m_nStrRef = 0;
};
