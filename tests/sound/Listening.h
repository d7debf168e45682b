#pragma once

// Runs the sound engine frame by frame on a clock of its own, and measures what it mixes.

#include "engine/FrameGlobals.h"
#include "platform/sound/Rendering.h"
#include "sound/CExoSound.h"

#include <cmath>
#include <complex>
#include <numbers>

struct Recording {
    static constexpr int Left = 0, Right = 1, Rate = PLX::Sound::MixRate;

    size_t Frames() const { return samples.size() / 2; }

    // The amplitude of one frequency. A window keeps other tones out of it.
    double Tone(double hertz, int channel = Left) const {
        constexpr double Turn = 2 * std::numbers::pi;
        std::complex<double> sum;
        for (size_t i = 0; i < Frames(); ++i)
            sum += samples[2 * i + channel] * (1 - std::cos(Turn * i / Frames())) *
                   std::polar(1.0, Turn * hertz * i / Rate);
        return 2 * std::abs(sum) / Frames();
    }

    double Strength(int channel = Left) const {
        double sum = 0;
        for (size_t i = 0; i < Frames(); ++i)
            sum += samples[2 * i + channel] * samples[2 * i + channel];
        return std::sqrt(sum / Frames());
    }

    std::vector<float> samples; // stereo
};

class Listening {
public:
    static constexpr double FrameSeconds = 0.02;

    // Without `byHand` the mixer and the clocks run by themselves, and Listen can't be used.
    explicit Listening(bool byHand = true) {
        if (!byHand)
            return;
        PLX::Sound::RenderByHand();
        DeltaT = FrameSeconds;
        g_soundHooks.tickCount = [] { return s_milliseconds; };
        g_soundHooks.worldTime = [] { return uint64_t{s_milliseconds}; };
    }
    ~Listening() { g_soundHooks = {}; }

    // Starts the engine as the game does, with all volumes at their highest.
    void StartEngine(bool withAudio = true) {
        sound.reset();
        sound = std::make_unique<CExoSound>();
        sound->SetSoundFXVolume(1);
        sound->SetVoiceVolume(1);
        if (withAudio)
            sound->StartAudio();
    }

    Recording Listen(double seconds, bool updating = true) {
        constexpr size_t FrameSamples = 2 * static_cast<size_t>(FrameSeconds * Recording::Rate);
        Recording heard{std::vector<float>(std::lround(seconds / FrameSeconds) * FrameSamples)};
        for (size_t next = 0; next < heard.samples.size(); next += FrameSamples) {
            if (updating)
                sound->Update(camera);
            PLX::Sound::Render(std::span(heard.samples).subspan(next, FrameSamples));
            s_milliseconds += FrameSeconds * 1000;
        }
        return heard;
    }

    // What is heard once the last change has settled.
    Recording Settled() {
        Listen(0.1);
        return Listen(0.1);
    }

    std::unique_ptr<CExoSound> sound;
    CZypCamera* camera = nullptr;

private:
    static inline uint32_t s_milliseconds = 0;
};
