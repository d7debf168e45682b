// The music. It is one cue, whose variations are the pieces. A state picks the piece, and the cue's
// transitions say how to get there from the one that plays: at once, with fades, or by way of a third piece.

#include "engine/backend/ZyphraWindow.h"
#include "sound/CExoSound.h"

// Turns music states into pieces and moves from one piece to the next. A wanted state first waits
// in m_music.pendingState, and ApplyPendingMusicState makes it current once no pause is held.
// SetInteractiveAudioVariable then finds the state's variation, and ChangeMusic ends the old piece
// and starts the new one by the transition found for that pair. A transition with a third piece
// starts that one first, and HandleViaEnd goes on to the target. StepMusicFades must be called
// repeatedly for fades to advance and finish. The shared m_music holds the state, the transition
// and both fades.
static int32_t VariationFor(const CSoundCueBank& entry, uint16_t state) {
    // The first fitting range wins: with ranges 1 to 10 and 5 to 20, state 7 gives variation 0.
    for (int32_t i = 0; state != MusicState::None && i < std::ssize(entry.variations); ++i)
        if (state >= entry.variations[i].lowestState && state <= entry.variations[i].highestState)
            return i;
    return NoVariation;
}

// Matches the exact pair, and NoVariation may be either end, so music can also fade in from
// silence or out to it. The result is a copy, which m_music keeps beyond this call.
static std::optional<_PCSoundTransition> FindTransition(const CSoundCueBank& entry, int32_t from,
                                                        int32_t to) {
    for (const _PCSoundTransition& transition : entry.transitions)
        if (transition.from == from && transition.to == to)
            return transition;
    return std::nullopt;
}

// Null for a game without music.
CSoundCueBank* CExoSound::GetMusicEntry() const {
    return m_bSoundOn && MusicBankIndex < m_soundBanks.size() ? m_soundBanks[MusicBankIndex]->GetCue(0)
                                                              : nullptr;
}

// Only notes the wish, so a second call before ApplyPendingMusicState replaces the first.
void CExoSound::QueueMusicState(uint16_t state) {
    if (m_music.changesDisabled)
        return;
    m_music.stopped = false;
    m_music.pendingState = state;
}

void CExoSound::SetMusicState(uint16_t state, int noQueue, int stopped) {
    if (m_music.changesDisabled)
        return;
    if (!noQueue)
        QueueMusicState(state);
    // This has to follow QueueMusicState, which clears the flag.
    m_music.stopped = stopped;
}

void CExoSound::SetNormalMusicState(uint16_t state) {
    // Remembered even when it isn't queued, because StopCombatMusic returns to it.
    m_music.normalState = state;
    // Music that goes on doesn't take the place of what waits, such as that of a fight.
    const bool changes = state != m_music.currentState && m_music.currentState != MusicState::Held &&
                         m_music.currentState != m_music.combatState;
    if (changes && !m_music.stopped)
        QueueMusicState(state);
}

void CExoSound::StopCombatMusic(int restore) {
    if (m_music.changesDisabled)
        return;
    if (m_music.currentState == m_music.normalState) {
        // The fight may have ended before its music began.
        if (m_music.pendingState == m_music.combatState)
            m_music.pendingState = m_music.normalState;
        return;
    }
    if (!restore || m_music.currentState == MusicState::SlowMode) {
        // This changes the piece at once but leaves currentState alone. The normal state queued
        // below therefore still differs from it, and ApplyPendingMusicState will act on it.
        SetInteractiveAudioVariable(0, restore ? m_music.combatState : uint16_t{MusicState::CombatOver});
        DoXACTWork();
    }
    QueueMusicState(m_music.normalState);
}

void CExoSound::ApplyPendingMusicState() {
    // While a pause is held the pending state simply waits, and only the latest one is applied
    // afterwards.
    if (m_nMusicPauseCount > 0 || m_music.pendingState == m_music.currentState)
        return;
    m_music.currentState = m_music.pendingState;
    SetInteractiveAudioVariable(0, m_music.currentState);
}

void CExoSound::SetInteractiveAudioVariable(uint32_t variable, uint16_t value) {
    const CSoundCueBank* entry = GetMusicEntry();
    if (variable != 0 || !entry)
        return;
    ChangeMusic(*entry, m_music.variation, VariationFor(*entry, value));
    // ChangeMusic returns early when there is no target and leaves the variation as it was. It is
    // cleared here, so that the next change starts from silence.
    if (value == MusicState::None)
        m_music.variation = NoVariation;
}

void CExoSound::InitMusic(int minigame) {
    if (!m_bSoundOn)
        return;
    ApplyMusicOption();
    const bool wasPending = std::exchange(m_bAudioPending, false);
    if (minigame) {
        EndMusicPiece();
        PlayMusicPiece("mg_music", 0);
        SetMusicVolume(m_fMusicSetting);
    } else if (m_music.normalState != MusicState::None) {
        SetInteractiveAudioVariable(0, m_music.normalState);
    } else {
        // The initial state is a fallback for when nothing plays and nothing waits. Setting both
        // values keeps ApplyPendingMusicState from starting it again.
        if (m_music.currentState == MusicState::None && m_music.pendingState == MusicState::None)
            m_music.currentState = m_music.pendingState = MusicState::Initial;
        if (const CSoundCueBank* entry = GetMusicEntry())
            ChangeMusic(*entry, NoVariation, 0);
    }
    m_bAudioPending = !WindowActive;
    if (WindowActive && wasPending)
        ReplayWaitingSounds();
}

