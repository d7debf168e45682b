#pragma once

// The plain text in which sources of the sample game and scripts of tests are written: a line holds words,
// set apart by blanks; quotes hold a word together ("\n", "\"" and "\\" stand for what they do in C++); '#'
// begins a comment. Every complaint is a std::invalid_argument that names the line.

#include <cstdint>
#include <limits>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace kit {

struct SourceWord {
    std::string text;
    bool quoted;
};

// A line of a source, for complaints.
struct SourcePlace {
    std::string file; // empty for a text that came from no file
    size_t number = 0;

    // Throws "FILE:NUMBER: WHY", or "line NUMBER: WHY" without a file.
    [[noreturn]] void Fail(std::string_view why) const;
};

// A complaint that already names its file.
struct SourceError : std::invalid_argument {
    using std::invalid_argument::invalid_argument;
};

struct SourceLine : SourcePlace {
    size_t indent = 0;
    std::vector<SourceWord> words;
    std::vector<SourceLine> children; // filled by ReadIndentedSource alone

    const std::string& Word(size_t index) const;
    // Decimal or hexadecimal, with a sign if need be.
    int64_t Integer(size_t index, int64_t lowest = std::numeric_limits<int32_t>::min(),
                    int64_t highest = std::numeric_limits<uint32_t>::max()) const;
    float Float(size_t index) const;
    // Refuses a line that has more words than this.
    void EndsAfter(size_t count) const;
};

// Refuses a text with letters that aren't UTF-8, which the game couldn't show.
void CheckLetters(std::string_view text, const std::string& file);

// Lines without words are left out.
std::vector<SourceLine> ReadSource(std::string_view text, const std::string& file = {});

// The same as a tree: lines that are indented below a line are its children.
std::vector<SourceLine> ReadIndentedSource(std::string_view text, const std::string& file = {});

} // namespace kit
