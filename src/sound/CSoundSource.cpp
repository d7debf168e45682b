/*
 * Plays cues at a place in the world, through one entry in the engine's table of voices. PlayCue
 * readies the bank, claims a voice, and then starts the cue or, for a loop out of range, keeps it
 * muted. The engine calls HandleMute as it goes through the voices, which silences a loop out of
 * range and later starts it again through StartCue. When the pump reports an end, CheckNotication
 * empties the handle unless the cue is only muted. The source follows one cue, in slot 0;
 * one-shots are not kept there.
 */
#include "sound/CSoundSource.h"

#include "core/base/CExoDebug.h"
#include "sound/CExoSound.h"

CSoundSource::~CSoundSource() {
    CleanUp();
}

void CSoundSource::CleanUp() {
    if (IsOnMutedList())
        g_pExoSound->RemoveFromMutedLoopingList(this);
    ClearVoice(0);
}

uint32_t CSoundSource::PlayCue(CSoundCue* cue, const CExoString& name, uint32_t variation, float volume,
                               int onlyIfLooping) {
    CSoundCueBank* entry =
        cue && !cue->m_pInstance && SoundIsOn() ? g_pExoSound->GetWantedCue(name) : nullptr;
    if (!entry)
        return CSoundBank::NotStarted;
    // The distance is remembered from an earlier start, so a sound heard up to 30 is turned down
    // at 35 before its bank is activated. Loops pass, since they can wait muted.
    if (entry->audibleDistance != 0 && !entry->loops && GetDistanceToListener() >= entry->audibleDistance)
        return CSoundBank::NotStarted;

    // A muted cue is still listed by its source, which would go on muting and starting the new one.
    if (cue->m_pSource)
        cue->m_pSource->StopCue(cue, 1);
    cue->Init();
    cue->m_fScale = volume == NormalVolume ? 1 : ClampLevel(volume);
    uint32_t result = CSoundBank::NotStarted;
    // The order matters: PrepareCue sets m_bLooping for the test after it, and a voice is claimed
    // only once that test has passed.
    if (PrepareCue(*cue, *entry, variation) && (cue->m_bLooping || !onlyIfLooping) && TakeCue(*cue, *entry)) {
        // A loop out of range is kept muted, and the result stays NotStarted although the cue is
        // taken. A cue that does not loop is emptied below.
        if (!GetCueWithinRangeOfListener(cue))
            cue->m_bMuted = cue->m_bLooping;
        else if (StartCue(*cue, &result))
            cue->m_pInstance->Notify(SoundNotify_Start);
    }
    if (cue->m_bPlaying || cue->m_bMuted)
        AddSoundCue(cue);
    else
        cue->Init();
    return result;
}

// Makes the cue's bank ready and fills the handle.
bool CSoundSource::PrepareCue(CSoundCue& cue, CSoundCueBank& entry, uint32_t variation) {
    CSoundBank* bank = g_pExoSound->GetActiveBank(&entry);
    if (!bank) {
        CExoSound::SoundLog("SND: CSS::PlayCue(%s) - FAILED Cannot Activate SoundAndWave Banks\n",
                            entry.name.CStr());
        return false;
    }
    if (!bank->SelectSoundVariation(entry.cueIndex, variation))
        return false;
    const _PCSoundSound* sound = entry.GetSound(variation);
    entry.loops = cue.m_bLooping = sound && sound->Loops();
    g_pExoSound->DoXACTWork();
    cue.m_pBank = bank;
    cue.m_nCueIndex = entry.cueIndex;
    cue.m_nVariation = variation;
    return true;
}

// Finds a voice for the cue, and takes on its range.
bool CSoundSource::TakeCue(CSoundCue& cue, CSoundCueBank& entry) {
    if (!AssignVoice()) {
        CExoSound::SoundLog("SND: CSS::PlayCue(%s) - FAILED NO VOICES\n", entry.name.CStr());
        return false;
    }
    cue.m_pSource = this;
    int positional = 0;
    entry.audibleDistance = cue.GetMaxDistance(positional);
    UpdateMaxDistance(entry.audibleDistance);
    return true;
}

// On failure the cue stays as it was, so a muted loop remains muted and can be tried again. Only
// the end is requested here; PlayCue adds the start, so unmuting a loop does not ask for that
// notification again.
bool CSoundSource::StartCue(CSoundCue& cue, uint32_t* result) {
    _PCSoundCue* instance = nullptr;
    if (!cue.m_pBank->PlayCue(this, cue.m_nCueIndex, &instance, 0, IsInSlowMode(), result, cue.m_fScale))
        return false;
    cue.m_pInstance = instance;
    cue.m_bMuted = false;
    cue.m_bPlaying = true;
    instance->Notify(SoundNotify_End);
    // The new instance has not been sent the ducking yet. The flag makes CalculateObstruction send
    // the level even if it does not change.
    m_bDuckChanged = m_nDuckLevel != FullVolume;
    return true;
}

