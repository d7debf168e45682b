/*
 * Turns a line of words into a soft voice on its vowels and the lip frames that go with it. The
 * words are cut into syllables, and a Score turns these into curves of pitch, loudness, resonances
 * and mouth, with one point for each control step. The sound and the lips are both read from that
 * one Score, which keeps them together in time. The sound starts as a buzz at the score's pitch,
 * is filtered at the vowels' resonances, then takes on the loudness and is brought to a fixed
 * peak.
 */
#include "kit/sounds/Murmur.h"

#include "kit/sounds/Settings.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace kit {

namespace {

constexpr double StepsPerSecond = 120;
constexpr double PeakDecibels = -3;

struct Vowel {
    char letter;
    double first, second; // resonances
    size_t mouthShape;
};

constexpr Vowel Vowels[] = {{'a', 700, 1200, 12}, {'e', 520, 1750, 9}, {'i', 360, 2000, 1},
                            {'y', 360, 2000, 1},  {'o', 500, 900, 2},  {'u', 370, 950, 6}};
// The mouth between two syllables.
constexpr Vowel Hum{'m', 270, 1100, 0};

const Vowel* FindVowel(char letter) {
    const Vowel* found = std::ranges::find(Vowels, letter, &Vowel::letter);
    return found == std::end(Vowels) ? nullptr : found;
}

struct Syllable {
    const Vowel* vowel;
    bool beginsWord;
    char mark = 0; // the punctuation that follows it
};

// Each run of vowels is a syllable, but for the silent "e" at the end of a word.
std::vector<Syllable> SyllablesOf(std::string_view words) {
    // The added space gives the last letter a successor, so the loop can look at text[i + 1]. The
    // loop stops before it and never visits it.
    const std::string text = LowerCase(std::string(words)) + ' ';
    std::vector<Syllable> syllables;
    bool beginsWord = true;
    for (size_t i = 0; i + 1 < text.size(); ++i) {
        const char letter = text[i];
        const Vowel* vowel = FindVowel(letter);
        // An "e" is silent if its word has a syllable already and no letter follows: "stone" has
        // one syllable, while the "e" of "the" counts.
        const bool isSilent =
            letter == 'e' && !beginsWord && !std::islower(static_cast<unsigned char>(text[i + 1]));
        // A vowel right behind another one belongs to the same syllable, so "rain" gives one
        // syllable, sung on its "a".
        if (vowel && !isSilent && (i == 0 || !FindVowel(text[i - 1])))
            syllables.push_back({vowel, std::exchange(beginsWord, false)});
        else if (letter == ' ')
            beginsWord = true;
        else if (std::string_view(",;:.!?").find(letter) != std::string_view::npos && !syllables.empty())
            syllables.back().mark = letter;
    }
    return syllables;
}

bool EndsSentence(const Syllable& syllable) {
    return syllable.mark == '.' || syllable.mark == '!' || syllable.mark == '?';
}

// What the throat and the mouth do, step by step.
class Score {
public:
    // The words alone seed the chance, so two voices stress the same syllables of a line.
    Score(const Voice& voice, std::string_view words)
        : m_voice(voice)
        , m_chance(words) {
        Rest(0.05);
        for (const Syllable& syllable : SyllablesOf(words))
            Sing(syllable);
        Rest(0.1);
    }

    double Seconds() const { return static_cast<double>(loudness.points.size()) / StepsPerSecond; }

    // Add gives these and mouthShapes one point at a time, so they stay equally long and an index
    // means the same moment in all of them.
    Curve pitch, loudness, first, second, opening, brows;
    std::vector<size_t> mouthShapes;

private:
    void Sing(const Syllable& syllable) {
        constexpr double Sinking = 0.07, Lowest = -0.4; // in lilts
        const bool stressed = syllable.beginsWord && m_chance.Between(0, 1) < 0.5;
        // At a pace of 5.5, an unstressed syllable lasts from 0.8 * 0.85 / 5.5 = 0.12 to 0.17
        // seconds, and one before punctuation nearly twice as long.
        const double seconds = m_chance.Between(0.8, 1.1) *
                               (syllable.mark ? 1.6
                                : stressed    ? 1.15
                                              : 0.85) /
                               m_voice.pace;
        // A question rises by 1.8 lilts, which are 5.4 semitones for a lilt of 3. The other ends
        // of a sentence fall, and a comma leaves the goal alone.
        const double ending = syllable.mark == '?' ? 1.8 : EndsSentence(syllable) ? -0.9 : 0;
        const double goal = m_level + (stressed ? 0.6 : 0) + m_chance.Between(-0.25, 0.25) + ending;
        const double strength = stressed ? 1 : m_chance.Between(0.6, 0.8);

        // Even the highest pace of 12 leaves 0.8 * 0.85 / 12 * 120 = 6 whole steps, so no syllable
        // is lost.
        const int steps = static_cast<int>(seconds * StepsPerSecond);
        for (int step = 0; step < steps; ++step) {
            const double part = (step + 0.5) / steps;
            const double open = std::sin(std::numbers::pi * part);
            // Within a phrase the voice hums on between the syllables.
            const bool bordersSilence = part < 0.5 ? m_resting : syllable.mark != 0;
            // The change from one border to the other comes in the middle, where `open` is close
            // to 1 and the hum hardly counts, so the loudness doesn't jump.
            const double hum = bordersSilence ? 0 : 0.2;
            // The tune covers 12% of the remaining way in a step and is carried over into the next
            // syllable, so it glides.
            m_tune = std::lerp(m_tune, goal, 0.12);
            Add(*syllable.vowel, open, std::lerp(hum, strength, open), std::max(m_tune - 0.5, 0.0));
        }
        // This stands behind the loop, which asks whether a rest came before, and ahead of the
        // Rest below, which sets it again.
        m_resting = false;
        // The level sinks from 0.4 and reaches its floor of -0.4 after twelve syllables.
        m_level = EndsSentence(syllable) ? OpeningLevel : std::max(m_level - Sinking, Lowest);
        if (syllable.mark)
            Rest((EndsSentence(syllable) ? 1.5 : 0.7) / m_voice.pace);
    }

