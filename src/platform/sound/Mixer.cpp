/*
 * Sound is pulled through OpenAL by SDL's callback, which has Mix render just as many frames as
 * the card asks for. Beside it the supplier thread goes round the voices, refilling their queues
 * from Supply, and once a second checks whether an opened card was lost. With rendering by hand
 * there is neither card nor thread: Render supplies and mixes by turns on its caller's thread. The
 * first Get builds all of this, so that choice has to be made before it. One recursive lock keeps
 * mixing apart from changes that belong together.
 */
#define AL_ALEXT_PROTOTYPES
#include "platform/sound/Mixer.h"

#include "platform/sound/Rendering.h"
#include "platform/sound/Voice.h"

#include <AL/al.h>
#include <AL/alext.h>
#include <AL/efx.h>

#include <SDL.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>

namespace PLX::Sound {

Mixer& Mixer::Get() {
    // The mixer is never destroyed, since voices may outlive it, but it is closed before the libraries shut
    // down.
    static Mixer& mixer = *[] {
        auto* mixer = new Mixer;
        // Exit handlers run in reverse order of registration, so this one comes ahead of those
        // that the libraries registered while the constructor opened them.
        std::atexit([] { Get().Close(); });
        s_isMade = true;
        return mixer;
    }();
    return mixer;
}

Mixer::Mixer() {
    if (!OpenDevice())
        SDL_LogError(SDL_LOG_CATEGORY_AUDIO, "There is no sound: OpenAL can't mix into a buffer.");
    if (renderedByHand)
        return;
    if (OpenSpeakers())
        // While the sound server restarts, SDL mustn't take another way to the card: the server couldn't have it back.
        SDL_SetHint(SDL_HINT_AUDIODRIVER, SDL_GetCurrentAudioDriver());
    else
        SDL_LogWarn(SDL_LOG_CATEGORY_AUDIO, "The game stays silent: %s", SDL_GetError());
    // Comes last, because Run looks at m_speakers once at its start to learn whether there is a
    // card to watch.
    m_supplier = std::jthread([this](std::stop_token stop) { Run(stop); });
}

bool Mixer::OpenDevice() {
    // A loopback device has no hardware to take a format from. Stereo floats at MixRate are what
    // OpenSpeakers asks of SDL, so Mix needs no conversion.
    constexpr ALCint Attributes[] = {ALC_FORMAT_CHANNELS_SOFT,
                                     ALC_STEREO_SOFT,
                                     ALC_FORMAT_TYPE_SOFT,
                                     ALC_FLOAT_SOFT,
                                     ALC_FREQUENCY,
                                     MixRate,
                                     ALC_MONO_SOURCES,
                                     512,
                                     ALC_HRTF_SOFT,
                                     ALC_FALSE,
                                     ALC_OUTPUT_LIMITER_SOFT,
                                     ALC_TRUE,
                                     0};
    m_device = alcLoopbackOpenDeviceSOFT(nullptr);
    if (!m_device || !alcMakeContextCurrent(alcCreateContext(m_device, Attributes)))
        return false;
    alDistanceModel(AL_INVERSE_DISTANCE_CLAMPED);
    alGenEffects(1, &m_reverbEffect);
    alEffecti(m_reverbEffect, AL_EFFECT_TYPE, AL_EFFECT_REVERB);
    alEffectf(m_reverbEffect, AL_REVERB_GAIN, 1); // The voices' sends tell how loud their echoes are.
    alGenAuxiliaryEffectSlots(1, &m_reverbSlot);
    // Needs the slot made just above, since it ends by attaching the effect to it.
    SetReverb({});
    OpenAheadSlot();
    SetListener({});
    return true;
}

void Mixer::OpenAheadSlot() {
    ALuint ahead = 0;
    alGenEffects(1, &ahead);
    // Clears older errors, so that the check below sees only whether this effect type was refused.
    // If it was, the slot stays 0 and voices send nothing there.
    alGetError();
    alEffecti(ahead, AL_EFFECT_TYPE, AL_EFFECT_DEDICATED_DIALOGUE);
    if (alGetError() != AL_NO_ERROR)
        return;
    alGenAuxiliaryEffectSlots(1, &m_aheadSlot);
    // What arrives here fades with distance as the source itself does.
    alAuxiliaryEffectSloti(m_aheadSlot, AL_EFFECTSLOT_AUXILIARY_SEND_AUTO, AL_FALSE);
    alAuxiliaryEffectSloti(m_aheadSlot, AL_EFFECTSLOT_EFFECT, static_cast<ALint>(ahead));
}

bool Mixer::OpenSpeakers() {
    SDL_AudioSpec wanted = {};
    wanted.freq = MixRate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 1024;
    // The callback can run while the constructor is still at work, when Get would block it; so it
    // is handed the mixer directly.
    wanted.userdata = this;
    wanted.callback = [](void* mixer, Uint8* bytes, int size) {
        static_cast<Mixer*>(mixer)->Mix({reinterpret_cast<float*>(bytes), size / sizeof(float)});
    };
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
        m_speakers = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (m_speakers)
        SDL_PauseAudioDevice(m_speakers, 0);
    return m_speakers != 0;
}

// A sound server that restarts leaves both the opened card and SDL's own connection dead.
void Mixer::ReopenLostSpeakers() {
    // Number 0 counts as stopped too, so after a failed reopening the next check tries again.
    if (SDL_GetAudioDeviceStatus(m_speakers) != SDL_AUDIO_STOPPED)
        return;
    SDL_CloseAudioDevice(std::exchange(m_speakers, 0));
    if (SDL_WasInit(SDL_INIT_AUDIO))
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    OpenSpeakers();
}

void Mixer::ReleaseSpeakers() {
    // Asking Get without this test would build a mixer and open the card only to close it.
    if (s_isMade)
        Get().CloseSpeakers();
}

void Mixer::CloseSpeakers() {
    // Assigning an empty thread stops the old one and waits for it, so this must not be called
    // from an end notice on that thread.
    m_supplier = {}; // It might open them again.
    SDL_CloseAudioDevice(std::exchange(m_speakers, 0));
}

void Mixer::Close() {
    CloseSpeakers();
    ALCcontext* context = alcGetCurrentContext();
    alcMakeContextCurrent(nullptr);
    // The order matters: a context is destroyed once it is no longer current, and a device closes
    // only when its contexts are gone.
    alcDestroyContext(context);
    alcCloseDevice(m_device);
}

void Mixer::Run(std::stop_token stop) {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds kPause(10);
    constexpr std::chrono::seconds kCheck(1);
    const bool hasCard = m_speakers != 0;
    const auto start = Clock::now();
    auto lastCheck = start;
    int64_t mixed = 0;
    std::vector<float> unheard;
    while (!stop.stop_requested()) {
        Supply();
        std::this_thread::sleep_for(kPause);
        if (hasCard && Clock::now() - lastCheck >= kCheck) {
            ReopenLostSpeakers();
            lastCheck = Clock::now();
        }
        // Counted from the start, not added up round by round, so that uneven sleeps and rounding
        // don't build up. After 20 ms 882 frames are due; with 441 mixed before, the buffer takes
        // 441 frames, or 882 floats.
        const int64_t due = std::chrono::duration<double>(Clock::now() - start).count() * MixRate;
        if (!m_speakers) {
            unheard.resize((due - mixed) * 2);
            Mix(unheard);
        }
        // Kept up while the card plays as well. If the card is lost, only the time since the last
        // round is mixed here, not all that went before.
        mixed = due;
    }
}

void Mixer::Mix(std::span<float> samples) {
    std::lock_guard lock(m_mixing);
    if (m_device)
        alcRenderSamplesSOFT(m_device, samples.data(), static_cast<ALCsizei>(samples.size() / 2));
    else
        std::ranges::fill(samples, 0.0f);
}

// Voices may be added and removed during the loop. One that is missed is served in the next round.
void Mixer::Supply() {
    for (size_t i = 0;; ++i) {
        std::unique_lock listing(m_listing);
        if (i >= m_voices.size())
            return;
        Voice& voice = *m_voices[i];
        // The voice is locked before the list is let go, so it can't be removed and destroyed in
        // between. Its destructor waits for this lock in Stop. Letting the list go then keeps Add
        // and Remove from waiting while the voice decodes.
        std::lock_guard lock(voice.m_lock);
        listing.unlock();
        voice.Supply();
    }
}

void Mixer::Add(Voice& voice) {
    std::lock_guard lock(m_listing);
    // Done under the lock of the list, so a change of scales either reaches the new voice through
    // the list or is already in m_rolloff.
    voice.SetRolloff(m_rolloff);
    m_voices.push_back(&voice);
}

void Mixer::Remove(Voice& voice) {
    std::lock_guard lock(m_listing);
    std::erase(m_voices, &voice);
}

void Mixer::SetListener(const Listener& listener) {
    // No block is mixed with the new position and the old orientation.
    std::lock_guard lock(m_mixing);
    const auto& [position, velocity, front, up] = listener;
    const float orientation[] = {front.x, front.y, front.z, up.x, up.y, up.z};
    alListener3f(AL_POSITION, position.x, position.y, position.z);
    alListener3f(AL_VELOCITY, velocity.x, velocity.y, velocity.z);
    alListenerfv(AL_ORIENTATION, orientation);
}

void Mixer::SetScales(const Scales& scales) {
    constexpr float SpeedOfSound = 343.3f; // in metres a second
    // OpenAL wants the speed in units a second: with units of 0.01 metres that is 34330. The lower
    // limit prevents a division by zero.
    alSpeedOfSound(SpeedOfSound / std::max(scales.distance, 0.001f));
    alDopplerFactor(std::max(scales.doppler, 0.0f));
    std::lock_guard lock(m_listing);
    m_rolloff = std::max(scales.rolloff, 0.0f);
    for (Voice* voice : m_voices)
        voice->SetRolloff(m_rolloff);
}

void Mixer::SetReverb(const Reverb& reverb) {
    const auto set = [this](ALenum name, float value, float least, float most) {
        // OpenAL refuses a value out of range and keeps the former one, so the nearest allowed
        // value is given instead.
        alEffectf(m_reverbEffect, name, std::clamp(value, least, most));
    };
    set(AL_REVERB_DECAY_TIME, reverb.decaySeconds, AL_REVERB_MIN_DECAY_TIME, AL_REVERB_MAX_DECAY_TIME);
    set(AL_REVERB_LATE_REVERB_DELAY, reverb.delaySeconds, AL_REVERB_MIN_LATE_REVERB_DELAY,
        AL_REVERB_MAX_LATE_REVERB_DELAY);
    set(AL_REVERB_DECAY_HFRATIO, reverb.highFrequencyRatio, AL_REVERB_MIN_DECAY_HFRATIO,
        AL_REVERB_MAX_DECAY_HFRATIO);
    // A slot copies the effect when it is attached, so changes are heard only after attaching it
    // again.
    alAuxiliaryEffectSloti(m_reverbSlot, AL_EFFECTSLOT_EFFECT, static_cast<ALint>(m_reverbEffect));
}

void RenderByHand() {
    Mixer::renderedByHand = true;
}

void Render(std::span<float> samples) {
    constexpr size_t Block = 2 * 1024;
    auto& mixer = Mixer::Get();
    while (!samples.empty()) {
        // Short blocks let the queues be refilled in between: 5000 floats are mixed as 2048, 2048
        // and 904.
        const size_t count = std::min(Block, samples.size());
        mixer.Supply();
        mixer.Mix(samples.first(count));
        samples = samples.subspan(count);
    }
    // Sounds that ended in the last block give their notices before Render returns.
    mixer.Supply();
}

} // namespace PLX::Sound
