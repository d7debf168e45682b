// Setting and judging targets.

#include "game/combat/CTargetingSystem.h"

#include "game/Game.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/combat/Fighters.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "game/hud/floaties/CFloatyConfig.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CRules.h"
#include "game/world/triggers/CTriggerList.h"

#include <algorithm>

namespace {

constexpr float HealthBarHeight = 1.8f;

// The order of the arguments matters: this looks up what the faction of the first creature thinks
// of the faction of the second, and the answer may differ the other way round.
int ReputationOf(const CCreature& creature, const CCreature& toward) {
    return g_pRules->m_factions.GetReputation(FactionOf(creature), FactionOf(toward));
}

// Null unless the id names a creature or a placeable.
CGameObject* FindMarkable(CObjectId id) {
    CGameObject* object = FindObject(id);
    return object && (object->AsCCreature() || object->AsCArtPlaceable()) ? object : nullptr;
}

// The marker's number is kept in the player, not in the target, so the health bar can be taken
// down even when the target itself is gone. The exchange leaves NoMarker behind, so a later call
// doesn't kill the same marker again.
void RemoveTargetMarks(CPlayerCreature& player, CObjectId target) {
    if (CGameObject* object = FindMarkable(target))
        object->VisualEffect_Destroy(CGameObject_VisualEffects::TargetMark);
    CFloatyManager::KillElementManaged(std::exchange(player.m_nTargetMarker, CPlayerCreature::NoMarker), {});
}

void ShowTargetMarks(CPlayerCreature& player, CGameObject& target) {
    if (CGameObject_VisualEffects* effects = target.GetCGameObject_VisualEffects())
        effects->Create(CGameObject_VisualEffects::TargetMark, CGameObject_VisualEffects::Lasting,
                        EffectLodability::Exempt, 0, 0, {}, "HeadBone", "Root");
    // A placeable with the plot flag keeps the effect just created but gets no health bar, and
    // m_nTargetMarker stays as RemoveTargetMarks left it.
    if (target.AsCArtPlaceable() && target.HasFlag(GameObjectFlag::Plot))
        return;

    CFloatyProgressBar bar;
    bar.m_oidObject = target.GetId();
    // Equal start and end heights keep the bar from drifting, as a floaty with two different
    // heights would.
    bar.m_fStartHeight = bar.m_fEndHeight = HealthBarHeight;
    if (const CCreature* creature = target.AsCCreature(); creature && creature->m_pAppearance)
        bar.m_sHookPart = creature->m_pAppearance->m_sFloatyHook;
    player.m_nTargetMarker = CFloatyManager::AddElementManaged(bar);
}

} // namespace

// The selection mark must go before the assignment, which wipes both the cookie flag and the owner
// that the test needs. The assignment resets the lock, the stealth flag, the favoured class and
// the timers as well. The owner comes by value, so Init(m_pOwner) still works after the member has
// been cleared.
void CTargetingSystem::Init(CCreature* owner) {
    if (m_bHasCombatCookie && m_pOwner)
        m_pOwner->VisualEffect_Destroy(CGameObject_VisualEffects::SelectionMark);
    *this = {};
    m_pOwner = owner;
}

bool CTargetingSystem::OwnerIsPlayer() const {
    return m_pOwner->IsPlayer();
}

void CTargetingSystem::ClearTarget() {
    m_oidTarget = {};
    m_nTargetKind = TargetKind::None;
}

void CTargetingSystem::SetBackgroundTarget(CObjectId target) {
    m_oidTarget = target;
    m_nTargetKind = TargetKind::Background;
}

