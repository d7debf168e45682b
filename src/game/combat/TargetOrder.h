#pragma once

// The order in which the player cycles through targets: round the player by direction, and from near to far
// within one direction.

#include "core/math/Vector.h"
#include "game/world/CObjectId.h"

#include <span>

struct CCombatTargetInfo {
    CObjectId m_oidTarget;
    Vector m_vPosition;
};

// The index of the candidate that follows the current one counter-clockwise, or of the one before it. Only
// candidates within the radius count; without any, the answer is the current one.
size_t GetNextTarget(std::span<const CCombatTargetInfo> candidates, size_t current, const Vector& origin,
                     bool firstInOrder, float radius);
