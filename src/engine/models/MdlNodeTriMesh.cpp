#include "engine/models/MdlNodeTriMesh.h"

#include "engine/backend/D3DRender.h"
#include "engine/materials/MaterialLibrary.h"
#include "engine/models/Model.h"
#include "engine/models/processing/TextMesh.h"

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
    if (stream != PositionStream || !model || m_vertexStride <= 0 || m_vertexCount <= 0)
        return {};
    const auto size = static_cast<uint32_t>(m_vertexStride);
    return {model->m_vertexPool, m_vertexDataOffset, size, size * m_vertexCount, StreamUsage::Dynamic};
}

bool MdlNodeTriMesh::SetIndices(std::span<const uint16_t> indices) {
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
