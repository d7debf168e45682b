/*
 * Answers Windows questions about the process, memory, disk, version and shell, partly from the
 * platform layer and partly with fixed replies. Narrow-string calls that have a wide twin convert
 * their arguments in temporaries and pass them on, keeping null apart from empty. The disk and
 * directory calls also record a last error when they fail, which the other calls here don't.
 */
#include <cwchar>
#include <dlfcn.h>

#include "platform/app/Displays.h"
#include "platform/files/Paths.h"
#include "platform/text/Encodings.h"
#include "platform/win32/files/Files.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

// A copy of an argument as wide text. A null one stays null.
class WideArgument {
public:
    explicit WideArgument(const char* text)
        : m_isNull(!text) {
        PLX::StrCopy(m_text, text, PLX::AnsiToWide);
    }
    // Points into this object, so it is valid only while that lives; a temporary in an argument
    // list lasts until the call returns.
    operator const wchar_t*() const { return m_isNull ? nullptr : m_text.c_str(); }

private:
    bool m_isNull;
    std::wstring m_text;
};

} // namespace

HANDLE GetCurrentProcess_Win32() {
    return INVALID_HANDLE_VALUE;
}

BOOL GetProcessAffinityMask(HANDLE process, DWORD_PTR* processMask, DWORD_PTR* systemMask) {
    if (!processMask || !systemMask)
        return FALSE;
    // One bit for each processor: 8 give 0xFF. From 64 on the shift would be undefined, so all
    // bits are set directly.
    const int count = PLXGetLogicalProcessorCount();
    *processMask = *systemMask = count >= 64 ? ~DWORD_PTR{0} : (DWORD_PTR{1} << count) - 1;
    return TRUE;
}

BOOL SetProcessAffinityMask(HANDLE process, DWORD_PTR mask) {
    return FALSE;
}

void GlobalMemoryStatus(MEMORYSTATUS* status) {
    if (!status)
        return;
    // Totals are the free memory and the available amounts half of it, which fits the fixed load
    // of 50 percent.
    const SIZE_T free = PLXGetFreeMemory();
    *status = {sizeof(MEMORYSTATUS), 50, free, free / 2, free, free / 2, free, free / 2};
}

HMODULE GetModuleHandleA(const char* name) {
    return GetModuleHandleW(WideArgument(name));
}

HMODULE GetModuleHandleW(const wchar_t* name) {
    static const HMODULE program = dlopen(nullptr, RTLD_LAZY);
    return name ? nullptr : program;
}

BOOL GetVersionExA(OSVERSIONINFOA* info) {
    info->dwMajorVersion = 5;
    info->dwMinorVersion = 1;
    info->dwBuildNumber = 0x05010000;
    info->dwPlatformId = 2;
    info->szCSDVersion[0] = 0;
    return TRUE;
}

BOOL GetDiskFreeSpaceExA(const char* path, ULARGE_INTEGER* available, ULARGE_INTEGER* total,
                         ULARGE_INTEGER* free) {
    PLX::PLX_FileSystemInfo info;
    // A null path, or one that can't be queried, falls back to the current directory, so the call
    // fails only when that can't be queried either.
    if (!(path && PLX::PLX_GetFileSystemInfo(path, info)) &&
        !PLX::PLX_GetFileSystemInfo(PLX::PLX_GetCurrentDir(), info)) {
        SetLastError(ERROR_PATH_NOT_FOUND);
        return FALSE;
    }
    const uint64_t left = info.availableBlocks * info.blockSize;
    if (available)
        available->QuadPart = left;
    if (total)
        total->QuadPart = info.totalBlocks * info.blockSize;
    if (free)
        free->QuadPart = left;
    return TRUE;
}

BOOL RemoveDirectoryA(const char* path) {
    if (!path) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    // Checked first, so that a file or a missing path gives a different error from a directory
    // that can't be deleted.
    if (PLX::PLX_GetPathType(path) != PLX::PLX_PATH_DIRECTORY) {
        SetLastError(ERROR_PATH_NOT_FOUND);
        return FALSE;
    }
    const bool deleted = PLX::PLX_DeleteDir(path, false);
    SetLastError(deleted ? ERROR_SUCCESS : ERROR_ACCESS_DENIED);
    return deleted;
}

HINSTANCE ShellExecuteA(HWND window, const char* verb, const char* file, const char* parameters,
                        const char* folder, int show) {
    return ShellExecuteW(window, WideArgument(verb), WideArgument(file), WideArgument(parameters),
                         WideArgument(folder), show);
}

HINSTANCE ShellExecuteW(HWND window, const wchar_t* verb, const wchar_t* file, const wchar_t* parameters,
                        const wchar_t* folder, int show) {
    if (verb && file && wcscmp(verb, L"open") == 0) {
        std::string address;
        PLX::StrCopy(address, file, PLX::WideToUtf8);
        PLXPlat_OpenURL(address.c_str());
    }
    // ShellExecute counts results above 32 as success, so callers see success even for a verb
    // other than open, which does nothing here.
    return reinterpret_cast<HINSTANCE>(uintptr_t{33});
}

HRESULT CoInitialize(void* reserved) {
    return S_OK;
}

LONG RegCloseKey(HKEY key) {
    return 1;
}

void CloseMacRegistry() {}

void PLXShutdownChangeNotification() {}

namespace PLX {

DWORD PLX_PathInfoToWinFileAttr(const PLX_PathInfo& info) {
    switch (info.type) {
    case PLX_PATH_FILE:
        return FILE_ATTRIBUTE_ARCHIVE | FILE_ATTRIBUTE_NORMAL;
    case PLX_PATH_DIRECTORY:
        return FILE_ATTRIBUTE_ARCHIVE | FILE_ATTRIBUTE_DIRECTORY;
    default:
        return INVALID_FILE_ATTRIBUTES;
    }
}

} // namespace PLX
