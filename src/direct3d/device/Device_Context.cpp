// The device's OpenGL context.

#include <cstdio>

#include <SDL_video.h>

#include "direct3d/device/Device.h"
#include "platform/app/Preferences.h"
#include "platform/app/Sdl.h"
#include "platform/opengl/Errors.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/win32/window/Window.h"

HRESULT IDirect3DDevice_Mac::createGLContextMac() {
    destroyGLContext();
    // The window itself gets no depth: the device's own targets have it.
    m_context = PLX::SDL::CreateGlContext(m_window->window, 0, 0);
    if (!m_context) {
        fprintf(stderr, "The Direct3D device gets no OpenGL context: %s\n", SDL_GetError());
        return D3DERR_INVALIDCALL;
    }
    PLX::TakeErrors();
    ApplySwapInterval();
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    return S_OK;
}

void IDirect3DDevice_Mac::destroyGLContext() {
    if (!m_context)
        return;
    glFinish();
    SDL_GL_DeleteContext(m_context);
    m_context = nullptr;
}

// Some displays refuse a swap interval. The old one then stays.
void IDirect3DDevice_Mac::ApplySwapInterval() {
    const bool wait = m_present.PresentationInterval != D3DPRESENT_INTERVAL_IMMEDIATE ||
                      PLX::PLX_GetPrefBool("PLXForceVSync", false);
    SDL_GL_SetSwapInterval(wait ? 1 : 0);
}
