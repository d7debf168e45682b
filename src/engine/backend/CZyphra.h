#pragma once

// The engine instance: it brings the render system and the back end up for a window, and takes the whole
// engine down when it is destroyed. There is one at most; NewCZyphra and DestroyCZyphra count its users.

#include "platform/win32/WindowsTypes.h"

using HGLRC = void*;

class CZyphra {
public:
    virtual ~CZyphra() = default;

    // Whether the display is in a mode of the engine's own.
    virtual bool FullScreen() = 0;
    // Only the window and the colour depth count: the size is the global screen size.
    virtual bool Initialize(HWND window, HWND parent, uint32_t width, uint32_t height, uint8_t colorDepth,
                            uint32_t refreshRate, int fullScreen, int, int) = 0;
    // Whether the display has this mode. With takeClosest, the largest one within the request will do, and
    // replaces it.
    virtual bool GetValidMode(uint32_t* width, uint32_t* height, uint8_t* depth, uint32_t* refreshRate,
                              bool takeClosest) = 0;
    virtual int InitEditor(HWND window, uint32_t width, uint32_t height) = 0;
    virtual void Reshape(int width, int height) = 0;
    virtual void RestoreDesktopDisplayMode() = 0;
    virtual void RestoreZyphraDisplayMode() = 0;
    virtual void ShutDown(int clearTextures) = 0;
    // Sets the display's gamma ramp, and remembers the power unless keepStored is set.
    virtual BOOL ResetGammaRamp(float power, int keepStored) = 0;
    virtual HGLRC GetGLContext() = 0;
    virtual void MakeCurrentGLContext(HDC deviceContext, HGLRC context) = 0;
    virtual void SwapBuffers() = 0;
};

class CZypInternal : public CZyphra {
public:
    static CZyphra* NewCZyphraInstance();
    static void DestroyCZyphraInstance();

    static inline CZypInternal* ZyphraInstance = nullptr;
    static inline int32_t ZyphraCount = 0;

    // The light that goes with the camera: 1 on, 0 off, or left to the light manager.
    static constexpr int16_t HeadLightUndecided = -1;
    static inline int16_t m_nHeadLightEnabled = HeadLightUndecided;
    static inline int16_t m_nColorDepth = 0;
};

inline void ZypEnableHeadLight() {
    CZypInternal::m_nHeadLightEnabled = 1;
}
inline void ZypDisableHeadLight() {
    CZypInternal::m_nHeadLightEnabled = 0;
}