    void Rest(double seconds) {
        for (int step = 0; step < seconds * StepsPerSecond; ++step)
            Add(Hum, 0, 0, 0);
        m_resting = true;
    }

    void Add(const Vowel& vowel, double open, double strength, double raisedBrows) {
        pitch.points.push_back(m_voice.pitch * std::exp2(m_tune * m_voice.lilt / 12));
        loudness.points.push_back(strength);
        first.points.push_back(std::lerp(Hum.first, vowel.first, open) * m_voice.throat);
        second.points.push_back(std::lerp(Hum.second, vowel.second, open) * m_voice.throat);
        opening.points.push_back(open * strength);
        brows.points.push_back(std::min(raisedBrows, 1.0) * open);
        mouthShapes.push_back(vowel.mouthShape);
    }

    static constexpr double OpeningLevel = 0.4;

    const Voice& m_voice;
    Chance m_chance;
    double m_level = OpeningLevel; // A sentence begins high, and sinks.
    double m_tune = 0;
    bool m_resting = true;
};

// A sawtooth with some breath, as the vocal folds make it.
Signal Buzz(const Score& score, double breath) {
    Chance chance("breath");
    Signal buzz = WhiteNoise(chance, SamplesIn(score.Seconds()));
    double phase = 0;
    for (size_t i = 0; i < buzz.size(); ++i) {
        // The phase counts turns from 0 to 1. Adding it up sample by sample keeps the sawtooth
        // unbroken while the pitch moves.
        phase = std::fmod(phase + score.pitch.At(static_cast<double>(i) / buzz.size()) / SampleRate, 1.0);
        buzz[i] = static_cast<float>(std::lerp(2 * phase - 1, static_cast<double>(buzz[i]), breath));
    }
    return buzz;
}

Signal SoundOf(const Score& score, const Voice& voice) {
    constexpr double SoftAbove = 1900;
    const Signal buzz = Buzz(score, voice.breath);
    Signal sound = buzz, upper = buzz, chest = buzz;
    Filter(sound, FilterKind::Band, score.first, 5);
    Filter(upper, FilterKind::Band, score.second, 8);
    // A curve with a single point is constant, so this filter stands still while the two above
    // follow the vowels.
    Filter(chest, FilterKind::Low, {{voice.pitch * 1.5}}, 0.7);
    for (size_t i = 0; i < sound.size(); ++i)
        sound[i] += 0.7f * upper[i] + 0.25f * chest[i];
    Filter(sound, FilterKind::Low, {{SoftAbove * voice.throat}}, 0.7);
    Amplify(sound, score.loudness);
    Amplify(sound, {{FromDecibels(PeakDecibels) / Peak(sound)}});
    return sound;
}

std::vector<LipFrame> LipsOf(const Score& score) {
    constexpr size_t Shut = 0, LeftBrow = 15, RightBrow = 16;
    // This comes to 120 / 30 = 4. The cast drops a remainder, so a frame rate that doesn't divide
    // the steps would let the lips drift away from the sound.
    constexpr auto StepsPerFrame = static_cast<size_t>(StepsPerSecond / Murmur::LipFramesPerSecond);
    std::vector<LipFrame> frames;
    for (size_t step = 0; step < score.mouthShapes.size(); step += StepsPerFrame) {
        LipFrame& frame = frames.emplace_back();
        frame[score.mouthShapes[step]] = static_cast<float>(score.opening.points[step]);
        // Shut is written second. In a rest the mouth shape is 0 as well, and the frame has to end
        // up with 1 there, not with the opening of 0.
        frame[Shut] = 1 - static_cast<float>(score.opening.points[step]);
        frame[LeftBrow] = frame[RightBrow] = static_cast<float>(score.brows.points[step]);
    }
    return frames;
}

} // namespace

Voice::Voice(const SourceLine& line) {
    if (line.Word(0) != "voice")
        line.Fail("\"voice\" is expected here");
    const SoundSettings settings(line, {"pitch", "throat", "pace", "lilt", "breath"});
    settings.ExpectWords(1);
    name = LowerCase(settings.Words()[0]);
    pitch = settings.Number("pitch", 130, 30, 600);
    throat = settings.Number("throat", 1, 0.4, 2);
    pace = settings.Number("pace", 5.5, 1, 12);
    lilt = settings.Number("lilt", 3, 0, 12);
    breath = settings.Number("breath", 0.15, 0, 1);
}

Murmur RenderMurmur(const Voice& voice, std::string_view words) {
    // Without a syllable the score would hold nothing but rests, and SoundOf would divide by a
    // peak of 0.
    if (SyllablesOf(words).empty())
        return {};
    const Score score(voice, words);
    return {SoundOf(score, voice), LipsOf(score)};
}

} // namespace kit
