/*
 * Compares two vectors component by component and, on failure, returns a message with both of
 * them.
 */
#pragma once

#include <cmath>

#include <gtest/gtest.h>

#include "direct3d/judge/ShaderInterpreter.h"

namespace judge {

// As far as floats of a graphics driver go.
inline testing::AssertionResult IsNear(const Float4& expected, const Float4& drawn, float tolerance = 1e-4F) {
    for (int i = 0; i < 4; ++i) {
        // Written as a negated <= so that a NaN fails too. At an expected 100 the margin is 1e-4 +
        // 1e-4.
        if (!(std::abs(drawn[i] - expected[i]) <= tolerance + 1e-6F * std::abs(expected[i])))
            return testing::AssertionFailure() << "drawn " << testing::PrintToString(drawn) << ", expected "
                                               << testing::PrintToString(expected);
    }
    return testing::AssertionSuccess();
}

} // namespace judge
