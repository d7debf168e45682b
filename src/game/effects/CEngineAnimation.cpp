/*
 * Moves a parameter of a scene from its present value to a target over a stretch of world time.
 * The constructor fixes the start and end times and the start value; each Update then works out
 * the progress from the clock, bends it by the blend type and writes the mixed value. Nothing is
 * added up from frame to frame, so the frame rate doesn't change the course. The list holds at
 * most one animation for a parameter.
 */
#include "game/effects/CEngineAnimation.h"

#include "core/base/CExoDebug.h"
#include "game/app/CWorldTimer.h"
#include "game/effects/CInterpManager.h"

namespace {

// Each curve leads from 0 to 1, so only the pace between the ends differs. At a progress of 0.25,
// the square gives 0.0625, the square root 0.5 and the sine about 0.15.
float Blend(uint8_t type, float progress) {
    switch (type) {
    case Blend_Linear:
        return progress;
    case Blend_Square:
        return progress * progress;
    case Blend_SquareRoot:
        return std::sqrt(progress);
    case Blend_Sine:
        return static_cast<float>(std::sin(double{progress * HalfTurn - HalfTurn / 2}) / 2 + 0.5);
    }
    // An unknown type runs as a linear one, with a warning at each update.
    CExoDebug::Warning(__LINE__, __FILE__, "Invalid Blendtype in DoInterpolation()");
    return progress;
}

} // namespace

CEngineAnimation::CEngineAnimation(const AnimatedScene& where, uint16_t parameter, float duration,
                                   int blendType)
    : m_scene(where.scene)
    , m_timer(where.timer)
    , m_nBlendType(static_cast<uint8_t>(blendType))
    , m_nParameterId(parameter) {
    m_timer.GetWorldTime(&m_nStartDay, &m_nStartTime);
    m_timer.AddWorldTimes(m_nStartDay, m_nStartTime, m_timer.GetCalendarDayFromSeconds(duration),
                          m_timer.GetTimeOfDayFromSeconds(duration), &m_nEndDay, &m_nEndTime);
}

uint64_t CEngineAnimation::MillisecondsSinceStart(uint32_t day, uint32_t time) const {
    uint32_t days = 0, milliseconds = 0;
    m_timer.SubtractWorldTimes(day, time, m_nStartDay, m_nStartTime, &days, &milliseconds);
    // The days are widened before they are multiplied: with 86,400,000 milliseconds in a day, 50
    // days would no longer fit in 32 bits.
    return uint64_t{days} * m_timer.GetMillisecondsInDay() + milliseconds;
}

float CEngineAnimation::DoInterpolation() {
    uint32_t day = 0, time = 0;
    m_timer.GetWorldTime(&day, &time);
    const uint64_t elapsed = MillisecondsSinceStart(day, time);
    const uint64_t total = MillisecondsSinceStart(m_nEndDay, m_nEndTime);
    // A duration of 0 makes the total 0, so the animation is finished at its first update and the
    // division below is never reached. With 500 of 2000 milliseconds gone, the progress is 0.25.
    m_bFinished = elapsed >= total;
    return Blend(m_nBlendType, m_bFinished ? 1 : static_cast<float>(elapsed) / static_cast<float>(total));
}

// The base class is built first, so m_scene can already be read for the start value.
CAnimateFloat::CAnimateFloat(const AnimatedScene& where, uint16_t parameter, float target, float duration,
                             int blendType)
    : CEngineAnimation(where, parameter, duration, blendType)
    , m_fStartValue(GetTheFloat(m_scene, parameter))
    , m_fTargetValue(target) {}

void CAnimateFloat::Update() {
    SetTheFloat(m_scene, GetParameterId(),
                CInterpNodeBase::Interp(m_fStartValue, m_fTargetValue, DoInterpolation()));
}

CAnimateVector::CAnimateVector(const AnimatedScene& where, uint16_t parameter, const Vector& target,
                               float duration, int blendType)
    : CEngineAnimation(where, parameter, duration, blendType)
    , m_vStartValue(GetTheVector(m_scene, parameter))
    , m_vTargetValue(target) {}

void CAnimateVector::Update() {
    SetTheVector(m_scene, GetParameterId(),
                 CInterpNodeBase::Interp(m_vStartValue, m_vTargetValue, DoInterpolation()));
}

void EngineAnimationList::Add(std::unique_ptr<CEngineAnimation> animation) {
    // Two animations of one parameter would overwrite each other in every update. The new one has
    // read its start value before it gets here, so it carries on from where the old one stood.
    Cancel(animation->GetParameterId());
    m_animations.push_back(std::move(animation));
}

void EngineAnimationList::Cancel(uint16_t parameter) {
    std::erase_if(m_animations,
                  [&](const auto& animation) { return animation->GetParameterId() == parameter; });
}

void EngineAnimationList::Update() {
    for (const auto& animation : m_animations)
        animation->Update();
    // Dropping comes after the updates, so a finished animation has written its exact target
    // value.
    std::erase_if(m_animations, [](const auto& animation) { return animation->IsFinished(); });
}
