// One crust's run, from its activation through impact, duration and cessation to its end.

#include "engine/animation/AnimRun.h"
#include "engine/objects/CZypObject.h"
#include "game/Game.h"
#include "game/app/CWorldTimer.h"
#include "game/cameras/CBehaviourCamera.h"
#include "game/effects/visual/CCrustEffect.h"
#include "game/effects/visual/CCrustVisualEffect.h"
#include "game/effects/visual/CEffectLodManager.h"
#include "game/effects/visual/EffectModels.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/aspects/CGameObject_SoundSource.h"

#include <algorithm>

// Begins a run, first or repeated: the old loop falls silent, parts within reach rumble and the
// state goes back to Activated. No animation starts before the next Update.
void CCrustEffect::Activate(int rumbleCount) {
    m_oSoundCue->Stop(1);
    for (const auto& part : m_lstCrustVisualEffects)
        if (part->m_nRumblePattern != NoRumblePattern && IsInRumbleReach(*part))
            Rumble(part->m_nRumblePattern, rumbleCount, false);
    // Taken before SetState, which reads it: a true left from an earlier run would replace a new
    // fixed duration by DurationOfAnimation.
    m_bTimeFromAnimation = m_nTimeLeft == DurationOfAnimation;
    SetState(State::Activated);
    ReportEffectLodability();
}

// A part without a radius is felt everywhere.
bool CCrustEffect::IsInRumbleReach(const CCrustVisualEffect& part) const {
    const CPlayerCreature* player = Player();
    const CCreature* owner = FindCreature(m_oidOwner);
    const float radius = part.m_fRumbleRadius;
    if (!player || owner == player)
        return player != nullptr;
    if (radius <= 0)
        return IsPlayerInReach(0, radius);
    // The reach counts from the edge of the owner's personal space: a radius of 10 and a space of
    // 1 give 11.
    if (owner)
        return IsPlayerInReach(magnitudesqr(owner->GetPosition() - player->GetPosition()),
                               radius + owner->GetPersonalSpace());
    return m_bPositional &&
           IsPlayerInReach(magnitudesqr(part.m_pModel->GetPosition() - player->GetPosition()), radius);
}

void CCrustEffect::Deactivate() {
    // The LOD manager holds a plain pointer to this crust, which must be gone before the crust is
    // deleted.
    LeaveLodList();
    // Cleared only while it still names this row, so that the end of one crust doesn't wipe out
    // another's entry.
    if (CCreature* owner = FindCreature(m_oidOwner); owner && owner->m_nCastCrust == m_nRow)
        owner->m_nCastCrust = -1;
    SetState(State::Ended);
}

void CCrustEffect::FinishNowOrLater(bool now) {
    if (now)
        Deactivate();
    else
        SetState(State::Cessation);
}

void CCrustEffect::Update(int milliseconds) {
    switch (m_nState) {
    case State::Activated:
        // ImpactStarted lasts no longer than this step. It starts the animation and the sound
        // once, and Impact, which starts neither, waits for the animation's end.
        SetState(State::ImpactStarted);
        SetState(State::Impact);
        break;
    case State::Impact:
        UpdateCamShake();
        if (AnimationDone())
            SetState(State::Duration);
        break;
    case State::Duration:
        UpdateCamShake();
        // Must come before the countdown, which would turn the negative marker into 0 and end the
        // crust.
        if (m_nTimeLeft == UntilFinished)
            break;
        // Measured only now, when the Duration animation has been started. If no length is found,
        // the crust closes in this same update.
        if (m_nTimeLeft == DurationOfAnimation)
            m_nTimeLeft = GetLongestAnimation();
        // Clamped so that it can't slip onto a negative marker: 500 ms in steps of 200 go to 300,
        // 100 and 0.
        m_nTimeLeft = m_nTimeLeft > milliseconds ? m_nTimeLeft - milliseconds : 0;
        if (m_nTimeLeft == 0)
            SetState(State::Cessation);
        break;
    case State::Cessation:
        if (AnimationDone())
            Deactivate();
        break;
    default:
        break;
    }
}

void CCrustEffect::SetState(State state) {
    // A second call to finish neither restarts the closing animation nor revives a crust that has
    // ended.
    if (state == State::Cessation && IsFinishing())
        return;
    // Puts the marker back where a countdown has replaced it, so that Duration measures the
    // animation afresh.
    if (state != m_nState && m_bTimeFromAnimation)
        m_nTimeLeft = DurationOfAnimation;
    m_nState = state;
    PlayAnimation();
    PlaySoundA();
}

