#pragma once

// Drawing over the whole viewport, for the screen effects and the shadows. All of it needs a device.

#include "direct3d/Held.h"
#include "engine/backend/D3DRender.h"

#include <span>

// While this lives, x and y run from -1 to 1 across the viewport. The matrix mode is world afterwards.
class ScopedScreenSpace {
public:
    ScopedScreenSpace();
    ~ScopedScreenSpace();
};

// Puts the render target, the depth surface and the viewport back at the end of the scope.
class ScopedRenderTarget {
public:
    ScopedRenderTarget();
    ~ScopedRenderTarget();

    // Draws into the whole texture, without depth and stencil.
    static void Set(IDirect3DTexture9* texture);
    // Keeps the depth surface and the viewport. The texture is at least as large as the target before.
    void SetColorOnly(IDirect3DTexture9* texture) const;

private:
    Held<IDirect3DSurface9> m_target;
    Held<IDirect3DSurface9> m_depth;
    D3DVIEWPORT9 m_viewport{};
};

Held<IDirect3DSurface9> TopLevelOf(IDirect3DTexture9* texture);

// Binds a texture that has no texture id, clamped and filtered.
void SetScreenTexture(unsigned stage, IDirect3DTexture9* texture, D3DTEXTUREFILTERTYPE filter = D3DTEXF_LINEAR);

// The part of a texture that a quad shows; v runs from the top down.
struct TextureWindow {
    float u = 0, v = 0;
    float width = 1, height = 1;
};

// The whole of a texture of this size, with texels on pixels.
TextureWindow WholeTexture(int width, int height);

// Draws a quad over the viewport with the bound program, which takes a position and one to four pairs of
// coordinates: one for each window.
void DrawScreenQuad(std::span<const TextureWindow> windows);

// Draws with the vertices' own colours under the current matrices. A fan or strip has at least three.
void DrawColoredVertices(D3DPRIMITIVETYPE fanOrStrip, std::span<const RenderVertexVC> vertices);
