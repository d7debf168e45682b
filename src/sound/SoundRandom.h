#pragma once

#include <cstdint>
#include <random>

// A number below `count`. When sounds draw depends on the mixer's own time, so they leave the game's
// generator alone: otherwise the same seed wouldn't bring the same game.
inline uint32_t SoundRandom(uint32_t count) {
    static std::minstd_rand generator;
    return static_cast<uint32_t>(generator() % count);
}
