#include "game/commands/ScriptValues.h"

#include <algorithm>

Vector DirectionOfFacing(float facing) {
    const double radians = double{facing} * RadiansPerDegree;
    return {static_cast<float>(std::cos(radians)), static_cast<float>(std::sin(radians)), 0};
}

float FacingOfDirection(const Vector& direction) {
    return static_cast<float>(std::atan2(double{direction.y}, double{direction.x}) * DegreesPerRadian);
}

CExoString FormatScriptFloat(float value, int width, int decimals) {
    constexpr int WIDEST = 18;
    constexpr int MOST_DECIMALS = 9;
    CExoString text;
    text.Format("%*.*f", std::clamp(width, 0, WIDEST), std::clamp(decimals, 0, MOST_DECIMALS), value);
    return text;
}
