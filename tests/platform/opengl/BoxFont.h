#pragma once

#include "kit/Bytes.h"

// A TrueType font whose characters are boxes of known size, in tenths of the font size: 1 from the left, 8
// wide and 8 high on a width of 10. The euro sign is twice as wide, a blank has no box.
kit::Bytes WriteBoxFont();
