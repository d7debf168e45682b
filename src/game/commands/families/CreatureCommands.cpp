// What creatures are, and how they look.

#include "core/math/Scalars.h"
#include "engine/objects/Gob.h"
#include "engine/text/ConsoleText.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimationController.h"
#include "game/combat/Fighters.h"
#include "game/commands/CScriptLocation.h"
#include "game/commands/families/Families.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/TableRow.h"
#include "game/world/ObjectTemplate.h"

namespace {

// --- Looks and kind

int32_t ExecuteCommandGetAppearance(CGameObject* object) {
    // Creatures answer for themselves, while a placeable's appearance is read from its template. A
    // placeable without a template gets -1, like an object of any other kind.
    if (object && object->AsCCreature())
        return object->AsCCreature()->GetAppearanceType();
    if (object && object->AsCArtPlaceable() && object->m_pTemplate)
        return object->m_pTemplate->Fields().Value<int32_t>("Appearance");
    return -1;
}

void ExecuteCommandSetAppearance(CCreature* creature, int32_t appearance, int32_t headType) {
    // An appearance without a row in the table is refused before anything is changed.
    if (!creature || !TableRow(RulesTable::Appearance, appearance).Exists())
        return;
    // The player keeps a base appearance besides the current one. It is set whether or not the
    // body is built yet.
    if (CPlayerCreature* player = creature->AsCPlayerCreature())
        player->m_nBaseAppearance = appearance;
    if (creature->GetBodyModel()) {
        // The turn in progress is noted before Transform and taken up again after it, so that a
        // change of body doesn't lose the direction the creature was turning to.
        const bool turns = creature->GetStatus(Status::Turning);
        const Vector wanted = creature->m_vDesiredOrientation;
        creature->Transform(appearance, headType);
        if (turns)
            creature->SetOrientation(wanted, true);
        // The dead and dying aren't sent back to the standing pause.
        if (!creature->IsDeadOrDying())
            creature->m_cAnimationController->SetAnimation(AnimationId::Pause);
    } else { // It is built when it is switched on.
        creature->m_nAppearance = appearance;
        creature->m_nHeadType = headType;
    }
    // Must come after both branches, since it works from the appearance that they have just set.
    creature->ModifyStyleResistanceBasedOnApperance();
}

int32_t ExecuteCommandGetHeadType(CCreature* creature) {
    return creature ? creature->GetHeadType() : -1;
}

// Accepts any object, not just creatures. The -1 marks a missing one.
int32_t ExecuteCommandGetGender(CGameObject* object) {
    return object ? object->GetGender() : -1;
}

int32_t ExecuteCommandGetCreatureRank(CCreature* creature) {
    return creature ? creature->GetRank() : 0;
}

int32_t ExecuteCommandGetAutoBalance(CCreature* creature) {
    return creature ? creature->GetAutoBalance() : 0;
}

// The size is the creature's height alone.
float ExecuteCommandGetCreatureSize(CCreature* creature) {
    return creature ? HeightOf(*creature) : 0;
}

// The game has no encounters that make creatures.
bool ExecuteCommandGetIsEncounterCreature(CObjectId) {
    return false;
}

// All creatures have the one rate; their speeds come from their appearances.
int32_t ExecuteCommandGetMovementRate(CObjectId) {
    return 0;
}

bool ExecuteCommandGetPlayerSeenByObject(CCreature* creature) {
    return creature && creature->m_pAI->m_bPlayerSeen;
}

// --- Persuasion

int32_t ExecuteCommandGetCharm(CCreature* creature) {
    return creature ? creature->GetCharm() : 0;
}

// Writes the stored field, while the getter goes through GetCharm(). A script that reads the value
// back gets that method's answer, which need not be the field itself. Intimidate and intuition are
// split the same way.
void ExecuteCommandSetCharm(CCreature* creature, int32_t value) {
    if (creature)
        creature->m_nCharm = value;
}

int32_t ExecuteCommandGetIntimidate(CCreature* creature) {
    return creature ? creature->GetIntimidate() : 0;
}

void ExecuteCommandSetIntimidate(CCreature* creature, int32_t value) {
    if (creature)
        creature->m_nIntimidate = value;
}

int32_t ExecuteCommandGetIntuition(CCreature* creature) {
    return creature ? creature->GetIntuition() : 0;
}

void ExecuteCommandSetIntuition(CCreature* creature, int32_t value) {
    if (creature)
        creature->m_nIntuition = value;
}

// --- Health and chi

// A base has no sign, so a negative value would become a huge one.
uint32_t BaseOf(int32_t value) {
    // For example, -5 gives 0 instead of 4294967291.
    return static_cast<uint32_t>(std::max(value, 0));
}

int32_t ExecuteCommandGetHealth(CCreature* creature) {
    return creature ? FloatToInt(creature->m_fHealth) : 0;
}

// The maximum is the health base, which SetHealth overwrites along with the current health.
int32_t ExecuteCommandGetMaxHealth(CCreature* creature) {
    return creature ? static_cast<int32_t>(creature->GetHealthBase()) : 0;
}

// Neither falls below the least health that the creature keeps.
void ExecuteCommandSetHealth(CCreature* creature, int32_t value) {
    if (!creature)
        return;
    // The floor is applied once, before both uses, so that base and current health agree. With a
    // minimum of 10, asking for 3 sets both to 10.
    value = std::max(value, creature->m_nMinimumHealth);
    // The maximum changes too, so this isn't a way to wound: a creature with 80 of 100 that is set
    // to 50 ends with a base of 50.
    creature->SetHealthBase(BaseOf(value));
    creature->SetHealth(static_cast<float>(value), true);
}

int32_t ExecuteCommandGetMinHealth(CCreature* creature) {
    return creature ? creature->m_nMinimumHealth : 0;
}

void ExecuteCommandSetMinHealth(CCreature* creature, int32_t value) {
    constexpr int DebugColumn = 6, DebugRow = 6;
    constexpr float DebugSeconds = 3;
    if (!creature)
        return;
    // Every call that has a creature also posts this text to the screen for three seconds.
    ZypPostString("Setting Min Health", DebugColumn, DebugRow, DebugSeconds);
    // Current health isn't raised here. A new floor above it takes effect in
    // ExecuteCommandSetHealth at the next call.
    creature->m_nMinimumHealth = value;
}

int32_t ExecuteCommandGetChi(CCreature* creature) {
    return creature ? FloatToInt(creature->m_fChi) : 0;
}

int32_t ExecuteCommandGetMaxChi(CCreature* creature) {
    return creature ? static_cast<int32_t>(creature->GetChiBase()) : 0;
}

// As with health, base and current value are set together, but chi has no minimum to respect.
void ExecuteCommandSetChi(CCreature* creature, int32_t value) {
    if (!creature)
        return;
    creature->SetChiBase(BaseOf(value));
    creature->SetChi(static_cast<float>(value), true);
}

bool ExecuteCommandGetIsDead(CGameObject* object) {
    // A missing object counts as dead, so scripts that wait for a death also go on when the object
    // is gone.
    if (!object)
        return true;
    // For creatures, dying is already dead. Other objects answer with their plain dead flag.
    return object->AsCCreature() ? object->AsCCreature()->IsDeadOrDying() : object->GetDead();
}

// --- Speed, damage and sight

void ExecuteCommandSetCreatureSpeed(CommandCall& call, CCreature* creature, float factor,
                                    std::optional<int32_t>) {
    // Written as a negated comparison so that NaN is refused along with negative factors. The
    // product is tested too, because a large factor could push the creature's time factor to
    // infinity.
    if (!creature || !(factor >= 0) || !std::isfinite(creature->m_fTimeFactor * factor))
        return;
    creature->SetTimeFactorOverall(factor);
    // Factors multiply up: 2 followed by 0.5 brings the scripted speed back to 1. The creature's
    // own share is kept apart and grows just when its own script makes the call.
    creature->m_fScriptedSpeed *= factor;
    if (creature == call.Self())
        creature->m_fOwnScriptedSpeed *= factor;
    // Say another object sets 0.5 and the creature itself then sets 2: the total is 1 but its own
    // share is 2. Resetting both keeps that share from outliving the change, and drops small
    // rounding errors.
    if (IsAboutOne(creature->m_fScriptedSpeed)) // One object may have put right what another did.
        creature->m_fScriptedSpeed = creature->m_fOwnScriptedSpeed = 1;
}

void ExecuteCommandSetResistanceOverride(CCreature* creature, bool on) {
    if (creature)
        creature->m_bResistanceOverride = on;
}

int32_t ExecuteCommandGetDamageDealtByType(CommandCall& call, int32_t damageType) {
    const CGameObject* self = call.Self();
    // Other kinds of object get 0. The amount is returned with its sign, unlike in
    // GetTotalDamageDealt.
    const bool answers =
        self && (self->GetType() == ObjectType::Creature || self->GetType() == ObjectType::ArtPlaceable);
    return answers ? self->GetLastDamageAmountByType(damageType) : 0;
}

// Effects record damage as a change of the stat, so below 0.
int32_t ExecuteCommandGetTotalDamageDealt(CommandCall& call) {
    // Amounts are made positive one by one, so -10 and -5 add up to 15. Summing as doubles keeps
    // the total from overflowing before the final conversion.
    double total = 0;
    if (const CGameObject* self = call.Self())
        for (int type = 0; type < CGameObject::DamageTypes; ++type)
            total += std::abs(static_cast<double>(self->GetLastDamageAmountByType(type)));
    return FloatToInt(total);
}

// The creature only lends its size. Without one, the player does.
bool ExecuteCommandIsCreatureInViewVolume(const CScriptLocation& place, CCreature* creature) {
    // The body model supplies the size, and the place supplies the position that is tested. The
    // player's model also steps in when the creature exists but has no body yet.
    Gob* model = creature ? creature->GetBodyModel() : nullptr;
    if (!model && Player())
        model = Player()->GetBodyModel();
    // Without a model or a main camera the answer is false.
    return model && MainCamera() && model->CheckPositionInView(place.m_vPosition, MainCamera());
}

} // namespace

