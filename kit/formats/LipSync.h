#pragma once

// Lip-sync data of a voiced line, in the text form (LIP) and the binary one (BIP).

#include "kit/Bytes.h"

#include <array>

namespace kit {

struct LipRange {
    float milliseconds = 0;
    int32_t headerValue = 0;
    int32_t firstFrame = 0; // the last frame follows from the frames
};

// Per frame the weights of 15 mouth shapes and 11 further values, all from 0 to 1.
using LipFrame = std::array<float, 26>;
Bytes WriteLip(const LipRange& range, const std::vector<LipFrame>& frames, std::string_view lineEnd = "\n");

struct BipFrame {
    std::array<uint8_t, 9> shapes;
    std::array<float, 7> extraValues;
};
Bytes WriteBip(const LipRange& range, const std::vector<BipFrame>& frames);

} // namespace kit
