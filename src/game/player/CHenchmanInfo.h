#pragma once

// What the player knows of one follower, whether or not that follower is in the world. There is one record
// for each row of the table of followers. A follower may have two forms, each with a state of its own.

#include "core/resources/CResRef.h"
#include "game/world/CObjectId.h"

#include <array>

// The rows of the table of followers' states that the code knows.
namespace HenchmanState {
enum : uint8_t { Unknown = 0, InParty = 1 };
}

// The positions in the table of followers.
enum class FollowerColumn { BaseResRef = 1, CombatMode = 2, CombatModeType = 9 };

struct CHenchmanInfo {
    static constexpr int Forms = 2;
    static constexpr int32_t OwnAppearance = -1;

    CExoString m_sBaseResref; // also the tag of its creature
    std::array<uint8_t, Forms> m_nState{};
    std::array<int32_t, Forms> m_nAvailable{};
    uint8_t m_nLevel = 0;
    CExoString m_sCombatScript;
    float m_fCombatTime = 0; // the seconds that it has spent in fights
    uint32_t m_nCombatMode = 0;
    uint32_t m_nCombatModeType = 0; // tells which modes it may take
    int32_t m_nSupportEffect = 0;   // what it gives the player while it supports him
    int32_t m_nSupportEffectParam = 0;
    float m_fStatMax = 0;
    CObjectId m_oidHenchman; // its creature, while it is in the world
    CResRef m_Portrait;
    int32_t m_nPortType = 0;
    uint32_t m_nDescStrRef = 0;
    uint32_t m_nLockStrRef = 0xFFFFFFFF; // what it says when it refuses to be replaced
    uint8_t m_nCurSubtype = 0;           // its present form
    bool m_bLevelDataPending = false;    // a new level waits for the end of the fight
    CExoString m_sQuote;
    int32_t m_nLeftPartyStrRef = 0;
    int32_t m_nKidnapedStrRef = 0;
    int32_t m_nDefeatedStrRef = 0;
    bool m_bDied = false;
    bool m_bFollowsPlayer = false; // also in a fight
    int32_t m_nCurrAppearance = OwnAppearance;
};
