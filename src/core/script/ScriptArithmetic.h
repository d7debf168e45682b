#pragma once

// Integer arithmetic of scripts: results wrap around, and shifts count modulo 32.

#include <cstdint>

namespace ScriptArithmetic {

constexpr int32_t Wrap(int64_t value) {
    return static_cast<int32_t>(value);
}
// The divisor isn't 0. The least integer divided by -1 stays what it is.
constexpr int32_t Divide(int32_t a, int32_t b) {
    return b == -1 ? Wrap(-int64_t{a}) : a / b;
}
constexpr int32_t Remainder(int32_t a, int32_t b) {
    return b == -1 ? 0 : a % b;
}
constexpr int32_t ShiftLeft(int32_t a, int32_t b) {
    return static_cast<int32_t>(static_cast<uint32_t>(a) << (b & 31));
}
// Shifts the magnitude and keeps the sign, so that it rounds toward zero.
constexpr int32_t ShiftRight(int32_t a, int32_t b) {
    const uint32_t magnitude = a < 0 ? 0u - static_cast<uint32_t>(a) : static_cast<uint32_t>(a);
    const uint32_t shifted = magnitude >> (b & 31);
    return static_cast<int32_t>(a < 0 ? 0u - shifted : shifted);
}
constexpr int32_t ShiftRightArith(int32_t a, int32_t b) {
    return a >> (b & 31);
}

} // namespace ScriptArithmetic
