/*
 * Gathers the vertices of one primitive in ordinary memory and sends them to Direct3D in one draw.
 * Init must come first; then Begin opens a batch, attribute calls fill the current vertex, a
 * position completes it, and End uploads and draws. The offsets set by the constructor let one set
 * of writing methods serve each vertex layout.
 */
#include "engine/backend/ImmRender.h"

#include "direct3d/Held.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/RenderSystem.h"

#include <algorithm>
#include <cstring>

using namespace Zyphra;

namespace {

constexpr uint32_t DefaultVertexCount = 2048;
constexpr uint32_t VerticesPerQuad = 4;
// The position in this array is the number of the texture set within the vertex, so the order
// matters.
constexpr ZyphraStreamMode TextureSetModes[] = {StreamTexCoord0, StreamTexCoord1, StreamTexCoord2,
                                                StreamTexCoord3};

void DrawUnindexed(ZyphraPrimitiveTypes type, uint32_t vertices) {
    if (const uint32_t primitives = GetPrimitiveCount(type, vertices))
        RenderSystem::Device()->DrawPrimitive(primTypeTranslationTable[type], 0, primitives);
}

} // namespace

// Releases the old buffer first, so a second call replaces it. The default capacity with 24-byte
// vertices takes 2048 * 24 = 49152 bytes. Without a device the buffer stays null, and Begin
// refuses.
void ImmRender::Init(uint32_t capacity) {
    Destroy();
    m_nCapacity = capacity == DefaultCapacity ? DefaultVertexCount : capacity;
    m_batch.resize(m_nCapacity * m_nVertexSize);
    if (IDirect3DDevice9* device = RenderSystem::Device())
        device->CreateVertexBuffer(m_nCapacity * m_nVertexSize, D3DUSAGE_DYNAMIC | D3DUSAGE_WRITEONLY, 0,
                                   D3DPOOL_DEFAULT, &m_pBuffer, nullptr);
}

void ImmRender::Destroy() {
    m_bBatchOpen = false;
    ReleaseAndClear(m_pBuffer);
}

int ImmRender::Begin(ZyphraPrimitiveTypes type) {
    if (!m_pBuffer)
        return 0;
    m_type = type;
    m_nVertices = 0;
    m_bBatchOpen = true;
    // advanceVertex gives the colour to later vertices only, so the first one gets it here.
    SetVertexDataDW(StreamColor, dwDefColor);
    return 1;
}

void ImmRender::End(uint32_t count) {
    // The batch closes even if nothing is drawn, so a second End does nothing.
    if (!std::exchange(m_bBatchOpen, false))
        return;
    count = std::min(count, m_nVertices);
    if (count == 0 || !Upload(count))
        return;
    Dx9State::SetStreamSource(0, m_pBuffer, 0, m_nVertexSize);
    Draw(count);
}

bool ImmRender::Upload(uint32_t count) const {
    const uint32_t size = count * m_nVertexSize;
    void* memory = nullptr;
    // A discarding lock would send the whole buffer, which may be thousands of times as large as the batch.
    if (FAILED(m_pBuffer->Lock(0, size, &memory, 0)) || !memory)
        return false;
    std::memcpy(memory, m_batch.data(), size);
    return SUCCEEDED(m_pBuffer->Unlock());
}

// Direct3D 9 has no quads. A quad strip has the vertex order of a triangle strip, and a lone quad
// is drawn as a fan, without indices. Otherwise 10 vertices give 2 quads, or 4 triangles, and the
// last 2 vertices are left out.
void ImmRender::Draw(uint32_t count) const {
    if (m_type == PrimitiveQuadStrip) {
        DrawUnindexed(PrimitiveTriangleStrip, count);
    } else if (m_type != PrimitiveQuads) {
        DrawUnindexed(m_type, count);
    } else if (count == VerticesPerQuad) {
        DrawUnindexed(PrimitiveTriangleFan, count);
    } else if (const uint32_t quads = count / VerticesPerQuad) {
        D3DRender::SetQuadIndexBuffer(static_cast<int>(quads));
        RenderSystem::Device()->DrawIndexedPrimitive(D3DPT_TRIANGLELIST, 0, 0, count, 0, 2 * quads);
    }
}

// The caller must keep offset plus size within one vertex.
void ImmRender::Write(uint32_t offset, const void* data, size_t size) {
    if (m_bBatchOpen && m_nVertices < m_nCapacity)
        std::memcpy(&m_batch[m_nVertices * m_nVertexSize + offset], data, size);
}

void ImmRender::advanceVertex() {
    if (!m_bBatchOpen || m_nVertices == m_nCapacity)
        return;
    m_nVertices++;
    SetVertexDataDW(StreamColor, dwDefColor);
}

// With two sets the vertex has 28 bytes: set 1 starts at 12 + 8 = 20 and fits, while set 2 would
// start at 28 and is refused.
void ImmRender::SetVertexData2f(ZyphraStreamMode mode, float u, float v) {
    // A mode that isn't found lies beyond the vertex in every layout.
    const auto set = static_cast<uint32_t>(std::ranges::find(TextureSetModes, mode) - TextureSetModes);
    const uint32_t offset = m_nTextureOffset + set * TextureSetSize;
    if (offset >= m_nVertexSize) {
        RenderSystem::Log("SetVertexData2f(): Unexpected stream mode!\n");
        return;
    }
    const float coordinates[] = {u, v};
    Write(offset, coordinates, sizeof(coordinates));
}

// The position completes the vertex, so its other attributes must be written before it.
void ImmRender::SetVertexData4f(ZyphraStreamMode mode, float x, float y, float z, float) {
    if (mode != StreamPosition)
        return;
    const float position[] = {x, y, z};
    Write(0, position, sizeof(position));
    advanceVertex();
}

void ImmRenderVTC::SetVertexData4f(ZyphraStreamMode mode, float x, float y, float z, float w) {
    if (mode == StreamColor)
        SetVertexDataDW(mode, PackColor(x, y, z, w));
    else
        ImmRender::SetVertexData4f(mode, x, y, z, w);
}

// Ignores the mode: the colour is the only packed attribute of this layout.
void ImmRenderVTC::SetVertexDataDW(ZyphraStreamMode, uint32_t color) {
    Write(PositionSize, &color, sizeof(color));
}
