/*
 * Keeps the state of a cue that the game holds, and ends or mutes its sound. Start calls elsewhere
 * fill the handle; Stop passes the cue to its source if it has one and otherwise to the engine's
 * 2D cues, and Init empties it. Lip data is loaded by the line's name or taken line by line from a
 * cut-scene, and StartLipSync hands it to the speaker.
 */
#include "sound/CSoundCue.h"

#include "core/formats/CLIP.h"
#include "sound/CExoSound.h"

// Defined here because unique_ptr can delete CLIP and CBIP only where they are complete types.
LipData::LipData() = default;
LipData::LipData(LipData&&) = default;
LipData& LipData::operator=(LipData&&) = default;
LipData::~LipData() = default;

CSoundCue::~CSoundCue() {
    Stop(1);
}

void CSoundCue::Init() {
    m_pSource = nullptr;
    m_pBank = nullptr;
    m_pInstance = nullptr;
    m_pVOBank = nullptr;
    m_nCueIndex = NoCue;
    m_nVariation = AnyVariation;
    m_nSlot = NoSlot;
    m_bLooping = m_bMuted = m_bPlaying = m_bCutscene = false;
    m_fVolume = 0;
    m_fScale = 1;
    m_nCutsceneLine = BeforeFirstLine;
    m_lip = {};
}

void CSoundCue::Stop(int remove) {
    m_oidSpeaker = NoSpeaker;
    m_sLineName = {};
    m_bNoVariant = 0;
    DeleteLip();
    if (!SoundIsOn())
        return;
    // Unregistered while the bank and the index are still known, since the stop below can empty
    // the handle.
    if (std::exchange(m_bCutscene, false) && m_pBank)
        m_pBank->UnRegisterCutsceneNotification(m_nCueIndex);
    if (m_pSource) {
        m_pSource->StopCue(this, remove);
        return;
    }
    ReleaseVOBank();
    g_pExoSound->Stop2DCue(this, 1);
}

void CSoundCue::Mute() {
    // Stop(0) on a source's cue leaves this mark and the bank, from which UnMuteSoundCue starts
    // the loop again.
    if (m_bLooping)
        m_bMuted = true;
    if (m_bPlaying)
        Stop(0);
}

_PCSoundCue* CSoundCue::GetSounding() const {
    return m_pInstance && m_pInstance->HasHandle() ? m_pInstance.Get() : nullptr;
}

void CSoundCue::SetPosition(Vector position) {
    if (m_pSource)
        m_pSource->UpdatePosition(position);
}

float CSoundCue::GetMaxDistance(int& positional) const {
    constexpr float NoDistance = -1;
    positional = 1;
    if (!SoundIsOn() || !m_pBank)
        return NoDistance;
    const CSoundCueBank* entry = m_pBank->GetCue(m_nCueIndex);
    const _PCSoundSound* sound = entry ? entry->GetSound(0) : nullptr;
    positional = sound && sound->positional;
    // With -1, a test of the form distance < maximum fails at any distance, so such a cue never
    // counts as in range.
    return positional ? sound->maxDistance : NoDistance;
}

int CSoundCue::LoadLip(int second) {
    if (second) {
        m_bHasSecondLip = true;
        return CExoSound::LoadLip(m_sLineName, m_bNoVariant, &m_secondLip);
    }
    m_lip = {};
    if (m_sLineName.IsEmpty() || !g_soundHooks.isCreature(m_oidSpeaker))
        return 0;
    m_secondLip = {};
    m_bHasSecondLip = false;
    return CExoSound::LoadLip(m_sLineName, m_bNoVariant, &m_lip);
}

void CSoundCue::DeleteLip() {
    m_lip = {};
    m_secondLip = {};
}

void CSoundCue::GetNextCutsceneLip() {
    CExoString tag;
    m_lip = g_pExoSound->GetCutsceneLip(m_nCutsceneLine, &tag);
    // Without lip data the speaker is cleared too, so StartLipSync does not move the previous one.
    m_oidSpeaker = m_lip ? g_soundHooks.creatureByTag(tag) : NoSpeaker;
}

void CSoundCue::StartLipSync() {
    // A line without a speaker is passed too, or the lines after it would never start.
    ++m_nCutsceneLine;
    if (g_soundHooks.isCreature(m_oidSpeaker))
        g_soundHooks.lipSync(m_oidSpeaker, m_lip.text.get(), m_lip.binary.get());
}

void CSoundCue::ReleaseVOBank() {
    if (m_pVOBank)
        m_pVOBank->RemoveUse();
    m_pVOBank = nullptr;
}
