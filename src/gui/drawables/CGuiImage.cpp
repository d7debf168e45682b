/*
 * Draws one picture in a place worked out beforehand. SetExtent derives that place from the
 * extent, the picture's size, the style and the alignment, so a change to one of them takes effect
 * only when it runs again. Setting a new picture through the attached record does this by itself,
 * and Load does it once all fields are read.
 */
#include "gui/drawables/CGuiImage.h"

#include "engine/textures/CZypTexture.h"
#include "gui/LayoutFields.h"

#include <algorithm>

namespace {

struct Alignments {
    uint8_t near, middle, far;
};

constexpr Alignments Across{TextAlignment::Left, TextAlignment::Centre, TextAlignment::Right};
constexpr Alignments Down{TextAlignment::Top, TextAlignment::Middle, TextAlignment::Bottom};

// An alignment that is none of the three leaves the picture where it was.
void Align(int32_t& place, int32_t start, int32_t spare, uint8_t alignment, const Alignments& codes) {
    // With 60 to spare, the picture starts 0, 30 or 60 in. One that fills or exceeds the room
    // starts at its beginning, whatever the alignment.
    if (spare <= 0 || alignment == codes.near)
        place = start;
    else if (alignment == codes.middle)
        place = start + spare / 2;
    else if (alignment == codes.far)
        place = start + spare;
}

} // namespace

CGuiImageParams& CGuiImageParams::operator=(const CGuiImageParams& other) {
    GuiImageValues::operator=(other);
    // The owner isn't copied. The name already is, so the picture is loaded by force through
    // SetImageObject.
    SetImageObject(m_pImage);
    return *this;
}

void CGuiImageParams::SetImageObject(CGuiImage* image) {
    m_pImage = image;
    SetImage(m_Image, Always);
}

void CGuiImageParams::SetImage(const CResRef& name, GuiReload reload) {
    if (reload == IfChanged && m_Image == name)
        return;
    m_Image = name;
    if (!m_pImage)
        return;
    m_pImage->m_pImage = LoadGuiImage(name);
    if (m_pImage->m_pImage) {
        // The picture's size is known only once its texture is built.
        ZypTextureMakeCurrent();
        // The drawn place may depend on the size of the new picture.
        m_pImage->SetExtent(m_pImage->m_Extent);
    }
}

CGuiImage::CGuiImage() {
    m_Params.SetImageObject(this);
}

void CGuiImage::Initialize(const CGuiExtent& extent, const CGuiImageParams& params) {
    // The extent goes first, since assigning the record loads the picture and lays it out in
    // m_Extent.
    m_Extent = extent;
    m_Params = params;
}

bool CGuiImage::Load(CResGFF* layout, CResStruct& owner, const CExoString& name) {
    const auto fields = LayoutFields(layout, owner).Struct(name.CStr());
    if (!fields)
        return false;
    m_Params.SetImage(fields->Name("IMAGE"));
    // Only the lowest bit counts: 1 and 3 keep the picture's own size, 0 and 2 stretch it.
    m_Params.m_bNaturalSize = fields->Int("DRAWSTYLE") & 1;
    m_Params.m_nFlip = fields->Int("FLIPSTYLE") & GuiFlip::Both;
    m_Params.m_fRotation = fields->Float("ROTATE", 0);
    m_Params.m_nAlignment = fields->Int("ALIGNMENT", GuiImageValues().m_nAlignment) &
                            (TextAlignment::HorizontalBits | TextAlignment::VerticalBits);
    // SetImage may have laid the picture out with the old style and alignment, or not at all if
    // the name was the same.
    SetExtent(m_Extent);
    return true;
}

CGuiExtent CGuiImage::GetImageExtent() const {
    return m_pImage ? CGuiExtent{0, 0, m_pImage->GetImageWidth(), m_pImage->GetImageHeight()} : CGuiExtent{};
}

void CGuiImage::SetExtent(const CGuiExtent& extent) {
    m_Extent = extent;
    if (!m_pImage)
        return;
    if (!m_Params.m_bNaturalSize) {
        m_DrawExtent = extent;
        return;
    }
    const CGuiExtent picture = GetImageExtent();
    const uint8_t alignment = m_Params.m_nAlignment;
    // Each side is cut to the room on its own, so a large picture can lose its shape. One of 120
    // by 40 in a room of 100 by 100 is drawn 100 by 40, and when centred starts 30 down.
    m_DrawExtent.width = std::min(picture.width, extent.width);
    m_DrawExtent.height = std::min(picture.height, extent.height);
    Align(m_DrawExtent.left, extent.left, extent.width - picture.width,
          alignment & TextAlignment::HorizontalBits, Across);
    Align(m_DrawExtent.top, extent.top, extent.height - picture.height,
          alignment & TextAlignment::VerticalBits, Down);
}

void CGuiImage::Draw(float dt) {
    CGuiDrawable::Draw(dt);
    if (!m_pImage || m_Extent.width == 0 || m_Extent.height == 0)
        return;
    ZypGUIDrawData data;
    data.SetExtent(m_DrawExtent.left, m_DrawExtent.top, m_DrawExtent.width, m_DrawExtent.height);
    data.SetTransforms(m_Params.m_nFlip, m_Params.m_fRotation, false);
    // While pulsing, the shared opacity takes the place of the picture's own.
    data.SetColor(m_Params.m_Color, m_Params.m_bPulsing ? m_fPulsingAlpha : m_Params.m_fAlpha);
    m_pImage->Draw(data);
}