// The groups follow the sections above. Commands that come as a getter and a setter have separate
// numbers, and these aren't always neighbours: maximum chi is 907, while setting chi is 1046.
void AddCreatureCommands(CommandTable& table) {
    table.Add(109, ExecuteCommandGetAppearance);
    table.Add(118, ExecuteCommandSetAppearance);
    table.Add(119, ExecuteCommandGetHeadType);
    table.Add(358, ExecuteCommandGetGender);
    table.Add(1014, ExecuteCommandGetCreatureRank);
    table.Add(1037, ExecuteCommandGetAutoBalance);
    table.Add(479, ExecuteCommandGetCreatureSize);
    table.Add(409, ExecuteCommandGetIsEncounterCreature);
    table.Add(496, ExecuteCommandGetMovementRate);
    table.Add(289, ExecuteCommandGetPlayerSeenByObject);

    table.Add(276, ExecuteCommandGetCharm);
    table.Add(277, ExecuteCommandSetCharm);
    table.Add(278, ExecuteCommandGetIntimidate);
    table.Add(279, ExecuteCommandSetIntimidate);
    table.Add(280, ExecuteCommandGetIntuition);
    table.Add(281, ExecuteCommandSetIntuition);

    table.Add(49, ExecuteCommandGetHealth);
    table.Add(50, ExecuteCommandGetMaxHealth);
    table.Add(156, ExecuteCommandSetHealth);
    table.Add(715, ExecuteCommandGetMinHealth);
    table.Add(716, ExecuteCommandSetMinHealth);
    table.Add(909, ExecuteCommandGetChi);
    table.Add(907, ExecuteCommandGetMaxChi);
    table.Add(1046, ExecuteCommandSetChi);
    table.Add(140, ExecuteCommandGetIsDead);

    table.Add(1011, ExecuteCommandSetCreatureSpeed);
    table.Add(1020, ExecuteCommandSetResistanceOverride);
    table.Add(344, ExecuteCommandGetDamageDealtByType);
    table.Add(345, ExecuteCommandGetTotalDamageDealt);
    table.Add(154, ExecuteCommandIsCreatureInViewVolume);
}
