#pragma once

// Letter tables, from which the game makes up names: how likely a letter is to start, continue or end a name,
// given up to two letters before it.

#include "kit/Bytes.h"

#include <initializer_list>

namespace kit {

class LetterTable {
public:
    enum Place { Start, Middle, End };

    // Letters are numbered from 'a' on; 26 is the apostrophe and 27 the hyphen. All probabilities start at 0.
    explicit LetterTable(uint8_t letters);

    // The cumulative probabilities of one group, by letter; a value above 1 always hits. `before` holds none,
    // one or two letters.
    std::span<float> Group(Place place, std::initializer_list<int> before = {});

    Bytes Write() const;

private:
    uint8_t m_letters;
    std::vector<float> m_values;
};

// A table that makes names like the given ones, which have at least four letters each.
LetterTable LearnNames(const std::vector<std::string>& names);

} // namespace kit
