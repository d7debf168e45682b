#pragma once

// Pictures in tests: an OpenGL ES context without a screen, and what was drawn on it.
//
// Tests in suites whose names end in "Pictures" run twice: as the driver likes it, and with OpenGL ES 2.0 and
// nothing more.

#include <cstdint>
#include <iosfwd>
#include <vector>

#include <gtest/gtest.h>

struct SDL_Window;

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

// Names the first pixel that differs by more than the tolerance in any channel. The alpha of windows isn't
// compared when it is left out.
testing::AssertionResult SamePicture(const Picture& expected, const Picture& actual, int tolerance = 0,
                                     bool withAlpha = true);

// The lower left part of the framebuffer that is bound.
Picture ReadPicture(int width, int height);

// A window of its own whose context is the current one.
class PictureBench {
public:
    // Desktop OpenGL with everything that its early versions had, for what OpenGL ES never learned.
    enum class Kind { ES, Desktop };

    PictureBench(int width, int height, Kind kind = Kind::ES);
    ~PictureBench();
    PictureBench(const PictureBench&) = delete;
    PictureBench& operator=(const PictureBench&) = delete;

private:
    SDL_Window* m_window;
    void* m_context;
};

// A texture with the picture, its rows from the bottom up as OpenGL keeps them, without smaller levels.
unsigned MakeTexture(const Picture& picture);
