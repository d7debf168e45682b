/*
 * Draws textured rectangles in the current GUI viewport, at once or through a batch that all
 * images share. A draw record becomes an area in fractions of the viewport, then an order of
 * corners, then one or two quads, which go to the device or into the batch. The batch holds one
 * combination of texture id, vertex kind and opacity, and a draw that differs flushes it first. It
 * also points to the material of the image that started it, so that image must flush before it
 * lets its texture go.
 */
#include "engine/gui/CZypGUIImageInternal.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/RenderSystem.h"
#include "engine/backend/Zyphra.h"
#include "engine/textures/CZypTexture.h"

#include <cstring>
#include <span>
#include <utility>

namespace {

constexpr Vector White{1, 1, 1};

constexpr int FloatsPerVertex(bool colored) {
    // The batch is counted in floats, and a packed colour takes the room of one.
    return (colored ? sizeof(RenderVertexVTC) : sizeof(RenderVertexVT)) / sizeof(float);
}

template <class Vertex>
void AppendToBatch(const Vertex& vertex) {
    // Copying bytes keeps the bits of a packed colour intact in a float array. There is no bounds
    // check here, because JoinBatch has made room for the whole draw.
    std::memcpy(CZypGUIImage::cm_fGUIBuffer + CZypGUIImage::cm_nGUIBufferSizeUsed, &vertex, sizeof(vertex));
    CZypGUIImage::cm_nGUIBufferSizeUsed += sizeof(vertex) / sizeof(float);
}

// The picture's corners before any quarter turn.
std::array<int, 4> FlippedCorners(uint8_t flips) {
    // Entry n names the vertex that shows the picture's corner n. For a vertical flip the first
    // entry is 1, so the picture's top left appears at the rectangle's bottom left.
    switch (flips & GuiFlip::Both) {
    case GuiFlip::Vertical:
        return {1, 0, 3, 2};
    case GuiFlip::Horizontal:
        return {3, 2, 1, 0};
    case GuiFlip::Both:
        return {2, 3, 0, 1};
    default:
        return {0, 1, 2, 3};
    }
}

// The turn is made in pixels, or a viewport that isn't square would shear the picture.
void RotateAbout(const Vector& centre, float degrees) {
    const ZypGUIViewport viewport = ZypGUIGlobals::CurrentViewport();
    // The steps act on a vertex from the last to the first: centre to the origin, fractions to
    // pixels, turn, and back. In a viewport of 800 by 400, 0.1 is 80 pixels across but only 40
    // down.
    D3DRender::Translate(centre);
    D3DRender::Scale(1.0f / viewport.width, 1.0f / viewport.height, 1);
    D3DRender::Rotate({0, 0, 1}, DegToRad(degrees));
    D3DRender::Scale(viewport.width, viewport.height, 1);
    D3DRender::Translate(-centre);
}

void PopWorldMatrix() {
    // The pop works on the current transform state, so the world matrix is selected first. This
    // undoes the push in SetupDrawingTransforms.
    D3DRender::cm_dwCurrentTransformState = Zyphra::TransformWorld;
    D3DRender::PopCurrentMatrix();
}

} // namespace

// --- The draw record.

void ZypGUIDrawData::SetExtent(int x, int y, int width, int height) {
    m_nX = FloatToInt(x * g_ScrXScale);
    m_nY = FloatToInt(y * g_ScrYScale);
    // Sizes get half a pixel before the conversion, and positions don't. At a scale of 1.5, a
    // width of 3 becomes 5.
    m_nWidth = FloatToInt(width * g_ScrXScale + 0.5f);
    m_nHeight = FloatToInt(height * g_ScrYScale + 0.5f);
}

void ZypGUIDrawData::SetTiles(float u, float v) {
    m_fTilesU = u;
    m_fTilesV = v;
}

void ZypGUIDrawData::SetPart(float left, float top, float width, float height) {
    m_fFromU = left;
    // v runs upwards, while top is measured downwards. A top of 0 with a height of 0.25 starts at
    // v 0.75 and ends at 1.
    m_fFromV = 1 - top - height;
    SetTiles(width, height);
}

