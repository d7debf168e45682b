#pragma once

// Distances between points, segments and parallelograms. Every distance here is squared, and every pointer
// for a nearest point may be null.

#include "core/math/Vector.h"

float DistPointSeg(const Vector& p, const Vector& a, const Vector& b, Vector* nearest);

// The nearest points are written only when both are asked for, or when a segment has no length.
float DistSegSeg(const Vector& p0, const Vector& p1, const Vector& q0, const Vector& q1, Vector* nearestP,
                 Vector* nearestQ);

// Four corners in order around the border. The parallelogram keeps no normal of its own.
class CCdParallelogram {
public:
    static constexpr int Corners = 4;

    // The fourth corner follows from these.
    void Init(const Vector& c0, const Vector& c1, const Vector& c2);
    const Vector& GetVertex(int index) const { return m_corners[index]; }

    // Both take the point into the plane first. The border counts as inside.
    bool PointInside(const Vector& p) const;

    // The distance to the border, also for a point inside.
    void GetDistanceSqr(const Vector& p, bool* inside, float* distanceSqr, Vector* nearest) const;

private:
    Vector m_corners[Corners] = {};
};

// The nearest point lies on the border, also when p is above the inside.
float DistPointParallelogram(const Vector& p, const CCdParallelogram& g, const Vector& normal,
                             Vector* nearest);
float DistSegParallelogram(const Vector& p0, const Vector& p1, const CCdParallelogram& g,
                           const Vector& normal, Vector* nearestSeg, Vector* nearestPara);
