/*
 * Learns from sample names which letter follows which, and writes the result as an LTR table.
 * LearnNames first counts letters in the groups that fit their place and the letters before them,
 * at most two, then turns the counts of every group into cumulative chances. Write stores the
 * floats just as Group lays them out.
 */
#include "kit/formats/LetterTable.h"

#include <stdexcept>

namespace kit {

namespace {

constexpr size_t Places = 3;
constexpr int Apostrophe = 26, Hyphen = 27, Alphabet = 28;

int LetterNumber(char c) {
    if (c == '\'')
        return Apostrophe;
    if (c == '-')
        return Hyphen;
    const char lower = LowerCase({&c, 1})[0];
    if (lower < 'a' || lower > 'z')
        throw std::invalid_argument(std::string("a name can't hold the character ") + c);
    return lower - 'a';
}

// Turns counts into cumulative probabilities; the last letter that occurs takes the remainder.
void TurnIntoChances(std::span<float> counts) {
    constexpr float always = 2;
    float total = 0, sum = 0;
    for (const float count : counts)
        total += count;
    for (float& value : counts) {
        sum += value;
        // Counts 1, 0, 3, 0 become 0.25, 0.25, 2, 2; a group without counts stays zero. The
        // comparison can be exact because sum and total add the same numbers in the same order.
        value = total == 0 ? 0 : sum == total ? always : sum / total;
    }
}

} // namespace

LetterTable::LetterTable(uint8_t letters)
    : m_letters(letters) {
    const size_t n = letters;
    // One group of n for no letter before, n groups for one and n * n for two, all for three
    // places: 68292 floats for 28 letters.
    m_values.resize(Places * (n + n * n + n * n * n));
}

std::span<float> LetterTable::Group(Place place, std::initializer_list<int> before) {
    // The tables for no preceding letter come first, then those for one, then those for two.
    size_t row = 0, rowsBefore = 0, rowsOfKind = 1;
    // Letters 1 and 2 of 28 give rowsBefore 1 + 28 = 29 and row 1 * 28 + 2 = 30, so 59 rows lie
    // before theirs.
    for (const int letter : before) {
        rowsBefore += rowsOfKind;
        rowsOfKind *= m_letters;
        row = row * m_letters + letter;
    }
    return std::span(m_values).subspan(((rowsBefore + row) * Places + place) * m_letters, m_letters);
}

Bytes LetterTable::Write() const {
    return ByteWriter().Text("LTR V1.0").U8(m_letters).Append(std::as_bytes(std::span(m_values))).Take();
}

LetterTable LearnNames(const std::vector<std::string>& names) {
    LetterTable table(Alphabet);
    for (const auto& name : names) {
        // Three letters go to the start groups, and at least one must be left for the end.
        if (name.size() < 4)
            throw std::invalid_argument("\"" + name + "\" is too short to learn from");
        std::vector<int> letters;
        for (const char c : name)
            letters.push_back(LetterNumber(c));
        ++table.Group(LetterTable::Start)[letters[0]];
        ++table.Group(LetterTable::Start, {letters[0]})[letters[1]];
        ++table.Group(LetterTable::Start, {letters[0], letters[1]})[letters[2]];
        for (size_t i = 3; i < letters.size(); ++i) {
            const auto place = i + 1 == letters.size() ? LetterTable::End : LetterTable::Middle;
            ++table.Group(place, {letters[i - 2], letters[i - 1]})[letters[i]];
        }
    }
    for (const auto place : {LetterTable::Start, LetterTable::Middle, LetterTable::End}) {
        // Has to wait until all names are counted, since the chances overwrite the counts in
        // place.
        TurnIntoChances(table.Group(place));
        for (int a = 0; a < Alphabet; ++a) {
            TurnIntoChances(table.Group(place, {a}));
            for (int b = 0; b < Alphabet; ++b)
                TurnIntoChances(table.Group(place, {a, b}));
        }
    }
    return table;
}

} // namespace kit
