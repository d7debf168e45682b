/*
 * Builds flat grids, squares and boxes as indexed triangle meshes. All of them go through
 * AppendGrid, which adds to whatever the mesh already holds, so a box is six grids of one cell in
 * a single mesh.
 */
#include "kit/formats/ModelNodes.h"

namespace kit {

namespace {

// Needs at least one column and one row, as it divides by both. Neighbouring cells share their
// vertices.
void AppendGrid(ModelMesh& mesh, Vec3 origin, Vec3 across, Vec3 along, int columns, int rows) {
    const int first = static_cast<int>(mesh.positions.size());
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column) {
            const Vec2 place{static_cast<float>(column) / columns, static_cast<float>(row) / rows};
            mesh.positions.push_back(origin + across * place.x + along * place.y);
            mesh.texCoords[0].push_back(place);
        }
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            // With 2 columns, the first cell has near 0 and far 3 and gives the triangles 0 1 4
            // and 0 4 3. Both face the way of across x along.
            const int near = first + row * (columns + 1) + column, far = near + columns + 1;
            for (const int vertex : {near, near + 1, far + 1, near, far + 1, far})
                mesh.indices.push_back(static_cast<uint16_t>(vertex));
        }
}

} // namespace

ModelMesh GridMesh(Vec3 origin, Vec3 across, Vec3 along, int columns, int rows, int32_t material) {
    ModelMesh mesh{.material = material};
    AppendGrid(mesh, origin, across, along, columns, rows);
    return mesh;
}

ModelMesh QuadMesh(float halfSide, int32_t material) {
    return GridMesh({-halfSide, -halfSide, 0}, {2 * halfSide, 0, 0}, {0, 2 * halfSide, 0}, 1, 1, material);
}

ModelMesh BoxMesh(Vec3 min, Vec3 max, int32_t material) {
    const Vec3 x{max.x - min.x, 0, 0}, y{0, max.y - min.y, 0}, z{0, 0, max.z - min.z};
    // The two directions of each side are chosen so that across x along points out of the box.
    const std::array<Vec3, 3> sides[] = {{min, x, z},      {min + x, y, z}, {min + x + y, -x, z},
                                         {min + y, -y, z}, {min + z, x, y}, {min + y, x, -y}};
    ModelMesh mesh{.material = material};
    for (const auto& [origin, across, along] : sides)
        AppendGrid(mesh, origin, across, along, 1, 1);
    return mesh;
}

} // namespace kit
