/*
 * Measures pictures pixel by pixel, so that tests can set bounds on colours and on change.
 */
#pragma once

// Counts over the pixels of a view.

#include "engine/support/SceneBench.h"

template <class Predicate>
double ShareOf(const Picture& picture, Predicate predicate) {
    return static_cast<double>(std::ranges::count_if(picture.pixels, predicate)) / picture.pixels.size();
}

// Compares the red channel alone, and b needs at least as many pixels as a.
inline int PixelsThatDiffer(const Picture& a, const Picture& b) {
    int count = 0;
    for (size_t i = 0; i < a.pixels.size(); ++i)
        count += std::abs(a.pixels[i].r - b.pixels[i].r) > 16;
    return count;
}
