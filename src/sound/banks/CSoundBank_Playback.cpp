/*
 * Starts and stops cues. PlayCue and PlayOneShotCue check the cue, run the event pump in slow
 * mode, pick an instance, and let StartOrHoldBack or StartOneShot choose a wave and get a handle
 * for it; StartSound then plays the handle and sets its volume and position. If a step fails, the
 * caller releases the handle and discards the instance, unless that is a template or an instance
 * being played again. An instance either owns its handle, which is unloaded at the end, or borrows
 * the wave's, which is merely stopped.
 */
#include "core/base/Log.h"
#include "platform/sound/Room.h"
#include "sound/CExoSound.h"

namespace {

// Chooses the variation, and so the sound of the instance.
bool ChooseSound(_PCSoundCue& instance) {
    CSoundCueBank& entry = instance.entry;
    const auto count = static_cast<uint32_t>(entry.variations.size());
    if (count == 0)
        return false;
    // A selection past the end falls back to the first variation: 7 of 3 plays 0. The music's
    // variation has no such fallback and fails the test below.
    uint32_t variation = entry.selectedVariation < count ? entry.selectedVariation : 0;
    if (instance.music)
        variation = g_pExoSound->GetMusicVariation();
    else if (entry.selectedVariation == AnyVariation)
        variation = entry.variationChoice.Next(count);
    if (variation >= count || !entry.variations[variation].sound)
        return false;
    // Fixed choices and the music are recorded too, so variationChoice knows what was played last
    // whichever way it was chosen.
    entry.variationChoice.last = variation;
    instance.sound = entry.variations[variation].sound;
    entry.loops = instance.sound->Loops();
    return true;
}

// Null when the variation or the wave that was chosen isn't there.
const _PCSoundWaveRef* ChooseWave(_PCSoundCue& instance) {
    // ChooseSound must run first, as it sets the instance's sound that the rest of the test reads.
    if (!ChooseSound(instance) || instance.sound->waves.empty())
        return nullptr;
    _PCSoundSound& sound = *instance.sound;
    const _PCSoundWaveRef& reference = sound.waves[sound.waveChoice.Next(sound.waves.size())];
    return reference.Find() ? &reference : nullptr;
}

// Null means no reverb. Load and StartSound both ask here, so the load flag and the effect follow
// the same rule. The instance must have its sound already.
const DSFXI3DL2Reverb* ReverbOf(const _PCSoundCue& instance) {
    return instance.sound->positional && !instance.music ? g_pExoSound->GetReverb() : nullptr;
}

SoundHandle Load(const _PCSoundCue& instance, const _PCWave& wave, bool streamed, uint32_t flags) {
    const bool positional = instance.sound->positional;
    const SOUNDAPI_TYPE type = streamed ? (positional ? SoundType_Stream3D : SoundType_Stream)
                                        : (positional ? SoundType_Static3D : SoundType_Static);
    // The flags hold until they are set again, so they go back to plain right after the load,
    // before any other sound is loaded.
    SOUNDAPI_LoadSoundFlags(flags | (ReverbOf(instance) ? SoundLoad_Reverb : SoundLoad_Plain));
    const SoundHandle handle = SOUNDAPI_Load(wave.path.c_str(), type);
    SOUNDAPI_LoadSoundFlags(SoundLoad_Plain);
    if (handle == InvalidSoundHandle)
        CExoSound::SoundLog(streamed ? "SND: SOUNDAPI_Load (STREAMING) fialed %s\n"
                                     : "SND: SOUNDAPI_Load fialed %s\n",
                            wave.path.c_str());
    return handle;
}

// Ends the instance's sound at once.
void ReleaseHandle(_PCSoundCue& instance) {
    if (!instance.HasHandle())
        return;
    // The instance gives up the handle before the call, so a second release finds nothing to do. A
    // borrowed handle is the wave's own and must stay loaded for the next start.
    const SoundHandle handle = std::exchange(instance.handle, InvalidSoundHandle);
    if (instance.ownsHandle)
        SOUNDAPI_Unload(handle);
    else
        SOUNDAPI_Stop(handle);
}

void GiveHandle(_PCSoundCue& instance, _PCWave& wave, SoundHandle handle, bool owned) {
    instance.wave = &wave;
    instance.handle = handle;
    instance.ownsHandle = owned;
}

// A template plays the wave's own sound, so that a one-shot cuts off the last one. Other instances play a
// duplicate, which nobody else can move or stop.
void TakeFromMemory(_PCSoundCue& instance, _PCWave& wave) {
    // This comes before the handle is replaced: it stops a template's last one-shot, or unloads
    // the last duplicate of an instance that is played again.
    ReleaseHandle(instance);
    // The wave may not have been preloaded, or its load may have failed, so it is loaded on demand
    // and kept in the wave for later starts.
    if (!SOUNDAPI_Loaded(wave.handle))
        wave.handle = Load(instance, wave, false, SoundLoad_Plain);
    const bool owned = instance.madeByStart;
    GiveHandle(instance, wave, owned ? SOUNDAPI_DuplicateLoad(wave.handle) : wave.handle, owned);
}

// Sounds with a steep roll-off start quieter the farther away they are, besides fading with the distance.
Attenuation RollOffLoss(const _PCSoundSound& sound, const CSoundSource* source) {
    constexpr float Steep = 4, LossPerFactor = 300, NarrowestRange = 0.1f;
    if (!sound.positional || sound.rollOff <= Steep || !source || sound.PlaysLooped())
        return 0;
    const float distance = source->GetDistanceToListener();
    const float range = sound.maxDistance - sound.minDistance;
    // No loss applies at or beyond either end of the range. Written as a negation, the test also
    // turns away a distance that is not a number, and a narrow range can't lead to a division by
    // almost 0.
    if (!(distance > sound.minDistance && distance < sound.maxDistance && range > NarrowestRange))
        return 0;
    // The loss is positive, and StartSound subtracts it. With a range from 10 to 30, a distance of
    // 20 and a roll-off of 5, it is 0.5 * 1500 = 750. The cap below keeps it within the span down
    // to Silence.
    const float loss = (distance - sound.minDistance) / range * (sound.rollOff * LossPerFactor);
    return static_cast<Attenuation>(std::fmin(loss, -Silence));
}

// The volume to send at the start. The obstruction, the boost and the cut for a missing source
// aren't written back to instance.volume, so they don't add up when the instance is played again.
// A positional sound at -500 without a source or a boost is sent at -1500.
Attenuation StartVolume(const _PCSoundCue& instance, const CSoundSource* source) {
    constexpr Attenuation TooQuietToBoost = -9000;
    constexpr Attenuation WithoutSource = -1000;
    const _PCSoundSound& sound = *instance.sound;
    Attenuation volume = instance.volume;
    if (sound.positional && source && g_bInConversation && instance.repeating)
        volume += source->GetObstruction();
    // A sound that is almost silent gets no boost, so that it stays so.
    if (sound.boosted && volume > TooQuietToBoost)
        volume += _PCSoundSound::Boost;
    return sound.positional && !source ? volume + WithoutSource : volume;
}

void Place(const _PCSoundCue& instance, const CSoundSource* source) {
    if (!source) {
        CExoSound::SoundLog("SND: Bad Sound Source(%s)\n", instance.entry.name.CStr());
        return;
    }
    const Vector position = source->GetSoundPosition();
    SOUNDAPI_Set3DMinMaxDistance(instance.handle, instance.sound->minDistance, instance.sound->maxDistance);
    SOUNDAPI_Set3DParam(instance.handle, Sound3DParam_Position, position.x, position.y, position.z);
}

// In slow mode each start runs the event pump. False when that has freed the bank.
bool PumpInSlowMode(CSoundBank& bank, bool slowMode) {
    // The safe pointer lives on the stack and so outlasts the bank. After a false result the
    // caller must return without touching any member.
    const SafePointer<CSoundBank> watched = &bank;
    if (slowMode)
        g_pExoSound->DoXACTWork();
    return watched != nullptr;
}

} // namespace

