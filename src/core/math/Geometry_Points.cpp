/*
 * Joins points into groups by distance, then replaces each group by its average. FindGroups gives
 * every point a group name, and AddGroup turns the names into new entries of `unique` and places
 * in `map`. RemoveDuplicatePoints runs both over all points after emptying the result.
 */
#include "core/math/Geometry.h"

#include "core/base/List.h"

#include <numeric>
#include <vector>

// Merging points that lie close together.

namespace {

// Groups are named by the last point that joined them.
std::vector<int> FindGroups(const List<int>& indices, const List<Vector>& points, float tolerance) {
    std::vector<int> group(indices.count);
    std::iota(group.begin(), group.end(), 0);
    for (int i = 1; i < indices.count; i++) {
        std::vector<bool> joins(i);
        for (int j = 0; j < i; j++) {
            if (magnitudesqr(points[indices[i]] - points[indices[j]]) < tolerance * tolerance)
                joins[group[j]] = true;
        }
        // Joining renames whole groups, so a point can link two that were apart. With a tolerance
        // of 1.5, points at 0 and 2 stay separate until one at 1 puts all three into group 2.
        for (int j = 0; j < i; j++) {
            if (joins[group[j]])
                group[j] = i;
        }
    }
    return group;
}

} // namespace

void AddGroup(const List<int>& indices, const List<Vector>& points, float tolerance, List<Vector>& unique,
              List<int>& map) {
    const std::vector<int> group = FindGroups(indices, points, tolerance);
    std::vector<bool> visited(group.size());
    for (int first = 0; first < indices.count; first++) {
        if (visited[group[first]])
            continue;
        visited[group[first]] = true;
        Vector sum{};
        int members = 0;
        for (int i = first; i < indices.count; i++) {
            if (group[i] != group[first])
                continue;
            sum += points[indices[i]];
            members++;
            map[i] = unique.count;
        }
        unique.Add(sum / static_cast<float>(members));
    }
}

void RemoveDuplicatePoints(const List<Vector>& points, float tolerance, List<Vector>& unique,
                           List<int>& map) {
    List<int> indices;
    indices.allocate(points.count);
    indices.count = points.count;
    std::iota(indices.begin(), indices.end(), 0);

    // AddGroup writes to map by index, so an entry for each point must exist first. The values are
    // overwritten.
    map = indices;
    unique.count = 0;
    unique.EnsureCapacity(points.count);
    AddGroup(indices, points, tolerance, unique, map);
}
