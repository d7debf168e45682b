// Starting and stopping cues, and the lists that follow them until they end.

#include "sound/CExoSound.h"
#include "sound/SoundRandom.h"

// Starts cues on a caller's handle or as one-shots, and keeps the lists by which they are later
// found, repeated or stopped. Play2DCue and PlayVOCue both look up a bank, fill the handle and go
// through Start2DCue. Follow2DCue then gives the handle a slot in m_2DCues, asks for a notice of
// the end and starts the lips. Music is started here too but isn't followed. Sounds with a
// position get a temporary CSoundSource, which is kept only if it has a voice. During a minigame
// they are played as 2D sounds.
uint32_t CExoSound::Play2DCue(CSoundCue* cue, const CExoString& name, uint32_t variation, int keepVariation,
                              int cutscene) {
    if (name.IsEmpty() || !m_bSoundOn || !cue)
        return CSoundBank::NotStarted;
    // The handle is emptied before the lookups, so a name that isn't found leaves nothing of the
    // earlier cue in it.
    cue->Init();
    const CSoundCueBank* entry = GetWantedCue(name);
    CSoundBank* bank = GetActiveBank(entry);
    if (!bank || (!keepVariation && !bank->SelectSoundVariation(entry->cueIndex, variation)))
        return CSoundBank::NotStarted;
    DoXACTWork();
    cue->m_pBank = bank;
    cue->m_nCueIndex = entry->cueIndex;
    cue->m_nVariation = variation;

    uint32_t result = CSoundBank::NotStarted;
    if (!Start2DCue(*cue, keepVariation, &result))
        return result;
    // Must be set before Follow2DCue, which calls Handle2DCueStart, where the flag decides whether
    // the lip clock starts.
    cue->m_bCutscene = cutscene && bank->RegisterCutsceneNotification(entry->cueIndex);
    if (!keepVariation)
        Follow2DCue(*cue);
    return result;
}

// Cue names are the bank's name followed by the line's: bank "abc" and line "_01" look for
// "abc_01f" for a female player, then "abc_01". A line without a female variant falls back to the
// plain cue.
static std::optional<uint32_t> FindLine(const CSoundBank& bank, const CExoString& line) {
    constexpr int Female = 1;
    const CExoString name = bank.GetName() + line;
    const auto variant = g_soundHooks.playerGender() == Female ? bank.FindCue(name + "f") : std::nullopt;
    return variant ? variant : bank.FindCue(name);
}

// Unlike Play2DCue, this refuses a handle that still has an instance, so a line never cuts off
// another on the same handle.
uint32_t CExoSound::PlayVOCue(CVOSoundBank* voBank, CSoundCue* cue, const CExoString& line) {
    if (line.IsEmpty() || !m_bSoundOn || !cue || cue->m_pInstance)
        return CSoundBank::NotStarted;
    cue->Init();
    // The bank is looked up in the list before the pointer is followed.
    CSoundBank* bank = HasVOBank(voBank) ? voBank->GetSoundBank() : nullptr;
    const auto index = bank ? FindLine(*bank, line) : std::nullopt;
    if (!index)
        return CSoundBank::NotStarted;
    // The line's use comes first, since the pump frees banks that have none.
    voBank->AddUse();
    bank->SelectSoundVariation(*index, AnyVariation);
    DoXACTWork();
    cue->m_pBank = bank;
    // Start2DCue releases the bank through the handle if the start fails, which gives back the use
    // added above.
    cue->m_pVOBank = voBank;
    cue->m_nCueIndex = *index;
    // The lip has to be there before Follow2DCue, which starts the lip movement.
    cue->LoadLip(0);

    uint32_t result = CSoundBank::NotStarted;
    if (Start2DCue(*cue, false, &result))
        Follow2DCue(*cue);
    return result;
}

// Plays the cue that the handle names. On failure the handle is emptied.
bool CExoSound::Start2DCue(CSoundCue& cue, bool music, uint32_t* result) {
    _PCSoundCue* instance = nullptr;
    if (!cue.m_pBank->PlayCue(nullptr, cue.m_nCueIndex, &instance, music, m_slowMode.on, result)) {
        // The bank is released first, while the handle still names it.
        cue.ReleaseVOBank();
        cue.Init();
        return false;
    }
    cue.m_pInstance = instance;
    cue.m_bPlaying = true;
    return true;
}

// The slot is taken before the end notice is asked for, so Find2DCue can already get from the
// instance to its handle.
void CExoSound::Follow2DCue(CSoundCue& cue) {
    Add2DSoundCue(&cue);
    cue.m_pInstance->Notify(SoundNotify_End);
    Handle2DCueStart(cue);
}

// A handle that was emptied or used again since no longer holds the slot that it was in.
CSoundCue* CExoSound::Get2DCue(size_t slot) const {
    CSoundCue* cue = slot < m_2DCues.size() ? m_2DCues[slot].Get() : nullptr;
    // Slot and handle must point at each other. A negative m_nSlot becomes a huge number in the
    // cast and matches no slot.
    return cue && !cue->m_pSource && static_cast<size_t>(cue->m_nSlot) == slot ? cue : nullptr;
}

// Takes the first free slot: with 0 and 2 in use it is 1, and with 0 to 2 in use the list grows to
// four. The list never shrinks here, so the other slots keep their numbers.
void CExoSound::Add2DSoundCue(CSoundCue* cue) {
    size_t slot = 0;
    while (Get2DCue(slot))
        ++slot;
    m_2DCues.resize(std::max(m_2DCues.size(), slot + 1));
    m_2DCues[slot] = cue;
    cue->m_nSlot = static_cast<int32_t>(slot);
}

