#pragma once

// Projections, hit tests and bounds.

#include "core/math/Matrix.h"
#include "core/math/Vector.h"

// The point of the line, or of the segment, nearest to p.
Vector lineproject(const Vector& a, const Vector& b, const Vector& p);
Vector segmentproject(const Vector& a, const Vector& b, const Vector& p);

// A segment against a convex polygon whose corners run counter-clockwise seen from the side the normal points
// to. Only a segment from that side to the other one hits. `hit` and `normal` may be null, and `hit` may be
// an end of the segment.
bool polyhit(const Vector* polygon, int count, const Vector& normal, const float& d, const Vector& p0,
             const Vector& p1, Vector* hit);
bool polyhit(const Vector* polygon, int count, const Vector& p0, const Vector& p1, Vector* hit,
             Vector* normal);

// A segment against a box: -1 when it starts inside, 0 for a miss, else the face through which it enters (1
// and 2 for the least and the largest x, 3 and 4 for y, 5 and 6 for z).
int BoxIntersect(const Vector& p0, const Vector& p1, const Vector& min, const Vector& max, Vector* hit);
int BoxIntersect(const Vector& p0, const Vector& p1, const Vector& min, const Vector& max);

// A capsule goes from p0 to p1; the direction is the unit vector that way. The first test may take a capsule
// that passes outside a corner for a hit.
bool CapsuleAABBIntersect(const Vector& p0, const Vector& p1, float radius, const Vector& min,
                          const Vector& max);
bool CapsuleSphereIntersect(const Vector& p0, const Vector& p1, const Vector& direction, float radius,
                            const Vector& centre, float sphereRadius);
bool CapsuleBoxIntersect(const Vector& p0, const Vector& p1, const Vector& direction, float radius,
                         const Vector& min, const Vector& max);

// A segment against a sphere. Touching isn't enough, and a segment without length never hits.
bool SphereIntersect(const Vector& p0, const Vector& p1, const Vector& centre, float radius);

// 1 for counter-clockwise seen from the tip of `up`, -1 for clockwise, 0 for no area.
int IsCounterClockwise(const Vector& a, const Vector& b, const Vector& c, const Vector& up);

// Two segments seen from above. Each flag lets them meet beyond that end. The z comes from the second
// segment.
bool IntersectLineSegments2d(const Vector& a0, const Vector& a1, const Vector& b0, const Vector& b1,
                             Vector& out, bool extendA0, bool extendA1, bool extendB0, bool extendB1);

// The bounds of a box that was turned.
void GetRotatedAABB(const Matrix& rotation, const Vector& min, const Vector& max, Vector& outMin,
                    Vector& outMax);

// The coordinates of p over the three corners, seen along the normal. Clamped ones lie inside the triangle.
Vector GetBarycentrics(const Vector& p, const Vector* triangle, const Vector& normal, bool clamp);

// The point itself when it lies inside the triangle seen along the normal, else one moved onto the nearest
// edge.
Vector PutPointInsideTriangle(const Vector& p, const Vector* triangle, const Vector& normal);

// Merges points that lie closer than the tolerance, also through a chain of others. `unique` gets the average
// of each group, map[i] the place of point i in it.
void RemoveDuplicatePoints(const List<Vector>& points, float tolerance, List<Vector>& unique, List<int>& map);

// The same for some of the points: map[i] belongs to indices[i] and must exist.
void AddGroup(const List<int>& indices, const List<Vector>& points, float tolerance, List<Vector>& unique,
              List<int>& map);
