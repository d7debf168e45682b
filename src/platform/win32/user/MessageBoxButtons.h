#pragma once

#include "platform/win32/WindowsTypes.h"

#include <vector>

// One of the nine buttons that Windows' message boxes have.
struct MessageBoxButton {
    const char* textKey; // of the platform's localized texts
    const char* defaultText;
    int result; // what MessageBox answers when it is pressed
};

// A button as it stands in a box, with SDL's flags for the keys Return and Escape.
struct PlacedButton {
    const MessageBoxButton* button;
    uint32_t flags;
};

// The buttons of a message box of this type, from the last to the first as SDL wants them. None for a type
// that can't be shown.
std::vector<PlacedButton> PlaceMessageBoxButtons(UINT type);
