#pragma once

// The sound engine: the one object through which the game plays cues, speech and music.
//
// Cues are found by name in the cue sheet, and their banks are loaded when they are first played. The game
// makes the engine once and then sets the volumes, which start at 0 for voices and effects. It calls
// StartAudio or InitMusic when sound may begin, Update after each frame and PartialShutdown between areas.
// Until audio starts, cues with a handle are held back and streamed one-shots are dropped.
//
// Without a usable cue sheet sound is off, and every operation does nothing. Without a sound card everything
// runs as usual, in silence. What the engine needs of the game is in Hooks.h. Main thread only.

#include "sound/CSoundLimiter.h"
#include "sound/CSoundSource.h"
#include "sound/MusicState.h"
#include "sound/banks/SharedBanks.h"

#include <array>
#include <optional>

class CZypCamera;

class CExoSound {
public:
    static constexpr size_t VoiceCount = 128;
    // The music is the first cue of this bank of the cue sheet.
    static constexpr uint32_t MusicBankIndex = 54;
    static constexpr Attenuation DuckingTarget = -1500;

    // The engine is g_pExoSound while it lives, also when sound is off.
    CExoSound();
    ~CExoSound();
    CExoSound(const CExoSound&) = delete;
    CExoSound& operator=(const CExoSound&) = delete;

    // --- Life cycle.
    bool IsOn() const { return m_bSoundOn; }
    // Applies the music volume of the options, and plays what was held back once the window is active.
    void StartAudio();
    // Ends every sound and frees all but the resident banks. Audio must be started again afterwards.
    void PartialShutdown();
    // A null camera leaves the listener where it is.
    void Update(CZypCamera* camera, int = 0);
    // The event pump: ends of sounds, fades and repeats. It runs in each update and before each start.
    void DoXACTWork();
    // Pauses nest. Sounds that start during a pause are heard.
    void Pause(int withMusic);
    void Resume();
    // There is no such thread, as the platform keeps sounds going by itself. These four record their flags,
    // and deactivating applies a pending music state.
    void ActivateUpdateThread() { m_bUpdateInactive = false; }
    void DeactivateUpdateThread();
    void PauseAmbient_Combat() { m_bAmbientCombatPause = true; }
    void ResumeAmbient_Combat() { m_bAmbientCombatPause = false; }

    // --- Playing. Starts give the bank's result: 0 when nothing started or the cue was held back.
    // With `keepVariation` the cue is the music, which plays the current music variation.
    uint32_t Play2DCue(CSoundCue* cue, const CExoString& name, uint32_t variation = AnyVariation,
                       int keepVariation = 0, int cutscene = 0);
    // With `release` the handle is emptied too.
    void Stop2DCue(CSoundCue* cue, int release);
    uint32_t Play2DOneShotCue(const CExoString& name, uint32_t variation = AnyVariation);
    // While the minigame runs, these two play without a position.
    uint32_t Play3DCue(CSoundCue* cue, const CExoString& name, Vector position,
                       uint32_t variation = AnyVariation);
    void Play3DOneShotCue(const CExoString& name, Vector position, uint32_t variation = AnyVariation);
    // Plays the cue named by the bank's name and the line, or its variant ending in "f" for a female player.
    uint32_t PlayVOCue(CVOSoundBank* bank, CSoundCue* cue, const CExoString& line);
    // Sets "Volume" (0 to 1) or "Pitch" of a playing cue.
    void SetParameter(CSoundCue* cue, const CExoString& name, float value, uint16_t = 0);

    // --- Shared banks. An empty name leaves the pointer as it is; a bank that can't be read clears it.
    void AcquireSoundSet(const CExoString& name, CSoundSet** set);
    void UnacquireSoundSet(CSoundSet** set);
    // 1 only when the bank had to be loaded.
    int AcquireVOSoundBank(const CExoString& name, CVOSoundBank** bank);
    void UnacquireVOSoundBank(CVOSoundBank** bank);

