#pragma once

// Plans a path as a creature does, and checks it by other means than those that found it.

#include "game/world/ground/FlatGeometry.h"
#include "game/world/paths/CPathEngine.h"
#include "game/world/rooms/RoomSet.h"

#include <gtest/gtest.h>

struct PathWish {
    Vector from, to;
    CObjectId target{};
    unsigned costLimit = CPathInfo::NoLimit, pathCostLimit = CPathInfo::NoLimit;
};

inline constexpr CObjectId WalkerId = 1;
inline constexpr float WalkerRadius = 0.4f;

// The start, the nodes and the end. Empty when there is no path.
inline std::vector<Vector> PlanPath(CPathEngine& engine, const CGrid& grid, PathWish wish) {
    CPathInfo info;
    info.m_walker = {WalkerId, wish.from, WalkerRadius};
    if (!engine.InitPathInfo(grid.GetCellAtPoint(wish.from.x, wish.from.y), grid.GetCellAtPoint(wish.to.x, wish.to.y),
                             wish.to, wish.target, &info, wish.costLimit, wish.pathCostLimit) ||
        engine.FindPath(&info) != CPathEngine::PathFound)
        return {};
    std::vector<Vector> points{wish.from};
    for (const int cell : info.m_lstNodes)
        points.push_back(grid.GetCenterOfCell(cell));
    points.push_back(info.m_vFinalPoint);
    return points;
}

inline float LengthOf(const std::vector<Vector>& path) {
    float length = 0;
    for (size_t i = 1; i < path.size(); ++i)
        length += magnitude(Flat(path[i] - path[i - 1]));
    return length;
}

// Walks the path in steps of 5 cm. Each must end on ground, and see the next at the height of the hips.
inline testing::AssertionResult CanBeWalked(const std::vector<Vector>& path, const RoomSet& rooms) {
    if (path.empty())
        return testing::AssertionFailure() << "there is no path";
    Vector here = path.front();
    for (size_t i = 1; i < path.size(); ++i) {
        const float steps = std::ceil(magnitude(Flat(path[i] - path[i - 1])) / 0.05f);
        for (float step = 1; step <= steps; ++step) {
            Vector next = Flat(path[i - 1] + (path[i] - path[i - 1]) * (step / steps)) + zaxis * here.z;
            next.z = rooms.ComputeHeight(next, 1, 0);
            if (std::abs(next.z - here.z) > 0.55f || !rooms.ClearLineOfSight(here + zaxis * 0.6f, next + zaxis * 0.6f, nullptr))
                return testing::AssertionFailure() << "no way at " << next.x << ", " << next.y << ", " << next.z;
            here = next;
        }
    }
    return testing::AssertionSuccess();
}
