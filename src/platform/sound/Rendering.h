#pragma once

// Mixing into a buffer instead of the speakers, for tests and tools that need the sound itself.

#include <span>

namespace PLX::Sound {

inline constexpr int MixRate = 44100;

// Replaces the sound card: time then advances only through Render. Call this before any other sound function.
void RenderByHand();

// Mixes the next samples: stereo, interleaved, full scale at -1 and 1. End notices come on this thread.
void Render(std::span<float> samples);

} // namespace PLX::Sound
