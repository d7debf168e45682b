/*
 * Finds the cheapest way between two cells by A*, with the open cells kept in a ring of lists,
 * indexed by cost so far plus least steps left. MarkCrowded comes before Find and holds for that
 * one search. Find runs the search, empties the ring and the marks, and then traces the path back
 * through the direction stored in each node.
 */
#include "game/world/paths/GridSearch.h"

#include <algorithm>

void GridSearch::MarkCrowded(int cell) {
    m_nodes[cell].crowded = true;
    m_crowdedCells.push_back(cell);
}

std::vector<int> GridSearch::Find(const Request& request) {
    // A node counts as visited only if it bears the current search number, which saves clearing
    // them all each time. When the number wraps to 0, old ones could match again, so they are
    // reset.
    if (++m_search == 0) {
        for (Node& node : m_nodes)
            node.search = 0;
        m_search = 1;
    }
    const bool found = Run(request);

    // A search that arrives or gives up early leaves entries behind, which would mislead the next
    // one. Trace needs only the nodes.
    for (std::vector<OpenCell>& list : m_ring)
        list.clear();
    for (const int cell : m_crowdedCells)
        m_nodes[cell].crowded = false;
    m_crowdedCells.clear();
    return found ? Trace(request) : std::vector<int>();
}

inline void GridSearch::Open(CGrid::Place place, uint32_t cost, int direction) {
    Node& node = m_nodes[m_grid.CellAt(place)];
    // An older entry for the cell stays in the ring; Run recognises it by its outdated cost.
    node = {cost, m_search, static_cast<uint8_t>(direction), node.crowded};
    m_ring[(cost + CGrid::StepsBetween(place, m_goal)) % RingSize].push_back(
        {static_cast<uint16_t>(place.column), static_cast<uint16_t>(place.row), cost});
}

inline std::optional<uint32_t> GridSearch::Improvement(int cell, uint32_t costBefore) const {
    const Node& node = m_nodes[cell];
    const uint32_t cost = costBefore + CostOfStep(m_grid.GetCost(cell) + (node.crowded ? CrowdingCost : 0));
    // An equal cost is no improvement, so ties don't open a cell again.
    return node.search != m_search || cost < node.cost ? std::optional(cost) : std::nullopt;
}

inline void GridSearch::Expand(const Request& request, CGrid::Place place, uint32_t cost) {
    const unsigned exits = m_grid.GetExits(m_grid.CellAt(place));
    for (int direction = 0; direction < CGrid::Directions; ++direction) {
        const CGrid::Place next = CGrid::Step(place, direction);
        const int cell = m_grid.CellAt(next);
        // The exit bit is tested first, because beyond the edge the cell number may be wrong or
        // belong to another row.
        if (exits >> direction & 1 && m_grid.GetCost(cell) <= request.dearestCell)
            if (const std::optional<uint32_t> better = Improvement(cell, cost))
                Open(next, *better, direction);
    }
}

// The cell is the source or a neighbour of the destination.
void GridSearch::ExpandAtEnd(const Request& request, int cell, uint32_t cost) {
    for (int direction = 0; direction < CGrid::Directions; ++direction) {
        const int next = m_grid.GetNeighbourOfCell(cell, direction);
        const bool arrives = next == request.destination;
        // The destination is exempt from the cost limit, so a path can end on a blocked cell.
        if (next == CGrid::NoCell || (!arrives && m_grid.GetCost(next) > request.dearestCell))
            continue;
        const std::optional<uint32_t> better = Improvement(next, cost);
        // The first and last steps ask the callback instead of the exit bit, as they may not run
        // from centre to centre. It comes after the cost test, which is cheaper than testing
        // walls.
        if (better && (arrives || cell == request.source ? request.allowsEndStep(cell, next)
                                                         : (m_grid.GetExits(cell) >> direction & 1) != 0))
            Open(m_grid.PlaceOf(next), *better, direction);
    }
}

bool GridSearch::Run(const Request& request) {
    m_goal = m_grid.PlaceOf(request.destination);
    // The source's direction is a filler: Trace stops there without reading it.
    Open(m_grid.PlaceOf(request.source), 0, 0);

    int expanded = 0;
    unsigned estimate = m_grid.EstimateCost(request.source, request.destination);
    // After RingSize empty lists in a row, nothing is open anywhere and the search has failed.
    for (unsigned emptyLists = 0; emptyLists < RingSize && estimate <= request.dearestPath; ++estimate) {
        std::vector<OpenCell>& list = m_ring[estimate % RingSize];
        emptyLists = list.empty() ? emptyLists + 1 : 0;
        // The newest cell comes first, because among equal estimates it tends to be the nearest to the goal.
        while (!list.empty()) {
            // The entry is copied, because expanding may add to this same list.
            const auto [column, row, cost] = list.back();
            list.pop_back();
            const int cell = m_grid.CellAt({column, row});
            if (m_nodes[cell].cost != cost)
                continue; // A cheaper way to the cell has been found since.
            if (cell == request.destination)
                return true;
            if (++expanded > MostExpandedCells)
                return false;
            // The list holds cells whose cost plus least steps left equals the estimate, so
            // estimate 12 and cost 11 mean a neighbour of the destination.
            if (const unsigned stepsLeft = estimate - cost; stepsLeft == 1 || cell == request.source)
                ExpandAtEnd(request, cell, cost);
            else
                Expand(request, {column, row}, cost);
        }
    }
    return false;
}

std::vector<int> GridSearch::Trace(const Request& request) const {
    std::vector<int> cells{request.destination};
    for (CGrid::Place place = m_goal; cells.back() != request.source;) {
        // A cell entered in direction 1 is left backwards in direction 4.
        place = CGrid::Step(place, CGrid::Opposite(m_nodes[cells.back()].direction));
        cells.push_back(m_grid.CellAt(place));
    }
    std::ranges::reverse(cells);
    return cells;
}
