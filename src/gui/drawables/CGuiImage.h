#pragma once

// One picture, stretched over its extent or placed in it at its own size.

#include "core/resources/CResRef.h"
#include "engine/gui/CZypGUIImage.h"
#include "engine/gui/CZypGUIString.h"
#include "gui/drawables/CGuiDrawable.h"

#include <memory>

class CGuiImage;

struct GuiImageValues {
    CResRef m_Image; // Only SetImage may change this.
    float m_fRotation = 0;
    float m_fAlpha = 1;
    Vector m_Color = CGuiDrawable::White;
    bool m_bPulsing = false;
    bool m_bNaturalSize = false;
    uint8_t m_nFlip = GuiFlip::None;
    uint8_t m_nAlignment = TextAlignment::Centre | TextAlignment::Middle; // of a picture at its own size
};

class CGuiImageParams : public GuiImageValues {
public:
    CGuiImageParams(const GuiImageValues& values = {})
        : GuiImageValues(values) {}
    CGuiImageParams(const CGuiImageParams& other)
        : GuiImageValues(other) {}
    CGuiImageParams& operator=(const CGuiImageParams& other);

    void SetImageObject(CGuiImage* image);
    void SetImage(const CResRef& name, GuiReload reload = IfChanged);

private:
    CGuiImage* m_pImage = nullptr;
};

class CGuiImage : public CGuiDrawable {
public:
    CGuiImage();

    void Initialize(const CGuiExtent& extent, const CGuiImageParams& params);
    bool Load(CResGFF* layout, CResStruct& owner, const CExoString& name) override;
    void SetExtent(const CGuiExtent& extent) override;
    void Draw(float dt) override;

    // The size of the picture itself, or all 0 without one.
    CGuiExtent GetImageExtent() const;

    CGuiExtent m_DrawExtent;
    std::unique_ptr<CZypGUIImage> m_pImage;
    CGuiImageParams m_Params;
};
