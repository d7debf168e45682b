/*
 * Loads the pictures of a border, draws them and works out the room inside. The parameter record
 * holds the names and a pointer to its border; its setters load pictures straight into that
 * border, while a record without one just stores the names. Draw lays the fill down first and the
 * frame over it, then flushes the buffered pieces. The thickness of the frame comes from the
 * record or, when that is 0, from the pictures, so the inner extent can depend on what is loaded.
 */
#include "gui/drawables/CGuiBorder.h"

#include "core/base/CExoDebug.h"
#include "engine/FrameGlobals.h"
#include "gui/LayoutFields.h"

#include <algorithm>
#include <cmath>

namespace {

// A stretch along one axis, so that the same sums serve width and height.
struct Span {
    int start, length;
};

// What a frame leaves of a width or height. Where it leaves next to nothing, that is the middle line.
Span InsideFrame(Span whole, int corner, int edgeWidth) {
    // A length of 100 with corners of 10 leaves 80, starting 10 in. A length of 15 would leave -5,
    // so the result is an empty span 7 in. A middle shorter than half an edge picture counts as
    // nothing too.
    const int middle = whole.length - 2 * corner;
    if (middle < 1 || edgeWidth / 2 > middle)
        return {whole.start + whole.length / 2, 0};
    return {whole.start + corner, middle};
}

Span Centred(Span whole, int length) {
    // A length of 40 in a span of 100 starts 30 in. One that is too long gets the whole span, and
    // so is squeezed into it.
    return length < whole.length ? Span{whole.start + (whole.length - length) / 2, length} : whole;
}

// How a side of the frame is shared between its two corners and the edge between them.
struct Side {
    // Without room for one edge picture the corners share the whole side, and the near one takes
    // the odd unit: 15 becomes 8 and 7. Otherwise the edge repeats to the nearest whole number, so
    // a middle of 80 with a picture of 32 gives 2.5, rounded up to 3.
    Side(int length, int corner, int edgeWidth)
        : middle(length - 2 * corner)
        , hasEdge(middle >= edgeWidth)
        , nearCorner(hasEdge ? corner : length - length / 2)
        , farCorner(hasEdge ? corner : length / 2)
        , repeats(
              std::floor(static_cast<float>(middle) / static_cast<float>(std::max(edgeWidth, 1)) + 0.5f)) {}

    // The constructor computes these from one another. Members are initialised in the order of
    // declaration, so this order has to stay.
    int middle;
    bool hasEdge;
    int nearCorner, farCorner;
    float repeats;
};

float Repeats(int length, int pictureLength, bool rounded) {
    // The picture's length must not be 0. Rounded, 100 over 64 gives 2 whole tiles, and 20 over 64
    // still gives 1; unrounded, the last tile may be cut.
    const float repeats = static_cast<float>(length) / static_cast<float>(pictureLength);
    return rounded ? std::max(std::floor(repeats + 0.5f), 1.0f) : repeats;
}

void KeepShape(ZypGUIDrawData& data, KeptShape kept) {
    if (kept == KeptShape::None || kept == KeptShape::Fit)
        return;
    // At a narrowness of 0.75, Cover takes the middle 0.75 of the picture's height, from 0.125
    // down. The tall shapes take a width of 1.33 instead, which reaches past the picture: by 0.17
    // on both sides, or by 0.33 on the right for TallFromLeft.
    const float narrowness = ScreenNarrowness();
    const bool cutsHeight = kept == KeptShape::Cover && narrowness < 1;
    const float width = cutsHeight ? 1 : 1 / narrowness, height = cutsHeight ? narrowness : 1;
    data.SetPart(kept == KeptShape::TallFromLeft ? 0 : (1 - width) / 2, (1 - height) / 2, width, height);
}

CGuiExtent FitInto(const CGuiExtent& place) {
    // At most one side shrinks, since the two scales are inverse and neither may exceed 1. At 0.75
    // the width loses a quarter and the height stays; at 1.25 the height loses a fifth. The rest
    // is split evenly around the picture.
    const float narrowness = ScreenNarrowness();
    const auto shrink = [](int length, float scale) {
        return FloatToInt(static_cast<float>(length) * std::min(scale, 1.0f) + 0.5f);
    };
    const int width = shrink(place.width, narrowness), height = shrink(place.height, 1 / narrowness);
    return {place.left + (place.width - width) / 2, place.top + (place.height - height) / 2, width, height};
}

// True when the picture has to be loaded.
bool Rename(CResRef& current, const CResRef& name, GuiReload reload) {
    // Compared before the name is stored. SetBorder passes the stored name itself, which equals
    // itself, so only Always makes that call load.
    const bool loads = reload == Always || !(current == name);
    current = name;
    return loads;
}

} // namespace

