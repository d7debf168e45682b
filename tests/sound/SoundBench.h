#pragma once

// A small game's worth of banks, whose waves are tones that can be told apart by their pitch.

#include "kit/formats/SoundBank.h"
#include "sound/Listening.h"
#include "support/ResourceLibrary.h"

#include <gtest/gtest.h>

// The pitches of the waves "low", "middle" and "high". All last one second.
inline constexpr double Low = 300, Middle = 700, High = 1500;
inline constexpr double ToneAmplitude = 0.125;
// The amplitudes of a tone without a position, in either ear, at full volume.
inline constexpr double AsEffect = ToneAmplitude * 0.6, AsMusic = ToneAmplitude * 0.88,
                        AsSpeech = ToneAmplitude * 0.95;
inline constexpr double Inaudible = 0.001, Tolerance = 0.004;

class SoundBench : public testing::Test, protected ResourceLibrary, protected Listening {
protected:
    explicit SoundBench(bool byHand = true);

    // `folder` lies below the game's data and ends in '/'.
    void WriteBank(const std::string& folder, const kit::SoundBank& bank);
    // Leaves all banks and waves in a mounted archive alone.
    void MoveIntoArchive();
    // Adds the folder "resources", once the test has written to it.
    void AddResources() { resources.AddResourceDirectory("HD0:resources"); }
};

class GameSource : public CSoundSource {
public:
    explicit GameSource(Vector position = {0, 1, -0.5f}) { UpdatePosition(position); }
    int IsGameObject() override { return 1; }

    CSoundCue cue;
};

// Keeps two cues, as a creature does.
class SourceOfTwo : public GameSource {
public:
    using GameSource::GameSource;
    ~SourceOfTwo() override { CleanUp(); }

    void ForEachCue(const std::function<void(CSoundCue&)>& visit) override {
        visit(cue);
        visit(second);
    }
    void AddSoundCue(CSoundCue* added) override {
        added->m_nSlot = added == &second;
        m_pCurrentCue = added;
    }
    CSoundCue* GetSoundCue(uint32_t slot) override { return slot ? &second : &cue; }
    int GetCuesOutOfRangeMuted() override { return cue.m_bMuted || second.m_bMuted; }
    void StopAllCues(int keep) override {
        ForEachCue([&](CSoundCue& each) { StopCue(&each, !keep); });
    }
    void HandleMute(int inRange) override {
        ForEachCue([&](CSoundCue& each) { inRange ? UnMuteSoundCue(&each) : each.Mute(); });
    }

    CSoundCue second;
};
