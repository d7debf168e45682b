#pragma once

// Advances an object by one step: turns it, accelerates it, and keeps it on the ground, sliding along what it
// hits. The system has no state.

#include "core/math/Vector.h"

class CMoveData;

class CMovementSystem {
public:
    // False when the object had to stay where it was.
    static bool Move(CMoveData& move);
    static bool MoveExplore(CMoveData& move);

    // Where the object gets on its way to the target. When `reached` comes back false, that is where it is.
    static Vector FindClosestPosition(CMoveData& move, const Vector& target, bool& reached);

    static Vector ModifyOrientation(const CMoveData& move);
    static Vector ModifyVelocity(const CMoveData& move);
    static void GetResultingPositionAndVelocity(const CMoveData& move, const Vector& acceleration,
                                                const Vector& velocity, Vector* position,
                                                Vector* newVelocity);
    static void ApplyAcceleration_RK4(const Vector& acceleration, Vector* position, Vector* velocity,
                                      float step);

    // `to` itself when it is within reach. Otherwise a unit vector, turned that far about the vertical.
    static Vector ApplySpinRate(const Vector& from, const Vector& to, float maxDegrees);
    static float GetDegreesBetweenVectors(const Vector& a, const Vector& b);
};
