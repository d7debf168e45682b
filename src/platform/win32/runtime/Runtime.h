#pragma once

// What the game expects of the Windows runtime library and kernel, and this system's library lacks or does
// differently: text, formatted output, random numbers, memory, times, facts about the machine.

#include <cstdarg>
#include <cstddef>
#include <cstdint>

#include "platform/win32/WindowsTypes.h"

struct tm;
namespace PLX {
struct PLX_PathInfo;
}

// Texts. All of them know ASCII letters only.

// -1, 0 or 1. The first compares unsigned bytes, the second signed ones: there, bytes from 0x80 up sort
// before ASCII.
int _stricmp(const char* a, const char* b);
int _strnicmp(const char* a, const char* b, ptrdiff_t count);
char* _strupr(char* text);
char* _strlwr(char* text);
char* _itoa(int value, char* buffer, int radix);

// Any output may be null. Directory, name and extension take up to 256 bytes each, the drive 3.
void _splitpath(const char* path, char* drive, char* directory, char* name, char* extension);

// A text that fills the buffer exactly, or is longer, gets no terminator. The result is then the size or -1.
[[gnu::format(printf, 3, 0)]] int _vsnprintf(char* buffer, size_t size, const char* format,
                                             va_list arguments);
[[gnu::format(printf, 3, 4)]] int _snprintf(char* buffer, size_t size, const char* format, ...);

// Random numbers from 0 to 32767, in the sequence of Windows. Each thread starts from seed 1.
int rand_wincompatible();
void srand_wincompatible(unsigned seed);

void* _aligned_malloc(size_t size, size_t alignment);
void _aligned_free(void* block);

// Reports.

using CRTInvalidParameterHandler = void (*)(const wchar_t* expression, const wchar_t* function,
                                            const wchar_t* file, unsigned line, uintptr_t reserved);
extern CRTInvalidParameterHandler sCRTInvalidParameterHandler;
void crt_default_invalid_parameter_handler(const wchar_t* expression, const wchar_t* function,
                                           const wchar_t* file, unsigned line, uintptr_t reserved);

// Writes the failed assertion to standard error. The program goes on.
void __assert_rtn(const char* function, const char* file, int line, const char* expression);

#define PLX_ASSERT(expression)                                                                               \
    (static_cast<bool>(expression) ? void() : __assert_rtn(__func__, __FILE__, __LINE__, #expression))

void OutputDebugStringA(const char* text);
void DebugBreak();

// Times. File times count units of 100 ns since 1601.

struct SYSTEMTIME {
    WORD wYear;
    WORD wMonth;
    WORD wDayOfWeek;
    WORD wDay;
    WORD wHour;
    WORD wMinute;
    WORD wSecond;
    WORD wMilliseconds;
};
static_assert(sizeof(SYSTEMTIME) == 16);

struct TIME_ZONE_INFORMATION {
    LONG Bias;
    WCHAR StandardName[32];
    SYSTEMTIME StandardDate;
    LONG StandardBias;
    WCHAR DaylightName[32];
    SYSTEMTIME DaylightDate;
    LONG DaylightBias;
};

// Milliseconds since the platform started.
DWORD GetTickCount();
DWORD timeGetTime();
BOOL QueryPerformanceCounter(LARGE_INTEGER* counter);
BOOL QueryPerformanceFrequency(LARGE_INTEGER* frequency);

void GetLocalTime(SYSTEMTIME* time);
void GetSystemTime(SYSTEMTIME* time);
void GetSystemTimeAsFileTime(FILETIME* time);
BOOL SystemTimeToFileTime(const SYSTEMTIME* in, FILETIME* out);
BOOL FileTimeToSystemTime(const FILETIME* in, SYSTEMTIME* out);
LONG CompareFileTime(const FILETIME* a, const FILETIME* b);

// The bias is positive east of UTC, the opposite of Windows.
DWORD GetTimeZoneInformation(TIME_ZONE_INFORMATION* zone);
BOOL SystemTimeToTzSpecificLocalTime(const TIME_ZONE_INFORMATION* zone, const SYSTEMTIME* in,
                                     SYSTEMTIME* out);

void TimetToFileTime(int64_t time, FILETIME* out);
int64_t TimetToMacSeconds(int64_t time);
void MacSecondsToTimet(int64_t seconds, int64_t* out);

namespace PLX {

// Both bring values that are out of range to the nearest valid one.
void PLX_WinSystemTimeToStdTm(const SYSTEMTIME& in, tm& out);
void PLX_StdTmToWinSystemTime(const tm& in, SYSTEMTIME& out);

DWORD PLX_PathInfoToWinFileAttr(const PLX_PathInfo& info);

} // namespace PLX

// The process and the machine.

struct MEMORYSTATUS {
    DWORD dwLength;
    DWORD dwMemoryLoad;
    SIZE_T dwTotalPhys;
    SIZE_T dwAvailPhys;
    SIZE_T dwTotalPageFile;
    SIZE_T dwAvailPageFile;
    SIZE_T dwTotalVirtual;
    SIZE_T dwAvailVirtual;
};
static_assert(sizeof(MEMORYSTATUS) == 56);

struct OSVERSIONINFOA {
    DWORD dwOSVersionInfoSize;
    DWORD dwMajorVersion;
    DWORD dwMinorVersion;
    DWORD dwBuildNumber;
    DWORD dwPlatformId;
    char szCSDVersion[128];
};
using OSVERSIONINFO = OSVERSIONINFOA;

union ULARGE_INTEGER {
    struct {
        DWORD LowPart;
        DWORD HighPart;
    };
    ULONGLONG QuadPart;
};

HANDLE GetCurrentProcess_Win32();
BOOL GetProcessAffinityMask(HANDLE process, DWORD_PTR* processMask, DWORD_PTR* systemMask);
BOOL SetProcessAffinityMask(HANDLE process, DWORD_PTR mask);
void GlobalMemoryStatus(MEMORYSTATUS* status);

// The program itself for a null name; there are no other modules.
HMODULE GetModuleHandleA(const char* name);
HMODULE GetModuleHandleW(const wchar_t* name);
BOOL GetVersionExA(OSVERSIONINFOA* info);

inline constexpr DWORD FORMAT_MESSAGE_ALLOCATE_BUFFER = 0x100;
inline constexpr DWORD FORMAT_MESSAGE_FROM_SYSTEM = 0x1000;

// With the allocation flag, `buffer` is the address of a pointer, which gets a text for LocalFree. Returns 0.
DWORD FormatMessageA(DWORD flags, const void* source, DWORD id, DWORD language, char* buffer, DWORD size,
                     va_list* arguments);
void* LocalFree(void* block);

// Every output may be null. A path that isn't there stands for the current directory.
BOOL GetDiskFreeSpaceExA(const char* path, ULARGE_INTEGER* available, ULARGE_INTEGER* total,
                         ULARGE_INTEGER* free);
BOOL RemoveDirectoryA(const char* path);

// Opens a link or a file with the user's default program. Only the verb "open" acts. Always returns 33, the
// lowest value that Windows programs take for success.
HINSTANCE ShellExecuteA(HWND window, const char* verb, const char* file, const char* parameters,
                        const char* folder, int show);
HINSTANCE ShellExecuteW(HWND window, const wchar_t* verb, const wchar_t* file, const wchar_t* parameters,
                        const wchar_t* folder, int show);

HRESULT CoInitialize(void* reserved);

// There is no registry and there are no change notifications: closing a key reports an invalid key, and the
// shut-down functions do nothing.
LONG RegCloseKey(HKEY key);
void CloseMacRegistry();
void PLXShutdownChangeNotification();
