// A creature's blocks, evasions and charging.

#include "core/base/CExoDebug.h"
#include "engine/animation/AnimRun.h"
#include "game/Game.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CAnimation.h"
#include "game/animation/CAnimationController.h"
#include "game/combat/CCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/creatures/CreatureCrust.h"
#include "game/player/CPlayerCreature.h"

namespace {

// Being a double matters: the nearest float, about 0.70710677, lies just below it, so an exact
// diagonal that comes out as that float doesn't reach the forward or back range.
constexpr double CosineOf45Degrees = 0.7071067811865;
// A forward evasion leads over a target that is at most this far away.
constexpr float VaultDistance = 4.5f;

int BlockCrustOf(const CCreature& creature) {
    return creature.IsLarge() ? CreatureCrust::LargeBlock : CreatureCrust::Block;
}

void EvadeWhileExploring(CCreature& creature) {
    creature.SetStatus(Status::Evading, true, EvadingLengthways);
    CAnimationController& controller = *creature.m_cAnimationController;
    constexpr int Once = AnimFlag::PlayOnce | AnimFlag::NeverReuse;
    if (creature.GetStatus(Status::FocusMode)) {
        controller.SetAnimation(AnimationId::EvadeInFocusMode, 1, Once);
        return;
    }
    // The request makes the controller go on to Run when the evasion is done. Focus mode has its
    // own animation and passes no such request.
    CAnimation request(AnimationId::EvadeWhileExploring, creature.GetId());
    request.m_nReturnAnimation = AnimationId::Run;
    controller.SetAnimation(AnimationId::EvadeWhileExploring, 1, Once, 0, &request);
}

bool IsNearItsTarget(const CCreature& creature) {
    const CGameObject* target = FindObject(creature.m_TargetingSystem->GetMainCombatTarget());
    // Both sides are squares, which spares a root: a target 4 away gives 16 against 20.25 and is
    // near, one 5 away gives 25 and isn't. Without a target the answer is no.
    return target &&
           magnitudesqr(target->GetPosition() - creature.GetPosition()) <= VaultDistance * VaultDistance;
}

// None for a direction that isn't a number.
int ChooseEvasion(const CCreature& creature, const Vector& facing, const Vector& direction) {
    // Both vectors have length 1, so the dot product is the cosine of the angle between them: 30
    // degrees to the side gives 0.87 and is forward, 90 gives 0 and is decided by the sign of the
    // cross product, positive being left. A NaN fails every comparison and so ends at None.
    const float forward = dot(direction, facing);
    if (forward >= CosineOf45Degrees)
        return IsNearItsTarget(creature) ? CombatAnim::EvadeOverTarget : CombatAnim::EvadeForward;
    if (forward <= -CosineOf45Degrees)
        return CombatAnim::EvadeBack;
    // An exact diagonal, as two keys give it, counts as sideways.
    const float left = cross_z(facing, direction);
    return left > 0 ? CombatAnim::EvadeLeft : left < 0 ? CombatAnim::EvadeRight : CombatAnim::None;
}

AnimationId EvasionOutsideFight(int evasion) {
    switch (evasion) {
    case CombatAnim::EvadeBack:
        return AnimationId::EvadeBack;
    case CombatAnim::EvadeLeft:
        return AnimationId::EvadeLeft;
    case CombatAnim::EvadeRight:
        return AnimationId::EvadeRight;
    // EvadeOverTarget and None land here too, so a direction that couldn't be worked out becomes a
    // forward evasion, as the warning in DoEvasion says.
    default:
        return AnimationId::EvadeForward;
    }
}

} // namespace

void CCreature::ResolveBlockVisualEffects() {
    if (!CreatureCrust::IsRunning(BlockCrustOf(*this), GetId()))
        CreatureCrust::Start(BlockCrustOf(*this), GetId(), EffectLodability::Exempt);
}

