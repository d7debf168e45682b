#pragma once

// A creature's path: what the path engine was asked for, and the cells at which the way still turns.
//
// The walker heads for the centre of each node in turn, and then for the final point.

#include "core/math/Vector.h"
#include "game/world/CObjectId.h"

#include <deque>

class CCreature;

// A creature as the path engine knows it: a circle that stands on the ground.
struct PathBody {
    CObjectId id;
    Vector position{};
    float radius = 0;
};

class CPathInfo {
public:
    static constexpr unsigned NoLimit = 0xFFFFFFFF;

    // The path goes straight to the point, without a search.
    void SetNonSearchDestination(const Vector& point) {
        m_lstNodes.clear();
        m_vFinalPoint = point;
        m_bPathExists = true;
    }

    // The creature sets these, and brings the second up to date before it asks the path engine anything.
    CCreature* m_pCreature = nullptr;
    PathBody m_walker;

    // CPathEngine::InitPathInfo sets these.
    int m_nSourceCell = -1;
    int m_nDestinationCell = -1;
    Vector m_vFinalPoint{};
    CObjectId m_oidTarget;
    unsigned m_nCostLimit = NoLimit;     // No dearer cell is passed.
    unsigned m_nPathCostLimit = NoLimit; // No path that costs more in all is found.

    bool m_bPathExists = false;
    std::deque<int> m_lstNodes;

    // These tell the walker how to follow the path. The engine only resets them.
    bool m_bNoTurn = false;
    float m_fSpeedOverride = 0; // 0: the creature's own speed
    float m_fArrivalDistanceSquared = 0;
};
