#pragma once

#include "support/TemporaryFolder.h"

#include <string>

// A test in which the game's folders all lie in a temporary one, with the bundle as the current folder.
class GameFolders {
public:
    GameFolders();

    TemporaryFolder folder;
    std::string sentinel; // a stranger's file beside the temporary folder of the game
};
