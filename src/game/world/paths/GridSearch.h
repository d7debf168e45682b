#pragma once

// The A* search for the cheapest chain of cells between two cells of a grid.
//
// A step costs 1, and 1 more for every 32 of the cost of the cell that it enters. With such small whole
// numbers the open cells need no heap: they wait in a ring of lists, one for each estimate of the whole
// path's cost. The memory is kept from one search to the next, and isn't cleared between them.

#include "game/world/paths/CGrid.h"

#include <functional>

class GridSearch {
public:
    // A search gives up after it has expanded this many cells.
    static constexpr int MostExpandedCells = 65536;

    struct Request {
        int source, destination; // Their own costs never block.
        unsigned dearestCell;    // No dearer cell is passed.
        unsigned dearestPath;
        // Decides on the steps out of the source and into the destination, in place of the grid's exits. A
        // path starts and ends at points that aren't the centres of these cells.
        std::function<bool(int from, int to)> allowsEndStep;
    };

    // The grid must outlive the search.
    explicit GridSearch(const CGrid& grid)
        : m_grid(grid)
        , m_nodes(grid.GetCellCount()) {}

    static unsigned CostOfStep(unsigned cellCost) { return 1 + cellCost / CostPerStep; }

    // A crowded cell counts as dearer in the next search, but is never blocked by it.
    void MarkCrowded(int cell);
    // The cells from the source to the destination, both included. Empty when there is no path.
    std::vector<int> Find(const Request& request);

private:
    static constexpr unsigned CostPerStep = 32, CrowdingCost = 64;
    // One step raises the estimate by less than this, so the ring never overtakes itself.
    static constexpr unsigned RingSize = 16;
    static_assert((Cost_NoGround + CrowdingCost) / CostPerStep + 2 < RingSize);

    // The cost and the direction are valid only while the search number is the present one.
    struct Node {
        uint32_t cost = 0;
        uint16_t search = 0;
        uint8_t direction = 0; // of the step into the cell
        bool crowded = false;
    };

    struct OpenCell {
        uint16_t column, row;
        uint32_t cost;
    };

    bool Run(const Request& request);
    void Open(CGrid::Place place, uint32_t cost, int direction);
    void Expand(const Request& request, CGrid::Place place, uint32_t cost);
    void ExpandAtEnd(const Request& request, int cell, uint32_t cost);
    // The cost of the way to the cell when the last step is added. Nothing when a way as cheap is known.
    std::optional<uint32_t> Improvement(int cell, uint32_t costBefore) const;
    std::vector<int> Trace(const Request& request) const;

    const CGrid& m_grid;
    std::vector<Node> m_nodes;
    std::vector<int> m_crowdedCells;
    std::array<std::vector<OpenCell>, RingSize> m_ring;
    CGrid::Place m_goal{};
    uint16_t m_search = 0;
};
