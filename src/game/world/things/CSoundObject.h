#pragma once

// A sound that comes from a place in the area, such as a brazier or a bell buoy.

#include "game/world/CGameObject.h"
#include "game/world/aspects/CGameObject_Positional.h"
#include "game/world/aspects/CGameObject_SoundSource.h"

class CSoundObject final : public CGameObject {
public:
    CSoundObject() { SetParents(); }

    void CreateStaticCResObject() override;
    // Starts the cue, unless it plays.
    int Activate() override;
    // The sound stays silent, also in a save, until it is activated again.
    void Stop() { Deactivate(0); }
    // Also moves the placeable to which the sound is tied.
    void SetPosition(const Vector& position);

    CSoundObject* AsCSoundObject() override { return this; }
    CGameObject_Positional* GetCGameObject_Positional() override { return &m_cPositional; }
    CGameObject_SoundSource* GetCGameObject_SoundSource() override { return &m_cSoundSource; }

private:
    CGameObject_Positional m_cPositional;
    CSoundCue m_cue;
    CGameObject_SoundSource m_cSoundSource;
};
