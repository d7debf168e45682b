/*
 * Answers where a point or a move lies in relation to a polygon, using x and y alone. InTrigger
 * tries the bounding box before it counts edges, while IsCrossedBy tests every edge until one is
 * crossed. The two nearest-point methods both build on NearestEdge.
 */
#include "game/world/CTriggerGeometry.h"

#include "game/world/ground/FlatGeometry.h"

namespace {

constexpr size_t LeastCorners = 3;

bool IsLeftOf(const Vector& point, const Vector& from, const Vector& to) {
    return cross_z(to - from, point - from) > 0;
}

} // namespace

CTriggerGeometry::CTriggerGeometry(std::vector<Vector> corners)
    : m_corners(std::move(corners)) {
    // The box starts at a real corner; from zero it would always take in the world's origin.
    if (!m_corners.empty())
        m_vMin = m_vMax = m_corners.front();
    for (const Vector& corner : m_corners) {
        m_vMin = VectorMin(m_vMin, corner);
        m_vMax = VectorMax(m_vMax, corner);
    }
}

int CTriggerGeometry::InTrigger(const Vector& point) const {
    if (m_corners.size() < LeastCorners || point.x < m_vMin.x || point.x > m_vMax.x || point.y < m_vMin.y ||
        point.y > m_vMax.y)
        return 0;
    // The point is inside when a ray toward the east crosses an odd number of edges.
    bool inside = false;
    for (size_t i = 0; i < m_corners.size(); ++i) {
        const auto [from, to] = GetEdge(i);
        // An edge counts only if its ends lie on different sides of the point's height, so a level
        // edge never leads to a division by zero. For an edge from (2, 0) to (6, 4) and a point at
        // y 1, the crossing is at x 3.
        if ((from.y > point.y) != (to.y > point.y) &&
            point.x < std::lerp(from.x, to.x, (point.y - from.y) / (to.y - from.y)))
            inside = !inside;
    }
    return inside;
}

bool CTriggerGeometry::IsCrossedBy(const Vector& from, const Vector& to) const {
    for (size_t i = 0; i < m_corners.size() && m_corners.size() >= LeastCorners; ++i) {
        const auto [a, b] = GetEdge(i);
        // Two segments cross when each has the other's ends on different sides. An end exactly on
        // the line counts as not left.
        if (IsLeftOf(a, from, to) != IsLeftOf(b, from, to) && IsLeftOf(from, a, b) != IsLeftOf(to, a, b))
            return true;
    }
    return false;
}

CTriggerGeometry::Edge CTriggerGeometry::NearestEdge(const Vector& position) const {
    // With no corners the loop doesn't run, and this edge of no length gives the callers the
    // position itself.
    Edge nearest{position, position};
    float least = INFINITY;
    for (size_t i = 0; i < m_corners.size(); ++i) {
        const Edge edge = GetEdge(i);
        if (const float distance = FlatDistance(position, edge.from, edge.to); distance < least) {
            least = distance;
            nearest = edge;
        }
    }
    return nearest;
}

void CTriggerGeometry::CalculateNearestPoint(Vector& out, const Vector& position) const {
    const auto [from, to] = NearestEdge(position);
    const Vector edge = Flat(to - from);
    // Two equal corners make an edge of no length, which would divide by zero.
    const float share = magnitudesqr(edge) > 0 ? dot(position - from, edge) / magnitudesqr(edge) : 0;
    out = from + (to - from) * std::clamp(share, 0.0f, 1.0f);
}

Vector CTriggerGeometry::NearestEndOfNearestEdge(const Vector& position) const {
    const auto [from, to] = NearestEdge(position);
    return magnitudesqr(Flat(to - position)) < magnitudesqr(Flat(from - position)) ? to : from;
}
