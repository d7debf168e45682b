// The update of each frame, and the event pump.

#include "engine/backend/ZyphraWindow.h"
#include "sound/CExoSound.h"

// Runs one frame in a fixed order. The window's focus comes first, even with sound off, because it
// can pause, resume or start the sound, and `paused` is read only after it. The pump and slow mode
// go on during a pause, while the lip clock, the clean-up and the sources wait.
void CExoSound::Update(CZypCamera* camera, int) {
    constexpr uint32_t FramesBetweenCleanUps = 60;
    ++m_nFrame;
    FollowWindowFocus();
    if (!m_bSoundOn)
        return;
    const bool paused = m_nPauseCount > 0;
    m_limiter.Update();
    ApplyPendingMusicState();
    if (camera)
        PlaceListener(*camera);
    DoXACTWork();
    if (!paused)
        StepLipClock();
    if (!paused && m_nFrame % FramesBetweenCleanUps == 0)
        CleanUpOneShots();
    StepSlowStops();
    StepSlowStops();
    StepSlowMode();
    if (!paused)
        UpdateSources();
}

// Sound comes back a few frames after the focus, when the game is running again.
void CExoSound::FollowWindowFocus() {
    // WindowPaused is 0 while the window holds no pause, and a frame counter otherwise. Losing the
    // focus sets it to 1, so the ninth frame with focus brings it to 10 and resumes. It then runs
    // on to 19 and wraps to 0.
    constexpr int32_t ResumeAt = 10, SettledAt = 20;
    if (!WindowActive) {
        // When the game already holds a pause, WindowPaused is not set here, so the returning
        // focus does not end that pause.
        if (m_nPauseCount == 0) {
            Pause(1);
            WindowPaused = 1;
        }
        return;
    }
    if (WindowPaused == 0)
        return;
    WindowPaused = (WindowPaused + 1) % SettledAt;
    if (WindowPaused != ResumeAt)
        return;
    if (m_nPauseCount > 0)
        Resume();
    if (m_bAudioPending)
        StartAudio();
}

void CExoSound::CleanUpOneShots() {
    constexpr uint32_t LongestOneShot = 10'000;
    const uint32_t now = g_soundHooks.tickCount();
    // The list is emptied first and the survivors are put back, so nothing that StopCue does to
    // m_oneShots can disturb the loop.
    for (_PCSoundCue* instance : std::exchange(m_oneShots, {})) {
        if (!instance)
            continue;
        const _PCWave* wave = instance->wave;
        // Without an open stream it is over at once. With one it must be both older than 10,000
        // ticks and silent: started at 5,000, it goes at 16,000 unless it still plays.
        const bool over = !wave || !SOUNDAPI_StreamOpen(instance->handle) ||
                          (now - wave->lastOneShotTime > LongestOneShot &&
                           !(SOUNDAPI_GetStatus(instance->handle) & SoundStatus_Playing));
        if (over)
            instance->bank.StopCue(instance);
        else
            m_oneShots.emplace_back(instance);
    }
    // A one-shot needs its source only to start.
    std::erase_if(m_temporarySources, [](const auto& source) {
        const CSoundCue* cue = source->GetSoundCue(0);
        return !cue || (!cue->IsPlaying() && !cue->m_bMuted);
    });
}

void CExoSound::StepSlowStops() {
    for (_PCWaveSlowStop& stop : m_slowStops) {
        // An entry has to arrive with at least one step. From 4, the factors are 2/3, 1/2 and 0,
        // and the fourth step unloads the handle instead of dividing by zero.
        if (--stop.stepsLeft == 0)
            SOUNDAPI_Unload(stop.handle);
        else
            SendAttenuation(stop.handle, AttenuationOf((1 - 1.0f / stop.stepsLeft) * LevelOf(stop.volume)));
    }
    std::erase_if(m_slowStops, [](const _PCWaveSlowStop& stop) { return stop.stepsLeft == 0; });
}

