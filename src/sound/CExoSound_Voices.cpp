// The table of voices, and the pass that ducks, mutes and restarts their sources.

#include "core/base/CExoBase.h"
#include "sound/CExoSound.h"

static bool IsSounding(CSoundSource& source) {
    const CSoundCue* cue = source.GetSoundCue(0);
    return cue && cue->m_pInstance;
}

// A voice that can be taken without anybody hearing it: an empty one, an idle one, or that of a muted loop.
CSoundSource** CExoSound::FindSpareVoice() {
    auto voice = std::ranges::find(m_voices, nullptr);
    if (voice == m_voices.end())
        voice = std::ranges::find_if(m_voices, [](CSoundSource* source) {
            return !IsSounding(*source) && !source->GetCuesOutOfRangeMuted();
        });
    if (voice == m_voices.end())
        voice = std::ranges::find_if(m_voices, [](CSoundSource* source) { return !IsSounding(*source); });
    return voice == m_voices.end() ? nullptr : &*voice;
}

CSoundSource** CExoSound::GetFreeVoice() {
    CSoundSource** voice = FindSpareVoice();
    if (!voice) {
        const auto busy = std::ranges::find_if(m_voices, [](CSoundSource* source) {
            return !(SOUNDAPI_GetStatus(source->GetSoundCue(0)->m_pInstance->handle) & SoundStatus_Playing);
        });
        voice = busy == m_voices.end() ? nullptr : &*busy;
    }
    if (voice && *voice)
        TakeVoiceFrom(**voice);
    return voice;
}

// A game object keeps its loops, and gets them back when a voice is free.
void CExoSound::TakeVoiceFrom(CSoundSource& source) {
    if (source.IsGameObject()) {
        source.HandleMute(0);
        source.m_bMuted = false; // It may well be in range.
        if (source.GetCuesOutOfRangeMuted())
            AddToMutedLoopingList(&source);
        source.ClearVoice(source.IsOnMutedList());
        return;
    }
    source.CleanUp();
    std::erase_if(m_temporarySources, [&](const auto& temporary) { return temporary.get() == &source; });
}

void CExoSound::AddToMutedLoopingList(CSoundSource* source) {
    if (source->IsOnMutedList())
        return;
    auto slot = std::ranges::find(m_mutedLooping, nullptr);
    if (slot == m_mutedLooping.end())
        slot = m_mutedLooping.insert(slot, nullptr);
    *slot = source;
    source->m_nMutedListSlot = static_cast<int32_t>(slot - m_mutedLooping.begin());
}

void CExoSound::RemoveFromMutedLoopingList(CSoundSource* source) {
    if (!source->IsOnMutedList())
        return;
    const size_t slot = std::exchange(source->m_nMutedListSlot, CSoundCue::NoSlot);
    if (slot < m_mutedLooping.size() && m_mutedLooping[slot] == source)
        m_mutedLooping[slot] = nullptr;
    else
        CExoDebug::Warning(
            __LINE__, __FILE__,
            "CExoSound::RemoveFromMutedLoopingList()  CSoundSource doesn't match position on muted list");
}

void CExoSound::PCCueDeletedSoundSources(void* instance) {
    for (CSoundSource* source : m_voices)
        if (source)
            source->PCCueDeleted(instance);
    for (CSoundSource* source : m_mutedLooping)
        if (source)
            source->PCCueDeleted(instance);
}

// Ducking has a budget of time. When that is spent, the next frame goes on where this one stopped.
void CExoSound::UpdateSources() {
    constexpr uint64_t DuckingMicroseconds = 1000;
    const CExoTimers& timers = g_pExoBase->m_timers;
    const size_t first = m_nFirstVoiceToDuck;
    uint64_t spent = 0;
    for (size_t i = 0; i < VoiceCount; ++i) {
        const size_t voice = (first + i) % VoiceCount;
        CSoundSource* source = m_voices[voice];
        if (!source)
            continue;
        if (!source->GetWithinRangeOfListener()) {
            if (!source->m_bMuted)
                source->HandleMute(0);
            continue;
        }
        if (spent < DuckingMicroseconds) {
            const uint64_t start = timers.GetHighResolutionTimer();
            source->CalculateObstruction(g_bInConversation);
            spent += timers.GetHighResolutionTimer() - start;
            if (spent >= DuckingMicroseconds)
                m_nFirstVoiceToDuck = (voice + 1) % VoiceCount;
        }
        source->HandleMute(1);
    }
    RestartMutedLoops();
}

// They take spare voices only. Otherwise loops would rob one another in every frame.
void CExoSound::RestartMutedLoops() {
    for (size_t slot = 0; slot < m_mutedLooping.size(); ++slot)
        if (CSoundSource* source = m_mutedLooping[slot];
            source && source->GetWithinRangeOfListener() && FindSpareVoice())
            source->HandleMute(1);
}
