/*
 * Keeps a table from handles to sounds and gives a sound a new voice whenever it starts. Loading
 * fills the table with decoded samples or an opened stream, and the calls for volume, position and
 * echo act on the voice of the last start. Notifications wait in one list, move to a queue when
 * SOUNDAPI_UpdateNotifications finds them due, and leave through SOUNDAPI_GetNextNotification. The
 * update calls must be made regularly, since finished voices aren't released and notifications
 * don't fire without them.
 */
#include "sound/api/SoundApi.h"

#include "platform/Hooks.h"
#include "platform/files/Paths.h"
#include "platform/sound/SoundStream.h"
#include "platform/sound/Voice.h"
#include "sound/api/SoundFiles.h"

#include <deque>
#include <unordered_map>

using PLX::Sound::SoundData;
using PLX::Sound::SoundStream;
using PLX::Sound::Voice;

namespace {

constexpr ptrdiff_t MostStaticSounds = 32;
// Both stream types have these bits and the static types have neither: 12 & 12 and 14 & 12 give
// 12, while 1 & 12 and 2 & 12 give 0.
constexpr uint32_t StreamedTypes = 0xC;
constexpr SoundHandle HashBits = 0xFFFFFFFF;

struct Sound {
    bool IsStream() const { return !data; }
    // A sound also counts as playing during its delay and while it is paused.
    bool IsPlaying() const { return voice && voice->GetState() != Voice::State::Done; }

