/*
 * Supplies path aliases, folder listings and one shared pseudo-random sequence. Listings resolve
 * their folder through m_aliasList, so LoadAliases() has to run before the standard aliases can be
 * found there. Names go straight into a list that the caller owns, after whatever it already holds
 * or in sorted places between. Each random number advances the single seed in the object, so the
 * order of the calls decides who gets which number.
 */
#include "core/base/CExoBase.h"

#include "core/base/CExoArrayList.h"
#include "platform/win32/files/Files.h"
#include "platform/win32/runtime/Runtime.h"

#include <algorithm>

CExoBase* g_pExoBase = nullptr;

CExoBase::CExoBase(CTlkTable* talkTable)
    : m_pTalkTable(talkTable)
    , m_nRandomSeed(GetTickCount()) {}

void CExoBase::LoadAliases(CIniParser&) {
    // An alias without a path isn't registered, so that names under it resolve in the current folder.
    m_aliasList.Add("HD0", "");
    m_aliasList.Add("OVERRIDE4", "override");
    VerifyFolderExists("C:\\Emu\\AppData\\saves", true);
    m_aliasList.Add("SAVE", "C:\\Emu\\AppData\\saves");
    VerifyFolderExists("C:\\Emu\\AppData\\scratch", true);
    m_aliasList.Add("SCRATCH", "C:\\Emu\\AppData\\scratch");
    m_aliasList.Add("SOUND", "Sound");
}

// CreateDirectoryA() makes only the last folder of the path, so its parent has to exist already. A
// failure isn't reported.
void CExoBase::VerifyFolderExists(const CExoString& path, bool create, bool) {
    const DWORD attributes = GetFileAttributesA(path.CStr());
    const bool exists = attributes != INVALID_FILE_ATTRIBUTES && attributes & FILE_ATTRIBUTE_DIRECTORY;
    if (!exists && create)
        CreateDirectoryA(path.CStr(), nullptr);
}

void CExoBase::GetDirectoryList(CExoArrayList<CExoString>* list, const CExoString& directory, RESTYPE type,
                                int directories, int sorted) {
    if (!list)
        return CExoDebug::Warning(__LINE__, __FILE__, "CExoBase::GetDirectoryList() No list to fill");

    const CExoString path = m_aliasList.ResolveFileName(directory, RESTYPE_NONE);
    const CExoString& extension = GetResourceExtension(type);
    // Folders are listed whatever the type, so their search drops the extension. For "tga" files
    // in "override" the pattern becomes "override\*.tga".
    const bool everything = directories || extension.IsEmpty();
    // No path means the current folder, not the root.
    const bool isOpenEnded = path.IsEmpty() || path[path.GetLength() - 1] == '\\';
    const CExoString pattern =
        path + (isOpenEnded ? "*." : "\\*.") + (everything ? CExoString("*") : extension);

    WIN32_FIND_DATAA found;
    const HANDLE search = FindFirstFileA(pattern.CStr(), &found);
    if (search == INVALID_HANDLE_VALUE)
        return;
    do {
        const bool isDirectory = found.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY;
        const CExoString name = CExoString(found.cFileName).LowerCase();
        if (isDirectory != (directories != 0) || name == "." || name == "..")
            continue;
        // The first entry not below the name marks its place: "b" goes to index 1 of "a", "c".
        const auto place =
            sorted ? std::find_if(list->begin(), list->end(), [&](auto& other) { return other >= name; })
                   : list->end();
        list->Insert(name, static_cast<int>(place - list->begin()));
    } while (FindNextFileA(search, &found));
    FindClose(search);
}

uint32_t CExoBase::Random(uint32_t n) {
    // The product wraps at 32 bits. Bits 16 to 30 are used because the low bits of such a
    // generator repeat quickly. A seed of 1 becomes 22,695,478, whose value is 346, and Random(20)
    // gives 6.
    m_nRandomSeed = m_nRandomSeed * 22'695'477 + 1;
    const uint32_t value = m_nRandomSeed >> 16 & 0x7FFF;
    return n ? value % n : value;
}