// Clears what is left of the previous change first, since only one piece can fade out at a time.
// Then it ends the old piece and starts the third piece or the target.
void CExoSound::ChangeMusic(const CSoundCueBank& entry, int32_t from, int32_t to) {
    const auto transition = m_music.transition = FindTransition(entry, from, to);
    m_music.awaitedVia = InvalidSoundHandle;
    m_music.fadeIn.reset();
    EndFadeOut();

    if (_PCSoundCue* old = m_musicCue.GetSounding(); old && transition && transition->fadeOutTime != 0) {
        // The fading sound's handle is taken out of the old cue before EndMusicPiece ends that
        // cue. From here on the sound belongs to fadingOut, and EndFadeOut unloads it.
        m_music.fadingOut = std::exchange(old->handle, InvalidSoundHandle);
        m_music.fadeOut = Fade{g_soundHooks.tickCount(), transition->fadeOutTime};
    }
    EndMusicPiece();

    if (to == NoVariation)
        return;
    if (transition && transition->via != NoVariation)
        PlayViaPiece(entry);
    else
        PlayTargetPiece(entry, to);
}

void CExoSound::EndMusicPiece() {
    EndInstance(m_musicCue.m_pInstance);
    m_musicCue.Init();
}

void CExoSound::EndFadeOut() {
    if (m_music.fadeOut)
        SOUNDAPI_Unload(std::exchange(m_music.fadingOut, InvalidSoundHandle));
    m_music.fadeOut.reset();
}

void CExoSound::PlayMusicPiece(const CExoString& cue, int32_t variation) {
    m_music.variation = variation;
    // The last argument keeps the variation, so Play2DCue neither selects one nor puts the cue in
    // the list of followed cues.
    Play2DCue(&m_musicCue, cue, AnyVariation, 1);
}

// The target counts as the current piece already, so that a further change starts from it.
void CExoSound::PlayViaPiece(const CSoundCueBank& entry) {
    PlayMusicPiece(entry.name, m_music.transition->via);
    // PlayMusicPiece has just recorded the third piece, so the target must be written after it.
    m_music.variation = m_music.transition->to;
    if (_PCSoundCue* via = m_musicCue.GetSounding()) {
        m_music.awaitedVia = via->handle;
        via->Notify(SoundNotify_End);
    }
    SetMusicVolume(m_fMusicSetting);
}

void CExoSound::HandleViaEnd() {
    m_music.awaitedVia = InvalidSoundHandle;
    EndMusicPiece();
    // The transition is certain to be set, since a third piece is only awaited after ChangeMusic
    // has found one.
    if (const CSoundCueBank* entry = GetMusicEntry())
        PlayTargetPiece(*entry, m_music.transition->to);
}

void CExoSound::PlayTargetPiece(const CSoundCueBank& entry, int32_t variation) {
    PlayMusicPiece(entry.name, variation);
    // A time of 0 means no fade. It must not reach Fade, whose Progress divides by the duration.
    if (!m_music.transition || m_music.transition->fadeInTime == 0) {
        SetMusicVolume(m_fMusicSetting);
        return;
    }
    m_music.fadeIn = Fade{g_soundHooks.tickCount(), m_music.transition->fadeInTime};
    if (const _PCSoundCue* piece = m_musicCue.GetSounding())
        piece->SendVolume(Silence);
}

float CExoSound::Fade::Progress() const {
    // A fade begun at tick 1000 with duration 2000 stands at 0.25 at tick 1500.
    return ClampLevel(static_cast<float>(g_soundHooks.tickCount() - start) / duration);
}

void CExoSound::StepMusicFades() {
    if (m_music.fadeOut) {
        if (const float progress = m_music.fadeOut->Progress(); progress < 1) {
            // With a setting of 0.8 and progress 0.25, the old piece is at 0.6 and a piece fading
            // in over the same time at 0.2.
            SendAttenuation(m_music.fadingOut, AttenuationOf(MusicLevel(m_fMusicSetting * (1 - progress))));
        } else {
            EndFadeOut();
            // A fade to silence forgets its piece only now, when it can no longer be heard.
            if (m_music.transition->to == NoVariation && m_music.transition->via == NoVariation)
                m_music.variation = NoVariation;
        }
    }
    if (m_music.fadeIn) {
        if (const float progress = m_music.fadeIn->Progress(); progress >= 1) {
            m_music.fadeIn.reset();
            SetMusicVolume(m_fMusicSetting);
        } else if (const _PCSoundCue* piece = m_musicCue.GetSounding()) {
            piece->SendVolume(AttenuationOf(MusicLevel(m_fMusicSetting * progress)));
        }
    }
}
