/*
 * Runs a queue of scripted moves in batches. SelectNextMove starts the leading moves through
 * ExecuteNextCutsceneMove, and RemoveCutsceneMove takes out one that has finished or been
 * cancelled, settles the defender's reaction and can start the next batch. A running move is tied
 * to its attacker by m_nCutsceneMove, the move's index in m_lstMoves, so whatever erases from the
 * queue must renumber it.
 */
#include "game/combat/moves/CCutsceneMoveSystem.h"

#include "core/base/CExoBase.h"
#include "game/Game.h"
#include "game/combat/CCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/creatures/CCreature.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"
#include "game/world/triggers/CTriggerList.h"

#include <algorithm>

namespace {

bool CanFight(const CCreature* creature) {
    return creature && creature->m_pCombatAnimation && !creature->IsDeadOrDying();
}

} // namespace

CCreature* CCutsceneStyleMove::GetAttacker() const {
    return FindCreature(m_oidAttacker);
}

CCreature* CCutsceneStyleMove::GetDefender() const {
    return FindCreature(m_oidDefender);
}

// It starts nothing, so SelectNextMove has to follow. A null creature is stored as a default id.
void CCutsceneMoveSystem::AddNewCutsceneMove(CCreature* attacker, CCreature* defender, int moveLine,
                                             int reaction, int effect, int effectParameter,
                                             float effectDuration, int styleValue1, int styleValue2) {
    m_lstMoves.push_back({.m_oidAttacker = attacker ? attacker->GetId() : CObjectId(),
                          .m_oidDefender = defender ? defender->GetId() : CObjectId(),
                          .m_nMoveLine = moveLine,
                          .m_nReaction = reaction,
                          .m_nEffect = effect,
                          .m_nEffectParameter = effectParameter,
                          .m_fEffectDuration = effectDuration,
                          .m_nStyleValue1 = styleValue1,
                          .m_nStyleValue2 = styleValue2});
}

CCutsceneStyleMove* CCutsceneMoveSystem::GetCutsceneMove(int index) {
    return index >= 0 && index < GetCount() ? &m_lstMoves[index] : nullptr;
}

bool CCutsceneMoveSystem::HasBlock(CObjectId defender) const {
    return std::ranges::any_of(m_lstMoves, [&](const CCutsceneStyleMove& move) {
        return move.m_bStarted && move.m_oidDefender == defender &&
               move.m_nReaction == CCutsceneStyleMove::BlockReaction;
    });
}

// The number of leading moves in which no creature takes part twice. One without a defender is the last.
int CCutsceneMoveSystem::CountBatch() const {
    std::vector<CObjectId> busy;
    int count = 0;
    for (const CCutsceneStyleMove& move : m_lstMoves) {
        // A move is compared with the earlier ones before its own creatures are added. With
        // creature 1 on 2, 3 on 4 and 2 on 5, the third move finds 2 busy and the batch is 2 moves
        // long.
        if (std::ranges::count(busy, move.m_oidAttacker) > 0 ||
            std::ranges::count(busy, move.m_oidDefender) > 0)
            break;
        ++count;
        if (!move.m_oidDefender.IsValid())
            break;
        busy.insert(busy.end(), {move.m_oidAttacker, move.m_oidDefender});
    }
    return count;
}

void CCutsceneMoveSystem::SelectNextMove() {
    // A started front move means that a batch is still running. Removal keeps the order, so when
    // the first of two running moves ends, the second becomes the front and still holds back the
    // rest.
    if (m_lstMoves.empty() || m_lstMoves.front().m_bStarted)
        return;
    // A move that is cancelled as it starts leaves the queue, so the batch is looked at anew each time.
    for (int index = 0; index < CountBatch();) {
        if (m_lstMoves[index].m_bStarted) {
            ++index;
            continue;
        }
        m_lstMoves[index].m_nStartTime = g_pExoBase->m_timers.GetHighResolutionTimer();
        ExecuteNextCutsceneMove(index, true);
        // Each pass has marked a move as started or removed it, so beginning again at 0 comes to
        // an end.
        index = 0;
    }
}

