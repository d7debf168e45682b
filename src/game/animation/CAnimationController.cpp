/*
 * Picks a gait from a creature's speed and direction, sends requests to the animation system and
 * remembers the id that was last played. PlayAnimationBySpeed gets the id and its natural speed
 * from GetAnimationBySpeed, compares the resulting ratio with the one stored in the creature, and
 * asks the creature for a new animation only if something changed. SetAnimation builds the request
 * and updates the remembered id from the outcome. PlayAnimationControlled goes straight to the
 * models and leaves that id alone. Init has to come first, since only SetAnimation checks for a
 * missing creature.
 */
#include "game/animation/CAnimationController.h"

#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CAnimationSystem.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/animation/ExpectedAnimation.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CRules.h"

#include <algorithm>

namespace {

// After an animation of this priority a debilitated creature still plays what it is asked to.
constexpr int FallPriority = 13;

// A gait is taken from this share of its own speed.
constexpr float GaitThreshold = 0.83333f;
// The natural speed of a sprint is this multiple of the running speed.
constexpr float SprintAnimFactor = 2;
// Ratios no further apart than this count as equal, so rounding doesn't restart a gait.
constexpr float SameRatio = 1e-5f;

// In the order of MoveDirection.
constexpr AnimationId Steps[] = {
    AnimationId::CombatWalkForward, AnimationId::WalkBack,        AnimationId::WalkLeft,
    AnimationId::WalkRight,         AnimationId::WalkForwardLeft, AnimationId::WalkForwardRight,
    AnimationId::WalkBackLeft,      AnimationId::WalkBackRight,
};

// When one of these is asked for but doesn't play, SetAnimation has to end the status Evading
// itself.
constexpr AnimationId Evasions[] = {
    AnimationId::EvadeForward, AnimationId::EvadeBack,           AnimationId::EvadeLeft,
    AnimationId::EvadeRight,   AnimationId::EvadeWhileExploring, AnimationId::EvadeInFocusMode,
};

// A creature that walks along a path has a speed of its own for that. Whoever drops its actions leaves that
// speed behind.
float CurrentSpeed(const CCreature& creature) {
    // The path speed counts only during the move action and only if it isn't 0. Otherwise a value
    // left from an earlier path would be taken for the current speed.
    const bool followsPath = creature.m_pAI->GetCurrentActionId() == ActionId::MoveToPoint;
    return followsPath && creature.m_fWalkSpeed != 0 ? creature.m_fWalkSpeed : creature.m_fSpeed;
}

// The walking speed of the combat style applies only in combat walk and only if the style has a
// group. The fallback reads the appearance, which the caller must have checked.
float WalkingSpeed(CCreature& creature) {
    const CStyleGroup* style =
        creature.GetUseCombatWalk() ? FindStyleGroup(creature.GetCurrentStyle()) : nullptr;
    return style ? style->m_fMoveSpeed : creature.m_pAppearance->m_fDriveAnimWalk;
}

} // namespace

void CAnimationController::Init(CCreature* creature) {
    m_pCreature = creature;
    m_nCurrentAnimation = AnimationId::None;
}

bool CAnimationController::SetAnimation(AnimationId id, float speed, int engineFlags, float startTime,
                                        const CAnimation* pattern) {
    if (!m_pCreature || !m_pCreature->m_pAnimBase)
        return false;
    // Kept because `id` may be replaced below, while the evasion check needs what the caller
    // wanted.
    const AnimationId asked = id;
    if (m_pCreature->GetStatus(Status::Debilitated) &&
        g_pRules->m_animations.GetPriorityType(m_nCurrentAnimation) != FallPriority) {
        const bool knockedOut = m_pCreature->GetStatusFlag(Status::Debilitated) == DebilitatedOnGround;
        id = knockedOut ? AnimationId::KnockedOut : AnimationId::Pause;
    }

    CAnimation request(id, m_pCreature->GetId());
    // A pattern supplies just these three values. Speed, engine flags and start time come from the
    // arguments, whatever the pattern holds.
    if (pattern) {
        request.m_fBlendTime = pattern->m_fBlendTime;
        request.m_nFlags = pattern->m_nFlags;
        request.m_nReturnAnimation = pattern->m_nReturnAnimation;
    }
    request.m_fPlaySpeed = speed;
    request.m_nEngineFlags = engineFlags;
    request.m_fStartTime = startTime;
    const PlayResult result = Animations().PlayAnimation(request);

    // After a refusal the old animation goes on, so its id stays. If nothing was played for
    // another reason, the id is cleared.
    if (result != PlayResult::Refused)
        m_nCurrentAnimation = result == PlayResult::Played ? id : AnimationId::None;
    // The status ends with the evasion's animation, and so would never end without it.
    if ((result != PlayResult::Played || id != asked) && std::ranges::count(Evasions, asked))
        m_pCreature->SetStatus(Status::Evading, false);
    // Also true when KnockedOut or Pause was played in place of the animation asked for.
    return result == PlayResult::Played;
}

// Standing is the answer for a speed of 0 or less, a direction outside the table of steps, or a
// creature without an appearance.
AnimationId CAnimationController::GetAnimationBySpeed(MoveDirection direction, float& animSpeed) const {
    const float speed = CurrentSpeed(*m_pCreature);
    const auto step = static_cast<size_t>(direction);
    AnimationId id = AnimationId::Pause;
    animSpeed = 0;
    if (speed > 0 && step < std::size(Steps) && m_pCreature->m_pAppearance) {
        // Starts as the walking speed. Only a faster forward gait replaces it; the other
        // directions keep it.
        animSpeed = WalkingSpeed(*m_pCreature);
        id = direction == MoveDirection::Forward ? GetForwardGait(speed, animSpeed) : Steps[step];
        // Scaled after the choice, so the gait thresholds work with the unscaled speeds.
        animSpeed *= m_pCreature->m_pAppearance->m_fAnimMoveScale;
    }
    // Applies to standing too, so Pause can become its combat or wounded version.
    return g_pRules->m_animations.ConvertAnimVersion(id, m_pCreature);
}

