#pragma once

// Banks outside the cue sheet, which the engine loads by name and shares by a use count: a creature's sound
// set, and the spoken lines of a conversation. All of them go with the area (CExoSound::PartialShutdown), so
// whoever keeps one beyond that holds it through a SafePointer.

#include "sound/banks/CSoundBank.h"
#include "sound/banks/CWaveBank.h"

// A streamed sound bank with its own wave bank.
class SharedBank {
public:
    // Null until Init has succeeded.
    CSoundBank* GetSoundBank() const { return m_pSoundBank.get(); }

    uint32_t GetUseCount() const { return m_nUses; }
    void AddUse() { ++m_nUses; }
    void RemoveUse() { m_nUses -= m_nUses > 0; }

protected:
    int Load(const CExoString& name, const CExoString& folder);

private:
    std::unique_ptr<CWaveBank> m_pWaveBank;
    std::unique_ptr<CSoundBank> m_pSoundBank;
    uint32_t m_nUses = 0;
};

class CSoundSet : public SharedBank, public SafePointerList<CSoundSet> {
public:
    // Reads from the folder "soundsets".
    int Init(const CExoString& name);

    uint64_t m_nReleaseTime = 0; // of the last use, in microseconds
};

class CVOSoundBank : public SharedBank, public SafePointerList<CVOSoundBank> {
public:
    // Reads from the folder below "vo" that is named by the first three characters.
    int Init(const CExoString& name);
};
