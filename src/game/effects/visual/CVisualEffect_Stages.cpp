// An effect's run from its start to its end.

#include "engine/FrameGlobals.h"
#include "engine/animation/AnimRun.h"
#include "engine/objects/CZypObject.h"
#include "game/Game.h"
#include "game/app/CWorldTimer.h"
#include "game/cameras/CBehaviourCamera.h"
#include "game/effects/visual/CVisualEffect.h"
#include "game/effects/visual/EffectModels.h"
#include "game/player/CPlayerCreature.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

// A negative time gives 0; unsigned, it would wrap to a huge one.
uint32_t Milliseconds(float seconds) {
    return std::max(FloatToInt(seconds * CWorldTimer::MILLISECONDS_IN_SECOND), 0);
}

} // namespace

void CVisualEffect::StartVisualEffect() {
    if (!m_bStartPending || m_bStopped)
        return;
    m_bStartPending = false;
    m_nStageTimer = 0;
    // Without an impact animation a lasting effect goes straight to its middle stage, and an
    // instant one counts 1000 ms as its impact.
    if (PlayStage(Stage::Impact, EffectAnimation::Impact)) {
        PlaySound(EffectSound::Impact);
    } else if (GetModel() && m_bHasDuration) {
        BeginDuration();
    } else if (GetModel()) {
        m_nStage = Stage::Impact;
        m_nStageTimer = InstantLength;
    }

    LoadBeam();
    ApplyHardCodedVisualEffect();
    if (m_nHardCodedType == HardCodedEffect::None)
        m_bStopped = !GetModel();
    else
        m_nHardCodedState = m_bHasDuration ? LookState::Continuous : LookState::Timed;
    PlayRumble();
    ReportEffectLodability();
}

// Enters a stage that lasts as long as its animation. Without that animation nothing changes.
bool CVisualEffect::PlayStage(Stage stage, const char* animation) {
    CZypObject* model = GetModel();
    if (!model || !PlayEffectAnimation(*model, animation, AnimFlag::PlayOnce))
        return false;
    float time = 0, length = 0;
    model->GetAnimation(animation, &time, &length);
    m_nStage = stage;
    // At least 1, because a timer of 0 means a stage without end, and an animation of no length
    // would never finish.
    m_nStageTimer = std::max(Milliseconds(length), 1u);
    return true;
}

// Needs a model. StartVisualEffect checks for one, and the impact stage that EndStage comes from
// is entered only with one.
void CVisualEffect::BeginDuration() {
    m_nStage = Stage::Duration;
    PlayEffectAnimation(*GetModel(), EffectAnimation::Duration, 0);
    if (!m_bSilent && g_pExoSound)
        g_pExoSound->Play3DCue(&m_oSoundCue, m_sSound, GetPosition(), EffectSound::Duration);
    m_nStageTimer = m_nDuration;
    m_bLingering |= m_nDuration != 0;
}

void CVisualEffect::EndStage() {
    if (m_nStage == Stage::Impact && m_bHasDuration) {
        BeginDuration();
    } else if (m_nStage != Stage::Duration) {
        // Reached after the cessation, and after the impact of an instant effect. In the middle
        // stage a permanent application holds the effect: the timer stays at 0 until
        // StopVisualEffect ends it.
        Linger();
    } else if (m_nRefCount == 0 && PlayStage(Stage::Cessation, EffectAnimation::Cessation)) {
        PlaySound(EffectSound::Cessation);
        m_oSoundCue.Stop(1);
    }
}

void CVisualEffect::Linger() {
    constexpr uint32_t LingerLength = 3000;
    m_nLingerTimer = LingerLength;
    m_bLingering = m_bStopped = true;
}

void CVisualEffect::PlaySound(uint32_t variation) {
    if (!m_bSilent && g_pExoSound)
        g_pExoSound->Play3DOneShotCue(m_sSound, GetPosition(), variation);
}

void CVisualEffect::PlayRumble() {
    // These are felt even by a player who has switched rumble off.
    constexpr uint16_t FirstForced = 9035, LastForced = 9037;
    const CPlayerCreature* player = Player();
    if (m_nRumblePattern == NoRumblePattern || m_bRumblePlayed || !player)
        return;
    // The carrier himself feels it whatever the radius. With a radius of 0 nobody else does.
    m_bRumblePlayed = m_oidCarrier == player->GetId() ||
                      (m_fRumbleRadius > 0 &&
                       IsPlayerInReach(magnitudesqr(GetPosition() - player->GetPosition()), m_fRumbleRadius));
    if (m_bRumblePlayed)
        Rumble(m_nRumblePattern, 1, m_nVisualEffectId >= FirstForced && m_nVisualEffectId <= LastForced);
}

