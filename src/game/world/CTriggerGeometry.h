#pragma once

// The outline of a trigger: a polygon of any shape, seen from above. Heights play no part in any test.

#include "core/math/Vector.h"

#include <vector>

class CTriggerGeometry {
public:
    CTriggerGeometry() = default;
    // The corners are in world space, in order around the outline. Fewer than three enclose nothing.
    explicit CTriggerGeometry(std::vector<Vector> corners);

    int InTrigger(const Vector& point) const;
    // Whether a move crosses the outline anywhere, even if it starts and ends outside.
    bool IsCrossedBy(const Vector& from, const Vector& to) const;

    // Both give the position itself for an outline without corners.
    // The nearest point of the outline.
    void CalculateNearestPoint(Vector& out, const Vector& position) const;
    // The nearer end of the nearest edge, where a follower waits for the player.
    Vector NearestEndOfNearestEdge(const Vector& position) const;

private:
    struct Edge {
        Vector from, to;
    };

    Edge GetEdge(size_t index) const { return {m_corners[index], m_corners[(index + 1) % m_corners.size()]}; }
    // The first of edges that are equally near.
    Edge NearestEdge(const Vector& position) const;

    std::vector<Vector> m_corners;
    Vector m_vMin{}, m_vMax{};
};
