#pragma once

// Draws from the shared random sequence. Each call is one draw, so two calls never stand in one expression,
// where their order would be the compiler's choice.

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
