/*
 * Reads one layer of a sound from a line of settings and renders it to samples. Rendering draws a
 * random drift, makes the source, filters it, levels it by its measured strength, and then applies
 * swell and envelope. The one drift curve first bends the frequencies and is then rewritten into
 * gains, so these steps can't be swapped. All randomness comes from the caller's chance, with the
 * drift drawn before the source.
 */
#include "kit/sounds/Layer.h"

#include "kit/sounds/Settings.h"

#include <algorithm>
#include <cmath>

namespace kit {

namespace {

// The first two bound frequencies in hertz, the last bounds times in seconds.
constexpr double Lowest = 10, Highest = 20000, Longest = 300;
constexpr double Flat = 0.707; // the sharpness of a filter that doesn't ring

// Follows the layer's curve, tuned, and moved by as many octaves as the drift says.
Curve Tuned(const Curve& curve, double tuning, const Curve& drift, double octaves) {
    constexpr size_t PointsPerGoal = 16;
    // Without octaves the curve's own points are enough. Otherwise it is sampled more finely than
    // the drift: 5 drift points give 80.
    const size_t count = octaves == 0 ? curve.points.size() : drift.points.size() * PointsPerGoal;
    Curve tuned;
    for (size_t i = 0; i < count; ++i) {
        const double part = count > 1 ? static_cast<double>(i) / (count - 1) : 0;
        // With one octave, a drift of 1 doubles the frequency and -1 halves it.
        tuned.points.push_back(curve.At(part) * tuning * std::exp2(octaves * drift.At(part)));
    }
    return tuned;
}

// Two tones a little apart swell and ebb against each other, as the sides of a bell do.
Signal BeatingTone(Curve frequency, double beat, size_t length) {
    constexpr float SecondShare = 0.3f;
    Signal signal = Sine(frequency, length);
    if (beat == 0)
        return signal;
    // The curve is a copy, so it can be shifted for the second tone. A beat of 3 puts that tone 3
    // Hz higher, which swells three times a second. With shares of 0.7 and 0.3 the ebb keeps 0.4
    // of the full strength.
    for (double& point : frequency.points)
        point += beat;
    std::ranges::transform(signal, Sine(frequency, length), signal.begin(),
                           [](float first, float second) { return std::lerp(first, second, SecondShare); });
    return signal;
}

// Rises, holds, and falls by 60 dB to nothing.
void ApplyEnvelope(Signal& signal, double attack, double hold, double decay) {
    constexpr double Floor = 0.001;
    // Without an attack the branch that divides by top isn't reached.
    const size_t top = SamplesIn(attack), fall = SamplesIn(attack + hold);
    const Curve rise{{0, 1}};
    // The factor for each sample that brings the level down to Floor after the decay time. Floor
    // is then subtracted, so the sound ends at zero instead of breaking off at 0.001.
    const double factor = decay > 0 ? std::pow(Floor, 1 / (decay * SampleRate)) : 1;
    double level = 1;
    for (size_t i = 0; i < signal.size(); ++i)
        if (i < top)
            signal[i] *= rise.At(static_cast<double>(i) / top);
        else if (i >= fall)
            signal[i] *= std::max((level *= factor) - Floor, 0.0);
}

} // namespace

std::optional<SoundLayer> SoundLayer::Read(const SourceLine& line) {
    const std::string& kind = line.Word(0);
    if (kind != "noise" && kind != "crackle" && kind != "tone")
        return std::nullopt;
    const SoundSettings settings(line,
                                 {"rate", "pitch", "ratio", "beat", "low", "band", "high", "q", "attack",
                                  "hold", "decay", "swell", "drift", "wander", "pace", "gain", "pan", "at"});
    settings.ExpectWords(0);
    // Equal answers mean that both are given or neither is.
    if (kind == "tone" && settings.Has("pitch") == settings.Has("ratio"))
        line.Fail("a tone needs either a pitch or a ratio");
    const bool followsNote = settings.Has("ratio");
    // A decay brings a default attack of a millisecond, which softens the start. Without a decay
    // the default stays 0, or a line that sets no envelope would no longer be a bed.
    return SoundLayer{
        .source = kind == "noise"  ? Source::Noise
                  : kind == "tone" ? Source::Tone
                                   : Source::Crackle,
        .rate = settings.Number("rate", 10, 0.1, SampleRate),
        .frequency = {followsNote ? settings.Numbers("ratio", 0.01, 100)
                                  : settings.Numbers("pitch", Lowest, Highest)},
        .followsNote = followsNote,
        .beat = settings.Number("beat", 0, 0, 50),
        .low = {settings.Numbers("low", Lowest, Highest)},
        .band = {settings.Numbers("band", Lowest, Highest)},
        .high = {settings.Numbers("high", Lowest, Highest)},
        .sharpness = settings.Number("q", 1, 0.1, 200),
        .attack = settings.Number("attack", settings.Has("decay") ? 0.001 : 0, 0, Longest),
        .hold = settings.Number("hold", 0, 0, Longest),
        .decay = settings.Number("decay", 0, 0, Longest),
        .swell = {settings.Numbers("swell", 0, 1)},
        .driftDecibels = settings.Number("drift", 0, 0, 40),
        .wanderOctaves = settings.Number("wander", 0, 0, 4),
        .driftRate = settings.Number("pace", 0.5, 0.01, 200),
        .gain = FromDecibels(settings.Number("gain", 0, -90, 30)),
        .pan = settings.Has("pan") ? std::optional(settings.Number("pan", 0, -1, 1)) : std::nullopt,
        .starts = settings.Has("at") ? settings.Numbers("at", 0, Longest) : std::vector{0.0},
    };
}

Signal SoundLayer::Render(Chance& chance, double seconds, double pitch, double tuning) const {
    const size_t length = std::max<size_t>(SamplesIn(seconds), 1);
    // One drift moves loudness and frequency together: a gust is both louder and higher.
    Curve drift = RandomCurve(chance, seconds, driftRate);
    // Holds the drift by reference, so it must not be called once the drift has been turned into
    // gains below.
    const auto tuned = [&](const Curve& curve, double factor) {
        return Tuned(curve, factor, drift, wanderOctaves);
    };

    // A ratio of 2 at a pitch of 440 gives 880 Hz before tuning. A tone with its own pitch ignores
    // the note.
    Signal signal = source == Source::Noise ? WhiteNoise(chance, length)
                    : source == Source::Crackle
                        ? Crackle(chance, length, rate)
                        : BeatingTone(tuned(frequency, followsNote ? pitch * tuning : tuning), beat, length);
    if (!high.points.empty())
        Filter(signal, FilterKind::High, tuned(high, tuning), Flat);
    if (!band.points.empty())
        Filter(signal, FilterKind::Band, tuned(band, tuning), sharpness);
    if (!low.points.empty())
        Filter(signal, FilterKind::Low, tuned(low, tuning), Flat);

    // Whatever its filters have taken, a layer is as strong as its gain says. A crackle counts by its loudest
    // click.
    const double strength = source == Source::Crackle ? Peak(signal) : RootMeanSquare(signal);
    // Turns each drift point into a gain: 0.5 with a drift of 6 dB adds 3 dB. A silent signal gets
    // 0 instead of a division by zero.
    for (double& point : drift.points)
        point = strength > 0 ? gain / strength * FromDecibels(point * driftDecibels) : 0;
    Amplify(signal, drift);
    if (!swell.points.empty())
        Amplify(signal, swell);
    // The envelope comes after the levelling, so a long quiet tail doesn't make the layer louder.
    if (!IsBed())
        ApplyEnvelope(signal, attack, hold, decay);
    return signal;
}

} // namespace kit
