#pragma once

// A tap on the screen during a fight chooses the target that lies nearest to the tapped line of sight.

#include <cstdint>

// The object that was tapped last. The fight clears the flag when it has taken it over.
inline uint32_t g_newCombatTarget = 0xFFFFFFFF;
inline bool g_newCombatTargetSet = false;

// Takes the last tap, if there was one. A placeable counts before any creature.
void PickTappedTarget();
