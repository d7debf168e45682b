/*
 * Finds the walk mesh faces near a capsule and shares out a cloth node's vertex memory among its
 * parts. The search walks the box tree recursively and reads one global direction mask at each box
 * it meets. For cloth, a flag in the node records whether the model's own pool is in use, so what
 * GetVertexBuffer hands out has to come back through ReleaseVertexBuffer.
 */
#include "engine/models/MdlNodeMeshKinds.h"

#include "core/math/Geometry.h"
#include "engine/backend/D3DRender.h"

#include <cstring>

uint32_t aabb_direction_heuristic = 0;

int MdlNodeAABB::GetTrianglesInCapsule(const AABB* box, const Vector& a, const Vector& b, const Vector& axis,
                                       float radius, List<int>& faces) const {
    // A leaf's two missing children count 1 each, so a leaf that is met returns 2: the result
    // tells a hit from a miss and is no count of faces.
    if (!box)
        return 1;
    if (!CapsuleBoxIntersect(a, b, axis, radius, box->min, box->max))
        return 0;
    if (box->faceIndex >= 0 && box->faceIndex < m_faces.count)
        faces.Add(box->faceIndex);

    // A shared bit means that the right child lies further along the query: with splitFlags 1
    // (PlusX) and a mask of 17 the left child goes first.
    const bool leftFirst = box->splitFlags & aabb_direction_heuristic;
    const int hits =
        GetTrianglesInCapsule((leftFirst ? box->left : box->right).get(), a, b, axis, radius, faces);
    return hits +
           GetTrianglesInCapsule((leftFirst ? box->right : box->left).get(), a, b, axis, radius, faces);
}

void MdlNodeCloth::GetVertexBuffer(uint32_t& pool, uint32_t& offset) {
    const MeshStream stream = GetStream(PositionStream);
    pool = stream.pool;
    offset = stream.offset;
    if (!std::exchange(m_vertexBufferTaken, true) || stream.byteCount == 0)
        return;

    // The copy begins with the stream's first byte, so the offset within the model's pool no
    // longer applies.
    offset = 0;
    D3DRender::RequestPool(Zyphra::VertexPool, stream.byteCount, Zyphra::UsageDynamicWriteOnly, 0, &pool);
    const void* source = D3DRender::LockPool(stream.pool, stream.offset, stream.byteCount, 0);
    void* copy = D3DRender::LockPool(pool, 0, stream.byteCount, 0);
    if (source && copy)
        std::memcpy(copy, source, stream.byteCount);
    D3DRender::UnlockPool(pool);
    D3DRender::UnlockPool(stream.pool);
}

void MdlNodeCloth::ReleaseVertexBuffer(uint32_t pool) {
    if (pool == GetStream(PositionStream).pool)
        m_vertexBufferTaken = false;
    else
        D3DRender::DeletePool(pool);
}
