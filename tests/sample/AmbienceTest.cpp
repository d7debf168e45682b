// The sample's baked sounds, played by the sound engine from an archive, as the game has them.

#include "platform/sound/SoundStream.h"
#include "sample/SampleFolders.h"
#include "sound/Listening.h"
#include "support/MountFolder.h"
#include "support/ResourceLibrary.h"

#include <gtest/gtest.h>

// googletest builds a new fixture for each test, so no test hears what another left playing. The
// folder is mounted before the engine starts, so that the sounds are in place by then.
class SampleSounds : public testing::Test, protected ResourceLibrary, protected Listening {
protected:
    void SetUp() override {
        MountFolder(SampleFiles() / "sound", data);
        StartEngine();
        // A fatal failure in SetUp keeps the test body from running, so the tests can use the
        // engine without checking it again.
        ASSERT_TRUE(sound->IsOn());
    }
};

TEST_F(SampleSounds, TheQuayIsNeverSilentAndNeverLoud) {
    CSoundCue sea, wind, bell, fire;
    EXPECT_EQ(sound->Play2DCue(&sea, "amb_sea"), CSoundBank::Started);
    EXPECT_EQ(sound->Play2DCue(&wind, "amb_wind"), CSoundBank::Started);
    EXPECT_EQ(sound->Play2DCue(&bell, "amb_far_bell"), CSoundBank::Started);
    EXPECT_EQ(sound->Play3DCue(&fire, "amb_lamp_fire", {6, 2, 2}), CSoundBank::Started);

    // The bell's D stands out of the noise.
    const Recording stroke = Listen(1);
    // The nearby 320 Hz measures the noise, so the comparison holds however loud the whole mix is.
    EXPECT_GT(stroke.Tone(293.66, Recording::Right), 4 * stroke.Tone(320, Recording::Right));
    // All loops come round in this time.
    for (int second = 1; second < 40; ++second) {
        // As plain strength, -45 dB is about 0.0056 and -22 dB about 0.079. The second heard for
        // the bell comes before these 39, which makes 40 in all.
        const double decibels = 20 * std::log10(Listen(1).Strength());
        EXPECT_GT(decibels, -45) << second;
        EXPECT_LT(decibels, -22) << second;
    }
    // A sound that ended at the close of its file instead of starting over would have stopped by
    // now.
    EXPECT_TRUE(sea.IsPlaying() && wind.IsPlaying() && bell.IsPlaying() && fire.IsPlaying());
}

// What has no range of its own would stay silent there.
TEST_F(SampleSounds, WhatTheGameGivesAPlaceIsHeardFromIt) {
    for (const char* name : {"amb_lamp_fire", "amb_rain", "vfx_fnf_enterfocus", "vfx_fnf_exitfocus"}) {
        CSoundCue cue;
        EXPECT_EQ(sound->Play3DCue(&cue, name, {0, 3, 0}), CSoundBank::Started) << name;
    }
}

TEST_F(SampleSounds, StepsBlowsAndTheMusicAreHeard) {
    for (const char* cue : {"step_stone", "step_wood", "cb_sw_pole1", "pole_blow"}) {
        sound->Play3DOneShotCue(cue, {0, 3, 0});
        EXPECT_GT(Listen(0.3).Strength(), 0.004) << cue;
        // The rest of the second lets the sound die down, so that the next cue is measured by
        // itself.
        Listen(0.7);
    }
    sound->InitMusic(0);
    Listen(3);
    EXPECT_GT(Listen(1).Strength(), 0.01);
}

TEST_F(SampleSounds, TheMusicHasAPieceForEachStateThatTheGameSets) {
    // The states follow one another in one engine. The three seconds that aren't measured leave
    // room for the change from the piece before.
    for (const uint16_t state :
         {MusicState::Combat, MusicState::SlowMode, MusicState::Minigame, MusicState::MinigameCombat}) {
        sound->SetMusicState(state, 0, 0);
        Listen(3);
        EXPECT_GT(Listen(1).Strength(), 0.01) << state;
    }
}

TEST_F(SampleSounds, LoopsHaveNoSeam) {
    const std::pair<const char*, int> loops[] = {
        {"quay/sea", 31}, {"quay/wind", 37}, {"quay/lamp_fire", 11}, {"musicbank/night", 72}};
    for (const auto& [name, seconds] : loops) {
        SCOPED_TRACE(name);
        const std::string file = ReadWholeFile(SampleFiles() / "sound" / (name + std::string(".ogg")));
        const auto wave = PLX::Sound::DecodeSound(std::as_bytes(std::span(file)));
        ASSERT_TRUE(wave);
        const int length = seconds * wave->rate;
        // The samples of the channels lie side by side, so the count is frames times channels. The
        // length has to be exact, because the wrapping below takes it as the place of the seam.
        ASSERT_EQ(std::ssize(wave->samples), length * wave->channels);

        // Frames count from the seam, in both directions.
        const auto at = [&](int frame) -> double {
            // This reads the first channel. Frame -1 becomes length - 1, the last one, and frame 0
            // is the first.
            return wave->samples[(frame + length) % length * wave->channels];
        };
        double largestStep = 0, before = 0, after = 0;
        // A quarter of a second on each side gives the measure. The step over the seam itself,
        // from -1 to 0, is left out, as it is what gets compared.
        for (int frame = 1; frame < wave->rate / 4; ++frame) {
            largestStep = std::max(
                {largestStep, std::abs(at(frame) - at(frame - 1)), std::abs(at(-frame) - at(-frame - 1))});
            before += at(-frame) * at(-frame);
            after += at(frame) * at(frame);
        }
        EXPECT_LE(std::abs(at(0) - at(-1)), largestStep);
        // The music strikes its first note at the seam, so it may rise more than it may fall.
        const double rise = 10 * std::log10(after / before);
        // The sums are of squares, hence 10 and not 20 before the logarithm. A rise of 6 dB is
        // about four times the energy, and 12 dB about sixteen times.
        EXPECT_GT(rise, -6);
        EXPECT_LT(rise, std::string_view(name).starts_with("music") ? 12 : 6);
    }
}
