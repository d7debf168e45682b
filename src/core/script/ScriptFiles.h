#pragma once

// The holders through which the script machine and its debugger read a script's files.

#include "core/base/CExoArrayList.h"
#include "core/resources/CResHelper.h"
#include "core/script/ScriptResources.h"

#include <span>

// "NCS V1.0" or "NDB V1.0".
bool HasScriptHeader(std::span<const char> file, const char* kind);

// Loads a script's byte code. Unload or the destructor gives it back.
class CVirtualMachineFile : public CResHelper<CResNCS, RESTYPE_NCS> {
public:
    ~CVirtualMachineFile() override { Unload(); }

    // The whole file. False without such a resource.
    bool Load(const CExoString& name, std::span<const char>& file);
    void Unload();
};

class CVirtualMachineCache {
public:
    ~CVirtualMachineCache() { ClearAllFiles(); }

    void AddFile(std::unique_ptr<CVirtualMachineFile> file) { m_files.Add(std::move(file)); }
    void ClearAllFiles();

private:
    CExoArrayList<std::unique_ptr<CVirtualMachineFile>> m_files;
};

class CScriptSourceFile : public CResHelper<CResNSS, RESTYPE_NSS> {
public:
    static constexpr int NotFound = -44;

    ~CScriptSourceFile() override { UnloadScript(); }

    // 0, with the text lent until UnloadScript, or NotFound. The text has no terminator.
    int LoadScript(const CExoString& name, char** text, uint32_t* size);
    void UnloadScript();
};

class CVirtualMachineDebugLoader : public CResHelper<CResNDB, RESTYPE_NDB> {
public:
    ~CVirtualMachineDebugLoader() override { ReleaseDebugInfo(); }

    // 1 when the information is there, has the right header, and nothing was loaded before.
    int DemandDebugInfo(const CExoString* name);
    int ReleaseDebugInfo();
    std::span<const char> GetDebugInfo() const;

private:
    int32_t m_loaded = 0;
};
