#pragma once

// Small sums that ships, enemies and projectiles share. Angles are degrees.

#include "engine/objects/Part.h"

#include <limits>

inline constexpr float FullCircle = 360;

constexpr Vector Level(const Vector& direction) {
    return {direction.x, direction.y, 0};
}

// A direction without a course keeps the yaw that was.
inline float YawOr(const Vector& direction, float otherwise) {
    return direction.x == 0 && direction.y == 0 ? otherwise : Yaw(direction);
}

// One step towards the target, unless the angle is nearly there.
inline float FollowAngle(float angle, float target, float step) {
    constexpr float DeadBand = 2;
    const float lack = target - angle;
    return std::abs(lack) > DeadBand ? angle + std::copysign(std::min(step, std::abs(lack)), lack) : angle;
}

// Where a hook sits on its parent.
inline Pose LocalPoseOf(const CZypPart& hook) {
    return static_cast<const Part&>(hook).LocalPose();
}

// Of the objects that a range points to, the nearest one that qualifies, or null.
template <class Range, class Test>
auto Nearest(const Range& objects, const Vector& point, Test qualifies) {
    decltype(&*objects.front()) nearest = nullptr;
    float least = std::numeric_limits<float>::infinity();
    for (const auto& object : objects) {
        if (!qualifies(*object))
            continue;
        if (const float distance = magnitudesqr(object->GetPosition() - point); distance < least) {
            least = distance;
            nearest = &*object;
        }
    }
    return nearest;
}
