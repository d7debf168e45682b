// The player's volumes, and slow mode.

#include "sound/CExoSound.h"

namespace {

// The levels at full volume, which set the mix.
constexpr float LoudestMusic = 0.88f;
// Reached at a setting of 1. Through the square root, a setting of 0.25 still gives half of it,
// 0.3.
constexpr float LoudestEffects = 0.6f;
constexpr float LoudestVoices = 0.95f;

void PlayAtPlayer(const char* cue) {
    constexpr uint32_t FocusVariation = 2;
    if (CSoundSource* source = g_soundHooks.playerSource())
        source->PlayOneShotCue(cue, FocusVariation);
}

} // namespace

float CExoSound::GetLevel(VolumeGroup group) const {
    switch (group) {
    case VolumeGroup::Music:
        return m_fMusicLevel;
    case VolumeGroup::Dialog:
        return m_fVoiceLevel;
    case VolumeGroup::Effects:
        return m_fEffectsLevel;
    case VolumeGroup::Slider:
        return m_fSliderLevel;
    case VolumeGroup::None:
        break;
    }
    return 1;
}

// The root raises the low settings: 0.25 gives 0.5 * 0.88 = 0.44. Zero stays exactly zero, which
// SetMusicVolume needs to recognise silence.
float CExoSound::MusicLevel(float volume) {
    return std::sqrt(ClampLevel(volume)) * LoudestMusic;
}

void CExoSound::ApplyMusicOption() {
    SetMusicVolume(g_soundHooks.musicVolumeOption() / 100.0f);
}

void CExoSound::SetMusicVolume(float volume) {
    if (!m_bSoundOn)
        return;
    const float level = MusicLevel(volume);
    // Compares with the old level, so it has to run before m_fMusicLevel is overwritten. Crossing
    // between silence and sound, in either direction, clears `stopped`; a change between two
    // audible levels does not.
    if ((level == 0) != (m_fMusicLevel == 0) && !m_music.changesDisabled)
        m_music.stopped = false;
    m_fMusicSetting = volume;
    m_fMusicLevel = level;
    for (const auto& bank : m_soundBanks)
        bank->SetGroupLevel(VolumeGroup::Music, level);
    // A fade-in follows the setting by itself.
    if (const _PCSoundCue* piece = m_musicCue.GetSounding(); piece && !m_music.fadeIn)
        piece->SendVolume(AttenuationOf(level));
}

void CExoSound::SetSoundFXVolume(float volume) {
    if (!m_bSoundOn)
        return;
    m_fEffectsLevel = std::sqrt(ClampLevel(volume)) * LoudestEffects;
    SetLevelEverywhere(VolumeGroup::Effects);
    for (const auto& bank : m_soundBanks)
        bank->RefreshVolumes();
}

void CExoSound::SetVoiceVolume(float volume) {
    if (!m_bSoundOn)
        return;
    m_fVoiceLevel = std::sqrt(ClampLevel(volume)) * LoudestVoices;
    SetLevelEverywhere(VolumeGroup::Dialog);
}

void CExoSound::SetSliderVolume(float volume) {
    if (!m_bSoundOn)
        return;
    m_fSliderLevel = ClampLevel(volume);
    SetLevelEverywhere(VolumeGroup::Slider);
}

// Reads the level back through GetLevel, so the callers store the new one first.
void CExoSound::SetLevelEverywhere(VolumeGroup group) {
    const float level = GetLevel(group);
    for (const auto& bank : m_soundBanks)
        bank->SetGroupLevel(group, level);
    for (const auto& set : m_soundSets)
        set->GetSoundBank()->SetGroupLevel(group, level);
    for (const auto& voBank : m_voBanks)
        voBank->GetSoundBank()->SetGroupLevel(group, level);
}

void CExoSound::SlowMode::Begin(Ramp direction) {
    const uint64_t now = g_soundHooks.worldTime();
    if (ramp == Ramp::None) {
        rampClock = now;
        remaining = RampTime;
    } else if (const uint64_t elapsed = now - rampClock; elapsed < remaining) {
        // Turning round in mid-ramp makes the part already done the part still to do. With a
        // RampTime of 1,000, 700 remaining and nothing elapsed since the last step, 300 remain,
        // and the opposite ramp starts from the same 0.3 share of the shift.
        remaining = static_cast<uint32_t>(elapsed) + RampTime - remaining;
    }
    ramp = direction;
}

// A call during the entering ramp only replaces the factor, which the ramp picks up at its next
// step; the effect and the music are not repeated. Without playEffects the music does not switch
// either, whatever switchMusic says.
void CExoSound::ActivateSlowMode(float pitchFactor, int playEffects, int switchMusic) {
    if (!m_bSoundOn)
        return;
    m_slowMode.on = true;
    m_slowMode.pitchFactor = pitchFactor;
    if (m_slowMode.ramp == SlowMode::Ramp::Entering)
        return;
    m_slowMode.Begin(SlowMode::Ramp::Entering);
    if (!playEffects)
        return;
    if (switchMusic)
        QueueMusicState(MusicState::SlowMode);
    PlayAtPlayer("vfx_fnf_enterfocus");
}

void CExoSound::DeactivateSlowMode(int playEffects, int switchMusic) {
    if (!m_bSoundOn || !std::exchange(m_slowMode.on, false))
        return;
    m_slowMode.Begin(SlowMode::Ramp::Leaving);
    if (!playEffects)
        return;
    // The combat state is queued only when slow mode is both current and pending, so another state
    // queued in the meantime is kept.
    if (switchMusic && m_music.currentState == MusicState::SlowMode &&
        m_music.pendingState == MusicState::SlowMode)
        QueueMusicState(m_music.combatState);
    PlayAtPlayer("vfx_fnf_exitfocus");
}

void CExoSound::StepSlowMode() {
    SlowMode& mode = m_slowMode;
    if (mode.ramp == SlowMode::Ramp::None)
        return;
    const uint64_t now = g_soundHooks.worldTime();
    // The smaller value is taken so that the unsigned count stops at zero: with 30 left and 50
    // elapsed, 30 go.
    mode.remaining -= std::min<uint64_t>(mode.remaining, now - std::exchange(mode.rampClock, now));
    const float left = static_cast<float>(mode.remaining) / SlowMode::RampTime;
    mode.pitchShift = mode.pitchFactor * (mode.ramp == SlowMode::Ramp::Entering ? 1 - left : left);
    if (mode.remaining == 0)
        mode.ramp = SlowMode::Ramp::None;

    // The shift has to be computed before this, as the sources read it back through GetPitchShift.
    // The ramp's last value is still sent, although `ramp` is None by now.
    for (CSoundSource* source : m_voices)
        if (source)
            source->SlowModePitchShift();
    for (size_t slot = 0; slot < m_2DCues.size(); ++slot)
        SetParameter(Get2DCue(slot), "Pitch", mode.pitchShift);
}
