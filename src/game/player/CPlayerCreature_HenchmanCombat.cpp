/*
 * Gives a follower its combat role when a fight begins and takes it away afterwards.
 * ActivateHenchmenCombatMode sets tactics, status and weapons from the row of the chosen mode;
 * CleanHenchmenCombatMode ends the status and the support and credits the time fought. Some
 * followers have another that fights in their place: TakeCombatForm swaps it in, LeaveCombatForm
 * swaps it out, and m_nReturnHenchman remembers whom it stands in for. The start time is shared by
 * these steps and is zero once it has been counted. Revival and healing come last.
 */
#include "core/base/CExoDebug.h"
#include "engine/text/ConsoleText.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CWorldTimer.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/creatures/CreatureCrust.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/effects/EffectRow.h"
#include "game/player/CPlayerCreature.h"

#include <algorithm>

namespace {

enum class CombatModeColumn {
    Template = 1,
    TargetClass = 2,
    FavoredMove = 3,
    Faction = 4,
    AvoidedState = 5,
    Status = 6,
    Kind = 8,
};

// The table of types of combat mode lists in these the kinds that a type allows.
constexpr int AllowedKindColumns[] = {1, 2, 3};

constexpr int NoStatus = -1;
constexpr double MicrosecondsInSecond = 1e6;

TableRow ModeOf(const CHenchmanInfo& follower) {
    return {RulesTable::CombatModes, static_cast<int>(follower.m_nCombatMode)};
}

void TakeTactics(CCreature& follower, const TableRow& mode) {
    const int faction = mode.Int(CombatModeColumn::Faction);
    // The AI is told the old and the new faction, so this must come before the old one is
    // overwritten.
    follower.m_pAI->UpdateObjectState(follower.m_pAI->m_nFaction, faction);
    follower.m_pAI->m_nFaction = faction;
    follower.SetCombatTemplate(mode.Int(CombatModeColumn::Template));
    follower.m_TargetingSystem->SetFavoredTargetClass(TargetClass(mode.Int(CombatModeColumn::TargetClass)));
    follower.m_nFavoredMove = mode.Int(CombatModeColumn::FavoredMove);
    // States left from an earlier mode are cleared, so that the one set next stands alone.
    follower.m_pCombatAI->CleanAvoidStates();
    follower.m_pCombatAI->SetAvoidState(mode.Int(CombatModeColumn::AvoidedState), 1);
}

void BeginSupport(CPlayerCreature& player, CCreature& follower, const CHenchmanInfo& info) {
    auto aid = CCampaign::Create2DAEffect(info.m_nSupportEffect, info.m_nSupportEffectParam);
    if (!aid)
        return;
    // CleanHenchmenCombatMode finds the effect on the player by this creator and removes it.
    // Without it the aid would outlast the support.
    aid->SetCreator(follower.GetId());
    aid->SetUnblockable();
    aid->m_bKeepBlockEffect = true;
    player.ApplyEffect(std::move(aid));

    follower.m_pCombatAI->StopBlocking();
    follower.ReorientToCombatTarget(&player, true, true);
    if (follower.GetIsNeutral())
        follower.ActivateNeutralBehavior();
    CPlayerCreature::PlayHenchmanSupportTransitionAnimation(true, &follower);
    CCrustEffect::Create(CreatureCrust::Healing, follower.GetId(), EffectLodability::Unset,
                         CCrustEffect::UntilFinished);
}

void MakeMortal(CCreature& follower) {
    constexpr int TextCell = 6;
    constexpr float SecondsShown = 3;
    ZypPostString("Setting Min Health", TextCell, TextCell, SecondsShown);
    // With a minimum of zero the follower can lose its last health, which
    // HandleHenchmanResurrection and ReviveHenchman later make good.
    follower.m_nMinimumHealth = 0;
    follower.SetFlag(GameObjectFlag::NoCollision, false);
}

void Resurrect(CCreature& follower) {
    constexpr int RejoinTheFight = 0; // among the effect's integers
    if (auto resurrection = CCampaign::Create2DAEffect(EffectRow::Resurrection)) {
        resurrection->SetInteger(RejoinTheFight, 1);
        follower.ApplyEffect(std::move(resurrection));
    }
}

} // namespace

int CPlayerCreature::GetHenchmanCombatMode(int slot) const {
    // The slot is checked before the array is read, and -1 stands for no such follower.
    return GetHenchmanInfo(slot) ? static_cast<int>(m_aHenchmen[slot].m_nCombatMode) : -1;
}

int CPlayerCreature::GetHenchmanCombatModeType(int slot) const {
    return GetHenchmanInfo(slot) ? static_cast<int>(m_aHenchmen[slot].m_nCombatModeType) : -1;
}

bool CPlayerCreature::IsValidCombatMode(int slot, int mode) const {
    const int kind = TableRow(RulesTable::CombatModes, mode).Int(CombatModeColumn::Kind);
    const TableRow type(RulesTable::CombatModeTypes, GetHenchmanCombatModeType(slot));
    // A kind of 0 is ruled out first, since it would match a column that holds 0.
    return kind > 0 &&
           std::ranges::any_of(AllowedKindColumns, [&](int column) { return type.Int(column) == kind; });
}

