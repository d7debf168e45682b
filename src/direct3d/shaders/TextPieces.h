/*
 * Appends pieces from left to right to one string, choosing by overload how a piece is written,
 * with no format string or locale involved.
 */
#pragma once

// Builds text from pieces: texts, single characters and whole numbers.

#include <charconv>
#include <concepts>
#include <string>
#include <string_view>

inline void AppendPiece(std::string& out, std::string_view piece) {
    out += piece;
}
inline void AppendPiece(std::string& out, char piece) {
    out += piece;
}
void AppendPiece(std::string& out, std::integral auto number) {
    // A 64-bit number takes at most 20 characters, sign included.
    char digits[24];
    out.append(digits, std::to_chars(digits, std::end(digits), number).ptr);
}

void Append(std::string& out, const auto&... pieces) {
    (AppendPiece(out, pieces), ...);
}

std::string Concat(const auto&... pieces) {
    std::string text;
    Append(text, pieces...);
    return text;
}
