#pragma once

// The positions and normals of a mesh, and its indices, each locked for as long as the object lives.

#include "engine/models/MdlNodeTriMesh.h"

#include <cstddef>
#include <cstring>
#include <span>

class MeshVertices {
public:
    enum class Access { Read, Write };

    explicit MeshVertices(const MdlNodeTriMesh& mesh, Access access = Access::Read);
    ~MeshVertices();

    MeshVertices(const MeshVertices&) = delete;
    MeshVertices& operator=(const MeshVertices&) = delete;

    // 0 for a mesh that has no vertices in a pool, such as a weapon trail.
    int Count() const { return m_count; }

    Vector Position(int vertex) const { return Get<Vector>(vertex, m_mesh.m_offsets.position); }
    Vector Normal(int vertex) const { return Get<Vector>(vertex, m_mesh.m_offsets.normal); }

    // A component of stream 0 by its offset in the vertex.
    template <class T>
    T Get(int vertex, int offset) const {
        T value;
        std::memcpy(&value, m_bytes + vertex * m_stride + offset, sizeof value);
        return value;
    }

    template <class T>
    void Set(int vertex, int offset, const T& value) {
        std::memcpy(m_bytes + vertex * m_stride + offset, &value, sizeof value);
    }

private:
    const MdlNodeTriMesh& m_mesh;
    uint32_t m_pool = NoModelPool;
    std::byte* m_bytes = nullptr;
    ptrdiff_t m_stride = 0;
    int m_count = 0;
};

class MeshIndices {
public:
    explicit MeshIndices(const MdlNodeTriMesh& mesh);
    ~MeshIndices();

    MeshIndices(const MeshIndices&) = delete;
    MeshIndices& operator=(const MeshIndices&) = delete;

    std::span<const uint16_t> All() const { return m_indices; }

private:
    uint32_t m_pool;
    std::span<const uint16_t> m_indices;
};
