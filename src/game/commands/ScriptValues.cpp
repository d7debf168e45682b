/*
 * Converts facings to directions and back, and formats floats.
 */
#include "game/commands/ScriptValues.h"

#include <algorithm>

Vector DirectionOfFacing(float facing) {
    // A facing of 90 gives about (0, 1, 0).
    const double radians = double{facing} * RadiansPerDegree;
    return {static_cast<float>(std::cos(radians)), static_cast<float>(std::sin(radians)), 0};
}

float FacingOfDirection(const Vector& direction) {
    // The length and z don't matter: (0, -2, 5) gives -90.
    return static_cast<float>(std::atan2(double{direction.y}, double{direction.x}) * DegreesPerRadian);
}

CExoString FormatScriptFloat(float value, int width, int decimals) {
    constexpr int Widest = 18;
    constexpr int MostDecimals = 9;
    CExoString text;
    // Clamping to 0 also keeps a negative width from meaning left alignment.
    text.Format("%*.*f", std::clamp(width, 0, Widest), std::clamp(decimals, 0, MostDecimals), value);
    return text;
}
