/*
 * Turns the bytes of a walk mesh into tables whose indices are known to be in range. ReadWalkMesh
 * compares the signature of the wanted kind, then reads three counts and the three tables in the
 * order of those counts. The tables are checked only once all are read, because faces point into
 * both the vertices and the water heights.
 */
#include "game/world/ground/WalkMeshFile.h"

#include "platform/ByteReader.h"

#include <algorithm>

namespace {

template <class T>
std::vector<T> ReadTable(ByteReader& file, uint32_t count) {
    // The division can't overflow as a product could, and testing before the allocation keeps a
    // false count from claiming memory.
    if (count > file.Left() / sizeof(T)) {
        file.Fail();
        return {};
    }
    std::vector<T> table(count);
    for (T& entry : table)
        entry = file.Read<T>();
    return table;
}

bool IsCoordinate(float value) {
    return std::abs(value) <= WorldLimit;
}

bool IsSound(const WalkMeshData& mesh) {
    const auto isSoundFace = [&](const WalkMeshData::Face& face) {
        // Signed sizes let -1 compare correctly: with no water heights, only NoWater passes.
        return std::ranges::max(face.vertices) < mesh.vertices.size() && face.row <= WalkMeshData::LastRow &&
               face.water >= WalkMeshData::NoWater && face.water < std::ssize(mesh.waterHeights);
    };
    return std::ranges::all_of(mesh.vertices, IsInWorld) && std::ranges::all_of(mesh.faces, isSoundFace) &&
           std::ranges::all_of(mesh.waterHeights, IsCoordinate);
}

} // namespace

std::optional<WalkMeshData> ReadWalkMesh(ByteReader file, WalkMeshKind kind) {
    const std::string_view signature = kind == WalkMeshKind::Room ? "WOK V1.0" : "PWK v1.0";
    if (file.Text(signature.size()) != signature)
        return std::nullopt;

    const auto [vertexCount, faceCount, waterCount] = file.Read<std::array<uint32_t, 3>>();
    WalkMeshData mesh;
    mesh.vertices = ReadTable<Vector>(file, vertexCount);
    mesh.faces = ReadTable<WalkMeshData::Face>(file, faceCount);
    mesh.waterHeights = ReadTable<float>(file, waterCount);
    if (!file.Ok() || !IsSound(mesh))
        return std::nullopt;
    return mesh;
}

bool IsInWorld(const Vector& point) {
    return IsCoordinate(point.x) && IsCoordinate(point.y) && IsCoordinate(point.z);
}
