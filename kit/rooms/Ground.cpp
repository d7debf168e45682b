/*
 * Cuts floor triangles along the outlines of obstacles and turns the parts into walkable and
 * blocked faces. CutGround sends the plots through Cut once for each obstacle, then Stitch makes
 * their points and edges match exactly, and AddFaces splits them into triangles.
 * AddRimsAndPassages finds neighbours by equal edges, so it relies on Stitch having run. The
 * upright walls of the obstacles come last, so that their edges aren't taken for neighbours of a
 * floor.
 */
#include "kit/rooms/Ground.h"

#include "kit/rooms/Charts.h"
#include "kit/shapes/Shapes.h"

namespace kit::shapes {

namespace {

// Parts that hang higher than this above an obstacle's foot don't widen its outline.
constexpr float Headroom = 1.9f;
constexpr float Step = 0.6f;    // an obstacle blocks floors up to this far below its foot
constexpr float Close = 0.002f; // points nearer than this are one
constexpr float Rim = 0.25f;

using Polygon = std::vector<Vec3>; // convex

// While floors are cut, only the polygon counts. `kind` lends its surface, room and walkability to
// the faces made from it, and its own corners are replaced in AddFaces.
struct Plot {
    Polygon polygon;
    GroundFace kind;
};

std::vector<Vec2> Plan(const Polygon& polygon) {
    std::vector<Vec2> plan;
    for (const Vec3& point : polygon)
        plan.push_back(point.Flat());
    return plan;
}

// What lies to the left of the line. It is empty if nothing does by more than a hair.
Polygon LeftOf(const Polygon& polygon, Vec2 from, Vec2 to) {
    // Points within a hair of the line count as on it. They go to both sides, so no slivers are
    // split off there.
    const auto side = [&](Vec3 point) {
        const float distance = Cross(Unit(to - from), point.Flat() - from);
        return std::abs(distance) < Close ? 0 : distance;
    };
    Polygon left;
    // This holds for an empty polygon too, so Cut can go on with an inside that has vanished.
    if (std::ranges::none_of(polygon, [&](Vec3 point) { return side(point) > 0; }))
        return left;
    for (size_t i = 0; i < polygon.size(); ++i) {
        const Vec3 a = polygon[i], b = polygon[(i + 1) % polygon.size()];
        if (side(a) >= 0)
            left.push_back(a);
        // The edge crosses the line. With 3 on one side and 1 on the other, the new point lies 3 /
        // 4 of the way from a to b, and its height is mixed likewise, so it stays on a sloping
        // floor.
        if (side(a) * side(b) < 0)
            left.push_back(Mix(a, b, side(a) / (side(a) - side(b))));
    }
    return left;
}

void Cut(const Plot& plot, const Obstacle& obstacle, uint32_t blockedSurface, std::vector<Plot>& result) {
    std::vector<Polygon> outside;
    Polygon inside = plot.polygon;
    // Each side of the outline splits off what lies beyond it, and only the rest goes on to the
    // next side. So the parts don't overlap: an outline in the midst of a floor leaves four parts
    // around it if it has four sides. The outer part has to be taken before `inside` shrinks.
    for (size_t i = 0; i < obstacle.outline.size(); ++i) {
        const Vec2 from = obstacle.outline[i], to = obstacle.outline[(i + 1) % obstacle.outline.size()];
        outside.push_back(LeftOf(inside, to, from));
        inside = LeftOf(inside, from, to);
    }
    // An obstacle from 0.5 to 1.2 blocks a floor at 0, as that is above -0.1, but not one at 1.2,
    // level with its top. One whose foot is at 0.7 leaves the floor at 0 free.
    const auto isInTheWay = [&](Vec3 point) {
        return point.z > obstacle.low - Step && point.z < obstacle.high;
    };
    // Keeps the plot in one piece, without the cuts made above, if it is blocked already or the
    // obstacle misses it in plan or in height.
    if (!plot.kind.walkable || std::ranges::none_of(inside, isInTheWay))
        return result.push_back(plot);
    for (Polygon& polygon : outside)
        if (!polygon.empty())
            result.push_back({std::move(polygon), plot.kind});
    result.push_back({std::move(inside), {{}, blockedSurface, plot.kind.room, false}});
}

// Makes near points one, and gives each edge the points of its neighbours that lie on it.
void Stitch(std::vector<Plot>& plots) {
    std::vector<Vec3> points;
    for (Plot& plot : plots)
        for (Vec3& point : plot.polygon) {
            // The first point found stands for all within 4 mm of it. Edges are later compared by
            // exact equality, so the tiniest difference would look like the end of a floor.
            const auto known =
                std::ranges::find_if(points, [&](Vec3 p) { return Length(p - point) < 2 * Close; });
            point = known != points.end() ? *known : points.emplace_back(point);
        }
    for (Plot& plot : plots) {
        Polygon stitched;
        for (size_t i = 0; i < plot.polygon.size(); ++i) {
            const Vec3 from = plot.polygon[i], edge = plot.polygon[(i + 1) % plot.polygon.size()] - from;
            // Sorted by the way along the edge. The start of the edge is among them with a share
            // of 0, while its end is left to the next edge.
            std::map<float, Vec3> onEdge;
            for (const Vec3& point : points) {
                const float share = Dot(point - from, edge) / (Dot(edge, edge) + 1e-12f);
                if (share >= 0 && share < 1 && Length(from + edge * share - point) < 1.5f * Close)
                    onEdge[share] = point;
            }
            for (const auto& [share, point] : onEdge)
                if (std::ranges::count(stitched, point) == 0)
                    stitched.push_back(point);
        }
        plot.polygon = stitched;
    }
}

// A fan around the middle keeps every edge, however many points lie in a line.
void AddFaces(const Plot& plot, std::vector<GroundFace>& faces) {
    const Polygon& polygon = plot.polygon;
    // Leaves out faces without area and those that don't look upwards.
    const auto add = [&](Vec3 a, Vec3 b, Vec3 c) {
        if (AreaNormal({a, b, c}).z > 1e-8f)
            faces.emplace_back(plot.kind).corners = {a, b, c};
    };
    if (polygon.size() == 3)
        return add(polygon[0], polygon[1], polygon[2]);
    Vec3 middle;
    for (const Vec3& point : polygon)
        middle += point * (1.0f / static_cast<float>(polygon.size()));
    for (size_t i = 0; i < polygon.size(); ++i)
        add(polygon[i], polygon[(i + 1) % polygon.size()], middle);
}

// The corners go around the quad, and both triangles keep that direction.
void AddBlocked(Ground& ground, const std::array<Vec3, 4>& quad, uint32_t surface, size_t room) {
    ground.faces.push_back({{quad[0], quad[1], quad[2]}, surface, room, false});
    ground.faces.push_back({{quad[0], quad[2], quad[3]}, surface, room, false});
}

void AddRimsAndPassages(Ground& ground, uint32_t blockedSurface) {
    // Neighbours that are wound the same way run along their common edge in opposite directions,
    // so the other side is found under the reversed pair. The map holds copies of the faces, so
    // rims can be appended during the loop without getting rims of their own.
    std::map<std::pair<Vec3, Vec3>, GroundFace> edges;
    for (const GroundFace& face : ground.faces)
        for (size_t k = 0; k < 3; ++k)
            edges.emplace(std::pair(face.corners[k], face.corners[(k + 1) % 3]), face);
    for (const auto& [edge, face] : edges) {
        const auto& [from, to] = edge;
        if (!face.walkable)
            continue;
        if (const auto other = edges.find({to, from}); other == edges.end()) {
            // The floor lies to the left of its edge, so this points away from it. The rim starts
            // with the edge reversed, which makes it look upwards like the floor.
            const Vec3 out = Unit(Cross(to - from, Up)) * Rim;
            AddBlocked(ground, {to, from, from + out, to + out}, blockedSurface, face.room);
        } else if (other->second.walkable && other->second.room != face.room) {
            ground.passages.emplace(face.room, other->second.room);
        }
    }
}

} // namespace

Obstacle ObstacleAround(std::span<const Piece> pieces, const Frame& frame, size_t room) {
    Bounds box;
    for (const Piece& piece : pieces)
        for (const Vertex& vertex : piece.vertices)
            box.Add(vertex.position);
    // What is sunk below the origin of the frame doesn't lower the foot.
    const float foot = std::max(box.min.z, frame.origin.z);
    std::vector<Vec2> points;
    for (const Piece& piece : pieces)
        for (const Vertex& vertex : piece.vertices)
            if (vertex.position.z < foot + Headroom)
                points.push_back(vertex.position.Flat());
    if (points.empty())
        return {{}, foot, box.max.z, room};

    // A metre wider than the pieces on each side, so that the four square cuts all have something
    // to take away.
    const Vec3 a = box.min - Vec3{1, 1, 0}, b = box.max + Vec3{1, 1, 0};
    Polygon polygon{{a.x, a.y, 0}, {b.x, a.y, 0}, {b.x, b.y, 0}, {a.x, b.y, 0}};
    for (const float degrees : {0.0f, 90.0f, 180.0f, 270.0f, 45.0f, 135.0f, 225.0f, 315.0f}) {
        const float angle = std::atan2(frame.x.y, frame.x.x) + Radians(degrees);
        const Vec2 out{std::cos(angle), std::sin(angle)};
        // A slanting side is moved 6 cm outwards, so it passes a square corner without cutting it,
        // and takes effect only where the shape falls short of the corner by more than that.
        Vec2 farthest = std::ranges::max(points, {}, [&](Vec2 point) { return Dot(point, out); });
        // A corner is only cut off where that is worth the faces.
        if (std::fmod(degrees, 90.0f) != 0)
            farthest = farthest + out * 0.06f;
        // Runs with `out` to its right, so what is kept on the left is the side of the pieces.
        polygon = LeftOf(polygon, farthest, farthest + Vec2{-out.y, out.x});
    }
    return {Plan(polygon), foot, box.max.z, room};
}

Ground CutGround(const std::vector<GroundFace>& floors, const std::vector<Obstacle>& obstacles,
                 uint32_t blockedSurface) {
    std::vector<Plot> plots;
    for (const GroundFace& floor : floors)
        plots.push_back({{floor.corners.begin(), floor.corners.end()}, floor});
    // Every obstacle cuts what the ones before it have left.
    for (const Obstacle& obstacle : obstacles) {
        std::vector<Plot> cut;
        for (const Plot& plot : plots)
            Cut(plot, obstacle, blockedSurface, cut);
        plots = std::move(cut);
    }
    Stitch(plots);

    Ground ground;
    for (const Plot& plot : plots)
        AddFaces(plot, ground.faces);
    AddRimsAndPassages(ground, blockedSurface);
    for (const auto& [outline, low, high, room] : obstacles)
        for (size_t i = 0; i < outline.size(); ++i) {
            const Vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
            // As the outline runs counter-clockwise, this order makes the walls face outwards.
            AddBlocked(ground, {{{a.x, a.y, low}, {b.x, b.y, low}, {b.x, b.y, high}, {a.x, a.y, high}}},
                       blockedSurface, room);
        }
    return ground;
}

} // namespace kit::shapes
