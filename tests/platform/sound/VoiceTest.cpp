/*
 * Tests voices by the sound they produce. In the tests built on Sounds nothing is mixed until
 * Measure asks for it, so time passes exactly as far as a test renders, and levels and positions
 * can be compared with numbers. The tones are computed here, which makes their level and length
 * known beforehand. Two tests stand outside that fixture: one needs playback to go on by itself
 * without a sound card, the other reads an encoded file from a mounted archive.
 */
#include "platform/sound/Voice.h"
#include "platform/sound/Rendering.h"
#include "platform/sound/SoundStream.h"

#include "platform/sound/MediaFiles.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cmath>
#include <functional>
#include <future>
#include <numbers>
#include <thread>
#include <vector>

using namespace PLX::Sound;

namespace {

constexpr double ToneLevel = 0.5;

struct Levels {
    double left;
    double right;
};

// A tone of full scale has the level 1.
Levels Measure(double seconds) {
    std::vector<float> samples(static_cast<size_t>(seconds * MixRate) * 2);
    Render(samples);
    double sums[2] = {};
    for (size_t i = 0; i < samples.size(); ++i)
        sums[i % 2] += samples[i] * samples[i];
    // Half of the samples belong to each side, and a sine's mean square is half its squared peak,
    // hence the 4. For 480 pairs of a full tone the sum is 240, and 240 * 4 / 960 gives 1.
    const auto level = [&](double sum) { return std::sqrt(sum * 4 / samples.size()); };
    return {level(sums[0]), level(sums[1])};
}

// Writes the same sample to each channel. A negative level turns the wave upside down, so that it
// cancels its counterpart.
std::shared_ptr<const SoundData> MakeTone(double seconds, int channels, double level) {
    auto data = std::make_shared<SoundData>();
    data->channels = channels;
    for (int i = 0; i < seconds * data->rate; ++i) {
        const double sample = level * std::sin(2 * std::numbers::pi * 441 * i / data->rate);
        data->samples.insert(data->samples.end(), channels,
                             static_cast<int16_t>(std::lround(sample * 32767)));
    }
    return data;
}

std::unique_ptr<SoundStream> Tone(double seconds, int channels = 1) {
    return OpenSoundData(MakeTone(seconds, channels, ToneLevel));
}

class Sounds : public testing::Test {
protected:
    // From here on sounds advance only through Render, which Measure calls.
    Sounds() { RenderByHand(); }
};

} // namespace

TEST_F(Sounds, AreHeardAsLoudAndFromWhereTheyAreSet) {
    constexpr double Ahead = 0.6; // A sound in the middle is shared between the speakers.
    // One at the side of the room also reaches the other ear, 12 dB quieter.
    constexpr double Near = 0.85, Across = 0.22;
    const struct {
        const char* name;
        int channels;
        std::function<void(Voice&)> set;
        Levels expected;
    } cases[] = {
        {"stereo as it is", 2, [](Voice&) {}, {1, 1}},
        {"half as loud", 2, [](Voice& voice) { voice.SetGain(0.5f); }, {0.5, 0.5}},
        {"panned left", 1, [](Voice& voice) { voice.SetPan(-1); }, {1, 0}},
        {"stereo panned right", 2, [](Voice& voice) { voice.SetPan(1); }, {0, 1}},
        {"at the left",
         1,
         [](Voice& voice) {
             // One metre to the left, as the listener looks along x and y grows to the left. That
             // is nearer than the distance 2, so nothing is lost.
             voice.SetPosition({5, 11, 0});
         },
         {Near, Across}},
        {"ahead",
         1,
         [](Voice& voice) {
             voice.SetPosition({6, 10, 0});
         },
         {Ahead, Ahead}},
        {"far at the right",
         1,
         [](Voice& voice) {
             // Ten away to the right, and 2 / 10 gives the factor 0.2.
             voice.SetPosition({5, 0, 0});
         },
         {0.2 * Across, 0.2 * Near}},
        {"beyond the farthest",
         2,
         [](Voice& voice) {
             // A thousand away, but the loss stops at the farthest distance: 2 / 100 gives 0.02.
             voice.SetPosition({5, -990, 0});
         },
         {0.02 * Across, 0.02 * Near}},
        {"muffled", 2, [](Voice& voice) { voice.SetEcho(0.25f, 0); }, {0.25, 0.25}},
    };
    SetListener({.position = {5, 10, 0}, .front = {1, 0, 0}});
    for (const auto& [name, channels, set, expected] : cases) {
        SCOPED_TRACE(name);
        Voice voice;
        // Up to 2 a sound keeps its full level, beyond that it falls as 2 / distance, and past 100
        // it falls no further.
        voice.SetDistances(2, 100);
        set(voice);
        voice.Play(Tone(1, channels));
        // The first tenth of a second is rendered but not judged, so only the settled level
        // counts.
        Measure(0.1);
        const Levels levels = Measure(0.5);
        EXPECT_NEAR(levels.left, expected.left * ToneLevel, 0.005);
        EXPECT_NEAR(levels.right, expected.right * ToneLevel, 0.005);
    }
}

