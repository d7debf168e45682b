// The check of each frame, and how a creature other than the player chooses its target.

#include "game/Game.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/Fighters.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/player/CPlayerCreature.h"

namespace {

// A foe who is this near the player doesn't look for anybody else.
constexpr float PlayerDrawsWithin = 4;
constexpr float ChanceToAssistPlayer = 0.7f;

// A foe whom the follower hurts may turn on the follower for a while. The chances are those of one frame.
constexpr float ChanceToTurnOnFollower = 0.005f;
// The timer starts at 1 and grows by one at each check, so 121 is reached 120 checks after the
// switch.
constexpr int FramesOnFollower = 121;
// Thrown at each check once that time is over, so the foe turns away after three or four more
// checks on average.
constexpr float ChanceToTireOfFollower = 0.3f;

// Whether the player's target or the holder of the cookie is already fighting.
bool HasTheTurn(const CTargetingSystem& targeting) {
    return targeting.m_bIsPlayersTarget || targeting.m_bHasCombatCookie;
}

} // namespace

struct CTargetingSystem::Candidates {
    CCreature* idle = nullptr;    // the nearest foe who fights nobody yet
    CCreature* engaged = nullptr; // a foe who does
    CCreature* ally = nullptr;    // a friend who could use help
};

// The cookie, the favoured class and the lock are checked before the target is judged, since each
// of them may clear or replace it. A new target is sought only if the present one isn't kept.
bool CTargetingSystem::VerifyTarget() {
    if (!m_pOwner || m_pOwner->m_bDisableCombatAIEngine || m_pOwner->m_bDisableCombatAI || !Player())
        return false;
    // Zero means that the timer isn't running, so only TurnsOnFollower can start it.
    if (m_nSwitchTimer > 0)
        ++m_nSwitchTimer;
    if (OwnerIsPlayer()) {
        VerifyPlayersTarget();
        return false;
    }
    if (m_pOwner->IsDeadOrDying()) {
        HandOverWhenDefeated();
        return false;
    }

    CheckCombatCookie();
    VerifyTargetClass(false);
    VerifyLock();

    // Read after the checks above, so a target that they cleared doesn't count as lost here. Init
    // then doesn't run, and the lock and the favoured class survive a frame without a target.
    const bool hadTarget = m_oidTarget.IsValid();
    if (KeepsTarget() || SelectCombatTarget(true))
        return true;
    if (hadTarget) {
        if (m_pOwner->m_pCombatAnimation)
            m_pOwner->m_pCombatAnimation->PlayReadyAnimation();
        Init(m_pOwner);
    }
    return false;
}

void CTargetingSystem::VerifyPlayersTarget() {
    if (const CCreature* target = FindCreature(m_oidTarget); target && !target->IsActive())
        SetMainCombatTarget({});
    else if (m_nTargetChangeCountdown > 0)
        ResolveTargettingChanges();
}

// A holder goes through CheckCombatCookie, which takes the turn from him. One who merely had the
// player as his target calls up a replacement, and FindNewTargetForPlayer leaves out the owner, so
// he can't choose himself.
void CTargetingSystem::HandOverWhenDefeated() {
    CPlayerCreature& player = *Player();
    if (m_bHasCombatCookie) {
        CheckCombatCookie();
    } else if (m_oidTarget == player.GetId() && !player.m_bTargetLock) {
        FindNewTargetForPlayer(&player);
        ClearTarget();
    }
}

void CTargetingSystem::VerifyLock() {
    if (!m_oidLock.IsValid())
        return;
    CCreature* locked = FindCreature(m_oidLock);
    if (!locked || !m_pOwner->IsValidCombatTarget(locked))
        m_oidLock = {};
    // If the lock was just dropped, the target is compared with an empty id and is cleared too,
    // even if it was the locked creature. If the lock still holds, any other target makes way for
    // it.
    if (m_oidTarget != m_oidLock)
        ClearTarget();
}

// A false answer sends VerifyTarget on to choose again. A true answer may mean a new target,
// because TurnsOnFollower changes it on the way.
bool CTargetingSystem::KeepsTarget() {
    CCreature* target = FindCreature(m_oidTarget);
    if (!target || target->m_TargetingSystem->m_bStealthed || !TargetStays(*target))
        return false;

    CPlayerCreature& player = *Player();
    // Only the creature that the player fights may start on the follower. The running timer keeps
    // the test open afterwards, when the player may have turned to somebody else.
    if (MainTargetOf(player) == m_pOwner || m_nSwitchTimer > 0) {
        if (TurnsOnFollower(player))
            return true;
        if (TiresOfFollower(player))
            return false;
    }
    return m_pOwner->IsValidCombatTarget(target);
}

// Whoever has the turn, or is attacked by his target in return, stays with it. Otherwise a main
// target is kept only if it is the player, under the conditions below, and a background target
// only while it has no background target of its own.
bool CTargetingSystem::TargetStays(CCreature& target) const {
    const CTargetingSystem& other = *target.m_TargetingSystem;
    if (HasTheTurn(*this) || other.GetMainCombatTarget() == m_pOwner->GetId())
        return true;

    switch (m_nTargetKind) {
    case TargetKind::Main: {
        const CPlayerCreature* player = target.AsCPlayerCreature();
        return player && (other.m_nTargetChangeCountdown > 0 || !player->m_bTargetLock ||
                          !other.GetMainCombatTarget().IsValid());
    }
    case TargetKind::Background:
        return !other.GetBackgroundCombatTarget().IsValid();
    default:
        return true;
    }
}

