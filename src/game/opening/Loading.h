#pragma once

// Drawing material out of the game's data.

#include "core/resources/CResRef.h"
#include "direct3d/Held.h"
#include "direct3d/d3d9.h"

#include <string>
#include <vector>

// Vertices hold a position, a normal and a tangent (3 floats each) and a texture coordinate (2).
struct MeshPart {
    static constexpr UINT VertexSize = 44;

    std::string material;
    Held<IDirect3DVertexBuffer9> vertices;
    Held<IDirect3DIndexBuffer9> indices;
    UINT vertexCount = 0;
    UINT triangleCount = 0;
};

// Gives null for what can't be read, and remembers the first such name.
class Loader {
public:
    explicit Loader(IDirect3DDevice9* device)
        : m_device(device) {}

    // A TGA of 32 bits with all its smaller levels. Colours come multiplied by their opacity.
    Held<IDirect3DTexture9> Picture(const CResRef& name);
    // Shaders are stored as assembly text.
    Held<IDirect3DVertexShader9> VertexShader(const CResRef& name);
    Held<IDirect3DPixelShader9> PixelShader(const CResRef& name);
    std::vector<MeshPart> Mesh(const CResRef& name);

    // Empty when everything was there.
    const std::string& Missing() const { return m_missing; }

private:
    void Miss(const CResRef& name, const char* extension);

    IDirect3DDevice9* m_device;
    std::string m_missing;
};
