/*
 * Stores an object's animation speeds, wind and emotional state; the speed setters act only when
 * the value differs.
 */
#include "engine/objects/Gob.h"

#include "engine/animation/PartCloth.h"

// The settings of an object's animation. The runs and the update of each frame are in engine/animation.

void Gob::SetAnimationSpeed(float speed) {
    if (std::exchange(m_animationSpeed, speed) != speed)
        DoIDEvent(ZyphraEvent::AnimationSpeedChanged, nullptr);
}

void Gob::SetBaseAnimationSpeed(float speed, bool notify) {
    if (speed == m_baseAnimationSpeed)
        return;
    // Cloth needs both the new and the old speed, so it is told before the member is overwritten.
    for (PartCloth* cloth : m_clothParts)
        cloth->SetNewAnimationSpeed(speed, m_baseAnimationSpeed);
    m_baseAnimationSpeed = speed;
    if (notify)
        DoIDEvent(ZyphraEvent::BaseAnimationSpeedChanged, nullptr);
}

void Gob::SetWind(bool on, float amount, float radius, float displacement) {
    SwitchObjectFlags(ObjectFlag::EmitsWind, on);
    m_windAmount = amount;
    m_windRadius = radius;
    m_windDisplacement = displacement;
}

void Gob::SetEmotionalState(int state) {
    // Setting the same state twice makes the previous state equal to the current one.
    m_previousEmotionalState = std::exchange(m_emotionalState, state);
}
