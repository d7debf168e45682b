/*
 * Makes signals, shapes them and writes them out as WAV. The generators fill a new signal from a
 * Chance or a Curve, while Filter and Amplify change one in place. Moving frequencies and gains
 * pass through AlongCurve, which hands the signal stretch by stretch to the caller's work. What
 * has to live on between the stretches, such as a phase or a filter's state, is therefore kept
 * outside that work.
 */
#include "kit/sounds/Signals.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <tuple>

namespace kit {

namespace {

using std::numbers::pi;

// Curves are looked at once in this many samples.
constexpr size_t ControlStep = 16;

// Calls `work(value, first, end)` for each short stretch of a signal, with the curve's value there.
template <class Work>
void AlongCurve(const Curve& curve, size_t length, Work work) {
    // The last stretch is cut at the end of the signal, and an empty signal gets no call.
    for (size_t first = 0; first < length; first += ControlStep)
        work(curve.At(static_cast<double>(first) / length), first, std::min(first + ControlStep, length));
}

double RadiansPerSample(double frequency) {
    // This limit of 19845 Hz stays below half the sample rate, where the tangent in Filter would
    // run to infinity.
    constexpr double Highest = 0.45 * SampleRate;
    return 2 * pi * std::min(frequency, Highest) / SampleRate;
}

// One of the reverb's delays, which loses high tones sooner than low ones.
class Delay {
public:
    // One pass costs the delay's share of 60 dB: 4211 samples last 0.095 seconds, so with a decay
    // of 1.5 seconds a pass costs 3.8 dB.
    Delay(size_t length, double seconds)
        : m_samples(length)
        , m_gain(FromDecibels(-60.0 * length / SampleRate / seconds)) {}

