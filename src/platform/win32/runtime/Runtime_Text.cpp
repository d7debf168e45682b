/*
 * Provides Windows C library calls for comparing text without case, changing case, writing
 * numbers, splitting paths and bounded formatting. Results go into the caller's buffers, which
 * must be large enough; only the path and formatting calls limit what they store. Of the two
 * comparisons, only _stricmp checks for null arguments, which it reports through the replaceable
 * handler.
 */
#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <string>
#include <string_view>

#include "platform/text/Ascii.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

constexpr size_t PartSize = 256; // of a split path, with the terminator

int ReportNull(const wchar_t* expression, unsigned line) {
    // A replacement handler may return, and the error code then serves as the comparison result;
    // being non-zero, it never reads as equal.
    sCRTInvalidParameterHandler(expression, L"int _stricmp(const char *, const char *)",
                                L"PLXv/3.1/Private/Emu/MSVC/PLX.MSVCStdLib", line, 0);
    errno = EINVAL;
    return EINVAL;
}

void CopyPart(std::string_view part, char* out) {
    if (!out)
        return;
    const size_t length = std::min(part.size(), PartSize - 1);
    std::copy_n(part.data(), length, out);
    out[length] = 0;
}

} // namespace

int _stricmp(const char* a, const char* b) {
    if (!a)
        return ReportNull(L"s1 != NULL", 305);
    if (!b)
        return ReportNull(L"s2 != NULL", 306);
    for (;; ++a, ++b) {
        // Compared unsigned, so bytes from 0x80 sort after ASCII; _strnicmp compares them signed
        // and sorts them before it.
        const auto left = static_cast<unsigned char>(AsciiLower(*a));
        const auto right = static_cast<unsigned char>(AsciiLower(*b));
        if (left != right)
            return left < right ? -1 : 1;
        if (left == 0)
            return 0;
    }
}

int _strnicmp(const char* a, const char* b, ptrdiff_t count) {
    for (; count > 0; ++a, ++b, --count) {
        const auto left = static_cast<signed char>(AsciiLower(*a));
        const auto right = static_cast<signed char>(AsciiLower(*b));
        if (left != right)
            return left < right ? -1 : 1;
        if (left == 0)
            return 0;
    }
    return 0;
}

char* _strupr(char* text) {
    std::transform(text, text + strlen(text), text, AsciiUpper);
    return text;
}

char* _strlwr(char* text) {
    std::transform(text, text + strlen(text), text, AsciiLower);
    return text;
}

char* _itoa(int value, char* buffer, int radix) {
    char* out = buffer;
    auto rest = static_cast<unsigned>(value);
    if (radix == 10 && value < 0) {
        *out++ = '-';
        // Negated as unsigned, since the opposite of INT_MIN doesn't fit an int.
        rest = 0 - rest;
    }
    char* const digits = out;
    if (radix >= 2 && radix <= 36) {
        // Digits come out lowest first and are reversed below. Radix 16 has no sign, so -1 gives
        // ffffffff.
        do {
            *out++ = "0123456789abcdefghijklmnopqrstuvwxyz"[rest % radix];
            rest /= radix;
        } while (rest);
    }
    std::reverse(digits, out);
    *out = 0;
    return buffer;
}

void _splitpath(const char* path, char* drive, char* directory, char* name, char* extension) {
    std::string_view rest = path;
    size_t driveLength = 0;
    if (rest.size() >= 2 && rest[1] == ':')
        driveLength = 2;
    else if (rest.starts_with("\\\\"))
        driveLength = 1;
    CopyPart(rest.substr(0, driveLength), drive);
    rest.remove_prefix(driveLength);

    const size_t directoryLength = rest.find_last_of("\\/") + 1; // 0 when there is none
    CopyPart(rest.substr(0, directoryLength), directory);
    rest.remove_prefix(directoryLength);

    // Without a dot, rfind gives npos and the whole rest is the name. C:/dir/file.tar.gz splits
    // into C:, /dir/, file.tar and .gz.
    const size_t nameLength = std::min(rest.rfind('.'), rest.size());
    CopyPart(rest.substr(0, nameLength), name);
    CopyPart(rest.substr(nameLength), extension);
}

int _vsnprintf(char* buffer, size_t size, const char* format, va_list arguments) {
    va_list again;
    // The first pass uses up the arguments, and a second is needed if the text doesn't fit.
    va_copy(again, arguments);
    int length = vsnprintf(buffer, size, format, arguments);
    if (length >= 0 && static_cast<size_t>(length) >= size) {
        std::string whole(static_cast<size_t>(length) + 1, '\0');
        vsnprintf(whole.data(), whole.size(), format, again);
        // vsnprintf kept the last byte for a terminator, but the Windows call fills it with text.
        // With size 4, abcd gives 4 and no terminator, while abcde stores abcd and gives -1.
        std::copy_n(whole.data(), size, buffer);
        if (static_cast<size_t>(length) > size)
            length = -1;
    }
    va_end(again);
    return length;
}

int _snprintf(char* buffer, size_t size, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = _vsnprintf(buffer, size, format, arguments);
    va_end(arguments);
    return length;
}