int CSoundBank::PlayCue(CSoundSource* source, uint32_t cueIndex, _PCSoundCue** instance, int music,
                        int slowMode, uint32_t* result, float scale) {
    *result = NotStarted;
    if (!SoundIsOn())
        return 0;
    // From here on a failure leaves the caller with a null instance, so it can't keep a pointer to
    // one that was discarded.
    _PCSoundCue* const given = std::exchange(*instance, nullptr);
    const bool again = given && (given->repeating || bPlayingWaitSounds);
    // An instance that is played again skips the pump, which could destroy it while `given` still
    // points to it. The new instance is made after the pump for the same reason.
    if (!HasCue(cueIndex, slowMode ? "PlayCue" : "PlayCue2") || !PumpInSlowMode(*this, slowMode && !again))
        return 0;

    _PCSoundCue& started = again ? *given : NewInstance(*GetCue(cueIndex));
    // An instance that is played again keeps the music flag and the scale of its first start.
    if (!again) {
        started.music = music;
        started.scale = scale;
    }
    if (!StartOrHoldBack(started, source, slowMode)) {
        ReleaseHandle(started);
        // An instance that is played again was not made by this call, so it loses its handle but
        // stays in the list.
        if (!again)
            Discard(started);
        return 0;
    }
    *instance = &started;
    // A cue that was held back has no handle yet, so the result stays at NotStarted although the
    // call gives 1.
    if (started.HasHandle())
        *result = started.music ? MusicStarted : Started;
    return 1;
}

