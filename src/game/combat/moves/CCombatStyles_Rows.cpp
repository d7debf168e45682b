// Moves that are asked for by their rows, and the animations that follow one another by themselves.

#include "core/formats/C2DA.h"
#include "game/combat/CCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/combat/moves/CCutsceneMoveSystem.h"
#include "game/combat/styles/StyleColumns.h"
#include "game/combat/styles/StyleSheet.h"
#include "game/creatures/CCreature.h"

#include <algorithm>

namespace {

// Moves are chosen here by table row instead of by buttons. The row is expanded into the combo
// that leads to it, and the steps are queued without a look at costs or buttons. Cut-scene moves
// take their rows from a sheet of their own, may send the attacker closer first, and need an entry
// in the cut-scene system before the call. The last functions follow animations that lead into one
// another, which tells the cut-scene code what animation ends a move.
constexpr int m_nMaxMoveRows = 9999;
// An attacker who is out of reach by less than the first strikes from where he is, and by more than the second runs.
constexpr float LeastApproach = 0.1f;
constexpr float LongestWalk = 1;

void TakeAim(CCreature& attacker, CCreature* defender, bool defenderKeepsTarget) {
    CTargetingSystem& targeting = *attacker.m_TargetingSystem;
    if (!defender || defender->IsDeadOrDying()) {
        // Without a living defender the old target is cleared, so the attacker doesn't keep aiming
        // at whomever he fought before.
        targeting.SetMainCombatTarget({});
        return;
    }
    if (targeting.GetMainCombatTarget() != defender->GetId())
        targeting.SetMainCombatTarget(defender->GetId(), true);
    attacker.ReorientToCombatTarget(defender, true, true);
    if (!defenderKeepsTarget)
        defender->m_TargetingSystem->SetMainCombatTarget({});
}

// Sends the attacker to where that animation reaches the defender. False when he is near enough.
bool SendWithinReach(CCreature& attacker, const CCreature& defender, int animation) {
    CCombatAI& ai = *attacker.m_pCombatAI;
    ai.SetCreatureVariables(defender.GetId(), true);
    // With a gap of 3.5 and a range of 2 the excess is 1.5, so he runs and MoveCloser gets 1.6.
    // With a gap of 2.05 he strikes from where he is.
    const float excess = ai.m_fGap - ai.GetMoveMaxRange(animation, attacker.GetCurrentStyle());
    if (excess < LeastApproach)
        return false;

    ai.m_nSpeedKind = excess > LongestWalk ? SpeedKind::Run : SpeedKind::Walk;
    if (excess > LongestWalk)
        attacker.SetStatus(Status::CombatWalkOff, true);
    // Lets CCreature::UpdateCombatPosition go on for him even if he is the player or his combat AI
    // is switched off.
    attacker.m_bCutsceneMove = true;
    ai.MoveCloser(excess + LeastApproach); // or he might stop just short of it
    return true;
}

} // namespace

int CCombatStyles::ExecuteMoveByLineNumber(int row, CCreature* creature) {
    const CStyleStorage* moves = FindStyleMoves(creature->GetCurrentStyle());
    if (!moves || moves->GetCount() > m_nMaxMoveRows || !moves->GetMove(row) || !creature->m_pCombatAnimation)
        return 0;

    const std::vector<int> combo = moves->GetCombo(row);
    for (const int step : combo) {
        CCombatAnimation& animations = *creature->m_pCombatAnimation;
        CCombatAnimationElement move =
            animations.MakeElement(moves->GetAnimationOfMove(step), ElementKind::Move);
        move.m_nMoveRow = step;
        move.m_bCombo = combo.size() > 1;
        animations.QueueCombatAnimation(move);
    }
    return moves->GetAnimationOfMove(row);
}

