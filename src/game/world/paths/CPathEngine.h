#pragma once

// Plans creatures' paths over an area's grid.
//
// A creature puts its own circle into its CPathInfo, hands in the others with SetCreatures, and calls
// InitPathInfo and then FindPath. The path avoids those creatures where that costs little, and has a node
// only where it must turn.
//
// The grid and the rooms must outlive the engine. The grid's costs may change between searches.

#include "game/world/paths/CPathInfo.h"
#include "game/world/paths/GridSearch.h"

#include <span>

class CPathEngine {
public:
    enum Result : int { PathFound = 0, NoPath = 1 };

    CPathEngine(const CGrid& grid, const RoomSet& rooms)
        : m_grid(grid)
        , m_rooms(rooms)
        , m_search(grid) {}

    // The creatures that stand in the way, until the next call. A path's own walker and target never do.
    void SetCreatures(std::vector<PathBody> creatures) { m_creatures = std::move(creatures); }
    void ResetCreatureCosts() { m_creatures.clear(); }

    // Prepares a search, and puts the point on the ground. 0 when one of the cells doesn't exist.
    int InitPathInfo(int sourceCell, int destinationCell, Vector& point, CObjectId target, CPathInfo* info,
                     unsigned costLimit, unsigned pathCostLimit) const;
    // The source may be a blocked cell. The destination may be one only when there is a target, which may be
    // what blocks it.
    Result FindPath(CPathInfo* info);
    // Forgets the path, but not whose it is.
    static void ClearPathInfo(CPathInfo* info);

    // 1 when the path's walker can go straight: through walkable cells, clear of walls and, if asked, of the
    // creatures.
    int IsLineWalkable(const Vector& from, const Vector& to, const CPathInfo* info, int testCreatures) const;

private:
    void MarkCreatures(const CPathInfo& info);
    bool PassesCreatures(const Vector& from, const Vector& to, const CPathInfo& info) const;
    bool PassesWalls(const Vector& from, const Vector& to, float radius) const;

    // Where a path passes a cell: at the walker, at the final point, and between them at the centre.
    Vector PointToLeave(int cell, const CPathInfo& info) const;
    Vector PointToReach(int cell, const CPathInfo& info) const;
    bool AllowsEndStep(int from, int to, const CPathInfo& info) const;

    bool AllowsShortCut(std::span<const int> cells, const CPathInfo& info) const;
    // How many steps at the start of the cells one straight line can replace. It is at least 1.
    size_t LongestShortCut(std::span<const int> cells, const CPathInfo& info) const;

    const CGrid& m_grid;
    const RoomSet& m_rooms;
    GridSearch m_search;
    std::vector<PathBody> m_creatures;
};
