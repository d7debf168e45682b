#pragma once

// The three text files that describe sounds: a bank's waves (NAME_xwb.txt), its sounds and cues
// (NAME_xsb.txt), and the cue sheet, which tells for each cue of the game in which bank it lies.

#include "kit/Bytes.h"

#include <optional>

namespace kit {

struct BankSound {
    struct Range {
        float near; // Up to here the sound is at its loudest.
        float far;  // From here on it isn't played.
        float rollOff = 1;
    };

    std::string name;
    std::vector<std::string> waves; // of the same bank, chosen at random
    std::string category = "Effects";
    int volume = 0; // from -10000 to 0
    bool boosted = false;
    std::optional<Range> range; // only for a sound with a position
    bool loops = false;
    uint32_t repeatMilliseconds = 0;
    uint32_t delayMilliseconds = 0;
    // The music states that it plays for.
    int lowestState = 0;
    int highestState = 0;
};

// How music gets from one sound of its cue to another. An empty name means silence, or no via piece.
struct BankTransition {
    std::string from, to, via;
    uint32_t fadeInMilliseconds = 0;
    uint32_t fadeOutMilliseconds = 0;
};

struct BankCue {
    std::string name;
    std::vector<BankSound> variations; // played in turn
    std::vector<BankTransition> transitions;
};

struct SoundBank {
    std::string name;
    std::vector<BankCue> cues;
};

// The wave NAME must lie in BANK/NAME.ogg beside these two.
Bytes WriteWaveBank(const SoundBank& bank);
Bytes WriteSoundBank(const SoundBank& bank);

// The game looks for its music in the 55th bank of the sorted list. Names of banks that don't exist are put
// before the bank "musicbank" to bring it there.
Bytes WriteCueSheet(const std::vector<SoundBank>& banks);

} // namespace kit
