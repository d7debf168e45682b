/*
 * Converts texts between encodings with iconv. StrCopy and StrValid first resolve WinAnsi to a
 * real code page, then drive a Converter through the input: Next converts as much as the output
 * holds, and Skip steps over what can't be read. StrCopy converts tolerantly and StrValid
 * strictly, so a text that StrValid refuses can still be copied with losses. Two helpers for
 * formatting and replacing text stand at the end.
 */
#include "platform/text/Encodings.h"

#include <algorithm>
#include <cerrno>
#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <iconv.h>
#include <limits>
#include <string_view>

#include "platform/app/Languages.h"

namespace PLX {
namespace {

// Indexed by the values of StrEnc, so both must keep the same order. WinAnsi, 21, lies past the
// end and has to be resolved before; NameOf takes UTF-8 for such values.
constexpr const char* EncodingNames[] = {
    "UTF-8",    "UTF-8", // the file names of this system are plain UTF-8
    "UCS-2LE",  "UCS-2BE", "UCS-2",  "UTF-16LE",  "UTF-16BE",   "UTF-16", "UTF-32LE",
    "UTF-32BE", "UTF-32",  "ASCII",  "CP932",     "CP949",      "CP950",  "CP936",
    "CP1250",   "CP1251",  "CP1252", "MACINTOSH", "ISO-8859-1",
};

const char* NameOf(StrEnc encoding) {
    const auto index = static_cast<uint32_t>(encoding);
    return index < std::size(EncodingNames) ? EncodingNames[index] : EncodingNames[0];
}

// A target without a byte order would get a byte-order mark in front of every text.
const char* TargetNameOf(StrEnc encoding) {
    switch (encoding) {
    case StrEnc::Ucs2:
        return NameOf(StrEnc::Ucs2LE);
    case StrEnc::Utf16:
        return NameOf(StrEnc::Utf16LE);
    case StrEnc::Utf32:
        return NameOf(StrEnc::Utf32LE);
    default:
        return NameOf(encoding);
    }
}

// Both ends are resolved before they are compared, so that WinAnsi and Cp1252 count as the same
// encoding where the language uses that page.
StrConv Resolve(StrConv conversion) {
    return {ResolveAnsi(conversion.source), ResolveAnsi(conversion.target)};
}

// Relies on the order of StrEnc, where the values 2 to 10 are the encodings with units of more
// than one byte.
bool IsWide(StrEnc encoding) {
    return encoding >= StrEnc::Ucs2LE && encoding <= StrEnc::Utf32;
}

// One conversion of one text, block by block.
class Converter {
public:
    // OutputFull asks for another call of Next, and also stands for an unreadable sequence met
    // after some progress. Invalid means that Next can't go on from here by itself.
    enum class Result { Done, OutputFull, Invalid };

    // The input isn't copied, so it must outlive the converter. The cast is there because iconv
    // takes a pointer to non-const text, though it only reads it.
    Converter(StrConv conversion, bool tolerant, const void* in, size_t size)
        : m_in(static_cast<char*>(const_cast<void*>(in)))
        , m_left(size) {
        std::string target = TargetNameOf(conversion.target);
        if (tolerant)
            target += "//TRANSLIT//IGNORE";
        m_iconv = iconv_open(target.c_str(), NameOf(conversion.source));
    }
    ~Converter() {
        if (IsOpen())
            iconv_close(m_iconv);
    }
    Converter(const Converter&) = delete;
    Converter& operator=(const Converter&) = delete;

    // Fills `out` as far as it goes. `written` counts bytes.
    Result Next(void* out, size_t size, size_t& written) {
        written = 0;
        if (!IsOpen())
            return Result::Invalid;
        char* to = static_cast<char*>(out);
        size_t room = size;
        const size_t before = m_left;
        const size_t result = iconv(m_iconv, &m_in, &m_left, &to, &room);
        // Saved at once, before another call can change errno.
        const int error = errno;
        written = size - room;
        if (result != static_cast<size_t>(-1) || m_left == 0)
            return Result::Done;
        if (error == E2BIG)
            return Result::OutputFull;
        // Sequences that were left out are reported too, after the text behind them was converted.
        return error == EILSEQ && m_left < before ? Result::OutputFull : Result::Invalid;
    }

