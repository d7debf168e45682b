#pragma once

// What stands between a camera and what it looks at. All tests are made in the active area.

#include "core/math/Vector.h"

#include <optional>

enum class SightBlocker { Nothing = 0, Wall = 1, Placeable = 2, Creature = 3 };

// How far a sphere comes that is moved along the line, if it hits a wall. A line that starts in no room hits
// nothing.
std::optional<Vector> FindWallOnLine(const Vector& from, const Vector& to, float radius);
// The same for a line that may start anywhere. It also finds walls that face `to`.
std::optional<Vector> FindWallOnLineBothWays(const Vector& from, const Vector& to, float radius);

// With `mark`, every placeable in the way gets its transparency mark.
std::optional<Vector> FindPlaceableOnLine(const Vector& from, const Vector& to, float radius,
                                          bool mark = false);

// The height of the ground that a camera keeps to. Nothing where there is none.
std::optional<float> FindGroundUnder(const Vector& point);

// Whether there is a hit, and it is nearer to `from` than the other or there is no other.
bool IsNearer(const std::optional<Vector>& hit, const std::optional<Vector>& other, const Vector& from);
