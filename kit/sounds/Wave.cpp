/*
 * Renders a wave's block of source lines into finished channels. RenderWave reads the head and
 * then feeds the lines one by one into a Mix, which holds the sound as a stereo pair until Finish
 * folds it to mono if need be, sets the peak and fades the end. The order of the lines counts: a
 * room echoes what the lines above it have added, and the lines share one Chance. Layers, notes
 * and echoes reach the mix through Mix::Add, which closes the loops.
 */
#include "kit/sounds/Wave.h"

#include "kit/sounds/Settings.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace kit {

namespace {

constexpr double LongestWave = 300;
constexpr double QuarterTurn = std::numbers::pi / 2;

// "A4" is 440 Hz. An "s" sharpens a note and a "b" flattens it: "Fs3", "Bb2".
std::optional<double> PitchOf(std::string_view note) {
    // A letter's place in this string is its distance from C in semitones. The dots stand for the
    // black keys.
    constexpr std::string_view Semitones = "C.D.EF.G.A.B";
    constexpr int A4 = 4 * 12 + 9;
    const std::string_view accidental = note.size() == 3 ? note.substr(1, 1) : "";
    // The length is checked first, as note[0] and back() need a character. The dot is refused
    // separately because the search would find it.
    if (note.size() != 2 + accidental.size() || note[0] == '.' || Semitones.find(note[0]) == Semitones.npos ||
        note.back() < '0' || note.back() > '8' ||
        (accidental != "" && accidental != "s" && accidental != "b"))
        return std::nullopt;
    // "Fs3" gives 3 * 12 + 5 + 1 = 42, which is 15 semitones below A4, or 185 Hz.
    const int semitone = (note.back() - '0') * 12 + static_cast<int>(Semitones.find(note[0])) +
                         (accidental == "s") - (accidental == "b");
    return 440 * std::exp2((semitone - A4) / 12.0);
}

// Where and how loudly a layer is put into the mix.
struct Placing {
    double start = 0;
    // This is a factor and not in decibels.
    double gain = 1;
    double pan = 0;
    double pitch = 440;
};

class Mix {
public:
    // `take` counts from 0. Its file name seeds the chance, so the takes differ, and the tuning is
    // spread evenly over them: three takes with a vary of 0.06 get 0.94, 1 and 1.06. The head is
    // kept by reference and must outlive the mix.
    Mix(const WaveHead& head, int take)
        : m_head(head)
        , m_chance(head.FileNames().at(take))
        , m_tuning(head.takes > 1 ? 1 + head.vary * (2.0 * take / (head.takes - 1) - 1) : 1)
        , m_sound{Signal(SamplesIn(head.seconds)), Signal(SamplesIn(head.seconds))} {}

    void AddLayer(const SoundLayer& layer, const Placing& placing);
    void AddNotes(const SourceLine& line, const Instruments& instruments);
    void AddRoom(const SourceLine& line);
    std::vector<Signal> Finish(const SourcePlace& place);

private:
    Signal RenderBed(const SoundLayer& layer, double pitch);
    void Add(int channel, const Signal& signal, double start, double gain);

