#pragma once

// How the hero is told of what he gains: sounds, floating numbers and icons.

#include "core/base/CExoLocString.h"
#include "game/hud/CPanelPlayerStatus.h"

class CCreature;

// The rows of the table of the sounds of gains that the code names. Items name further rows.
namespace GainSound {
enum : int { Experience = 1, Level = 4, Money = 10 };
}

// How long an icon stays that goes by itself.
inline constexpr float GainIconSeconds = 10;

// Each of these does nothing where its row or its panel is missing.
void PlayGainSound(int row);
void ShowGainIcon(PlayerStatus status, float seconds, int amount = 0);
void ShowExperienceGained(CCreature& creature, int amount);
void ShowLevelGained(CCreature& creature);

// The text with the number in place of its first custom token.
CExoString TextWithNumber(uint32_t strRef, int number);
// Adds a line without a speaker to the history of conversations.
void AddToHistory(const CExoLocString& line);