CGuiBorderParams::CGuiBorderParams(const CResRef& corner, const CResRef& edge, const CResRef& fill,
                                   FillStyle fillStyle, int dimension, float alpha, const Vector& color,
                                   int innerOffset)
    : GuiBorderValues{.m_nDimension = dimension,
                      .m_nInnerOffset = innerOffset,
                      .m_fAlpha = alpha,
                      .m_Color = color,
                      .m_nFillStyle = fillStyle}
    , m_CornerImage(corner)
    , m_EdgeImage(edge)
    , m_FillImage(fill) {}

CGuiBorderParams& CGuiBorderParams::operator=(const CGuiBorderParams& other) {
    GuiBorderValues::operator=(other);
    // A thickness of 0 is resolved here, while the other record can still ask its border. A
    // detached copy of a border with corners 16 high thus holds 16, and keeps it until the
    // dimension is set again.
    m_nDimension = other.GetBorderDim();
    m_CornerImage = other.m_CornerImage;
    m_EdgeImage = other.m_EdgeImage;
    m_FillImage = other.m_FillImage;
    // The record stays with its own border, or with none. The names are already in place, so the
    // pictures have to be loaded by force.
    SetBorder(m_pBorder);
    return *this;
}

int CGuiBorderParams::GetBorderDim() const {
    // Both pictures are needed for this. A corner without an edge leaves the thickness at 0, and
    // GetInnerExtent then takes nothing off for the frame.
    if (m_nDimension == 0 && m_pBorder && m_pBorder->m_pCornerImage && m_pBorder->m_pEdgeImage)
        return m_pBorder->m_pCornerImage->GetImageHeight();
    return m_nDimension;
}

void CGuiBorderParams::SetBorder(CGuiBorder* border) {
    m_pBorder = border;
    SetCornerImage(m_CornerImage, Always);
    SetEdgeImage(m_EdgeImage, Always);
    SetFillImage(m_FillImage, Always);
}

void CGuiBorderParams::SetCornerImage(const CResRef& name, GuiReload reload) {
    // The name is kept even without a border, and SetBorder loads it later. An empty name removes
    // the border's picture.
    if (Rename(m_CornerImage, name, reload) && m_pBorder)
        m_pBorder->m_pCornerImage = LoadGuiImage(name);
}

void CGuiBorderParams::SetEdgeImage(const CResRef& name, GuiReload reload) {
    if (Rename(m_EdgeImage, name, reload) && m_pBorder)
        m_pBorder->m_pEdgeImage = LoadGuiImage(name);
}

void CGuiBorderParams::SetFillImage(const CResRef& name, GuiReload reload) {
    if (Rename(m_FillImage, name, reload) && m_pBorder)
        m_pBorder->m_pFillImage = LoadGuiImage(name);
}

void CGuiBorderParams::SetPulsingAlpha(bool on, bool frame, bool fill) {
    m_bPulsing = on;
    m_bPulseFrame = frame;
    m_bPulseFill = fill;
}

CGuiBorder::CGuiBorder() {
    // Done in the body, because this writes to the picture pointers, which are declared after the
    // record and must exist by then.
    m_Params.SetBorder(this);
}

CGuiBorder& CGuiBorder::operator=(const CGuiBorder& other) {
    // The pictures have one owner each, so this border loads its own from the copied names.
    m_Params = other.m_Params;
    return *this;
}

void CGuiBorder::Initialize(const CGuiExtent& extent, const CGuiBorderParams& params) {
    m_Extent = extent;
    m_Params = params;
}

bool CGuiBorder::Load(CResGFF* layout, CResStruct& owner, const CExoString& name) {
    enum : uint8_t { FramePulses = 1, FillPulses = 2, FillStyleBits = 3 };
    const auto fields = LayoutFields(layout, owner).Struct(name.CStr());
    if (!fields)
        return false;
    m_Params.SetCornerImage(fields->Name("CORNER"));
    m_Params.SetEdgeImage(fields->Name("EDGE"));
    m_Params.SetFillImage(fields->Name("FILL"));
    // The mask keeps the number within the four styles: 6 becomes 2, which is Stretch.
    m_Params.m_nFillStyle = static_cast<FillStyle>(
        fields->Int("FILLSTYLE", static_cast<int>(FillStyle::Stretch)) & FillStyleBits);
    // Numbers above the last shape become Fit.
    m_Params.m_keptShape =
        static_cast<KeptShape>(std::min(fields->Byte("KEEPSHAPE"), static_cast<uint8_t>(KeptShape::Fit)));
    m_Params.m_nDimension = fields->Units("DIMENSION");
    m_Params.m_nInnerOffset = fields->Units("INNEROFFSET");
    m_Params.m_Color = fields->Color("COLOR", White);
    m_Params.m_bMirrorHalves = fields->Byte("Obj_6VertexPoly") != 0;
    const uint8_t pulsing = fields->Byte("PULSING");
    // Bit 1 pulses the frame and bit 2 the fill, so 3 pulses both. A value with neither bit, such
    // as 4, turns pulsing on without a visible effect.
    m_Params.SetPulsingAlpha(pulsing != 0, pulsing & FramePulses, pulsing & FillPulses);
    return true;
}

