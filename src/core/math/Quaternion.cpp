/*
 * Builds rotations from axes and angles, blends them and takes them apart again. Vectors are
 * turned by way of the matrix, whose formula holds only for unit quaternions. The angles are read
 * from where a rotation carries the axes, so they fit the order in which YawPitchRoll multiplies.
 * Changing that order or a sign in one place means changing the others too.
 */
#include "core/math/Quaternion.h"

#include <algorithm>

namespace {

// Rotating by exactly no angle leaves a vector as it is, also for a quaternion that isn't quite a unit.
Vector Turn(const Quaternion& q, const Vector& v) {
    return std::abs(q.w) == 1 ? v : q * v;
}

float ToDegrees(double radians) {
    return static_cast<float>(radians * DegreesPerRadian);
}

} // namespace

Quaternion::Quaternion(const Vector& axis, float angle) {
    // The members already hold the identity, and the axis is not normalized, so it may have no
    // length.
    if (angle == 0)
        return;
    const Vector v = ::normalize(axis) * std::sin(angle / 2);
    *this = {std::cos(angle / 2), v.x, v.y, v.z};
}

Matrix Quaternion::getmatrix() const {
    return {{1 - 2 * (y * y + z * z), 2 * (x * y + w * z), 2 * (x * z - w * y), 2 * (x * y - w * z),
             1 - 2 * (x * x + z * z), 2 * (y * z + w * x), 2 * (x * z + w * y), 2 * (y * z - w * x),
             1 - 2 * (x * x + y * y)}};
}

Vector operator*(const Quaternion& q, const Vector& v) {
    return q.getmatrix() * v;
}

void MakeMatrix4x4(float* out, const Vector& position, const Quaternion& rotation) {
    const Matrix matrix = rotation.getmatrix();
    for (int column = 0; column < 3; column++) {
        // Each column of three becomes four floats in a row, and the position fills the last four.
        // That is the layout that a row vector on the left needs.
        std::copy_n(matrix.m + 3 * column, 3, out + 4 * column);
        out[4 * column + 3] = 0;
    }
    out[12] = position.x;
    out[13] = position.y;
    out[14] = position.z;
    out[15] = 1;
}

Quaternion normalize(const Quaternion& q) {
    const float length = std::sqrt(q.w * q.w + q.x * q.x + q.y * q.y + q.z * q.z);
    return length < 1e-9 ? Quaternion() : q * (1 / length);
}

// sin(share * angle) / sin(angle), as a series in the angle's cosine. It is as exact as a float while the cosine
// is above 0.9 and the share lies between 0 and 1.
static float NearArcWeight(float share, float cosine) {
    const float square = share * share;
    const auto term = [&](float i) { return (square - i * i) * (1 / (i * (2 * i + 1))) * (cosine - 1); };
    // At a share of 1 the first term is 0 and the weight exactly 1; at 0 the weight is 0. Both
    // ends of a blend therefore come out without error.
    return share * (1 + term(1) * (1 + term(2) * (1 + term(3) * (1 + term(4) * (1 + term(5))))));
}

Quaternion slerp(const Quaternion& a, const Quaternion& b, float t) {
    // Nearly all that animations blend is less than 50 degrees apart, and needs no trigonometry.
    constexpr float NearCosine = 0.9f;
    const float alignment = a.w * b.w + a.x * b.x + a.y * b.y + a.z * b.z;
    const float cosine = std::abs(alignment);
    const auto blend = [&](float partOfA, float partOfB) {
        // A quaternion and its negative are the same rotation. Turning a's sign when the two point
        // apart picks the shorter arc.
        partOfA = alignment < 0 ? -partOfA : partOfA;
        return Quaternion(a.w * partOfA + b.w * partOfB, a.x * partOfA + b.x * partOfB,
                          a.y * partOfA + b.y * partOfB, a.z * partOfA + b.z * partOfB);
    };
    // The sine below would be 0 here, or NaN if rounding took the cosine above 1.
    if (cosine >= 1)
        return normalize(blend(1 - t, t));
    if (cosine > NearCosine && t >= 0 && t <= 1)
        return blend(NearArcWeight(1 - t, cosine), NearArcWeight(t, cosine));
    const auto angle = static_cast<float>(std::acos(static_cast<double>(cosine)));
    const float sine = std::sqrt(1 - cosine * cosine);
    return blend(std::sin((1 - t) * angle) / sine, std::sin(t * angle) / sine);
}

