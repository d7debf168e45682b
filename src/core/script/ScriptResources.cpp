/*
 * Points at a resource's data while it is loaded, checks the header of script files, and
 * translates byte code on demand. The translation is kept until the resource is freed.
 */
#include "core/script/ScriptResources.h"

#include "core/script/CVirtualMachineScript.h"
#include "core/script/ScriptCode.h"

namespace {

constexpr size_t Kind = 3, Header = 8;
// This byte follows the header of compiled code, and then four that are ignored.
constexpr char CodeMark = 'B';

// '0' isn't a digit here, so that 1.0 is the only version that gives 10.
int DigitOf(char character) {
    return character >= '1' && character <= '9' ? character - '0' : 0;
}

} // namespace

bool HasScriptHeader(std::span<const char> file, std::string_view kind) {
    if (file.size() < Header)
        return false;
    const std::string_view header(file.data(), Header);
    return header.substr(0, Kind) == kind && header[3] == ' ' && header[4] == 'V' && header[6] == '.' &&
           10 * DigitOf(header[5]) + DigitOf(header[7]) == 10;
}

int ScriptResource::OnResourceServiced() {
    // Without data the resource reports failure and leaves its pointer and size as they were.
    if (!GetData())
        return 0;
    m_bytes = static_cast<char*>(GetData());
    m_byteCount = GetSize();
    return 1;
}

int ScriptResource::OnResourceFreed() {
    m_bytes = nullptr;
    m_byteCount = 0;
    return 1;
}

// Drops this resource's share of the code. Whoever still holds the shared pointer keeps the code
// alive.
int CResNCS::OnResourceFreed() {
    m_code.reset();
    return ScriptResource::OnResourceFreed();
}

std::shared_ptr<const ScriptCode> CResNCS::GetCode() {
    const auto file = GetBytes();
    // The size is tested first, since the mark and the subspan lie beyond the header.
    if (!m_code && file.size() >= CVirtualMachineScript::FirstInstruction && HasScriptHeader(file, "NCS") &&
        file[Header] == CodeMark)
        m_code = std::make_shared<ScriptCode>(file.subspan(CVirtualMachineScript::FirstInstruction));
    return m_code;
}
