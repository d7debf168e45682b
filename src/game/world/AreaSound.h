#pragma once

// The music, the reverb and the ambient sounds of the active area, which follow the sound environment that
// the player is in.

#include "game/world/CResArea.h"
#include "sound/CSoundCue.h"

#include <map>

class AreaSound {
public:
    static constexpr uint16_t NoOverride = 0xFFFF;

    // Null is an environment of silence. An ambient sound that both environments have goes on.
    void Enter(const SoundEnvironment* environment);
    void OverrideMusic(uint16_t state);
    void PCCueDeleted(void* instance);

    uint16_t m_nMusicOverride = NoOverride;

private:
    void PlayMusic() const;

    const SoundEnvironment* m_pEnvironment = nullptr;
    std::map<CExoString, CSoundCue> m_ambience;
};