void ZypGUIDrawData::SetTransforms(unsigned char flips, float angle, bool aboutViewportCentre) {
    m_nFlips = flips;
    m_fAngle = angle;
    m_bAboutViewportCentre = aboutViewportCentre;
}

void ZypGUIDrawData::SetColor(const Vector& color, float alpha) {
    m_vColor = color;
    m_fAlpha = alpha;
}

// --- The texture.

CZypGUIImage* NewCZypGUIImage(const char* textureName) {
    auto* image = new CZypGUIImageInternal;
    if (textureName)
        image->SetTexture(textureName);
    return image;
}

CZypGUIImageInternal::~CZypGUIImageInternal() {
    LetGoOfTexture();
}

void CZypGUIImageInternal::LetGoOfTexture() {
    // Buffered draws may still be waiting with a pointer to this material. They are drawn while
    // the texture is there, and the null pointer makes the next buffered draw start a new batch.
    if (cm_pMaterial == &m_material) {
        FlushBuffer(cm_fAlpha);
        cm_nGUITID = 0;
        cm_pMaterial = nullptr;
    }
    // The next screen may well ask for the same texture.
    ZypAddTextureToDelayFree(m_material.m_textures[0]);
    m_material.ClearTextures();
}

void CZypGUIImageInternal::SetTexture(const char* name) {
    LetGoOfTexture();
    m_material.InitializeTextures(name, nullptr, nullptr, nullptr);
    // The remembered answers belong to the old texture, so Ask has to put its questions again.
    m_width = m_height = m_numX = m_numY = m_tid = Unknown;
}

// An image that was made during this frame would otherwise show black.
bool CZypGUIImageInternal::BuildTexture() {
    const CZypTexture* texture = m_material.m_textures[0];
    if (texture && !texture->IsNull() && !texture->IsFullyLoaded())
        ZypTextureMakeCurrent();
    // A texture that isn't loaded yet still counts; only a missing one stops the draw.
    return texture != nullptr;
}

int CZypGUIImageInternal::Ask(int32_t& known, int (CZypTexture::*question)() const) {
    if (known != Unknown)
        return known;
    const CZypTexture* texture = m_material.m_textures[0];
    if (!texture)
        return 0;
    const int answer = (texture->*question)();
    // An answer is kept only once the texture is fully loaded, since it may differ before that.
    // Until then each call asks again.
    if (texture->IsFullyLoaded())
        known = answer;
    return answer;
}

int CZypGUIImageInternal::GetImageHeight() {
    return Ask(m_height, &CZypTexture::GetHeight);
}

int CZypGUIImageInternal::GetImageWidth() {
    return Ask(m_width, &CZypTexture::GetWidth);
}

int CZypGUIImageInternal::GetNumX() {
    return Ask(m_numX, &CZypTexture::GetNumX);
}

int CZypGUIImageInternal::GetNumY() {
    return Ask(m_numY, &CZypTexture::GetNumY);
}

// --- Vertices.

auto CZypGUIImageInternal::AreaOf(const ZypGUIDrawData& data) -> std::optional<Area> {
    const ZypGUIViewport viewport = ZypGUIGlobals::CurrentViewport();
    const float width = viewport.width, height = viewport.height;
    // This also keeps the divisions below from dividing by zero.
    if (width < 1 || height < 1)
        return std::nullopt;
    // In a viewport 800 wide, an x of 200 and a width of 400 become 0.25 and 0.5.
    return Area{data.m_nX / width, data.m_nY / height, data.m_nWidth / width, data.m_nHeight / height};
}

