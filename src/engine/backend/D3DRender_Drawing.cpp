// Drawing from pools, from the caller's arrays and in immediate mode.

#include "engine/backend/D3DRender.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/RenderSystem.h"
#include "engine/backend/SharedPools.h"
#include "engine/shading/VertexPrograms.h"

#include <algorithm>
#include <bit>

using namespace Zyphra;
using ZypDirectX::RequestPoolManager;

namespace {

// Draws vertices from pools, from the caller's arrays or as they are fed in one by one, through
// Direct3D 9 calls that count primitives instead of vertices. GetPrimitiveCount converts between
// the two, and DrawUnindexed skips the device when the result is zero. Direct3D 9 has no quads,
// polygons or line loops, so these are drawn as indexed triangles, fans or strips that repeat the
// first point. Immediate mode goes through m_pImmRender, which EnableStandardVertexShader must
// have chosen beforehand, or the vertex data goes nowhere.
constexpr int QuadVertices = 4;
constexpr float PointSize = 4;

void LogPath(char const* line) {
    if (g_LogRenderPaths)
        RenderSystem::Log("%s", line);
}

// Enables the program and then sends the matrix constants. RenderObjectsV, DrawElements and
// immediate mode send only the constants, because there the program is chosen beforehand.
void UseProgram(VertexProgram* program) {
    program->Enable();
    D3DRender::SetUpMatrixConstantsForShaders();
}

void BindStream(uint32_t stream, uint32_t pool, uint32_t stride) {
    D3DRender::SetInterleavedBuffer(stride, 0, pool, 0, nullptr, 0, stream);
}

void DrawUnindexed(ZyphraPrimitiveTypes type, int start, int count) {
    // A negative count is taken as zero. Vertices that do not fill a primitive are left out: 7
    // vertices as triangles give 2 primitives.
    if (const uint32_t primitives = GetPrimitiveCount(type, std::max(count, 0)))
        D3DRender::cm_lpd3dDevice->DrawPrimitive(primTypeTranslationTable[type], start, primitives);
}

// How many whole quads of these vertices one draw takes.
int QuadsToDraw(int vertices) {
    // Ten vertices give 2 quads, and the last two are dropped. Vertices beyond MostQuadVertices
    // are dropped as well, since the index array is built for no more than that.
    return std::clamp(vertices, 0, D3DRender::MostQuadVertices) / QuadVertices;
}

// Fills the shared pool with the points in the current colour. A closed figure ends with its first point.
bool StorePoints(const List<Vector>& points, bool closed) {
    // The list must not be empty, because the copy below divides by its count. DrawFromVerts makes
    // sure of that.
    const int count = points.count + (closed ? 1 : 0);
    const uint32_t size = count * sizeof(RenderVertexVC);
    if (!EnsurePool(g_sharedPools.m_nPointsToken, VertexPool, size, UsageScratch, VertexFormatVC))
        return false;
    const auto& [red, green, blue, alpha] = D3DRender::cm_matDiffuseColor;
    const uint32_t color = PackColor(red, green, blue, alpha);
    auto* vertices = static_cast<RenderVertexVC*>(
        D3DRender::LockPool(g_sharedPools.m_nPointsToken, 0, size, D3DLOCK_DISCARD));
    // The remainder matters only for the extra point of a closed figure: with 3 points, vertex 3
    // takes point 0 again.
    for (int i = 0; i < count; i++)
        vertices[i] = {points[i % points.count], color};
    D3DRender::UnlockPool(g_sharedPools.m_nPointsToken);
    return true;
}

void DrawStoredPoints(ZyphraPrimitiveTypes type, int count) {
    switch (type) {
    case PrimitivePoints:
        // Render states are passed as DWORDs, so the float goes over bit by bit rather than being
        // converted to an integer.
        D3DRender::cm_lpd3dDevice->SetRenderState(D3DRS_POINTSIZE, std::bit_cast<DWORD>(PointSize));
        [[fallthrough]];
    case PrimitiveLines:
    case PrimitiveLineStrip:
    case PrimitiveTriangles:
    case PrimitiveTriangleStrip:
        DrawUnindexed(type, 0, count);
        break;
    case PrimitiveQuads:
        // Each quad is a draw of its own, as a fan of two triangles. Nine points give quads at 0
        // and 4, and the ninth is left out.
        for (int first = 0; first + QuadVertices <= count; first += QuadVertices)
            DrawUnindexed(PrimitiveTriangleFan, first, QuadVertices);
        break;
    case PrimitivePolygon:
        // A fan from the first point fills the outline correctly when the polygon is convex.
        DrawUnindexed(PrimitiveTriangleFan, 0, count);
        break;
    case PrimitiveLineLoop:
        // The extra vertex is the first point, which StorePoints appended because DrawFromVerts
        // told it that the figure is closed. Both places must agree on this.
        DrawUnindexed(PrimitiveLineStrip, 0, count + 1);
        break;
    default:
        break;
    }
}

} // namespace

