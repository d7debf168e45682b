/*
 * Turns the text of resources into values, keywords and lists. The Parse overloads leave a value,
 * or the part of it that the text doesn't give, as it was, so callers can set defaults beforehand;
 * the quaternion is the exception once it finds a number. NextInteger and NextWord move the
 * pointer past what they took, so that calls can be chained. ListHeader reads the start of a list
 * and then fetches its lines or raw bytes from the resource being read.
 */
#include "engine/resources/Parse.h"

#include "core/math/Quaternion.h"
#include "core/math/Vector.h"
#include "engine/resources/ZypResources.h"
#include "platform/text/Ascii.h"

#include <cstdio>
#include <cstdlib>
#include <limits>

namespace {

constexpr const char* WordEnds = " \t\r\n";
constexpr const char* Blanks = " \t\r\n\v\f";

// A number too large for 32 bits gives the nearest that fits. `text` moves behind the number.
std::optional<int32_t> NextInteger(const char*& text) {
    using Limits = std::numeric_limits<int32_t>;
    char* end = nullptr;
    const long long number = std::strtoll(text, &end, 10);
    if (end == text)
        return std::nullopt;
    text = end;
    // strtoll itself stops at the limits of long long, so even longer numbers end up here:
    // 3000000000 becomes 2147483647.
    return static_cast<int32_t>(std::clamp<long long>(number, Limits::min(), Limits::max()));
}

std::optional<bool> TruthOf(std::string_view word) {
    if (EqualsIgnoringCase(word, "true"))
        return true;
    if (EqualsIgnoringCase(word, "false"))
        return false;
    return std::nullopt;
}

} // namespace

const char* firstword(const char* text) {
    // Shared by all calls, so the result lasts only until the next one. Null text gives an empty
    // word.
    static std::string word;
    word.assign(text ? text : "", text ? std::strcspn(text, WordEnds) : 0);
    return word.c_str();
}

const char* ValueOf(const char* line, std::string_view keyword) {
    const std::string_view word(line, std::strcspn(line, WordEnds));
    // Compares the whole first word, so "sizes" doesn't match "size". The result points just
    // behind the keyword and isn't null even when no value follows. Leading blanks aren't skipped.
    return EqualsIgnoringCase(word, keyword) ? line + word.size() : nullptr;
}

char* ValueOf(char* line, std::string_view keyword) {
    return const_cast<char*>(ValueOf(static_cast<const char*>(line), keyword));
}

// Gives an empty word at the end of the text. The view points into the text and lasts no longer
// than it does.
std::string_view NextWord(const char*& text) {
    text += std::strspn(text, Blanks);
    const std::string_view word(text, std::strcspn(text, Blanks));
    text += word.size();
    return word;
}

void Parse(const char* text, float& value) {
    std::sscanf(text, "%f", &value);
}

void Parse(const char* text, int& value) {
    // A failed NextInteger leaves the pointer alone, so the word is read from the same start;
    // "true" gives 1.
    if (const auto number = NextInteger(text))
        value = *number;
    else if (const auto truth = TruthOf(NextWord(text)))
        value = *truth;
}

void Parse(const char* text, short& value) {
    if (const auto number = NextInteger(text))
        value = static_cast<short>(*number);
}

void Parse(const char* text, bool& value) {
    const std::string_view word = NextWord(text);
    // Anything but 1, 0, true or false keeps the old value, even "2".
    value = word == "1" || (word != "0" && TruthOf(word).value_or(value));
}

void Parse(const char* text, Vector& value) {
    // Fewer than three numbers set only the leading components: "1 2" leaves z alone.
    std::sscanf(text, "%f %f %f", &value.x, &value.y, &value.z);
}

void Parse(const char* text, Quaternion& value) {
    Vector axis{};
    float angle = 0;
    // One number is enough, and those missing count as 0. An axis of zeros gives no direction to
    // turn about, so it is handled apart.
    if (std::sscanf(text, "%f %f %f %f", &axis.x, &axis.y, &axis.z, &angle) > 0)
        value = axis == Vector{} ? Quaternion(1, 0, 0, 0) : Quaternion(axis, angle);
}

void Parse(const char* text, std::string& word) {
    if (const std::string_view found = NextWord(text); !found.empty())
        word = found;
}

ListHeader::ListHeader(const char* text) {
    // Without a number the count stays empty and the list runs to its end marker. A negative
    // number counts as 0, and any word behind the number marks the list as raw.
    if (const auto number = NextInteger(text)) {
        count = std::max(*number, 0);
        raw = !NextWord(text).empty();
    }
}

const char* ListHeader::NextLine(size_t index) const {
    // With a count, no line is read past the last element. Without one, the "endlist" line is
    // consumed and reported as null, just like the end of the data.
    if (count)
        return index < *count ? ZypResGetNextLine() : nullptr;
    const char* line = ZypResGetNextLine();
    const char* rest = line;
    return line && NextWord(rest).starts_with("endlist") ? nullptr : line;
}

std::span<const char> ListHeader::TakeRawBlock(size_t elementSize) const {
    const size_t size = count.value_or(0) * elementSize;
    // ZypResGetData takes a 32-bit size, hence the upper limit. A list without a count has size 0
    // and gives an empty span.
    if (size == 0 || size > size_t{std::numeric_limits<int32_t>::max()})
        return {};
    size_t copied = 0;
    const char* bytes = ZypResGetData(static_cast<int32_t>(size), &copied);
    // All or nothing: a block that is cut short gives an empty span, not the part that was there.
    return copied == size ? std::span(bytes, size) : std::span<const char>();
}
