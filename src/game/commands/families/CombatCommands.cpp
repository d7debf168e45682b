// Targets, focus, spells, and the switches of a fight.

#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/CCameraCombat.h"
#include "game/combat/CCombat.h"
#include "game/combat/CFocus.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/hits/CCombatCD.h"
#include "game/commands/families/Families.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ground/WalkMeshFile.h"
#include "game/world/things/CArtPlaceable.h"

namespace {

// --- Targets

bool MayBecomeTarget(CPlayerCreature& player, CGameObject& target) {
    // A creature is judged in this branch alone. The current main target is refused, so locking
    // the same creature twice fails the second time, and the player's own validity test has the
    // last word.
    if (CCreature* creature = target.AsCCreature())
        return target.GetId() != player.m_TargetingSystem->GetMainCombatTarget() &&
               player.IsValidCombatTarget(creature);
    // A placeable passes unless it is flagged untargetable. It isn't compared with the current
    // target, so locking the same placeable again succeeds. Objects of other kinds are refused.
    return target.AsCArtPlaceable() && !target.HasFlag(GameObjectFlag::Untargetable);
}

// Returns whether the lock was taken. A player goes through MayBecomeTarget and has the combat
// camera turned as well, while other creatures hand the bare id to their own targeting system.
bool ExecuteCommandLockCombatTarget(CCreature* creature, CObjectId target) {
    if (!creature)
        return false;
    CPlayerCreature* player = creature->AsCPlayerCreature();
    // Without a player there are no cameras to inform and no MayBecomeTarget test; the result is
    // whatever LockTarget answers.
    if (!player)
        return creature->m_TargetingSystem->LockTarget(target);

    // The id is resolved before the test because MayBecomeTarget takes a reference. An id that
    // finds no object ends here, with the old target left in place.
    if (CGameObject* object = FindObject(target); !object || !MayBecomeTarget(*player, *object))
        return false;
    player->m_TargetingSystem->SetMainCombatTarget(target, true);
    // Both the transition manager and its combat camera may be null. The target is locked by then,
    // so the command still reports success.
    if (const auto& cameras = player->m_pCamTransitionManager; cameras && cameras->m_pCombatCamera)
        cameras->m_pCombatCamera->SetTargets(player->GetId(), target, true);
    return true;
}

// The result tells that a creature was given, not that it had a target to release.
bool ExecuteCommandUnlockCombatTarget(CCreature* creature) {
    if (creature)
        creature->m_TargetingSystem->UnlockTarget();
    return creature != nullptr;
}

// Without a player the answer is a default id, so scripts get an id in either case.
CObjectId ExecuteCommandGetPlayerCreatureCombatTarget() {
    return Player() ? Player()->m_TargetingSystem->GetMainCombatTarget() : CObjectId();
}

// For placeables, MayBecomeTarget reads this flag when the player asks for a lock. The command
// doesn't itself unlock a target that is already held.
void ExecuteCommandSetObjectUntargetable(CGameObject* object, bool on) {
    if (object)
        object->SetFlag(GameObjectFlag::Untargetable, on);
}

// This is a separate flag from Untargetable, and MayBecomeTarget doesn't look at it: an
// unselectable placeable can still be locked by script.
void ExecuteCommandSetUnselectable(CGameObject* object, bool on) {
    if (object)
        object->SetFlag(GameObjectFlag::Unselectable, on);
}

// --- Focus

int32_t ExecuteCommandGetFocus(CCreature* creature) {
    // A missing creature gives 0, which a script can't tell from a creature whose focus is spent.
    return creature ? FloatToInt(creature->m_cFocus->m_fStatCur) : 0;
}

int32_t ExecuteCommandGetMaxFocus(CCreature* creature) {
    return creature ? FloatToInt(creature->m_cFocus->m_fStatMax) : 0;
}

float ExecuteCommandGetFocusPackets(CCreature* creature) {
    return creature ? creature->GetFocusPacketsRemaining() : 0;
}

// The fraction is cut off though the result stays a float: a maximum of 3.7 packets is reported as
// 3.0. The remaining packets are passed on without such a cut here.
float ExecuteCommandGetMaxFocusPackets(CCreature* creature) {
    return creature ? std::trunc(creature->m_cFocus->m_fPacketsMax) : 0;
}

float ExecuteCommandGetFocusTime(CCreature* creature) {
    return creature ? creature->GetFocusTimeRemaining() : 0;
}

int32_t ExecuteCommandGetMaxFocusTime(CCreature* creature) {
    return creature ? creature->GetFocusTimeMax() : 0;
}

// Focus mode is asked of the application, not of the creature. The argument merely has to exist,
// so any two creatures get the same answer at the same moment.
bool ExecuteCommandGetIsInFocus(CCreature* creature) {
    return creature && App().IsInFocusMode();
}

// --- State and switches

bool ExecuteCommandGetIsInCombat() {
    // This asks about the player's fight as the application sees it. For the mode of one
    // particular creature there is GetIsObjectInCombatMode.
    return App().IsPlayerInCombatState();
}

bool ExecuteCommandGetIsObjectInCombatMode(CCreature* creature) {
    return creature && creature->IsInCombatMode();
}

// The fight is queued as a new action group, so it isn't begun by this call itself. If the call
// has no commandable AI, the request is dropped.
void ExecuteCommandActionPlayerCombat(CommandCall& call) {
    if (CGameObject_AI* ai = call.CommandableAI())
        ai->AddAction(ActionId::PlayerCombat, NewActionGroup);
}

// The player is left out, so a script that runs on the player changes nothing here.
void ExecuteCommandSurrenderToEnemies(CommandCall& call) {
    if (CCreature* self = call.SelfCreature(); self && !self->IsPlayer())
        self->SurrenderToEnemies();
}

// Invulnerability is kept in the Plot flag. Whatever else sets or clears that flag therefore
// changes the answer too, and switching this off clears it whoever set it.
void ExecuteCommandSetInvulnerable(CCreature* creature, bool on) {
    if (creature)
        creature->SetFlag(GameObjectFlag::Plot, on);
}

// The switch lives in two places that must agree: a status on the creature and the armed state in
// the combat collision code. Change both together.
void ExecuteCommandSetCombatCollision(CCreature* creature, bool on) {
    if (!creature)
        return;
    // The status has the opposite sense, hence the negation: on = true clears CombatCollisionOff
    // and arms the creature.
    creature->SetStatus(Status::CombatCollisionOff, !on);
    Combat().m_pCombatCD->SetArmed(creature->GetId(), on);
}

void ExecuteCommandSetNoReactionAnimations(CCreature* creature, bool on) {
    if (creature)
        creature->SetStatus(Status::NoReactionAnimations, on);
}

void ExecuteCommandSetCombatVFXOverride(CCreature* creature, bool on) {
    if (creature)
        creature->SetStatus(Status::CombatVFXOverride, on);
}

// Here the argument and the status have the same sense: true forbids evading. It works on the
// player alone and does nothing while there is none.
void ExecuteCommandDisableEvade(bool disable) {
    if (Player())
        Player()->SetStatus(Status::EvadeDisabled, disable);
}

bool ExecuteCommandGetUseDefaultDeathType(CCreature* creature) {
    return creature && creature->m_bUseDefaultDeath;
}

void ExecuteCommandSetUseDefaultDeathType(CCreature* creature, bool on) {
    if (creature)
        creature->m_bUseDefaultDeath = on;
}

bool ExecuteCommandGetObtainPowerUp(CCreature* creature) {
    return creature && creature->m_bObtainPowerUp;
}

// The value is cut to its low byte before the test, so 256 counts as off, while 257 and -1 count
// as on. The player is skipped, though the getter reads the player's flag as well.
void ExecuteCommandSetObtainPowerUp(CCreature* creature, int32_t value) {
    if (creature && !creature->IsPlayer())
        creature->m_bObtainPowerUp = static_cast<uint8_t>(value) != 0;
}

// Negative times become 0 before the cast, since -1 would otherwise turn into 4294967295
// milliseconds.
void ExecuteCommandSetOnClickedDeadTime(int32_t milliseconds) {
    AIMaster().SetOnClickDeadTime(static_cast<uint32_t>(std::max(milliseconds, 0)));
}

// --- Attackers

CObjectId ExecuteCommandGetLastDamager(CommandCall& call) {
    // Any kind of object may ask for its damager or killer, so Self is enough. The hostile
    // attacker is kept on creatures and needs SelfCreature.
    return call.Self() ? call.Self()->m_oidLastDamager : CObjectId();
}

CObjectId ExecuteCommandGetLastKiller(CommandCall& call) {
    return call.Self() ? call.Self()->m_oidLastKiller : CObjectId();
}

// A friend's blow counts too: by this, a creature learns which friend has turned on it.
CObjectId ExecuteCommandGetLastHostileAttacker(CommandCall& call) {
    return call.SelfCreature() ? call.SelfCreature()->m_oidLastAttacker : CObjectId();
}

int32_t ExecuteCommandGetLastDamagerStyle(CCreature* creature) {
    return creature ? creature->m_nLastDamagerStyle : 0;
}

// --- Spells

void ExecuteCommandActionCastSpell(CommandCall& call, CGameObject* target, int32_t spell, int32_t mode) {
    // The script's mode is an index into this table, and the entry is what the caster receives.
    // Modes 0 to 3 map to themselves and mode 4 becomes 5.
    constexpr uint8_t FlagOfMode[] = {0, 1, 2, 3, 5};
    CCreature* caster = call.SelfCreature();
    // The AI isn't used further; it is a gate that keeps uncommandable casters from queueing the
    // spell. std::ssize is signed, so the bound is compared as signed numbers, and a mode outside
    // 0 to 4 casts nothing.
    if (caster && call.CommandableAI() && target && mode >= 0 && mode < std::ssize(FlagOfMode))
        caster->AddCastSpellActions(spell, target->GetId(), FlagOfMode[mode]);
}

// Scripts declare a result, which tells nothing.
int32_t ExecuteCommandPlaceableCastProjectile(CArtPlaceable* placeable, CObjectId target, Vector point,
                                              int32_t spell, int32_t effectRow, int32_t effectValue) {
    // A point outside the world stops the cast. The target id is passed on without being looked
    // up, and the script receives 0 whether or not the spell was cast.
    if (placeable && IsInWorld(point))
        placeable->CastSpell(spell, point, target, effectRow, effectValue);
    return 0;
}

} // namespace