uint32_t GetPrimitiveCount(ZyphraPrimitiveTypes type, uint32_t vertices) {
    switch (type) {
    case PrimitivePoints:
        return vertices;
    case PrimitiveLines:
        return vertices / 2;
    case PrimitiveLineStrip:
        // The count is unsigned, so without the test 0 - 1 would wrap round to 4294967295
        // primitives.
        return vertices < 2 ? 0 : vertices - 1;
    case PrimitiveTriangles:
        return vertices / 3;
    case PrimitiveTriangleStrip:
    case PrimitiveTriangleFan:
        return vertices < 3 ? 0 : vertices - 2;
    case PrimitiveQuads:
        return vertices / QuadVertices;
    // Line loops and polygons end up here. They have to be turned into a strip or fan before they
    // are counted.
    default:
        return 0;
    }
}

void D3DRender::DrawElements(ZyphraPrimitiveTypes type, uint32_t count, uint32_t startIndex,
                             uint32_t indexPool) {
    // BindVertexProgram clears cm_bProgramLoaded when the slot has no object. Nothing is drawn
    // then, as the device would still hold an earlier shader.
    if (!cm_bEnabledVertexProgram || !cm_bProgramLoaded)
        return;
    SetUpMatrixConstantsForShaders();

    RequestPoolManager& pools = RequestPoolManager::GetRef();
    IDirect3DResource9* indices = pools.GetPool(indexPool);
    const uint32_t primitives = GetPrimitiveCount(type, count);
    // The bit in the token marks a vertex pool, whose resource must not be cast to an index buffer
    // below.
    if (!indices || (indexPool & RequestPoolManager::VertexPoolBit) || primitives == 0)
        return;
    // The device wants the range of vertices that the indices reach: for indices 10 to 19 the
    // smallest is 10 and the span 10.
    const auto [smallest, span] = pools.GetIndexRange(indexPool);
    cm_lpd3dDevice->SetIndices(static_cast<IDirect3DIndexBuffer9*>(indices));
    cm_lpd3dDevice->DrawIndexedPrimitive(primTypeTranslationTable[type], 0, smallest, span, startIndex,
                                         primitives);
}

// Draws with whatever program is enabled, and expects the pool to be unlocked already.
void D3DRender::RenderObjectsV(ZyphraPrimitiveTypes type, uint32_t pool, int count, int start) {
    SetUpMatrixConstantsForShaders();
    BindStream(0, pool, sizeof(Vector));
    LogPath("  RenderObjectsV()\n");
    DrawUnindexed(type, start, count);
}

void D3DRender::RenderObjectsVC(ZyphraPrimitiveTypes type, uint32_t pool, int count) {
    // The caller may still hold the lock it filled the vertices under, and the buffer has to be
    // unlocked before it is drawn from.
    UnlockPool(pool);
    LogPath("  RenderObjectsVC()\n");
    BindStream(0, pool, sizeof(RenderVertexVC));
    UseProgram(Programs.FFDiffuseVP);
    DrawUnindexed(type, 0, count);
}

void D3DRender::RenderObjectsVTCQuad(uint32_t pool, int count) {
    // Also when there is nothing to draw, or the caller's lock would stay open for ever.
    UnlockPool(pool);
    const int quads = QuadsToDraw(count);
    if (quads == 0)
        return;
    BindStream(0, pool, sizeof(RenderVertexVTC));
    UseProgram(Programs.FFDiffuseTex1VP);
    LogPath("  RenderObjectsVTCQuad()\n");
    SetQuadIndexBuffer(quads);
    // Each quad takes 4 vertices and 2 triangles, so 10 vertices lead to a draw of 8 vertices and
    // 4 triangles.
    cm_lpd3dDevice->DrawIndexedPrimitive(D3DPT_TRIANGLELIST, 0, 0, quads * QuadVertices, 0, 2 * quads);
}

