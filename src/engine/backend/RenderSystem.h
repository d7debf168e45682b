#pragma once

// Owns Direct3D, the adapters and the current device, applies the render settings, and rebuilds the device
// when it is lost or its mode changes. It also keeps "logs\d3d.log", the log of the whole game.
//
// Main thread only, except for Log.

#include "engine/backend/RenderDevice.h"
#include "engine/backend/RenderSettings.h"

class RenderSystem {
public:
    static constexpr int NoAdapter = -1;

    // Loads the settings and makes the device. Negative on failure.
    static HRESULT Init(HWND window);
    static void Shutdown();

    // Null applies the current settings again. A new mode takes effect at the next CheckDevice.
    static HRESULT ApplySettings(RenderSettings* settings);
    static HRESULT InitDevice(int adapter);

    // 1 when the device can be drawn to. Carries out a reset that is due.
    static int CheckDevice();
    // Makes a reset due.
    static void RequestReset();
    static HRESULT DestroyDeviceResources();
    static HRESULT CreateDeviceResources();

    // Null while there is none.
    static IDirect3DDevice9* Device() { return pCurDev ? pCurDev->m_pDevice : nullptr; }
    // Those of the current device, which must exist.
    static const D3DCAPS9& Caps() { return pCurDev->m_caps; }

    // Appends at most 511 characters to the log. Callers end their own lines.
    static void Log(char const* format, ...) __attribute__((format(printf, 1, 2)));
    // Sends the lines of the core library to this log too. Init does so, and a program may do it earlier.
    static void InstallLog();
    // The place for a breakpoint on the results of device calls. It never reports a failure.
    static int LogError(HRESULT, char const*, int) { return 0; }
    // "D3DFMT_A8R8G8B8" and so on, or "???".
    static char const* FormatName(D3DFORMAT format);

    // Writes the stencil buffer as a grey picture, "Stencil_0000.jpg" and onwards, among the player's data.
    static void SaveStencilBuffer();

    static inline IDirect3D9* lpD3D = nullptr;
    static inline RenderDevice* devices = nullptr; // Owned, in the order of the adapters.
    static inline int32_t device_count = 0;
    static inline RenderDevice* pCurDev = nullptr;
    static inline int32_t iCurDev = NoAdapter;
    static inline RenderSettings r_settings;
    static inline int32_t ResetDevice = 0;
};

inline HWND ApplicationWindow = nullptr;

// A reset of the device is due or under way.
inline bool g_bDeviceResetting = false;
