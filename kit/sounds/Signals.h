#pragma once

// The building blocks of sounds: noises, tones, filters and a reverb. Times are in seconds, frequencies in
// hertz.

#include "kit/Bytes.h"

#include <array>
#include <random>

namespace kit {

inline constexpr int SampleRate = 44100;

using Signal = std::vector<float>;
using Stereo = std::array<Signal, 2>;

size_t SamplesIn(double seconds);
double FromDecibels(double decibels);

// The same numbers on every machine, which the standard distributions don't promise.
class Chance {
public:
    explicit Chance(std::string_view seed);
    double Between(double lowest, double highest);

private:
    std::mt19937 m_engine;
};

// A value that moves smoothly through its points, which are spread evenly over a signal.
struct Curve {
    // `part` runs from 0 to 1.
    double At(double part) const;

    std::vector<double> points;
};

// Wanders between -1 and 1, and finds a new goal about `rate` times a second.
Curve RandomCurve(Chance& chance, double seconds, double rate);

Signal WhiteNoise(Chance& chance, size_t length);
// Single clicks at random moments, `rate` in a second. Most are faint and a few are loud.
Signal Crackle(Chance& chance, size_t length, double rate);
Signal Sine(const Curve& frequency, size_t length);

enum class FilterKind { Low, Band, High };
// Two poles. A `sharpness` (Q) above 0.7 makes the filter ring.
void Filter(Signal& signal, FilterKind kind, const Curve& frequency, double sharpness);

void Amplify(Signal& signal, const Curve& gain);
double Peak(const Signal& signal);
double RootMeanSquare(const Signal& signal);

// The echo of a room alone, longer than the sound by the `seconds` in which it falls by 60 dB.
Stereo Reverberate(const Stereo& sound, double seconds);

// Sixteen bits, with one channel for each signal.
Bytes WriteWav(std::span<const Signal> channels);

} // namespace kit
