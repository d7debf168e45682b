/*
 * Turns a line of text into textured quads and draws them in one call.
 * DisplayPackedFontTextIfReady goes on only when no glyph is missing; a Pen then walks the text
 * and writes four vertices for each glyph into a shared dynamic buffer, which is made at first use
 * and lives until FCString_Clean. The render states are saved, set and put back around the draw.
 * There is a single place for the saved values, ms_adwSavedState, so a caller that nests these
 * calls must keep its own copy.
 */
#include "engine/text/FCString.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/D3DRender.h"
#include "engine/shading/PixelEffects.h"
#include "engine/shading/ScreenDrawing.h"
#include "engine/shading/VertexPrograms.h"
#include "engine/textures/CZypTexture.h"

namespace {

// The position is in clip space.
struct GlyphVertex {
    float x, y, z, rhw;
    uint32_t color;
    float u, v;
};
// The size is also the stride of the vertex stream: 16 bytes of position, 4 of colour and 8 of
// texture coordinates.
static_assert(sizeof(GlyphVertex) == 28);

constexpr int MostGlyphs = 256;
constexpr int QuadVertices = 4;
constexpr DWORD FaintestAlpha = 8;

// The saved values in ms_adwSavedState are matched to these by index. A state added here needs a
// larger SavedStateCount.
constexpr struct {
    D3DRENDERSTATETYPE state;
    DWORD value;
} TextStates[CFCStringBase::SavedStateCount] = {
    {D3DRS_ALPHABLENDENABLE, TRUE},
    {D3DRS_SRCBLEND, D3DBLEND_SRCALPHA},
    {D3DRS_DESTBLEND, D3DBLEND_INVSRCALPHA},
    {D3DRS_ALPHATESTENABLE, TRUE},
    {D3DRS_ALPHAREF, FaintestAlpha},
    {D3DRS_ALPHAFUNC, D3DCMP_GREATEREQUAL},
    {D3DRS_FILLMODE, D3DFILL_SOLID},
    {D3DRS_CULLMODE, D3DCULL_NONE},
    {D3DRS_ZENABLE, FALSE},
    {D3DRS_STENCILENABLE, FALSE},
    {D3DRS_LIGHTING, FALSE},
};

// It lies in the default pool, so it must be released before the device is reset.
IDirect3DVertexBuffer9* g_lpFontVB = nullptr;

// Moves along a line, and makes the quad of each glyph.
struct Pen {
    std::array<GlyphVertex, QuadVertices> Write(wchar_t character);

