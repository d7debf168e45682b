#pragma once

// The cameras hide the mouse pointer while the mouse steers them. Holding it in the window is the input's
// job.

#include "game/hud/Panel.h"

#include <initializer_list>

bool IsAnyPanelUp(std::initializer_list<Panel> panels);
// Leaves the pointer alone while one of the panels that need it is up.
void HidePointerUnlessUp(std::initializer_list<Panel> panels);
// Also leaves it alone while the whole game is paused, rather than just the fight.
void HidePointerInPlayUnlessUp(std::initializer_list<Panel> panels);
