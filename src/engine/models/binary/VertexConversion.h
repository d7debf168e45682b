#pragma once

// Fills the buffer pools of a binary model: the console's packed vertices are spread over the four streams of
// VertexLayout.h, in pools that all meshes of the model share, and each mesh gets a pool for its indices.

#include "engine/models/MdlNodeTriMesh.h"

#include <span>
#include <vector>

// A mesh's geometry as the file has it, already checked.
struct StoredMesh {
    MdlNodeTriMesh* node;
    std::span<const std::byte> vertices;
    std::vector<uint16_t> indices;
};

StreamUsage GetStreamUsage(const MdlNodeTriMesh& mesh, int stream);

// The size of one of the mesh's vertices in a stream, and in the file.
int GetPcSize(const MdlNodeTriMesh& mesh, int stream);
int GetXbSize(const MdlNodeTriMesh& mesh);

// False when a pool can't be had. Those that were made belong to the model and its meshes either way.
bool FillPools(Model& model, std::span<const StoredMesh> meshes);
