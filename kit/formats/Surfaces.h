#pragma once

// The game's walk meshes: the ground of a room (.wok), and what a placeable puts in the way (.pwk).
//
//     8 bytes      "WOK V1.0" or "PWK v1.0"
//     3 x u32      the counts of vertices, faces and waters
//     each vertex  3 x f32
//     each face    3 x u32 vertex, u32 row of the table of surfaces, i32 water or -1
//     each water   f32 height

#include "kit/Bytes.h"
#include "kit/formats/ModelNodes.h"

namespace kit {

enum class SurfacesOf { Room, Placeable };

// Vertices at one place become one, so that faces which meet are known as neighbours.
Bytes WriteSurfaces(const WalkMesh& mesh, SurfacesOf owner);

} // namespace kit
