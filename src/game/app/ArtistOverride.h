#pragma once

// A way into an area without the menu, for those who build it. The file "artoverride.ini" beside the
// settings, which are in ~/.local/share/brelvandor/brelvandor, names the place where a new game starts at
// once:
//
//     [Override]
//     Area=harbour
//     Waypoint=start
//     Layout=harbour_night      instead of the area's own, if there is such a line
//     Position=12.5 -3          instead of the waypoint, if there is such a line; a height may follow
//
// The folder is there once the game has run. If the area's name is wrong, the menu says that no game could be
// started; if the waypoint's is, the hero stands at 0, 0.

#include "core/base/CExoString.h"
#include "core/math/Vector.h"

#include <memory>
#include <optional>

class CRebootInfoNewGame;

// Null without the file, or without an area in it.
std::unique_ptr<CRebootInfoNewGame> ReadArtistOverride();

inline bool g_bArtistOverride = false;
inline CExoString g_cOverrideLayout;
// Only until the hero has appeared there. The areas that he enters later have places of their own for him.
inline std::optional<Vector> g_overridePosition;
