// The engine's life cycle: start, pause, the end of an area, and the sounds that wait for audio to start.

#include "sound/CExoSound.h"

#include "core/base/SettingsSerializer.h"
#include "engine/backend/ZyphraWindow.h"

CExoSound::CExoSound() {
    constexpr float RunningListenerVolume = 0.9f;
    // Set before the early return, so the engine can be found even when sound stays off.
    g_pExoSound = this;
    EnvironmentalFXEnabled = SettingsSerializer::GetSetting("Sound", "EnviroFX", 1) != 0;
    // Only negative results are failures; COM that was already initialised on this thread gives a
    // positive one and passes.
    if (!LoadSoundCueList() || CoInitialize(nullptr) < 0)
        return;
    NoSoundFlag = SettingsSerializer::GetSetting("Sound", "NoSound", 0) != 0;
    SOUNDAPI_Init();
    SetListenerVolume(RunningListenerVolume);
    LoadEnvironmentalAudioPresets();
    // Set before the banks are activated, since lookups such as GetWaveBank give null while it is
    // false.
    m_bSoundOn = true;
    ActivateResidentBanks();
}

CExoSound::~CExoSound() {
    ReleaseSounds();
    SOUNDAPI_ShutDown();
    // Cleared last, so the pointer still holds while sounds are being released.
    g_pExoSound = nullptr;
}

void CExoSound::PartialShutdown() {
    if (!m_bSoundOn)
        return;
    ReleaseSounds();
    m_bAudioPending = true;
    // Pauses don't carry over: both counts are dropped together with the pause itself.
    m_nPauseCount = m_nMusicPauseCount = 0;
    SOUNDAPI_PauseAll(false);
    m_music = {};
    m_slowMode = {};
    m_nEnvironment = 0;
    m_environmentTrigger.reset();

    // LoadSoundCueList appends to the bank lists, so ReleaseSounds must have emptied them. If the
    // sheet can't be read this time, sound goes off here.
    m_bSoundOn = LoadSoundCueList();
    ActivateResidentBanks();
    LoadEnvironmentalAudioPresets();
    m_bUpdateInactive = false;
}

// Leaves no sound, no bank and no source with a voice. The game's sources and handles are empty afterwards.
void CExoSound::ReleaseSounds() {
    SOUNDAPI_StopAll();
    m_temporarySources.clear();
    // These are plain pointers to sources owned elsewhere, so they are cleaned up but not deleted.
    for (CSoundSource* source : m_voices)
        if (source)
            source->CleanUp();
    for (CSoundSource* source : m_mutedLooping)
        if (source)
            source->CleanUp();
    m_mutedLooping.clear();
    for (size_t slot = 0; slot < m_2DCues.size(); ++slot)
        if (CSoundCue* cue = Get2DCue(slot))
            cue->Init();
    m_2DCues.clear();
    m_musicCue.Init();
    m_cutsceneCue.Init();
    m_pCutscene = nullptr;
    m_lipClock.reset();
    // The list of cut-scenes stays; only its lip data go.
    for (Cutscene& cutscene : m_cutscenes)
        for (CutsceneLine& line : cutscene.lines)
            line.lip = {};

    // Sound banks refer to wave banks and to the entries of the cue sheet.
    m_soundSets.clear();
    m_voBanks.clear();
    m_soundBanks.clear();
    m_waveBanks.clear();
    m_pBlankWaveBank.reset();
    m_cues.clear();

    m_oneShots.clear();
    m_waits.clear();
    m_delays.clear();
    m_slowStops.clear();
    SOUNDAPI_UnloadAll();
}

void CExoSound::DeactivateUpdateThread() {
    m_bUpdateInactive = true;
    ApplyPendingMusicState();
}

void CExoSound::Pause(int withMusic) {
    if (!m_bSoundOn)
        return;
    if (m_nPauseCount++ == 0)
        SOUNDAPI_PauseAll(true);
    // Without `withMusic` the music is let go on after the general pause, unless an outer pause
    // holds it: after Pause(1), Pause(0) leaves it silent.
    if (const _PCSoundCue* music = m_musicCue.GetSounding(); music && m_nMusicPauseCount == 0)
        SOUNDAPI_Pause(music->handle, withMusic);
    if (withMusic)
        ++m_nMusicPauseCount;
}

void CExoSound::Resume() {
    if (!m_bSoundOn)
        return;
    // Stays at 0 on a surplus Resume. A negative count would make the next Pause miss its test for
    // 0.
    m_nPauseCount = std::max(m_nPauseCount - 1, 0);
    m_nMusicPauseCount = std::max(m_nMusicPauseCount - 1, 0);
    if (m_nPauseCount == 0) {
        SOUNDAPI_UpdateAllStreams();
        SOUNDAPI_PauseAll(false);
    }
}

void CExoSound::StartAudio() {
    if (!m_bSoundOn)
        return;
    ApplyMusicOption();
    // The window is tested first, so a call while it is inactive leaves the flag set and a later
    // call can still replay.
    if (WindowActive && std::exchange(m_bAudioPending, false))
        ReplayWaitingSounds();
}

void CExoSound::HoldBack(_PCSoundCue& instance, CSoundSource* source) {
    SoundLog("SND: Wait Sound(%s)\n", instance.entry.name.CStr());
    // Starts are kept in the order they came, and are replayed in it.
    m_waits.push_back({&instance, source});
}

void CExoSound::ReplayWaitingSounds() {
    bPlayingWaitSounds = true;
    // The list is emptied before the loop, so a start that is held back again meanwhile goes into
    // a fresh list and doesn't disturb this one.
    for (const _PCSoundWait& wait : std::exchange(m_waits, {})) {
        _PCSoundCue* instance = wait.instance;
        if (!instance)
            continue;
        uint32_t result = 0;
        if (!instance->bank.PlayCue(wait.source, instance->entry.cueIndex, &instance, 0, 0, &result))
            EndInstance(wait.instance);
        else if (!instance->entry.loops)
            instance->Notify(SoundNotify_End);
    }
    bPlayingWaitSounds = false;
}

void CExoSound::SoundLog(const char*, ...) {}
