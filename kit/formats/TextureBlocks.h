#pragma once

// Block compression: 4 x 4 texels become two colours and a choice among their mixtures for each texel.

#include "kit/Bytes.h"

#include <array>

namespace kit {

using Texel = std::array<int, 4>;         // blue, green, red, alpha
inline constexpr size_t ALPHA = 3;
using TexelBlock = std::array<Texel, 16>; // row by row

// A DXT1 block is a colour block. A DXT5 block is an alpha block and a colour block.
void WriteColourBlock(ByteWriter& out, const TexelBlock& block);
void WriteAlphaBlock(ByteWriter& out, const TexelBlock& block);

} // namespace kit
