#pragma once

// The plain text in which sources of the sample game and scripts of tests are written: a line holds words,
// set apart by blanks; quotes hold a word together ("\n", "\"" and "\\" stand for what they do in C++); '#'
// begins a comment. Every complaint is a std::invalid_argument that names the line.

#include <cstdint>
#include <limits>
#include <string>
#include <string_view>
#include <vector>

namespace kit {

struct SourceWord {
    std::string text;
    bool quoted;
};

struct SourceLine {
    size_t number;
    std::vector<SourceWord> words;

    [[noreturn]] void Fail(std::string_view why) const;

    const std::string& Word(size_t index) const;
    // Decimal or hexadecimal, with a sign if need be.
    int64_t Integer(size_t index, int64_t lowest = std::numeric_limits<int32_t>::min(),
                    int64_t highest = std::numeric_limits<uint32_t>::max()) const;
    float Float(size_t index) const;
};

// Lines without words are left out.
std::vector<SourceLine> ReadSource(std::string_view text);

} // namespace kit
