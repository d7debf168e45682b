/*
 * Has the animation system complete a request when it is made, and later lets the kept record
 * break up its animation with a twitch. Update counts the timer down and hands over to PlayTwitch,
 * which plays the twitch and queues the same animation again behind it.
 */
#include "game/animation/CAnimation.h"

#include "core/base/CExoDebug.h"
#include "engine/animation/AnimRun.h"
#include "game/Game.h"
#include "game/animation/CAnimBase.h"
#include "game/animation/CAnimationSystem.h"
#include "game/app/CAppBase.h"
#include "game/creatures/CCreature.h"

namespace {

// In seconds.
constexpr float WaitWhileBusy = 10;
constexpr float WaitAfterFailure = 5;

} // namespace

CAnimation::CAnimation(AnimationId id, CObjectId object, eAnimationMode mode)
    : m_oidObject(object)
    , m_nAnimationId(id)
    , m_eMode(mode) {
    if (App().m_pAnimationSystem)
        Animations().LoadAnimation(*this);
    else
        CExoDebug::Assert(__LINE__, __FILE__,
                          "An animation was asked for before the animation system exists");
}

bool CAnimation::Update(float dt) {
    if (m_fTwitchTimer < 0)
        return true;
    m_fTwitchTimer -= dt;
    if (m_fTwitchTimer >= 0)
        return false;
    CGameObject* object = FindObject(m_oidObject);
    // Another animation has taken this one's place, so its twitch is no longer wanted.
    if (Animations().GetCurrentAnimation(object) != this)
        return true;

    const CCreature* creature = object->AsCCreature();
    if (IsCutsceneRunning() || (creature && creature->IsInCombatMode())) {
        // Added rather than assigned, so the overshoot counts: -0.02 becomes 9.98.
        m_fTwitchTimer += WaitWhileBusy;
        return false;
    }
    if (PlayTwitch(*object))
        return true;
    m_fTwitchTimer = WaitAfterFailure;
    return false;
}

// Plays a twitch, and this animation again behind it. The record of that takes the timer over.
bool CAnimation::PlayTwitch(CGameObject& object) {
    using namespace RequestFlag;
    m_nEngineFlags &= ~AnimFlag::NoFadeIn;
    CAnimation twitch = *this;
    // The copy keeps the object, mode and speed but starts at time 0 with no engine flags; of the
    // request flags just the Inherited ones survive.
    twitch.m_nEngineFlags = 0;
    twitch.m_fStartTime = 0;
    twitch.m_fBlendTime = DefaultTransition;
    twitch.m_nFlags =
        (m_nFlags & Inherited) | NoTransition | NoModification | Twitch | NoReturn | IsTimedTwitch;
    if (Animations().PlayAnimation(twitch) != PlayResult::Played)
        return false;

    CZypObject* body = object.GetAnimBase() ? object.GetAnimBase()->GetModel() : nullptr;
    if (!body)
        return false;
    body->PlayAnimation(Animations().GetAnimationName(m_nAnimationId).CStr(), 1, AnimFlag::RemoveQueued, 0,
                        DefaultTransition, nullptr);
    m_nEngineFlags |= AnimFlag::Queued | AnimFlag::NeverReuse;
    float twitchLength = 0;
    body->GetAnimation(Animations().GetAnimationName(twitch.m_nAnimationId).CStr(), nullptr, &twitchLength);
    // The delay runs from the end of the twitch: 8 seconds drawn and a twitch of 2 give 10. It is
    // set before the request below, which carries it along.
    m_fTwitchTimer = Animations().DrawTwitchDelay(m_nAnimationId) + twitchLength;
    return Animations().PlayAnimation(*this) == PlayResult::Played;
}
