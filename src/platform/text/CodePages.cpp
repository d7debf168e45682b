/*
 * Emulates the two Windows calls that convert between code pages and wide texts. Both build a
 * StrConv from the code page and pass it to Convert, which checks the input, validates it if the
 * flags ask for that, and converts it. HandOut then applies the size rules. The whole text is
 * converted even when only its size is wanted, since the size is known only afterwards.
 */
#include <algorithm>

#include "platform/text/Encodings.h"
#include "platform/win32/Handles.h"

namespace {

// Returns a converted text as Windows does: the size needed when the buffer's length is 0, and an error with
// a partial copy when the buffer is too small.
template <class Char>
int HandOut(const std::basic_string<Char>& text, Char* out, int outLength) {
    const int needed = static_cast<int>(text.size());
    if (outLength == 0)
        return needed;
    if (!out || outLength < 0) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    std::copy_n(text.data(), std::min(needed, outLength), out);
    if (needed > outLength) {
        SetLastError(ERROR_INSUFFICIENT_BUFFER);
        return 0;
    }
    return needed;
}

template <class Out, class In>
int Convert(const In* in, int inLength, Out* out, int outLength, PLX::StrConv conversion, bool strict) {
    if (!in || inLength == 0) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    // A negative length takes the terminator along: "abc" with -1 counts as 4 characters and gives
    // a terminated result, while an explicit 3 gives none.
    const ptrdiff_t length = inLength < 0 ? std::char_traits<In>::length(in) + 1 : inLength;
    if (strict && !PLX::StrValid(in, length, conversion))
        return 0;
    std::basic_string<Out> text;
    PLX::StrCopy(text, in, length, conversion);
    return HandOut(text, out, outLength);
}

} // namespace

int MultiByteToWideChar(UINT codePage, DWORD flags, const char* in, int inLength, wchar_t* out,
                        int outLength) {
    const PLX::StrConv conversion{PLX::WinCodePageToStrEnc(static_cast<int>(codePage)), PLX::StrEnc::Wide};
    return Convert(in, inLength, out, outLength, conversion, flags & MB_ERR_INVALID_CHARS);
}

int WideCharToMultiByte(UINT codePage, DWORD flags, const wchar_t* in, int inLength, char* out, int outLength,
                        const char* defaultCharacter, BOOL* usedDefault) {
    const PLX::StrConv conversion{PLX::StrEnc::Wide, PLX::WinCodePageToStrEnc(static_cast<int>(codePage))};
    const int length = Convert(in, inLength, out, outLength, conversion, flags & WC_ERR_INVALID_CHARS);
    if (length && outLength && usedDefault)
        *usedDefault = FALSE;
    return length;
}
