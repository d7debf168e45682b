/*
 * Reads the values that physical parts need from their object and scene, with neutral ones where
 * there is none, and measures turns between unit vectors.
 */
#include "engine/animation/Physics.h"

#include "engine/animation/WindManager.h"
#include "engine/objects/Gob.h"
#include "engine/objects/PartKinds.h"
#include "engine/scene/Scene.h"

PhysicalMultipliers MultipliersOf(const Part& part) {
    const PartGob* gobPart = part.m_object ? part.m_object->m_partGob : nullptr;
    if (!gobPart)
        return {};
    return {gobPart->m_fGravityMultiplier, gobPart->m_fFrictionMultiplier, gobPart->m_fAccuracyMultiplier};
}

float BaseSpeedOf(const Part& part) {
    return part.m_object ? part.m_object->GetBaseAnimationSpeed() : 1;
}

Vector SteadyWindAt(const Part& part, const Vector& position) {
    // The current scene goes before the object's own.
    Scene* scene = currentscene ? currentscene : part.m_object ? part.m_object->m_scene : nullptr;
    return scene ? scene->m_pWindManager->GetGlobalWindNoPoint(position, 0, false) : Vector{};
}

Vector AxisBetween(const Vector& from, const Vector& to) {
    constexpr float LeastSine = 1e-6f;
    const Vector axis = cross(from, to);
    // Parallel or opposed vectors define no axis, so a perpendicular one stands in.
    return magnitude(axis) > LeastSine ? normalize(axis) : Orth(from);
}

float AngleBetweenUnits(const Vector& from, const Vector& to) {
    // Stays accurate near 0 and 180 degrees, where acos of the dot product loses digits.
    return std::atan2(magnitude(cross(from, to)), dot(from, to));
}