void CPlayerCreature::SetHenchmanCombatMode(int slot, int mode) {
    if (!GetHenchmanInfo(slot) || mode == GetHenchmanCombatMode(slot))
        return;
    // The cleaning reads the status from the old mode's row, so it must run before the mode is
    // changed. Passing true also keeps a combat form in the fight. The time so far is counted
    // here, and the activation starts it anew.
    CleanHenchmenCombatMode(slot, true);
    m_aHenchmen[slot].m_nCombatMode = mode;
    ActivateHenchmenCombatMode(slot);
}

void CPlayerCreature::SetHenchmanFollowPlayer(int slot, bool follow) {
    if (CHenchmanInfo* follower = GetHenchmanInfo(slot))
        follower->m_bFollowsPlayer = follow;
}

bool CPlayerCreature::GetHenchmanFollowPlayer(int slot) const {
    return GetHenchmanInfo(slot) && m_aHenchmen[slot].m_bFollowsPlayer;
}

// --- Entering and leaving the role.

void CPlayerCreature::ActivateHenchmenCombatMode(int slot) {
    // Outside a fight the new mode is merely stored, and takes hold at the next activation.
    CCreature* follower = GetHenchmanObject(slot);
    if (!follower || !follower->IsInCombatMode())
        return;
    const CHenchmanInfo& info = m_aHenchmen[slot];
    if (!GetHenchmanAvailable(slot, info.m_nCurSubtype) ||
        GetHenchmanState(slot, info.m_nCurSubtype) != HenchmanState::InParty)
        return;
    // The swap is made only while no form stands in, so a form isn't replaced by a form of its
    // own.
    if (slot == m_nSelectedHenchman && m_nReturnHenchman == NoHenchman) {
        TakeCombatForm();
        // The selection may now be another slot, so the follower has to be looked up again.
        follower = GetHenchmanObject(m_nSelectedHenchman);
        if (!follower)
            return;
    }

    // The info is still that of the slot asked for. A form that has just come in thus fights in
    // the mode of the one it replaces.
    const TableRow mode = ModeOf(info);
    TakeTactics(*follower, mode);
    const int status = mode.Int(CombatModeColumn::Status, NoStatus);
    // A mode without a status draws the weapons. One with a status doesn't, and support puts them
    // away below.
    if (status == NoStatus)
        follower->EquipWeapons(false);
    else
        follower->SetStatus(Status(status), true);
    if (Status(status) == Status::Supporting) {
        BeginSupport(*this, *follower, info);
        follower->UnEquipWeapons();
    }
    m_nHenchmanCombatStartTime = WorldTimer().GetSnapshotTime();
    MakeMortal(*follower);
}

void CPlayerCreature::CleanHenchmenCombatMode(int slot, bool playTransition) {
    CCreature* follower = GetHenchmanObject(slot);
    if (!follower)
        return;
    follower->m_pCombatAI->CleanAvoidStates();
    // The status is asked here, before it is cleared further down; afterwards the closing move
    // would be left out.
    if (playTransition && follower->GetStatus(Status::Supporting))
        PlayHenchmanSupportTransitionAnimation(false, follower);
    m_pEffects->RemoveEffectByCreator(follower->GetId());
    CCrustEffect::Finish(follower->GetId(), CreatureCrust::Healing, true);
    if (const int status = ModeOf(m_aHenchmen[slot]).Int(CombatModeColumn::Status, NoStatus);
        status != NoStatus)
        follower->SetStatus(Status(status), false);

    // While the hero still fights, a combat form stays, or lies where it has fallen, as other followers do.
    if (!playTransition && !IsInCombatMode() && slot == m_nSelectedHenchman &&
        m_nReturnHenchman != NoHenchman) {
        LeaveCombatForm();
        // The swap has changed the selection, so the slot and the object are read again. The rest
        // then applies to the follower that has returned.
        slot = m_nSelectedHenchman;
        follower = GetHenchmanObject(slot);
    }
    // The end of a fight comes here from several sides, and its time counts once, for whom the form stands in.
    const bool standsIn = slot == m_nSelectedHenchman && m_nReturnHenchman != NoHenchman;
    CHenchmanInfo* info = GetHenchmanInfo(standsIn ? m_nReturnHenchman : slot);
    // The times are in microseconds: a start at 4,000,000 and an end at 6,500,000 add 2.5 seconds.
    // The start becomes zero even if there is nobody to credit.
    if (const uint64_t start = std::exchange(m_nHenchmanCombatStartTime, 0); info && start != 0)
        info->m_fCombatTime += static_cast<float>(
            static_cast<double>(WorldTimer().GetSnapshotTime() - start) / MicrosecondsInSecond);
    if (!follower)
        return;
    follower->SetFlag(GameObjectFlag::NoCollision, true);
    if (follower->m_pCombatAnimation)
        follower->m_pCombatAnimation->m_nOverrideStance = RowOf(AnimationId::None);
}