    std::shared_ptr<const SoundData> data; // of a static sound
    std::string path;                      // of a stream
    std::unique_ptr<SoundStream> opened;   // A stream waits here between its load and its start.
    bool closeAtEnd = false;
    std::unique_ptr<Voice> voice; // Each start gets a fresh one, so no setting outlives its sound.
    bool paused = false;
    float seconds = 0; // of what the voice plays
};

struct SoundNotification {
    SoundHandle handle;
    long kind;
    void* user1;
    void* user2;
};

// Inserting doesn't move the entries of this map, so a pointer from Find holds until that entry is
// erased.
std::unordered_map<SoundHandle, Sound> s_sounds;
std::vector<SoundNotification> s_soundNotifications; // registered, oldest first
std::deque<SoundNotification> s_queuedNotifications; // fired
uint32_t s_serial = 0;
uint32_t s_loadSoundFlags = SoundLoad_Plain;
uint32_t s_loadSoundDelay = 0;
// The game and the application's focus pause independently. A sound is heard while neither does.
bool s_paused = false;
bool s_unfocused = false;
PLX::Sound::Listener s_listener;

Sound* Find(SoundHandle handle) {
    const auto found = s_sounds.find(handle);
    return found == s_sounds.end() ? nullptr : &found->second;
}

Voice* FindVoice(SoundHandle handle) {
    const Sound* sound = Find(handle);
    return sound ? sound->voice.get() : nullptr;
}

std::string NativePath(const std::string& name) {
    char path[260];
    return PLX_EmuToNativePath(path, sizeof(path), name.c_str());
}

// This is 32-bit FNV-1a.
SoundHandle HashOf(const std::string& path) {
    uint32_t hash = 0x811C9DC5;
    for (const unsigned char character : path)
        hash = (hash ^ character) * 0x01000193;
    return hash;
}

// Keeps a sound under a handle that no other load of its file has.
SoundHandle AddApart(SoundHandle relative, Sound sound) {
    // The serial is raised first, so the high half starts at 1, while a static handle has 0 there.
    // Serial 2 with the hash 0x1234ABCD gives 0x21234ABCD. The mask drops the serial of a handle
    // that is being duplicated.
    const SoundHandle handle = SoundHandle{++s_serial} << 32 | (relative & HashBits);
    s_sounds[handle] = std::move(sound);
    return handle;
}

std::vector<std::string> CandidatePaths(const std::string& name) {
    std::vector<std::string> paths;
    for (const std::string& folder : OverrideFolders())
        paths.push_back(NativePath(folder + "/" + name));
    paths.push_back(NativePath(name));
    return paths;
}

SoundHandle OpenStream(SoundHandle relative, const std::string& path, bool closeAtEnd) {
    auto stream = PLX::Sound::OpenSoundFile(path.c_str());
    if (!stream)
        return InvalidSoundHandle;
    return AddApart(relative, {.path = path, .opened = std::move(stream), .closeAtEnd = closeAtEnd});
}

SoundHandle LoadStream(SoundHandle hash, const std::string& name) {
    for (const std::string& path : CandidatePaths(name))
        if (const SoundHandle handle = OpenStream(hash, path, s_loadSoundFlags & SoundLoad_CloseAtEnd);
            handle != InvalidSoundHandle)
            return handle;
    return InvalidSoundHandle;
}

// The handle is the bare hash of the path, so a second load of the same sound finds the entry and
// reads no file.
SoundHandle LoadStatic(SoundHandle handle, const std::string& name) {
    if (Find(handle))
        return handle;
    for (const std::string& path : CandidatePaths(name)) {
        const auto file = ReadSoundFile(path);
        if (!file || file->empty())
            continue;
        auto data = PLX::Sound::DecodeSound(std::as_bytes(std::span(*file)));
        // A file that was read but can't be decoded ends the search, unlike a missing or empty
        // one.
        if (!data)
            break;
        s_sounds[handle].data = std::make_shared<const SoundData>(std::move(*data));
        return handle;
    }
    return InvalidSoundHandle;
}

// Null when the file has gone, or too many static sounds are playing.
std::unique_ptr<SoundStream> TakeSamples(Sound& sound) {
    // The first start uses the stream that the load opened. Later starts find the pointer empty
    // and open the file again, which takes them back to the beginning.
    if (sound.IsStream())
        return sound.opened ? std::move(sound.opened) : PLX::Sound::OpenSoundFile(sound.path.c_str());
    // The sound itself isn't counted, because a restart replaces its own voice. With 31 others
    // playing it may start, with 32 it may not. Paused and delayed ones count.
    const auto others = std::ranges::count_if(s_sounds, [&](const auto& entry) {
        return &entry.second != &sound && !entry.second.IsStream() && entry.second.IsPlaying();
    });
    return others < MostStaticSounds ? PLX::Sound::OpenSoundData(sound.data) : nullptr;
}

// Combines both reasons for a pause, so a sound that the game has paused stays silent when the
// focus returns.
void ApplyPause(Sound& sound) {
    if (sound.voice)
        sound.voice->Pause(sound.paused || s_unfocused);
}

void PauseForFocus(bool unfocused) {
    s_unfocused = unfocused;
    for (auto& [handle, sound] : s_sounds)
        ApplyPause(sound);
}

template <class Condition>
void DropNotifications(Condition condition) {
    std::erase_if(s_soundNotifications, condition);
    std::erase_if(s_queuedNotifications, condition);
}

// Moves the due registrations to the queue in their order and keeps the rest. Taking them off the
// list is what makes each fire only once.
template <class Condition>
void Fire(Condition isDue) {
    std::vector<SoundNotification> waiting;
    for (const SoundNotification& notification : s_soundNotifications)
        if (isDue(notification))
            s_queuedNotifications.push_back(notification);
        else
            waiting.push_back(notification);
    s_soundNotifications = std::move(waiting);
}

PLX::Sound::Point ToPoint(_SOUND_VECTOR vector) {
    return {vector.x, vector.y, vector.z};
}

} // namespace

void SOUNDAPI_Init() {
    s_loadSoundFlags = SoundLoad_Plain;
    s_loadSoundDelay = 0;
    s_paused = s_unfocused = false;
    s_listener = {};
    PLX::Sound::SetListener(s_listener);
    Hooks().pauseSound = PauseForFocus;
}

void SOUNDAPI_ShutDown() {
    SOUNDAPI_UnloadAll();
    Hooks().pauseSound = PlatformHooks().pauseSound;
}

void SOUNDAPI_LoadSoundFlags(uint32_t flags) {
    s_loadSoundFlags = flags;
}

void SOUNDAPI_LoadSoundDelay(uint32_t milliseconds) {
    s_loadSoundDelay = milliseconds;
}

SoundHandle SOUNDAPI_Load(const char* name, SOUNDAPI_TYPE type) {
    // The hash comes from the name as given and not from an override folder's copy, so it is the
    // same whichever copy is loaded.
    const SoundHandle hash = HashOf(NativePath(name));
    const bool streamed = type & StreamedTypes || s_loadSoundFlags & SoundLoad_CloseAtEnd;
    return streamed ? LoadStream(hash, name) : LoadStatic(hash, name);
}

