/*
 * Checks matrix and vector functions of D3DX against values worked out by hand. Vectors are rows
 * multiplied from the left, so movements stand in the fourth row. Results go to an output
 * argument, which may be the input itself for the inverse and for normalising.
 */
#include <cmath>
#include <string>

#include <gtest/gtest.h>

#include "direct3d/d3dx9.h"

namespace {

void ExpectNear(const D3DXMATRIX& matrix, const D3DXMATRIX& expected, float tolerance = 1e-5F) {
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            EXPECT_NEAR(matrix(row, column), expected(row, column), tolerance) << row << ", " << column;
}

const D3DXMATRIX Identity(D3DMATRIX{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});

} // namespace

TEST(Matrices, TheInverseUndoesAMatrix) {
    // Needs exchanges of rows: an odd number of them turns the determinant's sign.
    const D3DXMATRIX matrix(D3DMATRIX{0, 2, 0, 1, 3, 0, 0, 0, 0, 0, 0.5F, 0, 7, -4, 2, 1});
    D3DXMATRIX inverse;
    float determinant = 0;
    ASSERT_EQ(D3DXMatrixInverse(&inverse, &determinant, &matrix), &inverse);
    // By the second row: -3 * (2 * 0.5 + 0.5 * 4) = -9.
    EXPECT_NEAR(determinant, -9, 1e-4F);
    D3DXMATRIX product;
    ExpectNear(*D3DXMatrixMultiply(&product, &matrix, &inverse), Identity);
    // Now in place and without asking for the determinant.
    inverse = matrix;
    D3DXMatrixInverse(&inverse, nullptr, &inverse);
    ExpectNear(*D3DXMatrixMultiply(&product, &inverse, &matrix), Identity);

    // A row of zeros makes the determinant 0, so there is no inverse and the call returns null.
    D3DXMATRIX emptyRow = Identity;
    emptyRow._33 = 0;
    EXPECT_EQ(D3DXMatrixInverse(&inverse, nullptr, &emptyRow), nullptr);
}

TEST(Matrices, ProjectionsMapTheirVolume) {
    D3DXMATRIX matrix;
    // The bottom, 200, is larger than the top, 100, as on a screen with y downwards. For x the
    // scale is 2 / 20 and the shift -2, so 10 * 0.1 - 2 = -1. Depth runs from 0 at the near plane
    // to 1 at the far one.
    D3DXMatrixOrthoOffCenterRH(&matrix, 10, 30, 200, 100, 1, 5);
    // The corner at the left, the bottom and the near plane; RH looks along -z.
    EXPECT_NEAR(10 * matrix._11 + matrix._41, -1, 1e-5F);
    EXPECT_NEAR(200 * matrix._22 + matrix._42, -1, 1e-5F);
    EXPECT_NEAR(-1 * matrix._33 + matrix._43, 0, 1e-5F);
    EXPECT_NEAR(-5 * matrix._33 + matrix._43, 1, 1e-5F);

    // Half of the right angle is 45 degrees, whose cotangent is 1; the aspect of 2 halves that for
    // x. Depth is divided by w, which is 5 at the far plane.
    D3DXMatrixPerspectiveFovRH(&matrix, D3DX_PI / 2, 2, 1, 5);
    EXPECT_NEAR(matrix._11, 0.5F, 1e-5F);
    EXPECT_NEAR(matrix._22, 1, 1e-5F);
    EXPECT_NEAR((-5 * matrix._33 + matrix._43) / (-5 * matrix._34), 1, 1e-5F);
}

TEST(Matrices, ZeroVectorsStayWhenNormalised) {
    const D3DXVECTOR3 zero(0, 0, -0.0F);
    D3DXVECTOR3 vector(0, 3, -4);
    D3DXVec3Normalize(&vector, &vector);
    EXPECT_TRUE(vector.x == 0 && std::abs(vector.y - 0.6F) < 1e-6F && std::abs(vector.z + 0.8F) < 1e-6F);
    // The sign of the zero shows that the components come from the input, not from a division or a
    // fresh zero.
    D3DXVec3Normalize(&vector, &zero);
    EXPECT_TRUE(vector.x == 0 && vector.y == 0 && std::signbit(vector.z));
}

TEST(Matrices, TheStackAppliesTheLastChangeFirst) {
    ID3DXMatrixStack* stack = nullptr;
    ASSERT_EQ(D3DXCreateMatrixStack(0, &stack), S_OK);
    stack->TranslateLocal(10, 0, 0);
    stack->Push();
    // The axis has length 2, and the rotation must come out without any scaling from it.
    const D3DXVECTOR3 axis(0, 0, 2);
    stack->RotateAxisLocal(&axis, D3DX_PI / 2);
    stack->ScaleLocal(3, 1, 1);
    // (1, 0, 0) is scaled to (3, 0, 0), turned to (0, 3, 0) and moved to (10, 3, 0).
    ExpectNear(*stack->GetTop(), D3DMATRIX{0, 3, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 10, 0, 0, 1});
    stack->MultMatrix(&Identity);
    // Returns to the matrix saved by Push, where the movement alone is left.
    stack->Pop();
    ExpectNear(*stack->GetTop(), D3DMATRIX{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 10, 0, 0, 1});
    // More pops than pushes: the last matrix falls back to the identity, and further pops change
    // nothing.
    for (int i = 0; i < 3; ++i)
        stack->Pop();
    ExpectNear(*stack->GetTop(), Identity);
    stack->Release();
}
