#pragma once

// Where a line of text may break: before a blank, and on either side of an East Asian character.

// Whether a new line may begin at `position`, when the line so far begins at `start`.
bool WordWrap_CanBreakLineAt(const wchar_t* position, const wchar_t* start);

// Tab, carriage return, space and the ideographic space. A newline is none of them.
bool IsBlankChar(wchar_t character);
bool IsEastAsianChar(wchar_t character);
