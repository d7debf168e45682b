#pragma once

// Turns a motion into the keys of a model: it is solved many times a second, and only those keys are kept
// that the engine couldn't find by blending their neighbours.

#include "kit/figures/Motion.h"

namespace kit::figures {

// The engine finds the poses of speech at these frames: expressions from 0, mouth shapes from 6, and from 21
// the poses that have a weight of their own in the lip data.
constexpr int SpeechFrames = 24;
constexpr int FirstDedicatedFrame = 21;

ModelAnimation MakeAnimation(const Skeleton& skeleton, const Motion& motion);

} // namespace kit::figures
