#pragma once

// Short diagnostic text that is laid over the frame in the font "fnt_console", on a grid of cells of about
// 10 x 14 pixels. Negative rows and columns count from the bottom and the right. Main thread only.

#include "core/base/List.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>

// Red, green, blue and alpha, from 0 to 1.
using ConsoleColor = std::array<float, 4>;

// A line that stays for a while, and fades from one colour to another meanwhile.
class PostedString {
public:
    // Draws the line and ages it by the frame time. One whose time is over deletes itself.
    void Post();

    std::string m_text;
    int32_t m_length = 0; // of the text as it was given, before it was cut
    float m_secondsLeft = 0;
    float m_totalSeconds = 0;
    ConsoleColor m_startColor{};
    ConsoleColor m_endColor{};
    int32_t m_column = 0;
    int32_t m_row = 0;
};

// The oldest comes first.
inline List<std::unique_ptr<PostedString>> posts;

// While this is 0, only the lines of frame rate and mouse are shown, and only if the settings ask for them.
inline int32_t g_bEnableZypPostString = 0;

// The line stays on the screen for that many seconds, or for good with 0, and replaces those that it touches.
// The console owns the post.
PostedString* ZypPostString(const char* text, int column, int row, float seconds);
// Draws all posts. Called once for each frame, after the GUI.
void ZypRenderStrings();
void ZypStringsFree();

// Up to eight numbers: the start and the end colour of later posts. Returns how many were read.
int SetConsoleFontColor(const char* text);

// These two draw at once, in g_cSavedCol.
void ZypPrintString(const char* text, int column, int row);
void PrintStringScreenPos_UseCacheFont(const char* text, int x, int y);

// The first print loads the font by itself. ZypInitFont returns its index among the loaded fonts.
int ZypInitFont();
void ZypFreeFont();
bool IsConsoleFontLoaded();
