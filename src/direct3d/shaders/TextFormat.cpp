/*
 * Formats and parses numbers independently of the user's locale, which could otherwise put a comma
 * where shader text needs a point. Formatting switches the calling thread's locale for the
 * duration of a call, while reading a float passes the locale directly.
 */
#include "direct3d/shaders/TextFormat.h"

#include <algorithm>
#include <cmath>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <limits>
#include <locale.h>

namespace {

locale_t PlainLocale() {
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    return plain;
}

// Switches the calling thread to the "C" locale for the life of this object.
class PlainNumbers {
public:
    PlainNumbers()
        : m_previous(uselocale(PlainLocale())) {}
    ~PlainNumbers() { uselocale(m_previous); }
    PlainNumbers(const PlainNumbers&) = delete;
    PlainNumbers& operator=(const PlainNumbers&) = delete;

private:
    locale_t m_previous;
};

} // namespace

std::string stringf(const char* format, ...) {
    const PlainNumbers plainNumbers;
    va_list arguments;
    va_start(arguments, format);
    va_list again;
    // Measuring uses up the first list, so writing needs its own copy.
    va_copy(again, arguments);
    const int length = std::vsnprintf(nullptr, 0, format, arguments);
    va_end(arguments);
    std::string text(length > 0 ? length : 0, '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    return text;
}

void ReadNumber(const std::string& text, float& value) {
    char* end = nullptr;
    const float number = strtof_l(text.c_str(), &end, PlainLocale());
    if (end != text.c_str())
        value = number;
}

void ReadNumber(const std::string& text, int& value) {
    char* end = nullptr;
    // Parsing wider than int lets 4294967295 through, which the cast turns into -1.
    const long long number = std::strtoll(text.c_str(), &end, 10);
    if (end != text.c_str())
        value = static_cast<int>(number);
}

float MakeFinite(float value) {
    constexpr float largest = std::numeric_limits<float>::max();
    // NaN needs its own test because clamp would return it unchanged.
    return std::isnan(value) ? 0.0F : std::clamp(value, -largest, largest);
}
