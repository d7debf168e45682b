#pragma once

// The game's texts, by name. They stand in files NAME.texts, anywhere among the sources:
//
//     teveth_late  "You're late, lad. The tide isn't."
//         female  "You're late, lass. The tide isn't."     for a hero who is a woman
//         sound 17                                         the sound that speaks it
//         de  "Du kommst spät, Junge. Die Flut nicht."     a language, with variants of its own
//             female  "Du kommst spät, Mädchen. Die Flut nicht."
//     evade 95746  "Evade"                                 a text that the code knows by number
//         touch  "Swipe"                                   also: mobile, expert
//
// Texts without a number get theirs from the baker. One file NAME.talk makes the talk tables of them all. It names
// the languages besides English, which fills in for whatever they lack:
//
//     languages de fr

#include "kit/baker/Compiler.h"

namespace kit {

// The numbers of all texts, for compilers whose sources name texts.
class TextNumbers {
public:
    explicit TextNumbers(Job& job);

    // Refuses a name that no text has.
    uint32_t Find(const SourcePlace& namedAt, const std::string& name) const;
    const std::map<uint32_t, SourceLine>& Lines() const { return m_lines; }

private:
    std::map<std::string, uint32_t> m_numbers;
    std::map<uint32_t, SourceLine> m_lines;
};

} // namespace kit
