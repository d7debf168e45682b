#pragma once

// The record that all kinds of mesh begin with.

#include "kit/formats/model/MeshGeometry.h"
#include "kit/formats/model/Records.h"

namespace kit::model {

struct SkinnedVertex {
    std::array<float, 4> weights{};
    std::array<int16_t, 4> registers{};
};

// What a kind of mesh adds or does otherwise.
struct MeshExtras {
    bool drawn = true; // false: the positions give only the faces and the bounds
    size_t vertexCountWhenNotDrawn = 0;
    std::vector<int32_t> surfaces{0};
    std::vector<SkinnedVertex> skin{};
    std::optional<float> radius{};
};

void WriteMeshFields(NodeOutput& out, ModelMesh mesh, const MeshExtras& extras = {});

} // namespace kit::model
