// The picture of a saved game: the camera's view, drawn off the screen and written as a TGA file.

#include "direct3d/Held.h"
#include "direct3d/d3dx9.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/PlayerFiles.h"
#include "engine/backend/RenderSystem.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/textures/CZypTexture.h"
#include "engine/textures/images/Image.h"
#include "platform/text/Ascii.h"

namespace {

constexpr DWORD ClearAll = D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER | D3DCLEAR_STENCIL;

std::string SnapshotPath(const char* fileName) {
    static int unnamed = 0;
    if (!fileName || std::string_view(fileName) == "NULL")
        return PlayerFile("snap" + std::to_string(++unnamed) + ".tga");
    return AsciiLowerCase(fileName).ends_with(".tga") ? fileName : std::string(fileName) + ".tga";
}

D3DCOLOR FogColor() {
    Scene* scene = currentscene;
    for (const char* name : {"mainscene", "scene"})
        scene = scene ? scene : FindScene(name);
    const Vector fog = scene ? scene->GetFogColor() : Vector{};
    const auto byte = [](float component) { return std::clamp(FloatToInt(component * 255), 0, 255); };
    return D3DCOLOR_ARGB(255, byte(fog.x), byte(fog.y), byte(fog.z));
}

// While it lives, the device draws into surfaces of the snapshot's size, unless it has refused them.
class OffScreenTarget {
public:
    OffScreenTarget(IDirect3DDevice9& device, int width, int height)
        : m_device(device)
        , m_width(width)
        , m_height(height) {
        device.GetViewport(&m_formerViewport);
        device.GetRenderTarget(0, Into(m_formerTarget));
        device.GetDepthStencilSurface(Into(m_formerDepth));
        D3DSURFACE_DESC depth{.Format = D3DFMT_D24S8};
        if (m_formerDepth)
            m_formerDepth->GetDesc(&depth);
        device.CreateTexture(width, height, 1, D3DUSAGE_RENDERTARGET, D3DFMT_A8R8G8B8, D3DPOOL_DEFAULT,
                             Into(m_texture), nullptr);
        device.CreateDepthStencilSurface(width, height, depth.Format, D3DMULTISAMPLE_NONE, 0, FALSE,
                                         Into(m_depth), nullptr);
        if (!m_texture || !m_depth)
            return;
        m_texture->GetSurfaceLevel(0, Into(m_target));
        Use(m_target.get(), m_depth.get(),
            {0, 0, static_cast<DWORD>(width), static_cast<DWORD>(height), 0, 1});
    }
    ~OffScreenTarget() { Use(m_formerTarget.get(), m_formerDepth.get(), m_formerViewport); }

    bool IsReady() const { return m_target != nullptr; }

    // Opaque pixels of red, green, blue and alpha, the top row first. Empty when the device doesn't give
    // them.
    PixelBytes Read() const {
        Held<IDirect3DSurface9> copy;
        m_device.CreateOffscreenPlainSurface(m_width, m_height, D3DFMT_A8R8G8B8, D3DPOOL_SYSTEMMEM,
                                             Into(copy), nullptr);
        D3DLOCKED_RECT locked;
        if (!copy ||
            FAILED(D3DXLoadSurfaceFromSurface(copy.get(), nullptr, nullptr, m_target.get(), nullptr, nullptr,
                                              D3DX_DEFAULT, 0)) ||
            FAILED(copy->LockRect(&locked, nullptr, D3DLOCK_READONLY)))
            return {};
        // What the device reads back from a render target has red first, whatever the format says.
        PixelBytes pixels;
        for (int y = 0; y < m_height; ++y) {
            const uint8_t* pixel = static_cast<const uint8_t*>(locked.pBits) + y * locked.Pitch;
            for (int x = 0; x < m_width; ++x, pixel += 4)
                pixels.insert(pixels.end(), {pixel[0], pixel[1], pixel[2], 255});
        }
        copy->UnlockRect();
        return pixels;
    }

private:
    void Use(IDirect3DSurface9* target, IDirect3DSurface9* depth, const D3DVIEWPORT9& viewport) {
        m_device.SetRenderTarget(0, target);
        m_device.SetDepthStencilSurface(depth);
        m_device.SetViewport(&viewport);
        D3DRender::OnViewportChanged();
    }

    IDirect3DDevice9& m_device;
    int m_width;
    int m_height;
    D3DVIEWPORT9 m_formerViewport{};
    Held<IDirect3DSurface9> m_formerTarget;
    Held<IDirect3DSurface9> m_formerDepth;
    Held<IDirect3DTexture9> m_texture;
    Held<IDirect3DSurface9> m_target;
    Held<IDirect3DSurface9> m_depth;
};

// The effects that work on the whole screen know only the back buffer, so they are left out.
void RenderWithoutEffects(Camera& camera) {
    skippauseplaneforscreenshot = 1;
    visualizepass6 = 0;
    const auto shadowBlur = std::exchange(enableshadowblur, 0);
    const auto frameBuffer = std::exchange(doframebuffer, 0);
    const bool inScene = D3DRender::bInD3dScene;

    D3DRender::BeginScene();
    camera.RenderScene();
    if (!inScene)
        D3DRender::EndScene(0);

    skippauseplaneforscreenshot = 0;
    visualizepass6 = 1;
    enableshadowblur = shadowBlur;
    doframebuffer = frameBuffer;
}

void ClearScreen(IDirect3DDevice9& device) {
    const auto byte = [](int channel) { return FloatToInt(D3DRender::cm_pfClearColor[channel] * 255); };
    device.Clear(0, nullptr, ClearAll, D3DCOLOR_ARGB(byte(3), byte(0), byte(1), byte(2)), 1,
                 D3DRender::cm_dwClearStencil);
}

// The picture has the proportions of the viewport, whose width is rounded up to a multiple of 4.
int HeightForWidth(IDirect3DDevice9& device, int width) {
    D3DVIEWPORT9 viewport{};
    device.GetViewport(&viewport);
    return static_cast<int>(int64_t{width} * viewport.Height /
                            std::max<DWORD>((viewport.Width + 3) / 4 * 4, 4));
}

} // namespace

void ZypSaveGameSnapshot(const char* fileName, int width, bool square) {
    const std::string path = SnapshotPath(fileName);
    Gob* object = FindGob("camera");
    Camera* camera = object ? object->AsCamera() : nullptr;
    // A reset that is due must come before the off-screen surfaces, which wouldn't survive it.
    if (camera && D3DRender::cm_lpd3dDevice && (D3DRender::bInD3dScene || RenderSystem::CheckDevice())) {
        IDirect3DDevice9& device = *D3DRender::cm_lpd3dDevice;
        const int height = square ? width : HeightForWidth(device, width);
        ClearScreen(device);
        if (const OffScreenTarget target(device, width, height); target.IsReady()) {
            device.Clear(0, nullptr, ClearAll, FogColor(), 1, D3DRender::cm_dwClearStencil);
            D3DRender::LoadIdentity();
            RenderWithoutEffects(*camera);
            if (const PixelBytes pixels = target.Read(); !pixels.empty())
                return ImageWriteTGA(path.c_str(), width, height, 4, pixels.data());
        }
    }
    RenderSystem::Log("The snapshot %s can't be taken\n", path.c_str());
}
