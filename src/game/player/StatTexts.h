#pragma once

// What a creature is told when it lacks the chi or the focus for something.

#include "game/creatures/Stat.h"

class CCreature;

// Shows nothing for any other stat.
void ShowLackOf(Stat stat, CCreature& creature);
