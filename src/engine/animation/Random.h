#pragma once

// Draws from the shared random sequence. Each call is one draw, so two calls stand in one expression only
// between braces: elsewhere their order would be the compiler's choice.

#include "core/math/Vector.h"
#include "platform/win32/runtime/Runtime.h"

// From 0 to 1, both included.
inline float RandomUpToOne() {
    return static_cast<float>(rand_wincompatible()) / 32767;
}

// From 0 to just below 1.
inline float RandomBelowOne() {
    return static_cast<float>(rand_wincompatible()) / 32768;
}

// From -1 to 1.
inline float RandomEitherWay() {
    return 2 * RandomUpToOne() - 1;
}

// A point in a cube of this edge around the origin. It takes three draws, for x, y and z.
inline Vector RandomInCube(float edge) {
    return Vector{RandomUpToOne() - 0.5f, RandomUpToOne() - 0.5f, RandomUpToOne() - 0.5f} * edge;
}
