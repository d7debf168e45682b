/*
 * Checks rotation and vector functions against results worked out by hand or reached by a second
 * path, such as a matrix against its quaternion. Rounded results are compared with a tolerance.
 * EXPECT_EQ marks those that must come out exactly, such as the answers to degenerate input.
 */
#include "core/math/Quaternion.h"
#include "tests/core/math/Near.h"

#include <gtest/gtest.h>

TEST(Rotation, BlendsAtAnEvenPaceHoweverFarApartTheEndsAre) {
    for (const float angle : {0.001f, 0.3f, 0.9f, 0.91f, 3.0f}) {
        for (const float share : {0.0f, 0.1f, 0.5f, 0.8f, 1.0f}) {
            // The start is the identity with its sign flipped. At share 0, w must still be 1, so
            // slerp has to flip the start, not the end.
            const Quaternion blend = slerp(Quaternion() * -1, Quaternion(zaxis, angle), share);
            EXPECT_NEAR(blend.w, std::cos(share * angle / 2), 1e-6f) << angle << " " << share;
            EXPECT_NEAR(blend.z, std::sin(share * angle / 2), 1e-6f) << angle << " " << share;
        }
    }
}

TEST(Rotation, YawPitchAndRollComeApartAgain) {
    for (const auto& [yaw, pitch, roll] : {Vector{30, 20, 10}, Vector{-170, -60, 120}, Vector{90, 0, 0}}) {
        const Quaternion q = YawPitchRoll(yaw, pitch, roll);
        EXPECT_NEAR(Yaw(q), yaw, 1e-3);
        EXPECT_NEAR(Pitch(q), pitch, 1e-3);
        EXPECT_NEAR(Roll(q), roll, 1e-3);
    }
    // Angles are in degrees and yaw 0 looks along y, so a yaw of 90 looks along -x.
    ExpectNear(YawPitchRoll(90, 0, 0) * yaxis, {-1, 0, 0});
    EXPECT_FLOAT_EQ(Yaw(-xaxis), 90);
    EXPECT_FLOAT_EQ(Pitch(zaxis), 90);
}

// All ways to apply a rotation must agree on handedness and storage.
TEST(Rotation, MatrixAndProductTurnLikeTheQuaternion) {
    const Quaternion a(zaxis, HalfTurn / 2);
    const Quaternion b(Vector{1, 2, 3}, 0.7f);
    const Vector v{4, -5, 6};
    ExpectNear(a * xaxis, yaxis);
    ExpectNear(a * b * v, a * (b * v));
    ExpectNear(b.getmatrix() * v, b * v);
    // The minus must give the inverse rotation. Negating all four components would turn v just
    // like b.
    ExpectNear(Transpose(b.getmatrix()) * v, -b * v);

    float m[16];
    MakeMatrix4x4(m, {1, 2, 3}, b);
    const Vector moved{v.x * m[0] + v.y * m[4] + v.z * m[8] + m[12],
                       v.x * m[1] + v.y * m[5] + v.z * m[9] + m[13],
                       v.x * m[2] + v.y * m[6] + v.z * m[10] + m[14]};
    ExpectNear(moved, b * v + Vector{1, 2, 3});
}

TEST(Rotation, ShortestTurnsAlsoCoverOppositeDirections) {
    EXPECT_EQ(RotationArc(xaxis, -xaxis), Quaternion(0, 1, 0, 0));
    ExpectNear(RotationArc({0, 3, 0}, {1, 1, 1}) * yaxis, normalize(Vector{1, 1, 1}));
    for (const Vector& direction : {Vector{1, 0, 0}, Vector{0, 0, 3}, Vector{0, 0, -5}, Vector{1, 2, -3}})
        ExpectNear(pointto(direction) * zaxis, normalize(direction));
    ExpectNear(RobustRotation(xaxis, zaxis, HalfTurn / 2), yaxis);
    // A vector along the axis has no part that could turn.
    EXPECT_EQ(RobustRotation(zaxis, zaxis, 1), zaxis);
}

TEST(Rotation, InterpolatesAlongTheShorterArc) {
    const Quaternion quarter(zaxis, HalfTurn / 2);
    // Both ends are the same rotation. Without a sign check the second would be reached the long
    // way round, and halfway x would point to (-1, -1, 0).
    for (const Quaternion& end : {quarter, quarter * -1})
        ExpectNear(slerp(Quaternion(), end, 0.5f) * xaxis, normalize(Vector{1, 1, 0}));
    EXPECT_EQ(slerp(Quaternion(), Quaternion(), 0.3f), Quaternion());
}

TEST(Rotation, MeasuresTheTwistAboutAnAxis) {
    const Quaternion q(Vector{1, 2, 3}, 0.7f);
    EXPECT_NEAR(RollWithRespectTo(q * Quaternion(yaxis, DegToRad(25)), q, yaxis), 25, 1e-3);
}

TEST(Vectors, NormalizeWithoutALengthGivesTheXAxis) {
    Vector zero{};
    zero.Normalize();
    EXPECT_EQ(zero, xaxis);
    EXPECT_EQ(normalize(Vector{}), xaxis);
    EXPECT_EQ(NormalOf(yaxis, yaxis, yaxis), xaxis);
}

TEST(Vectors, FloatsBecomeTheNearestInt) {
    // The fraction is cut off towards zero. Values out of range stop at the limits.
    EXPECT_EQ(FloatToInt(-2.9), -2);
    EXPECT_EQ(FloatToInt(1e20), INT32_MAX);
    EXPECT_EQ(FloatToInt(-1e20), INT32_MIN);
    EXPECT_EQ(FloatToInt(NAN), 0);
    // Halves go up: 1.5 steps become 2, and -0.5 steps become 0.
    EXPECT_EQ(Round(7.5f, 5), 10);
    EXPECT_EQ(Round(-2.5f, 5), 0);
}
