#pragma once

// The last lamp, drawn on a canvas of its own, finer than the screen so that its edges come out smooth.

#include "game/opening/Canvas.h"

// How the lamp hangs at a moment.
struct LampPose {
    float turn = 0;  // around its chain, in radians; its front moves to the right
    float swing = 0; // of the chain, to the right
};

class Lamp {
public:
    Lamp(Loader& loader, IDirect3DDevice9* device);

    // In pixels of the screen. The width decides how large the lamp is; it hangs at the lower edge, and what
    // is left above it shows the chain.
    void Fit(int width, int height);
    void Draw(const LampPose& pose, const D3DXVECTOR4& light);

    IDirect3DTexture9* Picture() const { return m_canvas.texture.get(); }

    // Where the flame is, from the middle of the picture's lower edge, in parts of the picture's width.
    struct Place {
        float right;
        float up;
    };
    static Place FlamePlace(const LampPose& pose);

private:
    IDirect3DDevice9* m_device;
    std::vector<MeshPart> m_parts;
    std::vector<Held<IDirect3DPixelShader9>> m_materials; // of the parts
    Held<IDirect3DVertexShader9> m_shader;
    Held<IDirect3DVertexDeclaration9> m_layout;
    Held<IDirect3DTexture9> m_relief;
    Held<IDirect3DTexture9> m_surroundings;
    Canvas m_canvas;
};