void CCreature::UpdateBlockVisualEffects() {
    if (GetStatus(Status::Blocking) && CreatureCrust::IsRunning(BlockCrustOf(*this), GetId()))
        CCrustEffect::FinishWithAnimation(GetId(), BlockCrustOf(*this), "shatter", false);
}

void CCreature::ResolveBlockHitVisualEffect() {
    CreatureCrust::Flash(IsLarge() ? CreatureCrust::LargeBlockHit : CreatureCrust::BlockHit, GetId());
}

void CCreature::BreakBlock() {
    // This comes before the status is cleared, since the shattering is shown only while Blocking
    // is still set.
    UpdateBlockVisualEffects();
    if (m_pCombatAnimation)
        m_pCombatAnimation->ResetExcludingMeta(true);
    SetStatus(Status::Blocking, false);
    m_nBlockFramesLeft = 0;
    if (Combat().m_nTutorialMode != 0)
        CCombatStyles::SignalButtonEvent(*this, ButtonEvent::BlockBroken);
}

void CCreature::EndBlockEffects(bool clearStatus) {
    if (clearStatus)
        SetStatus(Status::Blocking, false);
    if (CreatureCrust::IsRunning(BlockCrustOf(*this), GetId()))
        CreatureCrust::Finish(BlockCrustOf(*this), GetId());
}

// The result tells whether an evasion was started. Outside a fight, the direction and the input
// are ignored.
bool CCreature::DoEvasion(float dx, float dy, uint32_t input) {
    if (GetStatus(Status::Defenceless) || GetStatus(Status::EvadeDisabled) || !IsActive())
        return false;
    if (GetStatus(Status::Evading))
        return false;
    if (!IsInCombatMode()) {
        EvadeWhileExploring(*this);
        return true;
    }

    // Turning to the target comes first because the facing is read from the orientation
    // afterwards, and it decides what counts as forward.
    ReorientToCombatTarget(nullptr, true, true);
    Combat().m_pCombatStyles->DeactivateBlocking(this);
    SetStatus(Status::Turning, false);

    // The stick is seen from the player, who has just turned to the target.
    const Vector facing = normalize(cmul(m_pAnimBase->GetOrientation(), {1, 1, 0}));
    // Without a player the creature's own facing stands in for his, so the stick's directions are
    // then its own.
    const float playerYaw = Yaw(Player() ? Player()->GetOrientation() : facing);
    const int evasion =
        ChooseEvasion(*this, facing, YawPitchRoll(playerYaw, 0, 0) * normalize(Vector{dx, dy, 0}));
    const bool sideways = evasion == CombatAnim::EvadeLeft || evasion == CombatAnim::EvadeRight;
    // The status is set before the animation is queued and taken back if the queue refuses it;
    // left on, it would turn away later calls at the check near the top.
    SetStatus(Status::Evading, true, sideways ? EvadingSideways : EvadingLengthways);

    if (evasion == CombatAnim::None)
        CExoDebug::Warning(
            __LINE__, __FILE__,
            "CCreature::DoEvade: We've likely encountered a floating point error. Playing forward evade.");
    if (evasion == CombatAnim::None || !IsInCombatMode()) {
        m_cAnimationController->SetAnimation(EvasionOutsideFight(evasion));
    } else if (!m_pCombatAnimation->QueueCombatAnimation({.m_nAnimation = evasion,
                                                          .m_nKind = ElementKind::Evasion,
                                                          .m_bInputBased = true,
                                                          .m_nInput = input})) {
        SetStatus(Status::Evading, false);
        return false;
    }
    return true;
}

void CCreature::StartCharging() {
    // A repeated call keeps the time charged so far, but plays the cue again.
    if (!GetStatus(Status::ChargingChi)) {
        SetStatus(Status::ChargingChi, true);
        m_nChargeTime = 0;
    }
    SoundSource_PlayOneShotCue("CHIPowerUp");
}

void CCreature::StopCharging() {
    SetStatus(Status::ChargingChi, false);
}