// `animSpeed` comes in as the speed of a walk.
AnimationId CAnimationController::GetForwardGait(float speed, float& animSpeed) const {
    const float jog = m_pCreature->m_pAppearance->m_fDriveAnimJog,
                run = m_pCreature->m_pAppearance->m_fDriveAnimRun;
    // In combat walk only a player with an override factor gets past this, and only from the
    // jogging threshold on. Walk is therefore not reached from here.
    if (m_pCreature->GetUseCombatWalk()) {
        CPlayerCreature* player = m_pCreature->AsCPlayerCreature();
        if (!player || player->GetCombatForwardRunOverrideFactor() == 0 || speed < GaitThreshold * jog)
            return AnimationId::CombatWalkForward;
    }
    // The fastest gait is tested first, since a high speed passes the lower thresholds as well.
    // With a jog of 3 and a run of 6, jogging starts at about 2.5, running at 5 and sprinting at
    // 7.5.
    if (speed >= GaitThreshold * run * CCREATURE_SUPERRUN_MULTIPLIER) {
        animSpeed = SprintAnimFactor * run;
        return AnimationId::Sprint;
    }
    if (speed >= GaitThreshold * run) {
        animSpeed = run;
        return AnimationId::Run;
    }
    if (speed >= GaitThreshold * jog) {
        animSpeed = jog;
        return AnimationId::Jog;
    }
    // `animSpeed` still holds the walking speed from the caller.
    return AnimationId::Walk;
}

// The share of the current animation that has passed: 0.5 of a length of 2 gives 0.25. Needs a
// body model, which PlayAnimationBySpeed has checked.
float CAnimationController::GetCurrentPhase() const {
    if (m_nCurrentAnimation == AnimationId::Pause)
        return 0;
    float time = 0, length = 0;
    // Looked up without the creature, so the remembered id isn't turned into another version.
    const CExoString& name = g_pRules->m_animations.GetAnimName(m_nCurrentAnimation);
    m_pCreature->m_pAnimBase->GetModel()->GetAnimation(name.CStr(), &time, &length);
    return time > 0 && length > 0 ? time / length : 0;
}

bool CAnimationController::PlayAnimationBySpeed(MoveDirection direction, int engineFlags) {
    const CAnimBase* animBase = m_pCreature->m_pAnimBase.get();
    CZypObject* body = animBase ? animBase->GetModel() : nullptr;
    if (!body)
        return false;
    float animSpeed;
    const AnimationId id = GetAnimationBySpeed(direction, animSpeed);
    // A creature with speed 4 in a gait made for 5 gets the ratio 0.8. Standing has no natural
    // speed and takes 1, which also avoids a division by zero.
    const float ratio = animSpeed != 0 ? CurrentSpeed(*m_pCreature) / animSpeed : 1;
    // A combat move is played past the controller, and may have taken the gait's place since.
    const bool gaitChanged = animSpeed != 0 && (std::abs(m_pCreature->m_fSpeedRatio - ratio) > SameRatio ||
                                                !animBase->IsAnimationPlaying(id));
    // For standing only the id counts, because `gaitChanged` is false when `animSpeed` is 0.
    if (id == m_nCurrentAnimation && !gaitChanged)
        return false;

    const CExoString& name = g_pRules->m_animations.GetAnimName(id, m_pCreature);
    float length = 0;
    body->GetAnimation(name.CStr(), nullptr, &length);
    // Stored before the branch for combat, so the next call compares with this ratio even when the
    // ready animation is played instead.
    m_pCreature->m_fSpeedRatio = ratio;
    if (m_pCreature->IsInCombatMode() && m_pCreature->m_pCombatAnimation &&
        std::string_view(name.CStr()).starts_with("ready")) {
        // The combat animation takes over here. The controller itself plays nothing, hence false.
        m_pCreature->m_pCombatAnimation->PlayReadyAnimation();
        return false;
    }
    // The model's own speed is divided out: a ratio of 0.8 on a model that runs at 2 asks for 0.4.
    const float modelSpeed = body->GetAnimationSpeed();
    // The phase is read before the call and so still belongs to the old gait. A phase of 0.25 in a
    // new animation of length 1.2 starts it at 0.3. A negative length counts as 0.
    return m_pCreature->SetAnimation(id, modelSpeed != 0 ? ratio / modelSpeed : ratio, engineFlags,
                                     GetCurrentPhase() * std::max(length, 0.0f));
}

bool CAnimationController::PlayAnimationControlled(const CExoString& name, float speed, int engineFlags,
                                                   float startTime, float transition) {
    const auto play = [&](ModelPart part) {
        CZypObject* model = m_pCreature->m_pAnimBase ? m_pCreature->m_pAnimBase->GetModel(part) : nullptr;
        // Few moves have a transition of their own.
        const bool optional = std::string_view(name.CStr()).ends_with(TransitionEnding);
        // Names with the transition ending go directly to the model, the others through
        // PlayExpectedAnimation.
        return model &&
               (optional
                    ? model->PlayAnimation(name.CStr(), speed, engineFlags, startTime, transition, nullptr)
                    : PlayExpectedAnimation(*model, name.CStr(), speed, engineFlags, startTime, transition));
    };
    // The body decides the result. The head follows only if the body plays, and its failure is
    // ignored.
    if (!play(ModelPart::Body))
        return false;
    play(ModelPart::Head);
    return true;
}