    // --- Music. A queued state takes effect in the next update.
    void InitMusic(int minigame);
    void SetMusicState(uint16_t state, int noQueue, int stopped);
    // The state of exploring. It is queued unless the music is stopped, held or that of combat.
    void SetNormalMusicState(uint16_t state);
    void SetCombatMusicState(uint16_t state) { m_music.combatState = state; }
    // Goes back to the normal state: by way of the state CombatOver, or with `restore` out of slow mode.
    void StopCombatMusic(int restore);
    // Variable 0 is the music state. This changes the piece at once, but not the recorded state.
    void SetInteractiveAudioVariable(uint32_t variable, uint16_t value);
    uint16_t GetMusicState() const { return m_music.currentState; }
    uint16_t GetNormalMusicState() const { return m_music.normalState; }
    uint16_t GetCombatMusicState() const { return m_music.combatState; }
    void DisableMusicStateChanges(bool disabled) { m_music.changesDisabled = disabled; }

    // --- Volumes, from 0 to 1. Those of music and effects also change what is playing.
    void SetMusicVolume(float volume);
    void SetSoundFXVolume(float volume);
    void SetVoiceVolume(float volume);
    void SetSliderVolume(float volume);
    void SetListenerVolume(float volume) { m_fListenerVolume = ClampLevel(volume); }
    void HeadphoneSupport(int) {}

    // --- Slow mode. The pitch shift ramps to the factor and back in half a second of world time.
    void ActivateSlowMode(float pitchFactor, int playEffects, int switchMusic);
    void DeactivateSlowMode(int playEffects, int switchMusic);
    bool IsSlowModeOn() const { return m_slowMode.on; }
    float GetPitchShift() const { return m_slowMode.pitchShift; }

    // --- The listener and its surroundings. `up` is as the sound API wants it: the axis that points down.
    void SetListenerPosition(Vector position);
    void SetListenerOrientation(Vector front, Vector up);
    Vector GetListenerPosition() const { return m_vListenerPosition; }
    // In a cut-scene's shots the listener stands this far in front of the camera.
    void SetCutsceneListenerDistance(float distance) { m_fCutsceneListenerDistance = distance; }
    void LoadEnvironmentalAudioPresets();
    // Chooses the row of "EnvAudio" whose reverb positional sounds get from now on. Row 0 means none.
    void SetEnvironment(int id);

    CSoundLimiter& GetLimiter() { return m_limiter; }

    // --- Cut-scenes and lips.
    void LoadCutsceneLipList(const CExoString& area);
    // Plays the cue of that name, and moves the lips of its speakers as their lines come.
    void PlayCutsceneAudio(const CExoString& cutscene);
    // Hands over the lip data of a line of the current cut-scene. Each line's data is there only once.
    LipData GetCutsceneLip(uint32_t index, CExoString* speakerTag);
    // Prefers the variant for a female player unless the voice is `alien`.
    static int LoadLip(const CExoString& name, int alien, LipData* lip);

    // --- The cue sheet. Names ignore case.
    CSoundCueBank* GetSoundCueBank(const CExoString& name) const;
    // The same for a cue that is to be heard, so that it is reported when it is missing.
    CSoundCueBank* GetWantedCue(const CExoString& name) const;
    CSoundBank* GetSoundBank(uint32_t index) const;
    CWaveBank* GetWaveBank(uint32_t index) const;
    CWaveBank* FindWaveBank(const CExoString& name) const;
    // The entry's bank, activated. Null when there is no entry or the bank can't be read.
    CSoundBank* GetActiveBank(const CSoundCueBank* entry) const;
    // With the flag set the bank streams; otherwise its waves are kept in memory.
    int ActivateWaveBank(const CExoString& name, int flag);
    int ActivateSoundBank(const CExoString& name, int flag);

