/*
 * Cuts text into lines of words and lets callers read those as text or numbers, with complaints
 * that name the place. ReadSource checks the encoding, then has SplitWords take each line apart;
 * ReadIndentedSource goes on to nest these lines by their indentation through TakeSiblings. Fail
 * never returns, so code after a test can count on what was tested.
 */
#include "kit/SourceText.h"

#include <algorithm>
#include <charconv>
#include <locale>
#include <stdexcept>

namespace kit {

namespace {

// With the carriage return among the blanks, lines that end in "\r\n" read like others.
constexpr std::string_view Blanks = " \t\r";

// Takes the quoted word that `rest` begins with.
std::string TakeQuoted(const SourceLine& line, std::string_view& rest) {
    std::string text;
    // Starts behind the opening quote. A backslash takes the next character with it, so an escaped
    // quote doesn't end the word.
    for (size_t i = 1; i < rest.size(); ++i) {
        if (rest[i] == '"') {
            rest.remove_prefix(i + 1);
            return text;
        }
        if (rest[i] == '\\' && i + 1 < rest.size())
            text += rest[++i] == 'n' ? '\n' : rest[i];
        else
            text += rest[i];
    }
    line.Fail("a quote isn't closed");
}

SourceLine SplitWords(const SourcePlace& place, std::string_view rest) {
    // A blank line gets npos as its indent, which has no effect: it has no words, so ReadSource
    // drops it.
    SourceLine line{place, rest.find_first_not_of(Blanks)};
    while (true) {
        rest.remove_prefix(std::min(rest.find_first_not_of(Blanks), rest.size()));
        // Tested only where a word begins: "a#b" is one word, "a #b" is the word "a" and a
        // comment.
        if (rest.empty() || rest[0] == '#')
            return line;
        if (rest[0] == '"') {
            line.words.push_back({TakeQuoted(line, rest), true});
            continue;
        }
        const auto length = std::min(rest.find_first_of(Blanks), rest.size());
        line.words.push_back({std::string(rest.substr(0, length)), false});
        rest.remove_prefix(length);
    }
}

// Takes the lines from `next` on that are indented as far as the first of them, each with its children.
std::vector<SourceLine> TakeSiblings(std::vector<SourceLine>& lines, size_t& next) {
    std::vector<SourceLine> siblings;
    const size_t indent = lines[next].indent;
    while (next < lines.size() && lines[next].indent == indent) {
        siblings.push_back(std::move(lines[next++]));
        // Indents 0, 2, 2, 0 give two siblings, the first with two children. A smaller indent ends
        // the call, and the caller compares that line with its own.
        if (next < lines.size() && lines[next].indent > indent)
            siblings.back().children = TakeSiblings(lines, next);
    }
    return siblings;
}

} // namespace

// The type matters to Compile in the baker, which puts the path before a plain
// std::invalid_argument but passes a SourceError on as it is.
void SourcePlace::Fail(std::string_view why) const {
    if (!file.empty())
        throw SourceError(file + ":" + std::to_string(number) + ": " + std::string(why));
    throw std::invalid_argument("line " + std::to_string(number) + ": " + std::string(why));
}

const std::string& SourceLine::Word(size_t index) const {
    if (index >= words.size())
        Fail("something is missing after \"" + (words.empty() ? "" : words.back().text) + "\"");
    return words[index].text;
}

int64_t SourceLine::Integer(size_t index, int64_t lowest, int64_t highest) const {
    std::string_view digits = Word(index);
    // from_chars takes no minus for an unsigned number and no "0x", so both are cut off first:
    // "-0x10" leaves "10", read as 16 and negated to -16.
    const bool negative = digits.starts_with('-');
    digits.remove_prefix(negative);
    const bool hexadecimal = digits.starts_with("0x");
    digits.remove_prefix(hexadecimal ? 2 : 0);

    uint64_t magnitude = 0;
    const char* end = digits.data() + digits.size();
    const auto [stop, error] = std::from_chars(digits.data(), end, magnitude, hexadecimal ? 16 : 10);
    const auto value = static_cast<int64_t>(negative ? 0 - magnitude : magnitude);
    if (error != std::errc() || stop != end)
        Fail("\"" + Word(index) + "\" is not a whole number");
    if (value < lowest || value > highest)
        Fail(Word(index) + " is out of range");
    return value;
}

float SourceLine::Float(size_t index) const {
    const std::string& digits = Word(index);
    float value = 0;
    const char* end = digits.data() + digits.size();
    const auto [stop, error] = std::from_chars(digits.data(), end, value);
    if (error != std::errc() || stop != end)
        Fail("\"" + digits + "\" is not a number");
    return value;
}

void SourceLine::EndsAfter(size_t count) const {
    if (words.size() > count)
        Fail("\"" + words[count].text + "\" is one word too many");
}

void CheckLetters(std::string_view text, const std::string& file) {
    using Utf8 = std::codecvt<char32_t, char8_t, std::mbstate_t>;
    std::mbstate_t state{};
    const auto* letters = reinterpret_cast<const char8_t*>(text.data());
    const size_t valid = std::use_facet<Utf8>(std::locale::classic())
                             .length(state, letters, letters + text.size(), text.size());
    if (valid < text.size())
        SourcePlace{file, 1 + static_cast<size_t>(std::ranges::count(text.substr(0, valid), '\n'))}.Fail(
            "a letter here isn't UTF-8: save the file in that encoding");
}

std::vector<SourceLine> ReadSource(std::string_view text, const std::string& file) {
    CheckLetters(text, file);
    std::vector<SourceLine> lines;
    for (size_t number = 1; !text.empty(); ++number) {
        const auto length = std::min(text.find('\n'), text.size());
        auto line = SplitWords({file, number}, text.substr(0, length));
        if (!line.words.empty())
            lines.push_back(std::move(line));
        text.remove_prefix(std::min(length + 1, text.size()));
    }
    return lines;
}

std::vector<SourceLine> ReadIndentedSource(std::string_view text, const std::string& file) {
    auto lines = ReadSource(text, file);
    if (lines.empty())
        return {};
    size_t next = 0;
    auto tree = TakeSiblings(lines, next);
    // Something is left over when a line fits no level: with indents 0, 4, 2 the third matches
    // neither, and with 2, 0 the second lies left of the first.
    if (next < lines.size())
        lines[next].Fail("the indentation matches no line above");
    return tree;
}

} // namespace kit
