#pragma once

// The game's answers to what the GUI library asks (gui/Hooks.h).

void InstallGuiHooks();
void RemoveGuiHooks();