    bool AtEnd() const { return m_left == 0; }

    // Leaves out one byte or character that can't be read.
    bool Skip(size_t size) {
        // Refusing to skip the last unit tells the caller to stop, since nothing would be left to
        // convert.
        if (m_left <= size)
            return false;
        m_in += size;
        m_left -= size;
        return true;
    }

private:
    // iconv_open returns -1 for a pair it doesn't know. Next then reports Invalid each time, and
    // StrCopy skips through the input and ends with an empty text.
    bool IsOpen() const { return m_iconv != reinterpret_cast<iconv_t>(-1); }

    iconv_t m_iconv;
    char* m_in;
    size_t m_left;
};

template <class In>
size_t LengthOf(const In* in, ptrdiff_t length) {
    return length < 0 ? std::char_traits<In>::length(in) : static_cast<size_t>(length);
}

// Goes through the unsigned type so that the sign isn't extended: the char 0xE9, which is -23 when
// signed, becomes 0xE9 as a wchar_t and not 0xFFFFFFE9.
template <class Out, class In>
void Widen(Out* out, const In* in, size_t count) {
    std::transform(in, in + count, out,
                   [](In character) { return static_cast<Out>(std::make_unsigned_t<In>(character)); });
}

} // namespace

StrEnc ResolveAnsi(StrEnc encoding) {
    if (encoding != StrEnc::WinAnsi)
        return encoding;
    // The language is asked for once, on the first call. A later change of it has no effect on the
    // code page while the program runs.
    static const StrEnc CachedStrEncWinA = [] {
        switch (PLX_GetLanguage()) {
        case PLX_LANGUAGE_CHINESE_SIMPLIFIED:
            return StrEnc::Cp936;
        case PLX_LANGUAGE_CHINESE_TRADITIONAL:
            return StrEnc::Cp950;
        case PLX_LANGUAGE_CZECH:
        case PLX_LANGUAGE_HUNGARIAN:
        case PLX_LANGUAGE_POLISH:
            return StrEnc::Cp1250;
        case PLX_LANGUAGE_JAPANESE:
            return StrEnc::Cp932;
        case PLX_LANGUAGE_KOREAN:
            return StrEnc::Cp949;
        case PLX_LANGUAGE_RUSSIAN:
            return StrEnc::Cp1251;
        default:
            return StrEnc::Cp1252;
        }
    }();
    return CachedStrEncWinA;
}

template <class Out, class In>
void StrCopy(std::basic_string<Out>& out, const In* in, ptrdiff_t length, StrConv conversion) {
    std::basic_string<Out> result; // `in` may lie inside `out`
    if (in) {
        conversion = Resolve(conversion);
        const size_t count = LengthOf(in, length);
        // Without a change of encoding the characters are copied as they are, and invalid
        // sequences stay in.
        if (conversion.source == conversion.target) {
            result.resize(count);
            Widen(result.data(), in, count);
        } else {
            Converter converter(conversion, true, in, count * sizeof(In));
            Out block[2048];
            while (!converter.AtEnd()) {
                size_t written = 0;
                const auto state = converter.Next(block, sizeof block, written);
                result.append(block, written / sizeof(Out));
                // Only Invalid needs a skip, of one input character. After OutputFull the next
                // round goes on by itself.
                if (state == Converter::Result::Invalid && !converter.Skip(sizeof(In)))
                    break;
            }
        }
    }
    out = std::move(result);
}

template <class Out, class In>
void StrCopy(Out* buffer, size_t size, const In* in, ptrdiff_t length, StrConv conversion) {
    if (!buffer || !size)
        return;
    conversion = Resolve(conversion);
    if (!in) {
        buffer[0] = 0;
        return;
    }
    size_t count = 0;
    if (conversion.source == conversion.target) {
        // Stops one short of `size` to leave room for the terminator: "hello" in a buffer of 4
        // becomes "hel".
        while (count < size - 1 && (length < 0 ? in[count] != 0 : count < static_cast<size_t>(length)))
            ++count;
        Widen(buffer, in, count);
    } else {
        Converter converter(conversion, true, in, LengthOf(in, length) * sizeof(In));
        while (!converter.AtEnd()) {
            size_t written = 0;
            const auto state = converter.Next(buffer + count, (size - 1 - count) * sizeof(Out), written);
            count += written / sizeof(Out);
            // A round that writes nothing ends the copy, or it would repeat forever once the next
            // character no longer fits, such as one of 3 bytes with 2 bytes left.
            if (state == Converter::Result::Invalid ? !converter.Skip(sizeof(In)) : written == 0)
                break;
        }
    }
    buffer[count] = 0;
}

template <class Char>
bool StrValid(const Char* text, ptrdiff_t length, StrConv conversion) {
    if (!text)
        return true;
    conversion = Resolve(conversion);
    // The unit of the text must suit its source encoding: char goes with the byte encodings,
    // wchar_t with UTF-32. Anything else is invalid without a look at the text.
    const bool fits = sizeof(Char) == 1
                          ? !IsWide(conversion.source)
                          : conversion.source >= StrEnc::Utf32LE && conversion.source <= StrEnc::Utf32;
    if (!fits)
        return false;
    Converter converter(conversion, false, text, LengthOf(text, length) * sizeof(Char));
    while (!converter.AtEnd()) {
        char block[1024];
        size_t written = 0;
        // The output is thrown away, as only the result counts. A bad byte after "ab" gives
        // OutputFull first, because "ab" was progress, and Invalid on the next round.
        if (converter.Next(block, sizeof block, written) == Converter::Result::Invalid)
            return false;
    }
    return true;
}

// The templates are defined in this file alone, so each pair of types used elsewhere must be
// listed here, or linking fails.
template void StrCopy(std::string&, const char*, ptrdiff_t, StrConv);
template void StrCopy(std::string&, const wchar_t*, ptrdiff_t, StrConv);
template void StrCopy(std::u16string&, const char*, ptrdiff_t, StrConv);
template void StrCopy(std::wstring&, const char*, ptrdiff_t, StrConv);
template void StrCopy(char*, size_t, const char*, ptrdiff_t, StrConv);
template void StrCopy(wchar_t*, size_t, const char*, ptrdiff_t, StrConv);
template bool StrValid(const char*, ptrdiff_t, StrConv);
template bool StrValid(const wchar_t*, ptrdiff_t, StrConv);

StrEnc WinCodePageToStrEnc(int codePage) {
    switch (codePage) {
    case CP_ACP:
    case CP_OEMCP:
    case CP_THREAD_ACP:
        return ResolveAnsi(StrEnc::WinAnsi);
    case CP_MACCP:
    case 10000:
        return StrEnc::MacRoman;
    case 932:
        return StrEnc::Cp932;
    case 936:
        return StrEnc::Cp936;
    case 949:
        return StrEnc::Cp949;
    case 950:
        return StrEnc::Cp950;
    case 1250:
        return StrEnc::Cp1250;
    case 1251:
        return StrEnc::Cp1251;
    case 1252:
        return StrEnc::Cp1252;
    case 20127:
        return StrEnc::Ascii;
    case 28591:
        return StrEnc::Iso8859_1;
    // Covers CP_UTF8 and also every number not listed above.
    default:
        return StrEnc::Utf8;
    }
}

std::string StringF(const char* format, ...) {
    char buffer[4096];
    va_list arguments;
    va_start(arguments, format);
    const int length = vsnprintf(buffer, sizeof buffer, format, arguments);
    va_end(arguments);
    // `length` is what the whole text would need, even if it was cut, so the string is taken up to
    // the terminator instead.
    return length < 0 ? std::string() : std::string(buffer);
}

template <class Char>
void Replace(std::basic_string<Char>& text, const std::basic_string<Char>& find,
             const std::basic_string<Char>& replacement, bool rescan) {
    // An empty search text would be found at every position.
    if (find.empty())
        return;
    // Rescanning a replacement that contains the search text would never end.
    if (replacement.find(find) != std::basic_string<Char>::npos)
        rescan = false;
    for (size_t position = 0; (position = text.find(find, position)) != std::basic_string<Char>::npos;) {
        text.replace(position, find.size(), replacement);
        // Without `rescan` the search goes on behind the inserted text. Replacing "aa" by "a" in
        // "aaaa" gives "aa" this way, and "a" with `rescan`.
        if (!rescan)
            position += replacement.size();
    }
}
template void Replace(std::string&, const std::string&, const std::string&, bool);

} // namespace PLX
