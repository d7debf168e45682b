#include "core/script/ScriptFiles.h"

#include <string_view>

namespace {

constexpr size_t KIND = 3, HEADER = 8;

// '0' isn't a digit here, so that 1.0 is the only version that gives 10.
int DigitOf(char character) {
    return character >= '1' && character <= '9' ? character - '0' : 0;
}

} // namespace

bool HasScriptHeader(std::span<const char> file, std::string_view kind) {
    if (file.size() < HEADER)
        return false;
    const std::string_view header(file.data(), HEADER);
    return header.substr(0, KIND) == kind && header[3] == ' ' && header[4] == 'V' && header[6] == '.' &&
           10 * DigitOf(header[5]) + DigitOf(header[7]) == 10;
}

int CScriptSourceFile::LoadScript(const CExoString& name, char** text, uint32_t* size) {
    if (!Load(name))
        return NotFound;
    *text = m_resource->GetNSSDataPtr();
    *size = m_resource->GetNSSSize();
    return 0;
}

int CVirtualMachineDebugLoader::DemandDebugInfo(const CExoString* name) {
    if (IsLoaded() || !Load(name ? *name : CExoString()))
        return 0;
    if (HasScriptHeader(GetBytes(), "NDB"))
        return 1;
    Unload();
    return 0;
}

int CVirtualMachineDebugLoader::ReleaseDebugInfo() {
    if (!IsLoaded())
        return 0;
    Unload();
    return 1;
}
