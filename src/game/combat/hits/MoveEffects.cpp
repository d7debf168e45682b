/*
 * Answers what a move does beyond its damage: whether it ignores blocks, and which effect a
 * cut-scene move brings. Callers first find the scripted move and then build its effect, and
 * either step may give null.
 */
#include "game/combat/hits/MoveEffects.h"

#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCombat.h"
#include "game/combat/moves/CCutsceneMoveSystem.h"
#include "game/combat/styles/CStyleAnimStorage.h"
#include "game/creatures/CCreature.h"
#include "game/effects/CGameEffect.h"

bool IsUnblockable(const CCreature& attacker, const CAnimMoveStorage& move) {
    return move.m_bUnblockable || attacker.GetStatus(Status::Unblockable);
}

const CCutsceneStyleMove* FindScriptedMoveWithEffect(const CCreature& attacker) {
    const CCutsceneStyleMove* move =
        Combat().m_pCutsceneMoveSystem->GetCutsceneMove(attacker.m_nCutsceneMove);
    // Row 0 is a real effect, so only a negative number means that the usual effect applies.
    return move && move->m_nEffect >= 0 ? move : nullptr;
}

std::unique_ptr<CGameEffect> CreateScriptedMoveEffect(const CCutsceneStyleMove& move) {
    constexpr float SecondsPerUnit = 0.03f; // a thousandth of thirty frames a second

    auto effect = CCampaign::Create2DAEffect(move.m_nEffect, move.m_nEffectParameter);
    if (!effect)
        return nullptr;
    effect->SetCreator(move.m_oidAttacker);
    // This mark keeps VerifyDyingIndex from replacing a scripted death with that of the creature's
    // kind.
    effect->m_bScripted = true;
    // An instantaneous effect has no duration to set. For others, 100 units become 3 seconds.
    if (effect->GetDurationType() != CGameEffect::DURATION_TYPE_INSTANTANEOUS)
        effect->m_fDuration = move.m_fEffectDuration * SecondsPerUnit;
    return effect;
}