void CCutsceneMoveSystem::ExecuteNextCutsceneMove(int index, bool passStyleValue) {
    if (!GetCutsceneMove(index))
        return;
    // A copy, because the queue can lose or shift this element while the method runs.
    const CCutsceneStyleMove move = m_lstMoves[index];
    CCreature* attacker = move.GetAttacker();
    CCreature* defender = move.GetDefender();
    if (!CanFight(attacker) || (move.m_oidDefender.IsValid() && !CanFight(defender))) {
        RemoveCutsceneMove(index, true, true);
        return;
    }

    // The index and the mark are set before the block is queued: if that ends another move,
    // RemoveCutsceneMove renumbers started moves by the index that their attacker holds.
    attacker->m_nCutsceneMove = index;
    m_lstMoves[index].m_bStarted = true;
    if (defender && move.m_nReaction == CCutsceneStyleMove::BlockReaction) {
        CCombatAnimation& defence = *defender->m_pCombatAnimation;
        defence.QueueCombatAnimation(defence.MakeElement(CombatAnim::Block, ElementKind::Block));
    }

    // The block may have ended a move of the defender's, which shifts the others.
    CCutsceneStyleMove* started = GetCutsceneMove(attacker->m_nCutsceneMove);
    // The index was read back from the attacker: if this move was at 2 and the one at 0 has gone,
    // it is now at 1. A busy attacker leaves the move waiting, but it counts as started and so
    // holds back the next batch.
    if (started && (attacker->m_pCombatAnimation->IsAnimationPlaying() || attacker->m_bCutsceneMove))
        started->m_bWaiting = true;
    else
        Combat().m_pCombatStyles->ExecuteCutSceneMoveByLineNumber(move.m_nMoveLine, attacker, defender,
                                                                  passStyleValue && move.m_nStyleValue1 != 0);
}

void CCutsceneMoveSystem::RemoveCutsceneMove(int index, bool cancelled, bool selectNext) {
    if (!GetCutsceneMove(index))
        return;
    // The move leaves the queue first, because the reaction may end further moves.
    const CCutsceneStyleMove move = m_lstMoves[index];
    m_lstMoves.erase(m_lstMoves.begin() + index);
    CCreature* attacker = move.GetAttacker();
    if (attacker && attacker->m_nCutsceneMove == index)
        attacker->m_nCutsceneMove = CCreature::NoCutsceneMove;
    // The moves behind the gap have slid down by one, so later + 1 is the old index. After erasing
    // index 1 of four, the moves from 2 and 3 lie at 1 and 2, and their attackers' indices follow.
    for (int later = index; later < GetCount(); ++later) {
        CCreature* other = m_lstMoves[later].m_bStarted ? m_lstMoves[later].GetAttacker() : nullptr;
        if (other && other->m_nCutsceneMove == later + 1)
            other->m_nCutsceneMove = later;
    }

    // A block that ran its course is taken down in ExecuteReactionParameters. A cancelled move
    // skips that, so its defender has to be released from blocking here.
    if (!cancelled)
        ExecuteReactionParameters(move);
    else if (CCreature* defender = move.GetDefender(); defender && defender->m_pCombatAnimation &&
                                                       move.m_nReaction == CCutsceneStyleMove::BlockReaction)
        defender->m_pCombatAI->StopBlocking();
    if (attacker)
        attacker->m_TargetingSystem->SetMainCombatTarget({}, true);
    // This comes last, when the indices are right again, because the moves it starts rely on them.
    if (selectNext)
        SelectNextMove();
}

