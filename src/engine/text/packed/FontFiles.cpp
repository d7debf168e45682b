/*
 * Maps the font names of a description to real paths and caches open handles under those names.
 * GlyphSource prefers a cached handle and otherwise resolves and opens the file.
 * OptimizeFileAccessByKeepingFileHandle fills the cache, so it has an effect only for fonts
 * registered before it is called.
 */
#include "engine/text/packed/FontFiles.h"

#include "core/base/CExoBase.h"
#include "engine/Hooks.h"
#include "engine/text/packed/CMetaFont.h"
#include "platform/win32/threads/Threads.h"

namespace {

constexpr std::string_view FontFolder = "d:\\fonts\\";

std::map<std::string, FontFile> g_mapFileNameHandle;

struct TrialRead : OVERLAPPED {
    bool done = false;
};

void IODone(DWORD, DWORD, OVERLAPPED* overlapped) {
    static_cast<TrialRead*>(overlapped)->done = true;
}

// The first read of a file is the slow one, so it is made while the font loads and not during a frame.
void ReadLastSector(HANDLE file) {
    constexpr DWORD WaitMilliseconds = 1000;
    const DWORD size = GetFileSize(file, nullptr);
    if (size == 0 || size == INVALID_FILE_SIZE)
        return;
    std::byte sector[g_dwSectorSize];
    TrialRead read{};
    // Size 2500 gives offset 2048. The - 1 matters for whole multiples: 2048 gives 1024, where
    // there is still data, and not the end of the file.
    read.Offset = (size - 1) / g_dwSectorSize * g_dwSectorSize;
    if (!ReadFileEx(file, sector, sizeof(sector), &read, IODone))
        return;
    // The buffer and the OVERLAPPED are on the stack, so returning before completion would let the
    // system write into a dead frame.
    while (!read.done)
        SleepEx(WaitMilliseconds, TRUE);
}

void KeepOpen(const std::string& name) {
    if (g_mapFileNameHandle.contains(name))
        return;
    if (const FontFile file = GlyphSource(name.c_str())) {
        ReadLastSector(file.get());
        g_mapFileNameHandle[name] = file;
    }
}

} // namespace

CExoString FixFontFileSpecifier(const char* name) {
    const CExoString lowerCase = CExoString(name).LowerCase();
    const bool inFontFolder = std::string_view(lowerCase.CStr()).starts_with(FontFolder);
    const CExoString file = inFontFolder ? lowerCase.CStr() + FontFolder.size() : name;

    // Ends at the first null folder. Opening the file serves only to test that it exists.
    for (int i = 0; const char* folder = g_engineHooks.overridePath(i); i++)
        if (const CExoString path = CExoString(folder) + "\\fonts\\" + file; OpenFontFile(path.CStr(), 0))
            return path;

    // Any other drive's letter is no alias, and leads nowhere.
    const CExoString aliased = inFontFolder ? "HD0:fonts\\" + file : lowerCase;
    // In "e:\x" the colon is at index 1, which gives an empty path; in "hd0:" it is at 3.
    return aliased.Find(':') > 1 ? g_pExoBase->m_aliasList.ResolveFileName(aliased, RESTYPE_NONE)
                                 : CExoString();
}

FontFile OpenFontFile(const char* path, DWORD flags) {
    const HANDLE file =
        CreateFileA(path, GENERIC_READ, FILE_SHARE_READ, nullptr, OPEN_EXISTING, flags, nullptr);
    return file == INVALID_HANDLE_VALUE ? nullptr : FontFile(file, CloseHandle);
}

FontFile GlyphSource(const char* name) {
    if (const auto kept = g_mapFileNameHandle.find(name); kept != g_mapFileNameHandle.end())
        return kept->second;
    return OpenFontFile(FixFontFileSpecifier(name).CStr(), FILE_FLAG_OVERLAPPED | FILE_FLAG_NO_BUFFERING);
}

void OptimizeFileAccessByKeepingFileHandle() {
    for (int id = 0; const FontInfo* font = MetaFontCollection::GetFontInfo(id); id++) {
        KeepOpen(font->informationFile);
        KeepOpen(font->bitmapFile);
    }
}

void CloseOpenFileHandles() {
    // A read under way shares its handle, which therefore closes only after that read.
    g_mapFileNameHandle.clear();
}
