#pragma once

// The sounds of a game object: several cues at once, and the cries of its sound set.
//
// The cue handles belong to whoever plays them. The owner's DefaultUpdate moves the source along with it.

#include "sound/CSoundSource.h"

#include <vector>

class CGameObject;
class CSoundSet;

class CGameObject_SoundSource : public CSoundSource {
public:
    // As a mask of sound-set entries, in which bit n allows entry n.
    static constexpr int AllEntries = -1;

    CGameObject_SoundSource();
    ~CGameObject_SoundSource() override;

    // --- The sound set.

    // The empty name leaves the object without one.
    void SetSoundSet(const CExoString& name);
    const CExoString& GetSoundSet() const { return m_sSoundSet; }
    // The entry is a row of the table of sound-set entries. Row 0, and one that the mask forbids, is silent.
    void PlaySoundSet(int entry);
    // A cry that is still heard gives way only to one of a higher priority, or to one that interrupts.
    void PlaySoundSet(const CExoString& entry, int interrupt, int priority);
    // Allows only the entries of the mask. One restriction must be lifted before another is accepted.
    void DisableSoundSet(int mask);

    // --- CSoundSource.

    void ForEachCue(const std::function<void(CSoundCue&)>& visit) override;
    void UpdateMaxDistance(float distance) override;
    void AddSoundCue(CSoundCue* cue) override;
    CSoundCue* GetSoundCue(uint32_t slot) override;
    void PCCueDeleted(void* instance) override;
    void RemoveSoundCue(uint32_t slot) override;
    void StopAllCues(int keep) override;
    int HandleNotification(const _PCSoundCue* instance, long kind) override;
    void HandleMute(int inRange) override;
    int GetCuesOutOfRangeMuted() override;
    int IsGameObject() override { return 1; }
    void SlowModePitchShift() override;
    void Debug_NumberCuesPlaying(uint32_t* first, uint32_t* second) override;

    CGameObject* m_pOwner = nullptr;

private:
    std::vector<SafePointer<CSoundCue>> m_cues; // by their slots; free ones are null
    CExoString m_sSoundSet;
    SafePointer<CSoundSet> m_pSoundSet;
    int m_nAllowedEntries = AllEntries;
    int m_nCryPriority = 0;
    uint64_t m_nCryEnd = 0; // on the real timer
};