void CCutsceneMoveSystem::RemoveMovesOf(const std::vector<CObjectId>& attackers) {
    bool removed = false;
    for (int index = GetCount() - 1; index >= 0; --index) {
        // The end of one move may take others along.
        const CCutsceneStyleMove* move = GetCutsceneMove(index);
        if (!move || std::ranges::count(attackers, move->m_oidAttacker) == 0)
            continue;
        // Selecting waits until the loop is done. Otherwise a removal could start a move of
        // another attacker on the list.
        RemoveCutsceneMove(index, true, false);
        removed = true;
    }
    if (removed)
        SelectNextMove();
}

void CCutsceneMoveSystem::ExecuteReactionParameters(const CCutsceneStyleMove& move) {
    CCreature* defender = move.GetDefender();
    if (!CanFight(defender))
        return;
    CCombatAnimation& animations = *defender->m_pCombatAnimation;
    if (move.m_nReaction == CCutsceneStyleMove::BlockReaction) {
        animations.RemoveAllOfType(ElementKind::BlockReaction, false);
        animations.RemoveAllOfType(ElementKind::Block, false);
        animations.Reset();
    } else if (move.m_nReaction > 0 && !move.m_bReactionDone) {
        animations.PlayDamageAnimation(move.m_nReaction, ElementKind::HitReaction, 0);
    }
}

void CCutsceneMoveSystem::Clear() {
    // The queue is emptied first, and the loop keeps the old list alive while it walks it.
    for (const CCutsceneStyleMove& move : std::exchange(m_lstMoves, {}))
        if (CCreature* attacker = move.GetAttacker())
            attacker->m_nCutsceneMove = CCreature::NoCutsceneMove;
}

void CCutsceneMoveSystem::CleanCreatures() {
    // The area is found through the front move, so this has to run before Clear. With an empty
    // queue nobody is reset.
    const CCreature* attacker = m_lstMoves.empty() ? nullptr : m_lstMoves.front().GetAttacker();
    const CTrigger* area = attacker ? attacker->m_pTriggerList->GetFirstCombatArea(true) : nullptr;
    if (!area)
        return;
    for (CCreature* creature : area->GetCombatAreaInfo()->GetCreatures()) {
        if (!CanFight(creature))
            continue;
        creature->m_pCombatAI->Reset();
        creature->m_pCombatAI->StopBlocking();
        if (creature->IsPlayer())
            creature->m_pCombatAnimation->ResetExcludingMeta(true);
        else
            creature->m_pCombatAnimation->Reset();
        creature->m_pCombatAnimation->PlayReadyAnimation();
    }
}

void CCutsceneMoveSystem::StartCreatureMovement(CCreature* creature) {
    CCombatAI& ai = *creature->m_pCombatAI;
    if (ai.m_pQueue->CalculateDesiredPosition()) {
        ai.m_bMoving = true;
    } else {
        // ExecuteNextCutsceneMove takes this flag for a busy attacker, so leaving it on without a
        // goal would make his next move wait.
        creature->m_bCutsceneMove = false;
        ai.CleanMovementVariables();
    }
    ai.m_pQueue->RemoveAll();
}

Vector CCutsceneMoveSystem::CalculateNewPosition(CCreature* creature, int side, Vector point) {
    const Vector facing = fastnormalize(creature->GetOrientation());
    const Vector position = creature->GetPosition();
    // The facing turned a quarter to the left, as long as the level distance to the point. At the
    // origin, facing (0, 1) with the point at (3, 4), the creature is sent to (-5, 0) for LeftSide
    // and (5, 0) for RightSide.
    const Vector left =
        Vector{-facing.y, facing.x, 0} * std::hypot(point.x - position.x, point.y - position.y);

    CCombatAI& ai = *creature->m_pCombatAI;
    ai.m_vDesiredPos = side == LeftSide ? position + left : side == RightSide ? position - left : Vector{};
    // The side is cast as it is, so LeftSide and RightSide must keep the values of the MoveKind
    // entries they stand for.
    ai.m_nMoveKind = static_cast<MoveKind>(side);
    ai.m_vMoveFacing = facing;
    return ai.m_vDesiredPos;
}