void CVisualEffect::Update() {
    if (IsDone() || !FindObject(m_oidCarrier))
        return;
    // Set first, because the shake and all the countdowns below subtract it.
    m_nFrameMs = Milliseconds(DeltaT);
    UpdateShake();
    UpdateLook();
    // The test for 0 matters: CountDown gives true for a timer that is already 0, and EndStage
    // would run again in each frame.
    if (m_nStageTimer != 0 && CountDown(m_nStageTimer))
        EndStage();
    if (!m_bCameraShake)
        m_oSoundCue.SetPosition(GetPosition());
    if (m_bLingering && !m_bDone)
        m_bDone = CountDown(m_nLingerTimer);
}

bool CVisualEffect::CountDown(uint32_t& timer) const {
    // Takes off no more than is left: 20 ms in a frame of 33 become 0 and don't wrap around.
    timer -= std::min(timer, m_nFrameMs);
    return timer == 0;
}

// The shake is asked for again in each frame, so that it goes on when the camera changes.
void CVisualEffect::UpdateShake() {
    if (m_nShakeType == 0)
        return;
    // The part of the frame that reaches past the delay counts as shaking. With a delay of 50, a
    // duration of 200 and frames of 30 ms, the first frame leaves a delay of 20, and the second
    // has 10 to spare and leaves 190 of the duration.
    const int64_t overrun = int64_t{m_nFrameMs} - m_nShakeDelay;
    m_nShakeDelay = static_cast<int32_t>(std::max<int64_t>(-overrun, 0));
    if (overrun < 0)
        return;
    m_nShakeDuration = static_cast<int32_t>(std::max<int64_t>(m_nShakeDuration - overrun, 0));
    if (m_nShakeDuration > 0)
        ShakeUnlessShaking(CurrentCameraBehavior(), m_nShakeType, 0, m_nShakeDuration);
}

void CVisualEffect::UpdateLook() {
    // Only a timed look is counted down. A continuous one has a timer of 0 and would end in its
    // first frame.
    if (m_nHardCodedState == LookState::Timed && CountDown(m_nHardCodedTimer)) {
        EndLook();
        m_bStopped = true;
    }
    if (m_nHardCodedState != LookState::None && m_nHardCodedType == HardCodedEffect::MotionBlur && m_bShown &&
        m_bAttached && !m_bStopped)
        UpdateMotionBlur();
}

// The shake, the model, the stop and the look end independently, and the list may erase the effect
// only when all four are over.
bool CVisualEffect::IsDone() const {
    return m_nShakeDuration == 0 && m_bDone && m_bStopped && m_nHardCodedState == LookState::None;
}

void CVisualEffect::StopVisualEffect(bool force) {
    LeaveLodList();
    // From 2 the count drops to 1 and the effect runs on. From 1, from 0 or when forced it is 0,
    // and the stop goes through.
    m_nRefCount = force || m_nRefCount == 0 ? 0 : m_nRefCount - 1;
    if (m_nRefCount != 0)
        return;
    m_bStopped = true;
    // An effect that hasn't started yet leaves here, and m_bStopped keeps it from starting. For a
    // started one the flag is set, so a second stop leaves here too and doesn't play the cessation
    // again.
    if (std::exchange(m_bStartPending, true))
        return;

    // Otherwise the interrupted stage could still run out and call EndStage when there is no
    // cessation to replace its timer.
    m_nStageTimer = 0;
    if (!PlayStage(Stage::Cessation, EffectAnimation::Cessation))
        m_bDone = m_bLingering = true;
    EndLook();
    PlaySound(EffectSound::Cessation);
    m_oSoundCue.Stop(1);
    if (!m_bAttached)
        DetachVisualEffect();
}

bool CVisualEffect::Reapply_IncrementReferenceCount(uint32_t duration) {
    if (duration == 0) {
        ++m_nRefCount;
    } else if (m_nStage == Stage::Duration) {
        m_bLingering |= m_nDuration == 0;
        // The longer time wins: with 2000 ms left, 5000 extends the stage to 5000, while 1000
        // changes nothing. On an unlimited effect the timer starts to run, but the permanent
        // applications hold it in EndStage.
        m_nDuration = m_nStageTimer = std::max(m_nStageTimer, duration);
    } else if (m_nStage == Stage::Impact) {
        // The middle stage hasn't begun, so only its length is raised; BeginDuration sets the
        // timer from it.
        m_nDuration = std::max(m_nDuration, duration);
    } else {
        return false;
    }
    return true;
}
