// The search for paths on a grid of 256 x 256 hexagons, against Boost.Graph's A* with the same costs and the
// same estimate. Boost gets its fastest graph, built beforehand, and keeps its maps between searches.

#include "bench/Measure.h"
#include "game/world/paths/GridSearch.h"

#include <boost/graph/astar_search.hpp>
#include <boost/graph/compressed_sparse_row_graph.hpp>
#include <random>

namespace {

constexpr int Side = 256, Walls = 260, Puddles = 200, Journeys = 100;

struct Journey {
    int from, to;
};

// Straight walls and dear stretches lie all over the grid.
CGrid MakeGrid(std::mt19937& random) {
    CGrid grid({}, 1, Side, std::vector<uint8_t>(Side * Side));
    // The dear stretches come after the walls and set the cost of their cells anew, so one that
    // crosses a wall opens a gap in it.
    for (int i = 0; i < Walls + Puddles; ++i) {
        int cell = static_cast<int>(random() % grid.GetCellCount());
        const int direction = static_cast<int>(random() % CGrid::Directions);
        // Between 8 and 39 cells long.
        for (auto length = 8 + random() % 32; length > 0; --length) {
            grid.SetCost(cell, i < Walls ? Cost_Blocked : Cost_NearWall);
            cell = grid.GetNeighbourOfCell(cell, direction);
        }
    }
    return grid;
}

class OurSearch {
public:
    explicit OurSearch(const CGrid& grid) : m_grid(grid), m_search(grid) {}

    // 0 when there is no path.
    unsigned CostOf(Journey journey) {
        const std::vector<int> cells =
            m_search.Find({journey.from, journey.to, Cost_Dearest, UINT32_MAX, [](int, int) { return true; }});
        unsigned cost = 0;
        // Starts at 1 because a step costs what the entered cell asks, and the first cell isn't
        // entered. A path a, b, c costs the steps into b and c, the same sum that Boost gets from
        // its edges.
        for (size_t i = 1; i < cells.size(); ++i)
            cost += GridSearch::CostOfStep(m_grid.GetCost(cells[i]));
        return cost;
    }

private:
    const CGrid& m_grid;
    GridSearch m_search;
};

class BoostSearch {
public:
    explicit BoostSearch(const CGrid& grid) : m_grid(grid), m_graph(MakeGraph(grid)) {}

    // Gives the same cost as OurSearch::CostOf, 0 without a path included, so that the two can be
    // compared.
    unsigned CostOf(Journey journey) {
        const CGrid::Place goal = m_grid.PlaceOf(journey.to);
        // The bare number of steps. A* finds the cheapest path as long as the estimate isn't above
        // the real cost, so no step may cost less than 1.
        const auto estimate = [&](Vertex cell) { return unsigned(CGrid::StepsBetween(m_grid.PlaceOf(int(cell)), goal)); };
        try {
            // The maps are members, which spares an allocation for each search. Boost fills them
            // anew at the start, so nothing is left over from the journey before.
            boost::astar_search(m_graph, Vertex(journey.from), estimate,
                                boost::visitor(StopAt{{}, Vertex(journey.to)})
                                    .weight_map(boost::get(&Step::cost, m_graph))
                                    .predecessor_map(m_predecessors.data())
                                    .distance_map(m_distances.data())
                                    .rank_map(m_ranks.data())
                                    .color_map(m_colors.data()));
        } catch (const Arrived&) {
            // The goal has just been taken from the queue, so its distance is final.
            return m_distances[journey.to];
        }
        return 0;
    }

private:
    struct Step {
        unsigned cost;
    };
    using Vertex = uint32_t;
    using Graph = boost::compressed_sparse_row_graph<boost::directedS, boost::no_property, Step,
                                                     boost::no_property, Vertex, uint32_t>;

    // An exception is Boost's way to end a search early.
    struct Arrived {};
    struct StopAt : boost::default_astar_visitor {
        // Called when a vertex leaves the queue, not when it is first seen; stopping at first
        // sight could give a path that isn't the cheapest.
        void examine_vertex(Vertex vertex, const Graph&) const {
            if (vertex == goal)
                throw Arrived();
        }
        Vertex goal;
    };

    static Graph MakeGraph(const CGrid& grid) {
        std::vector<std::pair<Vertex, Vertex>> edges;
        std::vector<Step> steps;
        // The edges must be in the order of their source cells, as edges_are_sorted promises, and
        // the outer loop sees to that. Steps and edges grow together, so that each cost belongs to
        // the edge of the same index. Blocked cells get no edges leading into them; those leading
        // out do no harm, as no journey starts there.
        for (int cell = 0; cell < grid.GetCellCount(); ++cell)
            for (int direction = 0; direction < CGrid::Directions; ++direction)
                if (const int next = grid.GetNeighbourOfCell(cell, direction); grid.GetCost(next) <= Cost_Dearest) {
                    edges.emplace_back(cell, next);
                    steps.push_back({GridSearch::CostOfStep(grid.GetCost(next))});
                }
        return Graph(boost::edges_are_sorted, edges.begin(), edges.end(), steps.begin(), grid.GetCellCount());
    }

    const CGrid& m_grid;
    Graph m_graph;
    std::vector<Vertex> m_predecessors = std::vector<Vertex>(Side * Side);
    // The ranks are a copy of the distances, so the distances must be declared first. The sizes
    // assume a grid of Side x Side cells.
    std::vector<unsigned> m_distances = std::vector<unsigned>(Side * Side), m_ranks = m_distances;
    std::vector<boost::default_color_type> m_colors = std::vector<boost::default_color_type>(Side * Side);
};

} // namespace

MEASURE(Paths) {
    std::mt19937 random(1);
    const CGrid grid = MakeGrid(random);
    OurSearch ours(grid);
    BoostSearch theirs(grid);

    std::vector<Journey> journeys;
    const auto anyCell = [&] { return static_cast<int>(random() % grid.GetCellCount()); };
    // Draws again until there are 100 journeys with both ends on cells that can be entered. A
    // journey without a path still counts, since both searches give 0 for it.
    while (journeys.size() < Journeys) {
        const Journey journey{anyCell(), anyCell()};
        if (grid.GetCost(journey.from) > Cost_Dearest || grid.GetCost(journey.to) > Cost_Dearest)
            continue;
        if (ours.CostOf(journey) != theirs.CostOf(journey))
            throw std::runtime_error("The two searches disagree on the cost of a path");
        journeys.push_back(journey);
    }

    // Works for both types of search. They are taken by reference, so each keeps its storage from
    // one round to the next.
    const auto travel = [&journeys](auto& search) {
        return [&] {
            for (const Journey journey : journeys)
                search.CostOf(journey);
        };
    };
    Compare({.what = "100 searches for a path on a grid of 256 x 256 cells",
             .against = "Boost.Graph's A* on the same grid",
             .ours = travel(ours),
             .theirs = travel(theirs),
             .aim = 3,
             .processorTime = true});
}
