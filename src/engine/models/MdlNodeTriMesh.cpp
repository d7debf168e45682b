/*
 * Gives meshes from files and from text one way to reach their vertices, and manages the index
 * pool and the material that a mesh holds. GetStream returns the stored layout if there is one,
 * and otherwise works out a view into the model's vertex pool from the component offsets. The
 * index pool belongs to the mesh itself, so the destructor deletes it, while the vertex pool stays
 * with the model.
 */
#include "engine/models/MdlNodeTriMesh.h"

#include "engine/backend/D3DRender.h"
#include "engine/materials/MaterialLibrary.h"
#include "engine/models/Model.h"
#include "engine/models/processing/TextMesh.h"

namespace {

// Where a stream's components begin in an interleaved vertex, or -1 when the mesh has none of them.
int32_t InterleavedStart(const MeshComponentOffsets& offsets, int stream) {
    if (stream == PositionStream)
        return offsets.position;
    if (stream == TexCoordStream)
        return offsets.texCoords[0];
    // The first component present in this order marks the start: without colours, a mesh with
    // alpha at 24 and a second texture coordinate at 28 gives 24.
    if (stream == ExtraStream)
        for (const int32_t offset : {offsets.color, offsets.alpha, offsets.texCoords[1], offsets.texCoords[2],
                                     offsets.texCoords[3], offsets.tangentBasis})
            if (offset >= 0)
                return offset;
    return -1;
}

} // namespace

MdlNodeTriMesh::MdlNodeTriMesh(uint32_t typeId)
    : MdlNode(typeId) {}

MdlNodeTriMesh::~MdlNodeTriMesh() {
    if (m_indexPool != NoModelPool)
        D3DRender::DeletePool(m_indexPool);
    if (m_material && g_pMaterialLibrary)
        g_pMaterialLibrary->Delete(m_material);
}

MeshStream MdlNodeTriMesh::GetStream(int stream) const {
    if (m_streamLayout)
        return (*m_streamLayout)[stream];

    const Model* model = GetModel();
    const int32_t start = InterleavedStart(m_offsets, stream);
    if (start < 0 || !model || m_vertexStride <= 0 || m_vertexCount <= 0)
        return {};
    // The view ends with the last vertex, so the start is taken off: 10 vertices of 32 bytes seen
    // from byte 12 give 308. The checks above also keep a negative count from wrapping here.
    const auto size = static_cast<uint32_t>(m_vertexStride);
    return {model->m_vertexPool, m_vertexDataOffset + start, size, size * m_vertexCount - start,
            StreamUsage::Dynamic};
}

bool MdlNodeTriMesh::SetIndices(std::span<const uint16_t> indices) {
    // The count stays 0 until the new indices are copied, so a failed lock never leaves a count
    // that refers to the deleted pool.
    D3DRender::DeletePool(std::exchange(m_indexPool, NoModelPool));
    m_indexCount = 0;
    if (indices.empty())
        return true;

    const auto size = static_cast<uint32_t>(indices.size_bytes());
    D3DRender::RequestPool(Zyphra::IndexPool, size, Zyphra::UsageWriteOnly, 0, &m_indexPool);
    auto* contents = static_cast<uint16_t*>(D3DRender::LockPool(m_indexPool, 0, size, 0));
    if (!contents)
        return false;
    std::ranges::copy(indices, contents);
    D3DRender::UnlockPool(m_indexPool);
    m_indexCount = static_cast<int32_t>(indices.size());
    return true;
}
