#pragma once

// The picture of the opening: the lamp over the water, its light, and the text.

#include "game/opening/Lamp.h"
#include "game/opening/OpeningScript.h"
#include "game/opening/Screen.h"
#include "game/opening/TextLine.h"

#include <string>

class Stage {
public:
    Stage(Screen& screen, const OpeningChoice& choice);
    Stage(const Stage&) = delete;
    Stage& operator=(const Stage&) = delete;

    // What is missing in the game's data; empty when everything is there.
    const std::string& Missing() const { return m_loader.Missing(); }

    // Into the back buffer. The seconds count from when the picture begins to appear.
    void Draw(double seconds, const LampPose& pose);

private:
    void Fit();
    Area LampArea() const;
    void DrawBackdrop(double seconds, const D3DXVECTOR4& flame, const D3DXVECTOR4& light);
    void DrawLamp(double seconds, const D3DXVECTOR4& flame, const D3DXVECTOR4& light);
    void DrawText(double seconds);

    Screen& m_screen;
    IDirect3DDevice9* const m_device;
    const Vector m_color;
    Loader m_loader;
    const Rectangles m_rectangles;
    const Held<IDirect3DTexture9> m_sky, m_land, m_waves;
    const Held<IDirect3DPixelShader9> m_shore, m_water, m_picture, m_halo;
    Lamp m_lamp;
    TextLine m_title, m_help;
    Held<IDirect3DSurface9> m_backBuffer;
    float m_unit = 0; // the height of the picture in pixels, less in a narrow window
};
