#pragma once

#include "core/math/Vector.h"

class Quaternion;

// A rotation, column by column: m[3 * c + r] is row r of column c, and a column is the image of an axis.
struct Matrix {
    float m[9] = {1, 0, 0, 0, 1, 0, 0, 0, 1};
};

constexpr Matrix Transpose(const Matrix& a) {
    return {{a.m[0], a.m[3], a.m[6], a.m[1], a.m[4], a.m[7], a.m[2], a.m[5], a.m[8]}};
}

constexpr Vector operator*(const Matrix& a, const Vector& v) {
    return {a.m[0] * v.x + a.m[3] * v.y + a.m[6] * v.z, a.m[1] * v.x + a.m[4] * v.y + a.m[7] * v.z,
            a.m[2] * v.x + a.m[5] * v.y + a.m[8] * v.z};
}

// Sixteen floats for row vectors: a row vector times them is turned by the rotation, then moved by the
// position.
void MakeMatrix4x4(float* out, const Vector& position, const Quaternion& rotation);
