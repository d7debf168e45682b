/*
 * Turns a cloth into its node fields: the common mesh part first, then what the simulation needs.
 * WriteContent rejects unfit cloths, has WriteMeshFields check and write the mesh, and appends the
 * rest in a fixed order. The helpers that walk the triangles index positions without a check of
 * their own, so they have to run after WriteMeshFields, whose CheckMesh throws for indices out of
 * range. Arrays go into the shared image, and the fields hold where they lie.
 */
#include "kit/formats/model/Meshes.h"

#include <set>
#include <stdexcept>

namespace kit::model {

namespace {

constexpr float ShortestEdge = 0.001f;
constexpr float SamePlace = 0.1f;

struct Constraint {
    int32_t a, b;
    float length;
};

// An edge with one pinned end is fixed, and names that end first; an edge between two pins needs nothing.
void GatherConstraints(const Cloth& cloth, std::vector<Constraint>& fixed, std::vector<Constraint>& movable) {
    const std::set<uint16_t> pinned(cloth.pinned.begin(), cloth.pinned.end());
    std::set<std::pair<uint16_t, uint16_t>> seen;
    for (const Triangle& triangle : TrianglesOf(cloth.mesh))
        for (int corner = 0; corner < 3; ++corner) {
            uint16_t a = triangle[corner], b = triangle[(corner + 1) % 3];
            if (pinned.contains(b))
                std::swap(a, b);
            // Two neighbouring faces share an edge, and the sorted pair lets only the first of
            // them add it. Equal corners can come from a strip that repeats an index. If b is
            // still pinned after the swap, both ends are.
            if (a == b || pinned.contains(b) || !seen.insert(std::minmax(a, b)).second)
                continue;
            const float length = Length(cloth.mesh.positions[a] - cloth.mesh.positions[b]);
            (pinned.contains(a) ? fixed : movable).push_back({a, b, std::max(length, ShortestEdge)});
        }
}

void WritePins(NodeOutput& out, const Cloth& cloth) {
    const TreeNode& node = out.tree[out.index];
    const TreeNode& carrier =
        out.tree[cloth.pinnedTo.empty() ? std::max(node.parent, 0) : out.tree.IndexOf(cloth.pinnedTo)];
    // Pins are stored in the frame of the carrier, not of the cloth. With the cloth at (0, 0, 2)
    // and the carrier at (0, 0, 5), neither rotated, vertex (1, 0, 0) becomes (1, 0, -3).
    const Placement clothToCarrier = Inverse(carrier.world) * node.world;
    Record pins;
    for (const uint16_t vertex : cloth.pinned) {
        pins.U32(vertex);
        pins.Vector(clothToCarrier * cloth.mesh.positions.at(vertex)).Name(carrier.source->name);
    }
    Image::List(out.fields, out.image.Array(pins.Take()), cloth.pinned.size());
}

void WriteFacesOfVertices(NodeOutput& out, const ModelMesh& mesh) {
    std::vector<std::vector<int32_t>> facesOfVertex(mesh.positions.size());
    // Faces are numbered in the order of TrianglesOf, which WriteFaces follows too, so these
    // numbers fit the faces stored with the mesh.
    int32_t face = 0;
    for (const Triangle& triangle : TrianglesOf(mesh)) {
        for (const uint16_t vertex : triangle)
            facesOfVertex[vertex].push_back(face);
        ++face;
    }
    Record lists;
    for (const std::vector<int32_t>& faces : facesOfVertex)
        out.image.List(lists, faces);
    Image::List(out.fields, out.image.Array(lists.Take()), facesOfVertex.size());
}

// Each vertex with the next two of the first face that holds it.
std::vector<std::array<int32_t, 3>> NormalTriples(const ModelMesh& mesh) {
    std::vector<std::array<int32_t, 3>> triples;
    std::set<uint16_t> seen;
    for (const Triangle& triangle : TrianglesOf(mesh))
        for (int corner = 0; corner < 3; ++corner)
            if (seen.insert(triangle[corner]).second)
                triples.push_back({triangle[corner], triangle[(corner + 1) % 3], triangle[(corner + 2) % 3]});
    return triples;
}

std::vector<int32_t> UniqueVertices(const std::vector<Vec3>& positions) {
    std::vector<int32_t> unique;
    for (int32_t vertex = 0; vertex < std::ssize(positions); ++vertex)
        if (std::ranges::none_of(unique, [&](int32_t other) {
                return Length(positions[other] - positions[vertex]) < SamePlace;
            }))
            unique.push_back(vertex);
    return unique;
}

} // namespace

NodeType WriteContent(NodeOutput& out, const Cloth& cloth) {
    const std::vector<Vec3>& positions = cloth.mesh.positions;
    if (positions.empty() || !cloth.mesh.hittable || !cloth.mesh.weights.empty())
        throw std::invalid_argument("a cloth needs vertices and faces, and has no bones");
    const Vec3 average = AverageOf(positions);
    // The vertex nearest to the average, stored below by its index. Its distance from the average
    // is added to the radius, so that a sphere of that size around this vertex holds all the
    // others.
    const auto center =
        std::ranges::min_element(positions, {}, [&](Vec3 point) { return Length(point - average); });
    WriteMeshFields(out, cloth.mesh,
                    {.radius = RadiusAround(average, positions) + Length(*center - average)});

    std::vector<Constraint> fixed, movable;
    GatherConstraints(cloth, fixed, movable);

    Record& fields = out.fields;
    fields.F32(cloth.friction);
    fields.Vector(cloth.gravity);
    out.image.List(fields, movable);
    WritePins(out, cloth);
    out.image.List(fields, fixed);
    out.image.NameList(fields, cloth.colliders);
    WriteFacesOfVertices(out, cloth.mesh);
    fields.U32(cloth.accuracy).F32(cloth.windMultiplier).U32(center - positions.begin());
    out.image.List(fields, NormalTriples(cloth.mesh));
    out.image.List(fields, std::vector<Vec3>(positions.size())); // room for the simulation
    fields.U32(out.image.Array(positions));
    out.image.List(fields, UniqueVertices(positions));
    fields.Zeros(8);
    return NodeType::Cloth;
}

} // namespace kit::model
