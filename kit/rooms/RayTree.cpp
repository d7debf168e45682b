/*
 * Sorts triangles into a tree of boxes and follows rays through it. The constructor makes one node
 * of all faces, and Split divides it again and again where a ray should cost least, reordering the
 * faces so that each leaf owns an unbroken run of them. Every face therefore carries the index it
 * was given with, which is what a hit reports. Nearest and Blocks both go through Trace, which
 * changes nothing in the tree.
 */
#include "kit/rooms/RayTree.h"

#include <span>

namespace kit::shapes {

namespace {

constexpr uint32_t LeafFaces = 4;
constexpr int Deepest = 60;
constexpr int Bins = 12;
// Larger than any real distance or cost, so it loses every comparison with one.
constexpr float Missed = 1e30f;

// Faces that would go to one side of a split. A ray's cost there grows with their count and their box.
struct Bin {
    Bounds box;
    int faces = 0;

    void Add(const Bin& other) {
        box = {Lowest(box.min, other.box.min), Highest(box.max, other.box.max)};
        faces += other.faces;
    }
    // The products add up to half the surface of the box: 3 faces in a box of 2 by 1 by 4 cost 3 *
    // (2 + 4 + 8) = 42. An empty side costs so much that no cut leaving one is ever chosen.
    float Cost() const {
        const Vec3 size = box.Size();
        return faces == 0 ? Missed : static_cast<float>(faces) * Dot(size, {size.y, size.z, size.x});
    }
};

// How far the ray runs until it enters the box.
inline float Entry(const Bounds& box, Vec3 from, Vec3 inverse, float reach) {
    const Vec3 a = (box.min - from) * inverse, b = (box.max - from) * inverse;
    const Vec3 in = Lowest(a, b), out = Highest(a, b);
    // A ray that starts inside the box enters it at 0.
    const float entry = std::max(std::max(in.x, in.y), std::max(in.z, 0.0f));
    return entry <= std::min(std::min(out.x, out.y), std::min(out.z, reach)) ? entry : Missed;
}

} // namespace

void RayTree::Face::AddTo(Bounds& box) const {
    for (const Vec3& point : {corner, corner + toSecond, corner + toThird})
        box.Add(point);
}

// Solves for the distance and the weights of two corners at once, and gives up as soon as one is
// out of range. With weights 0.2 and 0.3 the first corner has the remaining 0.5.
inline std::optional<RayTree::Hit> RayTree::Face::Meet(Vec3 from, Vec3 direction, float reach) const {
    const Vec3 p = Cross(direction, toThird), offset = from - corner;
    const float determinant = Dot(toSecond, p);
    // The ray runs along the plane of the triangle, or the triangle has no area.
    if (determinant == 0)
        return std::nullopt;
    const float inverse = 1 / determinant, u = Dot(offset, p) * inverse;
    if (u < 0 || u > 1)
        return std::nullopt;
    const Vec3 q = Cross(offset, toSecond);
    const float v = Dot(direction, q) * inverse, distance = Dot(toThird, q) * inverse;
    // Both ends are left out, so a surface exactly at the start or at the full reach is not hit.
    if (v < 0 || u + v > 1 || distance <= 0 || distance >= reach)
        return std::nullopt;
    return Hit{index, distance, {u, v}, determinant < 0};
}

RayTree::RayTree(const std::vector<std::array<Vec3, 3>>& triangles) {
    for (const auto& [a, b, c] : triangles)
        m_faces.push_back({a, b - a, c - a, static_cast<uint32_t>(m_faces.size())});
    m_nodes.push_back({{}, 0, static_cast<uint32_t>(m_faces.size())});
    Split(0, 0);
}

void RayTree::Split(uint32_t node, int depth) {
    // This view stays good because faces are only reordered from here on. The list of nodes does
    // grow, so nodes are reached by index each time.
    const auto faces = std::span(m_faces).subspan(m_nodes[node].first, m_nodes[node].faces);
    Bounds middles;
    for (const Face& face : faces) {
        face.AddTo(m_nodes[node].box);
        middles.Add(face.Middle());
    }
    if (faces.size() <= LeafFaces || depth == Deepest)
        return;

    const auto binOf = [&](const Face& face, int axis) {
        // The small addend prevents a division by zero when all middles share a coordinate.
        // Together with the 0.01 it keeps the last face in range: at 10 of 10 metres, 0.9999 *
        // 11.99 falls into bin 11.
        return static_cast<int>((face.Middle() - middles.min)[axis] / (middles.Size()[axis] + 1e-3f) *
                                (Bins - 0.01f));
    };
    float bestCost = Missed;
    int bestAxis = 0, bestBin = 0;
    for (int axis = 0; axis < 3; ++axis) {
        std::array<Bin, Bins> bins;
        for (const Face& face : faces) {
            Bin& bin = bins[binOf(face, axis)];
            face.AddTo(bin.box);
            ++bin.faces;
        }
        for (int cut = 1; cut < Bins; ++cut) {
            Bin below, above;
            for (int i = 0; i < Bins; ++i)
                (i < cut ? below : above).Add(bins[i]);
            if (const float cost = below.Cost() + above.Cost(); cost < bestCost)
                bestCost = cost, bestAxis = axis, bestBin = cut;
        }
    }
    // All middles share one bin on each axis. The node stays a leaf, even with more faces than
    // usual.
    if (bestCost == Missed)
        return;

    const auto isBelow = [&](const Face& face) { return binOf(face, bestAxis) < bestBin; };
    // Keeping the order within each side makes the tree the same for the same triangles.
    const auto below =
        static_cast<uint32_t>(std::stable_partition(faces.begin(), faces.end(), isBelow) - faces.begin());
    // A copy, since the two nodes added below may move the list. The children are added as a pair,
    // so the second is always found right after the first. Neither is empty, which matters because
    // 0 faces marks a node with children.
    const Node whole = m_nodes[node];
    const auto child = static_cast<uint32_t>(m_nodes.size());
    m_nodes[node] = {whole.box, child, 0};
    m_nodes.push_back({{}, whole.first, below});
    m_nodes.push_back({{}, whole.first + below, whole.faces - below});
    Split(child, depth + 1);
    Split(child + 1, depth + 1);
}

std::optional<RayTree::Hit> RayTree::Trace(Vec3 from, Vec3 direction, float reach, bool anyWillDo) const {
    // The root would have 0 faces here, and be taken for a node with children that do not exist.
    if (m_faces.empty())
        return std::nullopt;
    const auto invert = [](float x) { return 1 / (std::abs(x) < 1e-9f ? 1e-9f : x); };
    const Vec3 inverse{invert(direction.x), invert(direction.y), invert(direction.z)};

    struct Waiting {
        uint32_t node;
        float entry;
    };
    // Each level takes one node off and puts at most two on, so 60 levels leave no more than 61
    // waiting.
    std::array<Waiting, Deepest + 2> stack;
    stack[0] = {0, 0};
    std::optional<Hit> nearest;
    for (size_t waiting = 1; waiting > 0;) {
        const Waiting next = stack[--waiting];
        // Each hit shortens the reach. After one at 4 metres, a box entered at 6 is dropped
        // unopened.
        if (next.entry >= reach)
            continue;
        const Node& node = m_nodes[next.node];
        for (uint32_t i = 0; i < node.faces; ++i)
            if (const auto hit = m_faces[node.first + i].Meet(from, direction, reach)) {
                if (anyWillDo)
                    return hit;
                nearest = hit;
                reach = hit->distance;
            }
        if (node.faces > 0)
            continue;
        const Waiting a{node.first, Entry(m_nodes[node.first].box, from, inverse, reach)};
        const Waiting b{node.first + 1, Entry(m_nodes[node.first + 1].box, from, inverse, reach)};
        // The farther child goes in first, so the nearer is opened next and can shorten the reach
        // early. A missed child is written too, but the count does not move and its slot is used
        // again.
        stack[waiting] = a.entry < b.entry ? b : a;
        waiting += stack[waiting].entry != Missed;
        stack[waiting] = a.entry < b.entry ? a : b;
        waiting += stack[waiting].entry != Missed;
    }
    return nearest;
}

std::optional<RayTree::Hit> RayTree::Nearest(Vec3 from, Vec3 direction, float reach) const {
    return Trace(from, direction, reach, false);
}

bool RayTree::Blocks(Vec3 from, Vec3 to) const {
    return Trace(from, Unit(to - from), Length(to - from), true).has_value();
}

} // namespace kit::shapes