SoundHandle SOUNDAPI_DuplicateLoad(SoundHandle handle) {
    const Sound* sound = Find(handle);
    if (!sound)
        return InvalidSoundHandle;
    // A stream reopens the file that its load found and keeps that load's closing flag, whatever
    // flags are set now. A static sound shares the decoded samples.
    if (sound->IsStream())
        return OpenStream(handle, sound->path, sound->closeAtEnd);
    return AddApart(handle, {.data = sound->data});
}

bool SOUNDAPI_Loaded(SoundHandle handle) {
    const Sound* sound = Find(handle);
    return sound && !sound->IsStream();
}

bool SOUNDAPI_StreamOpen(SoundHandle handle) {
    const Sound* sound = Find(handle);
    return sound && sound->IsStream();
}

void SOUNDAPI_Unload(SoundHandle handle) {
    SOUNDAPI_Stop(handle);
    s_sounds.erase(handle);
}

void SOUNDAPI_UnloadAll() {
    SOUNDAPI_StopAll();
    s_sounds.clear();
}

SoundHandle SOUNDAPI_Play(SoundHandle handle, bool loop, bool startSilent) {
    Sound* sound = Find(handle);
    // The samples are obtained before anything changes, so when a restart fails, the voice of the
    // previous start plays on.
    auto samples = sound ? TakeSamples(*sound) : nullptr;
    if (!samples)
        return InvalidSoundHandle;
    sound->seconds = static_cast<float>(samples->Seconds());
    // Replacing the voice ends the previous start. Volume, distances, position and echo belong to
    // the voice and have to be sent again afterwards.
    sound->voice = std::make_unique<Voice>();
    sound->voice->SetGain(startSilent ? 0 : 1);
    // The division is in floating point: 250 ms becomes 0.25 s, where whole numbers would give 0.
    sound->voice->Play(std::move(samples), loop, s_loadSoundDelay / 1000.0);
    // A start cancels the game's own pause, so only a lost focus can hold the new voice.
    sound->paused = false;
    ApplyPause(*sound);
    return handle;
}

void SOUNDAPI_Pause(SoundHandle handle, bool pause) {
    if (Sound* sound = Find(handle)) {
        sound->paused = pause;
        ApplyPause(*sound);
    }
}

void SOUNDAPI_PauseAll(bool pause) {
    s_paused = pause;
    // This overwrites each sound's own flag, so ending the pause also resumes a sound that was
    // paused singly.
    for (const auto& [handle, sound] : s_sounds)
        SOUNDAPI_Pause(handle, pause);
}

void SOUNDAPI_Stop(SoundHandle handle) {
    DropNotifications([&](const SoundNotification& notification) { return notification.handle == handle; });
    if (SOUNDAPI_StreamOpen(handle))
        s_sounds.erase(handle);
    else if (Sound* sound = Find(handle))
        sound->voice.reset();
}

void SOUNDAPI_StopAll() {
    s_soundNotifications.clear();
    s_queuedNotifications.clear();
    std::erase_if(s_sounds, [](const auto& entry) { return entry.second.IsStream(); });
    for (auto& [handle, sound] : s_sounds)
        sound.voice.reset();
}

void SOUNDAPI_UpdateAllStreams() {
    for (auto entry = s_sounds.begin(); entry != s_sounds.end();) {
        Sound& sound = entry->second;
        // A stream that was loaded but not started has no voice, so it isn't taken for finished
        // and stays open.
        const bool finished = sound.voice && !sound.IsPlaying();
        if (finished)
            sound.voice.reset();
        // Erasing gives the next entry, as the old iterator is no longer valid. Without the
        // closing flag a finished sound keeps its entry and can be played again.
        entry = finished && sound.closeAtEnd ? s_sounds.erase(entry) : std::next(entry);
    }
}

void SOUNDAPI_SetParam(SoundHandle handle, SOUNDAPI_PARAMS param, long value) {
    // Values are clamped before they become a gain: -5000 gives 0.5, and a boosted 600 is cut to 0
    // and gives 1.
    if (Voice* voice = FindVoice(handle); voice && param == SoundParam_Volume)
        voice->SetGain(LevelOf(static_cast<Attenuation>(std::clamp<long>(value, Silence, FullVolume))));
}

