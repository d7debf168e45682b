#pragma once

// The positions and normals of a mesh, and its indices. No pool may be made, resized or deleted while one
// of these views lives. What is written reaches the device when the view ends.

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

    // Needs Access::Write.
    template <class T>
    void Set(int vertex, int offset, const T& value) {
        std::memcpy(m_lockedBytes + vertex * m_stride + offset, &value, sizeof value);
    }

private:
    const MdlNodeTriMesh& m_mesh;
    const std::byte* m_bytes = nullptr;
    uint32_t m_lockedPool = NoModelPool;
    std::byte* m_lockedBytes = nullptr;
    ptrdiff_t m_stride = 0;
    int m_count = 0;
};

class MeshIndices {
public:
    explicit MeshIndices(const MdlNodeTriMesh& mesh);

    std::span<const uint16_t> All() const { return m_indices; }

private:
    std::span<const uint16_t> m_indices;
};
