/*
 * Makes or enlarges buffer pools on demand, and fills index lists that draw quads as triangles.
 */
#include "engine/backend/SharedPools.h"

#include "engine/backend/D3DRender.h"

bool EnsurePool(uint32_t& pool, Zyphra::ZyphraBufferRequestType type, uint32_t size, uint32_t usage,
                uint32_t format) {
    if (pool == NoPool)
        return D3DRender::RequestPool(type, size, usage, format, &pool) != NoPool;
    return ZypDirectX::RequestPoolManager::GetRef().GetPoolSize(pool) >= size ||
           D3DRender::ResizePool(pool, size);
}

void WriteQuadIndices(std::span<uint16_t> indices) {
    constexpr size_t Corners[IndicesPerQuad] = {0, 1, 2, 0, 2, 3};
    // Index 7 is corner 1 of quad 1, so it becomes 1 * 4 + 1 = 5. Sixteen bits reach 16384 quads.
    for (size_t i = 0; i < indices.size(); i++)
        indices[i] = static_cast<uint16_t>(i / IndicesPerQuad * 4 + Corners[i % IndicesPerQuad]);
}
