#pragma once

// The handle through which the game holds a cue that it plays.
//
// The game keeps handles as members and gives them to the start calls of the engine or of a sound source,
// which fill them. A handle empties itself when its sound ends, and stops the sound when it is destroyed. It
// may outlive its source, its bank and the engine. For a spoken line the game sets the speaker and the line's
// name before the start, and the handle then moves that creature's lips.

#include "core/math/Vector.h"
#include "sound/Hooks.h"
#include "sound/banks/BankRecords.h"

#include <memory>

class CSoundSource;
class CVOSoundBank;

// The lip movement of one line, in either of its two forms.
struct LipData {
    LipData();
    LipData(LipData&&);
    LipData& operator=(LipData&&);
    ~LipData();

    explicit operator bool() const { return text || binary; }

    std::unique_ptr<CLIP> text;
    std::unique_ptr<CBIP> binary;
};

class CSoundCue : public SafePointerList<CSoundCue> {
public:
    static constexpr uint32_t NoCue = 0xFFFFFFFF;
    static constexpr int32_t NoSlot = -1;
    static constexpr int32_t BeforeFirstLine = -1;

    CSoundCue() = default;
    ~CSoundCue();
    CSoundCue(const CSoundCue&) = delete;
    CSoundCue& operator=(const CSoundCue&) = delete;

    // Empties the handle without stopping its sound. The speaker, the line and the second lip data stay.
    void Init();
    // Without `remove`, a cue of a source stays that source's cue.
    void Stop(int remove);
    // Stops the sound. A looping cue is marked, so that its source can start it again.
    void Mute();

    bool IsPlaying() const { return m_bPlaying && m_pInstance; }
    // The instance while it has a sound, otherwise null.
    _PCSoundCue* GetSounding() const;

    // Moves the cue's source.
    void SetPosition(Vector position);
    // How far the cue's first variation is heard; -1 for one without a position.
    float GetMaxDistance(int& positional) const;

    // --- Lips.
    // Loads the data of m_sLineName: the first for a speaker who is a creature, the second for floating text.
    int LoadLip(int second);
    void DeleteLip();
    // Takes over the data and the speaker of the cut-scene's line m_nCutsceneLine.
    void GetNextCutsceneLip();
    // Hands the first data to the speaker, and goes on to the next line.
    void StartLipSync();

    // Gives back the use of the voice-over bank that the line holds, if it does.
    void ReleaseVOBank();

    // --- Set by the game.
    uint32_t m_oidSpeaker = NoSpeaker;
    CExoString m_sLineName; // the resource of the lip data
    int m_bNoVariant = 0;   // The line has no variant for a female player.

    // --- Kept by the engine and the sources.
    SafePointer<CSoundSource> m_pSource; // null for a cue without a position
    SafePointer<CSoundBank> m_pBank;
    SafePointer<_PCSoundCue> m_pInstance;
    SafePointer<CVOSoundBank> m_pVOBank;
    uint32_t m_nCueIndex = NoCue;
    uint32_t m_nVariation = AnyVariation;
    int32_t m_nSlot = NoSlot; // among the cues of its source, or the engine's 2D cues
    bool m_bLooping = false;
    bool m_bMuted = false; // A loop is silent until its source is in range.
    bool m_bPlaying = false;
    float m_fVolume = 0; // the last value of the parameter "Volume"
    float m_fScale = 1;  // the share of its normal amplitude that its source starts it with
    bool m_bCutscene = false;
    int32_t m_nCutsceneLine = BeforeFirstLine;
    LipData m_lip;
    LipData m_secondLip;
    bool m_bHasSecondLip = false;
};
