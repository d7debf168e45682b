#pragma once

// What is said during a flight: texts of the talk table, with their voices.

#include <cstdint>

inline constexpr uint32_t MGVictoryText = 119434;

// The caption goes by itself after the time. The opacity is that of its backing, so that the words stay legible.
void ShowMGCaption(uint32_t strRef, float seconds, float opacity);

// A box that pauses the game until the player closes it.
void ShowMGMessage(uint32_t strRef, float opacity);

// What goes with the text of a victory: a fanfare, and the end of all enemies and of slow motion.
void CelebrateMGVictory();
