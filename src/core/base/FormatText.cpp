/*
 * Walks the text once, copying plain characters and turning each "%" sequence into a conversion
 * for the next argument. The format that reaches snprintf is rebuilt from the accepted parts, and
 * its size modifier comes from the argument's type, not from the text. The first conversion that
 * doesn't fit drops all that was built and gives the input back.
 */
#include "core/base/FormatText.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <optional>
#include <string>

namespace {

// One conversion: the flags, width and precision to use, and the letter that ends it.
struct Conversion {
    // Starts with "%" and leaves out the size modifier: "%-08.2lf" gives "%-08.2" here and 'f' as
    // the letter.
    std::string layout;
    char letter;
};

// Widths of more digits than this are nonsense and would only fill the memory.
constexpr size_t MostDigits = 3;

void TakeDigits(char const*& at, std::string& out) {
    const size_t digits = std::strspn(at, "0123456789");
    // Skips all the digits but keeps three: "12345" becomes a width of 123.
    out.append(at, std::min(digits, MostDigits));
    at += digits;
}

// Reads from behind the "%" and leaves `at` behind the letter.
Conversion ReadConversion(char const*& at) {
    Conversion conversion{"%", 0};
    const size_t flags = std::strspn(at, "-+ #0");
    conversion.layout.append(at, flags);
    at += flags;
    TakeDigits(at, conversion.layout);
    if (*at == '.') {
        conversion.layout += *at++;
        TakeDigits(at, conversion.layout);
    }
    at += std::strspn(at, "hl"); // length modifiers are ignored: each argument knows its own size
    // A "*" lands here as the letter and fits no argument. At the end of the text the letter is 0,
    // and `at` stays on the NUL so that the caller's loop ends.
    conversion.letter = *at;
    if (*at)
        at++;
    return conversion;
}

template <class T>
std::string Print(const Conversion& conversion, char const* size, T value) {
    const std::string format = conversion.layout + size + conversion.letter;
    // The first call only measures; the second writes the text, with its NUL going onto the
    // string's own.
    std::string text(std::snprintf(nullptr, 0, format.c_str(), value), 0);
    std::snprintf(text.data(), text.size() + 1, format.c_str(), value);
    return text;
}

bool IsOneOf(char letter, char const* letters) {
    // strchr would also find the closing NUL, so a letter of 0 is ruled out first.
    return letter && std::strchr(letters, letter);
}

std::optional<std::string> Convert(const Conversion& conversion, const FormatArgument& argument) {
    if (const auto* number = std::get_if<long long>(&argument)) {
        if (IsOneOf(conversion.letter, "di"))
            return Print(conversion, "ll", *number);
        // Only the low 32 bits are printed: -1 under "%x" gives ffffffff.
        if (IsOneOf(conversion.letter, "uxXo"))
            return Print(conversion, "", static_cast<unsigned>(*number));
        if (conversion.letter == 'c')
            return Print(conversion, "", static_cast<int>(*number));
    } else if (const auto* real = std::get_if<double>(&argument)) {
        if (IsOneOf(conversion.letter, "fFeEgG"))
            return Print(conversion, "", *real);
    } else if (conversion.letter == 's') {
        return Print(conversion, "", std::get<char const*>(argument));
    }
    return std::nullopt;
}

} // namespace

CExoString FormatTextWith(char const* text, std::initializer_list<FormatArgument> arguments) {
    std::string out;
    auto argument = arguments.begin();
    for (char const* at = text; *at;) {
        if (*at != '%') {
            out += *at++;
            continue;
        }
        at++;
        if (*at == '%') {
            out += *at++;
            continue;
        }
        const Conversion conversion = ReadConversion(at);
        // The argument is read only if one is left. Arguments beyond the last conversion are
        // ignored.
        const auto converted = argument == arguments.end() ? std::nullopt : Convert(conversion, *argument++);
        if (!converted)
            return text;
        out += *converted;
    }
    return out.c_str();
}
