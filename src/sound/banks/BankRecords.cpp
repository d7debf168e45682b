/*
 * Chooses which variation or wave plays next, and passes a cue instance's volume, pitch and
 * notifications on to its sound handle. A dying instance first withdraws its notifications, then
 * has the game and the engine drop their references.
 */
#include "sound/banks/BankRecords.h"

#include "sound/CExoSound.h"
#include "sound/SoundRandom.h"

uint32_t SoundChoice::Next(uint32_t count) {
    // With a single choice the random loop below would never find a different number. The count
    // must not be 0.
    if (count == 1)
        return last = 0;
    uint32_t next = (last + 1) % count;
    if (random) {
        do
            next = SoundRandom(count);
        while (next == last);
    }
    return last = next;
}

const _PCSoundSound* CSoundCueBank::GetSound(uint32_t variation) const {
    return variations.empty() ? nullptr : variations[variation < variations.size() ? variation : 0].sound;
}

_PCSoundCue::~_PCSoundCue() {
    SOUNDAPI_ForgetNotifications(this);
    // Nobody outside the bank is ever given a template.
    if (!madeByStart || !g_pExoSound)
        return;
    g_soundHooks.cueDeleted(this);
    g_pExoSound->PCCueDeletedSoundDelay(this);
    g_pExoSound->PCCueDeletedSoundSources(this);
}

void _PCSoundCue::Notify(SoundNotificationKind kind) {
    SOUNDAPI_SetNotification(handle, kind, this, &bank);
}

void _PCSoundCue::SendVolume(Attenuation attenuation) const {
    // A silent sound gets no boost, since -10000 + 600 would make it faintly audible.
    const bool boost = sound && sound->boosted && attenuation > Silence;
    SendAttenuation(handle, attenuation + (boost ? _PCSoundSound::Boost : 0));
}

void _PCSoundCue::SendPitch() const {
    constexpr float UnitsOfPitch = 16384;
    if (!sound || sound->slowModePitch == 0)
        return;
    // With a shift of 1, a slowModePitch of -8192 gives 1 - 0.5 = 0.5, which is half the rate.
    const float factor = 1 + g_pExoSound->GetPitchShift() * sound->slowModePitch / UnitsOfPitch;
    const long base = SOUNDAPI_GetParam(handle, SoundParam_BaseFrequency);
    SOUNDAPI_SetParam(handle, SoundParam_Frequency, std::lround(base * factor));
}

void _PCSoundCue::FollowPitchRamp() const {
    if (sound && sound->Loops())
        SendPitch();
}

void SendAttenuation(SoundHandle handle, Attenuation attenuation) {
    SOUNDAPI_SetParam(handle, SoundParam_Volume, NoSoundFlag ? Silence : attenuation);
}