// One who is locked on the player keeps to him, and is himself kept as a target by the follower.
bool CTargetingSystem::TurnsOnFollower(CPlayerCreature& player) {
    const CCreature* follower = FindCreature(player.GetCurrentHenchmenObjectId());
    if (!follower || m_oidLock.IsValid() || m_oidTarget != player.GetId() ||
        m_pOwner->m_oidLastDamager != follower->GetId() ||
        follower->m_TargetingSystem->GetBackgroundCombatTarget() != m_pOwner->GetId() ||
        !CCombatAI::ThrowCoin(ChanceToTurnOnFollower))
        return false;
    // This may also make the follower turn on the owner, through ResolveTargettingChanges. Setting
    // the timer to 1 afterwards starts the count that TiresOfFollower reads.
    SetMainCombatTarget(follower->GetId());
    m_nSwitchTimer = 1;
    return true;
}

bool CTargetingSystem::TiresOfFollower(CPlayerCreature& player) {
    if (m_oidTarget != player.GetCurrentHenchmenObjectId() || m_nSwitchTimer < FramesOnFollower ||
        !CCombatAI::ThrowCoin(ChanceToTireOfFollower))
        return false;
    m_nSwitchTimer = 0;
    return true;
}

// In order of preference a creature takes its lock, the player if he is near, the nearest idle
// foe, the fight of an ally, and last a place in a fight that others have begun.
bool CTargetingSystem::SelectCombatTarget(bool checkArea) {
    CPlayerCreature* player = Player();
    if (!player || !m_pOwner)
        return false;
    // The second attempt passes false, which makes this same test fail there, so the search runs
    // twice at most.
    const auto tryAnyArea = [&] { return checkArea && SelectCombatTarget(false); };

    if (m_oidLock.IsValid()) {
        CCreature* locked = FindCreature(m_oidLock);
        // A locked foe who already has the turn, or who is the player, isn't attacked outright.
        // The owner joins as one of those who wait.
        if (!locked || locked == player || HasTheTurn(*locked->m_TargetingSystem))
            return JoinOthersFight(*player, locked) || tryAnyArea();
        SetMainCombatTarget(m_oidLock);
        return true;
    }

    Candidates found;
    // The coin is thrown at each choice, so a friend who doesn't help the player now may still do
    // so at the next one.
    if (GetCombatTargetValidity(player, false) == TargetValidity::Friendly) {
        if (CCombatAI::ThrowCoin(ChanceToAssistPlayer) && IsValidTargetClass(MainTargetOf(*player)))
            found.ally = player;
    } else if (m_pOwner->IsValidCombatTarget(player) &&
               DistanceBetween(*m_pOwner, *player) <= PlayerDrawsWithin) {
        return JoinOthersFight(*player, player);
    }

    for (CGameObject* participant : FellowParticipants(*m_pOwner))
        if (CCreature* creature = participant->AsCCreature())
            Consider(*creature, found, checkArea);
    if (found.idle) {
        SetMainCombatTarget(found.idle->GetId());
        return true;
    }
    if (found.ally) {
        // The ally's main target can't be null here: both places that set found.ally pass it
        // through IsValidTargetClass first, which refuses null.
        SetBackgroundTarget(MainTargetOf(*found.ally)->GetId());
        m_pOwner->ReorientToCombatTarget(nullptr, true, false);
        return true;
    }
    return JoinOthersFight(*player, found.engaged) || tryAnyArea();
}

// The three finds are chosen differently. The idle foe is the nearest, and with equal distances
// the earlier one stays: of foes at 9, 5 and 5 the second wins. The engaged foe is the last one
// met, and the ally is the first, unless the player has already taken that place.
void CTargetingSystem::Consider(CCreature& participant, Candidates& found, bool checkArea) const {
    const CTargetingSystem& other = *participant.m_TargetingSystem;
    const TargetValidity validity = IsValidSubAreaCombatTarget(&participant, checkArea);
    if (validity == TargetValidity::Hostile && IsValidTargetClass(&participant)) {
        if (other.GetMainCombatTarget().IsValid() || other.m_oidLock.IsValid() || HasTheTurn(other))
            found.engaged = &participant;
        else if (!found.idle ||
                 DistanceBetween(*m_pOwner, participant) < DistanceBetween(*m_pOwner, *found.idle))
            found.idle = &participant;
    } else if (!found.ally && validity == TargetValidity::Friendly &&
               participant.m_nCombatTeam == m_pOwner->m_nCombatTeam &&
               IsValidTargetClass(MainTargetOf(participant))) {
        found.ally = &participant;
    }
}

// An unlocked foe of the player ends in the first branch, attacking if he has the turn and
// circling if not. The engaged creature matters only to the others, such as followers and those
// with a lock.
bool CTargetingSystem::JoinOthersFight(CPlayerCreature& player, CCreature* engaged) {
    if (!m_oidLock.IsValid() && m_pOwner->IsValidCombatTarget(&player)) {
        if (m_bHasCombatCookie || MainTargetOf(player) == m_pOwner) {
            SetMainCombatTarget(player.GetId());
        } else {
            SetBackgroundTarget(player.GetId());
            m_pOwner->ReorientToCombatTarget(nullptr, true, false);
        }
        return true;
    }
    if (engaged) {
        SetBackgroundTarget(engaged->GetId());
        return true;
    }
    // The player's target is taken for want of anything better. The answer is still false, so
    // SelectCombatTarget goes on to try without the area check.
    if (m_nFavoredTargetClass == TargetClass::NotPlayersTarget) {
        SetBackgroundTarget(player.m_TargetingSystem->GetMainCombatTarget());
        m_pOwner->ReorientToCombatTarget(nullptr, true, false);
    }
    return false;
}
