/*
 * Gives picture tests a Direct3D device on a window of a chosen size. The constructor starts the
 * desktop, then makes the window and the device. Draw assembles shaders for one quad, draws it
 * with its textures and states, undoes those settings and returns the render target through Read.
 * Textures from MakeTexture belong to the bench, and the destructor releases them before it checks
 * that the device has nothing left.
 */
#include "DeviceBench.h"

#include <cstring>

#include <SDL.h>

#include "direct3d/d3dx9.h"
#include "direct3d/device/Device.h"
#include "direct3d/resources/Surface.h"
#include "pictures/EmulatedDesktop.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/win32/windows.h"

namespace {

// Reads the texture at s0 and leaves the vertex colour out.
constexpr const char* TextureAlone = R"(
    ps_2_0
    dcl t0.xy
    dcl_2d s0
    texld r0, t0, s0
    mov oC0, r0)";
constexpr const char* ColorAlone = R"(
    ps_2_0
    dcl v0
    mov oC0, v0)";

// 24 bytes without gaps, as the offsets 12 and 20 in VertexElements need.
struct Vertex {
    float x, y, z;
    float u, v;
    D3DCOLOR color;
};
constexpr D3DVERTEXELEMENT9 VertexElements[] = {
    {0, 0, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_POSITION, 0},
    {0, 12, D3DDECLTYPE_FLOAT2, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_TEXCOORD, 0},
    {0, 20, D3DDECLTYPE_D3DCOLOR, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_COLOR, 0},
    D3DDECL_END(),
};

// A null pointer is skipped, as it is left behind when creating an object failed.
template <class Object>
void ReleaseAll(std::initializer_list<Object*> objects) {
    for (Object* object : objects) {
        if (object)
            object->Release();
    }
}

} // namespace

// Text that doesn't assemble is a test failure that shows the text, and without a buffer the
// result is empty. The code is copied, so the buffer can be released here.
std::vector<DWORD> Assemble(const std::string& text) {
    ID3DXBuffer* buffer = nullptr;
    const HRESULT result = D3DXAssembleShader(text.c_str(), static_cast<UINT>(text.size()), nullptr, nullptr,
                                              0, &buffer, nullptr);
    EXPECT_TRUE(SUCCEEDED(result) && buffer) << text;
    if (!buffer)
        return {};
    std::vector<DWORD> code(buffer->GetBufferSize() / sizeof(DWORD));
    std::memcpy(code.data(), buffer->GetBufferPointer(), code.size() * sizeof(DWORD));
    buffer->Release();
    return code;
}

DeviceBench::DeviceBench(int width, int height) {
    StartEmulatedDesktop();
    const WNDCLASSA windowClass{.lpfnWndProc = DefWindowProcA, .lpszClassName = "Pictures"};
    RegisterClassA(&windowClass);
    window = CreateWindowExW(0, L"Pictures", L"", WS_POPUP, 0, 0, width, height, nullptr, nullptr, nullptr,
                             nullptr);
    SDL_SetWindowSize(window->window, width, height);
    MoveWindow_Win32(window, 0, 0, width, height, FALSE);

    direct3D = Direct3DCreate9(D3D_SDK_VERSION);
    parameters.SwapEffect = D3DSWAPEFFECT_DISCARD;
    parameters.Windowed = TRUE;
    parameters.EnableAutoDepthStencil = TRUE;
    parameters.AutoDepthStencilFormat = D3DFMT_D24S8;
    EXPECT_EQ(direct3D->CreateDevice(0, D3DDEVTYPE_HAL, window, D3DCREATE_HARDWARE_VERTEXPROCESSING,
                                     &parameters, &device),
              S_OK);
}

// The order matters: textures first, then the device, whose count must reach 0, and the window
// last. Whatever else a test created, it has to release before this.
DeviceBench::~DeviceBench() {
    for (IUnknown* object : m_objects)
        object->Release();
    if (device) {
        EXPECT_EQ(device->Release(), 0u) << "objects are left over";
    }
    direct3D->Release();
    DestroyWindow(window);
}

// Reads the current render target in its own size, which needn't be that of the window. The
// targets are synchronised first, so that the pixels read are those of the finished drawing.
Picture DeviceBench::Read() {
    auto* ours = static_cast<IDirect3DDevice_Mac*>(device);
    EXPECT_EQ(ours->PLXSyncRenderTargets(), S_OK);
    return ReadPicture(ours->m_renderTarget->m_width, ours->m_renderTarget->m_height);
}

