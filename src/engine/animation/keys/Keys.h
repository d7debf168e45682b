#pragma once

// What all ways of applying a controller share: reading its keys, and finding the attribute that it drives.

#include "engine/models/Controllers.h"
#include "engine/objects/Part.h"

inline float Blend(float from, float to, float weight) {
    return (1 - weight) * from + weight * to;
}
inline Vector Blend(const Vector& from, const Vector& to, float weight) {
    return (1 - weight) * from + weight * to;
}
inline Quaternion Blend(const Quaternion& from, const Quaternion& to, float weight) {
    return slerp(from, to, weight);
}

// The values of a Bezier key. Other keys have only the first.
enum class KeyEntry { Value = 0, InTangent = 1, OutTangent = 2 };

inline const float* KeySlots(const GenericController& controller, const MdlNodeAnim& node, int key,
                             KeyEntry entry = KeyEntry::Value) {
    return node.m_keyValues.items + controller.m_firstValue + key * controller.SlotsPerKey() +
           static_cast<int>(entry) * controller.SlotsPerValue();
}

inline Vector VectorOf(const float* slots) {
    return {slots[0], slots[1], slots[2]};
}

inline float KeyTime(const GenericController& controller, const MdlNodeAnim& node, int key) {
    return node.m_keyTimes[controller.m_firstTime + key] / KeyTicksPerSecond;
}

inline bool HoldsQuaternions(const GenericController& controller) {
    return controller.Kind() >= KeyKind::Quaternion && controller.Kind() <= KeyKind::Quaternion64Bit &&
           !(controller.m_type & GenericController::UnsampledBit);
}

// What is added to the samples of a vector controller.
inline Vector RestOffset(const GenericController& controller, const Part& part) {
    return controller.m_base == RestValue::Position ? part.m_node->position : Vector{};
}

// Null when the part has no such attribute.
float* FloatAttribute(Part& part, PartAttribute attribute);
Vector* VectorAttribute(Part& part, PartAttribute attribute);
