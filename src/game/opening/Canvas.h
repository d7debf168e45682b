#pragma once

// Surfaces to draw on, and rectangles drawn on them.

#include "direct3d/Held.h"
#include "direct3d/d3dx9.h"
#include "game/opening/Loading.h"

// A texture that can be drawn on.
struct Canvas {
    Canvas() = default;
    Canvas(IDirect3DDevice9* device, int width, int height, bool withDepth);

    // What is drawn from now on goes onto this one, which is empty at first.
    void Begin(IDirect3DDevice9* device) const;

    Held<IDirect3DTexture9> texture;
    Held<IDirect3DSurface9> surface;
    Held<IDirect3DSurface9> depth;
    int width = 0;
    int height = 0;
};

// A part of the screen, in parts of its width and height.
struct Area {
    float left = 0;
    float top = 0;
    float width = 1;
    float height = 1;
};

enum class Blend { None, Over, Add };

void SetBlend(IDirect3DDevice9* device, Blend blend);
void SetPixelConstant(IDirect3DDevice9* device, UINT number, const D3DXVECTOR4& value);

// Draws rectangles with a pixel shader. Its texture coordinates run from 0 to 1, starting at the upper left.
class Rectangles {
public:
    explicit Rectangles(Loader& loader, IDirect3DDevice9* device);

    void Draw(IDirect3DPixelShader9* shader, const Area& area, Blend blend) const;

private:
    IDirect3DDevice9* m_device;
    Held<IDirect3DVertexShader9> m_shader;
    Held<IDirect3DVertexDeclaration9> m_layout;
};
