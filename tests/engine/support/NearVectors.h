/*
 * Gives test assertions that measure points by their distance and rotations by where they carry
 * the axes.
 */
#pragma once

// Comparing points and rotations up to rounding.

#include "core/math/Quaternion.h"

#include <gtest/gtest.h>

inline testing::AssertionResult IsAt(const Vector& actual, const Vector& expected, float tolerance = 0.001f) {
    if (magnitude(actual - expected) <= tolerance)
        return testing::AssertionSuccess();
    return testing::AssertionFailure()
           << "(" << actual.x << ", " << actual.y << ", " << actual.z << ") instead of (" << expected.x
           << ", " << expected.y << ", " << expected.z << ")";
}

inline testing::AssertionResult IsTurned(const Quaternion& actual, const Quaternion& expected,
                                         float tolerance = 0.01f) {
    // Two turned axes determine the third. Comparing them instead of the components also lets q
    // and -q pass as equal, since both turn alike.
    const testing::AssertionResult x = IsAt(actual * xaxis, expected * xaxis, tolerance) << " for the x axis";
    return x ? IsAt(actual * yaxis, expected * yaxis, tolerance) << " for the y axis" : x;
}