void D3DRender::RenderObjectsVTCQuadUP(const RenderVertexVTC* vertices, int count) {
    // The indices are the same for every call, so they are written once for the largest draw, and
    // smaller draws use the front part.
    static const std::vector<uint16_t> qInd = [] {
        std::vector<uint16_t> indices(MostQuadVertices / QuadVertices * IndicesPerQuad);
        WriteQuadIndices(indices);
        return indices;
    }();
    const int quads = QuadsToDraw(count);
    if (quads == 0)
        return;
    UseProgram(Programs.FFDiffuseTex1VP);
    // Direct3D 9 clears stream 0 and the index buffer after this call, so the next draw from a
    // pool has to bind both again.
    cm_lpd3dDevice->DrawIndexedPrimitiveUP(D3DPT_TRIANGLELIST, 0, quads * QuadVertices, 2 * quads,
                                           qInd.data(), D3DFMT_INDEX16, vertices, sizeof(RenderVertexVTC));
}

void D3DRender::DrawLightmappedGrass(uint32_t positionPool, uint32_t texturePool, int stride, int quads) {
    // The quads come as separate triangles without indices: 10 quads are 60 vertices and 20
    // triangles.
    constexpr int VerticesPerQuad = 6;
    LogPath("  DrawLightmappedGrass()\n");
    BindStream(0, positionPool, sizeof(Vector));
    BindStream(1, texturePool, stride);
    DrawUnindexed(PrimitiveTriangles, 0, quads * VerticesPerQuad);
    // Both streams are emptied, so that later draws with one stream do not keep the grass pools
    // bound.
    Dx9State::SetStreamSource(0, nullptr, 0, 0);
    Dx9State::SetStreamSource(1, nullptr, 0, 0);
}

void D3DRender::DrawFromVerts(ZyphraPrimitiveTypes type, const List<Vector>& points) {
    if (points.count <= 0)
        return;
    // The points carry a colour but no texture coordinates, so the current stage gives up its
    // texture.
    ClearStage(cm_uiCurrentStage);
    if (!StorePoints(points, type == PrimitiveLineLoop))
        return;
    LogPath("  DrawFromVerts()\n");
    BindStream(0, g_sharedPools.m_nPointsToken, sizeof(RenderVertexVC));
    UseProgram(Programs.FFDiffuseVP);
    cm_lpd3dDevice->SetPixelShader(cm_hPassv0PixelShader);
    DrawStoredPoints(type, points.count);
}

void D3DRender::EnableStandardVertexShader(uint32_t format) {
    // Program and renderer change together, because the renderer has to write vertices in the
    // layout the program reads. A format not listed below leaves both as they were.
    const auto select = [](VertexProgram* program, ImmRender& renderer) {
        program->Enable();
        m_pImmRender = &renderer;
    };
    switch (format) {
    case VertexFormatVT:
        select(Programs.FFTex1VP, m_irVT);
        // These vertices have no colour of their own, so white is set, which leaves the texture's
        // colours unchanged.
        VertexProgramManager::SetFFDiffuseColor(1, 1, 1, 1);
        break;
    case VertexFormatVTC:
        select(Programs.FFDiffuseTex1VP, m_irVTC);
        break;
    case VertexFormatVT2:
        select(Programs.FFTex2VP, m_irVT2);
        break;
    case VertexFormatVT3:
        select(Programs.FFTex3VP, m_irVT3);
        break;
    case VertexFormatVT4:
        select(Programs.FFTex4VPass, m_irVT4);
        break;
    }
}

// The matrices are sent here, so changes to them between Begin and End come too late for this
// primitive.
void D3DRender::BeginImmediatePrimitive(ZyphraPrimitiveTypes type) {
    SetUpMatrixConstantsForShaders();
    if (m_pImmRender)
        m_pImmRender->Begin(type);
}

void D3DRender::SetVertexData2f(ZyphraStreamMode mode, float u, float v) {
    if (m_pImmRender)
        m_pImmRender->SetVertexData2f(mode, u, v);
}

void D3DRender::SetVertexData4f(ZyphraStreamMode mode, float x, float y, float z, float w) {
    if (m_pImmRender)
        m_pImmRender->SetVertexData4f(mode, x, y, z, w);
}

void D3DRender::EndImmediatePrimitive(uint32_t count) {
    if (m_pImmRender)
        m_pImmRender->End(count);
}
