#pragma once

// Pictures of a few pixels, written as rows of letters, and the means to draw them.

#include "engine/FrameGlobals.h"
#include "engine/backend/D3DRender.h"
#include "engine/support/EngineBench.h"
#include "pictures/PictureBench.h"

#include <algorithm>

inline constexpr uint32_t Red = 0xFFFF0000, Green = 0xFF00FF00, Blue = 0xFF0000FF;

// A letter for each pixel, and a blank between rows: R, G, B and W are pure colours, and '.' is black.
inline std::string Letters(const Picture& picture) {
    std::string letters;
    for (int y = 0; y < picture.height; y++) {
        letters += y > 0 ? " " : "";
        for (int x = 0; x < picture.width; x++) {
            const Color& color = picture.At(x, y);
            const bool pure = std::ranges::all_of(std::array{color.r, color.g, color.b},
                                                  [](uint8_t level) { return level == 0 || level == 255; });
            letters += pure ? ".RGYBMCW"[(color.r & 1) | (color.g & 2) | (color.b & 4)] : '?';
        }
    }
    return letters;
}

// One unit is one pixel, counted from the lower left corner. Both sides of a face show its vertex colours.
inline void DrawInPixels() {
    D3DRender::SetOrthoTransform(0, g_nScreenWidth, 0, g_nScreenHeight, -10, 10);
    D3DRender::SetViewTransform({}, {});
    D3DRender::cm_dwCurrentTransformState = Zyphra::TransformWorld;
    D3DRender::LoadIdentity();
    Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_NONE);
    D3DRender::cm_lpd3dDevice->SetPixelShader(D3DRender::cm_hPassv0PixelShader);
}

// The corners of a rectangle, counter-clockwise.
inline std::vector<RenderVertexVTC> Quad(float left, float bottom, float right, float top, uint32_t color) {
    return {{{left, bottom, 0}, color},
            {{right, bottom, 0}, color},
            {{right, top, 0}, color},
            {{left, top, 0}, color}};
}

inline void DrawQuads(const std::vector<RenderVertexVTC>& vertices) {
    D3DRender::RenderObjectsVTCQuadUP(vertices.data(), static_cast<int>(vertices.size()));
}

template <class Element>
uint32_t PoolOf(const std::vector<Element>& contents) {
    const auto type = std::is_same_v<Element, uint16_t> ? Zyphra::IndexPool : Zyphra::VertexPool;
    uint32_t pool;
    D3DRender::RequestPool(type, contents.size() * sizeof(Element), Zyphra::UsageDynamicWriteOnly, 0, &pool);
    std::ranges::copy(contents, static_cast<Element*>(D3DRender::LockPool(pool, 0, 0, D3DLOCK_DISCARD)));
    D3DRender::UnlockPool(pool);
    return pool;
}

template <class Element>
std::vector<Element> operator+(std::vector<Element> first, const std::vector<Element>& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}
