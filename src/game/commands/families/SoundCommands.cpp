// Sounds, music and movies.

#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/app/CExoMoviePlayer.h"
#include "game/commands/families/Families.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/things/CSoundObject.h"
#include "sound/CExoSound.h"

#include <cmath>

namespace {

// The result is null both for a null object and for one without a sound source. Callers therefore
// need one test to cover the two cases.
CGameObject_SoundSource* SoundSourceOf(CGameObject* object) {
    return object ? object->GetCGameObject_SoundSource() : nullptr;
}

// --- Cues

void ExecuteCommandPlaySound2D(const CExoString& cue) {
    g_pExoSound->Play2DOneShotCue(cue);
}

void ExecuteCommandPlaySound3D(CommandCall& call, const CExoString& cue) {
    // The cue comes from the object that runs the script. If that object has no sound source, the
    // command does nothing.
    if (CGameObject_SoundSource* source = SoundSourceOf(call.Self()))
        source->PlayOneShotCue(cue);
}

void ExecuteCommandPlaySoundAtPosition(const CExoString& cue, const Vector& position) {
    g_pExoSound->Play3DOneShotCue(cue, position);
}

// The three queued commands differ in what follows the cue: nothing for 2D, one object id for 3D,
// and three coordinates for a position. The code that carries out ActionId::PlaySound has to read
// them in that order.
template <class... Place>
void QueueSound(CommandCall& call, const CExoString& cue, Place... place) {
    // The caller needs both an AI that can take commands and a sound source. This holds for the 2D
    // and the positioned variant too, although neither passes the caller on as the place of the
    // sound.
    if (CGameObject_AI* ai = call.CommandableAI(); ai && SoundSourceOf(call.Self()))
        ai->AddAction(ActionId::PlaySound, NewActionGroup, cue, place...);
}

void ExecuteCommandActionPlaySound2D(CommandCall& call, const CExoString& cue) {
    QueueSound(call, cue);
}

void ExecuteCommandActionPlaySound3D(CommandCall& call, const CExoString& cue) {
    QueueSound(call, cue, call.SelfId());
}

void ExecuteCommandActionPlaySoundAtPosition(CommandCall& call, const CExoString& cue,
                                             const Vector& position) {
    // The vector is split up, so the action stores three separate numbers in the order x, y, z.
    QueueSound(call, cue, position.x, position.y, position.z);
}

void ExecuteCommandPauseSound(bool pause) {
    constexpr int WithMusic = 1;
    if (pause)
        g_pExoSound->Pause(WithMusic);
    else
        g_pExoSound->Resume();
}

// --- Sound sets

void ExecuteCommandPlaySoundSet(CommandCall& call, const CExoString& entry) {
    // These two values are the same for each call, so a script can choose the entry but not how it
    // competes with other speech.
    constexpr int Interrupt = 0, Priority = 10;
    if (CGameObject_SoundSource* source = SoundSourceOf(call.Self()))
        source->PlaySoundSet(entry, Interrupt, Priority);
}

// No object stands for every creature.
void ExecuteCommandDisableSoundSet(int32_t mask, CObjectId id) {
    // A valid id that matches no creature leaves a single null in the list, and the loop then does
    // nothing. It doesn't widen the command to every creature; that takes an invalid id.
    std::vector<CGameObject*> creatures{FindCreature(id)};
    if (!id.IsValid()) {
        creatures = Objects().GetAll(ObjectType::Creature);
        // The player is added by hand to the creatures from the object store. The pointer may be
        // null, which SoundSourceOf copes with in the loop.
        creatures.push_back(Player());
    }
    for (CGameObject* creature : creatures)
        if (CGameObject_SoundSource* source = SoundSourceOf(creature))
            source->DisableSoundSet(mask);
}

// --- Music

int32_t ExecuteCommandGetMusicState() {
    return g_pExoSound->GetMusicState();
}

void ExecuteCommandSetMusicState(int32_t state) {
    // The state is cut to 16 bits, so -1 arrives as 65535 and 65536 as 0.
    g_pExoSound->SetMusicState(static_cast<uint16_t>(state), false, false);
}

void ExecuteCommandDisableMusicStateChanges(bool disable) {
    g_pExoSound->DisableMusicStateChanges(disable);
}

void ExecuteCommandSetAreaMusicState(int32_t state) {
    if (CArea* area = ActiveArea())
        area->OverrideMainAreaMusic(static_cast<uint16_t>(state));
}

// --- Sounds that are placed in the area

CSoundObject* AsSoundObject(CGameObject* object) {
    // An object of another kind gives null just as a null object does, so the commands below
    // ignore both.
    return object ? object->AsCSoundObject() : nullptr;
}

void ExecuteCommandSoundObjectPlay(CGameObject* object) {
    if (CSoundObject* sound = AsSoundObject(object))
        sound->Activate();
}

void ExecuteCommandSoundObjectStop(CGameObject* object) {
    if (CSoundObject* sound = AsSoundObject(object))
        sound->Stop();
}

void ExecuteCommandSoundObjectSetPosition(CGameObject* object, const Vector& position) {
    // One test covers the three coordinates, since a NaN or an infinity in one of them carries
    // over into the sum of squares. It also refuses finite values whose square overflows a float:
    // 1e20 squared is 1e40, beyond the limit of about 3.4e38.
    if (CSoundObject* sound = AsSoundObject(object); sound && std::isfinite(magnitudesqr(position)))
        sound->SetPosition(position);
}

// A sound object keeps the volume of its template.
void ExecuteCommandSoundObjectSetVolume() {}

// --- Movies

void ExecuteCommandMoviePlay(const CResRef& movie, std::optional<CResRef> scriptAfterwards) {
    // A call without a follow-up script passes on a default resource name.
    App().PlayBlockingMovie(movie, scriptAfterwards.value_or(CResRef()));
}

void ExecuteCommandMoviePause() {
    App().m_pMoviePlayer->PauseMovie();
}

void ExecuteCommandMovieStop() {
    App().m_pMoviePlayer->StopMovie();
}

} // namespace

void AddSoundCommands(CommandTable& table) {
    table.Add(46, ExecuteCommandPlaySound2D);
    table.Add(47, ExecuteCommandPlaySound3D);
    table.Add(48, ExecuteCommandPlaySoundAtPosition);
    table.Add(740, ExecuteCommandActionPlaySound2D);
    table.Add(741, ExecuteCommandActionPlaySound3D);
    table.Add(742, ExecuteCommandActionPlaySoundAtPosition);
    table.Add(425, ExecuteCommandPauseSound);

    table.Add(79, ExecuteCommandPlaySoundSet);
    table.Add(426, ExecuteCommandDisableSoundSet);

    table.Add(429, ExecuteCommandGetMusicState);
    table.Add(428, ExecuteCommandSetMusicState);
    table.Add(427, ExecuteCommandDisableMusicStateChanges);
    table.Add(430, ExecuteCommandSetAreaMusicState);

    table.Add(413, ExecuteCommandSoundObjectPlay);
    table.Add(414, ExecuteCommandSoundObjectStop);
    table.Add(416, ExecuteCommandSoundObjectSetPosition);
    // The function has an empty body but keeps its place in the table, so a script that sets a
    // volume still finds a command under 415.
    table.Add(415, ExecuteCommandSoundObjectSetVolume);

    // Both numbers lead to one function. Its script parameter is optional, so it serves calls with
    // and without a follow-up script.
    table.Add({733, 739}, ExecuteCommandMoviePlay);
    table.Add(737, ExecuteCommandMoviePause);
    table.Add(738, ExecuteCommandMovieStop);
}
