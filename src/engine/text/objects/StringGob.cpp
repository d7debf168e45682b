// The life of a text object, its place, its font and colours, and how it is drawn and hit.

#include "engine/text/objects/StringGob.h"

#include "core/math/Geometry.h"
#include "direct3d/d3dx9.h"
#include "engine/animation/CZypBehaviorAttach.h"
#include "engine/backend/D3DRender.h"

namespace {

constexpr int MostLines = 1048576;
constexpr CStringColor CaretColor{{1, 0.9f, 0.2f, 1}};
// Keeps the first line inside the box, and the caret in front of its line.
constexpr float Clearance = 0.001f;

int32_t g_nStringCount = 0;

std::string NextStringName() {
    return "string" + std::to_string(g_nStringCount++);
}

void UseColor(const CStringColor& color) {
    g_cSavedCol = color.rgba;
    D3DRender::SetColorv(color.rgba.data());
}

// Where a point is seen under the current matrices. Nothing for one behind the camera.
std::optional<POINT> PixelOf(const Vector& point) {
    D3DXMATRIX toClipSpace;
    // The last row of a translation is the point itself, so after the products with world, view
    // and projection, in this order, it holds the point in clip space.
    D3DXMatrixTranslation(&toClipSpace, point.x, point.y, point.z);
    for (ID3DXMatrixStack* stack :
         {D3DRender::cm_pWorldStack, D3DRender::cm_pViewStack, D3DRender::cm_pProjectionStack})
        D3DXMatrixMultiply(&toClipSpace, &toClipSpace, stack->GetTop());
    // With _41 at 1, w at 2 and a viewport 800 wide at X 0, the pixel is 800 * 1.5 / 2 = 600. A w
    // of 0 would divide by zero.
    const float w = toClipSpace._44;
    if (w <= 0)
        return std::nullopt;
    D3DVIEWPORT9 viewport{};
    D3DRender::cm_lpd3dDevice->GetViewport(&viewport);
    return POINT{RoundToInt(viewport.X + viewport.Width * (1 + toClipSpace._41 / w) / 2),
                 RoundToInt(viewport.Y + viewport.Height * (1 - toClipSpace._42 / w) / 2)};
}

} // namespace

// A limit of 1 also turns wrapping off, and a negative one stands for 1048576 lines. The first
// loaded font, if there is one, serves until SetFont is called.
StringGob::StringGob(int lineLimit)
    : Gob(NextStringName().c_str())
    , m_wraps(lineLimit != 1)
    , m_lineLimit(lineLimit < 0 ? MostLines : lineLimit) {
    if (CZypFont::s_LoadedFontList.count > 0)
        UseFont(CZypFont::s_LoadedFontList[0]);
}

StringGob::~StringGob() {
    UseFont(nullptr);
}

// --- Placement.

CZypBehavior* StringGob::AttachToObject(CZypObject* target, const char* partName, int flags) {
    return Gob::AttachToObject(target, partName, AttachKind::NoOrientation, flags);
}

CZypBehavior* StringGob::AttachToPart(CZypObject* target, CZypPart* part, int flags) {
    return Gob::AttachToPart(target, part, AttachKind::NoOrientation, flags);
}

// The diagonal is turned into the target's own axes, and only the size of its x and y counts: (3,
// -2, 1) makes a box 3 wide and 2 high. If a part is missing, the box stays as it was and the
// result is 0.
int StringGob::AttachCornersToObjects(CZypObject* target, const char* firstPart, const char* secondPart) {
    Pose first, second;
    if (!target->GetPartPosition(firstPart, &first.position, &first.orientation) ||
        !target->GetPartPosition(secondPart, &second.position, &second.orientation))
        return 0;
    const Vector diagonal = -target->GetOrientation() * (second.position - first.position);
    m_maxWidth = std::abs(diagonal.x);
    m_maxHeight = std::abs(diagonal.y);
    if (m_font)
        RecalcDisplayData();
    return AttachToObject(target, firstPart, 0) != nullptr;
}

int StringGob::SetPositionOffset(Vector offset) {
    auto* attachment = static_cast<CZypBehaviorAttachTranslate*>(GetBehavior(BehaviorType::AttachTranslate));
    if (attachment)
        attachment->m_vTranslation = offset;
    return attachment != nullptr;
}

CZypObject* StringGob::GetAttachedModel(int line) {
    CZypObject* model = m_lines[line]->m_model;
    return model ? model->AsCZypObject() : nullptr;
}

// --- The font.

void StringGob::UseFont(CZypFont* font) {
    // Setting the same font again leaves its count as it was. A count of 0 deletes nothing here;
    // that is left to SuggestDeleteCurrentFont.
    if (m_font)
        m_font->m_referenceCount--;
    m_font = font;
    if (m_font)
        m_font->m_referenceCount++;
}

int StringGob::SetFont(const char* name) {
    const List<CZypFont*>& fonts = CZypFont::s_LoadedFontList;
    // The name is cut as the CZypFont constructor cuts it, otherwise a longer one would never
    // match and each call would make another font.
    const auto loaded = std::ranges::find(
        fonts, std::string_view(name).substr(0, CCacheFontManager::LongestName), &CZypFont::m_name);
    UseFont(loaded != fonts.end() ? *loaded : new CZypFont(name));
    RecalcDisplayData();
    m_pixelLineHeight = m_font->m_metrics ? m_font->m_metrics->lineHeight / PixelSize : CZypFont::Pitch;
    return GetCurrentFontIndex();
}

