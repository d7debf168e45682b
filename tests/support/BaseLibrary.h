#pragma once

// What most tests above the platform need: a folder of its own as the current one, where the game's data
// lies, the standard aliases, and the base object.

#include "core/base/CExoBase.h"
#include "core/base/CIniParser.h"
#include "platform/files/Paths.h"
#include "platform/win32/threads/Threads.h"
#include "support/Diagnostics.h"
#include "support/TemporaryFolder.h"

class BaseLibrary {
public:
    BaseLibrary() {
        static const bool prepared = (PLX::PrepareMainThread(), PLX::PLX_FileInit(), true);
        static_cast<void>(prepared);
        data.Enter();
        g_pExoBase = &m_base;
        CIniParser ini;
        m_base.LoadAliases(ini);
    }
    ~BaseLibrary() { g_pExoBase = nullptr; }
    BaseLibrary(const BaseLibrary&) = delete;
    BaseLibrary& operator=(const BaseLibrary&) = delete;

    TemporaryFolder data;

private:
    CExoBase m_base;
};
