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
//     skip  "<KeyUse>: go on"                              a token of stringtokens.table; "<<" shows as "<"
//
// One file NAME.talk makes the talk tables of them all. It names the languages besides English, which fills
// in for whatever they lack:
//
//     languages de fr
//
// Quests, conversations, areas and templates have their words in place: in quotes at the end of a line, with the
// same variants under it.
//
// Saved games hold the numbers of texts, so a text's number hardly depends on other texts. The baker derives
// it:
//
//     for a named text                from its name
//     for words in a quest            from the file's name, the task's number and the line's first word
//     for words in any other file     from the file's name and the English words
//
// Now and then two texts come out with the same number. One of them then gets another.

#include "kit/baker/Compiler.h"

namespace kit {

// The numbers of all texts, for compilers whose sources name texts. Mistakes in other files concern only those
// who miss a text.
class TextNumbers {
public:
    explicit TextNumbers(Job& job);

    // Refuses a name that no text has.
    uint32_t Find(const SourcePlace& namedAt, const std::string& name) const;
    // The text with which a line of a quest or a conversation ends: its words, or the name of a text.
    uint32_t FindAt(const SourceLine& line, size_t index) const;
    // The same for a line of the form "WORD TEXT" that has nothing under it but variants.
    uint32_t FindAlone(const SourceLine& line) const;
    const std::map<uint32_t, SourceLine>& Lines() const { return m_lines; }
    // The first of each file with texts, each on a line of its own.
    const std::string& Mistakes() const { return m_mistakes; }

private:
    void Check() const;
    void AddFile(const Source& source);
    void AddNamed(const SourceLine& line);
    void AddWordsInPlace(const SourceLine& line, std::string owner);
    void NumberTexts();

    struct Unnumbered {
        SourceLine line;
        uint32_t* number = nullptr; // where it is wanted
    };
    // False when another text has it.
    bool Take(uint32_t number, const Unnumbered& text);

    std::map<std::string, Unnumbered> m_unnumbered; // by what their numbers are derived from
    std::map<std::string, uint32_t> m_numbers;
    std::map<std::pair<std::string, size_t>, uint32_t> m_inPlace; // by file and line
    std::map<std::string, int> m_usesOfKeys; // a conversation may say the same words twice
    std::map<uint32_t, SourceLine> m_lines;
    std::string m_mistakes;
};

// Whether a line under one with words in place belongs to those words.
bool IsVariant(const SourceLine& line, const SourceLine& child);

} // namespace kit
