/*
 * Accepts two vectors whose difference is shorter than 1e-4, and prints both of them on failure.
 */
#pragma once

#include "core/math/Vector.h"

#include <gtest/gtest.h>

inline void ExpectNear(const Vector& actual, const Vector& expected) {
    EXPECT_LT(magnitude(actual - expected), 1e-4)
        << "(" << actual.x << ", " << actual.y << ", " << actual.z << ") instead of (" << expected.x << ", "
        << expected.y << ", " << expected.z << ")";
}
