#pragma once

// A centred line of text, written once for each size of the screen and then shown in any colour.

#include "game/opening/Canvas.h"

#include <string>

class TextLine {
public:
    struct Place {
        float middle; // from the top, in parts of the screen's height
        float size;   // of the letters, in parts of the picture's unit
    };

    TextLine(Loader& loader, IDirect3DDevice9* device, std::string text, const Place& place);

    // In pixels.
    void Fit(int screenWidth, int screenHeight, float unit);
    void Draw(const Rectangles& rectangles, const D3DXVECTOR4& color) const;

private:
    IDirect3DDevice9* m_device;
    std::string m_text;
    Place m_place;
    Held<IDirect3DPixelShader9> m_shader;
    Canvas m_canvas;
    Area m_area;
    D3DXVECTOR4 m_seam; // around the letters, in parts of the area
};

// Adds letter-spacing between capitals. Pairs that leave a gap anyway get less.
std::string SpaceOut(const std::string& text);
