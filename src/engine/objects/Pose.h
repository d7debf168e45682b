#pragma once

// A rigid transform: it turns a point by the orientation and then moves it by the position.

#include "core/math/Quaternion.h"

struct Pose {
    Vector position{};
    Quaternion orientation;

    Vector Apply(const Vector& point) const { return position + orientation * point; }
    Vector ApplyInverse(const Vector& point) const { return -orientation * (point - position); }
    Pose Inverse() const { return {-(-orientation * position), -orientation}; }
};

// The inner pose acts first.
inline Pose operator*(const Pose& outer, const Pose& inner) {
    return {outer.Apply(inner.position), outer.orientation * inner.orientation};
}
