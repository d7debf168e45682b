/*
 * Reads a wave bank and the sound bank built on it, and keeps the pair only if both succeed.
 */
#include "sound/banks/SharedBanks.h"

int SharedBank::Load(const CExoString& name, const CExoString& folder) {
    auto waveBank = std::make_unique<CWaveBank>(name);
    auto soundBank = std::make_unique<CSoundBank>(*waveBank);
    if (!waveBank->Activate(1, folder) || !soundBank->Activate(folder))
        return 0;
    // Replaced first, so that an earlier sound bank goes before its wave bank.
    m_pSoundBank = std::move(soundBank);
    m_pWaveBank = std::move(waveBank);
    return 1;
}

int CSoundSet::Init(const CExoString& name) {
    return Load(name, "soundsets\\");
}

int CVOSoundBank::Init(const CExoString& name) {
    constexpr int PrefixLength = 3;
    CExoString folder;
    folder.Format("vo\\%s\\", name.Left(PrefixLength).CStr());
    return Load(name, folder);
}
