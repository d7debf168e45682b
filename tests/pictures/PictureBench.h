#pragma once

// Pictures in tests: an OpenGL ES context without a screen, and what was drawn on it.
//
// Tests in suites whose names end in "Pictures" run twice: as the driver likes it, and with OpenGL ES 2.0 and
// nothing more.

#include "pictures/Picture.h"

#include <gtest/gtest.h>

struct SDL_Window;

// Names the first pixel that differs by more than the tolerance in any channel. The alpha of windows isn't
// compared when it is left out.
testing::AssertionResult SamePicture(const Picture& expected, const Picture& actual, int tolerance = 0,
                                     bool withAlpha = true);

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
