#pragma once

// A sound bank: the categories, sounds and cues of the description NAME_xsb.txt, and their playback.
//
// The engine and the sound sources start cues here by their index; the game does so only for one-shots of a
// sound set. The bank owns every instance that it starts, and ends them all when it shuts down.

#include "sound/banks/BankRecords.h"

#include <memory>
#include <optional>

class BankText;
class CSoundSource;
class CWaveBank;

class CSoundBank : public SafePointerList<CSoundBank> {
public:
    static constexpr int32_t NotInCueSheet = -1;

    // The results of a start.
    static constexpr uint32_t NotStarted = 0;
    static constexpr uint32_t Started = 1;
    static constexpr uint32_t MusicStarted = 0xFFFFFFFF;

    // The bank has the name of its own wave bank, which must outlive it.
    explicit CSoundBank(CWaveBank& waveBank, int32_t cueSheetIndex = NotInCueSheet);
    ~CSoundBank();
    CSoundBank(const CSoundBank&) = delete;
    CSoundBank& operator=(const CSoundBank&) = delete;

    const CExoString& GetName() const;

    // --- Activation.
    // Reads the description anew, and loads the waves when the own wave bank keeps them in memory.
    int Activate(const CExoString& folder);
    // Activates a bank of the cue sheet for streaming, unless it is active.
    int ActivateSoundAndWaveBanks();
    void ShutDown();
    bool IsActive() const { return m_bActivated; }

    // --- Cues.
    // Makes the template of an entry, which must outlive the bank.
    void AddCue(CSoundCueBank* entry);
    // Null for an index without a cue.
    CSoundCueBank* GetCue(uint32_t cueIndex) const;
    // Ignores case.
    std::optional<uint32_t> FindCue(const CExoString& name) const;
    // Holds for the starts that follow.
    int SelectSoundVariation(uint32_t cueIndex, uint32_t variation);

    // --- Playback. A null source plays without a position.
    // Makes a new instance; one that repeats or was held back is played again instead. Before audio has
    // started the cue is held back: that gives 1 too, but leaves `result` at NotStarted. The music plays the
    // engine's current variation.
    int PlayCue(CSoundSource* source, uint32_t cueIndex, _PCSoundCue** instance, int music, int slowMode,
                uint32_t* result, float scale = 1);
    int PlayOneShotCue(CSoundSource* source, uint32_t cueIndex, uint32_t variation, int slowMode,
                       uint32_t* result);
    // Ends the sound, and destroys the instance unless it is a template or repeats.
    void StopCue(_PCSoundCue* instance);
    // Cut-scene audio needs nothing of its bank: the engine's lip clock follows it.
    int RegisterCutsceneNotification(uint32_t cueIndex) const;
    void UnRegisterCutsceneNotification(uint32_t cueIndex) const {}

    // --- Volumes.
    void SetGroupLevel(VolumeGroup group, float level);
    // Brings the playing cues, except for the music, to the levels of their categories.
    void RefreshVolumes();

    // Set for banks that stream, whose cues the sources count apart.
    int m_bActivationFlag = 0;

private:
    // --- Reading.
    void ReadCategories(BankText& text);
    void ReadSounds(BankText& text, bool voiceOver);
    void ReadWaveRefs(BankText& text, _PCSoundSound& sound);
    void ReadCues(BankText& text);
    uint32_t ValidCategory(int32_t index) const;
    void PreloadWaves();

    // --- Playback.
    bool HasCue(uint32_t cueIndex, const char* caller) const;
    _PCSoundCue& NewInstance(CSoundCueBank& entry);
    void Discard(_PCSoundCue& instance);
    bool StartOrHoldBack(_PCSoundCue& instance, CSoundSource* source, bool slowMode);
    bool StartOneShot(_PCSoundCue& instance, CSoundSource* source, bool slowMode);
    bool StartSound(_PCSoundCue& instance, const CSoundSource* source, bool slowMode);
    Attenuation BaseVolume(const _PCSoundCue& instance) const;

    CWaveBank& m_waveBank;
    int32_t m_nCueSheetIndex;
    bool m_bActivated = false;
    std::vector<_PCSoundCategory> m_categories;
    std::vector<_PCSoundSound> m_sounds;
    std::vector<std::unique_ptr<CSoundCueBank>> m_ownEntries;
    std::vector<std::unique_ptr<_PCSoundCue>> m_templates; // by cue index, with gaps
    std::vector<std::unique_ptr<_PCSoundCue>> m_playing;
};
