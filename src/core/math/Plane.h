#pragma once

#include "core/math/Quaternion.h"
#include "core/math/Vector.h"

// The points p with normal · p + d = 0. Above is the side that the normal points to.
struct Plane {
    Vector normal;
    float d;

    // Turns a plane of the world into the same plane in the frame of a body.
    void Transform(const Vector& position, const Quaternion& orientation);
};

// Above 0 means that the whole body is above the plane.
float BoxAbovePlane(const Vector& min, const Vector& max, const Plane& plane);
float SphereAbovePlane(const Vector& centre, float radius, const Plane& plane);

// Where the line through both points meets the plane; the first point when they are parallel.
Vector planelineintersection(const Vector& normal, float d, const Vector& p0, const Vector& p1);

// The z of a plane above (p.x, p.y), 0 for a plane that stands upright. The plane goes through q, or has this
// d.
float PlaneHeightAtPoint(const Vector& normal, const Vector& q, const Vector& p);
float PlaneHeightAtPoint(const Vector& normal, float d, const Vector& p);