    // --- For banks, sources and cue handles.
    // Frees a voice when all are taken.
    CSoundSource** GetFreeVoice();
    void AddToMutedLoopingList(CSoundSource* source);
    void RemoveFromMutedLoopingList(CSoundSource* source);
    void Add2DSoundCue(CSoundCue* cue);
    bool IsAudioPending() const { return m_bAudioPending; }
    void HoldBack(_PCSoundCue& instance, CSoundSource* source);
    void StartRepeating(_PCSoundCue& instance, CSoundSource* source);
    // Stops an instance for good, also one that repeats.
    void EndInstance(_PCSoundCue* instance);
    void WatchOneShot(_PCSoundCue& instance);
    // Takes the handle over, fades it out within a few frames and unloads it.
    void StopSlowly(SoundHandle handle, Attenuation volume);
    void PCCueDeletedSoundDelay(void* instance);
    void PCCueDeletedSoundSources(void* instance);
    int32_t GetMusicVariation() const { return m_music.variation; }
    float GetLevel(VolumeGroup group) const;
    // Null when sounds get no reverb.
    const DSFXI3DL2Reverb* GetReverb() const;
    // The debug log prints nothing.
    static void SoundLog(const char* format, ...) __attribute__((format(printf, 1, 2)));

private:
    // A start that is held back until audio has started.
    struct _PCSoundWait {
        SafePointer<_PCSoundCue> instance;
        SafePointer<CSoundSource> source;
    };

    // A sound that repeats after a random pause. Times are in milliseconds.
    struct _PCSoundDelay {
        void Restart(uint32_t now);

        SafePointer<_PCSoundCue> instance;
        SafePointer<CSoundSource> source;
        uint32_t interval = 0;
        uint32_t length = 0;
        uint32_t start = 0;
        uint32_t delay = 0;
    };

    // A line of speech that is fading out.
    struct _PCWaveSlowStop {
        SoundHandle handle;
        uint32_t stepsLeft;
        Attenuation volume; // at the start of the fade
    };

    struct Fade {
        // From 0 to 1, which is its end.
        float Progress() const;

        uint32_t start;
        uint32_t duration;
    };

    struct Music {
        uint16_t currentState = MusicState::None;
        uint16_t pendingState = MusicState::None;
        uint16_t normalState = MusicState::None;
        uint16_t combatState = MusicState::Combat;
        bool stopped = true;
        bool changesDisabled = false;
        int32_t variation = NoVariation;
        std::optional<_PCSoundTransition> transition; // the one that was begun last
        std::optional<Fade> fadeIn;
        std::optional<Fade> fadeOut;
        SoundHandle fadingOut = InvalidSoundHandle;
        SoundHandle awaitedVia = InvalidSoundHandle; // Its end starts the transition's target.
    };

    struct SlowMode {
        static constexpr uint32_t RampTime = 500;
        enum class Ramp { None, Entering, Leaving };

        // Starts a ramp, or turns a running one round where it is.
        void Begin(Ramp direction);

        bool on = false;
        Ramp ramp = Ramp::None;
        uint64_t rampClock = 0; // the world time of the last step
        uint32_t remaining = RampTime;
        float pitchFactor = 0;
        float pitchShift = 0;
    };

    struct CutsceneLine {
        uint32_t id;
        CExoString speakerTag;
        bool alien;
        float startTime;
        LipData lip;
    };

    struct Cutscene {
        CExoString name;
        std::vector<CutsceneLine> lines;
    };

    // --- Life cycle and banks.
    int LoadSoundCueList();
    void ActivateResidentBanks();
    void ReleaseSounds();
    void ReplayWaitingSounds();
    std::optional<size_t> FindBank(const CExoString& name) const;
    bool HasVOBank(const CVOSoundBank* bank) const;

    // --- Playback.
    bool Start2DCue(CSoundCue& cue, bool music, uint32_t* result);
    void Follow2DCue(CSoundCue& cue);
    CSoundCue* Find2DCue(const _PCSoundCue* instance) const;
    CSoundCue* Get2DCue(size_t slot) const;

    // --- Voices.
    CSoundSource** FindSpareVoice();
    void TakeVoiceFrom(CSoundSource& source);
    void UpdateSources();
    void RestartMutedLoops();

    // --- The update.
    void FollowWindowFocus();
    void PlaceListener(CZypCamera& camera);
    void ChooseEnvironment(Vector player);
    void CleanUpOneShots();
    void StepSlowStops();

    // --- The event pump.
    void HandleStart(_PCSoundCue& instance);
    void HandleEnd(_PCSoundCue& instance, SoundHandle handle);
    void Handle2DCueEnd(CSoundCue& cue);
    void OfferToSources(const _PCSoundCue& instance, long kind);
    void RepeatSounds();

