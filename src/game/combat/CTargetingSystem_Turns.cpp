// Which of the player's opponents may attack.

#include "game/Game.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/Fighters.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/player/CPlayerCreature.h"

namespace {

// One who stands this far beyond the reach of his attacks lets another have the turn.
constexpr float OutOfReachBy = 3;

// The creature must have a combat AI. The gap is the one last stored by SetCreatureVariables,
// measured to the AI's own opponent, and isn't computed afresh here.
float GapOf(const CCreature& creature) {
    return creature.m_pCombatAI->m_fGap;
}

float FightingDistanceOf(const CCreature& creature) {
    return creature.m_pCombatAI->m_fAvgRange + OutOfReachBy;
}

bool CanFightPlayer(CCreature& creature, CPlayerCreature& player) {
    return !creature.IsDeadOrDying() && !IsHelpless(creature) && player.IsValidCombatTarget(&creature);
}

// A lock on the player is no hindrance, but one on anybody else rules the creature out.
bool IsFreeToFightPlayer(CCreature& creature, CPlayerCreature& player) {
    const CTargetingSystem& targeting = *creature.m_TargetingSystem;
    return (!targeting.m_oidLock.IsValid() || targeting.HasLockedPlayer()) &&
           CanFightPlayer(creature, player);
}

} // namespace

void CTargetingSystem::FindNewTargetForPlayer(CPlayerCreature* player) {
    CCreature* nearest = nullptr;
    for (CCreature* creature : CreaturesOfArea())
        if (creature != m_pOwner && IsFreeToFightPlayer(*creature, *player) &&
            (!nearest || DistanceBetween(*creature, *player) < DistanceBetween(*nearest, *player)))
            nearest = creature;
    if (nearest) {
        // The chosen creature only circles the player for now. The turn itself is handed out by
        // the cookie.
        nearest->m_TargetingSystem->SetBackgroundTarget(player->GetId());
        nearest->ReorientToCombatTarget(nullptr, true, false);
    }
}

// For a holder this works as a switch: a second call with a valid id takes the cookie away instead
// of renewing it. Dropping it also clears the target, so that the next check chooses again.
void CTargetingSystem::SetHasCombatCookie(CObjectId target) {
    if (OwnerIsPlayer())
        return;
    if (m_bHasCombatCookie) {
        m_bHasCombatCookie = false;
        ClearTarget();
    } else if (target.IsValid()) {
        m_bHasCombatCookie = true;
        // The target is written directly, not through SetMainCombatTarget, so nobody is made to
        // turn round. Emptying the queue keeps actions planned before the turn from being carried
        // out in it.
        m_oidTarget = target;
        m_nTargetKind = TargetKind::Main;
        m_pOwner->m_pCombatAI->m_pQueue->RemoveAll();
    }
}

void CTargetingSystem::CheckForChangesInStatus() {
    for (const CCreature* creature : CreaturesOfArea()) {
        CTargetingSystem& other = *creature->m_TargetingSystem;
        // An empty id can only take the cookie away, never give it, so nobody holds it after this
        // loop.
        other.SetHasCombatCookie({});
        if (creature != m_pOwner)
            other.m_bIsPlayersTarget = false;
        other.VerifyTargetClass(true);
    }
}

void CTargetingSystem::CheckCombatCookie() {
    if (!m_pOwner || !Player())
        return;
    if (m_bIsPlayersTarget && !m_bCookiePassed)
        PassCookie(*Player());
    else if (m_bHasCombatCookie)
        VerifyCookie(*Player());
}

// With an average range of 2, the chosen one keeps the turn up to a gap of 5 unless he is
// helpless. Beyond that it goes to the first free creature in the list that stands nearer than the
// gap, not to the nearest. If there is none, m_bCookiePassed stays false and the next check tries
// again.
void CTargetingSystem::PassCookie(CPlayerCreature& player) {
    const float gap = GapOf(*m_pOwner);
    if (gap <= FightingDistanceOf(*m_pOwner) && !IsHelpless(*m_pOwner))
        return;

    for (CCreature* creature : CreaturesOfArea())
        if (creature != m_pOwner && DistanceBetween(*creature, player) < gap &&
            IsFreeToFightPlayer(*creature, player)) {
            creature->m_TargetingSystem->SetHasCombatCookie(player.GetId());
            SetHasCombatCookie({});
            m_bCookiePassed = true;
            return;
        }
}

void CTargetingSystem::VerifyCookie(CPlayerCreature& player) {
    if (const CCreature* chosen = MainTargetOf(player)) {
        const bool chosenCantFight = GapOf(*chosen) >= FightingDistanceOf(*chosen) || IsHelpless(*chosen);
        const bool ownerCanFight = !IsHelpless(*m_pOwner) && !m_pOwner->IsDeadOrDying();
        if (!chosenCantFight || !ownerCanFight || GapOf(*m_pOwner) > GapOf(*chosen)) {
            SetHasCombatCookie({});
            chosen->m_TargetingSystem->m_bCookiePassed = false;
        }
        return;
    }

    if (!m_pOwner->IsDeadOrDying())
        return;
    SetHasCombatCookie({});
    // Without a chosen opponent the turn moves on only when its holder falls. He is still in the
    // list, but CanFightPlayer refuses the dead and dying.
    for (CCreature* creature : CreaturesOfArea())
        if (CanFightPlayer(*creature, player)) {
            creature->m_TargetingSystem->SetHasCombatCookie(player.GetId());
            return;
        }
}
