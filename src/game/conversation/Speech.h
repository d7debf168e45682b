#pragma once

// The one voice that speaks at a time, be it in a conversation or in passing. A new line cuts the last one
// off, but what is said in passing is silent while the hero hears a line of his own talk. Without sound, or
// without a recording, a line is silent too, and nothing else changes.

#include "core/base/CExoLocString.h"
#include "core/resources/CResRef.h"
#include "game/world/CObjectId.h"

namespace Speech {

struct Line {
    CObjectId speaker;
    CExoLocString text;
    uint8_t gender = 0; // of the one who is spoken to
    // A recording of the dialogue's bank, a cue, or an entry of the speaker's sound set. Empty for the
    // recording that belongs to the text.
    CExoString voice;
    CResRef dialogue;
    bool alien = false; // The recording has no variant for a female player.
    // The hero hears it in his own talk.
    bool ofTalk = false;
};

struct Delivery {
    float seconds; // to hear it or to read it, whichever is longer; 0 for a line with neither words nor voice
    bool voiced;
};

// Loads the dialogue's bank of recordings, and lets go of the last one. False when it has none.
bool Prepare(const CResRef& dialogue);

// Plays the voice, and moves the speaker's lips.
Delivery Say(const Line& line);
// Also writes the line into the floating box, and gives its seconds. A line that has a voice is written out
// only with `show`, or when the player's options ask for it. Tokens speak of `listener`.
float SayInPassing(const Line& line, CObjectId listener, bool show);
// This is what CCampaign::StopLastConversationVO does.
void Stop();
// Whether the hero hears a line of his own talk at this moment.
bool IsTalkHeard();

} // namespace Speech
