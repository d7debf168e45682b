// Where the listener stands, and the reverb of its surroundings.

#include "core/formats/C2DA.h"
#include "engine/animation/CZypBehavior.h"
#include "engine/scene/CZypCamera.h"
#include "sound/CExoSound.h"

namespace {

// Added to the player's position to get the head, with z pointing up.
constexpr Vector HeadHeight{0, 0, 1.8f};

_SOUND_VECTOR ToSoundVector(Vector vector) {
    return {vector.x, vector.y, vector.z};
}

// A camera without a behavior counts as not showing a cut-scene.
bool ShowsCutscene(CZypCamera& camera) {
    constexpr int CutsceneCameraType = 4208;
    CZypBehavior* behavior = camera.GetBehavior(BehaviorType::Any);
    return behavior && behavior->GetType() == CutsceneCameraType;
}

// The preset starts zeroed, so a field that a read leaves unwritten is 0 and not garbage.
DSFXI3DL2Reverb ReadPreset(const C2DA& table, int row) {
    DSFXI3DL2Reverb preset{};
    table.GetINTEntry(row, "lRoom", &preset.lRoom);
    table.GetINTEntry(row, "lRoomHF", &preset.lRoomHF);
    table.GetFLOATEntry(row, "flRoomRolloffFactor", &preset.flRoomRolloffFactor);
    table.GetFLOATEntry(row, "flDecayTime", &preset.flDecayTime);
    table.GetFLOATEntry(row, "flDecayHFRatio", &preset.flDecayHFRatio);
    table.GetINTEntry(row, "lReflections", &preset.lReflections);
    table.GetFLOATEntry(row, "flReflectionsDelay", &preset.flReflectionsDelay);
    table.GetINTEntry(row, "lReverb", &preset.lReverb);
    table.GetFLOATEntry(row, "flReverbDelay", &preset.flReverbDelay);
    table.GetFLOATEntry(row, "flDiffusion", &preset.flDiffusion);
    table.GetFLOATEntry(row, "flDensity", &preset.flDensity);
    table.GetFLOATEntry(row, "flHFReference", &preset.flHFReference);
    return preset;
}

} // namespace

// Sends only real changes. With the sound off, the position isn't stored either, so the same
// position still counts as new once the sound is on.
void CExoSound::SetListenerPosition(Vector position) {
    if (!m_bSoundOn || position == m_vListenerPosition)
        return;
    m_vListenerPosition = position;
    SOUNDAPI_Set3DListenerPos(position.x, position.y, position.z);
}

void CExoSound::SetListenerOrientation(Vector front, Vector up) {
    if (!m_bSoundOn || (front == m_vListenerFront && up == m_vListenerUp))
        return;
    m_vListenerFront = front;
    m_vListenerUp = up;
    // The call takes the position along with the axes. PlaceListener turns the listener before it
    // moves it, so this is the position of the previous placing.
    SOUNDAPI_Set3DListener(ToSoundVector(m_vListenerPosition), {}, ToSoundVector(front), ToSoundVector(up), 1,
                           1, 1);
}

void CExoSound::PlaceListener(CZypCamera& camera) {
    constexpr float DistanceFromShip = 30;
    const Quaternion orientation = camera.GetOrientation();
    const Vector front = -(orientation * zaxis);
    SetListenerOrientation(front, -(orientation * yaxis));

    const Vector eye = camera.GetPosition();
    const std::optional<Vector> player = g_soundHooks.playerPosition();
    // Set again on every call, and false when there is no player.
    g_bInConversation = player && g_soundHooks.playerInConversation();
    if (player) {
        const Vector head = *player + HeadHeight;
        const bool inShot = ShowsCutscene(camera) && !g_bInConversation;
        // In a cut-scene shot without conversation the listener stands a set distance ahead of the
        // eye. Otherwise it is halfway between the eye and a point two head heights above the
        // player's position: eye (0, -6, 4) and player (0, 0, 0) give (0, -3, 3.8).
        SetListenerPosition(inShot ? eye + front * m_fCutsceneListenerDistance
                                   : (eye + head + HeadHeight) / 2);
        ChooseEnvironment(head);
    } else if (const std::optional<Vector> ship = g_soundHooks.minigameShip()) {
        // The listener is on the line from the ship to the eye, always 30 from the ship. An eye
        // 100 away has the listener in front of it, and an eye 10 away has it behind.
        SetListenerPosition(*ship + normalize(eye - *ship) * DistanceFromShip);
    }
}

// The hook is called only when the value differs from the last one. A place without a value keeps
// the environment that was chosen before.
void CExoSound::ChooseEnvironment(Vector player) {
    const std::optional<int> value = g_soundHooks.environmentAt(player);
    if (!value || value == m_environmentTrigger)
        return;
    m_environmentTrigger = value;
    g_soundHooks.changeSoundEnvironment(*value);
}

void CExoSound::LoadEnvironmentalAudioPresets() {
    // The pointer refers to an element of m_presets and must go before the elements do.
    m_pPreset = nullptr;
    m_presets.clear();
    C2DA table(CResRef("EnvAudio"));
    // Rows are stored in table order, so an environment's id is its row. Row 0 is stored too,
    // although id 0 means no reverb, to keep the ids in step.
    if (table.Load2DArray())
        for (int row = 0; row < table.GetNumRows(); ++row)
            m_presets.push_back(ReadPreset(table, row));
}

void CExoSound::SetEnvironment(int id) {
    // With five presets, ids 0 to 4 pass. With none loaded, even 0 is refused.
    if (id < 0 || id >= std::ssize(m_presets))
        return;
    if (id == 0)
        m_pPreset = nullptr;
    else if (EnvironmentalFXEnabled)
        m_pPreset = &m_presets[id];
    m_nEnvironment = id;
}

const DSFXI3DL2Reverb* CExoSound::GetReverb() const {
    // The switch is tested here again, so turning the effects off silences a preset that was
    // already chosen.
    return EnvironmentalFXEnabled ? m_pPreset : nullptr;
}