    CFontCache& cache;
    const CMetaFont& font;
    D3DVIEWPORT9 viewport;
    uint32_t color;
    float x, y;
    float xScale, yScale; // Pixels of the screen for each pixel of the meta font.
};

std::array<GlyphVertex, QuadVertices> Pen::Write(wchar_t character) {
    const CharInfo& glyph = *cache.FindChar(font.PairOf(character));
    const auto [lead, width, trail] = glyph.metrics;
    const float across = xScale * font.ScaleOf(character), down = yScale * font.ScaleOf(character);
    const float left = x + across * lead;
    const float top = y + (CMetaFont::IsEaChar(character) ? down * font.m_eastAsianOffset : 0);
    // At x 100 and scale 2, a glyph with lead 1, width 6 and trail 1 has its left edge at 102 and
    // leaves x at 116.
    x = left + across * (width + trail);

    const auto corner = [&](float column, float row) {
        // Clip space runs from -1 to 1 with y upwards: in a viewport 640 wide at X 0, pixel 320
        // becomes 0 and pixel 640 becomes 1.
        return GlyphVertex{2 * (left + across * column - viewport.X) / viewport.Width - 1,
                           1 - 2 * (top + down * row - viewport.Y) / viewport.Height,
                           0,
                           1,
                           color,
                           (glyph.x + column) / cache.GetWidth(),
                           (glyph.y + row) / cache.GetHeight()};
    };
    const float height = cache.GetCellHeight();
    return {corner(0, 0), corner(width, 0), corner(width, height), corner(0, height)};
}

// Returns the number of quads, which is 0 when the device has no buffer for them.
int FillVertexBuffer(IDirect3DDevice9& device, Pen pen, std::wstring_view text) {
    const int quads = std::min<int>(text.size() - std::ranges::count(text, L'\n'), MostGlyphs);
    if (!g_lpFontVB)
        device.CreateVertexBuffer(
            MostGlyphs * QuadVertices * sizeof(GlyphVertex), D3DUSAGE_DYNAMIC | D3DUSAGE_WRITEONLY,
            D3DFVF_XYZRHW | D3DFVF_DIFFUSE | D3DFVF_TEX1, D3DPOOL_DEFAULT, &g_lpFontVB, nullptr);
    void* memory = nullptr;
    // A lock of size 0 would take the whole buffer, so a line without quads leaves first.
    // Discarding gives new memory while the device may still draw earlier lines from the old.
    if (quads == 0 || !g_lpFontVB ||
        FAILED(g_lpFontVB->Lock(0, quads * QuadVertices * sizeof(GlyphVertex), &memory, D3DLOCK_DISCARD)))
        return 0;

    auto* vertex = static_cast<GlyphVertex*>(memory);
    const GlyphVertex* end = vertex + quads * QuadVertices;
    for (const wchar_t character : text)
        if (character != L'\n' && vertex != end)
            vertex = std::ranges::copy(pen.Write(character), vertex).out;
    g_lpFontVB->Unlock();
    return quads;
}

} // namespace

void CFCStringBase::SetRenderStates(IDirect3DDevice9* device, int save) {
    for (size_t i = 0; save == 1 && i < SavedStateCount; i++)
        device->GetRenderState(TextStates[i].state, &ms_adwSavedState[i]);
    D3DRender::cm_VertexProgramManager.XformedLitTex0VP->Enable();
    EnableDecalShader();
    for (const auto& [state, value] : TextStates)
        Dx9State::SetRenderState(state, value);
}

void CFCStringBase::RestoreRenderStates(IDirect3DDevice9* device) {
    device->SetPixelShader(nullptr);
    VertexProgram::EnableNullShader();
    for (size_t i = 0; i < SavedStateCount; i++)
        Dx9State::SetRenderState(TextStates[i].state, ms_adwSavedState[i]);
}

void DisplayPackedFontTextIfReady(IDirect3DDevice9* device, CFontCache* cache, const CMetaFont* metaFont,
                                  const wchar_t* text, unsigned int color, float x, float y, float xScale,
                                  float yScale) {
    // PreloadChars comes before the tests of device and scene, so missing glyphs are queued even
    // when nothing can be drawn yet.
    if (!cache || !metaFont || !text || cache->PreloadChars(text, metaFont) || !device ||
        !D3DRender::bInD3dScene)
        return;
    Pen pen{*cache, *metaFont, {}, color, x, y, g_ScrXScale * xScale, g_ScrYScale * yScale};
    device->GetViewport(&pen.viewport);
    const int quads = FillVertexBuffer(*device, pen, text);
    IDirect3DTexture9* glyphs = cache->GetTexture();
    if (quads == 0 || !glyphs)
        return;

    D3DRender::SetQuadIndexBuffer(MostGlyphs);
    ZypTextureBindTID(0, false);
    CFCStringBase::SetRenderStates(device, 1);
    SetScreenTexture(0, glyphs);
    Dx9State::SetStreamSource(0, g_lpFontVB, 0, sizeof(GlyphVertex));
    // Each quad takes 4 vertices and 2 triangles, so 3 quads draw 12 vertices and 6 triangles.
    device->DrawIndexedPrimitive(D3DPT_TRIANGLELIST, 0, 0, quads * QuadVertices, 0, 2 * quads);
    CFCStringBase::RestoreRenderStates(device);
}

void FCString_Clean() {
    ReleaseAndClear(g_lpFontVB);
}
