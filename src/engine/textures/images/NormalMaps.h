#pragma once

// Normal maps have four bytes per texel: the normal's z, x and y, each as 128 + 127 × the component, and a
// weight.

#include "engine/textures/images/Image.h"

// The normals of a height field of one byte per texel, which wraps around after `pitch` columns and `rows`
// rows.
PixelBytes convertHeightFieldToNormalMap(const uint8_t* heights, int width, int height, int pitch, int rows,
                                         float scale);

// The next mip level. The smallest levels are flattened, so that distant surfaces don't glitter.
PixelBytes downSampleNormalMap(const PixelBytes& source, int sourceWidth, int sourceHeight, int width,
                               int height);
