#pragma once

// A Direct3D device that draws one point a vertex into a row of pixels of whole floats.

#include <string>
#include <vector>

#include "direct3d/DeviceBench.h"
#include "direct3d/judge/ShaderInterpreter.h"

namespace judge {

class PointTarget {
public:
    explicit PointTarget(int width);
    ~PointTarget();
    PointTarget(const PointTarget&) = delete;
    PointTarget& operator=(const PointTarget&) = delete;

    // False where OpenGL has no such pixels.
    bool IsReady() const { return m_isReady; }

    IDirect3DDevice9* operator->() const { return m_bench.device; }

    template <class Vertex>
    void SetStream(UINT stream, const std::vector<Vertex>& vertices) {
        SetStream(stream, vertices.data(), vertices.size(), sizeof(Vertex));
    }
    void SetProgram(const char* text, const D3DVERTEXELEMENT9* elements);
    void SetConstant(UINT number, const Float4& value);

    // The x at which a vertex hits its pixel.
    float PlaceOf(int pixel) const { return (2 * pixel + 1.0F) / m_width - 1; }

    // What the pixel shader makes of each vertex's point.
    std::vector<Float4> Draw(const std::string& pixelText);

private:
    void SetStream(UINT stream, const void* vertices, size_t count, size_t stride);

    const int m_width;
    DeviceBench m_bench;
    IDirect3DSurface9* m_surface = nullptr;
    std::vector<IUnknown*> m_objects;
    bool m_isReady = false;
};

} // namespace judge
