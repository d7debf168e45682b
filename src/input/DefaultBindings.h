#pragma once

// Which control of the game pad drives which action, until the player chooses another layout.

#include "input/CInputClass.h"

ActionBindings CombatBindings();
ActionBindings ExplorationBindings();
ActionBindings GuiBindings();
ActionBindings MinigameBindings();
