#pragma once

// A fill with a frame around it. Either may be missing, so a border is also the usual way to show a picture.
//
// The frame is made of one corner picture, the top left one, and one edge picture, the top one. The others
// are these, mirrored and turned. The fill covers the whole extent, below the frame.

#include "core/resources/CResRef.h"
#include "engine/gui/CZypGUIImage.h"
#include "gui/drawables/CGuiDrawable.h"

#include <memory>

enum class FillStyle : uint8_t { Tile = 0, Centre = 1, Stretch = 2, None = 3 };

// A wide screen stretches the GUI. A stretched fill can keep the shape that it has on a screen of 16:9 all
// the same: on others its margins are cut off. A tall one is always as high as its place, and a wider screen
// draws its sides out. One that fits in stays whole, and leaves a part of its place free.
enum class KeptShape : uint8_t { None = 0, Cover = 1, Tall = 2, TallFromLeft = 3, Fit = 4 };

// The values of a border that need no more than being stored.
struct GuiBorderValues {
    int32_t m_nDimension = 0;   // the thickness of the frame; 0 takes it from the pictures
    int32_t m_nInnerOffset = 0; // widens the inner extent on each side
    float m_fRotation = 0;      // of the fill, in degrees
    float m_fAlpha = 1;
    Vector m_Color = CGuiDrawable::White;
    FillStyle m_nFillStyle = FillStyle::Stretch;
    KeptShape m_keptShape = KeptShape::None;
    bool m_bPulsing = false;
    bool m_bPulseFrame = false;
    bool m_bPulseFill = false;
    bool m_bRoundTilesX = true;
    bool m_bRoundTilesY = true;
    bool m_bMirrorHalves = false; // each picture holds only the left half of its piece
};

class CGuiBorderParams : public GuiBorderValues {
public:
    CGuiBorderParams() = default;
    CGuiBorderParams(const CResRef& corner, const CResRef& edge, const CResRef& fill, FillStyle fillStyle,
                     int dimension, float alpha, const Vector& color, int innerOffset);
    CGuiBorderParams(const CGuiBorderParams& other) { *this = other; }
    CGuiBorderParams& operator=(const CGuiBorderParams& other);

    // The thickness of the frame, as far as it is known.
    int GetBorderDim() const;
    void SetBorder(CGuiBorder* border);
    void SetCornerImage(const CResRef& name, GuiReload reload = IfChanged);
    void SetEdgeImage(const CResRef& name, GuiReload reload = IfChanged);
    void SetFillImage(const CResRef& name, GuiReload reload = IfChanged);
    void SetPulsingAlpha(bool on, bool frame, bool fill);

    // Only the setters may change these.
    CResRef m_CornerImage;
    CResRef m_EdgeImage;
    CResRef m_FillImage;

private:
    CGuiBorder* m_pBorder = nullptr;
};

class CGuiBorder : public CGuiDrawable {
public:
    CGuiBorder();
    // Takes the other's look, but not its place.
    CGuiBorder& operator=(const CGuiBorder& other);

    void Initialize(const CGuiExtent& extent, const CGuiBorderParams& params);
    bool Load(CResGFF* layout, CResStruct& owner, const CExoString& name) override;
    void Draw(float dt) override;
    CGuiBorder* AsCGuiBorder() override { return this; }

    // Where the content goes.
    CGuiExtent GetInnerExtent() const;

    CGuiBorderParams m_Params;
    bool m_bFillInset = false;       // a stretched fill is a unit narrower and shorter
    bool m_bFillRotatePivot = false; // the fill turns about the middle of the viewport
    std::unique_ptr<CZypGUIImage> m_pCornerImage, m_pEdgeImage, m_pFillImage;

private:
    struct FrameSizes {
        int cornerWidth = 0, cornerHeight = 0, edgeWidth = 0;
    };

    FrameSizes SizesOfPictures() const;
    void WarnOfUnfitPictures() const;
    ZypGUIDrawData Piece(const CGuiExtent& place, bool pulses) const;
    void DrawFill();
    void DrawFrame();
};

// Gives the borders of a control's states one extent, and returns the room that all of them leave.
CGuiExtent PlaceBorders(const CGuiExtent& extent, std::initializer_list<CGuiBorder*> borders);
