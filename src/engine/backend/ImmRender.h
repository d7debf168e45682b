#pragma once

// Immediate mode: vertices are written one attribute at a time and drawn as one primitive at the end.
//
// The position is the last attribute of each vertex. Vertices beyond the capacity, or outside a batch, are
// dropped. The caller sets the vertex program, the textures and the states.

#include "engine/backend/ZyphraEnums.h"

#include <cstddef>
#include <vector>

struct IDirect3DVertexBuffer9;

class ImmRender {
public:
    static constexpr uint32_t DefaultCapacity = 0xFFFFFFFF;
    static constexpr uint32_t AllVertices = 0xFFFFFFFF;

    virtual ~ImmRender() { Destroy(); }
    ImmRender(const ImmRender&) = delete;
    ImmRender& operator=(const ImmRender&) = delete;

    // Makes the vertex buffer on the current device. The capacity is in vertices.
    void Init(uint32_t capacity);
    void Destroy();

    // 0 without a vertex buffer.
    int Begin(Zyphra::ZyphraPrimitiveTypes type);
    void End(uint32_t count = AllVertices);

    virtual void SetVertexData2f(Zyphra::ZyphraStreamMode mode, float u, float v);
    virtual void SetVertexData4f(Zyphra::ZyphraStreamMode mode, float x, float y, float z, float w);
    virtual void SetVertexDataDW(Zyphra::ZyphraStreamMode, uint32_t) {}

    // The colour with which every vertex starts.
    static inline uint32_t dwDefColor = 0xFFFFFFFF;

protected:
    // A vertex is a position, then perhaps a colour, then its pairs of texture coordinates.
    constexpr ImmRender(bool hasColor, uint32_t textureSets)
        : m_nTextureOffset(PositionSize + (hasColor ? sizeof(uint32_t) : 0))
        , m_nVertexSize(m_nTextureOffset + textureSets * TextureSetSize) {}

    static constexpr uint32_t PositionSize = 3 * sizeof(float);
    static constexpr uint32_t TextureSetSize = 2 * sizeof(float);

    // Writes into the current vertex, if there is room for one.
    void Write(uint32_t offset, const void* data, size_t size);

private:
    void advanceVertex();
    bool Upload(uint32_t count) const;
    void Draw(uint32_t count) const;

    IDirect3DVertexBuffer9* m_pBuffer = nullptr;
    // A batch is gathered here, so that only the vertices that it has are sent to the device.
    std::vector<std::byte> m_batch;
    bool m_bBatchOpen = false;
    uint32_t m_nTextureOffset;
    uint32_t m_nVertexSize;
    uint32_t m_nVertices = 0;
    uint32_t m_nCapacity = 0;
    Zyphra::ZyphraPrimitiveTypes m_type = Zyphra::PrimitivePoints;
};

class ImmRenderVTC final : public ImmRender {
public:
    constexpr ImmRenderVTC()
        : ImmRender(true, 1) {}

    void SetVertexData4f(Zyphra::ZyphraStreamMode mode, float x, float y, float z, float w) override;
    void SetVertexDataDW(Zyphra::ZyphraStreamMode mode, uint32_t color) override;
};

template <uint32_t TextureSets>
class ImmRenderTextured final : public ImmRender {
public:
    constexpr ImmRenderTextured()
        : ImmRender(false, TextureSets) {}
};

using ImmRenderVT = ImmRenderTextured<1>;
using ImmRenderVT2 = ImmRenderTextured<2>;
using ImmRenderVT3 = ImmRenderTextured<3>;
using ImmRenderVT4 = ImmRenderTextured<4>;
