#pragma once

// The game from its start to its end: the window, the frames, and what happens between them. The platform has
// made sure that no second copy of the program runs.

class CAppBase;

// Sets the size of the screen in pixels, and the scales of the GUI and its fonts for it.
void SetDisplayScales(int width, int height);

// Runs the whole game, and gives the program's exit code: 1 when the game couldn't start.
int PlayGame();

// --- The pieces of PlayGame, for a program that runs the frames itself.

// Starts the services, opens the window and shows the front end. After false the player has been told why.
bool StartGame(CAppBase& app);
// One frame of so many seconds, and the requests that it leaves. Without `drawScene` the world runs unseen.
// False when the program is to end.
bool RunFrame(float seconds, bool drawScene = true);

// Ends the program after this frame, as closing the window does.
void RequestWindowClose();

// Logs the render paths of the next frame.
inline bool g_LogRenderPathsNextFrame = false;
