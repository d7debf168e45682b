/*
 * Implements vector and matrix functions for row vectors: a point is multiplied from the left and
 * translation sits in the fourth row. The projections are right-handed, look along negative z and
 * map depth to 0 to 1. Functions that read a matrix or vector of the output's type work on a copy
 * or a separate result, so the output may be one of the inputs. The inverse comes from an LU
 * decomposition by Decompose, which Solve then uses once per column.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "direct3d/d3dx9.h"

namespace {

D3DXMATRIX Diagonal(float x, float y, float z, float w) {
    D3DXMATRIX matrix(D3DMATRIX{});
    matrix._11 = x;
    matrix._22 = y;
    matrix._33 = z;
    matrix._44 = w;
    return matrix;
}

// An LU decomposition with row pivoting. The lower triangle, whose diagonal is all ones, and the upper one
// share one matrix.
struct Triangles {
    D3DXMATRIX matrix;
    std::array<int, 4> exchanged; // The row that each row was exchanged with, in order.
    float sign = 1;               // Turns with each exchange.
};

// Crout's method. Rows are compared by their size relative to their largest element. False when a row is all
// zeros.
bool Decompose(Triangles& out) {
    D3DXMATRIX& matrix = out.matrix;
    std::array<float, 4> scale;
    // The scale makes rows comparable: in the first column, a 1 in a row whose largest element is
    // 1000 counts as 0.001, a 1 in a row whose largest is 2 counts as 0.5, and the second row
    // becomes the pivot.
    for (int row = 0; row < 4; ++row) {
        float largest = 0;
        for (const float element : matrix.m[row])
            largest = std::max(largest, std::abs(element));
        if (largest == 0)
            return false;
        scale[row] = 1 / largest;
    }
    for (int column = 0; column < 4; ++column) {
        // Rows must go from the top down, since each one uses the elements of this column already
        // finished above it. Elements above the diagonal are final afterwards; those below still
        // wait for the division by the pivot.
        for (int row = 0; row < 4; ++row)
            for (int k = 0; k < std::min(row, column); ++k)
                matrix(row, column) -= matrix(row, k) * matrix(k, column);
        int pivot = column;
        for (int row = column; row < 4; ++row)
            if (scale[row] * std::abs(matrix(row, column)) >= scale[pivot] * std::abs(matrix(pivot, column)))
                pivot = row;
        out.exchanged[column] = pivot;
        if (pivot != column) {
            std::swap(matrix.m[pivot], matrix.m[column]);
            // The row that stood here has moved to the pivot's place and takes its scale along.
            // The pivot row's own scale isn't needed any more.
            scale[pivot] = scale[column];
            out.sign = -out.sign;
        }
        float& onDiagonal = matrix(column, column);
        // A singular matrix without a zero row, such as one with two equal rows, can end up here.
        // The tiny value keeps the divisions defined, so the decomposition still succeeds.
        if (onDiagonal == 0)
            onDiagonal = 1e-20F;
        for (int row = column + 1; row < 4; ++row)
            matrix(row, column) /= onDiagonal;
    }
    return true;
}

// Solves matrix * x = values, in place.
void Solve(const Triangles& triangles, std::array<float, 4>& values) {
    const D3DXMATRIX& matrix = triangles.matrix;
    for (int row = 0; row < 4; ++row) {
        // Repeats the exchanges of Decompose in the same order. An exchange never reaches a row
        // above the current one, so values already solved stay in place.
        std::swap(values[row], values[triangles.exchanged[row]]);
        for (int k = 0; k < row; ++k)
            values[row] -= matrix(row, k) * values[k];
    }
    // Goes upwards because each row needs the results below it. The lower triangle needed no
    // division, as its diagonal is all ones.
    for (int row = 3; row >= 0; --row) {
        for (int k = row + 1; k < 4; ++k)
            values[row] -= matrix(row, k) * values[k];
        values[row] /= matrix(row, row);
    }
}

} // namespace

D3DXVECTOR3* D3DXVec3Normalize(D3DXVECTOR3* out, const D3DXVECTOR3* vector) {
    const D3DXVECTOR3 v = *vector;
    const float square = v.x * v.x + v.y * v.y + v.z * v.z;
    // A zero vector is returned unchanged; the infinite scale computed for it goes unused.
    const bool zero = v.x == 0 && v.y == 0 && v.z == 0;
    const float scale = 1 / std::sqrt(square);
    *out = zero ? v : D3DXVECTOR3(v.x * scale, v.y * scale, v.z * scale);
    return out;
}

D3DXMATRIX* D3DXMatrixTranspose(D3DXMATRIX* out, const D3DXMATRIX* matrix) {
    D3DXMATRIX result;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            result(row, column) = (*matrix)(column, row);
    *out = result;
    return out;
}

D3DXMATRIX* D3DXMatrixMultiply(D3DXMATRIX* out, const D3DXMATRIX* a, const D3DXMATRIX* b) {
    // Collected separately, because MultMatrixLocal passes the same matrix as output and second
    // factor.
    D3DXMATRIX result;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            result(row, column) = (*a)(row, 0) * (*b)(0, column) + (*a)(row, 1) * (*b)(1, column) +
                                  (*a)(row, 2) * (*b)(2, column) + (*a)(row, 3) * (*b)(3, column);
    *out = result;
    return out;
}

D3DXMATRIX* D3DXMatrixScaling(D3DXMATRIX* out, float x, float y, float z) {
    *out = Diagonal(x, y, z, 1);
    return out;
}

D3DXMATRIX* D3DXMatrixTranslation(D3DXMATRIX* out, float x, float y, float z) {
    *out = Diagonal(1, 1, 1, 1);
    out->_41 = x;
    out->_42 = y;
    out->_43 = z;
    return out;
}

// Maps left and right to -1 and 1, bottom and top likewise, and z from -nearest to -farthest to 0
// to 1. With 1 and 101, _33 and _43 are both -0.01, so z = -1 gives 0 and z = -101 gives 1.
// Opposite bounds must differ.
D3DXMATRIX* D3DXMatrixOrthoOffCenterRH(D3DXMATRIX* out, float left, float right, float bottom, float top,
                                       float nearest, float farthest) {
    *out = Diagonal(2 / (right - left), 2 / (top - bottom), 1 / (nearest - farthest), 1);
    out->_41 = (left + right) / (left - right);
    out->_42 = (top + bottom) / (bottom - top);
    out->_43 = nearest / (nearest - farthest);
    return out;
}

// The field of view is the vertical one, in radians: at 90 degrees the tangent is 1, so _22 is 1,
// and an aspect of 2 makes _11 0.5.
D3DXMATRIX* D3DXMatrixPerspectiveFovRH(D3DXMATRIX* out, float fieldOfView, float aspect, float nearest,
                                       float farthest) {
    const float tangent = std::tan(fieldOfView / 2);
    *out = Diagonal(1 / (tangent * aspect), 1 / tangent, farthest / (nearest - farthest), 0);
    // Makes w equal to -z, so the later division by w shrinks what is farther away.
    out->_34 = -1;
    out->_43 = nearest * farthest / (nearest - farthest);
    return out;
}

// With s as the sine, a quarter turn about z gives _12 = -1 and takes the row vector (1, 0, 0) to
// (0, -1, 0).
D3DXMATRIX* D3DXMatrixRotationAxis(D3DXMATRIX* out, const D3DXVECTOR3* axis, float angle) {
    D3DXVECTOR3 v;
    D3DXVec3Normalize(&v, axis);
    const float s = std::sin(angle);
    const float c = std::cos(angle);
    const float k = 1 - c;
    *out = Diagonal(c + k * v.x * v.x, c + k * v.y * v.y, c + k * v.z * v.z, 1);
    out->_12 = k * v.x * v.y - s * v.z;
    out->_13 = k * v.x * v.z + s * v.y;
    out->_21 = k * v.x * v.y + s * v.z;
    out->_23 = k * v.y * v.z - s * v.x;
    out->_31 = k * v.x * v.z - s * v.y;
    out->_32 = k * v.y * v.z + s * v.x;
    return out;
}

D3DXMATRIX* D3DXMatrixInverse(D3DXMATRIX* out, float* determinant, const D3DXMATRIX* matrix) {
    Triangles triangles{.matrix = *matrix, .exchanged = {}};
    if (!Decompose(triangles))
        return nullptr;
    // Solving for a column of the identity gives the same column of the inverse.
    for (int column = 0; column < 4; ++column) {
        std::array<float, 4> values{};
        values[column] = 1;
        Solve(triangles, values);
        for (int row = 0; row < 4; ++row)
            (*out)(row, column) = values[row];
    }
    // The lower triangle has determinant 1, so the upper diagonal's product is enough, with its
    // sign turned for each row exchange.
    if (determinant) {
        const D3DXMATRIX& upper = triangles.matrix;
        *determinant = triangles.sign * upper._11 * upper._22 * upper._33 * upper._44;
    }
    return out;
}
