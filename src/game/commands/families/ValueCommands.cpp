// Mathematics, chance, vectors and units. Angles are degrees.

#include "core/base/CExoBase.h"
#include "core/names/CNameGen.h"
#include "game/Game.h"
#include "game/app/CWorldTimer.h"
#include "game/commands/ScriptValues.h"
#include "game/commands/families/Families.h"
#include "game/world/CRules.h"

#include <algorithm>

namespace {

enum MathCommand {
    ABSOLUTE_FLOAT = 67,
    COSINE = 68,
    SINE = 69,
    TANGENT = 70,
    ARC_COSINE = 71,
    ARC_SINE = 72,
    ARC_TANGENT = 73,
    LOGARITHM = 74,
    POWER = 75,
    SQUARE_ROOT = 76,
    ABSOLUTE_INT = 77,
};

// What has no answer gives 0.
double Evaluate(MathCommand function, double x) {
    const bool isRatio = std::abs(x) <= 1;
    switch (function) {
    case COSINE: return std::cos(x * RadiansPerDegree);
    case SINE: return std::sin(x * RadiansPerDegree);
    case TANGENT: return std::tan(x * RadiansPerDegree);
    case ARC_COSINE: return isRatio ? std::acos(x) * DegreesPerRadian : 0;
    case ARC_SINE: return isRatio ? std::asin(x) * DegreesPerRadian : 0;
    case ARC_TANGENT: return std::atan(x) * DegreesPerRadian;
    case LOGARITHM: return x > 0 ? std::log(x) : 0;
    case SQUARE_ROOT: return x > 0 ? std::sqrt(x) : 0;
    default: return std::abs(x);
    }
}

float ExecuteCommandMath(CommandCall& call, float x) {
    return static_cast<float>(Evaluate(MathCommand(call.Number()), x));
}

float ExecuteCommandMathPower(float base, float exponent) {
    return base == 0 && exponent < 0 ? 0 : std::pow(base, exponent);
}

uint32_t Magnitude(int32_t n) {
    return n < 0 ? 0u - static_cast<uint32_t>(n) : n;
}

// The most negative number stays as it is.
int32_t ExecuteCommandMathAbsolute(int32_t n) {
    return static_cast<int32_t>(Magnitude(n));
}

int32_t ExecuteCommandRandom(int32_t limit) {
    return static_cast<int32_t>(g_pExoBase->Random(std::max(Magnitude(limit), 1u)));
}

template <uint8_t Sides>
int32_t ExecuteCommandRollDice(int32_t count) {
    return CRules::RollDice(static_cast<uint8_t>(std::max(count, 1)), Sides);
}

CExoString ExecuteCommandRandomName() {
    constexpr uint16_t FIRST_TABLE = 0;
    constexpr uint8_t FAMILY_NAME = 2;
    return CNameGen().GetRandomName(FIRST_TABLE, FAMILY_NAME);
}

Vector ExecuteCommandVector(float x, float y, float z) {
    return {x, y, z};
}

float ExecuteCommandVectorMagnitude(Vector v) {
    return magnitude(v);
}

Vector ExecuteCommandVectorNormalize(Vector v) {
    return v == Vector{} ? v : normalize(v);
}

Vector ExecuteCommandVectorConversionsToVector(float facing) {
    return DirectionOfFacing(facing);
}

// From 0 to 360.
float ExecuteCommandVectorConversionsToAngle(Vector v) {
    v.Normalize();
    const float angle = std::acos(std::clamp(v.x, -1.0f, 1.0f)) * DegreesPerRadian;
    return v.y < 0 ? 360 - angle : angle;
}

enum DistanceCommand { OF_FEET = 218, OF_YARDS = 219 };

float ExecuteCommandDistanceConversions(CommandCall& call, float distance) {
    constexpr float METRES_IN_FOOT = 0.3048f;
    constexpr float METRES_IN_YARD = 0.9144f;
    return distance * (call.Number() == OF_FEET ? METRES_IN_FOOT : METRES_IN_YARD);
}

enum TimeCommand { OF_TENTH_MINUTES = 121, OF_HOURS = 122, OF_MINUTES = 123 };

float ExecuteCommandTimeConversions(CommandCall& call, int32_t count) {
    constexpr float MINUTE = CWorldTimer::SECONDS_IN_MINUTE;
    const float seconds = call.Number() == OF_TENTH_MINUTES ? MINUTE / 10
                          : call.Number() == OF_HOURS       ? MINUTE * WorldTimer().GetMinutesPerHour()
                                                            : MINUTE;
    return static_cast<float>(count) * seconds;
}

int32_t ExecuteCommandFloatToInt(float x) {
    return FloatToInt(x);
}

float ExecuteCommandIntToFloat(int32_t n) {
    return static_cast<float>(n);
}

} // namespace

void AddValueCommands(CommandTable& table) {
    table.Add({ABSOLUTE_FLOAT, COSINE, SINE, TANGENT, ARC_COSINE, ARC_SINE, ARC_TANGENT, LOGARITHM, SQUARE_ROOT},
              ExecuteCommandMath);
    table.Add(POWER, ExecuteCommandMathPower);
    table.Add(ABSOLUTE_INT, ExecuteCommandMathAbsolute);

    table.Add(0, ExecuteCommandRandom);
    table.Add(95, ExecuteCommandRollDice<2>);
    table.Add(96, ExecuteCommandRollDice<3>);
    table.Add(97, ExecuteCommandRollDice<4>);
    table.Add(98, ExecuteCommandRollDice<6>);
    table.Add(99, ExecuteCommandRollDice<8>);
    table.Add(100, ExecuteCommandRollDice<10>);
    table.Add(101, ExecuteCommandRollDice<12>);
    table.Add(102, ExecuteCommandRollDice<20>);
    table.Add(103, ExecuteCommandRollDice<100>);
    table.Add(249, ExecuteCommandRandomName);

    table.Add(142, ExecuteCommandVector);
    table.Add(104, ExecuteCommandVectorMagnitude);
    table.Add(137, ExecuteCommandVectorNormalize);
    table.Add(144, ExecuteCommandVectorConversionsToVector);
    table.Add(145, ExecuteCommandVectorConversionsToAngle);

    table.Add({OF_FEET, OF_YARDS}, ExecuteCommandDistanceConversions);
    table.Add({OF_TENTH_MINUTES, OF_HOURS, OF_MINUTES}, ExecuteCommandTimeConversions);
    table.Add(231, ExecuteCommandFloatToInt);
    table.Add(230, ExecuteCommandIntToFloat);
}
