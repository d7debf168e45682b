#pragma once

// True-colour images, written as TGA.

#include "kit/Bytes.h"

namespace kit {

struct Image {
    uint16_t width;
    uint16_t height;
    uint8_t bits; // 24 or 32 a pixel
    Bytes pixels; // blue, green, red and perhaps alpha; the bottom row first
};

// Run-length encoding never lets a run go on into the next row.
Bytes WriteTga(const Image& image, bool runLength = false);

} // namespace kit