    // For each sample, Out comes before In: it reads the oldest sample, which In then replaces
    // before moving on. Out also advances the smoothing, so it is called once per sample.
    float Out() {
        constexpr float Brightness = 0.6f;
        m_smooth += Brightness * (m_samples[m_next] - m_smooth);
        return m_smooth * m_gain;
    }
    void In(float sample) {
        m_samples[m_next] = sample;
        m_next = (m_next + 1) % m_samples.size();
    }

private:
    Signal m_samples;
    float m_gain;
    float m_smooth = 0;
    size_t m_next = 0;
};

// Spreads each value over all, keeping their energy (a Hadamard matrix).
template <size_t count>
void Scatter(std::array<float, count>& values) {
    // The count has to be a power of two. A round joins values that lie `span` apart: {1, 0, 0, 0}
    // becomes {1, 1, 0, 0} and then {1, 1, 1, 1}, and the division below leaves four halves, with
    // the energy of the single 1.
    for (size_t span = 1; span < count; span *= 2)
        for (size_t i = 0; i < count; ++i)
            if (!(i & span))
                std::tie(values[i], values[i + span]) =
                    std::pair(values[i] + values[i + span], values[i] - values[i + span]);
    for (float& value : values)
        value /= std::sqrt(static_cast<float>(count));
}

} // namespace

size_t SamplesIn(double seconds) {
    return static_cast<size_t>(std::llround(seconds * SampleRate));
}

double FromDecibels(double decibels) {
    // These are decibels of amplitude: 20 of them are a factor of 10, and -6 is about one half.
    return std::pow(10, decibels / 20);
}

Chance::Chance(std::string_view seed) {
    std::seed_seq sequence(seed.begin(), seed.end());
    m_engine.seed(sequence);
}

double Chance::Between(double lowest, double highest) {
    // A call takes exactly one number from the engine, so adding, dropping or moving a call
    // changes what the later ones get. Both limits can come up.
    return std::lerp(lowest, highest, static_cast<double>(m_engine()) / std::mt19937::max());
}

double Curve::At(double part) const {
    // A curve needs at least one point, as size() - 1 would wrap around without any. At part 1 the
    // place is the last point itself, and the min keeps `after` inside.
    const double place = part * (points.size() - 1);
    const size_t before = static_cast<size_t>(place), after = std::min(before + 1, points.size() - 1);
    const double rest = place - before;
    // This weight is flat at both ends, so the curve has no corners at its points. A quarter of
    // the way it is 0.16.
    return std::lerp(points[before], points[after], rest * rest * (3 - 2 * rest));
}

Curve RandomCurve(Chance& chance, double seconds, double rate) {
    // The two extra points give even the shortest curve a beginning and an end.
    Curve curve{std::vector<double>(static_cast<size_t>(seconds * rate) + 2)};
    std::ranges::generate(curve.points, [&] { return chance.Between(-1, 1); });
    return curve;
}

Signal WhiteNoise(Chance& chance, size_t length) {
    Signal signal(length);
    std::ranges::generate(signal, [&] { return chance.Between(-1, 1); });
    return signal;
}

Signal Crackle(Chance& chance, size_t length, double rate) {
    Signal signal(length);
    // A sample becomes a click with a chance of rate / SampleRate. The cube turns a strength of
    // 0.5 into 0.125 and keeps its sign.
    for (float& sample : signal)
        if (chance.Between(0, SampleRate) < rate)
            sample = std::pow(chance.Between(-1, 1), 3);
    return signal;
}

Signal Sine(const Curve& frequency, size_t length) {
    Signal signal(length);
    double phase = 0;
    AlongCurve(frequency, length, [&](double value, size_t first, size_t end) {
        const double step = RadiansPerSample(value);
        for (size_t i = first; i < end; ++i, phase += step)
            signal[i] = std::sin(static_cast<float>(phase));
        // Wrapping keeps the phase small, as the float handed to the sine gets coarser when it
        // grows.
        phase = std::fmod(phase, 2 * pi);
    });
    return signal;
}

// This is a state-variable filter in its trapezoidal form, which stays stable while its frequency moves.
void Filter(Signal& signal, FilterKind kind, const Curve& frequency, double sharpness) {
    const double damping = 1 / sharpness;
    double bandState = 0, lowState = 0;
    AlongCurve(frequency, signal.size(), [&](double value, size_t first, size_t end) {
        const double gain = std::tan(RadiansPerSample(value) / 2);
        // The band and low outputs of a sample depend on each other, and this factor solves both
        // at once, without a sample's delay between them.
        const double scale = 1 / (1 + gain * (gain + damping));
        for (size_t i = first; i < end; ++i) {
            const double band = scale * (bandState + gain * (signal[i] - lowState));
            const double low = lowState + gain * band;
            const double high = signal[i] - damping * band - low;
            bandState = 2 * band - bandState;
            lowState = 2 * low - lowState;
            // At its centre the band is louder by the sharpness, and the damping takes that back:
            // 5 * 0.2 = 1.
            signal[i] = kind == FilterKind::Low ? low : kind == FilterKind::Band ? band * damping : high;
        }
    });
}

void Amplify(Signal& signal, const Curve& gain) {
    AlongCurve(gain, signal.size(), [&](double value, size_t first, size_t end) {
        // The gain glides through the stretch, as steps in it would be heard as a buzz.
        const double step = (gain.At(static_cast<double>(end) / signal.size()) - value) / (end - first);
        for (size_t i = first; i < end; ++i, value += step)
            signal[i] *= value;
    });
}

double Peak(const Signal& signal) {
    return std::accumulate(signal.begin(), signal.end(), 0.0f,
                           [](float peak, float sample) { return std::max(peak, std::abs(sample)); });
}

// The signal must not be empty. Starting from 0.0 makes the sum run in double.
double RootMeanSquare(const Signal& signal) {
    return std::sqrt(std::inner_product(signal.begin(), signal.end(), signal.begin(), 0.0) / signal.size());
}

// A network of delays that feed one another. Their lengths are primes, so that no echoes coincide.
Stereo Reverberate(const Stereo& sound, double seconds) {
    constexpr std::array<size_t, 16> Lengths = {887,  1031, 1187, 1327, 1499, 1669, 1861, 2053,
                                                2273, 2503, 2741, 2999, 3271, 3559, 3877, 4211};
    constexpr float Share = 0.25f;
    std::vector<Delay> delays;
    for (const size_t length : Lengths)
        delays.emplace_back(length, seconds);

    const size_t length = sound[0].size() + SamplesIn(seconds);
    Stereo echo{Signal(length), Signal(length)};
    for (size_t i = 0; i < length; ++i) {
        std::array<float, Lengths.size()> values;
        for (size_t line = 0; line < delays.size(); ++line) {
            // The delays are all read before one is written, since each input below is a mixture
            // of all the outputs.
            values[line] = delays[line].Out();
            echo[line % 2][i] += (line & 2 ? -Share : Share) * values[line];
        }
        Scatter(values);
        // Once the sound is over, the delays are fed with their own output alone and ring out. The
        // first channel's size is used for both, so they must be equally long.
        for (size_t line = 0; line < delays.size(); ++line)
            delays[line].In(values[line] + (i < sound[0].size() ? sound[line % 2][i] : 0));
    }
    return echo;
}

Bytes WriteWav(std::span<const Signal> channels) {
    // The 36 bytes are 4 for "WAVE", 8 + 16 for the format and 8 for the head of the data.
    constexpr size_t HeaderAfterSize = 36, FormatSize = 16, Pcm = 1, Bits = 16;
    const size_t frameSize = channels.size() * sizeof(int16_t), dataSize = channels[0].size() * frameSize;
    ByteWriter out;
    out.Text("RIFF").U32(HeaderAfterSize + dataSize).Text("WAVE");
    out.Text("fmt ")
        .U32(FormatSize)
        .U16(Pcm)
        .U16(channels.size())
        .U32(SampleRate)
        .U32(SampleRate * frameSize);
    out.U16(frameSize).U16(Bits).Text("data").U32(dataSize);
    std::vector<int16_t> samples;
    // The samples of one moment stand side by side, so the channels must be equally long. Without
    // the clamp, a loud sample wouldn't fit into 16 bits.
    for (size_t i = 0; i < channels[0].size(); ++i)
        for (const Signal& channel : channels)
            samples.push_back(
                static_cast<int16_t>(std::lround(std::clamp(channel[i], -1.0f, 1.0f) * INT16_MAX)));
    return out.Append(std::as_bytes(std::span(samples))).Take();
}

} // namespace kit
