#pragma once

// One layer of a sound: a noise, a crackle or a tone, through its filters and its envelope. README.md tells
// the settings.

#include "kit/SourceText.h"
#include "kit/sounds/Signals.h"

#include <optional>

namespace kit {

struct SoundLayer {
    // Nothing for a line that is no layer.
    static std::optional<SoundLayer> Read(const SourceLine& line);

    // A layer without an envelope is a bed, which lasts as long as its wave.
    bool IsBed() const { return attack + hold + decay == 0; }
    double Seconds() const { return attack + hold + decay; }

    // `pitch` is that of the note being played, and `tuning` multiplies all frequencies.
    Signal Render(Chance& chance, double seconds, double pitch, double tuning) const;

    enum class Source { Noise, Crackle, Tone };

    Source source;
    double rate;     // of a crackle
    Curve frequency; // of a tone, in hertz or as ratios to the note
    bool followsNote;
    double beat;
    Curve low, band, high;
    double sharpness;
    double attack, hold, decay;
    Curve swell;
    double driftDecibels, wanderOctaves, driftRate;
    double gain;
    std::optional<double> pan;
    std::vector<double> starts;
};

} // namespace kit