TEST_F(Sounds, TellWhenTheyHaveBeenHeardToTheEnd) {
    int ends = 0;
    Voice voice;
    voice.OnEnd([&] { ++ends; });

    // Starts after a quarter of a second, which the next line must find entirely silent.
    voice.Play(Tone(0.5), false, 0.25);
    EXPECT_EQ(Measure(0.25).left, 0);
    EXPECT_GT(Measure(0.4).left, 0.1);
    // The delay doesn't count as played. The next 0.2 seconds go beyond the tone's end, and the
    // count then stays at its length, 0.5.
    EXPECT_NEAR(voice.GetPlayedSeconds(), 0.4, 0.001);
    EXPECT_EQ(voice.GetState(), Voice::State::Playing);
    EXPECT_EQ(ends, 0);
    Measure(0.2);
    EXPECT_EQ(voice.GetState(), Voice::State::Done);
    EXPECT_EQ(ends, 1);
    EXPECT_NEAR(voice.GetPlayedSeconds(), 0.5, 0.001);

    voice.Play(Tone(0.5));
    Measure(0.1);
    voice.Stop();
    // Playing again counts from zero, and stopping keeps the count.
    EXPECT_NEAR(voice.GetPlayedSeconds(), 0.1, 0.001);
    // Lets a short tail after the stop pass before complete silence is demanded.
    Measure(0.01);
    EXPECT_EQ(Measure(0.1).left, 0);
    EXPECT_EQ(ends, 1) << "a sound that is stopped doesn't end";
}

TEST_F(Sounds, StandStillWhilePaused) {
    Voice voice;
    voice.SetPitch(2);
    voice.Play(Tone(2));
    Measure(0.5);
    voice.Pause(true);
    Measure(0.1);
    EXPECT_EQ(Measure(1).left, 0);
    // At double pitch, half a second of rendering uses up one second of the tone. The pause adds
    // nothing.
    EXPECT_NEAR(voice.GetPlayedSeconds(), 1, 0.01);
    voice.Pause(false);
    Measure(0.1);
    EXPECT_GT(Measure(0.2).left, 0.1);
    voice.Pause(false); // It plays already.
    // The 0.3 seconds since the pause used up another 0.6. The remaining 0.4 need 0.2 seconds, so
    // the next 0.3 reach the end.
    EXPECT_NEAR(voice.GetPlayedSeconds(), 1.6, 0.01);
    Measure(0.3);
    EXPECT_EQ(voice.GetState(), Voice::State::Done);
}

TEST_F(Sounds, LeaveAnEchoInTheRoom) {
    SetReverb({.decaySeconds = 3});
    // The round without echo goes first, as a tail from the other could ring into it.
    for (const float echo : {0.0f, 1.0f}) {
        Voice voice;
        voice.SetEcho(1, echo);
        voice.Play(Tone(0.5));
        Measure(0.6);
        // The tone is over by now, so whatever is heard comes from the room.
        EXPECT_EQ(Measure(0.2).left > 0.001, echo > 0);
    }
}

// The second voice plays what cancels the first one out, so a start or stop one sample apart would be heard.
TEST_F(Sounds, StartAndStopTogether) {
    const std::array sounds{MakeTone(0.3, 2, ToneLevel), MakeTone(0.3, 2, -ToneLevel)};
    std::atomic<bool> done = false;
    double loudest = 0;
    // Renders without a break while the main thread starts and stops the voices. Only this thread
    // touches the loudest level until it is joined.
    std::thread player([&] {
        while (!done)
            loudest = std::max(loudest, Measure(0.01).left);
    });
    for (int i = 0; i < 100; ++i) {
        Voice voices[2];
        {
            // Held until the end of the block, so both voices start between the same two samples.
            const Together together;
            for (int side : {0, 1})
                voices[side].Play(OpenSoundData(sounds[side]));
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        // Declared after the voices, so it is released before they are destroyed.
        const Together together;
        for (Voice& voice : voices)
            voice.Stop();
    }
    done = true;
    player.join();
    EXPECT_LT(loudest, 0.0001);
}

TEST(SilentSounds, GoOnWithoutASoundCard) {
    // SDL has no driver of this name, so no sound card can be opened.
    setenv("SDL_AUDIODRIVER", "none", 1);
    std::promise<void> end;
    // Declared after the promise and so destroyed before it, which keeps the callback's reference
    // valid.
    Voice voice;
    voice.OnEnd([&] { end.set_value(); });
    voice.Play(Tone(0.2));
    // Far longer than the tone's 0.2 seconds, so a slow machine passes and a sound that never ends
    // fails instead of hanging.
    ASSERT_EQ(end.get_future().wait_for(std::chrono::seconds(20)), std::future_status::ready);
    EXPECT_EQ(voice.GetState(), Voice::State::Done);
}

TEST(SoundFiles, PlayFromArchivesAndLoopWithoutAGap) {
    const MediaFiles media;
    const kit::Bytes file = media.Make("tone.ogg", "-f lavfi -i sine=441:d=1:r=44100 -ac 2 -c:a libvorbis");
    media.Mount({{"sounds/tone.ogg", file}});

    const auto whole = DecodeSound(file);
    ASSERT_TRUE(whole);
    EXPECT_EQ(whole->rate, 44100);
    EXPECT_EQ(whole->samples.size(), 2 * 44100u);

    // Written with a backslash and capitals, the name must still find "sounds/tone.ogg".
    const auto stream = OpenSoundFile("Sounds\\Tone.ogg");
    ASSERT_TRUE(stream);
    for (int round = 0; round < 3; ++round) {
        // Larger than the 88200 samples of the file, so one read has to deliver them all. Equal
        // rounds after each rewind show that nothing is added or lost at the seam.
        std::vector<int16_t> samples(100000);
        samples.resize(stream->Read(samples));
        EXPECT_EQ(samples, whole->samples);
        EXPECT_TRUE(stream->Rewind());
    }
    EXPECT_FALSE(OpenSoundFile("sounds/tone.ogg", 1));
    EXPECT_FALSE(OpenSoundFile("sounds/other.ogg"));
    EXPECT_FALSE(DecodeSound({}));
}
