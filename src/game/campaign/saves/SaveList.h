#pragma once

// The names of saved games. A save is a folder under the alias "SAVE", and the folder's name is what the
// player sees. Names ignore case.

#include "core/base/CExoString.h"
#include "platform/win32/WindowsTypes.h"

#include <vector>

inline constexpr const char* SaveAlias = "SAVE:";
// The platform keeps this save in step with the cloud.
inline constexpr const char* CloudSaveName = "cloud save";
inline constexpr const char* MasterSavePrefix = "Msav";
inline constexpr const char* SaveArchiveFile = "save.sac";

struct SavedGame {
    CExoString name;
    uint32_t time; // see packFileTime
};

// Whether the name stands for one folder directly under the alias, and one that isn't hidden.
bool IsSaveName(const CExoString& name);
// A name for a folder, from any text: characters that a file system may refuse become '_', and a long text is
// cut. Empty for the texts "", "." and "..".
CExoString MakeSaveName(const CExoString& text);
bool IsMorvMasterSave(const CExoString& name);
bool SaveExists(const CExoString& name);

// Local time to the second, as a number that grows from the year 2006 to 2069.
uint32_t packFileTime(const FILETIME& time);
// All saves, the newest first unless `ascending`. Of folders whose names differ only in case, it has the one
// that this name leads to.
std::vector<SavedGame> ListSaves(bool ascending = false);
// The remembered save while its folder is there, else the newest one that isn't a master save, since a game
// can't go on from those. Empty when there is none.
CExoString FindMostRecentSave(const CExoString& remembered);

// The highest number that follows one of the prefixes, or that of master saves, in the name of a save.
int64_t GetHighestSaveNumber(const CExoString& prefix, const CExoString& autoSavePrefix);
// "PREFIX NUMBER DETAILS", with the next number, made safe. No save has this name yet.
CExoString MakeNewSaveName(const CExoString& prefix, const CExoString& autoSavePrefix,
                           const CExoString& details);