// The player's own sounds keep their speed.
bool CSoundSource::IsInSlowMode() {
    return g_pExoSound->IsSlowModeOn() && this != g_soundHooks.playerSource();
}

void CSoundSource::PlayOneShotCue(const CExoString& name, uint32_t variation) {
    const CSoundCueBank* entry = SoundIsOn() ? g_pExoSound->GetWantedCue(name) : nullptr;
    if (!entry || (entry->audibleDistance != 0 && GetDistanceToListener() >= entry->audibleDistance))
        return;
    if (CSoundBank* bank = g_pExoSound->GetActiveBank(entry))
        PlayOneShotCue(*bank, entry->cueIndex, variation);
}

void CSoundSource::PlayOneShotCue(CSoundBank& bank, uint32_t cueIndex, uint32_t variation) {
    if (!SoundIsOn() || !bank.SelectSoundVariation(cueIndex, variation))
        return;
    g_pExoSound->DoXACTWork();
    CSoundCueBank& entry = *bank.GetCue(cueIndex);
    const _PCSoundSound* sound = entry.GetSound(variation);
    // A sound without a position gets 0. No distance is below 0, so the test further down rejects
    // it and no voice is claimed.
    entry.audibleDistance = sound && sound->positional ? sound->maxDistance : 0;
    UpdateMaxDistance(entry.audibleDistance);
    uint32_t result = CSoundBank::NotStarted;
    if (GetDistanceToListener() < entry.audibleDistance && AssignVoice())
        bank.PlayOneShotCue(this, cueIndex, variation, IsInSlowMode(), &result);
}

// Without `release` only the sound ends: bank, index and slot stay, so that the cue can be started
// again. With it, the cue leaves its slot and the handle is emptied.
void CSoundSource::StopCue(CSoundCue* cue, int release) {
    if (!cue || !SoundIsOn() || !cue->m_pBank || (!cue->m_bPlaying && !release))
        return;
    AssertOwnCue(*cue);
    if (cue->m_nSlot != CSoundCue::NoSlot && GetSoundCue(cue->m_nSlot) != cue)
        return;
    // The flag falls before EndInstance, so a call that comes back here for the same cue does not
    // end the instance twice.
    if (std::exchange(cue->m_bPlaying, false))
        g_pExoSound->EndInstance(cue->m_pInstance);
    cue->m_pInstance = nullptr;
    if (release) {
        RemoveSoundCue(cue->m_nSlot);
        cue->Init();
    }
}

void CSoundSource::AssertOwnCue(const CSoundCue& cue) const {
    if (cue.m_pSource.Get() != this)
        CExoDebug::Assert(__LINE__, __FILE__, "CSoundSource: the cue belongs to another source");
}

void CSoundSource::SetParameterControl(CSoundCue* cue, const CExoString& name, float value) {
    if (!cue || !SoundIsOn() || !cue->m_bPlaying)
        return;
    AssertOwnCue(*cue);
    const _PCSoundCue* instance = cue->GetSounding();
    if (!instance)
        return;
    // CompareNoCase gives nonzero for a match here, unlike strcmp. `value` is not used for the
    // pitch.
    if (name.CompareNoCase("Pitch"))
        instance->FollowPitchRamp();
    else if (name.CompareNoCase("Volume"))
        instance->SendVolume(AttenuationOf(value));
    else
        CExoSound::SoundLog("SND: UNSUPPORTED PARAMETER CSoundSource::SetParameterControl %s\n", name.CStr());
}

void CSoundSource::SlowModePitchShift() {
    SetParameterControl(m_pCurrentCue, "Pitch", g_pExoSound->GetPitchShift());
}

void CSoundSource::UpdatePosition(Vector position) {
    constexpr Vector AboveTheGround{0, 0, 0.5f};
    if (!SoundIsOn())
        return;
    // Stored even without a voice, since the range checks measure from it.
    m_vSoundPosition = position + AboveTheGround;
    if (!HasVoice())
        return;
    ForEachCue([&](CSoundCue& cue) {
        if (const _PCSoundCue* instance = cue.GetSounding())
            SOUNDAPI_Set3DParam(instance->handle, Sound3DParam_Position, m_vSoundPosition.x,
                                m_vSoundPosition.y, m_vSoundPosition.z);
    });
}

float CSoundSource::GetDistanceToListener() const {
    return magnitude(m_vSoundPosition - g_pExoSound->GetListenerPosition());
}

int CSoundSource::GetWithinRangeOfListener() const {
    return SoundIsOn() && GetDistanceToListener() < m_fMaxDistance;
}

int CSoundSource::GetCueWithinRangeOfListener(const CSoundCue* cue) const {
    int positional = 0;
    return cue && SoundIsOn() && GetDistanceToListener() < cue->GetMaxDistance(positional);
}

void CSoundSource::ForEachCue(const std::function<void(CSoundCue&)>& visit) {
    if (m_pCurrentCue)
        visit(*m_pCurrentCue);
}