// The old marks are removed first, while m_oidTarget still names the object that wears them. This
// happens before the cut-scene test, so an unforced call during a cut-scene takes down the
// player's marks but leaves the target as it was. An empty id is stored with the kind Main, and
// GetMainCombatTarget then returns that empty id.
void CTargetingSystem::SetMainCombatTarget(CObjectId target, bool force) {
    if (!m_pOwner)
        return;
    CPlayerCreature* player = m_pOwner->AsCPlayerCreature();
    if (player)
        RemoveTargetMarks(*player, m_oidTarget);
    if (IsCutsceneRunning() && !force)
        return;

    const CObjectId previous = std::exchange(m_oidTarget, target);
    m_nTargetKind = TargetKind::Main;
    if (player) {
        MoveTargetMarks(*player, previous);
    } else {
        if (m_pOwner->m_pCombatAI)
            m_pOwner->m_pCombatAI->OpponentChanged();
        if (CCreature* creature = FindCreature(target)) {
            creature->m_TargetingSystem->m_bIsPlayersTarget = false;
            m_pOwner->ReorientToCombatTarget(creature, true, false);
        }
    }
    // This can call SetMainCombatTarget on the target, which comes back here for its own side. The
    // exchange ends there, because by then each names the other, or because the target found is
    // the player.
    if (target.IsValid())
        ResolveTargettingChanges();
}

// m_oidTarget must already hold the new target, because CheckForChangesInStatus makes followers
// compare their own targets with the player's present one. The flags of the chosen creature are
// set after that call, once the turns of all the others have been taken away.
void CTargetingSystem::MoveTargetMarks(CPlayerCreature& player, CObjectId previous) {
    if (CGameObject* target = FindMarkable(m_oidTarget))
        ShowTargetMarks(player, *target);

    if (const CCreature* creature = FindCreature(m_oidTarget)) {
        CTargetingSystem& chosen = *creature->m_TargetingSystem;
        chosen.CheckForChangesInStatus();
        chosen.m_bCookiePassed = false;
        chosen.m_bIsPlayersTarget = true;
    } else if (const CCreature* abandoned = FindCreature(previous)) {
        // The player has turned to no other creature, so this one goes on attacking.
        CTargetingSystem& other = *abandoned->m_TargetingSystem;
        // A creature that kept its turn gets the cookie in place of the player's attention. One
        // that has passed the cookie on gets nothing, so the turn stays with whoever holds it now.
        if (!other.m_bCookiePassed)
            other.SetHasCombatCookie(player.GetId());
        other.m_bIsPlayersTarget = false;
    }
}

// A countdown of 30 makes 29 calls return early, and the 30th brings it to 0 and goes on. With the
// countdown at 0, a call acts at once.
void CTargetingSystem::ResolveTargettingChanges() {
    if (!m_pOwner || (m_nTargetChangeCountdown > 0 && --m_nTargetChangeCountdown > 0))
        return;
    const CCreature* target = FindCreature(GetMainCombatTarget());
    if (!target || target->IsPlayer())
        return;

    CTargetingSystem& other = *target->m_TargetingSystem;
    const CObjectId self = m_pOwner->GetId();
    // A target that is locked on somebody else isn't turned round. Skipping one that already
    // fights the owner is what stops the two from calling each other without end.
    if (other.GetMainCombatTarget() != self && (!other.m_oidLock.IsValid() || other.m_oidLock == self))
        other.SetMainCombatTarget(self);
}

// The first test that applies decides, so the order matters: a dead creature in another area is
// Invalid, and a stealthed friend is Stealthed rather than Friendly. The creature itself and null
// are sorted out before anything is read from the candidate.
TargetValidity CTargetingSystem::GetCombatTargetValidity(CCreature* candidate, bool checkArea) const {
    if (!candidate || !m_pOwner || candidate == m_pOwner)
        return TargetValidity::Neutral;
    if (m_pOwner->IsDeadOrDying() || candidate->IsDeadOrDying() || !m_pOwner->IsActive() ||
        !candidate->IsActive())
        return TargetValidity::Invalid;
    if (checkArea && !ShareSameCombatAreas(m_pOwner, candidate))
        return TargetValidity::OtherCombatArea;
    if (candidate->m_TargetingSystem->m_bStealthed)
        return TargetValidity::Stealthed;

    // Between the player and another, it is always the other's opinion that counts.
    switch (candidate->IsPlayer() ? ReputationOf(*m_pOwner, *candidate)
                                  : ReputationOf(*candidate, *m_pOwner)) {
    case Reputation::Friend:
        return TargetValidity::Friendly;
    case Reputation::Indifferent:
        return TargetValidity::Neutral;
    // Enemy ends up here, and so does a reputation that is neither Friend nor Indifferent.
    default:
        return TargetValidity::Hostile;
    }
}

