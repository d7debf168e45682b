#pragma once

// The root of the base library. The game makes the one instance at its start and keeps it to the end;
// everybody reaches the path aliases, the timers, the talk table and the random numbers through g_pExoBase.

#include "core/base/CExoAliasList.h"
#include "core/base/CExoDebug.h"
#include "core/base/CExoString.h"
#include "core/base/CExoTimers.h"
#include "core/base/ResourceTypes.h"

class CIniParser;
class CTlkTable;
template <class T>
class CExoArrayList;

class CExoBase {
public:
    explicit CExoBase(CTlkTable* talkTable = nullptr);

    // "tga" for RESTYPE_TGA; empty for a number that is no type.
    static const CExoString& GetResourceExtension(RESTYPE type);

    // Ignores case. RESTYPE_NONE for an unknown extension.
    static RESTYPE GetResTypeFromExtension(const CExoString& extension);

    // Registers the standard aliases and makes the folders of the saves.
    void LoadAliases(CIniParser& ini);

    // Appends the lower-case names of the files of one type (RESTYPE_NONE: all) in an aliased folder, or of
    // its folders. Sorted lists stay sorted when they were before.
    void GetDirectoryList(CExoArrayList<CExoString>* list, const CExoString& directory, RESTYPE type,
                          int directories, int sorted);

    static void VerifyFolderExists(const CExoString& path, bool create, bool = false);

    // The next random number below n, or below 32,768 for an n of 0. The game's dice, names and scripts share
    // the seed, which is stored with a saved game.
    uint32_t Random(uint32_t n = 0);

    CExoDebug m_debug;
    CExoTimers m_timers;
    CExoAliasList m_aliasList;
    CTlkTable* m_pTalkTable; // not owned
    uint32_t m_nRandomSeed;
};

extern CExoBase* g_pExoBase;
