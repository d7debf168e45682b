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

// Each value is the number of a script command. AddValueCommands registers by them and
// ExecuteCommandMath casts the number of the call back to this type, so they aren't free to
// change.
enum MathCommand {
    AbsoluteFloat = 67,
    Cosine = 68,
    Sine = 69,
    TANGENT = 70,
    ArcCosine = 71,
    ArcSine = 72,
    ArcTangent = 73,
    Logarithm = 74,
    POWER = 75,
    SquareRoot = 76,
    AbsoluteInt = 77,
};

// What has no answer gives 0.
double Evaluate(MathCommand function, double x) {
    // The arc cosine and arc sine exist only from -1 to 1. The test is also false for a NaN, which
    // therefore gives 0 there.
    const bool isRatio = std::abs(x) <= 1;
    switch (function) {
    case Cosine:
        // Degrees become radians before the library call, and the arc functions turn them back
        // after it: 60 gives 0.5, and the arc cosine of 0.5 gives 60.
        return std::cos(x * RadiansPerDegree);
    case Sine:
        return std::sin(x * RadiansPerDegree);
    case TANGENT: return std::tan(x * RadiansPerDegree);
    case ArcCosine:
        return isRatio ? std::acos(x) * DegreesPerRadian : 0;
    case ArcSine:
        return isRatio ? std::asin(x) * DegreesPerRadian : 0;
    case ArcTangent:
        return std::atan(x) * DegreesPerRadian;
    // The natural logarithm: 10 gives about 2.303. Zero and negative numbers give 0 instead of
    // minus infinity or NaN.
    case Logarithm:
        return x > 0 ? std::log(x) : 0;
    case SquareRoot:
        return x > 0 ? std::sqrt(x) : 0;
    // Among the commands registered for ExecuteCommandMath, only AbsoluteFloat comes here. A new
    // one without its own case would silently return the absolute value.
    default: return std::abs(x);
    }
}

// One function for nine commands, told apart by the number of the call. The work is done in double
// and rounded to float at the end.
float ExecuteCommandMath(CommandCall& call, float x) {
    return static_cast<float>(Evaluate(MathCommand(call.Number()), x));
}

float ExecuteCommandMathPower(float base, float exponent) {
    // Zero to a negative power would be a division by zero, so it gives 0. The test below catches
    // a negative base with a fractional exponent, such as -8 to the power 0.5, which is NaN.
    const float power = base == 0 && exponent < 0 ? 0 : std::pow(base, exponent);
    return std::isnan(power) ? 0 : power;
}

// The negation is done on unsigned numbers, because the most negative int32_t has no positive
// partner and negating it directly would overflow. Here -2147483648 becomes 2147483648.
uint32_t Magnitude(int32_t n) {
    return n < 0 ? 0u - static_cast<uint32_t>(n) : n;
}

// The most negative number stays as it is.
int32_t ExecuteCommandMathAbsolute(int32_t n) {
    return static_cast<int32_t>(Magnitude(n));
}

// The sign of the limit is ignored, so -6 acts as 6. A limit of 0 is raised to 1, so Random is not
// asked to choose among no numbers.
int32_t ExecuteCommandRandom(int32_t limit) {
    return static_cast<int32_t>(g_pExoBase->Random(std::max(Magnitude(limit), 1u)));
}

// The number of sides is fixed at registration and the script gives the number of dice. Zero or a
// negative count rolls one die.
template <uint8_t Sides>
int32_t ExecuteCommandRollDice(int32_t count) {
    return CRules::RollDice(static_cast<uint8_t>(std::max(count, 1)), Sides);
}

CExoString ExecuteCommandRandomName() {
    constexpr uint16_t FirstTable = 0;
    constexpr uint8_t FamilyName = 2;
    return CNameGen().GetRandomName(FirstTable, FamilyName);
}

Vector ExecuteCommandVector(float x, float y, float z) {
    return {x, y, z};
}

float ExecuteCommandVectorMagnitude(Vector v) {
    return magnitude(v);
}

// A vector of length zero has no direction and would mean dividing by zero, so it comes back
// unchanged.
Vector ExecuteCommandVectorNormalize(Vector v) {
    return v == Vector{} ? v : normalize(v);
}

Vector ExecuteCommandVectorConversionsToVector(float facing) {
    return DirectionOfFacing(facing);
}

// From 0 to 360, as seen from above.
float ExecuteCommandVectorConversionsToAngle(Vector v) {
    // Height must go before the vector is normalized. Only then is x the cosine of the angle on
    // the ground.
    v.z = 0;
    v.Normalize();
    // Rounding can leave x slightly above 1 or below -1, where acos gives NaN, hence the clamp.
    const float angle = std::acos(std::clamp(v.x, -1.0f, 1.0f)) * DegreesPerRadian;
    // The arc cosine covers only 0 to 180, so the sign of y picks the half of the circle. For (0,
    // -1) it gives 90, and the answer is 360 - 90 = 270.
    return v.y < 0 ? 360 - angle : angle;
}

enum DistanceCommand { OfFeet = 218, OfYards = 219 };

// Anything but OfFeet counts as yards, which holds while only these two commands are registered
// here. 10 feet give 3.048 and 10 yards 9.144.
float ExecuteCommandDistanceConversions(CommandCall& call, float distance) {
    constexpr float MetresInFoot = 0.3048f;
    constexpr float MetresInYard = 0.9144f;
    return distance * (call.Number() == OfFeet ? MetresInFoot : MetresInYard);
}

enum TimeCommand { OfTenthMinutes = 121, OfHours = 122, OfMinutes = 123 };

float ExecuteCommandTimeConversions(CommandCall& call, int32_t count) {
    // Being a float, this divides by 10 below without losing a fraction.
    constexpr float Minute = CWorldTimer::SECONDS_IN_MINUTE;
    // The length of an hour is asked of the world clock on each call, since game hours need not
    // have 60 minutes. The last case is OfMinutes.
    const float seconds = call.Number() == OfTenthMinutes ? Minute / 10
                          : call.Number() == OfHours      ? Minute * WorldTimer().GetMinutesPerHour()
                                                          : Minute;
    return static_cast<float>(count) * seconds;
}

int32_t ExecuteCommandFloatToInt(float x) {
    return FloatToInt(x);
}

// A float holds whole numbers exactly only up to 16,777,216. Above that some are rounded:
// 16,777,217 becomes 16,777,216.
float ExecuteCommandIntToFloat(int32_t n) {
    return static_cast<float>(n);
}

} // namespace

void AddValueCommands(CommandTable& table) {
    // These nine share one function because each takes one float. POWER takes two and AbsoluteInt
    // takes an integer, so they have functions of their own.
    table.Add({AbsoluteFloat, Cosine, Sine, TANGENT, ArcCosine, ArcSine, ArcTangent, Logarithm, SquareRoot},
              ExecuteCommandMath);
    table.Add(POWER, ExecuteCommandMathPower);
    table.Add(AbsoluteInt, ExecuteCommandMathAbsolute);

    table.Add(0, ExecuteCommandRandom);
    // The template argument is the number of sides, from two up to a hundred.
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

    table.Add({OfFeet, OfYards}, ExecuteCommandDistanceConversions);
    table.Add({OfTenthMinutes, OfHours, OfMinutes}, ExecuteCommandTimeConversions);
    table.Add(231, ExecuteCommandFloatToInt);
    table.Add(230, ExecuteCommandIntToFloat);
}