int CCombatStyles::ExecuteCutSceneMoveByLineNumber(int row, CCreature* attacker, CCreature* defender,
                                                   bool checkRange) {
    CCutsceneMoveSystem& scene = *m_pCombat->m_pCutsceneMoveSystem;
    const auto current = [&] { return scene.GetCutsceneMove(attacker->m_nCutsceneMove); };
    if (!current())
        return 0;

    const int style = attacker->GetCurrentStyle();
    const CStyleStorage* moves = FindStyleMoves(style);
    const auto table = LoadStyleSheet(GroupOfStyle(style), StyleSheet::CutsceneMoves);
    if (!moves || !TableRow(table.get(), row).Exists() || table->GetNumRows() > m_nMaxMoveRows) {
        // The entry goes as well, so that the cut-scene system doesn't hold on to a move that was
        // never queued.
        scene.RemoveCutsceneMove(attacker->m_nCutsceneMove, true, true);
        return 0;
    }
    const auto animationOf = [&](int step) {
        return moves->m_cAnimStorage.GetIndexOfOwnRow(TableRow(table.get(), step).Int(MoveColumn::Animation));
    };

    TakeAim(*attacker, defender, current()->m_nStyleValue2 != 0);
    const bool walksFirst = defender && checkRange && SendWithinReach(*attacker, *defender, animationOf(row));
    // When he has to walk first, nothing is queued in this call; the entry is only marked as
    // waiting.
    current()->m_bWaiting = walksFirst;
    if (walksFirst)
        return animationOf(row);

    // This is noted first, because an animation that the model lacks is over as soon as it is queued.
    current()->m_nFinishAnimation = GetLastMoveAnimation(animationOf(row), attacker);
    // If row 7 names 6 as its predecessor and 6 names none, the combo is made of 6 and 7. An empty
    // cell reads as NoCombo and so opens a combo.
    const std::vector<int> combo = CollectCombo(row, table->GetNumRows(), [&](int step) {
        return TableRow(table.get(), step).Int(MoveColumn::Predecessor, NoCombo);
    });
    for (const int step : combo) {
        CCombatAnimation& animations = *attacker->m_pCombatAnimation;
        CCombatAnimationElement move = animations.MakeElement(animationOf(step), ElementKind::Move);
        move.m_bCombo = combo.size() > 1;
        // A refused step ends the combo and the entry. The result is then the animation of that
        // step, not of the row asked for.
        if (!animations.QueueCombatAnimation(move, true)) {
            scene.RemoveCutsceneMove(attacker->m_nCutsceneMove, true, true);
            return animationOf(step);
        }
    }
    return animationOf(row);
}

int CCombatStyles::GetContinuingAnimation(int animation, int style) const {
    const CStyleStorage* moves = FindStyleMoves(style);
    if (!moves)
        return CombatAnim::None;
    const CStyleAnimStorage& table = moves->m_cAnimStorage;
    const int next = table.GetMoveByIndex(animation).m_nContinuingAnim;
    // If the style's own rows start at 100, animation 20 can only continue in 0 to 99. For an own
    // one such as 110, the number given counts from 100.
    const int rows = animation < table.GetFirstOwnIndex() ? table.GetFirstOwnIndex() : table.GetCount();
    return next >= 0 && next < rows ? next : CombatAnim::None;
}

std::vector<int> CCombatStyles::GetFollowUps(int animation, int style) const {
    // The start goes in first so that a circle back to it is noticed too. It is taken out at the
    // end, so an empty result means that nothing follows.
    std::vector<int> chain{animation};
    for (int next; (next = GetContinuingAnimation(chain.back(), style)) != CombatAnim::None;) {
        const int firstOwn = FindStyleMoves(style)->m_cAnimStorage.GetFirstOwnIndex();
        // Makes an own row's number an index of the whole table: with own rows from 100, a 5 that
        // follows 110 becomes 105. Without this the next lookup would read a shared row.
        next += animation >= firstOwn ? firstOwn : 0;
        // Rows that continue in a circle play once each.
        if (std::ranges::count(chain, next) > 0)
            break;
        chain.push_back(next);
    }
    chain.erase(chain.begin());
    return chain;
}

int CCombatStyles::GetLastMoveAnimation(int animation, CCreature* creature) const {
    const std::vector<int> followUps = GetFollowUps(animation, creature->GetCurrentStyle());
    return followUps.empty() ? animation : followUps.back();
}