bool CSoundBank::StartOrHoldBack(_PCSoundCue& instance, CSoundSource* source, bool slowMode) {
    // The choice comes before the test for pending audio, so a cue without a usable wave fails at
    // once instead of being held back. Each repeat passes here too, and chooses its variation and
    // wave anew.
    const _PCSoundWaveRef* reference = ChooseWave(instance);
    if (!reference)
        return false;
    if (g_pExoSound->IsAudioPending()) {
        g_pExoSound->HoldBack(instance, source);
        return true;
    }
    _PCWave& wave = *reference->Find();
    if (reference->bank->streamed)
        GiveHandle(instance, wave, Load(instance, wave, true, SoundLoad_Plain), true);
    else
        TakeFromMemory(instance, wave);
    if (!instance.HasHandle())
        return false;
    if (!StartSound(instance, source, slowMode)) {
        LogLine(slowMode ? "%s(%i): SOUNDAPI_Play() call failed!\n" : "%s(%i): SOUNDAPI_Play() failed!\n",
                __FILE__, __LINE__);
        return false;
    }
    // The first start of a sound with an interval hands the instance to the engine. The later ones
    // find `repeating` set and must not register it again.
    if (instance.sound->repeatInterval != 0 && !instance.repeating) {
        g_pExoSound->StartRepeating(instance, source);
        if (bPlayingWaitSounds)
            instance.Notify(SoundNotify_End);
    }
    return true;
}

int CSoundBank::PlayOneShotCue(CSoundSource* source, uint32_t cueIndex, uint32_t variation, int slowMode,
                               uint32_t* result) {
    if (!SoundIsOn() || !HasCue(cueIndex, "PlayOneShotCue") || !PumpInSlowMode(*this, slowMode))
        return 0;
    // This follows the pump, so that events handled there can't change the variation before it is
    // used.
    SelectSoundVariation(cueIndex, variation);
    _PCSoundCue& cue = *m_templates[cueIndex];
    // One-shots of a streaming bank get an instance each and can overlap. Those of a bank in
    // memory share the template, where a new one cuts off the last.
    _PCSoundCue& instance = m_waveBank.GetContents().streamed ? NewInstance(cue.entry) : cue;
    if (!StartOneShot(instance, source, slowMode)) {
        ReleaseHandle(instance);
        // For a template this does nothing, as it isn't in m_playing.
        Discard(instance);
        return 0;
    }
    *result = Started;
    return 1;
}

// The first stream of a wave is left to the engine's clean-up. One that joins it ends by notification.
bool CSoundBank::StartOneShot(_PCSoundCue& instance, CSoundSource* source, bool slowMode) {
    const _PCSoundWaveRef* reference = ChooseWave(instance);
    // Unlike PlayCue, a streamed one-shot is dropped while audio is pending, not held back. One
    // from memory goes on.
    if (!reference || (reference->bank->streamed && g_pExoSound->IsAudioPending()))
        return false;
    // ChooseSound has just set this flag from Loops(); outside slow mode the value of
    // PlaysLooped() replaces it.
    if (!slowMode)
        instance.entry.loops = instance.sound->PlaysLooped();

    _PCWave& wave = *reference->Find();
    const bool firstStream = reference->bank->streamed && !SOUNDAPI_StreamOpen(wave.handle);
    if (firstStream) {
        // The handle is also kept in the wave, so the next one-shot finds the stream open and
        // plays a duplicate of it. StopCue clears the wave's copy when it ends this instance.
        wave.handle = Load(instance, wave, true, SoundLoad_CloseAtEnd);
        GiveHandle(instance, wave, wave.handle, true);
    } else if (reference->bank->streamed) {
        GiveHandle(instance, wave, SOUNDAPI_DuplicateLoad(wave.handle), true);
    } else {
        TakeFromMemory(instance, wave);
    }
    if (!instance.HasHandle())
        return false;
    wave.lastOneShotTime = g_soundHooks.tickCount();
    if (!StartSound(instance, source, slowMode)) {
        LogLine(slowMode ? "%s(%i): SOUNDAPI_Play() failed!\n" : "%s(%i): SOUNDAPI_Play() fails!\n", __FILE__,
                __LINE__);
        return false;
    }
    // A template gets neither the watch nor the notification, since it stays in the bank and needs
    // no clean-up.
    if (firstStream)
        g_pExoSound->WatchOneShot(instance);
    else if (instance.madeByStart)
        instance.Notify(SoundNotify_End);
    return true;
}

