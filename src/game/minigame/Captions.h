#pragma once

// What is said during a flight: texts of the talk table, with their voices.

#include <cstdint>
#include <optional>

class CMGObject;

inline constexpr uint32_t MGVictoryText = 119434;

struct MGCaption {
    uint32_t strRef = 0;
    float seconds = 0; // after which it goes by itself
    float opacity = 0; // of its backing, so that the words stay legible
};

// News of a gift stay until they can have been read. Of the captions that come meanwhile, the last one waits.
struct MGNews {
    float secondsLeft = 0;
    std::optional<MGCaption> waiting;
};

void ShowMGCaption(const MGCaption& caption);
void ShowMGNews(uint32_t strRef);
// Once a frame.
void UpdateMGNews(float dt);
// Once a frame: a caption, the charms and the bars grow faint while a ship, a foe, a shot or a gift is behind
// them. Bars that tell of lost health only do so for a ship, and a caption stays legible over all else.
void KeepMGFoesInSight(float dt);
// Whether the gift lies behind one of these, or so near that it seems to belong to it.
bool IsUnderMGPanel(const CMGObject& gift);

// A box that pauses the game until the player closes it.
void ShowMGMessage(uint32_t strRef, float opacity);

// What goes with the text of a victory: a fanfare, a short fade, and the end of all enemies and slow motion.
void CelebrateMGVictory();
