#pragma once

// A point in the world that plays one cue at a time, and any number of one-shots, on a voice of the engine.
//
// A source skips cues that are out of the listener's range, mutes loops that leave it and restarts them when
// they come back, and ducks while the player is in a conversation. Game objects derive from it and may keep
// several cues by overriding the virtual functions; such a class calls CleanUp in its own destructor.

#include "sound/CSoundCue.h"

#include <functional>

class CSoundSource : public SafePointerList<CSoundSource> {
public:
    // As the volume of PlayCue: the cue is as loud as its bank says.
    static constexpr float NormalVolume = -1;

    CSoundSource() = default;
    virtual ~CSoundSource();
    CSoundSource(const CSoundSource&) = delete;
    CSoundSource& operator=(const CSoundSource&) = delete;

    // --- Playing.
    // Gives the bank's result, 0 when nothing started. A volume from 0 to 1 scales the sound. A loop that is
    // out of range is accepted, and starts when the listener comes near.
    uint32_t PlayCue(CSoundCue* cue, const CExoString& name, uint32_t variation = AnyVariation,
                     float volume = NormalVolume, int onlyIfLooping = 0);
    // The sound stays where it was started. Only positional sounds are played.
    void PlayOneShotCue(const CExoString& name, uint32_t variation = AnyVariation);
    // The same for a cue of an active bank, such as that of a sound set.
    void PlayOneShotCue(CSoundBank& bank, uint32_t cueIndex, uint32_t variation = AnyVariation);
    // With `release` the source forgets the cue, and the handle is emptied.
    void StopCue(CSoundCue* cue, int release);
    // Sets "Volume" or "Pitch" of a playing cue.
    void SetParameterControl(CSoundCue* cue, const CExoString& name, float value);
    // Stops everything and gives back the voice. Game objects call it when they are deactivated.
    void CleanUp();

    // --- Position. The sound comes from half a unit above the point given.
    void UpdatePosition(Vector position);
    Vector GetSoundPosition() const { return m_vSoundPosition; }
    float GetDistanceToListener() const;
    int GetWithinRangeOfListener() const;
    int GetCueWithinRangeOfListener(const CSoundCue* cue) const;

    // --- The cues of the source.
    // The visit may end the cue.
    virtual void ForEachCue(const std::function<void(CSoundCue&)>& visit);
    virtual void UpdateMaxDistance(float distance) { m_fMaxDistance = distance; }
    virtual void AddSoundCue(CSoundCue* cue);
    virtual CSoundCue* GetSoundCue(uint32_t slot) { return m_pCurrentCue; }
    virtual void PCCueDeleted(void* instance);
    virtual void RemoveSoundCue(uint32_t slot) { m_pCurrentCue = nullptr; }
    virtual void StopAllCues(int keep) { StopCue(m_pCurrentCue, !keep); }
    virtual int HandleNotification(const _PCSoundCue* instance, long kind);
    virtual void HandleMute(int inRange);
    virtual int GetCuesOutOfRangeMuted() { return m_pCurrentCue && m_pCurrentCue->m_bMuted; }
    virtual int IsGameObject() { return 0; }
    virtual void SlowModePitchShift();
    // Counts a playing cue in `first` when its bank streams, otherwise in `second`.
    virtual void Debug_NumberCuesPlaying(uint32_t* first, uint32_t* second);

    // --- For the engine, and for classes that override the above.
    // 1 when the notification was for this cue.
    int CheckNotication(const _PCSoundCue* instance, long kind, CSoundCue* cue);
    void UnMuteSoundCue(CSoundCue* cue);
    // One step of ducking, down during a conversation and back up after it.
    void CalculateObstruction(int inConversation);
    Attenuation GetObstruction() const { return m_nAppliedObstruction; }
    int AssignVoice();
    void ClearVoice(int keep);
    bool HasVoice() const { return m_ppVoice; }

protected:
    bool IsOnMutedList() const { return m_nMutedListSlot != CSoundCue::NoSlot; }

    bool m_bMuted = false; // The source is out of range.
    float m_fMaxDistance = 0;
    SafePointer<CSoundCue> m_pCurrentCue;

private:
    friend class CExoSound;

    bool PrepareCue(CSoundCue& cue, CSoundCueBank& entry, uint32_t variation);
    bool TakeCue(CSoundCue& cue, CSoundCueBank& entry);
    bool StartCue(CSoundCue& cue, uint32_t* result);
    bool IsInSlowMode();
    void AssertOwnCue(const CSoundCue& cue) const;

    CSoundSource** m_ppVoice = nullptr; // its slot in the engine's table
    int32_t m_nMutedListSlot = CSoundCue::NoSlot;
    Vector m_vSoundPosition{};
    bool m_bDuckChanged = false; // The volume must be sent again, although the level stays.
    Attenuation m_nDuckLevel = FullVolume;
    Attenuation m_nAppliedObstruction = FullVolume;
};
