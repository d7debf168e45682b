/*
 * Measures bodies and points against planes by putting points into dot(normal, p) + d. That value
 * is a distance only for a unit normal, which moving a plane into a body's frame also relies on.
 */
#include "core/math/Plane.h"

void Plane::Transform(const Vector& position, const Quaternion& orientation) {
    const auto toLocal = [&](const Vector& v) { return std::abs(orientation.w) == 1 ? v : -orientation * v; };
    // This needs the old normal, so it comes before the turn. The plane z = 5 has d = -5; for an
    // unturned body at z = 2 the point is at 3 and d becomes -3.
    const Vector pointOnPlane = toLocal(-position - d * normal);
    normal = toLocal(normal);
    d = -dot(normal, pointOnPlane);
}

float BoxAbovePlane(const Vector& min, const Vector& max, const Plane& plane) {
    const Vector& n = plane.normal;
    // If this corner, the farthest against the normal, is above the plane, so are the others.
    const Vector lowest{n.x > 0 ? min.x : max.x, n.y > 0 ? min.y : max.y, n.z > 0 ? min.z : max.z};
    return dot(n, lowest) + plane.d;
}

float SphereAbovePlane(const Vector& centre, float radius, const Plane& plane) {
    return dot(plane.normal, centre) + plane.d - radius;
}

Vector planelineintersection(const Vector& normal, float d, const Vector& p0, const Vector& p1) {
    const float slope = dot(normal, p1 - p0);
    return slope == 0 ? p0 : p0 - (p1 - p0) * ((dot(normal, p0) + d) / slope);
}

float PlaneHeightAtPoint(const Vector& normal, const Vector& q, const Vector& p) {
    return PlaneHeightAtPoint(normal, -dot(normal, q), p);
}

float PlaneHeightAtPoint(const Vector& normal, float d, const Vector& p) {
    return normal.z == 0 ? 0 : -(normal.x * p.x + normal.y * p.y + d) / normal.z;
}