    const WaveHead& m_head;
    Chance m_chance;
    double m_tuning;
    Stereo m_sound;
};

// What runs past the end of a loop comes in again at its beginning, so the loop has no seam.
void Mix::Add(int channel, const Signal& signal, double start, double gain) {
    Signal& sound = m_sound[channel];
    size_t place = SamplesIn(start);
    for (const float sample : signal) {
        if (place >= sound.size() && !m_head.loops)
            return;
        // In a loop of 1 second, a signal of 0.3 seconds that starts at 0.9 has its last 0.2
        // seconds at the beginning. A start behind the end is folded back in the same way.
        if (place >= sound.size())
            place %= sound.size();
        sound[place++] += sample * gain;
    }
}

// In a loop a bed is longer than the wave, and its end fades over into its beginning at a constant power.
Signal Mix::RenderBed(const SoundLayer& layer, double pitch) {
    // A loop of 4 seconds gets an overlap of 1 second, and from 8 seconds on it stays at 2.
    const double overlap = m_head.loops ? std::min(2.0, m_head.seconds / 4) : 0;
    Signal signal = layer.Render(m_chance, m_head.seconds + overlap, pitch, m_tuning);
    const size_t length = m_sound[0].size();
    // The two ends are only faded here, and Add then lays the tail over the beginning. The squares
    // of sine and cosine add up to 1, which keeps the power even. A signal no longer than the wave
    // is left as it is.
    for (size_t i = 0; length + i < signal.size(); ++i) {
        const double angle = QuarterTurn * i / (signal.size() - length);
        signal[i] *= std::sin(angle);
        signal[length + i] *= std::cos(angle);
    }
    return signal;
}

void Mix::AddLayer(const SoundLayer& layer, const Placing& placing) {
    const auto render = [&] {
        return layer.IsBed() ? RenderBed(layer, placing.pitch)
                             : layer.Render(m_chance, layer.Seconds(), placing.pitch, m_tuning);
    };
    // A noise without a place is another one for each ear, which makes it wide.
    const bool wide = m_head.stereo && !layer.pan && layer.source != SoundLayer::Source::Tone;
    // A pan of 0 gives an eighth of a turn, where both ears get 0.71, and -1 gives the left ear
    // alone. The squares of the two gains add up to 1, so a sound keeps its power wherever it
    // stands.
    const double angle = QuarterTurn * (std::clamp(layer.pan.value_or(0) + placing.pan, -1.0, 1.0) + 1) / 2;
    for (const double start : layer.starts) {
        const Signal signal = render();
        Add(0, signal, placing.start + start, placing.gain * std::cos(angle));
        Add(1, wide ? render() : signal, placing.start + start, placing.gain * std::sin(angle));
    }
}

void Mix::AddNotes(const SourceLine& line, const Instruments& instruments) {
    const SoundSettings settings(line, {"at", "step", "gain", "pan", "loose"});
    const std::vector<std::string>& words = settings.Words();
    if (words.size() < 2)
        line.Fail("play needs an instrument and notes");
    if (!instruments.contains(words[0]))
        line.Fail("there is no instrument " + words[0]);
    const double step = settings.Number("step", 1, 0, LongestWave), loose = settings.Number("loose", 0, 0, 1);
    const double gain = settings.Number("gain", 0, -90, 30), pan = settings.Number("pan", 0, -1, 1);
    // At its loosest a note comes up to 0.05 seconds late and 6 dB softer. It is never early, so
    // its start can't fall below 0.
    constexpr double LoosestSeconds = 0.05, LoosestDecibels = 6;
    for (const double start :
         settings.Has("at") ? settings.Numbers("at", 0, LongestWave) : std::vector{0.0}) {
        for (size_t i = 1; i < words.size(); ++i) {
            // A rest still takes up its step: with at=2 and step=0.5, "A4 - C5" sounds at 2 and at
            // 3 seconds.
            if (words[i] == "-")
                continue;
            const auto pitch = PitchOf(words[i]);
            if (!pitch)
                line.Fail(words[i] + " is no note");
            // The looseness is drawn once for a note, so the layers of the instrument stay
            // together.
            const Placing placing{start + (i - 1) * step + m_chance.Between(0, loose * LoosestSeconds),
                                  FromDecibels(gain - m_chance.Between(0, loose * LoosestDecibels)), pan,
                                  *pitch};
            for (const SoundLayer& layer : instruments.at(words[0]))
                AddLayer(layer, placing);
        }
    }
}

void Mix::AddRoom(const SourceLine& line) {
    const SoundSettings settings(line, {"decay", "gain"});
    settings.ExpectWords(0);
    const Stereo echo = Reverberate(m_sound, settings.Number("decay", 1.5, 0.1, 20));
    const double strength = RootMeanSquare(echo[0]) + RootMeanSquare(echo[1]);
    if (strength == 0)
        line.Fail("there is no sound above this line");
    // The echo is measured against the sound it comes from. If that has a strength of 0.2, the
    // echo one of 0.05, and the setting is -20 dB, the factor is 0.1 * 0.2 / 0.05 = 0.4. It is
    // worked out before Add changes m_sound.
    const double gain = FromDecibels(settings.Number("gain", -10, -90, 30)) *
                        (RootMeanSquare(m_sound[0]) + RootMeanSquare(m_sound[1])) / strength;
    for (const int channel : {0, 1})
        Add(channel, echo[channel], 0, gain);
}

std::vector<Signal> Mix::Finish(const SourcePlace& place) {
    std::vector<Signal> channels(m_sound.begin(), m_sound.end());
    if (!m_head.stereo) {
        std::ranges::transform(channels[0], channels[1], channels[0].begin(), std::plus());
        channels.pop_back();
    }
    // One peak and one gain for both channels keep the balance between the ears. The peak is taken
    // after the fold to mono, as the sum can be louder than either channel.
    const double peak = std::max(Peak(channels.front()), Peak(channels.back()));
    if (peak == 0)
        place.Fail("the wave is silent");
    // The last tenth of a wave that ends fades out, so that nothing is cut off with a click.
    Curve gain{std::vector(11, FromDecibels(m_head.peak) / peak)};
    // A loop keeps its full gain to the end, as a fade would leave a gap at the seam.
    if (!m_head.loops)
        gain.points.back() = 0;
    for (Signal& channel : channels)
        Amplify(channel, gain);
    return channels;
}

} // namespace

