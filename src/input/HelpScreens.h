#pragma once

// The help screens are pages of the pause panel, so opening and closing them is done by pressing the pause
// action. The touch controls, the pause panel and the conversation panel share these flags.

inline int g_helpScreenIndex = 0;    // the page that is shown, from 1; 0 for none
inline int g_HelpScreenSequence = 0; // which series of pages
inline bool g_HelpButtonPressed = false;
inline bool g_fingerCameUp = false;      // the player asks for the next page
inline bool g_HelpButtonUnpause = false; // the last page is over
inline int g_AutorunTutorial = 0;        // frames until the tutorial on auto-run is shown

// Once in each frame of play. Returns whether the pause action is to be pressed in it.
bool UpdateHelpScreens();