long SOUNDAPI_GetParam(SoundHandle, SOUNDAPI_PARAMS) {
    return 0;
}

float SOUNDAPI_GetSeconds(SoundHandle handle) {
    const Sound* sound = Find(handle);
    return sound ? sound->seconds : 0;
}

uint32_t SOUNDAPI_GetStatus(SoundHandle) {
    return 0;
}

void SOUNDAPI_Set3DMinMaxDistance(SoundHandle handle, float min, float max) {
    if (Voice* voice = FindVoice(handle))
        voice->SetDistances(min, max);
}

void SOUNDAPI_Set3DParam(SoundHandle handle, SOUNDAPI_3DPARAMS param, float x, float y, float z) {
    if (Voice* voice = FindVoice(handle); voice && param == Sound3DParam_Position)
        voice->SetPosition({x, y, z});
}

void SOUNDAPI_SetEnvironmentFX(SoundHandle handle, const DSFXI3DL2Reverb* reverb) {
    // A preset's room level runs from -10000 to 0, and its reverb level from -10000 to 2000.
    constexpr float Lowest = -10000, RoomRange = 10000, ReverbRange = 12000, LoudestEcho = 0.2f;
    Voice* voice = FindVoice(handle);
    if (!voice)
        return;
    PLX::Sound::SetReverb({reverb->flDecayTime, reverb->flReverbDelay, reverb->flDecayHFRatio});
    // A room level of -1000 gives (-1000 + 10000) / 10000 = 0.9, and a reverb level of 200 gives
    // 10200 / 12000 * 0.2 = 0.17.
    voice->SetEcho((reverb->lRoom - Lowest) / RoomRange,
                   (reverb->lReverb - Lowest) / ReverbRange * LoudestEcho);
}

int SOUNDAPI_Set3DListener(_SOUND_VECTOR position, _SOUND_VECTOR velocity, _SOUND_VECTOR front,
                           _SOUND_VECTOR top, double distanceFactor, double rolloffFactor,
                           double dopplerFactor) {
    // The mixer is right-handed: with the top as it is given, the ears would be swapped.
    s_listener = {ToPoint(position), ToPoint(velocity), ToPoint(front), {-top.x, -top.y, -top.z}};
    PLX::Sound::SetListener(s_listener);
    PLX::Sound::SetScales({.distance = static_cast<float>(distanceFactor),
                           .rolloff = static_cast<float>(rolloffFactor),
                           .doppler = static_cast<float>(dopplerFactor)});
    return 1;
}

void SOUNDAPI_Set3DListenerPos(float x, float y, float z) {
    s_listener.position = {x, y, z};
    PLX::Sound::SetListener(s_listener);
}

// The handle isn't looked up: an end registered for one that isn't loaded is accepted and fires at
// the next update that isn't held back by a pause.
int SOUNDAPI_SetNotification(SoundHandle handle, long kind, void* user1, void* user2) {
    if (handle == InvalidSoundHandle || (kind != SoundNotify_Start && kind != SoundNotify_End))
        return 0;
    s_soundNotifications.push_back({handle, kind, user1, user2});
    return 1;
}

void SOUNDAPI_UpdateNotifications() {
    if (s_paused || s_unfocused)
        return;
    // Starts are queued before ends, so a short sound that has already finished still reports its
    // start first.
    Fire([](const SoundNotification& notification) { return notification.kind == SoundNotify_Start; });
    Fire([](const SoundNotification& notification) {
        // A missing entry counts as ended, because SOUNDAPI_UpdateAllStreams may have erased a
        // self-closing stream before its end was reported.
        const Sound* sound = Find(notification.handle);
        return !sound || !sound->IsPlaying();
    });
}

SoundHandle SOUNDAPI_GetNextNotification(long* kind, void** user1, void** user2) {
    if (s_queuedNotifications.empty())
        return InvalidSoundHandle;
    const SoundNotification next = s_queuedNotifications.front();
    s_queuedNotifications.pop_front();
    *kind = next.kind;
    *user1 = next.user1;
    *user2 = next.user2;
    return next.handle;
}

void SOUNDAPI_ForgetNotifications(const void* user1) {
    DropNotifications([&](const SoundNotification& notification) { return notification.user1 == user1; });
}