WaveHead::WaveHead(const SourceLine& line) {
    SoundSettings settings(line, {"length", "peak", "takes", "vary"});
    // The flags are taken out first, so that the name alone is left for ExpectWords.
    loops = settings.TakeWord("loop");
    stereo = settings.TakeWord("stereo");
    settings.ExpectWords(1);
    name = LowerCase(settings.Words()[0]);
    // Without this check the default of 0 below would go through, since Number holds a given value
    // to the limits but not the default.
    if (!settings.Has("length"))
        line.Fail("a wave needs a length");
    seconds = settings.Number("length", 0, 0.01, LongestWave);
    peak = settings.Number("peak", -3, -60, 0);
    // A fraction is cut off, so 2.7 becomes 2 takes.
    takes = static_cast<int>(settings.Number("takes", 1, 1, 9));
    vary = settings.Number("vary", 0.06, 0, 0.5);
}

// A single take bears the plain name, and three are called name_1 to name_3. Mix seeds its chance
// with these names, so renaming a wave changes its random numbers.
std::vector<std::string> WaveHead::FileNames() const {
    std::vector<std::string> names;
    for (int take = 1; take <= takes; ++take)
        names.push_back(takes == 1 ? name : name + '_' + std::to_string(take));
    return names;
}

std::vector<SoundLayer> ReadInstrument(const SourceLine& block) {
    std::vector<SoundLayer> layers;
    for (const SourceLine& line : block.children) {
        const auto layer = SoundLayer::Read(line);
        // A bed is rendered for the length of a whole wave, so it can't be struck as a note.
        if (!layer || layer->IsBed())
            line.Fail("an instrument is made of tones, noises and crackles that decay");
        layers.push_back(*layer);
    }
    return layers;
}

std::vector<Signal> RenderWave(const SourceLine& block, const Instruments& instruments, int take) {
    const WaveHead head(block);
    Mix mix(head, take);
    for (const SourceLine& line : block.children) {
        if (const auto layer = SoundLayer::Read(line)) {
            // A layer that stands in the wave itself has no note to follow, as it gets the default
            // Placing below.
            if (layer->followsNote)
                line.Fail("only the tones of an instrument have a ratio");
            mix.AddLayer(*layer, {});
        } else if (line.Word(0) == "play") {
            mix.AddNotes(line, instruments);
        } else if (line.Word(0) == "room") {
            mix.AddRoom(line);
        } else {
            line.Fail("a wave has no " + line.Word(0));
        }
    }
    return mix.Finish(block);
}

} // namespace kit
