// The bracket around a frame, the viewport and screenshots.

#include "engine/backend/D3DRender.h"

#include "core/base/CExoString.h"
#include "direct3d/Held.h"
#include "direct3d/d3dx9.h"
#include "engine/FrameGlobals.h"
#include "engine/backend/PlayerFiles.h"
#include "engine/backend/RenderSystem.h"
#include "platform/files/Paths.h"

namespace {

// Opens and closes the device's scene, shows the finished frame, sets the viewport and saves
// screenshots. The flag bInD3dScene pairs BeginScene with EndScene, so a second call of either
// does nothing. SwapBuffers saves a requested screenshot before it presents, because the back
// buffer's contents need not outlast that. Screenshot names count up from Screen0001 to the first
// one that is free, so no earlier picture is overwritten.
CExoString FreeScreenshotName(char const* extension) {
    CExoString name;
    int number = 1;
    do {
        name.Format("Screen%04i%s", number++, extension);
    } while (PLX::PLX_GetPathType(PlayerFile(name.CStr())) != PLX::PLX_PATH_NONE);
    return name;
}

void SaveScreenshot(IDirect3DDevice9& device) {
    Held<IDirect3DSurface9> backBuffer;
    device.GetBackBuffer(0, 0, D3DBACKBUFFER_TYPE_MONO, Into(backBuffer));
    if (!backBuffer) {
        RenderSystem::Log("ScreenShot: GetBackBuffer() call failed!\n    ");
        return;
    }
    // JPEG is the default, and a setting of 0 chooses BMP. The file extension and the format
    // passed to D3DX both follow from this one value.
    const bool asJpeg = SettingsSerializer::GetSetting("Game", "ScreenShotJpg", 1) != 0;
    const CExoString name = FreeScreenshotName(asJpeg ? ".jpg" : ".bmp");
    if (SUCCEEDED(D3DXSaveSurfaceToFileA(PlayerFile(name.CStr()).c_str(), asJpeg ? D3DXIFF_JPG : D3DXIFF_BMP,
                                         backBuffer.get(), nullptr, nullptr)))
        RenderSystem::Log("ScreenShot: Saved to file %s\n", name.CStr());
    else
        RenderSystem::Log("ScreenShot: D3DXSaveSurfaceToFile() fails saving to file %s\n", name.CStr());
}

} // namespace

void D3DRender::BeginScene() {
    // If the device check fails, the flag stays false and the matching EndScene does nothing.
    if (bInD3dScene || !cm_lpd3dDevice || !RenderSystem::CheckDevice())
        return;
    cm_lpd3dDevice->BeginScene();
    bInD3dScene = true;
}

void D3DRender::EndScene(int) {
    if (!bInD3dScene || !cm_lpd3dDevice)
        return;
    cm_lpd3dDevice->EndScene();
    bInD3dScene = false;
}

void D3DRender::SwapBuffers(HDC) {
    if (!cm_lpd3dDevice)
        return;
    cm_nLastUsedVertexBuffer = -1;
    // Stream 0 is emptied, so the next frame has to bind its vertex buffer again.
    Dx9State::SetStreamSource(0, nullptr, 0, 0);
    // The request is cleared before saving, so it leads to one attempt even if that fails.
    if (std::exchange(g_bDxScreenshot, false))
        SaveScreenshot(*cm_lpd3dDevice);
    cm_lpd3dDevice->Present(nullptr, nullptr, nullptr, nullptr);
}

void D3DRender::SetViewPort(int x, int y, int width, int height) {
    if (!cm_lpd3dDevice)
        return;
    cm_D3DViewPort = {static_cast<DWORD>(x),
                      static_cast<DWORD>(y),
                      static_cast<DWORD>(width),
                      static_cast<DWORD>(height),
                      0,
                      1};
    cm_lpd3dDevice->SetViewport(&cm_D3DViewPort);
    SetBaseStates();
    // The stack starts over with this viewport as its only entry, and viewports pushed earlier are
    // forgotten.
    cm_listViewPortStack.count = 0;
    cm_listViewPortStack.Add(cm_D3DViewPort);
}
