#pragma once

// A picture of the game's that the desktop draws: the mouse pointer, or the icon of the window.

#include <cstdint>
#include <vector>

struct DesktopPicture {
    std::vector<uint32_t> pixels; // 0xAARRGGBB, the top row first
    int width = 0;
};

// From a TGA resource with 32 bits a pixel. Without one there are no pixels, and the width is 0.
DesktopPicture ReadDesktopPicture(const char* name);
