/*
 * Deletes files and folders under alias paths, and splits file names into a resource name and
 * type. A wipe first checks the path with IsBelowAlias, then deletes files, then goes into
 * subfolders, and last removes the folder itself, because RemoveDirectoryA takes only an empty
 * one. The first failure ends the wipe with 0, and what was deleted before it stays deleted.
 */
#include "core/base/CExoArrayList.h"
#include "core/base/CExoBase.h"
#include "core/resources/CExoResMan.h"
#include "core/resources/CResRef.h"
#include "platform/win32/files/Files.h"
#include "platform/win32/runtime/Runtime.h"

#include <string_view>

namespace {

// Whether a path lies below the folder of a registered alias, or is that folder itself when `orTheFolder` is
// set.
bool IsBelowAlias(const CExoString& path, bool orTheFolder) {
    const int colon = path.Find(':');
    if (colon <= 0 || g_pExoBase->m_aliasList.GetAliasPath(path, colon).IsEmpty())
        return false;
    std::string_view rest(path.CStr() + colon + 1);
    bool isBelow = false;
    // In "X:a\..\b" the second part ends the check with false. "X:\." has only an empty part and a
    // dot, so it names the folder itself.
    while (!rest.empty()) {
        const auto part = rest.substr(0, rest.find_first_of("\\/"));
        if (part == "..")
            return false;
        isBelow |= !part.empty() && part != ".";
        rest.remove_prefix(std::min(part.size() + 1, rest.size()));
    }
    return isBelow || orTheFolder;
}

} // namespace

void CExoResMan::GetResRefFromFile(CResRef& name, const CExoString& file) {
    name = file.Left(file.Find('.'));
}

RESTYPE CExoResMan::GetResTypeFromFile(const CExoString& file) {
    const int dot = file.Find('.');
    // Three characters behind the first dot are looked up: "a.b.2da" is judged by "b.2".
    return CExoBase::GetResTypeFromExtension(dot < 0 ? CExoString() : file.SubString(dot + 1, 3));
}

int CExoResMan::WipeDirectory(const CExoString& path, int files, int removeSelf, int wipeSubdirectories,
                              int removeSubdirectories) {
    if (!IsBelowAlias(path, !removeSelf))
        return 0;
    if (files) {
        CExoArrayList<CExoString> names;
        g_pExoBase->GetDirectoryList(&names, path, RESTYPE_NONE, 0, 0);
        for (const CExoString& name : names) {
            // A file of unknown type without a leading dot is left alone, and its folder then
            // can't be removed.
            const bool isOurs = name[0] == '.' || GetResTypeFromFile(name) != RESTYPE_NONE;
            if (isOurs && !RemoveFile(path + "\\" + name, RESTYPE_NONE))
                return 0;
        }
    }
    if (wipeSubdirectories || removeSubdirectories) {
        CExoArrayList<CExoString> folders;
        g_pExoBase->GetDirectoryList(&folders, path, RESTYPE_NONE, 1, 0);
        // Each subfolder checks its own path again and goes down to the deepest level.
        for (const CExoString& folder : folders)
            if (!WipeDirectory(path + "\\" + folder, files, removeSubdirectories, 1, removeSubdirectories))
                return 0;
    }
    if (!removeSelf)
        return 1;
    return RemoveDirectoryA(g_pExoBase->m_aliasList.ResolveFileName(path, RESTYPE_NONE).CStr()) != 0;
}

int CExoResMan::NukeDirectory(const CExoString& path, int files, int subdirectories) {
    return WipeDirectory(path, files, 1, 0, subdirectories);
}

int CExoResMan::RemoveFile(const CExoString& path, RESTYPE type) {
    return DeleteFileA(g_pExoBase->m_aliasList.ResolveFileName(path, type).CStr()) != 0;
}
