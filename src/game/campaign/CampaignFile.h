#pragma once

// The file that holds the campaign and the player: "save.sav" in the working folder, and the resource from
// which a new game starts. kit/compilers/Campaign.cpp describes its fields.

#include <cstdint>

class CExoString;
class CResGFF;

// Reads the file of the campaign, or that of an area, from a folder that has its alias and a closing '\'.
bool ReadSavedFile(CResGFF& file, const CExoString& folder, const CExoString& name);

namespace CampaignFile {
inline constexpr const char* Name = "save";
inline constexpr const char* Type = "SAV ";
inline constexpr char Player[] = "PlayerCreature";
// A file of a later version is refused.
inline constexpr uint32_t Version = 1;
} // namespace CampaignFile
