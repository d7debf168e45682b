#include "input/HelpScreens.h"

#include "input/Hooks.h"

#include <utility>

bool UpdateHelpScreens() {
    constexpr uint32_t AutoRunTutorialText = 900020;
    if (g_AutorunTutorial > 0 && g_AutorunTutorial-- == 1)
        g_inputHooks.forceTutorial(AutoRunTutorialText);

    const bool paused = g_inputHooks.isPausePanelOpen();
    if (std::exchange(g_HelpButtonPressed, false)) {
        if (!paused)
            g_helpScreenIndex = 1;
        return true;
    }

    // A button must be released for a frame before it can be pressed again.
    static bool pressed = false;
    g_HelpButtonUnpause = g_HelpButtonUnpause && paused;
    return pressed = g_HelpButtonUnpause && !pressed;
}
