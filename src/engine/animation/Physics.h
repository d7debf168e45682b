#pragma once

// What cloth and dangly bones ask of the object and the scene that they belong to.

#include "core/math/Vector.h"

class Part;

// Below this base animation speed they hold still.
inline constexpr float SlowestPhysicalSpeed = 0.05f;

// The values of the object's gob part.
struct PhysicalMultipliers {
    float gravity = 1;
    float friction = 1;
    float accuracy = 1;
};

PhysicalMultipliers MultipliersOf(const Part& part);
float BaseSpeedOf(const Part& part);

// The wind of the part's scene without its point sources.
Vector SteadyWindAt(const Part& part, const Vector& position);

// The turn from one unit vector to another. The axis is a unit vector also when they are parallel.
Vector AxisBetween(const Vector& from, const Vector& to);
float AngleBetweenUnits(const Vector& from, const Vector& to);
