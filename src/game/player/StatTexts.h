#pragma once

// How a creature is shown that it lacks the chi or the focus for something. Any other stat shows nothing.

#include "game/creatures/Stat.h"

class CCreature;

// A floating text.
void ShowLackOf(Stat stat, CCreature& creature);
// A crust. False while that is still to be seen from the last time.
bool ShowEmptyCrust(Stat stat, CCreature& creature);
