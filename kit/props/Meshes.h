#pragma once

// Gathers the triangles of shapes into few meshes of a model: one for each material and glow.

#include "kit/compilers/Materials.h"
#include "kit/formats/Model.h"
#include "kit/shapes/Builder.h"

namespace kit {

// The places of each triangle's corners in a lightmap. A triangle that has none is left out.
using LightmapCorners = std::vector<std::optional<std::array<Vec2, 3>>>;

class MeshGatherer {
public:
    // The meshes will lie in the space of a node that stands at `origin`.
    explicit MeshGatherer(Job& job, const Placement& origin = {});

    // The piece is lit while the game runs, and shines by its trait `glow`. Its vertices become the last of
    // the mesh that is given back.
    ModelMesh& Add(const shapes::Piece& piece);
    void Add(const shapes::Piece& piece, const std::string& lightmap, const LightmapCorners& corners);

    std::vector<ModelMesh> Take() { return std::move(m_meshes); }

private:
    ModelMesh& MeshFor(const shapes::Piece& piece, const std::string& lightmap, Vec3 glow);
    void AddVertex(ModelMesh& mesh, const shapes::Vertex& vertex) const;

    MaterialBook m_materials;
    Placement m_toNode;
    std::vector<ModelMesh> m_meshes;
};

} // namespace kit
