#pragma once

class CExoString;

class CExoIni {
public:
    // One key of an INI file with a plain path. 0, and `out` as it was, for a missing or empty one.
    static int ReadIniEntry(CExoString& out, const CExoString& file, const CExoString& section,
                            const CExoString& key, int = 0);
};
