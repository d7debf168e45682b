/*
 * Checks meshes and derives triangles, normals, tangent directions, shadow fins and extents from
 * them. TrianglesOf hides the difference between a list and a strip, and the normals, tangents and
 * fins are built on its result. The derivations index the vertex lists unchecked, so a mesh has to
 * pass CheckMesh first. TangentBases also needs a normal and a first texture coordinate for each
 * vertex. No state is kept between calls.
 */
#include "kit/formats/model/MeshGeometry.h"

#include <stdexcept>

namespace kit::model {

// An empty list means that the mesh lacks that part, so only filled lists must match the
// positions. A strip may have any number of indices; with fewer than three it gives no triangle.
void CheckMesh(const ModelMesh& mesh) {
    const size_t count = mesh.positions.size();
    if (count > INT16_MAX)
        throw std::invalid_argument("a mesh has more than 32,767 vertices");
    for (const size_t size : {mesh.normals.size(), mesh.colors.size(), mesh.alphas.size(),
                              mesh.weights.size(), mesh.texCoords[0].size(), mesh.texCoords[1].size(),
                              mesh.texCoords[2].size(), mesh.texCoords[3].size()})
        if (size != 0 && size != count)
            throw std::invalid_argument("the vertex lists of a mesh differ in length");
    if (std::ranges::any_of(mesh.indices, [&](uint16_t index) { return index >= count; }) ||
        (!mesh.strip && mesh.indices.size() % 3 != 0))
        throw std::invalid_argument("the indices of a mesh don't make triangles of its vertices");
}

std::vector<Triangle> TrianglesOf(const ModelMesh& mesh) {
    std::vector<Triangle> triangles;
    for (size_t first = 0; first + 3 <= mesh.indices.size(); first += mesh.strip ? 1 : 3) {
        Triangle triangle{mesh.indices[first], mesh.indices[first + 1], mesh.indices[first + 2]};
        // Every other triangle of a strip runs the other way round. The strip 0, 1, 2, 3 gives {0,
        // 1, 2} and {1, 3, 2}.
        if (mesh.strip && first % 2 == 1)
            std::swap(triangle[1], triangle[2]);
        triangles.push_back(triangle);
    }
    return triangles;
}

Vec3 AreaNormal(const std::vector<Vec3>& positions, const Triangle& triangle) {
    return Cross(positions[triangle[1]] - positions[triangle[0]],
                 positions[triangle[2]] - positions[triangle[0]]);
}

// The face normals are added at their full length, so large faces weigh more than small ones.
// Vertices that share a place but not an index keep separate normals.
std::vector<Vec3> SmoothNormals(const ModelMesh& mesh) {
    std::vector<Vec3> normals(mesh.positions.size());
    for (const Triangle& triangle : TrianglesOf(mesh))
        for (const uint16_t vertex : triangle)
            normals[vertex] += AreaNormal(mesh.positions, triangle);
    std::ranges::transform(normals, normals.begin(), Normalized);
    return normals;
}

std::vector<std::array<Vec3, 3>> TangentBases(const ModelMesh& mesh) {
    std::vector<std::array<Vec3, 3>> bases(mesh.positions.size());
    const std::vector<Vec2>& coords = mesh.texCoords[0];
    for (const auto& [a, b, c] : TrianglesOf(mesh)) {
        const Vec3 edge1 = mesh.positions[b] - mesh.positions[a],
                   edge2 = mesh.positions[c] - mesh.positions[a];
        const Vec2 step1{coords[b].x - coords[a].x, coords[b].y - coords[a].y};
        const Vec2 step2{coords[c].x - coords[a].x, coords[c].y - coords[a].y};
        // Only the sign of the texture area matters, as the sums are normalized later. With step1
        // (-1, 0) and step2 (0, 1) it is -1, which makes the sum for u -edge1, the way u grows.
        const float mirror = step1.x * step2.y < step2.x * step1.y ? -1 : 1;
        for (const uint16_t vertex : {a, b, c}) {
            bases[vertex][0] += (edge1 * step2.y - edge2 * step1.y) * mirror;
            bases[vertex][1] += (edge2 * step1.x - edge1 * step2.x) * mirror;
        }
    }
    for (size_t vertex = 0; vertex < bases.size(); ++vertex) {
        const Vec3 normal = Normalized(mesh.normals[vertex]);
        // A sum over several faces can lean out of the surface, so its part along the normal is
        // taken off. The two directions aren't made square to each other.
        const auto flattened = [&](Vec3 v) { return Normalized(v - normal * Dot(v, normal)); };
        bases[vertex] = {flattened(bases[vertex][0]), flattened(bases[vertex][1]), normal};
    }
    return bases;
}

namespace {

template <class T>
void ToCorners(std::vector<T>& values, const std::vector<Triangle>& triangles) {
    if (values.empty())
        return;
    std::vector<T> corners;
    for (const Triangle& triangle : triangles)
        for (const uint16_t vertex : triangle)
            corners.push_back(values[vertex]);
    values = std::move(corners);
}

// Corners that lie within a tenth of a millimetre count as one, so that seams of the texture are closed too.
Vec3 Rounded(Vec3 point) {
    return {std::round(point.x * 1e4f), std::round(point.y * 1e4f), std::round(point.z * 1e4f)};
}

} // namespace

ModelMesh WithShadowFins(const ModelMesh& mesh) {
    const std::vector<Triangle> triangles = TrianglesOf(mesh);
    ModelMesh flat = mesh;
    ToCorners(flat.positions, triangles);
    ToCorners(flat.colors, triangles);
    ToCorners(flat.alphas, triangles);
    ToCorners(flat.weights, triangles);
    for (std::vector<Vec2>& coords : flat.texCoords)
        ToCorners(coords, triangles);
    flat.strip = false;
    flat.normals.clear();
    flat.indices.clear();
    for (size_t corner = 0; corner < flat.positions.size(); ++corner) {
        flat.normals.push_back(Normalized(AreaNormal(mesh.positions, triangles[corner / 3])));
        flat.indices.push_back(static_cast<uint16_t>(corner));
    }
    // Three vertices per face leave room for 10,922 faces. The check must come before the loop
    // below, whose 16-bit counter would never reach a size above 65,535.
    CheckMesh(flat);

    // The neighbour of a face runs along their common edge in the opposite direction.
    std::multimap<std::pair<Vec3, Vec3>, std::pair<uint16_t, uint16_t>> openEdges;
    for (uint16_t a = 0; a < flat.positions.size(); ++a) {
        const uint16_t b = a % 3 == 2 ? a - 2 : a + 1;
        const Vec3 from = Rounded(flat.positions[a]), to = Rounded(flat.positions[b]);
        if (const auto other = openEdges.find({to, from}); other != openEdges.end()) {
            // The stored edge starts where b lies, hence the swapped names. If edge 1-2 of one
            // face meets edge 3-4 of the next, the quad is {2, 4, 3} and {4, 2, 1}. Erasing the
            // edge keeps a third face from using it again; an edge that finds no partner gets no
            // fin.
            const auto [otherB, otherA] = other->second;
            flat.indices.insert(flat.indices.end(), {otherA, b, a, b, otherA, otherB});
            openEdges.erase(other);
        } else {
            openEdges.insert({{from, to}, {a, b}});
        }
    }
    return flat;
}

// Each point counts once, so the average leans to where the vertices are dense.
Vec3 AverageOf(const std::vector<Vec3>& points) {
    Vec3 sum;
    for (const Vec3 point : points)
        sum += point;
    return points.empty() ? sum : sum * (1.f / points.size());
}

float RadiusAround(Vec3 center, const std::vector<Vec3>& points) {
    float radius = 0;
    for (const Vec3 point : points)
        radius = std::max(radius, Length(point - center));
    return radius;
}

} // namespace kit::model
