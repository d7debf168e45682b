/*
 * Keeps alias paths sorted by upper-case name and resolves file names through them. Each path is
 * stored with a closing backslash, so that the rest of a name can simply be put behind it.
 */
#include "core/base/CExoAliasList.h"

#include "core/base/CExoBase.h"

#include <algorithm>

void CExoAliasList::Add(const CExoString& alias, const CExoString& path) {
    if (path.IsEmpty())
        return;
    const CExoString name = alias.UpperCase();
    // Stops at the first greater name, so an equal one goes behind those already there and the
    // earlier alias is found first.
    const auto place =
        std::find_if(m_aliases.begin(), m_aliases.end(), [&](auto& other) { return other.name > name; });
    m_aliases.insert(place, {name, path[path.GetLength() - 1] == '\\' ? path : path + "\\"});
}

const CExoString& CExoAliasList::GetAliasPath(const CExoString& name, int length) const {
    if (name.IsEmpty())
        return m_sEmpty;
    const auto found = std::find_if(m_aliases.begin(), m_aliases.end(), [&](auto& alias) {
        return alias.name.ComparePrefixNoCase(name, length ? length : name.GetLength());
    });
    return found == m_aliases.end() ? m_sEmpty : found->path;
}

CExoString CExoAliasList::ResolveFileName(const CExoString& name, RESTYPE type, int) const {
    const int colon = name.Find(':');
    if (colon <= 0) {
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CExoFile::CExoFile() Filename passed does not contain an alias.");
        return {};
    }
    if (colon == 1) {
        CExoDebug::Assert(
            __LINE__, __FILE__,
            ("CExoAliasList::ResolveFileName() Remove the hard-coded path name " + name).CStr());
    }
    // The path already ends in a backslash, so one after the colon is skipped: SAVE:\game1 and
    // SAVE:game1 give the same result.
    const int rest = name[colon + 1] == '\\' ? colon + 2 : colon + 1;
    const CExoString path = GetAliasPath(name, colon) + name.SubString(rest);
    const CExoString& extension = CExoBase::GetResourceExtension(type);
    return extension.IsEmpty() ? path : path + "." + extension;
}
