/*
 * Passes the listener, scales and reverb on to the one mixer, creating it if need be, while
 * Together holds its mixing lock for as long as it lives.
 */
#include "platform/sound/Room.h"

#include "platform/sound/Mixer.h"

namespace PLX::Sound {

void SetListener(const Listener& listener) {
    Mixer::Get().SetListener(listener);
}

void SetScales(const Scales& scales) {
    Mixer::Get().SetScales(scales);
}

void SetReverb(const Reverb& reverb) {
    Mixer::Get().SetReverb(reverb);
}

Together::Together() {
    Mixer::Get().GetMixing().lock();
}

// The lock belongs to a thread, so the object has to end on the one that made it.
Together::~Together() {
    Mixer::Get().GetMixing().unlock();
}

} // namespace PLX::Sound
