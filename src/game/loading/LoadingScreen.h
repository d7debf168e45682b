#pragma once

// The loading screen, for whoever does blocking work. Each function looks the panel up anew and does nothing
// without it, because the player can close it in the middle of the work.

#include "core/resources/CResRef.h"

class CExoString;
class CRebootInfo;

// Sets of backgrounds in the table "loadscreen".
namespace ScreenSet {
enum : int { Any = 0, Plain = 667 };
}

namespace LoadingSteps {
enum : int { Request = 1, Menu = 2, MiniGame = 9, Save = 20, Game = 30 };
}

// Opens the screen at step 0, with a background of the set and the next technical hint. It doesn't draw.
void OpenLoadingScreen(int steps, int set = ScreenSet::Plain);
// Opens the screen as it looked when the request was made.
void ReopenLoadingScreen(const CRebootInfo& request, int steps, int step);
// The movies that wait on the screen play first.
void CloseLoadingScreen();

// Draws the screen, over the scene unless a panel prevents that.
void DrawLoadingScreen();
// Moves the bar on, and draws.
void AdvanceLoadingScreen(int steps = 1);
// Notes the background and the hint, so that the screen looks the same after the reboot.
void CopyLoadingScreenTo(CRebootInfo& request);

// What every screen does to load a save that it has checked: it saves the options, stops the music, shows the
// loading screen, asks for the reboot and closes the in-game menu.
void RequestLoadGame(const CExoString& saveName, bool asMasterCharacter = false);
// Shows the loading screen and asks for the reboot to the main menu.
void RequestMainMenu();

// Plays a movie of the front end, which any press ends.
void PlaySkippableMovie(const CResRef& movie);
