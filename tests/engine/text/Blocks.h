#pragma once

// What text in the bench's block font should look like.

#include "engine/support/GuiBench.h"
#include "pictures/PictureBench.h"

// A run of letters, from the pixel at which its pen starts.
struct LetterRun {
    int x, y;
    std::string text;
};
using Runs = std::vector<LetterRun>;

inline testing::AssertionResult Shows(const Picture& picture, const Runs& runs,
                                      Color color = {255, 255, 255}) {
    // The smoothing of glyphs leaves this much beside a block.
    constexpr int Haze = 4;
    Picture expected(picture.width, picture.height);
    for (auto [pen, top, text] : runs) {
        for (const char letter : text) {
            const int rows = letter == ' ' ? 0 : letter == 'B' ? 4 : 8;
            for (int y = std::max(top, 0); y < std::min(top + rows, picture.height); y++)
                for (int x = std::max(pen + 1, 0); x < std::min(pen + 7, picture.width); x++)
                    expected.At(x, y) = color;
            pen += 8;
        }
    }
    return SamePicture(expected, picture, Haze, false);
}
