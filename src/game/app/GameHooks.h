#pragma once

// The game's answers to what the platform, the core, the engine, the sound and the input ask of it. They may
// be asked at any time, also before the services have started. The GUI manager installs the hooks of the GUI.

void InstallGameHooks();
void RemoveGameHooks();