CExoString CCrustEffect::CurrentAnimation() const {
    if (m_nState == State::Cessation)
        return m_sEndAnimation;
    return m_nState == State::Duration ? EffectAnimation::Duration : EffectAnimation::Impact;
}

void CCrustEffect::PlayAnimation() {
    const bool loops = m_nState == State::Duration;
    if (!loops && m_nState != State::ImpactStarted && m_nState != State::Cessation)
        return;
    for (const auto& part : m_lstCrustVisualEffects)
        PlayEffectAnimation(*part->m_pModel, CurrentAnimation().CStr(),
                            AnimFlag::NeverReuse | (loops ? 0 : AnimFlag::PlayOnce));
}

void CCrustEffect::PlaySoundA() {
    // Only the Duration sound runs through the cue, so this ends that sound and not the one-shot
    // ones.
    if (IsFinishing())
        m_oSoundCue->Stop(1);
    CCreature* owner = FindCreature(m_oidOwner);
    if (!owner || !owner->GetAnimBase() || m_bDeletedByLod || m_sSound.IsEmpty())
        return;
    CSoundSource& source = *owner->m_pSoundSource;
    if (m_nState == State::ImpactStarted)
        source.PlayOneShotCue(m_sSound, EffectSound::Impact);
    else if (m_nState == State::Duration)
        source.PlayCue(m_oSoundCue.get(), m_sSound, EffectSound::Duration);
    else if (m_nState == State::Cessation)
        source.PlayOneShotCue(m_sSound, m_nEndSoundVariation);
}

// Models that have left the scene are no longer animated, so nothing waits for them.
bool CCrustEffect::AnimationDone() const {
    for (const auto& part : m_lstCrustVisualEffects) {
        if (!part->m_pModel->GetScene())
            break;
        float time = 0, length = 0;
        // A model without that animation holds nothing up, and a crust with no models is done at
        // once.
        if (part->m_pModel->GetAnimation(CurrentAnimation().CStr(), &time, &length) && time < length)
            return false;
    }
    return true;
}

int CCrustEffect::GetLongestAnimation() const {
    float longest = 0;
    for (const auto& part : m_lstCrustVisualEffects) {
        float time = 0, length = 0;
        part->m_pModel->GetAnimation(CurrentAnimation().CStr(), &time, &length);
        longest = std::max(longest, length);
    }
    return FloatToInt(longest * CWorldTimer::MILLISECONDS_IN_SECOND);
}

void CCrustEffect::UpdateCamShake() {
    for (const auto& part : m_lstCrustVisualEffects)
        if (part->m_nShakeType != 0 && CurrentCameraType() == CameraType::Plain)
            ShakeUnlessShaking(CurrentCameraBehavior(), part->m_nShakeType, part->m_nShakeDelay,
                               part->m_nShakeDuration);
}

void CCrustEffect::ReportEffectLodability() {
    using enum EffectLodability;
    constexpr int AlwaysShownRows[] = {19, 41};
    m_bDeletedByLod = false;
    if (m_bInLodList || !CEffectLodManager::IsEffectLodEnabled())
        return;
    // With UsuallyLodable, row 19 isn't wanted on the list but row 20 is.
    const bool wanted = m_eLodability == UsuallyLodable ? std::ranges::count(AlwaysShownRows, m_nRow) == 0
                                                        : m_eLodability == Lodable;
    m_bInLodList = wanted && !(Player() && Player()->GetId() == m_oidOwner);
    // The decision replaces UsuallyLodable, so a later activation starts from the settled answer.
    m_eLodability = m_bInLodList ? Lodable : Exempt;
    if (m_bInLodList) {
        CEffectLodManager::AddLodEffect(this);
        CEffectLodManager::PruneLodEffectList();
    }
}

void CCrustEffect::LeaveLodList() {
    if (std::exchange(m_bInLodList, false))
        CEffectLodManager::RemoveLodEffect(this);
}

// The manager drops its entry before it calls this, so clearing the flag is enough. Without models
// AnimationDone is true at once, while a fixed duration still counts down.
void CCrustEffect::SetDeletedByLod() {
    m_lstCrustVisualEffects.clear();
    m_oSoundCue->Stop(1);
    m_bInLodList = false;
    m_bDeletedByLod = true;
}
