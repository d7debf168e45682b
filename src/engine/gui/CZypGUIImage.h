#pragma once

// The pictures of the GUI: a texture drawn into a rectangle of the current GUI viewport.
//
// The caller deletes what NewCZypGUIImage returns. An image without a texture has no size and draws nothing.
// Buffered draws of one texture and opacity are collected, and appear at the next FlushBuffer: it must come
// before anything is drawn over them, and before their viewport closes.

#include "engine/gui/ZypGUI.h"

class CBaseMaterial;

namespace GuiFlip {
enum : uint8_t { None = 0, Vertical = 4, Horizontal = 8, Both = Vertical | Horizontal };
}

struct ZypGUIDrawData {
    // This takes virtual pixels.
    void SetExtent(int x, int y, int width, int height);
    void SetTiles(float u, float v);
    // Shows only this part of the picture, from 0 to 1.
    void SetPart(float left, float top, float width, float height);
    void SetTransforms(unsigned char flips, float angle, bool aboutViewportCentre);
    void SetColor(const Vector& color, float alpha);

    // In pixels of the screen, from the top left corner of the viewport.
    int32_t m_nX = 0, m_nY = 0, m_nWidth = 0, m_nHeight = 0;
    uint8_t m_nFlips = GuiFlip::None;
    // In degrees, counter-clockwise. Quarter turns turn the picture inside its rectangle. Other angles turn
    // the rectangle, which a buffered draw can't.
    float m_fAngle = 0;
    bool m_bAboutViewportCentre = false;
    Vector m_vColor = NoGuiColor;
    float m_fAlpha = 1;
    // Tiles repeat only while bWrapThatGui is set, and only for sides that are powers of two.
    float m_fTilesU = 1, m_fTilesV = 1;
    float m_fFromU = 0, m_fFromV = 0;
    bool m_bBuffered = false;
    // The left half shows the picture, and the right half its mirror image.
    bool m_bMirror = false;
    // This is the caller's own. The engine doesn't read it.
    bool m_bUserFlag = false;
};

class CZypGUIImage {
public:
    virtual ~CZypGUIImage() = default;

    virtual void SetTexture(const char* name) = 0;
    // The size of one frame in texels, and the frames across and down.
    virtual int GetImageHeight() = 0;
    virtual int GetImageWidth() = 0;
    virtual int GetNumX() = 0;
    virtual int GetNumY() = 0;
    // -1 until the first buffered draw.
    virtual int GetImageTID() = 0;
    // Draws in the top left corner, with a virtual pixel for each texel.
    virtual void Draw(float alpha) = 0;
    virtual void Draw(const ZypGUIDrawData& data) = 0;
    virtual CBaseMaterial* GetMaterial() { return nullptr; }

    // The alpha is that of untinted images; callers pass cm_fAlpha.
    static void FlushBuffer(float alpha);

    // The batch of buffered draws. Its size counts floats.
    static constexpr int BufferSize = 2048;
    static inline float cm_fGUIBuffer[BufferSize];
    static inline int32_t cm_nGUIBufferSizeUsed = 0;
    static inline int32_t cm_nGUITID = 0;
    static inline CBaseMaterial* cm_pMaterial = nullptr;
    static inline bool cm_bIsVTC = false;
    static inline float cm_fAlpha = 1;
};

// The name may be null.
CZypGUIImage* NewCZypGUIImage(const char* textureName);
