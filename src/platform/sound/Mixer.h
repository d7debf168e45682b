#pragma once

// The one mixer behind all voices: OpenAL mixes into a buffer, and SDL carries that to the sound card.
//
// A thread keeps the voices supplied with samples. Where there is no sound card, it also takes the mixed
// sound away at the right pace.
//
// Locks are taken in this order: mixing, the list of voices, one voice.

#include "platform/sound/Room.h"

#include <AL/alc.h>

#include <atomic>
#include <cstdint>
#include <mutex>
#include <span>
#include <thread>
#include <vector>

namespace PLX::Sound {

class Voice;

class Mixer {
public:
    static Mixer& Get();
    // Call this before SDL ends, which has the sound card. Without a mixer it does nothing.
    static void ReleaseSpeakers();

    void Add(Voice& voice);
    // The mixer may still be supplying the voice, under its lock.
    void Remove(Voice& voice);

    void SetListener(const Listener& listener);
    void SetScales(const Scales& scales);
    void SetReverb(const Reverb& reverb);
    // The OpenAL effect slot for the reverb sends of all voices.
    unsigned GetReverbSlot() const { return m_reverbSlot; }
    // What is sent here is heard from ahead, wherever its source stands. 0 where OpenAL has no such effect.
    unsigned GetAheadSlot() const { return m_aheadSlot; }

    // Held while sound is mixed.
    std::recursive_mutex& GetMixing() { return m_mixing; }
    void Mix(std::span<float> samples);
    // Refills every voice's queue and delivers the end notifications.
    void Supply();

    static inline bool renderedByHand = false;

private:
    Mixer();
    bool OpenDevice();
    void OpenAheadSlot();
    bool OpenSpeakers();
    void ReopenLostSpeakers();
    void CloseSpeakers();
    void Close();
    void Run(std::stop_token stop);

    static inline std::atomic<bool> s_isMade = false;

    ALCdevice* m_device = nullptr;
    unsigned m_reverbSlot = 0;
    unsigned m_aheadSlot = 0;
    unsigned m_reverbEffect = 0;
    std::recursive_mutex m_mixing;
    std::mutex m_listing;
    std::vector<Voice*> m_voices;
    float m_rolloff = 1;
    uint32_t m_speakers = 0; // SDL's number of the opened sound card, 0 for none
    std::jthread m_supplier;
};

} // namespace PLX::Sound
