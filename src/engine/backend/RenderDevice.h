#pragma once

// One display adapter: what it can do, its modes, and the Direct3D device while it is the current one.
//
// SetWindowedMode and SetAntiAliasing only prepare the present parameters, which Init and Reset then use.

#include "direct3d/d3d9.h"
#include "engine/backend/DisplayMode.h"

#include <memory>

class RenderDevice : public LinkList2<RenderDevice> {
public:
    explicit RenderDevice(UINT adapter);
    ~RenderDevice() override;

    // Makes the Direct3D device, or resets the one that exists.
    HRESULT Init();
    HRESULT Reset();
    void Shutdown(int release);

    // The size is limited to that of the desktop.
    void SetWindowedMode(uint32_t width, uint32_t height);
    void SetAntiAliasing(int level);
    // What a level of anti-aliasing means in the current mode. A level that it lacks means none.
    D3DMULTISAMPLE_TYPE MultiSampleTypeOf(int level) const;

    static constexpr uint32_t ModeIsSet = 1;

    D3DADAPTER_IDENTIFIER9 m_identifier{};
    D3DDISPLAYMODE m_desktop{}; // Its size is the screen size with which the game started.
    std::unique_ptr<DisplayMode> m_pDesktopMode;
    DisplayMode* m_pModes = nullptr; // The full-screen modes, ascending. The device owns them.
    int32_t m_nModes = 0;
    UINT m_nAdapter;
    D3DCAPS9 m_caps{};
    D3DPRESENT_PARAMETERS m_presentParameters{};
    DisplayMode* m_pCurrentMode = nullptr;
    IDirect3DDevice9* m_pDevice = nullptr;
    uint32_t m_nModeFlags = 0;

private:
    void FindModes(D3DFORMAT format);
    bool HasMode(const D3DDISPLAYMODE& mode) const;
    void ChooseDepthStencilFormat();
};
