#pragma once

// The opening: a short film, then the last lamp of the city over the dark water, until the player leaves.
//
// A script of the game's data decides what is shown (OpeningScript.h). Nothing outside this folder depends on
// it.

class CAppBase;

// Gives the program's exit code.
int PlayOpening(CAppBase& app);
