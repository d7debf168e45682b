#pragma once

// What banks are made of. A cue has variations, a variation is a sound, and a sound chooses among waves.
//
// Who owns what: a wave bank owns its waves. A sound bank owns its categories and sounds, and every instance
// of its cues, whether template or playing. Cue entries belong to the engine's cue sheet, or to the bank when
// the sheet doesn't list it. Everybody else holds instances, banks, sources and cue handles through a
// SafePointer, so that any of them may go at any time.

#include "core/base/CExoString.h"
#include "core/base/SafePointer.h"
#include "sound/api/SoundApi.h"

#include <string>
#include <vector>

class CSoundBank;

// As a variation: the bank chooses one, at random or in turn.
inline constexpr uint32_t AnyVariation = 0xFFFFFFFF;
// As a music variation: none.
inline constexpr int32_t NoVariation = -1;

// --- Wave banks.

struct _PCWave : SafePointerList<_PCWave> {
    std::string path;
    bool voiceOver = false; // Speech fades out when it is stopped.
    // The sound in memory, or the stream of the last one-shot.
    SoundHandle handle = InvalidSoundHandle;
    uint32_t lastOneShotTime = 0;
};

struct _PCWaveBank {
    std::vector<_PCWave> waves;
    bool streamed = false; // Otherwise the waves are kept in memory.
};

// --- Sound banks.

// Which of the player's volumes a category follows.
enum class VolumeGroup { None, Music, Dialog, Effects, Slider };

struct _PCSoundCategory {
    VolumeGroup group = VolumeGroup::None;
    Attenuation attenuation = FullVolume;
};

struct _PCSoundWaveRef {
    _PCWaveBank* bank = nullptr;
    uint32_t index = 0;

    // Null when there is no such bank or wave, or the bank isn't active.
    _PCWave* Find() const { return bank && index < bank->waves.size() ? &bank->waves[index] : nullptr; }
};

// Goes through variations or waves: in turn, or at random without taking the same twice in a row.
struct SoundChoice {
    bool random = false;
    uint32_t last = 0;

    uint32_t Next(uint32_t count);
};

struct _PCSoundSound {
    static constexpr uint32_t Endless = 0xFFFF;
    static constexpr Attenuation Boost = 600;

    uint32_t category = 0;
    Attenuation volume = FullVolume; // before the category's
    bool boosted = false;
    bool positional = false;
    float minDistance = 0;
    float maxDistance = 0;
    float rollOff = 0;
    int32_t slowModePitch = 0; // the change of rate at full slow mode, in 1/16384
    uint32_t loopCount = 0;
    uint32_t repeatInterval = 0; // in milliseconds, 0 for none
    uint32_t startDelay = 0;     // in milliseconds
    std::vector<_PCSoundWaveRef> waves;
    SoundChoice waveChoice;

    bool Loops() const { return loopCount == Endless; }
    // A sound with a repeat interval is started anew each time instead.
    bool PlaysLooped() const { return Loops() && repeatInterval == 0; }
};

struct _PCSoundVariation {
    std::string name;
    _PCSoundSound* sound = nullptr; // null when the description names a sound that isn't there
    // The music states that this variation plays for.
    int32_t highestState = 0;
    int32_t lowestState = 0;
};

// How the music gets from one variation to another.
struct _PCSoundTransition {
    int32_t from = NoVariation;
    int32_t to = NoVariation;
    int32_t via = NoVariation;
    uint32_t fadeInTime = 0;  // of the new piece, in milliseconds
    uint32_t fadeOutTime = 0; // of the old one
};

// The entry of one cue. Its variations and transitions are there while its bank is active.
struct CSoundCueBank {
    CExoString name;
    int32_t bankIndex = -1;
    uint32_t cueIndex = 0;
    std::vector<_PCSoundVariation> variations;
    std::vector<_PCSoundTransition> transitions;
    uint32_t selectedVariation = AnyVariation;
    SoundChoice variationChoice;
    // What the last start has found out. With them a source skips a distant cue without loading its bank.
    float audibleDistance = 0; // 0 while unknown
    bool loops = false;

    // The sound of that variation, or of the first for an index beyond them. Null when there is none.
    const _PCSoundSound* GetSound(uint32_t variation) const;
};

// --- Playing.

// One instance of a cue. Each cue has a template instance, which plays its one-shots from memory; every other
// start makes an instance of its own, which lives until it is stopped.
struct _PCSoundCue : SafePointerList<_PCSoundCue> {
    _PCSoundCue(CSoundBank& bank, CSoundCueBank& entry)
        : bank(bank)
        , entry(entry) {}
    // Tells the area, the engine's lists and the sources.
    ~_PCSoundCue();
    _PCSoundCue(const _PCSoundCue&) = delete;
    _PCSoundCue& operator=(const _PCSoundCue&) = delete;

    bool HasHandle() const { return handle != InvalidSoundHandle; }
    // Registers a notification, which comes back with this instance and its bank.
    void Notify(SoundNotificationKind kind);
    // Sets the volume of the playing sound, raised when the sound is a boosted one.
    void SendVolume(Attenuation attenuation) const;
    // Asks for the rate that the engine's slow mode gives the sound now.
    void SendPitch() const;
    // The same for a sound that is under way. Only loops follow the ramp.
    void FollowPitchRamp() const;

    CSoundBank& bank;
    CSoundCueBank& entry;
    _PCSoundSound* sound = nullptr; // of the last start
    SafePointer<_PCWave> wave;
    SoundHandle handle = InvalidSoundHandle;
    Attenuation volume = FullVolume; // without ducking and boost
    float scale = 1;                 // the share of its normal amplitude that the start asked for
    bool ownsHandle = false;         // Otherwise it plays its wave's sound in memory.
    bool madeByStart = false;
    bool repeating = false; // The engine starts it again from time to time.
    bool music = false;
};

// Sets a handle's volume, or silences it while the player has switched sound off.
void SendAttenuation(SoundHandle handle, Attenuation attenuation);