CGuiBorder::FrameSizes CGuiBorder::SizesOfPictures() const {
    if (const int dimension = m_Params.GetBorderDim())
        return {dimension, dimension, dimension};
    if (!m_pCornerImage)
        return {};
    // With no thickness to go by, the corner keeps its own width and height, which need not be
    // equal. Its width also stands in for that of a missing edge.
    const int cornerWidth = m_pCornerImage->GetImageWidth();
    return {cornerWidth, m_pCornerImage->GetImageHeight(),
            m_pEdgeImage ? m_pEdgeImage->GetImageWidth() : cornerWidth};
}

CGuiExtent CGuiBorder::GetInnerExtent() const {
    // Corners without edges leave all the room to the content.
    const int dimension = m_Params.GetBorderDim();
    const Span across = InsideFrame({m_Extent.left, m_Extent.width}, dimension, dimension);
    const Span down = InsideFrame({m_Extent.top, m_Extent.height}, dimension, dimension);
    const int offset = m_Params.m_nInnerOffset;
    // An offset of 2 moves the start back by 2 and adds 4 to the length. At a thickness of 10, a
    // width of 100 then gives 84, starting 8 in. A negative offset narrows the room.
    return {across.start - offset, down.start - offset, across.length + 2 * offset, down.length + 2 * offset};
}

void CGuiBorder::Draw(float dt) {
    // Scheduled events go on even when the extent is empty and nothing is drawn.
    CGuiDrawable::Draw(dt);
    if (m_Extent.IsEmpty())
        return;
    WarnOfUnfitPictures();
    if (m_pFillImage)
        DrawFill();
    if (m_pCornerImage)
        DrawFrame();
    // The frame and a tiled fill are drawn buffered, so they have to be flushed before anything
    // that should lie on top.
    CZypGUIImage::FlushBuffer(CZypGUIImage::cm_fAlpha);
}

void CGuiBorder::WarnOfUnfitPictures() const {
    if (m_pEdgeImage && !m_pCornerImage)
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CGuiBorder::Draw - if edge image exists, corner image should also exist.");
    // A set thickness overrides the sizes of the pictures, so they need not match.
    if (!m_pCornerImage || m_Params.m_nDimension != 0)
        return;
    const int height = m_pCornerImage->GetImageHeight();
    if (height != m_pCornerImage->GetImageWidth())
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CGuiBorder::Draw - corner image height and width need to be the same");
    if (m_pEdgeImage && height != 0 && height != m_pEdgeImage->GetImageHeight())
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CGuiBorder::Draw - corner image height and edge image height should be the same");
}

ZypGUIDrawData CGuiBorder::Piece(const CGuiExtent& place, bool pulses) const {
    ZypGUIDrawData data;
    data.SetExtent(place.left, place.top, place.width, place.height);
    // The shared pulsing opacity replaces the border's own; the two are not multiplied.
    data.SetColor(m_Params.m_Color, m_Params.m_bPulsing && pulses ? m_fPulsingAlpha : m_Params.m_fAlpha);
    data.m_bMirror = m_Params.m_bMirrorHalves;
    return data;
}

