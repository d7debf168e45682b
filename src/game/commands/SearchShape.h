#pragma once

// A part of space in which a script looks for objects. A point on its surface lies inside.

#include "core/math/Vector.h"

class SearchShape {
public:
    // Any other number is a sphere.
    enum class Kind {
        Cylinder = 0, // `size` long, from the origin toward the target
        Cone = 1,     // has its tip at the origin and the radius `size` at the target, and goes on beyond that
        Cube = 2,     // reaches `size` from the target along each axis
        Arc = 3,      // 60 degrees wide and `size` long, from the origin toward the target
        Sphere = 4,   // of the radius `size` about the target
    };

    SearchShape(Kind kind, const Vector& origin, const Vector& target, float size);

    bool Contains(const Vector& point) const;

private:
    Kind m_kind;
    Vector m_origin;
    Vector m_target;
    float m_size;
    Vector m_axis; // of length 1
};
