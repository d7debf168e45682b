#pragma once

// Text encodings: every conversion between the game's Windows code pages, the UTF-8 of files and of the
// screen, and the wide texts of the emulated Windows functions goes through here.
//
// Wide characters (wchar_t) have 32 bits and hold UTF-32. Invalid sequences are left out, and characters that
// the target lacks are replaced by similar ones. Safe on any thread.

#include <cstddef>
#include <cstdint>
#include <string>

#include "platform/win32/WindowsTypes.h"

namespace PLX {

enum class StrEnc : uint32_t {
    Utf8 = 0,
    Utf8Mac = 1, // file names as the file system gives them
    Ucs2LE = 2,
    Ucs2BE = 3,
    Ucs2 = 4,
    Utf16LE = 5,
    Utf16BE = 6,
    Utf16 = 7,
    Utf32LE = 8,
    Utf32BE = 9,
    Utf32 = 10,
    Ascii = 11,
    Cp932 = 12,
    Cp949 = 13,
    Cp950 = 14,
    Cp936 = 15,
    Cp1250 = 16,
    Cp1251 = 17,
    Cp1252 = 18,
    MacRoman = 19,
    Iso8859_1 = 20,
    WinAnsi = 21, // the Windows code page of the user's language

    Wide = Utf32LE, // what a wchar_t text holds
};

// The encoding that a text has, and the one that it gets.
struct StrConv {
    StrEnc source = StrEnc::Utf8;
    StrEnc target = StrEnc::Utf8;
};
static_assert(sizeof(StrConv) == 8);

inline constexpr StrConv AnsiToUtf8{StrEnc::WinAnsi, StrEnc::Utf8};
inline constexpr StrConv AnsiToWide{StrEnc::WinAnsi, StrEnc::Wide};
inline constexpr StrConv Utf8ToAnsi{StrEnc::Utf8, StrEnc::WinAnsi};
inline constexpr StrConv Utf8ToUtf16{StrEnc::Utf8, StrEnc::Utf16LE};
inline constexpr StrConv Utf8ToWide{StrEnc::Utf8, StrEnc::Wide};
inline constexpr StrConv WideToAnsi{StrEnc::Wide, StrEnc::WinAnsi};
inline constexpr StrConv WideToUtf8{StrEnc::Wide, StrEnc::Utf8};

// StrCopy<char, wchar_t>(out, in, WideToUtf8): replaces `out` by the converted text. A null input gives an
// empty text; a length of -1 means up to the terminator. There are the pairs <char, char>, <char, wchar_t>,
// <char16_t, char> and <wchar_t, char>.
template <class Out, class In>
void StrCopy(std::basic_string<Out>& out, const In* in, ptrdiff_t length, StrConv conversion);

template <class Out, class In>
void StrCopy(std::basic_string<Out>& out, const In* in, StrConv conversion) {
    StrCopy<Out, In>(out, in, -1, conversion);
}

template <class Out, class In>
void StrCopy(std::basic_string<Out>& out, const std::basic_string<In>& in, StrConv conversion) {
    StrCopy<Out, In>(out, in.data(), static_cast<ptrdiff_t>(in.size()), conversion);
}

// The bounded copy: converts into a buffer of `size` characters. The text is cut to fit and always
// terminated. There are the pairs <char, char> and <wchar_t, char>.
template <class Out, class In>
void StrCopy(Out* buffer, size_t size, const In* in, ptrdiff_t length, StrConv conversion);

template <class Out, class In>
void StrCopy(Out* buffer, size_t size, const In* in, StrConv conversion = {}) {
    StrCopy<Out, In>(buffer, size, in, -1, conversion);
}

template <class Out, class In>
void StrCopy(Out* buffer, size_t size, const std::basic_string<In>& in, StrConv conversion = {}) {
    StrCopy<Out, In>(buffer, size, in.c_str(), -1, conversion);
}

// Whether the whole text converts without an invalid sequence.
template <class Char>
bool StrValid(const Char* text, ptrdiff_t length, StrConv conversion);

// The code page of the user's language, for WinAnsi; any other encoding itself.
StrEnc ResolveAnsi(StrEnc encoding);
StrEnc WinCodePageToStrEnc(int codePage);

// The formatted text, at most 4,095 characters of it.
[[gnu::format(printf, 1, 2)]] std::string StringF(const char* format, ...);

// Replaces every occurrence. With `rescan` the inserted text is searched again; a replacement that contains
// the text looked for is then inserted once only.
template <class Char>
void Replace(std::basic_string<Char>& text, const std::basic_string<Char>& find,
             const std::basic_string<Char>& replacement, bool rescan = false);

} // namespace PLX

inline constexpr UINT CP_ACP = 0;
inline constexpr UINT CP_OEMCP = 1;
inline constexpr UINT CP_MACCP = 2;
inline constexpr UINT CP_THREAD_ACP = 3;
inline constexpr UINT CP_UTF8 = 65001;

inline constexpr DWORD MB_ERR_INVALID_CHARS = 8;
inline constexpr DWORD WC_ERR_INVALID_CHARS = 0x80;

// Both return the number of characters written, or needed when `outLength` is 0. A negative input length
// means the terminated text with its terminator.
int MultiByteToWideChar(UINT codePage, DWORD flags, const char* in, int inLength, wchar_t* out,
                        int outLength);
int WideCharToMultiByte(UINT codePage, DWORD flags, const wchar_t* in, int inLength, char* out, int outLength,
                        const char* defaultCharacter, BOOL* usedDefault);