void CExoSound::DoXACTWork() {
    // What the pump starts would pump in turn.
    if (!m_bSoundOn || std::exchange(m_bPumping, true))
        return;
    SOUNDAPI_UpdateAllStreams();
    SOUNDAPI_UpdateNotifications();
    for (;;) {
        long kind = 0;
        void *instance = nullptr, *bank = nullptr;
        const SoundHandle handle = SOUNDAPI_GetNextNotification(&kind, &instance, &bank);
        if (handle == InvalidSoundHandle)
            break;
        if (kind == SoundNotify_End)
            HandleEnd(*static_cast<_PCSoundCue*>(instance), handle);
        else
            HandleStart(*static_cast<_PCSoundCue*>(instance));
    }
    StepMusicFades();
    RepeatSounds();
    m_bPumping = false;
}

void CExoSound::HandleStart(_PCSoundCue& instance) {
    if (CSoundCue* cue = Find2DCue(&instance))
        Handle2DCueStart(*cue);
    else
        OfferToSources(instance, SoundNotify_Start);
}

void CExoSound::HandleEnd(_PCSoundCue& instance, SoundHandle handle) {
    // Taken before the handlers run, since they may let the instance go. Afterwards this address
    // is only compared, and `watched` is tested before use.
    const CSoundBank* bank = &instance.bank;
    const SafePointer<_PCSoundCue> watched = &instance;
    // The holder of a sound that repeats hears nothing of its pauses.
    if (!instance.repeating) {
        if (CSoundCue* cue = Find2DCue(&instance))
            Handle2DCueEnd(*cue);
        else
            OfferToSources(instance, SoundNotify_End);
    }

    if (handle == m_music.awaitedVia)
        HandleViaEnd();
    else if (watched && handle == watched->handle)
        watched->bank.StopCue(watched);
    else
        SOUNDAPI_Unload(handle);

    std::erase_if(m_voBanks, [&](const auto& voBank) {
        return voBank->GetUseCount() == 0 && voBank->GetSoundBank() == bank;
    });
}

void CExoSound::Handle2DCueEnd(CSoundCue& cue) {
    // Init comes last here: it would drop this pointer without giving back the use, and forget the
    // bank and index that the cut-scene needs. It also spares the second lip data, which DeleteLip
    // clears.
    cue.ReleaseVOBank();
    if (cue.m_bCutscene) {
        cue.m_pBank->UnRegisterCutsceneNotification(cue.m_nCueIndex);
        m_lipClock.reset();
    }
    cue.DeleteLip();
    cue.Init();
}

void CExoSound::OfferToSources(const _PCSoundCue& instance, long kind) {
    for (CSoundSource* source : m_voices)
        if (source && source->HandleNotification(&instance, kind))
            return;
}

void CExoSound::RepeatSounds() {
    constexpr uint32_t TimeBetweenChecks = 1000;
    const uint32_t now = g_soundHooks.tickCount();
    if (m_nPauseCount > 0 || now - m_nLastDelayCheck <= TimeBetweenChecks)
        return;
    m_nLastDelayCheck = now;
    std::erase_if(m_delays, [](const _PCSoundDelay& delay) { return !delay.instance; });
    for (_PCSoundDelay& delay : m_delays) {
        _PCSoundCue* instance = delay.instance;
        // Checks lie more than 1,000 ticks apart, so a delay is rounded up to the next one: 1,500
        // from tick 0, with checks at 1,001 and 2,002, is over at the second.
        if (!instance || now - delay.start <= delay.delay)
            continue;
        // While the last sound still has its handle, only the clock restarts. A failed start
        // leaves the clock alone, so the next check tries again.
        if (!instance->HasHandle()) {
            uint32_t result = 0;
            if (!instance->bank.PlayCue(delay.source, instance->entry.cueIndex, &instance, 0, 0, &result))
                continue;
            instance->Notify(SoundNotify_End);
        }
        delay.Restart(now);
    }
}
