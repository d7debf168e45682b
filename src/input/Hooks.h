#pragma once

// What the input layer asks of the game above it. Each hook starts with a harmless default; the game sets its
// own at start-up, on the main thread.

#include <cstdint>

struct InputHooks {
    // An input type was pushed or removed: the application chooses its input class anew.
    void (*inputTypeChanged)() = [] {};

    // A text is being entered, so letters and the space bar must not steer the GUI.
    bool (*isTyping)() = [] { return false; };

    // The player hasn't switched rumble off.
    bool (*allowsRumble)() = [] { return true; };

    // The help screens are pages of the pause panel.
    bool (*isPausePanelOpen)() = [] { return false; };
    void (*forceTutorial)(uint32_t stringReference) = [](uint32_t) {};
};

inline InputHooks g_inputHooks;
