/*
 * Keeps the music, reverb and ambient cues in step with the sound environment entered last, with a
 * music override that outlasts changes of environment.
 */
#include "game/world/AreaSound.h"

#include "sound/CExoSound.h"

#include <algorithm>

void AreaSound::Enter(const SoundEnvironment* environment) {
    // Static, because m_pEnvironment keeps pointing to it after the return.
    static const SoundEnvironment silence;
    m_pEnvironment = environment ? environment : &silence;
    if (!g_pExoSound)
        return;
    PlayMusic();
    g_pExoSound->SetCombatMusicState(m_pEnvironment->combatMusic ? m_pEnvironment->combatMusic
                                                                 : uint16_t{MusicState::Combat});
    g_pExoSound->SetEnvironment(m_pEnvironment->reverb);

    const auto& wanted = m_pEnvironment->ambience;
    // Cues that are no longer wanted go first; then try_emplace starts only the names that aren't
    // in the map yet.
    std::erase_if(m_ambience, [&](const auto& playing) { return !std::ranges::count(wanted, playing.first); });
    for (const CExoString& name : wanted)
        if (const auto [entry, isNew] = m_ambience.try_emplace(name); isNew)
            g_pExoSound->Play2DCue(&entry->second, name);
}

void AreaSound::OverrideMusic(uint16_t state) {
    m_nMusicOverride = state;
    if (g_pExoSound && m_pEnvironment)
        PlayMusic();
}

// Callers must have checked g_pExoSound and m_pEnvironment.
void AreaSound::PlayMusic() const {
    g_pExoSound->SetNormalMusicState(m_nMusicOverride == NoOverride ? m_pEnvironment->music : m_nMusicOverride);
}

// The entry stays in the map, so Enter doesn't start that sound again while it is wanted.
void AreaSound::PCCueDeleted(void* instance) {
    for (auto& [name, cue] : m_ambience)
        if (cue.m_pInstance.Get() == instance)
            cue.m_pInstance = nullptr;
}
