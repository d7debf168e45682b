#pragma once

// The one voice that speaks at a time, be it in a conversation or in passing. A new line cuts the last one
// off. Without sound, or without a recording, a line is silent and nothing else changes.

#include "core/base/CExoLocString.h"
#include "core/resources/CResRef.h"
#include "game/world/CObjectId.h"

namespace Speech {

// How long a reader needs for the text.
float ReadingSeconds(const CExoString& text);

// Plays the recording from the bank of that dialogue, or else the cue of that name, and moves the speaker's
// lips. False when nothing sounds.
bool Play(CObjectId speaker, const CResRef& dialogue, const CExoString& voice, bool alien);
bool IsPlaying();
// This is what CCampaign::StopLastConversationVO does.
void Stop();

} // namespace Speech
