/*
 * Links the ground of a place to its surface table, its obstacles and the meshes for walking. The
 * functions share no state.
 */
#include "kit/rooms/WalkMeshes.h"

#include "kit/props/Meshes.h"

namespace kit {

uint32_t FindSurface(const RowNumbers& rows, const SourcePlace& namedAt, const std::string& name) {
    return static_cast<uint32_t>(rows.Find(namedAt, "surfacematerials", name));
}

shapes::Obstacle ReadObstacle(shapes::Call& call, shapes::Builder& builder, size_t room) {
    // Pieces added from here on are those of this statement's children, and only they shape the
    // obstacle.
    const size_t before = builder.Pieces().size();
    call.RunChildren();
    auto obstacle =
        shapes::ObstacleAround(std::span(builder.Pieces()).subspan(before), call.Placement(), room);
    if (obstacle.outline.empty())
        call.Source().Fail("nothing below \"solid\" is in a walker's way");
    return obstacle;
}

WalkMesh WalkMeshOf(const std::vector<shapes::GroundFace>& faces) {
    // Each face takes three corners of its own, so 10922 faces are the most: they need 32766.
    if (3 * faces.size() > INT16_MAX)
        throw std::invalid_argument("the ground has too many faces for one room");
    WalkMesh mesh{.surfaces = {}};
    for (const shapes::GroundFace& face : faces) {
        for (const Vec3& corner : face.corners) {
            // Corners are not shared between faces, so the indices simply count up.
            mesh.indices.push_back(static_cast<uint16_t>(mesh.positions.size()));
            mesh.positions.push_back(corner);
        }
        mesh.surfaces.push_back(static_cast<int32_t>(face.surface));
    }
    return mesh;
}

} // namespace kit
