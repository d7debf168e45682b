#pragma once

// The engine bench with the two ways to a model: from the kit's files, and from model text.

#include "engine/backend/BufferPools.h"
#include "engine/models/ModelNodes.h"
#include "engine/models/ModelRegistry.h"
#include "engine/support/EngineBench.h"
#include "engine/support/TestModels.h"

#include <gtest/gtest.h>

#include <cstring>

class ModelBench : public EngineBench {
public:
    explicit ModelBench(std::string_view settings = {})
        : EngineBench(8, 8, settings) {}

    Model* Load(const kit::Model& model) {
        Add(model);
        return FindModel(model.name.c_str());
    }
};

// A copy of the bytes as an open file.
FILE* OpenBytes(std::span<const std::byte> bytes);

// Hands each line to the tree.
void ReadText(MaxTree& tree, std::string_view text);
// A post-processed model with a root of its name and the nodes of the text.
std::unique_ptr<Model> ModelFromText(const std::string& name, const std::string& nodes);

inline size_t CountPools() {
    return ZypDirectX::RequestPoolManager::GetRef().CountPools();
}

inline MdlNodeTriMesh& MeshOf(const Model& model, const char* name = "mesh") {
    return *FindMdlNode(model.m_root, name)->AsMdlNodeTriMesh();
}

// What a vertex holds at that offset of a stream. A mesh from text has everything in one.
template <class T>
T VertexValue(const MdlNodeTriMesh& mesh, int vertex, int stream, int offset) {
    const MeshStream place = mesh.GetStream(mesh.m_streamLayout ? stream : PositionStream);
    const auto pool = ZypDirectX::RequestPoolManager::GetRef().GetContents(place.pool);
    T value;
    std::memcpy(&value, pool.data() + place.offset + vertex * place.vertexSize + offset, sizeof value);
    return value;
}

testing::AssertionResult Near(const Vector& expected, const Vector& actual, float tolerance = 0.003f);
