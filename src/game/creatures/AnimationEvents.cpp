/*
 * Turns the events of a creature's body animations into sounds, footprints and the flag for the
 * leading foot. Each callback casts the engine's untyped pointer back to the creature, then acts
 * at once or hands over to one of the creature's handlers. Landings, footsteps, attack voices and
 * swings go through PlayLimited, which asks the shared sound limiter first and counts only what
 * was played. Landings and footsteps also need the walk mesh triangle under the creature, because
 * its material chooses both the sound and the mark.
 */
#include "game/creatures/AnimationEvents.h"

#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/creatures/CreatureCry.h"
#include "game/creatures/Surroundings.h"
#include "game/effects/visual/CEffectLodManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CRules.h"
#include "game/world/ground/SurfaceMaterials.h"
#include "sound/CExoSound.h"

namespace {

// Null stands for the appearance's own "SwingSound".
constexpr const char* SwingCues[] = {
    "cb_sw_unarmed1",
    "cb_sw_unarmed2",
    "cb_sw_unarmed3",
    "cb_sw_unarmed4",
    "cb_sw_unarmed5",
    "cb_sw_smallsword1",
    "cb_sw_smallsword2",
    "cb_sw_smallsword3",
    "cb_sw_largesword1",
    "cb_sw_largesword2",
    "cb_sw_largesword3",
    "cb_sw_pole1",
    "cb_sw_pole2",
    "cb_sw_pole3",
    "cb_sw_smallblunt1",
    "cb_sw_smallblunt2",
    "cb_sw_smallblunt3",
    "cb_sw_largeblunt1",
    "cb_sw_largeblunt2",
    "cb_sw_largeblunt3",
    "cb_sw_smallblunt1",
    "cb_sw_smallblunt1",
    "cb_sw_smallblunt1",
    nullptr,
    nullptr,
    nullptr,
    "cb_sw_golemmorv1",
    "cb_sw_golemmorv2",
    "cb_sw_golemmorv3",
};
// Must equal the index of the first null in SwingCues. Indexes 23 to 25 become the suffixes 1 to
// 3, so a cue inserted above them shifts the suffixes unless this number moves too.
constexpr size_t FirstOwnSwing = 23;

// The event's argument is the index into this table and the next, so their order is fixed: 0
// claps, 2 is the dog, and 3 plays nothing.
constexpr const char* AmbientCues[] = {"amb_clap", "pl_musket_fire", "dog"};
constexpr int AnimatedCries[] = {CreatureCry::BattleCry, CreatureCry::Taunt, CreatureCry::Laugh,
                                 CreatureCry::Effort};

constexpr float FootprintViewDistance = 15;

// A cast from void* adjusts nothing, so the pointer bound to the event must have been a CCreature*
// and not one to another base or aspect.
CCreature& AsCreature(void* creature) {
    return *static_cast<CCreature*>(creature);
}

// A negative argument gives an index beyond every table.
size_t AsIndex(void* argument) {
    return static_cast<size_t>(reinterpret_cast<intptr_t>(argument));
}

// Calls `play` unless too many sounds of the kind have just begun, and counts the sound when that gives true.
template <class Play>
void PlayLimited(uint32_t kind, CCreature& creature, Play play) {
    // Without a sound system `play` isn't even called, so whatever else it does, such as stepping
    // the attack countdown, doesn't happen either.
    CSoundLimiter* limiter = g_pExoSound ? &g_pExoSound->GetLimiter() : nullptr;
    if (limiter && limiter->UnderLimit_WithCreatureCheck(kind, &creature) && play())
        limiter->Increment(kind);
}

bool PlayCue(CCreature& creature, const CExoString& cue) {
    if (!cue.IsEmpty())
        creature.SoundSource_PlayOneShotCue(cue);
    // An empty cue answers false, which keeps PlayLimited from counting a sound that nobody heard.
    return !cue.IsEmpty();
}

// The triangle of the walk mesh on which a creature stands.
struct Ground {
    // Empty when there is no active area, no room at the position or no triangle below it. The
    // result refers to the room's own mesh, so use it within the event and don't store it.
    static std::optional<Ground> Under(const CCreature& creature) {
        const CRoom* room = ActiveArea() ? ActiveArea()->GetRoom(creature.GetPosition()) : nullptr;
        const int triangle = room ? room->m_surfaceMesh.FindTriangle(creature.GetPosition()) : -1;
        return triangle >= 0 ? std::optional(Ground{room->m_surfaceMesh, triangle}) : std::nullopt;
    }

    // Goes from the triangle's material number to its row in the table of materials. CueOf then
    // uses that row's "Name" as the column of a sound table.
    TableRow Material() const {
        return {RulesTable::SurfaceMaterials, RowOfSurfaceMaterial(mesh.GetTriangleMaterial(triangle))};
    }

    // The tables of sounds have a column for each material.
    CExoString CueOf(const TableRow& sounds) const { return sounds.Text(Material().Text("Name").CStr()); }

    void LeaveMark(const CResRef& model, Vector point, const Vector& direction) const {
        constexpr float AboveWater = 0.01f;
        constexpr int Milliseconds = 1200;
        // A material without a valid model simply leaves no mark.
        if (!model.IsValid())
            return;
        // Over water the mark lies just above the surface and not on the ground beneath: a water
        // plane at 2.0 puts it at 2.01. `point` is a copy, so the caller's position stays as it
        // was.
        if (const float water = mesh.GetWaterPlaneHeight(triangle); water != CCollisionMesh::NoWaterPlane)
            point.z = water + AboveWater;
        CCrustEffect::CreateFireAndForget(model, point, EffectLodability::Lodable, Milliseconds, direction);
    }

    const CCollisionMesh& mesh;
    int triangle;
};

} // namespace

