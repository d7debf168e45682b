#pragma once

// What the script "opening" of the game's data decides.
//
// Its commands are ShowTitle(int text) 0, ShowHelp(int text) 1, ShowPicture(string sky, string land) 2 and
// ShowColor(vector) 3, the colour of the lamp's light with channels from 0 to 1. Texts are numbers of the
// talk table.

#include "core/base/CExoString.h"
#include "core/math/Vector.h"

class CAppBase;

struct OpeningChoice {
    CExoString title;
    CExoString help;
    CExoString sky;
    CExoString land;
    Vector color{1, 1, 1};
};

// False when there is no such script, or when it fails.
bool RunOpeningScript(CAppBase& app, OpeningChoice& choice);
