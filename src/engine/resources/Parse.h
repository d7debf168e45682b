#pragma once

// The readers of the engine's text formats, in which a line holds a keyword and its value.
//
// A value reader takes the text behind the keyword and leaves its target alone as far as it finds no value. A
// list reader takes its elements from the lines that follow in the current resource (ZypResources.h). To read
// a list of a new type, declare `Parse(const char*, Type&)` beside that type.

#include "core/base/List.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

class Quaternion;
struct Vector;

// The characters before the first blank or line end, valid until the next call.
const char* firstword(const char* text);

// The text behind the keyword when that is the line's first word, in any case; else null.
const char* ValueOf(const char* line, std::string_view keyword);
char* ValueOf(char* line, std::string_view keyword);

// Skips blanks, and returns the word that follows. `text` moves behind it.
std::string_view NextWord(const char*& text);

void Parse(const char* text, float& value);
// An integer, or the words "true" and "false".
void Parse(const char* text, int& value);
void Parse(const char* text, short& value);
// The words "true", "false", "1" and "0".
void Parse(const char* text, bool& value);
void Parse(const char* text, Vector& value);
// An axis and an angle in radians.
void Parse(const char* text, Quaternion& value);
// One word. A name field keeps as much of it as fits.
void Parse(const char* text, std::string& word);
template <size_t size>
void Parse(const char* text, char (&word)[size]) {
    if (const std::string_view found = NextWord(text); !found.empty())
        word[found.copy(word, size - 1)] = '\0';
}

// What the keyword line of a list says about the elements.
struct ListHeader {
    explicit ListHeader(const char* text);

    // The line of the element with that index, or null at the end of the list or of the text.
    const char* NextLine(size_t index) const;
    // The elements of a raw list; none when the resource holds fewer.
    std::span<const char> TakeRawBlock(size_t elementSize) const;

    std::optional<size_t> count; // without one, the list ends at "endlist"
    bool raw = false;            // the elements follow the line as bytes
};

// Reads a list in any of its three forms. Only elements of plain data have the raw form, which also empties
// `text`. A counted list that is cut short holds what was read.
template <class T>
void Parse(char* text, std::vector<T>& list) {
    const ListHeader header(text);
    if constexpr (std::is_trivially_copyable_v<T>) {
        if (header.raw) {
            *text = '\0';
            const std::span<const char> block = header.TakeRawBlock(sizeof(T));
            list.resize(block.size() / sizeof(T));
            std::copy(block.begin(), block.end(), reinterpret_cast<char*>(list.data()));
            return;
        }
    }
    size_t read = 0;
    for (; const char* line = header.NextLine(read); ++read) {
        if (read == list.size())
            list.emplace_back();
        Parse(line, list[read]);
    }
    if (header.count)
        list.resize(read);
}

template <class T>
void Parse(char* text, List<T>& list) {
    std::vector<T> elements(std::make_move_iterator(list.begin()), std::make_move_iterator(list.end()));
    Parse(text, elements);
    list.count = 0;
    list.allocate(static_cast<int>(elements.size()));
    for (T& element : elements)
        list.Add(std::move(element));
}

// Reads the value when the line begins with the keyword, and tells whether it does. Reading a list overwrites
// the line.
template <class Line, class T>
bool ParseKeyword(Line* line, std::string_view keyword, T& value) {
    Line* text = ValueOf(line, keyword);
    if (text)
        Parse(text, value);
    return text != nullptr;
}
