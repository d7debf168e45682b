#pragma once

// What rooms and props share in the making of their walk meshes.

#include "kit/compilers/Table.h"
#include "kit/formats/ModelNodes.h"
#include "kit/rooms/Ground.h"

namespace kit {

// The row of the table of surfaces that obstacles and the rims of floors get.
constexpr const char* BlockedSurface = "blocked";

// The table of surfaces is all that `rows` must hold.
constexpr const char* SurfaceFile = "surfacematerials.table";
uint32_t FindSurface(const RowNumbers& rows, const SourcePlace& namedAt, const std::string& name);

// Runs the shapes below the statement, and goes around them.
shapes::Obstacle ReadObstacle(shapes::Call& call, shapes::Builder& builder, size_t room = 0);

// Each face has three vertices of its own, in the order of the faces.
WalkMesh WalkMeshOf(const std::vector<shapes::GroundFace>& faces);

} // namespace kit
