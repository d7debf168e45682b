#pragma once

// What the engine asks of the game above it. Each hook starts with a harmless default, so that a program
// without a game (a test, a viewer) runs; the game sets its own at start-up, on the main thread.

struct EngineHooks {
    // The mouse has moved: the game sets its cursor while one is shown.
    void (*setCursor)() = [] {};

    // The render settings were saved: the GUI hides its mouse cursor and shows it again.
    void (*refreshMouseCursor)() = [] {};

    // The device goes away (true) or is back (false): the loading screen pauses or resumes its movie.
    void (*pauseLoadingMovie)(bool paused) = [](bool) {};

    // The device is back after a reset: the input layer works out its input class anew.
    void (*recomputeInputClass)() = [] {};

    // The settings have switched the frame-buffer effects. Screens that hold them off restore this value.
    void (*frameBufferEffectsApplied)(bool enabled) = [](bool) {};

    // The folders whose files override the game's own, such as "localized\fr". Null past the last one.
    char const* (*overridePath)(int index) = [](int) -> char const* { return nullptr; };
};

inline EngineHooks g_engineHooks;
