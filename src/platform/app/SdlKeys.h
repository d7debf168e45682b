#pragma once

// The key tables behind the look-ups of Sdl.h. Filled and changed on the UI thread.

namespace PLX::SDL {

void InitKeyTables();
void NoteKey(int scancode, bool pressed);

} // namespace PLX::SDL
