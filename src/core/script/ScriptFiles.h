#pragma once

// The holders through which the script machine and its debugger read a script's files.

#include "core/resources/CResHelper.h"
#include "core/script/ScriptResources.h"

#include <memory>
#include <span>
#include <string_view>
#include <unordered_map>

// Lends out the bytes of one file at a time.
template <class T, RESTYPE type>
class ScriptFileHolder : public CResHelper<T, type> {
public:
    ~ScriptFileHolder() override { Unload(); }

    // False, and nothing bound, when there is no such file.
    bool Load(const CExoString& name) {
        Unload();
        this->SetResRef(CResRef(name));
        m_demanded = this->m_resource && this->m_resource->Demand();
        if (!m_demanded)
            Unload();
        return m_demanded;
    }

    void Unload() {
        if (m_demanded)
            this->m_resource->Release();
        m_demanded = false;
        this->SetResRef(CResRef());
    }

    bool IsLoaded() const { return m_demanded; }
    std::span<const char> GetBytes() const {
        return m_demanded ? this->m_resource->GetBytes() : std::span<const char>();
    }

private:
    bool m_demanded = false;
};

class CVirtualMachineFile : public CResHelper<CResNCS, RESTYPE_NCS> {
public:
    // 0, or the error why there is no such script. The file stays bound, but isn't held in memory.
    int ReadCode(const CResRef& name, std::shared_ptr<const ScriptCode>& code);
};

// Remembers the scripts that ran, so that their code needn't be read and translated again while the resource
// manager has room for it.
class CVirtualMachineCache {
public:
    // 0, or the error why there is no such script.
    int ReadCode(const CExoString& name, std::shared_ptr<const ScriptCode>& code);
    void ClearAllFiles() { m_files.clear(); }

private:
    struct Hash {
        size_t operator()(const CResRef& name) const {
            return std::hash<std::string_view>()({name.GetResRef(), CResRef::Length});
        }
    };
    std::unordered_map<CResRef, CVirtualMachineFile, Hash> m_files;
};

class CScriptSourceFile : public ScriptFileHolder<CResNSS, RESTYPE_NSS> {
public:
    static constexpr int NotFound = -44;

    // 0, with the text lent until UnloadScript, or NotFound. The text has no terminator.
    int LoadScript(const CExoString& name, char** text, uint32_t* size);
    void UnloadScript() { Unload(); }
};

class CVirtualMachineDebugLoader : public ScriptFileHolder<CResNDB, RESTYPE_NDB> {
public:
    // 1 when the information is there, has the right header, and nothing was loaded before.
    int DemandDebugInfo(const CExoString* name);
    int ReleaseDebugInfo();
};
