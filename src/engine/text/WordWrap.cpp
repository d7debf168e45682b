/*
 * Decides from a character and the one before it whether a line may break there, using a table of
 * East Asian ranges.
 */
#include "engine/text/WordWrap.h"

#include <algorithm>

namespace {

constexpr wchar_t IdeographicSpace = 0x3000;

constexpr struct {
    wchar_t first, last;
} EastAsianRanges[] = {
    {0x1100, 0x11FF}, // Hangul jamo
    {0x3000, 0xD7AF}, // Punctuation, kana, ideographs and Hangul syllables
    {0xF900, 0xFAFF}, // Compatibility ideographs
    {0xFF00, 0xFFDC}, // Full-width and half-width forms
};

} // namespace

bool WordWrap_CanBreakLineAt(const wchar_t* position, const wchar_t* start) {
    // The first test also keeps position[-1] inside the line. In "ab cd" the only break is before
    // the blank, which then begins the new line.
    return position > start &&
           (IsBlankChar(*position) || IsEastAsianChar(*position) || IsEastAsianChar(position[-1]));
}

bool IsBlankChar(wchar_t character) {
    return character == L'\t' || character == L'\r' || character == L' ' || character == IdeographicSpace;
}

bool IsEastAsianChar(wchar_t character) {
    return std::ranges::any_of(
        EastAsianRanges, [&](auto range) { return character >= range.first && character <= range.last; });
}
