/*
 * Fixes the sizes and layouts that the emulated Windows calls agree on. LONG is an alias of
 * int32_t because `long` itself has 64 bits here. Many handles are plain void pointers, while
 * windows, device contexts, bitmaps and cursors point to classes that are only named here. The
 * asserts at the end guard the sizes of several records.
 */
#pragma once

// The plain types and records that every emulated Windows interface shares.
//
// They have the widths of 64-bit Windows, which differ from this platform's own: LONG, DWORD and HRESULT have 32
// bits, handles and message parameters 64. Each family of functions declares its own records beside them.

#include <cstddef>
#include <cstdint>

using BYTE = uint8_t;
using WORD = uint16_t;
using DWORD = uint32_t;
using SHORT = int16_t;
using USHORT = uint16_t;
using INT = int32_t;
using UINT = uint32_t;
using LONG = int32_t;
using ULONG = uint32_t;
using LONGLONG = int64_t;
using ULONGLONG = uint64_t;
using DWORDLONG = uint64_t;
using BOOL = int32_t;
using BOOLEAN = uint8_t;
using CHAR = char;
using WCHAR = wchar_t;
using FLOAT = float;
using HRESULT = int32_t;
using ATOM = WORD;
using COLORREF = DWORD;

using INT_PTR = intptr_t;
using UINT_PTR = uintptr_t;
using LONG_PTR = intptr_t;
using ULONG_PTR = uintptr_t;
using DWORD_PTR = uintptr_t;
using SIZE_T = size_t;
using WPARAM = uintptr_t;
using LPARAM = intptr_t;
using LRESULT = intptr_t;

using PVOID = void*;
using LPVOID = void*;
using LPCVOID = const void*;
using LPSTR = char*;
using LPCSTR = const char*;
using LPWSTR = wchar_t*;
using LPCWSTR = const wchar_t*;
using LPBYTE = BYTE*;
using LPDWORD = DWORD*;

using HANDLE = void*;
using HINSTANCE = void*;
using HMODULE = void*;
using HICON = void*;
using HBRUSH = void*;
using HMENU = void*;
using HGDIOBJ = void*;
using HKEY = void*;
using HMONITOR = void*;

namespace PLX {
class Cursor;
}
// Separate classes let the compiler reject an HDC where an HWND is wanted. The void pointer
// handles can be mixed up without an error.
class HWND_Mac;
class HDC_Mac;
class HBITMAP_Mac;
using HWND = HWND_Mac*;
using HDC = HDC_Mac*;
using HBITMAP = HBITMAP_Mac*;
using HCURSOR = PLX::Cursor*;

#define TRUE 1
#define FALSE 0
#define WINAPI
#define CALLBACK
#define STDMETHODCALLTYPE

// Not constexpr, because a reinterpret_cast isn't allowed in a constant expression.
inline const HANDLE INVALID_HANDLE_VALUE = reinterpret_cast<HANDLE>(intptr_t{-1});
inline constexpr DWORD INFINITE = 0xFFFFFFFF;
inline constexpr int MAX_PATH = 260;

inline constexpr HRESULT S_OK = 0;
// A success code although it isn't 0, so a comparison with S_OK and SUCCEEDED give different
// answers for it.
inline constexpr HRESULT S_FALSE = 1;
inline constexpr HRESULT E_NOTIMPL = static_cast<HRESULT>(0x80004001);
inline constexpr HRESULT E_NOINTERFACE = static_cast<HRESULT>(0x80004002);
inline constexpr HRESULT E_POINTER = static_cast<HRESULT>(0x80004003);
inline constexpr HRESULT E_FAIL = static_cast<HRESULT>(0x80004005);
inline constexpr HRESULT E_OUTOFMEMORY = static_cast<HRESULT>(0x8007000E);
inline constexpr HRESULT E_INVALIDARG = static_cast<HRESULT>(0x80070057);

// Failure codes have the top bit set and are negative as a signed HRESULT, so the sign alone
// decides.
constexpr bool SUCCEEDED(HRESULT result) { return result >= 0; }
constexpr bool FAILED(HRESULT result) { return result < 0; }

constexpr WORD LOWORD(uint64_t value) { return static_cast<WORD>(value); }
// Takes bits 16 to 31 and drops those above: 0x12345678 gives 0x1234, and LOWORD gives 0x5678.
constexpr WORD HIWORD(uint64_t value) { return static_cast<WORD>(value >> 16); }
// Widened to DWORD before the shift, since a WORD would become a signed int and a high bit would
// land in its sign.
constexpr LONG MAKELONG(WORD low, WORD high) { return static_cast<LONG>(low | (DWORD{high} << 16)); }

struct POINT {
    LONG x;
    LONG y;
};

struct SIZE {
    LONG cx;
    LONG cy;
};

struct RECT {
    LONG left;
    LONG top;
    LONG right;
    LONG bottom;
};

struct FILETIME {
    DWORD dwLowDateTime;
    DWORD dwHighDateTime;
};

struct LUID {
    DWORD LowPart;
    LONG HighPart;
};

struct GUID {
    DWORD Data1;
    WORD Data2;
    WORD Data3;
    BYTE Data4[8];

    friend bool operator==(const GUID&, const GUID&) = default;
};
using IID = GUID;
using REFIID = const GUID&;
using REFGUID = const GUID&;

struct PALETTEENTRY {
    BYTE peRed;
    BYTE peGreen;
    BYTE peBlue;
    BYTE peFlags;
};

// Both views share the same 8 bytes, with the low half first as on a little-endian machine: a
// QuadPart of -1 reads as LowPart 0xFFFFFFFF and HighPart -1.
union LARGE_INTEGER {
    struct {
        DWORD LowPart;
        LONG HighPart;
    };
    LONGLONG QuadPart;
};

struct RGNDATAHEADER {
    DWORD dwSize;
    DWORD iType;
    DWORD nCount;
    DWORD nRgnSize;
    RECT rcBound;
};

struct RGNDATA {
    RGNDATAHEADER rdh;
    // The first byte of data whose real length varies, so sizeof(RGNDATA) doesn't tell the size of
    // a whole record.
    char Buffer[1];
};

static_assert(sizeof(POINT) == 8 && sizeof(RECT) == 16 && sizeof(FILETIME) == 8 && sizeof(GUID) == 16);
static_assert(sizeof(LARGE_INTEGER) == 8 && sizeof(LUID) == 8 && sizeof(PALETTEENTRY) == 4);
