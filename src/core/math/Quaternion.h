#pragma once

// Rotations. They are right-handed: a positive angle turns counter-clockwise seen from the tip of the axis.
// In a product the second factor acts first. Functions with Yaw, Pitch or Roll in their names work in
// degrees, the others in radians.

#include "core/math/Matrix.h"
#include "core/math/Vector.h"

class Quaternion {
public:
    constexpr Quaternion() = default;
    constexpr Quaternion(float w, float x, float y, float z)
        : w(w)
        , x(x)
        , y(y)
        , z(z) {}

    // An angle of exactly 0 gives the identity, whatever the axis.
    Quaternion(const Vector& axis, float angle);

    // The same rotation as a matrix. Expects a unit quaternion.
    Matrix getmatrix() const;

    friend constexpr bool operator==(const Quaternion&, const Quaternion&) = default;

    float w = 1, x = 0, y = 0, z = 0;
};

// The inverse rotation of a unit quaternion: only w changes its sign.
constexpr Quaternion operator-(const Quaternion& q) {
    return {-q.w, q.x, q.y, q.z};
}

constexpr Quaternion operator*(const Quaternion& q, float s) {
    return {q.w * s, q.x * s, q.y * s, q.z * s};
}

constexpr Quaternion operator*(const Quaternion& a, const Quaternion& b) {
    return {a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z, a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y,
            a.w * b.y - a.x * b.z + a.y * b.w + a.z * b.x, a.w * b.z + a.x * b.y - a.y * b.x + a.z * b.w};
}

// The vector turned by the rotation.
Vector operator*(const Quaternion& q, const Vector& v);

Quaternion normalize(const Quaternion& q);

// From a (t = 0) to b (t = 1) along the shorter arc.
Quaternion slerp(const Quaternion& a, const Quaternion& b, float t);

// Roll about y acts first, then pitch about x, then yaw about z. Yaw, Pitch and Roll take it apart again.
Quaternion YawPitchRoll(float yaw, float pitch, float roll);
float Yaw(const Quaternion& q);
float Pitch(const Quaternion& q);
float Roll(const Quaternion& q);

// A turn about the axes of q's own frame, to be multiplied on the left of q.
Quaternion LocalYawPitchRoll(const Quaternion& q, float yaw, float pitch, float roll);

// Turns +z onto the direction.
Quaternion pointto(const Vector& direction);

// The shortest turn of one direction onto another. Half a turn about x for opposite ones.
Quaternion RotationArc(const Vector& from, const Vector& to);

// The angle in degrees by which q1, carried onto q2's axis the shortest way, is twisted against q2 about the
// axis.
float RollWithRespectTo(const Quaternion& q1, const Quaternion& q2, const Vector& axis);