auto CZypGUIImageInternal::SetupDrawingTransforms(const Area& area, const ZypGUIDrawData& data)
    -> CornerOrder {
    constexpr float QuarterTurn = 90;
    // A turn of -90 becomes 270, which the loop below finds as three quarter turns.
    const float angle = data.m_fAngle < 0 ? data.m_fAngle + 4 * QuarterTurn : data.m_fAngle;
    D3DRender::cm_dwCurrentTransformState = Zyphra::TransformWorld;
    D3DRender::PushCurrentMatrix();
    D3DRender::LoadIdentity();

    const CornerOrder flipped = FlippedCorners(data.m_nFlips);
    for (int turns = 0; turns < 4 && !data.m_bAboutViewportCentre; turns++) {
        // The exact comparison works because multiples of 90 have no rounding error in a float.
        if (angle != turns * QuarterTurn)
            continue;
        CornerOrder turned;
        // The flip comes first and the turn second. With one turn and no flip, the picture's top
        // left goes to vertex 1, the bottom left, which is counter-clockwise. The matrix stays the
        // identity.
        for (int corner = 0; corner < 4; corner++)
            turned[flipped[corner]] = (corner + turns) % 4;
        return turned;
    }
    // The area is measured from the top, but vertices have y running up from the bottom, hence the
    // 1 minus.
    RotateAbout(data.m_bAboutViewportCentre
                    ? Vector{0.5f, 0.5f, 0}
                    : Vector{area.x + area.width / 2, 1 - (area.y + area.height / 2), 0},
                angle);
    return flipped;
}

auto CZypGUIImageInternal::SetupDrawingVertices(const CornerOrder& order, const Area& area,
                                                const ZypGUIDrawData& data) -> Quads {
    Quads quads{{}, data.m_bMirror ? 8 : 4};
    auto& vertices = quads.vertices;
    // Coordinates not set here stay 0. Unturned and with one tile, the vertices get (0,1), (0,0),
    // (1,0) and (1,1).
    vertices[order[0]].v = vertices[order[3]].v = data.m_fTilesV;
    vertices[order[2]].u = vertices[order[3]].u = data.m_fTilesU;
    for (RenderVertexVT& vertex : vertices) {
        vertex.u += data.m_fFromU;
        vertex.v += data.m_fFromV;
    }

    // Direct3D 9 has pixel centres at whole numbers and texel centres at halves, so the
    // coordinates are moved to line them up. The move follows the direction in which the
    // coordinate changes on the screen, and so reverses with a flip.
    const auto shift = [&](float RenderVertexVT::*coordinate, int texels) {
        const float first = vertices[0].*coordinate;
        // Both neighbours of vertex 0 are compared, because after a quarter turn u changes down
        // the rectangle instead of across.
        const bool falls = vertices[3].*coordinate < first || vertices[1].*coordinate < first;
        // An image without a texture has size 0, which max keeps out of the division.
        for (RenderVertexVT& vertex : vertices)
            vertex.*coordinate += (falls ? -HalfTexelOffset : HalfTexelOffset) / std::max(texels, 1);
    };
    shift(&RenderVertexVT::u, GetImageWidth());
    shift(&RenderVertexVT::v, GetImageHeight());
    // The second quad takes the coordinates of vertices 3, 2, 1, 0, so both halves show the same
    // edge of the picture where they meet. Positions are placed afterwards, since this copy would
    // overwrite them.
    std::reverse_copy(vertices.begin(), vertices.begin() + 4, vertices.begin() + 4);

    const auto place = [&](int first, float left, float right) {
        const float top = 1 - area.y, bottom = 1 - (area.y + area.height);
        vertices[first].position = {left, top, 0};
        vertices[first + 1].position = {left, bottom, 0};
        vertices[first + 2].position = {right, bottom, 0};
        vertices[first + 3].position = {right, top, 0};
    };
    const float middle = area.x + area.width / 2, right = area.x + area.width;
    // Mirrored, an x of 0.2 and a width of 0.4 give quads from 0.2 to 0.4 and from 0.4 to 0.6.
    // Otherwise the first quad spans everything and the count leaves out the second.
    place(0, area.x, data.m_bMirror ? middle : right);
    place(4, middle, right);
    return quads;
}

// --- Drawing.

void CZypGUIImageInternal::Draw(float alpha) {
    // The texture is built first, so that the extent below comes from its loaded size.
    BuildTexture();
    ZypGUIDrawData data;
    data.SetExtent(0, 0, GetImageWidth(), GetImageHeight());
    data.m_fAlpha = alpha;
    Draw(data);
}

