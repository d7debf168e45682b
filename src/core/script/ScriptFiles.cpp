/*
 * Finds the files of scripts by name and lends out their code, source text or debug information.
 * Code is shared, so its resource is released at once, while source and debug files stay demanded
 * until they are unloaded.
 */
#include "core/script/ScriptFiles.h"

#include "core/resources/CExoKeyTable.h"
#include "core/script/ScriptRun.h"

int CVirtualMachineFile::ReadCode(const CResRef& name, std::shared_ptr<const ScriptCode>& code) {
    // Containers come and go, so the name may stand for another script than at the last run.
    CKeyTableEntry* entry = nullptr;
    g_pExoResMan->GetKeyEntry(name, RESTYPE_NCS, nullptr, &entry);
    // Drops a binding that the key table no longer confirms, before the name is bound again.
    if (!entry || entry->resource != m_resource)
        SetResRef(CResRef());
    SetResRef(name);
    if (!m_resource || !m_resource->Demand())
        return ScriptError::NoSuchScript;
    code = m_resource->GetCode();
    m_resource->Release();
    return code ? ScriptError::None : ScriptError::BadFile;
}

int CVirtualMachineCache::ReadCode(const CExoString& name, std::shared_ptr<const ScriptCode>& code) {
    constexpr size_t mostFiles = 1000;
    // Clears before the lookup below, so the entry in use can't vanish during the call.
    if (m_files.size() >= mostFiles)
        ClearAllFiles();
    const CResRef key(name);
    const int error = m_files[key].ReadCode(key, code);
    // The lookup created an entry; a failed name must not keep it.
    if (error != ScriptError::None)
        m_files.erase(key);
    return error;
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
    // Without this, the rejected file would count as loaded and block the next call.
    Unload();
    return 0;
}

int CVirtualMachineDebugLoader::ReleaseDebugInfo() {
    if (!IsLoaded())
        return 0;
    Unload();
    return 1;
}
