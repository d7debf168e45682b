#pragma once

// The file that holds the campaign and the player: "save.sav" in the working folder, and the resource from
// which a new game starts. kit/compilers/Campaign.cpp describes its fields.

#include <cstdint>

namespace CampaignFile {
inline constexpr const char* Name = "save";
inline constexpr const char* Type = "SAV ";
inline constexpr char Player[] = "PlayerCreature";
// A file of a later version is refused.
inline constexpr uint32_t Version = 1;
} // namespace CampaignFile
