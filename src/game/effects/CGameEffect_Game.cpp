/*
 * Picks the clock that an effect's times are measured on, and decides whether its texts may float
 * over a target.
 */
#include "game/Game.h"
#include "game/creatures/CCreature.h"
#include "game/effects/CGameEffect.h"

CWorldTimer& CGameEffect::Timer() const {
    return m_bScripted ? WorldTimer() : CombatTimer();
}

bool CGameEffect::GetShowFloaties(CGameObject* target) const {
    if (!m_bShowFloaties)
        return false;
    const CCreature* creature = target ? target->AsCCreature() : nullptr;
    if (!creature)
        return true;
    // A neutral creature is silent only in combat mode, a dead or dying one in any mode.
    return !(creature->GetIsNeutral() && creature->IsInCombatMode()) && !creature->IsDeadOrDying();
}