int StringGob::SetFontPassword(const char* name, char mask) {
    SetFont(name);
    // The variant shares the font's slot and is kept by the font, so later calls find it. UseFont
    // then moves the reference from the font to the variant.
    if (!m_font->m_passwordVariant)
        m_font->m_passwordVariant = new CZypFont(m_font->m_slot, mask);
    UseFont(m_font->m_passwordVariant);
    return GetCurrentFontIndex();
}

int StringGob::SuggestDeleteCurrentFont() {
    CZypFont* font = m_font;
    UseFont(nullptr);
    if (!font || font->m_referenceCount > 0)
        return 0;
    delete font;
    return 1;
}

// --- Colours.

void StringGob::SetColorDefault(float red, float green, float blue, float alpha) {
    SetIndexedColor(DefaultColor, red, green, blue, alpha);
}

void StringGob::SetColorSelected(float red, float green, float blue, float alpha) {
    SetIndexedColor(SelectionColor, red, green, blue, alpha);
}

void StringGob::SetIndexedColor(int index, float red, float green, float blue, float alpha) {
    // The table never shrinks here: with 2 colours, index 4 makes it 5 long, and entries 2 and 3
    // are opaque white.
    m_colors.resize(std::max(GetNumColors(), index + 1));
    m_colors[index] = {{red, green, blue, alpha}};
}

// --- Drawing and hitting.

Vector StringGob::ForEachVisibleLine(const std::function<void(int, const Vector&)>& visit) const {
    // Walks down the window: y falls by the height of each line, and a line's origin lies its
    // descent below its top. The result is the place of a line that would follow, where Render may
    // put the caret.
    float top = m_pixelOffset - RoomAbove() + Clearance;
    for (int line = m_display.firstVisibleLine; line < EndOfWindow(); line++) {
        const Vector origin{Round(RoomLeftOf(line), PixelSize), top - m_lines[line]->m_descent, 0};
        top -= m_lines[line]->m_height;
        visit(line, origin);
    }
    return {Round(m_maxWidth * m_alignment, PixelSize), top, 0};
}

void StringGob::Render() {
    if (!m_font)
        return;
    D3DRender::PushCurrentMatrix();
    // PixelOf reads the world matrix, so the place of the text must be in it before a line is
    // drawn.
    D3DRender::Transform(m_position, m_orientation);
    const ScopedRenderState unlit(D3DRS_LIGHTING, FALSE);

    const Vector below =
        ForEachVisibleLine([this](int line, const Vector& origin) { RenderLine(line, origin); });
    // The caret may stand one line past the last visible one, and is drawn there only if another
    // line fits the box.
    if (m_caret.line == EndOfWindow() && m_visibleHeight + m_pixelLineHeight * PixelSize <= HeightLimit())
        RenderCaret(below);

    D3DRender::PopCurrentMatrix();
    UseColor({});
}

void StringGob::RenderLine(int index, const Vector& origin) {
    CStringItem& line = *m_lines[index];
    UseColor(m_colors[line.m_colorIndex < GetNumColors() ? line.m_colorIndex : DefaultColor]);
    if (line.m_model) {
        D3DRender::PushCurrentMatrix();
        D3DRender::Translate(origin);
        line.m_model->Render();
        D3DRender::PopCurrentMatrix();
    }
    // Only the origin is projected, so the text keeps its size at any distance. Behind the camera
    // the text is left out, though the model was still drawn.
    if (const std::optional<POINT> pixel = PixelOf(origin))
        line.Render(m_font, pixel->x, pixel->y);
    if (m_caret.line == index)
        RenderCaret(origin);
}

void StringGob::RenderCaret(const Vector& lineOrigin) {
    const std::optional<POINT> pixel = PixelOf(lineOrigin + Vector{m_caret.x, 0, Clearance});
    if (!m_caretVisible || !pixel)
        return;
    D3DRender::PushAttrib(0);
    UseColor(CaretColor);
    m_font->TextOutA(m_caret.glyph, 1, pixel->x, pixel->y);
    D3DRender::PopAttrib();
}

CZypObject* StringGob::HitCheck(Vector start, Vector end, Vector* hit, CHitInfo* query) {
    const Pose pose = WorldPose();
    start = pose.ApplyInverse(start);
    end = pose.ApplyInverse(end);
    const Vector box[] = {{0, 0, 0}, {0, -m_maxHeight, 0}, {m_maxWidth, -m_maxHeight, 0}, {m_maxWidth, 0, 0}};
    Vector crossing;
    if (!polyhit(box, std::size(box), start, end, &crossing, nullptr))
        return nullptr;
    // The point is taken before the models are asked, because they reuse crossing. So it lies on
    // the box even when a model is struck.
    if (hit)
        *hit = pose.Apply(crossing);

    CZypObject* struck = this;
    // Models are drawn at their line's origin, hence the subtraction. If several are struck, the
    // one in the last line wins, not the nearest.
    ForEachVisibleLine([&](int line, const Vector& origin) {
        CZypObject* model = m_lines[line]->m_model;
        if (CZypObject* found =
                model ? model->HitCheck(start - origin, end - origin, &crossing, query) : nullptr)
            struck = found;
    });
    return struck;
}
