#include "direct3d/shaders/TextFormat.h"

#include <cstdarg>
#include <cstdio>
#include <locale.h>

namespace {

// The plain "C" locale for the calling thread.
class PlainNumbers {
public:
    PlainNumbers()
        : m_previous(uselocale(Plain())) {}
    ~PlainNumbers() { uselocale(m_previous); }
    PlainNumbers(const PlainNumbers&) = delete;
    PlainNumbers& operator=(const PlainNumbers&) = delete;

private:
    static locale_t Plain() {
        static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
        return plain;
    }

    locale_t m_previous;
};

} // namespace

std::string stringf(const char* format, ...) {
    const PlainNumbers plainNumbers;
    va_list arguments;
    va_start(arguments, format);
    va_list again;
    va_copy(again, arguments);
    const int length = std::vsnprintf(nullptr, 0, format, arguments);
    va_end(arguments);
    std::string text(length > 0 ? length : 0, '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    return text;
}
