#pragma once

// Pixels in main memory, as tests read them back and compare them.

#include <cstdint>
#include <iosfwd>
#include <vector>

struct Color {
    uint8_t r = 0;
    uint8_t g = 0;
    uint8_t b = 0;
    uint8_t a = 255;

    bool operator==(const Color&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const Color& color);
};

// Rows run from the top down.
struct Picture {
    Picture(int width, int height, Color color = {})
        : width(width)
        , height(height)
        , pixels(width * height, color) {}

    Color& At(int x, int y) { return pixels.at(y * width + x); }
    const Color& At(int x, int y) const { return pixels.at(y * width + x); }

    int width;
    int height;
    std::vector<Color> pixels;
};

// With its rows in the opposite order. Those of OpenGL run from the bottom up.
Picture Mirrored(const Picture& picture);

// The lower left part of the framebuffer that is bound.
Picture ReadPicture(int width, int height);