// Each number is tied to its function here. The groups follow the sections above rather than the
// order of the numbers, so search the whole list before adding one.
void AddCombatCommands(CommandTable& table) {
    table.Add(37, ExecuteCommandLockCombatTarget);
    table.Add(38, ExecuteCommandUnlockCombatTarget);
    table.Add(758, ExecuteCommandGetPlayerCreatureCombatTarget);
    table.Add(896, ExecuteCommandSetObjectUntargetable);
    table.Add(111, ExecuteCommandSetUnselectable);

    table.Add(910, ExecuteCommandGetFocus);
    table.Add(908, ExecuteCommandGetMaxFocus);
    table.Add(912, ExecuteCommandGetFocusPackets);
    table.Add(914, ExecuteCommandGetMaxFocusPackets);
    table.Add(911, ExecuteCommandGetFocusTime);
    table.Add(913, ExecuteCommandGetMaxFocusTime);
    table.Add(1056, ExecuteCommandGetIsInFocus);

    table.Add(320, ExecuteCommandGetIsInCombat);
    table.Add(566, ExecuteCommandGetIsObjectInCombatMode);
    table.Add(14, ExecuteCommandActionPlayerCombat);
    table.Add(476, ExecuteCommandSurrenderToEnemies);
    table.Add(919, ExecuteCommandSetInvulnerable);
    table.Add(1017, ExecuteCommandSetCombatCollision);
    table.Add(568, ExecuteCommandSetNoReactionAnimations);
    table.Add(1053, ExecuteCommandSetCombatVFXOverride);
    table.Add(1055, ExecuteCommandDisableEvade);
    table.Add(1008, ExecuteCommandGetUseDefaultDeathType);
    table.Add(1009, ExecuteCommandSetUseDefaultDeathType);
    table.Add(866, ExecuteCommandGetObtainPowerUp);
    table.Add(867, ExecuteCommandSetObtainPowerUp);
    table.Add(130, ExecuteCommandSetOnClickedDeadTime);

    table.Add(346, ExecuteCommandGetLastDamager);
    table.Add(437, ExecuteCommandGetLastKiller);
    table.Add(1039, ExecuteCommandGetLastHostileAttacker);
    table.Add(985, ExecuteCommandGetLastDamagerStyle);

    table.Add(234, ExecuteCommandActionCastSpell);
    table.Add(1044, ExecuteCommandPlaceableCastProjectile);
}
