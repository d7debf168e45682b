#pragma once

// The listener and the reverb of positioned sounds.
//
// Coordinates are right-handed: with front +y and up +z the right ear is towards +x.

namespace PLX::Sound {

struct Point {
    float x = 0;
    float y = 0;
    float z = 0;
};

struct Listener {
    Point position;
    Point velocity; // units a second
    Point front{0, 1, 0};
    Point up{0, 0, 1};
};

struct Scales {
    float distance = 1; // metres in a unit, for the speed of sound
    float rolloff = 1;  // how quickly sounds fade with the distance
    float doppler = 1;
};

struct Reverb {
    float decaySeconds = 1.5f;
    float delaySeconds = 0.01f;      // before the echo sets in
    float highFrequencyRatio = 0.8f; // decay of the high tones against the others
};

void SetListener(const Listener& listener);
void SetScales(const Scales& scales);
void SetReverb(const Reverb& reverb);

// Changes made during the life of such an object take effect at the same sample. No sound is mixed meanwhile,
// so keep it short: set and start voices, but open no files. May be nested.
class Together {
public:
    Together();
    ~Together();
    Together(const Together&) = delete;
    Together& operator=(const Together&) = delete;
};

} // namespace PLX::Sound
