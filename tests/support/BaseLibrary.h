#pragma once

// What most tests above the platform need: a folder of its own as the current one, where the game's data
// lies, the standard aliases, and the base object. Assertions are gathered here instead of being shown.

#include "core/base/CExoBase.h"
#include "core/base/CIniParser.h"
#include "platform/files/Paths.h"
#include "platform/win32/Threads.h"
#include "support/TemporaryFolder.h"

#include <string>
#include <vector>

class BaseLibrary {
public:
    BaseLibrary() {
        static const bool prepared = (PLX::PrepareMainThread(), PLX::PLX_FileInit(), true);
        static_cast<void>(prepared);
        data.Enter();
        assertions.clear();
        g_pAssertionBox = [](char const* text) { assertions.push_back(text); };
        g_pExoBase = &m_base;
        CIniParser ini;
        m_base.LoadAliases(ini);
    }
    ~BaseLibrary() { g_pExoBase = nullptr; }
    BaseLibrary(const BaseLibrary&) = delete;
    BaseLibrary& operator=(const BaseLibrary&) = delete;

    TemporaryFolder data;
    static inline std::vector<std::string> assertions;

private:
    CExoBase m_base;
};