void CZypGUIImageInternal::Draw(const ZypGUIDrawData& data) {
    // Multisampling would open seams between the pieces of a border.
    const bool multisampled = RenderSystem::r_settings.m_nFSAA != 0;
    if (multisampled)
        Dx9State::SetRenderState(D3DRS_MULTISAMPLEANTIALIAS, FALSE);
    if (data.m_bBuffered)
        DrawBuffered(data);
    else
        DrawUnbuffered(data);
    if (multisampled)
        Dx9State::SetRenderState(D3DRS_MULTISAMPLEANTIALIAS, TRUE);
}

void CZypGUIImageInternal::DrawUnbuffered(const ZypGUIDrawData& data) {
    if (BuildTexture())
        DrawAtOnce(data, &m_material, nullptr);
}

void CZypGUIImageInternal::DrawAtOnce(const ZypGUIDrawData& data, CBaseMaterial* material,
                                      IDirect3DTexture9* deviceTexture) {
    const std::optional<Area> area = AreaOf(data);
    if (!area)
        return;
    const Quads quads = SetupDrawingVertices(SetupDrawingTransforms(*area, data), *area, data);
    const float alpha = ZypGUIGlobals::Opacity() * data.m_fAlpha;
    const uint32_t color =
        data.m_vColor == NoGuiColor ? PackColor(White, alpha) : PackRoundedColor(data.m_vColor, alpha);
    D3DRender::DrawGuiElement(false, quads.vertices.data(), quads.count, material, nullptr, color,
                              deviceTexture);
    // The pop waits until after the draw, because a free rotation exists only in the world matrix.
    PopWorldMatrix();
}

void CZypGUIImageInternal::DrawBuffered(const ZypGUIDrawData& data) {
    const std::optional<Area> area = AreaOf(data);
    if (!area || !BuildTexture())
        return;
    const Quads quads = SetupDrawingVertices(SetupDrawingTransforms(*area, data), *area, data);
    // The matrix can go at once: the batch is drawn later, and of the transforms only the corner
    // order is kept in the vertices.
    PopWorldMatrix();

    const bool colored = data.m_vColor != NoGuiColor;
    // This may flush, so it must come before the first vertex is added. Tinted vertices carry
    // their own opacity, while untinted ones get theirs at the flush.
    JoinBatch(colored, data.m_fAlpha, quads.count * FloatsPerVertex(colored));
    const uint32_t color = PackColor(data.m_vColor, ZypGUIGlobals::Opacity() * data.m_fAlpha);
    for (const RenderVertexVT& vertex : std::span(quads.vertices).first(quads.count)) {
        if (colored)
            AppendToBatch(RenderVertexVTC{vertex.position, color, vertex.u, vertex.v});
        else
            AppendToBatch(vertex);
    }
}

void CZypGUIImageInternal::JoinBatch(bool colored, float alpha, int floats) {
    // The id changes with the frame that the texture shows, and when textures are rebuilt.
    m_tid = ZypTextureGetTID(m_material.m_textures[0]);
    // The total must stay below BufferSize: 2020 floats used and 24 more still join, but 2024 and
    // 24 start a new batch.
    if (cm_pMaterial && m_tid == cm_nGUITID && colored == cm_bIsVTC && alpha == cm_fAlpha &&
        cm_nGUIBufferSizeUsed + floats < BufferSize)
        return;
    // The old batch is drawn before the fields below change, since FlushBuffer reads its vertex
    // kind and material from them.
    FlushBuffer(cm_fAlpha);
    cm_nGUITID = m_tid;
    cm_pMaterial = &m_material;
    cm_bIsVTC = colored;
    cm_fAlpha = alpha;
}

void CZypGUIImage::FlushBuffer(float alpha) {
    // The count is zeroed here but the rest of the batch's state stays, so a matching draw can
    // carry on after a flush.
    const int vertices = std::exchange(cm_nGUIBufferSizeUsed, 0) / FloatsPerVertex(cm_bIsVTC);
    if (vertices == 0)
        return;
    ZypTextureMakeCurrent();
    // Tinted vertices have their own colours, so 0 is passed for them. Untinted ones share a white
    // with the opacity in force now.
    const uint32_t color = cm_bIsVTC ? 0 : PackColor(White, ZypGUIGlobals::Opacity() * alpha);
    D3DRender::DrawGuiElement(cm_bIsVTC, cm_fGUIBuffer, vertices, cm_pMaterial, nullptr, color, nullptr);
}