CSoundCue* CExoSound::Find2DCue(const _PCSoundCue* instance) const {
    for (size_t slot = 0; slot < m_2DCues.size(); ++slot)
        if (CSoundCue* cue = Get2DCue(slot); cue && cue->m_pInstance.Get() == instance)
            return cue;
    return nullptr;
}

// Does nothing for a cue that isn't playing or isn't in its slot, so a second call is harmless.
// Without release the handle keeps its other contents.
void CExoSound::Stop2DCue(CSoundCue* cue, int release) {
    if (!cue || !cue->m_bPlaying || Get2DCue(cue->m_nSlot) != cue)
        return;
    EndInstance(cue->m_pInstance);
    cue->m_bPlaying = false;
    if (release)
        cue->Init();
}

uint32_t CExoSound::Play2DOneShotCue(const CExoString& name, uint32_t variation) {
    uint32_t result = CSoundBank::NotStarted;
    const CSoundCueBank* entry = GetWantedCue(name);
    if (CSoundBank* bank = GetActiveBank(entry)) {
        DoXACTWork();
        bank->PlayOneShotCue(nullptr, entry->cueIndex, variation, m_slowMode.on, &result);
    }
    return result;
}

uint32_t CExoSound::Play3DCue(CSoundCue* cue, const CExoString& name, Vector position, uint32_t variation) {
    if (g_soundHooks.minigameRunning())
        return Play2DCue(cue, name, variation);
    auto source = std::make_unique<CSoundSource>();
    source->UpdatePosition(position);
    const uint32_t result = source->PlayCue(cue, name, variation);
    // A source without a voice is destroyed on return. One with a voice must outlive this call, so
    // the list takes ownership.
    if (source->HasVoice())
        m_temporarySources.push_back(std::move(source));
    return result;
}

// Works like Play3DCue, but gives the caller neither a handle nor a result.
void CExoSound::Play3DOneShotCue(const CExoString& name, Vector position, uint32_t variation) {
    if (g_soundHooks.minigameRunning()) {
        Play2DOneShotCue(name, variation);
        return;
    }
    auto source = std::make_unique<CSoundSource>();
    source->UpdatePosition(position);
    source->PlayOneShotCue(name, variation);
    if (source->HasVoice())
        m_temporarySources.push_back(std::move(source));
}

void CExoSound::SetParameter(CSoundCue* cue, const CExoString& name, float value, uint16_t) {
    if (!cue || !m_bSoundOn || !cue->m_pInstance)
        return;
    cue->m_fVolume = ClampLevel(value);
    _PCSoundCue* instance = cue->GetSounding();
    if (instance && name.CompareNoCase("Pitch")) {
        instance->FollowPitchRamp();
    } else if (instance && name.CompareNoCase("Volume")) {
        instance->volume = AttenuationOf(value);
        instance->SendVolume(instance->volume);
    }
}

// Accepts null, so callers may pass a handle's instance without checking it. The repeating mark is
// cleared before the cue is stopped.
void CExoSound::EndInstance(_PCSoundCue* instance) {
    if (!instance)
        return;
    if (std::exchange(instance->repeating, false))
        SoundLog("SND: Remove Delay Sound(%s)\n", instance->entry.name.CStr());
    instance->bank.StopCue(instance);
}

void CExoSound::WatchOneShot(_PCSoundCue& instance) {
    // An instance is listed once, however often it is passed in.
    if (std::ranges::find(m_oneShots, &instance, &SafePointer<_PCSoundCue>::Get) == m_oneShots.end())
        m_oneShots.emplace_back(&instance);
}

// Drops the level by a fifth at once, for example from 0.5 to 0.4. The remaining steps are left to
// the entry in m_slowStops.
void CExoSound::StopSlowly(SoundHandle handle, Attenuation volume) {
    constexpr uint32_t Steps = 5;
    constexpr float FirstStep = 0.8f;
    const Attenuation start = AttenuationOf(LevelOf(volume) * FirstStep);
    SendAttenuation(handle, start);
    m_slowStops.push_back({handle, Steps, start});
}

void CExoSound::StartRepeating(_PCSoundCue& instance, CSoundSource* source) {
    instance.repeating = true;
    _PCSoundDelay delay{&instance, source, instance.sound->repeatInterval};
    // Restart fills in the times, so it comes before the entry is copied into the list.
    delay.Restart(g_soundHooks.tickCount());
    SoundLog("SND: Delay Sound(%s) - (%i,%i,%i)\n", instance.entry.name.CStr(), delay.start, delay.interval,
             delay.length);
    m_delays.push_back(delay);
}

// The pause is between half the interval and all of it.
void CExoSound::_PCSoundDelay::Restart(uint32_t now) {
    const uint32_t half = interval / 2;
    length = SOUNDAPI_GetParam(instance->handle, SoundParam_Length);
    start = now;
    // Counted from the start of the sound, so its length is included: a length of 3000 and an
    // interval of 1000 give 3500 to 4000. The added 1 makes the full interval reachable and keeps
    // the argument above 0 when the interval is 0.
    delay = length + half + SoundRandom(interval - half + 1);
}

// Compares addresses only and never looks into the instance, which is going away. The entry stays
// in the list with an empty pointer.
void CExoSound::PCCueDeletedSoundDelay(void* instance) {
    for (_PCSoundDelay& delay : m_delays)
        if (delay.instance.Get() == instance)
            delay.instance = nullptr;
}
