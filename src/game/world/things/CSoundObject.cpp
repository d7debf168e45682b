/*
 * Plays the cue named in the template from the object's place, and takes a tied placeable along
 * when the sound is moved.
 */
#include "game/world/things/CSoundObject.h"

#include "game/Game.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ObjectTemplate.h"

void CSoundObject::CreateStaticCResObject() {
    m_pTemplate = std::make_unique<ObjectTemplate>(ObjectType::SoundObject, m_cTemplateResRef);
}

int CSoundObject::Activate() {
    CGameObject::Activate();
    // A second activation must not start the cue afresh while it is still heard.
    if (m_cue.IsPlaying())
        return 1;
    const SavedFields fields = m_pTemplate->Fields();
    m_cSoundSource.StopCue(&m_cue, 1);
    m_cSoundSource.PlayCue(&m_cue, fields.Value<CExoString>("Cue"), AnyVariation,
                           fields.Value("Volume", CSoundSource::NormalVolume));
    return 1;
}

void CSoundObject::SetPosition(const Vector& position) {
    m_cPositional.SetPosition(position);
    m_cSoundSource.UpdatePosition(position);
    // The tag is looked up anew at each move, so the placeable may appear or go at any time.
    const auto tag = m_pTemplate->Fields().Value<CExoString>("TiedTo");
    if (CGameObject* placeable = Objects().GetObjectByTag(tag, 0, ObjectType::ArtPlaceable))
        placeable->SetPositionFar(position, 0);
}
