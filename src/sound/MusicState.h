#pragma once

// The music states that the code knows. All others are data: the bank says which piece plays for a state.

#include <cstdint>

namespace MusicState {
enum : uint16_t {
    None = 0,
    SlowMode = 3100,
    Combat = 3300,
    CombatOver = 5100,
    MinigameCombat = 9000,
    Minigame = 9050,
    Held = 9400, // While this one is current, the area's own music doesn't take over.
    Initial = 9450,
};
}
