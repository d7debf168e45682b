#pragma once

// A Direct3D device without a screen, and a quad drawn with it.

#include <string>
#include <utility>
#include <vector>

#include "direct3d/d3d9.h"
#include "pictures/PictureBench.h"

// What a quad is drawn with. It covers the whole target unless its corners say otherwise, with the picture of
// the texture upright. Render states are set for this one quad.
struct Quad {
    std::vector<IDirect3DBaseTexture9*> textures;
    std::vector<std::pair<D3DRENDERSTATETYPE, DWORD>> states;

    // Without a text for it: the texture alone, or the colour alone when there is no texture.
    std::string pixelShader;
    // v0 is the position, v1 the texture coordinates, v2 the colour.
    std::string vertexShader = R"(
        vs_2_0
        dcl_position v0
        dcl_texcoord v1
        dcl_color v2
        mov oPos, v0
        mov oT0, v1
        mov oD0, v2)";

    D3DCOLOR color = 0xFFFFFFFF;
    // From -1 to 1, y upwards. Swapping left and right turns the back to the viewer.
    float left = -1;
    float top = 1;
    float right = 1;
    float bottom = -1;
    float z = 0.5F;
};

class DeviceBench {
public:
    // A back buffer with a D24S8 depth buffer, in a window of the same size.
    DeviceBench(int width, int height);
    // Fails the test when something still holds the device.
    ~DeviceBench();
    DeviceBench(const DeviceBench&) = delete;
    DeviceBench& operator=(const DeviceBench&) = delete;

    IDirect3DDevice9* operator->() const { return device; }

    // Both give what the current render target then holds.
    Picture Draw(const Quad& quad);
    Picture Read();

    // What the window shows.
    Picture ReadWindow();

    // A texture in Direct3D's A8R8G8B8 with one level; the bench releases it.
    IDirect3DTexture9* MakeTexture(const Picture& picture);

    HWND window;
    IDirect3D9* direct3D;
    IDirect3DDevice9* device = nullptr;
    D3DPRESENT_PARAMETERS parameters{};

private:
    std::vector<IUnknown*> m_objects;
};

// The byte code of an assembly text. Fails the test when the text gives none.
std::vector<DWORD> Assemble(const std::string& text);
