/*
 * Decides which animation a creature may play and which variant of it fits its condition. Requests
 * pass through guards for death, combat, conversation and held animations before they reach the
 * animation controller or, for the combat stance, CCombatAnimation. The variant comes from flags
 * and blocked groups, which are put together from the appearance, the pause type and the
 * creature's present state. ApplyPauseType therefore needs the appearance to exist already.
 */
#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimationContainer.h"
#include "game/animation/CAnimationController.h"
#include "game/animation/CAnimationSystem.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/creatures/CCreature.h"
#include "game/world/CRules.h"

#include <algorithm>

namespace {

// The flags by which the animation system chooses among the variants of an animation.
enum AnimModFlag : uint32_t { OutOfBreath = 0x4, LowHealth = 0x100, Wounded = 0x800 };

// The seconds of running after which a creature is out of breath.
constexpr float TiringRun = 2;
constexpr float TiringRunOfPlayer = 0.4f;

// Also forgets a conversation that is over.
bool IsHeldByConversation(CGameObject_AI& ai) {
    if (!ai.m_oidConversationOwner.IsValid())
        return false;
    CGameObject* owner = FindObject(ai.m_oidConversationOwner);
    const CGameObject_AI* ownersAI = owner ? owner->GetCGameObject_AI() : nullptr;
    // An owner whose conversation shows its bands doesn't hold the creature. If the owner is gone
    // or has no conversation left, the stale id is cleared below.
    if (ownersAI && ownersAI->GetConversation())
        return !ownersAI->m_bConversationBands;
    ai.SetConversationOwner({});
    return false;
}

bool PlaysSomethingOnce(const Gob& model) {
    return std::ranges::any_of(model.m_animRuns,
                               [](const AnimRun* run) { return run->Has(AnimFlag::PlayOnce); });
}

} // namespace

bool CCreature::SetAnimation(AnimationId animation, float speed, int flags, float startTime,
                             const CAnimation* pattern) {
    // While orientation changes are off, the request is dropped but true is returned, so true
    // doesn't prove that the animation started.
    if (!m_bEnableOrientationChanges)
        return true;
    SetFlag(GameObjectFlag::AnimationHold, false);
    return m_cAnimationController->SetAnimation(animation, speed, flags, startTime, pattern);
}

void CCreature::SetAnimationSpeed(float speed, float strafe) {
    // A new speed lifts the hold, which would otherwise make PlayAnimationBySpeed refuse the gait.
    // No animation is started here.
    SetFlag(GameObjectFlag::AnimationHold, false);
    m_fSpeed = speed;
    m_fStrafe = strafe;
}

void CCreature::SetWalkAnimation() {
    SetAnimation(AnimationId::Walk);
}

void CCreature::SetPauseAnimation(bool stopLooping) {
    if (IsDeadOrDying())
        return;
    if (IsInCombatMode() && m_pCombatAnimation) {
        m_pCombatAnimation->PlayReadyAnimation();
        return;
    }
    // What plays only once may end first, but nothing that is queued behind it.
    Gob* body = GetBodyModel();
    const bool waits = stopLooping && body && PlaysSomethingOnce(*body);
    // The queue is emptied before the pause joins it, so the pause follows directly on what is
    // playing now.
    if (waits)
        body->PlayAnimation(nullptr, 1, AnimFlag::RemoveQueued, 0, DefaultTransition, nullptr);
    SetAnimation(AnimationId::Pause, 1, waits ? AnimFlag::Queued : 0);
}

bool CCreature::PlayAnimationBySpeed(MoveDirection direction, int flags) {
    if (IsDeadOrDying() || HasFlag(GameObjectFlag::Stunt))
        return false;
    if (IsInCombatMode() && m_pCombatAnimation && !m_pCombatAnimation->IsMovementAllowed())
        return false;
    // An action that brings its own animation or movement, or a turn in progress, takes precedence
    // over the gait.
    const ActionId action = m_pAI->GetCurrentActionId();
    if (action == ActionId::PlayAnimation || action == ActionId::MoveToPoint ||
        m_nTurnAnimation != AnimationId::None)
        return false;
    if (IsHeldByConversation(*m_pAI) || HasFlag(GameObjectFlag::AnimationHold))
        return false;
    return m_cAnimationController->PlayAnimationBySpeed(direction, flags);
}

void CCreature::ApplyPauseType() {
    const TableRow type(RulesTable::PauseTypes, m_nPauseType);
    if (!type.Exists() || !m_pAppearance)
        return;
    const int blocked = m_pAppearance->m_nAnimGroupsBlocked;
    m_nExtraAnimModFlags |= type.Int("MoreModFlags");
    // Holds the bits that must flip, for use with XOR in GetAnimGroupsBlocked. With blocked 6,
    // more 3 and less 4, it is 1 ^ 4 = 5, and 6 ^ 5 gives 3: group bit 1 is added, 4 is freed and
    // 2 stays.
    m_nAnimGroupsBlockedToggle =
        (type.Int("MoreGroupsBlocked") & ~blocked) ^ (blocked & type.Int("LessGroupsBlocked"));
}

uint32_t CCreature::GetAnimModFlags() {
    uint32_t flags = m_nExtraAnimModFlags | (m_pAppearance ? m_pAppearance->m_nAnimModBase : 0);
    if (GetHealthRatio() < LowHealthRatio)
        flags |= LowHealth;
    if (GetStatus(Status::Wounded))
        flags |= Wounded;
    // After half a second of running the player is out of breath and others aren't yet, their
    // limit being 2 seconds. The state passes once the last locomotion is RunEndsAfter or longer
    // ago.
    if (m_fTimeSinceLocomotion < RunEndsAfter &&
        m_fLocomotionTime > (IsPlayer() ? TiringRunOfPlayer : TiringRun))
        flags |= OutOfBreath;
    return flags;
}

uint32_t CCreature::GetAnimGroupsBlocked() {
    return (m_pAppearance ? m_pAppearance->m_nAnimGroupsBlocked : 0) ^ m_nAnimGroupsBlockedToggle;
}

AnimationId CCreature::GetPlayingAnimation() {
    // The animation system's record comes first; the controller's own note serves only when there
    // is none.
    const CAnimation* record = Animations().GetCurrentAnimation(this);
    return record ? record->m_nAnimationId : m_cAnimationController->m_nCurrentAnimation;
}

bool CCreature::IsPlayingGait() {
    // Gaits fill two separate ranges of priorities, and both ends of each range count.
    const int priority = g_pRules->m_animations.GetPriorityType(GetPlayingAnimation());
    return (priority >= GaitPriority::Sneaking && priority <= GaitPriority::Running) ||
           (priority >= GaitPriority::OtherSneaking && priority <= GaitPriority::OtherRunning);
}

int CCreature::GetCurrentAnimation() const {
    // Deactivate frees the combat animation, so a creature that is away reports None.
    return m_pCombatAnimation ? m_pCombatAnimation->GetCurrentAnimationIndex() : CombatAnim::None;
}
