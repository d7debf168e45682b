#pragma once

// The opening: a short film, then the last lamp of the city over the dark water, until the player leaves.
//
// A script of the game's data decides what is shown (OpeningScript.h). Only WinMain calls into this folder.

class CAppBase;

// Gives the program's exit code.
int PlayOpening(CAppBase& app);
