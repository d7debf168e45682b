#pragma once

// A voice plays one sound at a time and can be given the next as soon as it is free.
//
// What is set of a voice (gain, place, ...) stays from one sound to the next and takes effect within a few
// hundredths of a second, also while it plays. All methods may be called on any thread. Without a sound card
// everything goes on in silence, at the right pace.

#include "platform/sound/Room.h"

#include <functional>
#include <memory>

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

    void SetGain(float gain); // 0 is silence, 1 the sound as it is
    float GetGain() const;
    void SetPitch(float factor); // of the speed, and so of the pitch
    void SetPan(float pan);      // -1 left to 1 right; takes the sound out of the room
    float GetPan() const;

    // Puts the sound into the room: it is then heard from there, and quieter from afar.
    void SetPosition(Point position);
    // Up to the nearer distance a sound is at its loudest, from the farther one on it gets no quieter.
    void SetDistances(float nearest, float farthest);
    // How much is heard directly and how much as the room's echo, each from 0 to 1. At first 1 and 0.
    void SetEcho(float direct, float echo);

private:
    std::shared_ptr<class Player> m_player;
};

} // namespace PLX::Sound
