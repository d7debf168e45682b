/*
 * Draws one point for each vertex into a target that is a single row of float pixels and reads the
 * row back as colours. SetStream, SetProgram and SetConstant only prepare the device; Draw adds
 * the pixel shader, clears, draws and reads, so the others have to come first. Buffers, shaders
 * and declarations gather in m_objects until the destructor, so one target can draw repeatedly
 * with other shaders.
 */
#include "PointTarget.h"

#include <cstring>

#include "direct3d/device/Device.h"
#include "platform/opengl/OpenGLES.h"

namespace judge {

PointTarget::PointTarget(int width)
    : m_width(width)
    , m_bench(width, 1) {
    m_isReady = SUCCEEDED(m_bench->CreateRenderTarget(width, 1, D3DFMT_A32B32G32R32F, D3DMULTISAMPLE_NONE, 0,
                                                      FALSE, &m_surface, nullptr)) &&
                SUCCEEDED(m_bench->SetRenderTarget(0, m_surface)) &&
                SUCCEEDED(m_bench->SetDepthStencilSurface(nullptr)) &&
                SUCCEEDED(static_cast<IDirect3DDevice_Mac*>(m_bench.device)->PLXSyncRenderTargets());
}

PointTarget::~PointTarget() {
    // The body of a destructor runs before the members go, so the device in m_bench still exists
    // while its objects are released.
    for (IUnknown* object : m_objects)
        object->Release();
    if (m_surface)
        m_surface->Release();
}

void PointTarget::SetStream(UINT stream, const void* vertices, size_t count, size_t stride) {
    IDirect3DVertexBuffer9* buffer = nullptr;
    ASSERT_EQ(m_bench->CreateVertexBuffer(count * stride, 0, 0, D3DPOOL_MANAGED, &buffer, nullptr), S_OK);
    // Kept before the lock, since ASSERT_EQ returns from the function on failure and the buffer
    // would leak.
    m_objects.push_back(buffer);
    void* memory = nullptr;
    ASSERT_EQ(buffer->Lock(0, 0, &memory, 0), S_OK);
    std::memcpy(memory, vertices, count * stride);
    buffer->Unlock();
    m_bench->SetStreamSource(stream, buffer, 0, stride);
}

void PointTarget::SetProgram(const char* text, const D3DVERTEXELEMENT9* elements) {
    IDirect3DVertexShader9* shader = nullptr;
    ASSERT_EQ(m_bench->CreateVertexShader(Assemble(text).data(), &shader), S_OK);
    m_objects.push_back(shader);
    m_bench->SetVertexShader(shader);

    IDirect3DVertexDeclaration9* declaration = nullptr;
    ASSERT_EQ(m_bench->CreateVertexDeclaration(elements, &declaration), S_OK);
    m_objects.push_back(declaration);
    m_bench->SetVertexDeclaration(declaration);
}

void PointTarget::SetConstant(UINT number, const Float4& value) {
    m_bench->SetVertexShaderConstantF(number, value.data(), 1);
}

std::vector<Float4> PointTarget::Draw(const std::string& pixelText) {
    IDirect3DPixelShader9* shader = nullptr;
    EXPECT_EQ(m_bench->CreatePixelShader(Assemble(pixelText).data(), &shader), S_OK);
    m_objects.push_back(shader);
    m_bench->SetPixelShader(shader);
    m_bench->Clear(0, nullptr, D3DCLEAR_TARGET, 0, 1, 0);
    // Needs m_width vertices in the streams. Vertex i has to stand at PlaceOf(i) to land in
    // colors[i]: with a width of 4, pixel 0 is at 1 / 4 - 1 = -0.75.
    EXPECT_EQ(m_bench->DrawPrimitive(D3DPT_POINTLIST, 0, m_width), S_OK);
    std::vector<Float4> colors(m_width);
    glReadPixels(0, 0, m_width, 1, GL_RGBA, GL_FLOAT, colors.data());
    return colors;
}

} // namespace judge