int CPlayerCreature::GetHenchmanCombatForm(int slot) const {
    const char* column = m_aHenchmen[slot].m_nCurSubtype == 1 ? "CombatSubType1" : "CombatSubType0";
    const int fighter = TableRow(RulesTable::Followers, slot).Int(column, -1);
    // A follower without a form gets its own slot back, which TakeCombatForm reads as nothing to
    // do.
    return GetHenchmanInfo(fighter) ? fighter : slot;
}

void CPlayerCreature::TakeCombatForm() {
    const uint8_t slot = m_nSelectedHenchman;
    const int fighter = GetHenchmanCombatForm(slot);
    if (fighter == slot || !ReplaceHenchman(slot, fighter, 0))
        return;
    // Slot and subtype are noted before the selection moves on. If follower 2 has form 5, 2 is
    // kept for the return and 5 is selected.
    m_nReturnHenchman = slot;
    m_nReturnSubtype = m_aHenchmen[slot].m_nCurSubtype;
    m_nSelectedHenchman = static_cast<uint8_t>(fighter);
    // The form may have fallen in an earlier fight, so it is revived and filled up before this
    // one.
    ReviveHenchman(fighter);
}

void CPlayerCreature::LeaveCombatForm() {
    const uint8_t fighter = m_nSelectedHenchman;
    // If the form has no object, nothing is changed and the return stays noted.
    if (m_nReturnHenchman == NoHenchman || !GetHenchmanObject(fighter))
        return;
    // This is cleared before the calls below, so that whatever they reach sees no form standing
    // in.
    const uint8_t slot = std::exchange(m_nReturnHenchman, NoHenchman);
    // The time of the fight is credited to the follower that returns.
    const uint64_t start = std::exchange(m_nHenchmanCombatStartTime, 0);
    // The form is healed while it still has its object, before the swap takes it away.
    RestoreHenchmanStats(fighter);
    m_nSelectedHenchman = slot;
    // Who has left the party meanwhile doesn't come back, but the form goes all the same.
    if (!ReplaceHenchman(fighter, slot, m_nReturnSubtype))
        DeactivateHenchman(fighter);
    // Her state, set anew, then also ends her selection.
    SetHenchmanState(slot, m_nReturnSubtype, GetHenchmanState(slot, m_nReturnSubtype));
    // While this was zero, no cleaning reached from the calls above could count the time. Now
    // CleanHenchmenCombatMode can credit it.
    m_nHenchmanCombatStartTime = start;
}

void CPlayerCreature::PlayHenchmanSupportTransitionAnimation(bool entering, CCreature* follower) {
    constexpr int BeginSupportMove = 191;
    constexpr int EndSupportMove = 192;
    constexpr float BeginSpeed = 1.5f;
    constexpr float EndSpeed = 2.5f;

    CCombatAnimation* queue = follower->m_pCombatAnimation.get();
    if (!queue || follower->IsDeadOrDying())
        return;
    CCombatAnimationElement transition =
        queue->MakeElement(entering ? BeginSupportMove : EndSupportMove, ElementKind::Move);
    transition.m_fSpeed = entering ? BeginSpeed : EndSpeed;
    // Taking up support throws out the moves still waiting, so it begins without delay. Leaving it
    // queues behind them.
    if (entering)
        queue->Reset();
    else
        queue->m_nOverrideStance = RowOf(AnimationId::Pause);
    queue->QueueCombatAnimation(transition);
}

// --- After the fight.

bool CPlayerCreature::HandleHenchmanResurrection(CCreature* follower) {
    if ((IsInCombatMode() && !IsCombatEnding()) || IsDeadOrDying())
        return false;
    CHenchmanInfo* info = GetHenchmanInfo(m_nSelectedHenchman);
    if (!info) {
        CExoDebug::Assert(__LINE__, __FILE__, "Bad henchman index in HandleHenchmanResurrection");
        return false;
    }

    // The mark is cleared as it is read, so one death brings one revival.
    if (std::exchange(info->m_bDied, false) || follower->GetDead()) {
        if (follower->IsInCombatMode())
            follower->EndCombatMode();
        Resurrect(*follower);
    } else if (follower->GetStat(Stat::Health) >= follower->GetStatBase(Stat::Health) ||
               follower->IsDeadOrDying()) {
        return false;
    }
    RestoreHenchmanStats(m_nSelectedHenchman);
    return true;
}

void CPlayerCreature::ReviveHenchman(int slot) {
    CCreature* follower = GetHenchmanObject(slot);
    // Unlike HandleHenchmanResurrection this doesn't ask about the fight, since TakeCombatForm
    // calls it in the middle of one.
    if (follower && (std::exchange(m_aHenchmen[slot].m_bDied, false) || follower->GetDead()))
        Resurrect(*follower);
    RestoreHenchmanStats(slot);
}

void CPlayerCreature::RestoreHenchmanStats(int slot) {
    CCreature* follower = GetHenchmanObject(slot);
    if (!follower)
        return;
    // Each value is set straight to its base, whether it was below or above it.
    follower->SetHealth(static_cast<float>(follower->GetHealthBase()));
    follower->SetChi(static_cast<float>(follower->GetChiBase()));
    follower->SetFocus(static_cast<float>(follower->GetFocusBase()));
}