void CGuiBorder::DrawFill() {
    const FillStyle style = m_Params.m_nFillStyle;
    if (style == FillStyle::None)
        return;
    // Set for the other styles as well, so that a tiled fill drawn earlier doesn't leave it on for
    // this one.
    bWrapThatGui = style == FillStyle::Tile;
    const int width = m_pFillImage->GetImageWidth();
    const int height = m_pFillImage->GetImageHeight();

    CGuiExtent place = m_Extent;
    if (style == FillStyle::Centre) {
        const Span across = Centred({place.left, place.width}, width);
        const Span down = Centred({place.top, place.height}, height);
        place = {across.start, down.start, across.length, down.length};
    } else if (style == FillStyle::Stretch && m_bFillInset) {
        // The inset goes before Fit: a fill with both is only made a unit smaller.
        --place.width;
        --place.height;
    } else if (style == FillStyle::Stretch && m_Params.m_keptShape == KeptShape::Fit) {
        place = FitInto(place);
    }

    ZypGUIDrawData data = Piece(place, m_Params.m_bPulseFill);
    data.SetTransforms(GuiFlip::None, m_Params.m_fRotation, m_bFillRotatePivot);
    if (style == FillStyle::Tile) {
        // Repeats divides by these sizes.
        if (width < 1 || height < 1)
            return;
        data.SetTiles(Repeats(place.width, width, m_Params.m_bRoundTilesX),
                      Repeats(place.height, height, m_Params.m_bRoundTilesY));
        data.m_bBuffered = true;
    } else if (style == FillStyle::Stretch) {
        KeepShape(data, m_Params.m_keptShape);
    }
    m_pFillImage->Draw(data);
}

void CGuiBorder::DrawFrame() {
    const FrameSizes sizes = SizesOfPictures();
    // Corners stay square on a screen that stretches the GUI.
    const int cornerWidth = static_cast<int>(static_cast<float>(sizes.cornerWidth) * GetFontUnstretchWidth());
    // With pictures of 10 and no unstretching, an extent of 100 by 15 gets corners 10 wide, 8 high
    // at the top and 7 at the bottom. Only the top and bottom edges are drawn then, with 8 repeats
    // over the middle 80.
    const Side across(m_Extent.width, cornerWidth, sizes.edgeWidth);
    const Side down(m_Extent.height, sizes.cornerHeight, sizes.edgeWidth);
    const int left = m_Extent.left, right = m_Extent.Right() - across.farCorner;
    const int top = m_Extent.top, bottom = m_Extent.Bottom() - down.farCorner;

    const auto draw = [&](CZypGUIImage& image, const CGuiExtent& place, uint8_t flip, float angle = 0,
                          float repeats = 1) {
        ZypGUIDrawData data = Piece(place, m_Params.m_bPulseFrame);
        data.SetTransforms(flip, angle, false);
        // Repeats run along the picture's own width, for the turned edges too.
        data.SetTiles(repeats, 1);
        data.m_bBuffered = true;
        image.Draw(data);
    };
    draw(*m_pCornerImage, {left, top, across.nearCorner, down.nearCorner}, GuiFlip::None);
    draw(*m_pCornerImage, {right, top, across.farCorner, down.nearCorner}, GuiFlip::Horizontal);
    draw(*m_pCornerImage, {right, bottom, across.farCorner, down.farCorner}, GuiFlip::Both);
    draw(*m_pCornerImage, {left, bottom, across.nearCorner, down.farCorner}, GuiFlip::Vertical);
    if (!m_pEdgeImage)
        return;

    // The edges reach a unit into the corners, which hides the seams.
    enum : int { TopEdge = 0, LeftEdge = 90, BottomEdge = 180, RightEdge = 270 };
    if (across.hasEdge) {
        // A near corner of 10 and a middle of 80 give an edge from 9 to 91.
        const int start = left + across.nearCorner - 1, length = across.middle + 2;
        // The far corner is never the larger of the two, so an edge isn't thicker than the corners
        // it joins.
        draw(*m_pEdgeImage, {start, top, length, down.farCorner}, GuiFlip::None, TopEdge, across.repeats);
        draw(*m_pEdgeImage, {start, bottom, length, down.farCorner}, GuiFlip::None, BottomEdge,
             across.repeats);
    }
    if (down.hasEdge) {
        const int start = top + down.nearCorner - 1, length = down.middle + 2;
        draw(*m_pEdgeImage, {left, start, across.farCorner, length}, GuiFlip::None, LeftEdge, down.repeats);
        draw(*m_pEdgeImage, {right, start, across.farCorner, length}, GuiFlip::None, RightEdge, down.repeats);
    }
}

CGuiExtent PlaceBorders(const CGuiExtent& extent, std::initializer_list<CGuiBorder*> borders) {
    std::optional<CGuiExtent> room;
    for (CGuiBorder* border : borders) {
        border->SetExtent(extent);
        const CGuiExtent inner = border->GetInnerExtent();
        // The first border is intersected with its own room, which changes nothing. Frames of 10
        // and 14 on a square of 100 leave 72 by 72, starting 14 in. An empty list gives back the
        // extent.
        room = CGuiExtent::Intersection(room.value_or(inner), inner);
    }
    return room.value_or(extent);
}
