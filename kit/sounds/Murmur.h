#pragma once

// Speech without words: a line's syllables, pauses and tune, sung softly on its vowels, and the lips for it.
//
// The voices stand in files NAME.voices, anywhere among the sources:
//
//     voice teveth pitch=96 throat=0.92 pace=4.6 lilt=2.5 breath=0.3
//
// `pitch` is in hertz and `pace` in syllables a second. `throat` multiplies the resonances: a large speaker
// has less than 1. `lilt` is how many semitones the tune moves, and `breath` the share of noise.

#include "kit/SourceText.h"
#include "kit/formats/LipSync.h"
#include "kit/sounds/Signals.h"

namespace kit {

struct Voice {
    explicit Voice(const SourceLine& line);

    std::string name;
    double pitch, throat, pace, lilt, breath;
};

struct Murmur {
    static constexpr int LipFramesPerSecond = 30;

    Signal sound;
    std::vector<LipFrame> lips;
};

// The same words give the same murmur. Words without a vowel give an empty one.
Murmur RenderMurmur(const Voice& voice, std::string_view words);

} // namespace kit