bool CSoundBank::StartSound(_PCSoundCue& instance, const CSoundSource* source, bool slowMode) {
    const _PCSoundSound& sound = *instance.sound;
    // This is the volume that later changes start from: a base of -400 and a loss of 750 give
    // -1150.
    instance.volume = BaseVolume(instance) - RollOffLoss(sound, source);
    // The delay is set before the play call that it is meant for. A sound with a repeat interval
    // gets 0, which also clears the delay of an earlier start.
    SOUNDAPI_LoadSoundDelay(sound.repeatInterval != 0 ? 0 : sound.startDelay);

    // Anything mixed between the volume and the position would be a click from straight ahead.
    const PLX::Sound::Together together;
    if (SOUNDAPI_Play(instance.handle, sound.PlaysLooped(), true) == InvalidSoundHandle)
        return false;
    if (const DSFXI3DL2Reverb* reverb = ReverbOf(instance))
        SOUNDAPI_SetEnvironmentFX(instance.handle, reverb);
    SendAttenuation(instance.handle, StartVolume(instance, source));
    if (slowMode)
        instance.SendPitch();
    if (sound.positional)
        Place(instance, source);
    return true;
}

// Safe to call with null. Unless the instance is a template or repeats, it is destroyed here, and
// the caller's pointer is dead afterwards.
void CSoundBank::StopCue(_PCSoundCue* instance) {
    if (!instance)
        return;
    _PCWave* wave = instance->wave;
    // The wave may hold the same handle, from a first stream. It must forget it before the handle
    // is given away or unloaded, and while the instance still has it to compare.
    if (wave && instance->ownsHandle && wave->handle == instance->handle)
        wave->handle = InvalidSoundHandle;
    // Voice-overs fade out instead of breaking off. The engine takes over the handle, so the
    // release below finds none and can't cut the fade short.
    if (wave && wave->voiceOver && instance->ownsHandle && instance->HasHandle())
        g_pExoSound->StopSlowly(std::exchange(instance->handle, InvalidSoundHandle), instance->volume);
    ReleaseHandle(*instance);
    instance->wave = nullptr;
    // An instance that repeats stays in the list without a handle, ready for PlayCue to start it
    // again.
    if (!instance->repeating)
        Discard(*instance);
}

bool CSoundBank::HasCue(uint32_t cueIndex, const char* caller) const {
    // A gap in the list fails here just like an index past its end.
    if (GetCue(cueIndex))
        return true;
    LogLine("%s(): INVALID CUE INDEX: %i (bank '%s' has only %i cues)\n", caller, static_cast<int>(cueIndex),
            GetName().CStr(), static_cast<int>(m_templates.size()));
    return false;
}

_PCSoundCue& CSoundBank::NewInstance(CSoundCueBank& entry) {
    // The list holds pointers, so the reference stays valid when the list grows. It ends when
    // Discard takes the instance out.
    _PCSoundCue& instance = *m_playing.emplace_back(std::make_unique<_PCSoundCue>(*this, entry));
    instance.madeByStart = true;
    return instance;
}

// A template isn't among the playing instances, and stays.
void CSoundBank::Discard(_PCSoundCue& instance) {
    // Instances are told apart by address, since several may play the same entry.
    const auto place = std::ranges::find(m_playing, &instance, &std::unique_ptr<_PCSoundCue>::get);
    if (place == m_playing.end())
        return;
    // The destructor calls the game, so the list must be in order before it runs.
    const std::unique_ptr<_PCSoundCue> discarded = std::move(*place);
    // The slot is already empty here. The instance itself dies at the end of the function, after
    // the erase.
    m_playing.erase(place);
}