// Here the area is tested before anything else, so a dead creature elsewhere is OtherCombatArea,
// where GetCombatTargetValidity would say Invalid. Null is also OtherCombatArea with the area
// check, and Neutral without it.
TargetValidity CTargetingSystem::IsValidSubAreaCombatTarget(CCreature* candidate, bool checkArea) const {
    if (checkArea && !ShareSameCombatAreas(m_pOwner, candidate))
        return TargetValidity::OtherCombatArea;
    return GetCombatTargetValidity(candidate, false);
}

bool CTargetingSystem::ShareSameCombatAreas(CCreature* a, CCreature* b) {
    if (!a || !b)
        return false;
    const std::vector<CTrigger*> areas = a->m_pTriggerList->GetCombatAreas(true);
    // The order of the areas doesn't count, but their number does: {A, B} matches {B, A}, while
    // {A} doesn't match {A, B}. Two creatures outside all combat areas share none.
    return !areas.empty() && std::ranges::is_permutation(areas, b->m_pTriggerList->GetCombatAreas(true));
}

// A class that is refused falls back to Any instead of leaving the former one in place. The target
// is cleared just when Any was asked for, not when a refusal led to it, and asking for the present
// class again changes nothing.
void CTargetingSystem::SetFavoredTargetClass(TargetClass favored) {
    if (favored == m_nFavoredTargetClass)
        return;
    const bool restricts = favored == TargetClass::PlayersTarget || favored == TargetClass::NotPlayersTarget;
    const bool allowed = restricts && Player() && ReputationOf(*m_pOwner, *Player()) == Reputation::Friend;
    m_nFavoredTargetClass = allowed ? favored : TargetClass::Any;
    if (favored == TargetClass::Any)
        ClearTarget();
}

// PlayersTarget works through the lock, which is rewritten at each call to follow the player and
// becomes empty when he has no main target. NotPlayersTarget gives up a shared target only if
// clearTarget is set, so a fight already begun can go on through the checks of each frame.
void CTargetingSystem::VerifyTargetClass(bool clearTarget) {
    if (!Player())
        return;
    const CObjectId playersTarget = Player()->m_TargetingSystem->GetMainCombatTarget();
    if (m_nFavoredTargetClass == TargetClass::PlayersTarget)
        m_oidLock = playersTarget;
    else if (m_nFavoredTargetClass == TargetClass::NotPlayersTarget && clearTarget &&
             m_oidTarget == playersTarget)
        ClearTarget();
}

// Null is refused even for Any, and SelectCombatTarget relies on this when it accepts an ally by
// that ally's target. Without a player, PlayersTarget admits nobody and NotPlayersTarget admits
// everybody.
bool CTargetingSystem::IsValidTargetClass(CCreature* candidate) const {
    if (!candidate)
        return false;
    if (m_nFavoredTargetClass == TargetClass::Any)
        return true;
    const bool isPlayersTarget = Player() && MainTargetOf(*Player()) == candidate;
    return isPlayersTarget == (m_nFavoredTargetClass == TargetClass::PlayersTarget);
}

// This leaves the present target alone. VerifyLock drops it at the next check if it differs from
// the lock, and SelectCombatTarget then takes up the locked one.
bool CTargetingSystem::LockTarget(CObjectId target) {
    const CCreature* creature = FindCreature(target);
    if (!creature || OwnerIsPlayer() || ReputationOf(*m_pOwner, *creature) != Reputation::Enemy)
        return false;
    m_oidLock = target;
    return true;
}

bool CTargetingSystem::UnlockTarget() {
    return std::exchange(m_oidLock, {}).IsValid();
}

bool CTargetingSystem::HasLockedPlayer() const {
    return Player() && m_oidLock == Player()->GetId();
}
