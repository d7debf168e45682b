/*
 * Reads an INI value through a 256-byte buffer, which cuts it to 255 characters, and assigns `out`
 * only on success.
 */
#include "core/base/CExoIni.h"

#include "core/base/CExoString.h"
#include "platform/win32/files/IniFiles.h"

int CExoIni::ReadIniEntry(CExoString& out, const CExoString& file, const CExoString& section,
                          const CExoString& key, int) {
    char value[256] = {};
    if (GetPrivateProfileStringA(section.CStr(), key.CStr(), "", value, sizeof(value), file.CStr()) == 0)
        return 0;
    out = value;
    return 1;
}
