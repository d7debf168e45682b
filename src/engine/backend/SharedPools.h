#pragma once

// The pools that the back end keeps for its own drawing. Each is made when it is first needed, and all go
// with the pool manager.

#include "engine/backend/BufferPools.h"

struct SharedPools {
    uint32_t m_nQuadIndexToken = NoPool;
    uint32_t m_nPointsToken = NoPool;
    uint32_t m_nCylinderToken = NoPool;
    uint32_t m_nSphereToken = NoPool;
};

inline SharedPools g_sharedPools;

// Makes the pool, or makes it larger, so that it has at least this many bytes. False on failure.
bool EnsurePool(uint32_t& pool, Zyphra::ZyphraBufferRequestType type, uint32_t size, uint32_t usage,
                uint32_t format);

// Writes the six indices of each quad: the vertices a, b, c, d make the triangles (a, b, c) and (a, c, d).
inline constexpr uint32_t IndicesPerQuad = 6;
void WriteQuadIndices(std::span<uint16_t> indices);
