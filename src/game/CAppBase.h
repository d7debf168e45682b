#pragma once

// The root of the game: starts its services in the order in which they build on each other, and owns them.
//
// One object lives as long as the game runs, on the main thread. The services themselves are reached through
// their own globals (g_pExoBase, g_pExoResMan) or through g_pAppBase.

#include "core/base/CExoBase.h"
#include "core/base/CIniParser.h"
#include "core/formats/CTlkTable.h"
#include "core/formats/CTwoDimArrays.h"
#include "core/resources/CExoResMan.h"
#include "core/script/CVirtualMachine.h"

class CAppBase {
public:
    CAppBase();
    ~CAppBase();
    CAppBase(const CAppBase&) = delete;
    CAppBase& operator=(const CAppBase&) = delete;

    // False when the game can't run; the player has been told why.
    bool StartServices();

    // Tells the player which file of the game's data can't be read. Always false.
    static bool ReportMissingData(const char* file);

    CIniParser m_debugIni;
    CTlkTable m_talkTable{m_debugIni};
    CExoBase m_base{&m_talkTable};
    CExoResMan m_resources;
    CTwoDimArrays m_rules;
    CVirtualMachine m_scripts;

private:
    bool OpenTalkTable();
};

extern CAppBase* g_pAppBase;
