#pragma once

// What the model writer derives from the vertices and triangles of a mesh.

#include "kit/formats/ModelNodes.h"

namespace kit::model {

using Triangle = std::array<uint16_t, 3>;

// Throws for lists of unequal length, for too many vertices and for an index that names none.
void CheckMesh(const ModelMesh& mesh);

// Of a list or a strip, all wound alike.
std::vector<Triangle> TrianglesOf(const ModelMesh& mesh);

// As long as twice the triangle's area.
Vec3 AreaNormal(const std::vector<Vec3>& positions, const Triangle& triangle);

std::vector<Vec3> SmoothNormals(const ModelMesh& mesh);

// For each vertex: the directions in which u and v grow, and the normal.
std::vector<std::array<Vec3, 3>> TangentBases(const ModelMesh& mesh);

// Each face gets vertices of its own with its flat normal, and each edge between two faces a quad without
// area, which opens when one of them is pushed away from the light.
ModelMesh WithShadowFins(const ModelMesh& mesh);

Vec3 AverageOf(const std::vector<Vec3>& points);
float RadiusAround(Vec3 center, const std::vector<Vec3>& points);

} // namespace kit::model