Quaternion YawPitchRoll(float yaw, float pitch, float roll) {
    return Quaternion(zaxis, DegToRad(yaw)) * Quaternion(xaxis, DegToRad(pitch)) *
           Quaternion(yaxis, DegToRad(roll));
}

Quaternion LocalYawPitchRoll(const Quaternion& q, float yaw, float pitch, float roll) {
    // All three axes come from q as it was passed in. Roll acts first and turns about the negative
    // z axis of that frame.
    return Quaternion(q * yaxis, DegToRad(yaw)) * Quaternion(q * xaxis, DegToRad(pitch)) *
           Quaternion(-(q * zaxis), DegToRad(roll));
}

float Yaw(const Quaternion& q) {
    return Yaw(q * yaxis);
}

float Pitch(const Quaternion& q) {
    // These are the coordinates of the turned y axis. Its height over its horizontal length gives
    // a pitch from -90 to 90 degrees.
    const double x = 2.0 * (double{q.x} * q.y - double{q.w} * q.z);
    const double y = 1 - 2.0 * (double{q.x} * q.x + double{q.z} * q.z);
    const double z = 2.0 * (double{q.x} * q.w + double{q.y} * q.z);
    return ToDegrees(std::atan2(z, std::sqrt(x * x + y * y)));
}

float Roll(const Quaternion& q) {
    // Yaw was applied last, so it is undone first, then pitch. What remains is a turn about y,
    // which the image of the x axis shows.
    const Quaternion level = Quaternion(zaxis, DegToRad(-Yaw(q))) * q;
    const Quaternion r = Quaternion(xaxis, DegToRad(-Pitch(level))) * level;
    const double sine = -2.0 * (double{r.x} * r.z - double{r.w} * r.y);
    const double cosine = 1 - 2.0 * (double{r.y} * r.y + double{r.z} * r.z);
    return ToDegrees(std::atan2(sine, cosine));
}

Quaternion pointto(const Vector& direction) {
    const Vector n = normalize(direction);
    const Vector axis{-n.y, n.x, 0};
    // The axis is +z cross n, so its length is the sine of the angle. Rounding may take it above
    // 1, where asin gives NaN.
    const float sine = std::min(magnitude(axis), 1.0f);
    if (sine == 0)
        return n.z > 0 ? Quaternion() : Quaternion(xaxis, HalfTurn);
    const float angle = std::asin(sine);
    // asin stops at a quarter turn, so directions below the horizon need the rest. For (0.6, 0,
    // -0.8) the sine is 0.6, which gives 36.9 degrees, and the angle is 180 - 36.9 = 143.1.
    return Quaternion(axis, n.z < 0 ? HalfTurn - angle : angle);
}

Quaternion RotationArc(const Vector& from, const Vector& to) {
    const Vector a = normalize(from);
    const Vector b = normalize(to);
    const float cosine = dot(a, b);
    if (cosine <= -1)
        return {0, 1, 0, 0};
    // This is twice the cosine of half the angle, so no trigonometry is needed. At a right angle s
    // is 1.414 and w 0.707. Opposite directions would make it 0 and the division below fail, so
    // they have returned already.
    const float s = std::sqrt(2 * (1 + cosine));
    const Vector v = cross(a, b) * (1 / s);
    return {s / 2, v.x, v.y, v.z};
}

float RollWithRespectTo(const Quaternion& q1, const Quaternion& q2, const Vector& axis) {
    const Quaternion carried = RotationArc(Turn(q1, axis), Turn(q2, axis)) * q1;
    const Vector side = Orth(axis);
    // Once both rotations take the axis to the same place, undoing q2 leaves only a turn about the
    // axis. Equal rotations bring `side` back onto itself and give 0.
    const Vector twisted = Turn(-q2, Turn(carried, side));
    return ToDegrees(std::atan2(static_cast<double>(dot(cross(normalize(axis), side), twisted)),
                                static_cast<double>(dot(side, twisted))));
}
