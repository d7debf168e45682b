#pragma once

// A way into an area without the menu, for those who build it. The file "artoverride.ini" beside the
// settings, which are in ~/.local/share/brelvandor/brelvandor, names the place where a new game starts at
// once:
//
//     [Override]
//     Area=harbour
//     Waypoint=start
//     Layout=harbour_night      instead of the area's own, if there is such a line

#include "core/base/CExoString.h"

#include <memory>

class CRebootInfoNewGame;

// Null without the file, or without an area in it.
std::unique_ptr<CRebootInfoNewGame> ReadArtistOverride();

inline bool g_bArtistOverride = false;
inline CExoString g_cOverrideLayout;
