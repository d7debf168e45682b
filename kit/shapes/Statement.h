#pragma once

// Indented text as a tree of statements. A line holds words and settings, each a formula:
//
//     crate at=2,0.5,0 size=(width / 2)      # blanks only within brackets
//         what is indented belongs to the line above
//
// A line that ends in a backslash goes on in the next.

#include "kit/SourceText.h"
#include "kit/shapes/Formula.h"

namespace kit::shapes {

struct Setting {
    std::string name;
    Formula value;
};

struct Statement {
    SourcePlace where;
    std::vector<Formula> words;
    std::vector<Setting> settings;
    std::vector<Statement> children;
    uint32_t fingerprint = 0; // of the line's text, without its blanks

    // The word at that place if it is a plain name, else empty.
    std::string_view Name(size_t index = 0) const;
};

std::vector<Statement> ReadStatements(const std::string& file, std::string_view text);

} // namespace kit::shapes
