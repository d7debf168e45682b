#pragma once

// Fights through a playthrough's controls, in one of the ways in which people do.

#include "tests/game/chapter/Playthrough.h"

enum class Manner {
    // Sees a blow coming after a third of a second, as a person does. Blocks it, or evades one that no block
    // holds. Strikes heavily at a guard, and heals when hurt. In another form he only strikes.
    Careful,
    // Walks up to the target and presses Strike, whatever happens.
    Hammering,
    StandingStill,
};

// Waits for a fight, and presses the key of one of the hero's styles.
void TakeUpStyle(Playthrough& play, SDL_Scancode key);

// Waits for a fight, and returns when it has ended or a conversation has broken it off. False when the hero
// has fallen.
bool Fight(Playthrough& play, Manner manner = Manner::Careful);
