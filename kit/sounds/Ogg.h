#pragma once

// Files of Ogg Vorbis, as the game plays them.

#include "kit/sounds/Signals.h"

namespace kit {

// One channel for each signal. The same signals give the same file.
Bytes WriteOgg(std::span<const Signal> channels);

} // namespace kit