    // --- Music, volumes and slow mode.
    CSoundCueBank* GetMusicEntry() const;
    void QueueMusicState(uint16_t state);
    void ApplyPendingMusicState();
    void ChangeMusic(const CSoundCueBank& entry, int32_t from, int32_t to);
    void EndMusicPiece();
    void EndFadeOut();
    void PlayMusicPiece(const CExoString& cue, int32_t variation);
    void PlayViaPiece(const CSoundCueBank& entry);
    void PlayTargetPiece(const CSoundCueBank& entry, int32_t variation);
    void HandleViaEnd();
    void StepMusicFades();
    void ApplyMusicOption();
    static float MusicLevel(float volume);
    void SetLevelEverywhere(VolumeGroup group);
    void StepSlowMode();

    // --- Cut-scenes.
    void Handle2DCueStart(CSoundCue& cue);
    void StepLipClock();

    bool m_bSoundOn = false;
    bool m_bAudioPending = true;
    bool m_bUpdateInactive = true;
    bool m_bAmbientCombatPause = false;
    bool m_bPumping = false;
    uint32_t m_nFrame = 0;
    int m_nPauseCount = 0;
    int m_nMusicPauseCount = 0;

    std::vector<std::unique_ptr<CSoundCueBank>> m_cues; // sorted by name, as are the banks
    std::vector<std::unique_ptr<CWaveBank>> m_waveBanks;
    std::vector<std::unique_ptr<CSoundBank>> m_soundBanks;
    std::unique_ptr<CWaveBank> m_pBlankWaveBank;
    std::vector<std::unique_ptr<CSoundSet>> m_soundSets;
    std::vector<std::unique_ptr<CVOSoundBank>> m_voBanks;

    std::array<CSoundSource*, VoiceCount> m_voices{};
    std::vector<CSoundSource*> m_mutedLooping;                     // sources whose loop has lost its voice
    std::vector<std::unique_ptr<CSoundSource>> m_temporarySources; // of positioned sounds without an object
    size_t m_nFirstVoiceToDuck = 0;

    std::vector<SafePointer<CSoundCue>> m_2DCues;
    std::vector<SafePointer<_PCSoundCue>> m_oneShots;
    std::vector<_PCSoundWait> m_waits;
    std::vector<_PCSoundDelay> m_delays;
    uint32_t m_nLastDelayCheck = 0;
    std::vector<_PCWaveSlowStop> m_slowStops;

    Vector m_vListenerPosition{};
    Vector m_vListenerFront{};
    Vector m_vListenerUp{};
    float m_fCutsceneListenerDistance = 0;

    float m_fListenerVolume = 1;
    float m_fVoiceLevel = 0;
    float m_fEffectsLevel = 0;
    float m_fMusicLevel = 1;
    float m_fSliderLevel = 1;
    float m_fMusicSetting = 0; // as it was given to SetMusicVolume
    Music m_music;
    CSoundCue m_musicCue;
    SlowMode m_slowMode;

    std::vector<DSFXI3DL2Reverb> m_presets;
    const DSFXI3DL2Reverb* m_pPreset = nullptr;
    int m_nEnvironment = 0;
    std::optional<int> m_environmentTrigger; // the value of the trigger that the player was last in
    CSoundLimiter m_limiter;

    std::vector<Cutscene> m_cutscenes;
    Cutscene* m_pCutscene = nullptr;
    CSoundCue m_cutsceneCue;
    std::optional<float> m_lipClock; // seconds since the audio started, while lines are waiting
};

inline CExoSound* g_pExoSound = nullptr;

inline bool SoundIsOn() {
    return g_pExoSound && g_pExoSound->IsOn();
}

// The setting Sound/NoSound: everything plays, but silently.
inline bool NoSoundFlag = false;
// The setting Sound/EnviroFX: positional sounds get the reverb of their environment.
inline bool EnvironmentalFXEnabled = true;
// The starts that were held back are being made now.
inline bool bPlayingWaitSounds = false;
// The player is in a conversation, as of the last update.
inline int32_t g_bInConversation = 0;
// 0 in normal play and 1 while the window is inactive. It counts the first frames after the focus is back.
inline int32_t WindowPaused = 0;
