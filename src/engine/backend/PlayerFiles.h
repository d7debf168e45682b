#pragma once

// Screenshots and dumps go among the player's data, because the game's own folder may be read-only.

#include "core/base/SettingsSerializer.h"

#include <string>

inline std::string PlayerFile(const std::string& name) {
    return SettingsSerializer::PlayerFolder + ("\\" + name);
}
