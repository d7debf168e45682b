#pragma once

// How scripts see angles and numbers, for the families of commands.

#include "core/base/CExoString.h"
#include "core/math/Vector.h"

// A facing is in degrees, and counts from +x toward +y.
Vector DirectionOfFacing(float facing);
// From -180 to 180.
float FacingOfDirection(const Vector& direction);

// The width is limited to 18, and the decimals to 9.
CExoString FormatScriptFloat(float value, int width, int decimals);
