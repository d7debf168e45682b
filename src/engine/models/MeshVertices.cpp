/*
 * Opens short-lived views of a mesh's vertices and indices. Reads come from the pool's contents in
 * main memory, while write access also locks the same byte range until the view is destroyed. A
 * view that can't be backed by its pool stays empty.
 */
#include "engine/models/MeshVertices.h"

#include "engine/backend/BufferPools.h"
#include "engine/backend/D3DRender.h"

// Reading goes to the pool's copy in main memory, because ending a lock sends the range to the device again.

namespace {

std::span<const std::byte> ContentsOf(uint32_t pool) {
    return ZypDirectX::RequestPoolManager::GetRef().GetContents(pool);
}

} // namespace

MeshVertices::MeshVertices(const MdlNodeTriMesh& mesh, Access access)
    : m_mesh(mesh) {
    const MeshStream stream = mesh.GetStream(PositionStream);
    const std::span<const std::byte> contents = ContentsOf(stream.pool);
    // Leaves the count at 0, so loops over the vertices do nothing. A stream at byte 64 with 320
    // bytes needs a pool of at least 384.
    if (stream.byteCount == 0 || stream.offset + stream.byteCount > contents.size())
        return;

    m_bytes = contents.data() + stream.offset;
    m_stride = stream.vertexSize;
    m_count = mesh.m_vertexCount;
    if (access == Access::Write) {
        m_lockedPool = stream.pool;
        m_lockedBytes =
            static_cast<std::byte*>(D3DRender::LockPool(stream.pool, stream.offset, stream.byteCount, 0));
    }
}

MeshVertices::~MeshVertices() {
    if (m_lockedBytes)
        D3DRender::UnlockPool(m_lockedPool);
}

MeshIndices::MeshIndices(const MdlNodeTriMesh& mesh) {
    // The pool's size caps the count: a mesh that claims 36 indices over a pool of 60 bytes shows
    // 30.
    const std::span<const std::byte> contents = ContentsOf(mesh.m_indexPool);
    m_indices = {reinterpret_cast<const uint16_t*>(contents.data()),
                 std::min<size_t>(mesh.m_indexCount, contents.size() / sizeof(uint16_t))};
}