// With the framebuffer object unbound, the pixels come from the window itself. It is bound again
// afterwards, or later draws would go to the window instead of the render target.
Picture DeviceBench::ReadWindow() {
    auto* ours = static_cast<IDirect3DDevice_Mac*>(device);
    ours->PLXUnbindFBO();
    Picture picture = ReadPicture(window->drawableWidth, window->drawableHeight);
    ours->PLXBindFBO();
    return picture;
}

// The bench keeps the only reference and releases it in its destructor, so callers must not
// release the texture.
IDirect3DTexture9* DeviceBench::MakeTexture(const Picture& picture) {
    IDirect3DTexture9* texture = nullptr;
    EXPECT_EQ(device->CreateTexture(picture.width, picture.height, 1, 0, D3DFMT_A8R8G8B8, D3DPOOL_MANAGED,
                                    &texture, nullptr),
              S_OK);
    D3DLOCKED_RECT locked{};
    EXPECT_EQ(texture->LockRect(0, &locked, nullptr, 0), S_OK);
    for (int y = 0; y < picture.height; ++y) {
        // Rows are Pitch bytes apart, which may be more than four times the width.
        auto* row = reinterpret_cast<D3DCOLOR*>(static_cast<BYTE*>(locked.pBits) + y * locked.Pitch);
        for (int x = 0; x < picture.width; ++x) {
            const Color& color = picture.At(x, y);
            row[x] = D3DCOLOR_ARGB(color.a, color.r, color.g, color.b);
        }
    }
    EXPECT_EQ(texture->UnlockRect(0), S_OK);
    m_objects.push_back(texture);
    return texture;
}

Picture DeviceBench::Draw(const Quad& quad) {
    IDirect3DVertexShader9* vertexShader = nullptr;
    IDirect3DPixelShader9* pixelShader = nullptr;
    IDirect3DVertexDeclaration9* declaration = nullptr;
    // The quad's own shader wins. Without one, a quad with textures shows the first texture, and
    // one without shows its colour.
    const std::string pixelText = !quad.pixelShader.empty() ? quad.pixelShader
                                  : quad.textures.empty()   ? ColorAlone
                                                            : TextureAlone;
    EXPECT_EQ(device->CreateVertexShader(Assemble(quad.vertexShader).data(), &vertexShader), S_OK);
    EXPECT_EQ(device->CreatePixelShader(Assemble(pixelText).data(), &pixelShader), S_OK);
    EXPECT_EQ(device->CreateVertexDeclaration(VertexElements, &declaration), S_OK);
    device->SetVertexShader(vertexShader);
    device->SetPixelShader(pixelShader);
    device->SetVertexDeclaration(declaration);
    for (size_t i = 0; i < quad.textures.size(); ++i)
        device->SetTexture(i, quad.textures[i]);

    std::vector<std::pair<D3DRENDERSTATETYPE, DWORD>> before;
    for (const auto& [state, value] : quad.states) {
        // The old value is written straight into the new last entry. The pointer is used before
        // the vector grows again, which could move its entries.
        device->GetRenderState(state, &before.emplace_back(state, 0).second);
        device->SetRenderState(state, value);
    }
    const Vertex vertices[] = {
        {quad.left, quad.top, quad.z, 0, 0, quad.color},
        {quad.right, quad.top, quad.z, 1, 0, quad.color},
        {quad.left, quad.bottom, quad.z, 0, 1, quad.color},
        {quad.right, quad.bottom, quad.z, 1, 1, quad.color},
    };
    EXPECT_EQ(device->DrawPrimitiveUP(D3DPT_TRIANGLESTRIP, 2, vertices, sizeof vertices[0]), S_OK);

    // Backwards, so that a state listed twice ends with its first value. If it was 0 and the quad
    // sets 1 and then 2, the saved values are 0 and 1, and 0 is put back last.
    for (auto state = before.rbegin(); state != before.rend(); ++state)
        device->SetRenderState(state->first, state->second);
    // Textures and shaders are unset so that the next draw doesn't depend on this one. The
    // declaration isn't unset.
    for (size_t i = 0; i < quad.textures.size(); ++i)
        device->SetTexture(i, nullptr);
    device->SetVertexShader(nullptr);
    device->SetPixelShader(nullptr);
    ReleaseAll<IUnknown>({vertexShader, pixelShader, declaration});
    return Read();
}
