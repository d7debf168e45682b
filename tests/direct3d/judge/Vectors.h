/*
 * Small vector helpers, and repeatable numbers that stand in for test data: the same seed gives
 * the same values, so a program's constants and the expected results can be made separately.
 */
#pragma once

// Plain arithmetic that says what vertex programs should give, and numbers to try them with.

#include <cmath>

#include "direct3d/judge/ShaderInterpreter.h"

namespace judge {

using Float3 = std::array<float, 3>;

inline float Dot(const Float4& a, const Float4& b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2] + a[3] * b[3];
}
inline float Dot(const Float3& a, const Float3& b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}
inline Float3 Scale(const Float3& a, float factor) {
    return {a[0] * factor, a[1] * factor, a[2] * factor};
}
inline Float3 Subtract(const Float3& a, const Float3& b) {
    return {a[0] - b[0], a[1] - b[1], a[2] - b[2]};
}
inline Float3 Xyz(const Float4& a) {
    return {a[0], a[1], a[2]};
}
inline float Length(const Float3& a) {
    return std::sqrt(Dot(a, a));
}
// The vector must not be zero, or the result is not a number.
inline Float3 Normalize(const Float3& a) {
    return Scale(a, 1 / Length(a));
}
// With w = 1, Dot() with a matrix row adds the row's fourth number as a shift.
inline Float4 Point(const Float3& a) {
    return {a[0], a[1], a[2], 1};
}

// A number between -1 and 1 for each seed.
inline float Noise(int seed) {
    return std::fmod(std::sin(static_cast<float>(seed + 1)) * 437.5F, 1.0F);
}
// Seeds 100 apart share numbers: Noise3(0)[1] equals Noise3(100)[0].
inline Float3 Noise3(int seed) {
    return {Noise(seed), Noise(seed + 100), Noise(seed + 200)};
}
inline Float4 Noise4(int seed) {
    return {Noise(seed), Noise(seed + 100), Noise(seed + 200), Noise(seed + 300)};
}

} // namespace judge
