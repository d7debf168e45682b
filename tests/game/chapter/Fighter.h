#pragma once

// Fights through a playthrough's controls, in one of the ways in which people do.

#include "tests/game/chapter/Playthrough.h"

enum class Manner {
    // Sees a blow coming after a third of a second, as a person does. Blocks it, or evades one that no block
    // holds. Strikes heavily at a guard, and heals when hurt, if his form allows it.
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

// The same button of the death screen that a player presses. Returns when the last save has been loaded.
void TryAgain(Playthrough& play);

// Even who fights well falls now and then, so the player tries again, but at most twice. The fight gives false
// when the hero has fallen, and begins where the last save does.
void Win(Playthrough& play, const std::function<bool()>& fight);
