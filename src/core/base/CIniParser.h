#pragma once

// Reads INI-style texts whole and answers look-ups from memory.
//
// Keys and sections are found by part of their names, ignoring case: "width" also finds "screenwidth=640"
// when that comes first. A value is everything after "=" and its blanks, comments included. Every `out`
// buffer must have room for ValueSize bytes; longer values are cut. Lines and values are pointers into the
// loaded text and die with it.

#include "core/base/ResourceTypes.h"

#include <string>

class CIniParser {
public:
    static constexpr int ValueSize = 256;

    // An aliased name without ".ini", or a plain path. Gives the text: the one before when there is no such
    // file, null when it can't be read.
    char const* LoadFile(char const* name);

    // Null when there is no such resource; the text loaded before then stays.
    char const* LoadResource(char const* name, RESTYPE type);

    // The first line at or after this place that isn't a comment, without its leading blanks. Null at the
    // end.
    char const* GetLine(char const* place) const;
    char const* GetNextLine(char const* line) const;

    // The line after the header, null when there is none.
    char const* FindSection(char const* name) const;

    // The value of the first entry of the key from this line on, within its section. Lower case unless the
    // case is to be kept.
    char const* FindEntry(char const* line, char const* key, int keepCase) const;

    // These fill `out` and give 1 when the entry is there, else make it empty and give 0. With `load` the
    // file is read for this one question.
    int ReadIniEntryFromSection(char* out, char const* line, char const* key, int keepCase) const;
    int ReadIniEntry(char* out, char const* file, char const* section, char const* key, int keepCase,
                     int load);

    // The name of the next header from line number `start` on, and the line number to go on from.
    int GetNextSectionHeader(char* out, char const* file, int start, int load);
    int CountSectionHeaders(char const* file, int load);

private:
    class OneQuestion;

    char const* Text() const { return m_bLoaded ? m_text.c_str() : nullptr; }
    char const* SetText(std::string text);
    void Free();

    // The same position in the lower-case copy of the text.
    char const* InLowerCase(char const* place) const {
        return m_lowerText.c_str() + (place - m_text.c_str());
    }

    bool m_bLoaded = false;
    std::string m_text; // each line ends in a NUL
    std::string m_lowerText;
};
