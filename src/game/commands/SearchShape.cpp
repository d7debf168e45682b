/*
 * Tests whether a point lies in a shape given by an origin, a target and a size. The constructor
 * finds the axis between the two; Contains splits the point's offset into a part along that axis
 * and a distance aside from it, which the directed shapes compare with their limits.
 */
#include "game/commands/SearchShape.h"

#include "core/base/CExoDebug.h"

namespace {

constexpr float CylinderRadius = 1.5f;
constexpr float CosineOfHalfTheArc = 0.866f;
constexpr float ShortestAxisSquared = 1e-8f;

} // namespace

SearchShape::SearchShape(Kind kind, const Vector& origin, const Vector& target, float size)
    : m_kind(kind)
    , m_origin(origin)
    , m_target(target)
    , m_size(size)
    , m_axis(normalize(target - origin)) {
    // Points within 0.0001 of each other give no usable direction, so the cylinder then lies along
    // +y.
    if (kind == Kind::Cylinder && magnitudesqr(target - origin) <= ShortestAxisSquared) {
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CVirtualMachineCommands::ExecuteCommandGetObjectInShape(): Start and end point "
                           "of cylinder are the same...");
        m_axis = yaxis;
    }
}

bool SearchShape::Contains(const Vector& point) const {
    const Vector fromOrigin = point - m_origin;
    const Vector fromTarget = point - m_target;
    const float along = dot(m_axis, fromOrigin);
    const float aside = magnitude(fromOrigin - m_axis * along);
    switch (m_kind) {
    case Kind::Cylinder:
        // The length is measured from the origin, so the far end is rounded: with size 10, a point
        // 1.5 aside reaches only about 9.89 along.
        return magnitude(fromOrigin) <= m_size && along >= 0 && aside <= CylinderRadius;
    case Kind::Cone:
        // This is aside / along <= size / length without the divisions. With length 10 and size 2,
        // a point 5 along may be 1 aside.
        return along > 0 && aside * magnitude(m_target - m_origin) <= m_size * along;
    case Kind::Cube:
        return std::abs(fromTarget.x) <= m_size && std::abs(fromTarget.y) <= m_size &&
               std::abs(fromTarget.z) <= m_size;
    case Kind::Arc:
        // The origin itself has no direction to normalize, so it is excluded first.
        return fromOrigin != Vector{} && dot(m_axis, normalize(fromOrigin)) >= CosineOfHalfTheArc &&
               along <= m_size;
    default:
        return magnitudesqr(fromTarget) <= m_size * m_size;
    }
}
