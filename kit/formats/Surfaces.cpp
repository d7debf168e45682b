/*
 * Flattens a walk mesh into a header, a list of distinct points and a list of faces. Vertices and
 * faces grow in separate writers, because the header needs the number of distinct points, which is
 * known only after the last face.
 */
#include "kit/formats/Surfaces.h"

namespace kit {

Bytes WriteSurfaces(const WalkMesh& mesh, SurfacesOf owner) {
    constexpr int32_t NoWater = -1;
    const size_t faceCount = mesh.indices.size() / 3;
    std::map<Vec3, size_t> numbers;
    ByteWriter vertices, faces;
    for (size_t face = 0; face < faceCount; ++face) {
        for (size_t k = 0; k < 3; ++k) {
            const Vec3 point = mesh.positions.at(mesh.indices[3 * face + k]);
            // A new point gets the count so far as its number, which is also its place among the
            // written vertices.
            const auto [entry, isNew] = numbers.try_emplace(point, numbers.size());
            if (isNew)
                vertices.F32(point.x).F32(point.y).F32(point.z);
            faces.U32(entry->second);
        }
        // A mesh with a single surface uses it for all faces.
        faces.U32(mesh.surfaces.at(mesh.surfaces.size() == 1 ? 0 : face)).Number(NoWater);
    }
    ByteWriter file;
    file.Text(owner == SurfacesOf::Room ? "WOK V1.0" : "PWK v1.0").U32(numbers.size()).U32(faceCount).U32(0);
    return file.Append(vertices.Take()).Append(faces.Take()).Take();
}

} // namespace kit
