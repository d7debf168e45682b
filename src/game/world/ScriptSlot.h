#pragma once

// The scripts that an object's template can name. Scripts see these numbers.

enum class ScriptSlot : int {
    OnHeartBeat = 0,
    OnEnter = 1,
    OnExit = 2,
    OnUserDefined = 3,
    OnDamaged = 4,
    OnDeath = 5,
    OnOpen = 6,
    OnClicked = 7,
    OnClose = 8,
    OnLock = 9,
    OnUnlock = 10,
    OnUsed = 11,
    OnDisarm = 12,
    OnConversation = 13,
    OnStoreOpen = 14,
    OnPerception = 15,
    OnStoreClose = 16,
    OnSubCombatStart = 17,
    OnSubCombatEnd = 18,
    OnCombatStart = 19,
    OnSpawn = 20,
    OnCombatEnd = 21,
    OnBlocked = 22,
    OnFailToOpen = 23,
    OnPerceptionVan = 24,
    OnDead = 26,
};

inline constexpr int ScriptSlotCount = 30;

// What runs for a conversation when the object's own slot is empty.
inline constexpr const char* DefaultConversationScript = "W_G0_Conversat";
