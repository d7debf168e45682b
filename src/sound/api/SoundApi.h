#pragma once

// Sounds by handle, over the platform's voices. The sound engine loads and plays everything through here.
//
// A static sound is decoded into memory once and keeps its handle until it is unloaded; at most 32 of them
// play at a time. A stream is decoded while it plays, has a handle of its own for each load, and is gone once
// it is stopped. Operations on a handle that isn't loaded do nothing. Main thread only.

#include "sound/api/Attenuation.h"

#include <cstdint>

// The low half is the hash of the file's path. The high half tells streams and duplicates of one file apart.
using SoundHandle = uint64_t;
inline constexpr SoundHandle InvalidSoundHandle = 0xFFFFFFFF;

enum SOUNDAPI_TYPE : uint32_t {
    SoundType_Static = 1,
    SoundType_Static3D = 2,
    SoundType_Stream = 12,
    SoundType_Stream3D = 14,
};

enum SoundLoadFlags : uint32_t {
    SoundLoad_Plain = 0,
    SoundLoad_Reverb = 4,     // has no effect: reverb comes with SOUNDAPI_SetEnvironmentFX
    SoundLoad_CloseAtEnd = 8, // opens a stream whatever the type, which closes itself when it has played
};

// Only the volume is applied. The others read as 0.
enum SOUNDAPI_PARAMS {
    SoundParam_Volume = 1,
    SoundParam_Frequency = 3,
    SoundParam_BaseFrequency = 4,
    SoundParam_Length = 5,
};

enum SOUNDAPI_3DPARAMS { Sound3DParam_Position = 6 };

enum SoundNotificationKind : long { SoundNotify_Start = 0, SoundNotify_End = -1 };

// The bits of a status that mean "still playing".
inline constexpr uint32_t SoundStatus_Playing = 0x100 | 0x1000;

struct _SOUND_VECTOR {
    float x, y, z;
};

// A reverb preset. Levels are in hundredths of a decibel and times in seconds.
struct DSFXI3DL2Reverb {
    int32_t lRoom;
    int32_t lRoomHF;
    float flRoomRolloffFactor;
    float flDecayTime;
    float flDecayHFRatio;
    int32_t lReflections;
    float flReflectionsDelay;
    int32_t lReverb;
    float flReverbDelay;
    float flDiffusion;
    float flDensity;
    float flHFReference;
};

// --- Life cycle. Between the two, losing the application's focus silences every sound.
void SOUNDAPI_Init();
void SOUNDAPI_ShutDown();

// --- Loading. A copy in an override folder takes the place of the file.
void SOUNDAPI_LoadSoundFlags(uint32_t flags);        // for the loads that follow
void SOUNDAPI_LoadSoundDelay(uint32_t milliseconds); // for the starts that follow
SoundHandle SOUNDAPI_Load(const char* name, SOUNDAPI_TYPE type);
// A second handle on the same sound, which plays and is unloaded by itself.
SoundHandle SOUNDAPI_DuplicateLoad(SoundHandle handle);
bool SOUNDAPI_Loaded(SoundHandle handle); // true for static sounds only
bool SOUNDAPI_StreamOpen(SoundHandle handle);
void SOUNDAPI_Unload(SoundHandle handle);
void SOUNDAPI_UnloadAll();

// --- Playing.
// Starts from the beginning. Gives the handle, or the invalid one on failure.
SoundHandle SOUNDAPI_Play(SoundHandle handle, bool loop, bool startSilent);
void SOUNDAPI_Pause(SoundHandle handle, bool pause);
// Applies to what plays now: sounds that start during the pause are heard. Notifications wait for its end.
void SOUNDAPI_PauseAll(bool pause);
// Also drops the handle's notifications, whether they have fired or not.
void SOUNDAPI_Stop(SoundHandle handle);
void SOUNDAPI_StopAll();
// Lets go of what has finished playing.
void SOUNDAPI_UpdateAllStreams();

// --- Parameters of a sound that plays.
void SOUNDAPI_SetParam(SoundHandle handle, SOUNDAPI_PARAMS param, long value);
long SOUNDAPI_GetParam(SoundHandle handle, SOUNDAPI_PARAMS param);
// Of the recording that plays, or 0 when that isn't known. The parameter for the length reads as 0 all the same:
// the pauses between ambient sounds are set for that.
float SOUNDAPI_GetSeconds(SoundHandle handle);
// Never reports a bit. The engine therefore may take any voice, and cuts one-shots after ten seconds.
uint32_t SOUNDAPI_GetStatus(SoundHandle handle);
void SOUNDAPI_Set3DMinMaxDistance(SoundHandle handle, float min, float max);
void SOUNDAPI_Set3DParam(SoundHandle handle, SOUNDAPI_3DPARAMS param, float x, float y, float z);
// There is one reverb for all sounds, so the last preset given shapes it.
void SOUNDAPI_SetEnvironmentFX(SoundHandle handle, const DSFXI3DL2Reverb* reverb);

// --- The listener. Its axes are left-handed: in the game's right-handed world, `top` points down.
int SOUNDAPI_Set3DListener(_SOUND_VECTOR position, _SOUND_VECTOR velocity, _SOUND_VECTOR front,
                           _SOUND_VECTOR top, double distanceFactor, double rolloffFactor,
                           double dopplerFactor);
void SOUNDAPI_Set3DListenerPos(float x, float y, float z);

// --- Notifications. Each registration fires once: a start at the next update, an end at the first update at
// which the sound doesn't play.
int SOUNDAPI_SetNotification(SoundHandle handle, long kind, void* user1, void* user2);
void SOUNDAPI_UpdateNotifications();
// Takes the oldest that has fired and gives its handle. The invalid handle when there is none.
SoundHandle SOUNDAPI_GetNextNotification(long* kind, void** user1, void** user2);
// Whoever is about to destroy an object drops the notifications that carry it.
void SOUNDAPI_ForgetNotifications(const void* user1);
