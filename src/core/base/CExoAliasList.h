#pragma once

// Turns names such as "SAVE:game1" into paths. The game never names a file by its full path: it names an
// alias, a colon and the rest.

#include "core/base/CExoString.h"
#include "core/base/ResourceTypes.h"

#include <vector>

class CExoAliasList {
public:
    // An empty path registers nothing. Of two aliases with one name the first stays in force.
    void Add(const CExoString& alias, const CExoString& path);
    void Clear() { m_aliases.clear(); }

    // The path, with its closing '\', of the alphabetically first alias that begins with the first `length`
    // characters of the name; a length of 0 means the whole name. Empty when there is none.
    const CExoString& GetAliasPath(const CExoString& name, int length) const;

    // The alias replaced by its path, and the extension of the type added. An alias that nobody registered
    // means the current folder; a name without an alias gives an empty text.
    CExoString ResolveFileName(const CExoString& name, RESTYPE type, int = 0) const;

private:
    struct Alias {
        CExoString name; // upper case
        CExoString path;
    };
    std::vector<Alias> m_aliases; // in the order of names
    CExoString m_sEmpty;
};
