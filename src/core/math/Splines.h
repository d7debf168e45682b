#pragma once

// Curves, and the solver of linear systems.

#include "core/math/Quaternion.h"
#include "core/math/Vector.h"

// The curve from p0 to p1 at t, pulled toward the two control points.
float InterpolateBezier(float p0, float p1, float c0, float c1, float t);
Vector InterpolateBezier(const Vector& p0, const Vector& p1, const Vector& c0, const Vector& c1, float t);
Quaternion InterpolateBezier(const Quaternion& q0, const Quaternion& q1, const Quaternion& c0,
                             const Quaternion& c1, float t);

// The smooth curve through n points, as n - 1 pieces: piece i at time x is a[i] + b[i] x + c[i] x² + d[i] x³.
// A natural end is free of curvature, otherwise it has the slope given. Two points make a straight piece in a
// parameter from 0 to 1, whatever their times are.
void BuildCubicSpline(int n, float const* values, float const* times, bool naturalStart, float startSlope,
                      bool naturalEnd, float endSlope, List<float>& a, List<float>& b, List<float>& c,
                      List<float>& d);
void BuildCubicSpline(int n, Vector const* points, float const* times, bool naturalStart, Vector startTangent,
                      bool naturalEnd, Vector endTangent, List<Vector>& a, List<Vector>& b, List<Vector>& c,
                      List<Vector>& d);

// Solves A x = rightSide for a matrix stored row by row. `solution` gets one solution and `nullSpace` a new
// array for each free variable, to be freed by the caller with delete[].
void GaussianElimination(bool* consistent, float* solution, List<float*>& nullSpace, float const* A,
                         float const* rightSide, int rows, int columns);
