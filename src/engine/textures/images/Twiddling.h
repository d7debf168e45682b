#pragma once

// Twiddled pictures store their texels in Morton order: within a square of the shorter side, x takes the even
// bits of a texel's index and y the odd ones; the squares follow one another along the longer side.

#include "engine/textures/images/Image.h"

// These give the picture row by row, or nothing when a side is no power of two or `data` is too short. With
// `mipmaps`, the smaller levels stand before the picture.
PixelBytes PVR_ConvertTwiddledToBMP8(unsigned width, unsigned height, std::span<const uint8_t> data,
                                     bool mipmaps);
PixelBytes PVR_ConvertTwiddledToBMP16(unsigned width, unsigned height, std::span<const uint8_t> data,
                                      bool mipmaps);
PixelBytes PVR_ConvertTwiddledToBMP32(unsigned width, unsigned height, std::span<const uint8_t> data,
                                      bool mipmaps);

// The bytes of a chain of levels, down to the first with a side of 1.
size_t mipmapOffset(unsigned width, unsigned height, float bytesPerTexel);