void CCreature::HandleLandingEvent() {
    const std::optional<Ground> ground = Ground::Under(*this);
    if (!ground)
        return;
    const TableRow sounds(RulesTable::BodyFallSounds, GetAppearanceRow().Int("BodyFallType"));
    PlayLimited(LimitedSound::Landing, *this, [&] { return PlayCue(*this, ground->CueOf(sounds)); });
    // The mark doesn't depend on the sound: it appears even when the limiter has refused the thud.
    ground->LeaveMark(CResRef(ground->Material().Text("Footstep")), GetPosition(), {});
}

void CCreature::HandleFootsteps(ECreatureFootstep foot, CZypObject* model) {
    // Events from a model other than the body, such as a separate head, are dropped here.
    const std::optional<Ground> ground = model == GetBodyModel() ? Ground::Under(*this) : std::nullopt;
    if (!ground)
        return;
    const TableRow sounds(RulesTable::Footsteps, GetAppearanceRow().Int("FootstepType"));
    // A "Rolling" row has no step sounds. The lambda then gives false, so the limiter counts
    // nothing, but the footprint below can still appear.
    PlayLimited(LimitedSound::Footstep, *this,
                [&] { return sounds.Int("Rolling") == 0 && PlayCue(*this, ground->CueOf(sounds)); });

    const C2DA* materials = g_pRules->GetTable(RulesTable::SurfaceMaterials);
    // Prints are left out when the level of detail forbids them, beyond 15 units from the camera,
    // and while the player is in combat mode. Having no player at all doesn't prevent them.
    if (materials && CEffectLodManager::AllowFootsteps() &&
        IsNearCamera(GetPosition(), FootprintViewDistance) && !(Player() && Player()->IsInCombatMode())) {
        ground->LeaveMark(ground->mesh.GetTriangleFootstepVisualEffect(ground->triangle, *materials),
                          GetFootPosition(foot), GetOrientation());
    }
}

void CCreature::PlayAttackSound() {
    // A countdown of 15 gives 15 plain attack voices, the last of which lowers it to 0. The
    // sixteenth call plays the battle cry and draws a new countdown.
    const bool battleCry = m_nAttackSoundCountdown <= 0;
    m_nAttackSoundCountdown = battleCry ? DrawAttackSoundCountdown() : m_nAttackSoundCountdown - 1;
    SoundSource_PlaySoundSet(battleCry ? CreatureCry::BattleCry : CreatureCry::Attack);
}

int DrawAttackSoundCountdown() {
    constexpr int Fewest = 15, Choices = 5;
    // Remainders 0 to 4 give 15, 17, 19, 21 or 23. The constructor draws one too, so a new
    // creature begins with plain voices.
    return Fewest + 2 * (rand_wincompatible() % Choices);
}

void LandingEvent(CZypObject*, const char*, void* creature, void*) {
    AsCreature(creature).HandleLandingEvent();
}

void JumpSoundEvent(CZypObject*, const char*, void* creature, void*) {
    AsCreature(creature).SoundSource_PlayOneShotCue("genconcutscene");
}

void FootstepEvent(CZypObject* model, const char*, void* creature, void* argument) {
    AsCreature(creature).HandleFootsteps(argument ? ECreatureFootstep::Right : ECreatureFootstep::Left,
                                         model);
}

void SetFootstepL(CZypObject*, const char*, void* creature, void*) {
    // Changes only this bit, as the other flags belong to other choices of variant. It holds until
    // SetFootstepR or Init clears it.
    AsCreature(creature).m_nExtraAnimModFlags |= CCreature::LeftFootLeads;
}

void SetFootstepR(CZypObject*, const char*, void* creature, void*) {
    AsCreature(creature).m_nExtraAnimModFlags &= ~CCreature::LeftFootLeads;
}

void AttackSoundEvent(CZypObject*, const char*, void* creature, void*) {
    // The countdown inside PlayAttackSound moves only for voices that the limiter lets through, so
    // a crowded fight delays the next battle cry.
    PlayLimited(LimitedSound::Attack, AsCreature(creature), [&] {
        AsCreature(creature).PlayAttackSound();
        return true;
    });
}

void WeaponHitGroundEvent(CZypObject*, const char*, void* creature, void*) {
    AsCreature(creature).SoundSource_PlayOneShotCue("SND_wpn_gnd");
}

void SwingSoundEvent(CZypObject*, const char*, void* user, void* argument) {
    CCreature& creature = AsCreature(user);
    const size_t swing = AsIndex(argument);
    if (swing >= std::size(SwingCues))
        return;
    PlayLimited(LimitedSound::Swing, creature, [&] {
        if (SwingCues[swing])
            return PlayCue(creature, SwingCues[swing]);
        // The appearance gives a stem, to which the number is added: with the stem "abc", swing 24
        // plays "abc2". Without a stem nothing is played or counted.
        const CExoString own = creature.GetAppearanceRow().Text("SwingSound");
        return !own.IsEmpty() &&
               PlayCue(creature, own + CExoString(static_cast<int>(swing - FirstOwnSwing + 1)));
    });
}

void SoundSetEvent(CZypObject*, const char*, void* creature, void* argument) {
    // These cries bypass both the limiter and the attack countdown, so a battle cry from here
    // doesn't postpone the next one in a fight.
    if (AsIndex(argument) < std::size(AnimatedCries))
        AsCreature(creature).SoundSource_PlaySoundSet(AnimatedCries[AsIndex(argument)]);
}

void AmbientSoundEvent(CZypObject*, const char*, void* creature, void* argument) {
    if (AsIndex(argument) < std::size(AmbientCues))
        AsCreature(creature).SoundSource_PlayOneShotCue(AmbientCues[AsIndex(argument)]);
}
