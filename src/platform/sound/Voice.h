#pragma once

// A voice plays one sound at a time and can be given the next as soon as it is free.
//
// What is set of a voice (gain, place, ...) stays from one sound to the next and takes effect within a few
// hundredths of a second, also while it plays. All methods may be called on any thread. Without a sound card
// everything goes on in silence, at the right pace.

#include "platform/sound/Room.h"

#include <array>
#include <atomic>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace PLX::Sound {

class SoundStream;

class Voice {
public:
    enum class State { Done, Playing, Paused };

    Voice();
    // Stops the sound. No end notice is running or comes afterwards.
    ~Voice();
    Voice(const Voice&) = delete;
    Voice& operator=(const Voice&) = delete;

    // Takes the place of what the voice played so far. The sound starts after the delay.
    void Play(std::unique_ptr<SoundStream> sound, bool loop = false, double delaySeconds = 0);
    void Pause(bool pause);
    void Stop();

    State GetState() const;
    // How much of the sound was heard, counting on through loops; negative during the delay. Keeps its last
    // value when the sound has ended.
    double GetPlayedSeconds() const;

    // Called when a sound has been heard to its end, not when it is stopped. The call comes on a thread of
    // the mixer and has to be short: it may neither call the voice nor wait for a thread that does.
    void OnEnd(std::function<void()> notice);

    void SetGain(float gain);    // 0 is silence, 1 the sound as it is
    void SetPitch(float factor); // of the speed, and so of the pitch
    // Makes the sound non-positional, panned from -1 (left) to 1 (right). At the centre stereo keeps its two
    // channels, and mono is shared between them.
    void SetPan(float pan);

    // Makes the sound positional: it is heard from this point and fades with distance.
    void SetPosition(Point position);
    // Up to the nearer distance a sound is at its loudest, from the farther one on it gets no quieter.
    void SetDistances(float nearest, float farthest);
    // The dry and the reverb level, each from 0 to 1. They start at 1 and 0.
    void SetEcho(float direct, float echo);

private:
    friend class Mixer;

    static constexpr int BufferCount = 4;

    // For the mixer. Supply refills the queue, restarts after an underrun and detects the end; the caller
    // holds the lock.
    void Supply();
    void SetRolloff(float rolloff);
    void FadeWithDistance(float rolloff);

    void SetInRoom(bool inRoom);
    void ShareDirectSound();
    bool HasRunDry() const;
    int64_t CountPlayed() const; // in frames
    void TakeBack();
    void Fill(int most);
    size_t ReadLooping(std::span<int16_t> samples);
    void Queue(std::span<const int16_t> samples);
    void QueueSilence(double seconds);
    void Clear();

    // Guards the sound and its queue. What is set of a voice goes straight to OpenAL.
    mutable std::mutex m_lock;
    unsigned m_source = 0; // OpenAL's, as are the buffers
    std::array<unsigned, BufferCount> m_buffers = {};
    std::vector<unsigned> m_free;
    std::deque<int> m_queued; // frames in each queued buffer; a frame is one sample for each channel
    int64_t m_played = 0;     // frames in the buffers that came back, less those of the delay
    int m_rate = 1;
    std::unique_ptr<SoundStream> m_sound;
    std::vector<int16_t> m_samples;
    bool m_loop = false;
    bool m_atEnd = false; // The stream has nothing more.
    State m_state = State::Done;
    std::function<void()> m_notice;
    std::atomic<float> m_pan = 0;
    std::atomic<bool> m_inRoom = false;
    std::atomic<float> m_rolloff = 1;
    std::atomic<float> m_direct = 1;
};

} // namespace PLX::Sound