void CSoundSource::AddSoundCue(CSoundCue* cue) {
    m_pCurrentCue = cue;
    cue->m_nSlot = 0;
}

void CSoundSource::PCCueDeleted(void* instance) {
    if (m_pCurrentCue && m_pCurrentCue->m_pInstance.Get() == instance)
        m_pCurrentCue->m_pInstance = nullptr;
}

void CSoundSource::Debug_NumberCuesPlaying(uint32_t* first, uint32_t* second) {
    if (m_pCurrentCue && m_pCurrentCue->IsPlaying())
        ++*(m_pCurrentCue->m_pBank->m_bActivationFlag ? first : second);
}

int CSoundSource::HandleNotification(const _PCSoundCue* instance, long kind) {
    return SoundIsOn() && CheckNotication(instance, kind, GetSoundCue(0));
}

int CSoundSource::CheckNotication(const _PCSoundCue* instance, long kind, CSoundCue* cue) {
    if (!cue || !cue->m_pBank || cue->m_pInstance.Get() != instance)
        return 0;
    if (kind != SoundNotify_End) {
        cue->StartLipSync();
        return 1;
    }
    cue->ReleaseVOBank();
    // A muted loop keeps its bank, index and slot, so UnMuteSoundCue can start it again.
    if (cue->m_bMuted) {
        cue->m_bPlaying = false;
        return 1;
    }
    if (GetSoundCue(cue->m_nSlot) != cue)
        CExoDebug::Assert(__LINE__, __FILE__, "CSoundSource::CheckNotication() The slot holds another cue");
    RemoveSoundCue(cue->m_nSlot);
    cue->Init();
    return 1;
}

void CSoundSource::HandleMute(int inRange) {
    if (!SoundIsOn())
        return;
    if (!IsOnMutedList())
        m_bMuted = !inRange;
    if (m_pCurrentCue && inRange)
        UnMuteSoundCue(m_pCurrentCue);
    else if (m_pCurrentCue)
        m_pCurrentCue->Mute();
}

void CSoundSource::UnMuteSoundCue(CSoundCue* cue) {
    if (!cue || !cue->m_bMuted)
        return;
    const int index = static_cast<int>(cue->m_nCueIndex);
    if (!cue->m_pBank) {
        CExoSound::SoundLog("SND: NULL SoundBank in pSoundCue(%i)\n", index);
        return;
    }
    // Either failure leaves m_bMuted set, so a later HandleMute(1) tries again. The variation is
    // picked first, so a failure there costs no voice.
    if (!cue->m_pBank->SelectSoundVariation(cue->m_nCueIndex, cue->m_nVariation) || !AssignVoice())
        return;
    g_pExoSound->DoXACTWork();
    if (uint32_t result = 0; !StartCue(*cue, &result))
        CExoSound::SoundLog("SND: UnMuteSoundCue Failed to play %s(%i)\n",
                            cue->m_pBank->GetCue(cue->m_nCueIndex)->name.CStr(), index);
}

void CSoundSource::CalculateObstruction(int inConversation) {
    // Step has the sign of the target, which lies below full volume. If the target were -1,000, a
    // conversation would take the level down by 100 a call until max holds it at -1,000.
    // Afterwards it climbs by 100 a call, or jumps to full volume in combat.
    constexpr Attenuation Step = CExoSound::DuckingTarget / 10;
    if (!HasVoice())
        return;
    const Attenuation before = m_nDuckLevel;
    if (inConversation)
        m_nDuckLevel = std::max(before + Step, CExoSound::DuckingTarget);
    else if (before != FullVolume)
        m_nDuckLevel = g_soundHooks.playerInCombat() ? FullVolume : before - Step;
    // The exchange stands first so that the flag is used up in each call that gets here, even when
    // the level has changed as well.
    if (!std::exchange(m_bDuckChanged, false) && m_nDuckLevel == before)
        return;
    m_nAppliedObstruction = m_nDuckLevel;
    ForEachCue([&](CSoundCue& cue) {
        // Ducking is added only to what is sent. Written into instance->volume, it would pile up
        // from call to call.
        if (const _PCSoundCue* instance = cue.GetSounding())
            SendAttenuation(instance->handle, instance->volume + m_nDuckLevel);
    });
}

int CSoundSource::AssignVoice() {
    if (!SoundIsOn())
        return 0;
    if (HasVoice())
        return 1;
    m_ppVoice = g_pExoSound->GetFreeVoice();
    if (!m_ppVoice)
        return 0;
    *m_ppVoice = this;
    // With a voice the source must leave the list, or RestartMutedLoops would go on handling it as
    // one that waits.
    g_pExoSound->RemoveFromMutedLoopingList(this);
    return 1;
}

void CSoundSource::ClearVoice(int keep) {
    if (!SoundIsOn())
        return;
    StopAllCues(keep);
    // Both ends of the link are cleared. A pointer left behind could later empty an entry that
    // another source has taken.
    if (HasVoice())
        *std::exchange(m_ppVoice, nullptr) = nullptr;
}
