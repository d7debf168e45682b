#include "game/world/paths/CPathEngine.h"

#include "game/world/ground/FlatGeometry.h"
#include "game/world/ground/SurfaceMaterials.h"
#include "game/world/rooms/RoomSet.h"

namespace {

// The first and the last step of a path must be free for a circle of this radius. It is small, because a path
// may start and end close to a wall.
constexpr float EndStepRadius = 0.01f;

bool IsInTheWay(const PathBody& creature, const CPathInfo& info) {
    return !creature.id.IsValid() || (creature.id != info.m_walker.id && creature.id != info.m_oidTarget);
}

} // namespace

int CPathEngine::InitPathInfo(int sourceCell, int destinationCell, Vector& point, CObjectId target,
                              CPathInfo* info, unsigned costLimit, unsigned pathCostLimit) const {
    point.z = m_rooms.FindHeight(point, Surface_Walkable).value_or(point.z);
    const Vector finalPoint = point; // The point may be the path's own.
    ClearPathInfo(info);
    if (!m_grid.HasCell(sourceCell) || !m_grid.HasCell(destinationCell))
        return 0;
    info->m_nSourceCell = sourceCell;
    info->m_nDestinationCell = destinationCell;
    info->m_vFinalPoint = finalPoint;
    info->m_oidTarget = target;
    info->m_nCostLimit = costLimit;
    info->m_nPathCostLimit = pathCostLimit;
    return 1;
}

void CPathEngine::ClearPathInfo(CPathInfo* info) {
    CPathInfo cleared;
    cleared.m_pCreature = info->m_pCreature;
    cleared.m_walker = info->m_walker;
    *info = std::move(cleared);
}

CPathEngine::Result CPathEngine::FindPath(CPathInfo* info) {
    info->m_lstNodes.clear();
    info->m_bPathExists = false;
    const int source = info->m_nSourceCell, destination = info->m_nDestinationCell;
    if (!m_grid.HasCell(source) || !m_grid.HasCell(destination))
        return NoPath;
    if (source == destination) {
        info->m_bPathExists = AllowsEndStep(source, destination, *info);
        return info->m_bPathExists ? PathFound : NoPath;
    }
    if (m_grid.GetCost(destination) >= Cost_Blocked && !info->m_oidTarget.IsValid())
        return NoPath;

    MarkCreatures(*info);
    const std::vector<int> cells = m_search.Find(
        {source, destination, std::min<unsigned>(info->m_nCostLimit, Cost_Dearest), info->m_nPathCostLimit,
         [&](int from, int to) { return AllowsEndStep(from, to, *info); }});
    if (cells.empty())
        return NoPath;

    for (std::span rest(cells); rest.size() > 1;) {
        rest = rest.subspan(LongestShortCut(rest, *info));
        if (rest.size() > 1)
            info->m_lstNodes.push_back(rest.front());
    }
    info->m_bPathExists = true;
    return PathFound;
}

void CPathEngine::MarkCreatures(const CPathInfo& info) {
    // The cells are collected outward from the creature's own, for as long as their centres are within reach.
    std::vector<int> cells;
    for (const PathBody& creature : m_creatures) {
        const int own = m_grid.GetCellAtPoint(creature.position.x, creature.position.y);
        if (own == CGrid::NoCell || !IsInTheWay(creature, info))
            continue;
        // On its way between two centres, the walker comes closer to the creature than at either.
        const float reach = std::hypot(creature.radius + info.m_walker.radius, m_grid.GetCellSize() / 2);
        cells.assign({own});
        for (size_t i = 0; i < cells.size(); ++i) {
            m_search.MarkCrowded(cells[i]);
            for (int direction = 0; direction < CGrid::Directions; ++direction) {
                const int next = m_grid.GetNeighbourOfCell(cells[i], direction);
                if (next != CGrid::NoCell && std::ranges::count(cells, next) == 0 &&
                    magnitude(m_grid.GetCenterOfCell(next) - Flat(creature.position)) < reach)
                    cells.push_back(next);
            }
        }
    }
}

bool CPathEngine::PassesCreatures(const Vector& from, const Vector& to, const CPathInfo& info) const {
    return std::ranges::none_of(m_creatures, [&](const PathBody& creature) {
        // A walker who already stands too near may still move away.
        return IsInTheWay(creature, info) && dot(Flat(creature.position - from), Flat(to - from)) > 0 &&
               FlatDistance(creature.position, from, to) < creature.radius + info.m_walker.radius;
    });
}

bool CPathEngine::PassesWalls(const Vector& from, const Vector& to, float radius) const {
    return m_rooms.TestWalls(from, to, radius, CGrid::WalkerHeight, nullptr) == Line_Free;
}

int CPathEngine::IsLineWalkable(const Vector& from, const Vector& to, const CPathInfo* info,
                                int testCreatures) const {
    return m_grid.DearestCostOnLine(from, to) <= Cost_Dearest &&
           (!testCreatures || PassesCreatures(from, to, *info)) &&
           PassesWalls(from, to, info->m_walker.radius);
}

Vector CPathEngine::PointToLeave(int cell, const CPathInfo& info) const {
    const Vector& walker = info.m_walker.position;
    const bool atWalker = cell == info.m_nSourceCell && m_grid.CellContainsPoint(cell, walker.x, walker.y);
    return atWalker ? walker : m_grid.GetPointAboveCell(cell);
}

Vector CPathEngine::PointToReach(int cell, const CPathInfo& info) const {
    return cell == info.m_nDestinationCell ? info.m_vFinalPoint : m_grid.GetPointAboveCell(cell);
}

bool CPathEngine::AllowsEndStep(int from, int to, const CPathInfo& info) const {
    const Vector start = PointToLeave(from, info), end = PointToReach(to, info);
    const auto isInWall = [this](const Vector& point) {
        return !m_rooms.FindHeight(point, Surface_Walkable);
    };
    // A walker may leave a wall that it is stuck in, and a target may stand in one.
    const bool reachesTarget = to == info.m_nDestinationCell && info.m_oidTarget.IsValid();
    return isInWall(start) || (reachesTarget && isInWall(end)) || PassesWalls(start, end, EndStepRadius);
}

// The line may enter no cell that is dearer than those it replaces, which the search went round on purpose.
bool CPathEngine::AllowsShortCut(std::span<const int> cells, const CPathInfo& info) const {
    uint8_t dearest = Cost_Free;
    for (const int cell : cells.subspan(1))
        dearest = std::max(dearest, m_grid.GetCost(cell));
    const Vector from = PointToLeave(cells.front(), info), to = PointToReach(cells.back(), info);
    return m_grid.DearestCostOnLine(from, to) <= dearest && IsLineWalkable(from, to, &info, true);
}

// The length is doubled and then halved, because each try costs as much as the line is long.
size_t CPathEngine::LongestShortCut(std::span<const int> cells, const CPathInfo& info) const {
    size_t allowed = 1, refused = cells.size();
    while (allowed + 1 < refused) {
        const bool noneRefused = refused == cells.size();
        const size_t steps = noneRefused ? std::min(2 * allowed, refused - 1) : (allowed + refused) / 2;
        (AllowsShortCut(cells.first(steps + 1), info) ? allowed : refused) = steps;
    }
    return allowed;
}
