#pragma once

#include <SDL_messagebox.h>

namespace PLX::SDL::Internal {

// SDL_ShowMessageBox on the UI thread, for any thread; waits for the player's choice.
int ShowMessageBox(const SDL_MessageBoxData* data, int* buttonId);

} // namespace PLX::SDL::Internal
