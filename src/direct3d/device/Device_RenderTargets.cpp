// What the device draws into, and where in it.

#include <algorithm>
#include <cstdio>
#include <utility>

#include "direct3d/device/Device.h"
#include "direct3d/device/StateBlock.h"
#include "direct3d/resources/BaseTexture.h"
#include "direct3d/resources/Surface.h"
#include "platform/opengl/OpenGLES.h"

// Keeps track of the surfaces that the device draws into, together with the viewport and the
// scissor rectangle. Setting a target only stores it and marks it as changed; PLXSyncRenderTargets
// later attaches it to the one framebuffer object and remembers whether OpenGL can draw.
// Rectangles are kept twice, in Direct3D's form for the Get methods and in OpenGL's form, which
// depends on the height of the target. A new target therefore resets both rectangles.
// PLXPushRenderTarget and PLXPopRenderTarget wrap a temporary target, and each successful push
// needs one pop.
HRESULT IDirect3DDevice_Mac::SetRenderTarget(DWORD index, IDirect3DSurface9* renderTarget) {
    // There is a single target. Clearing another index is harmless and succeeds, while setting a
    // surface there fails.
    if (index != 0)
        return renderTarget ? D3DERR_INVALIDCALL : S_OK;
    if (!renderTarget)
        return D3DERR_INVALIDCALL;
    auto* surface = static_cast<IDirect3DSurface_Mac*>(renderTarget);
    if (surface != m_renderTarget)
        ApplyRenderTarget(surface);
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetRenderTarget(DWORD index, IDirect3DSurface9** renderTarget) {
    if (!renderTarget)
        return D3DERR_INVALIDCALL;
    *renderTarget = index == 0 ? m_renderTarget : nullptr;
    // The caller gets a reference of its own and must release it. Other indices yield null with
    // success.
    if (*renderTarget)
        (*renderTarget)->AddRef();
    return S_OK;
}

// Null is allowed and means drawing without depth. Setting the surface that is already in use does
// nothing.
HRESULT IDirect3DDevice_Mac::SetDepthStencilSurface(IDirect3DSurface9* depthStencil) {
    auto* surface = static_cast<IDirect3DSurface_Mac*>(depthStencil);
    if (surface != m_depthStencil)
        ApplyDepthStencil(surface);
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetDepthStencilSurface(IDirect3DSurface9** depthStencil) {
    if (!depthStencil || !m_depthStencil)
        return D3DERR_INVALIDCALL;
    m_depthStencil->AddRef();
    *depthStencil = m_depthStencil;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetBackBuffer(UINT, UINT, D3DBACKBUFFER_TYPE, IDirect3DSurface9** surface) {
    if (!surface || !m_backBuffer)
        return D3DERR_INVALIDCALL;
    m_backBuffer->AddRef();
    *surface = m_backBuffer;
    return S_OK;
}

// Code that drew into the window since the last frame may have changed the framebuffer binding.
HRESULT IDirect3DDevice_Mac::BeginScene() {
    // Zero stands for the window's own framebuffer. When the device's framebuffer object is
    // recorded as bound, nothing is announced again.
    if (m_boundFramebuffer == 0) {
        if (m_renderTarget)
            m_renderTarget->MakeRenderTarget(0);
        if (m_depthStencil)
            m_depthStencil->MakeDepthStencil();
    }
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::SetViewport(const D3DVIEWPORT9* viewport) {
    // A recording gets the pointer as it is, null included; only the direct path refuses null.
    if (m_recording)
        m_recording->RecordSetViewport(viewport);
    else if (viewport)
        ApplyViewport(*viewport);
    else
        return D3DERR_INVALIDCALL;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetViewport(D3DVIEWPORT9* viewport) {
    if (!viewport)
        return D3DERR_INVALIDCALL;
    *viewport = m_viewport;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::SetScissorRect(const RECT* rect) {
    if (m_recording)
        m_recording->RecordSetScissorRect(rect);
    else if (rect)
        ApplyScissor(*rect);
    else
        return D3DERR_INVALIDCALL;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetScissorRect(RECT* rect) {
    if (!rect)
        return D3DERR_INVALIDCALL;
    *rect = m_scissorRect;
    return S_OK;
}

// OpenGL counts rows from the bottom of the target.
OpenGLState::Box IDirect3DDevice_Mac::ToOpenGL(const RECT& rect) const {
    // With a target 480 high, a rectangle from row 0 to 100 starts at y 380 and is 100 high. Sizes
    // are held at 0 or more because OpenGL rejects negative ones.
    const int height = m_renderTarget ? static_cast<int>(m_renderTarget->m_height) : 0;
    return {rect.left, height - rect.bottom, std::max(rect.right - rect.left, 0),
            std::max(rect.bottom - rect.top, 0)};
}

// The depth range isn't OpenGL's: MinZ and MaxZ are only stored.
void IDirect3DDevice_Mac::ApplyViewport(const D3DVIEWPORT9& viewport) {
    // This copy stays in Direct3D's coordinates for GetViewport and for the stack. The converted
    // one below is what Present and the blitter read.
    m_viewport = viewport;
    const int left = static_cast<int>(viewport.X);
    const int top = static_cast<int>(viewport.Y);
    m_gl.viewport = ToOpenGL(
        {left, top, left + static_cast<int>(viewport.Width), top + static_cast<int>(viewport.Height)});
    glViewport(m_gl.viewport.x, m_gl.viewport.y, m_gl.viewport.width, m_gl.viewport.height);
}

void IDirect3DDevice_Mac::ApplyScissor(const RECT& rect) {
    m_scissorRect = rect;
    m_gl.scissorBox = ToOpenGL(rect);
    glScissor(m_gl.scissorBox.x, m_gl.scissorBox.y, m_gl.scissorBox.width, m_gl.scissorBox.height);
}

void IDirect3DDevice_Mac::ApplyRenderTarget(IDirect3DSurface_Mac* surface) {
    // The old target is finished while the member still points to it.
    if (m_renderTarget)
        m_renderTarget->FinishRenderTarget(0);
    m_renderTarget = surface;
    // Nothing is attached yet. Several changes in a row thus cost one attachment, in
    // PLXSyncRenderTargets.
    m_renderTargetChanged = true;
    if (!surface)
        return;
    surface->MakeRenderTarget(0);
    // The new target must already be stored, since ToOpenGL uses its height. Viewport and scissor
    // then cover all of it, with a depth range from 0 to 1.
    ApplyViewport({0, 0, surface->m_width, surface->m_height, 0, 1});
    ApplyScissor(surface->GetBounds());
}

void IDirect3DDevice_Mac::ApplyDepthStencil(IDirect3DSurface_Mac* surface) {
    if (m_depthStencil)
        m_depthStencil->FinishDepthStencil();
    m_depthStencil = surface;
    m_renderTargetChanged = true;
    if (surface)
        surface->MakeDepthStencil();
    // Has to follow the assignment above: gaining or losing the depth buffer can turn depth writes
    // on or off.
    PLXUpdateDepthMask();
}

// Removes each pointer that the device keeps in these members to a surface that is going away. The
// surface must still be alive, because the two Apply methods call it to finish its role. Saved
// entries become null, so a later pop leaves the device without a target instead of using a dead
// one.
void IDirect3DDevice_Mac::ForgetSurface(IDirect3DSurface_Mac* surface) {
    if (surface == m_renderTarget)
        ApplyRenderTarget(nullptr);
    if (surface == m_depthStencil)
        ApplyDepthStencil(nullptr);
    for (SavedRenderTarget& saved : m_renderTargetStack) {
        if (saved.surface == surface)
            saved.surface = nullptr;
    }
}

HRESULT IDirect3DDevice_Mac::PLXPushRenderTarget(IDirect3DSurface_Mac* surface) {
    // The stack has a fixed limit. A refused push has stored nothing, so its caller must not pop.
    if (!surface || m_renderTargetStack.size() >= RenderTargetStackDepth)
        return D3DERR_INVALIDCALL;
    // Saved first, because ApplyRenderTarget resets the viewport and the scissor.
    m_renderTargetStack.push_back({m_renderTarget, m_viewport, m_scissorRect});
    if (surface != m_renderTarget)
        ApplyRenderTarget(surface);
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::PLXPopRenderTarget() {
    if (m_renderTargetStack.empty())
        return D3DERR_INVALIDCALL;
    // Copied, not referenced, since pop_back destroys the entry.
    const SavedRenderTarget saved = m_renderTargetStack.back();
    m_renderTargetStack.pop_back();
    if (saved.surface != m_renderTarget)
        ApplyRenderTarget(saved.surface);
    // The rectangles come after the target: ApplyRenderTarget would overwrite them, and their
    // conversion needs the height of the restored target.
    ApplyViewport(saved.viewport);
    ApplyScissor(saved.scissor);
    return S_OK;
}

void IDirect3DDevice_Mac::PLXBindFBO() {
    // The framebuffer object is made on first use and then serves all targets.
    if (!m_framebuffer)
        glGenFramebuffers(1, &m_framebuffer);
    // exchange updates the record and returns the old binding, so OpenGL is called only when the
    // binding really changes.
    if (std::exchange(m_boundFramebuffer, m_framebuffer) != m_framebuffer)
        glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer);
}

void IDirect3DDevice_Mac::PLXUnbindFBO() {
    if (std::exchange(m_boundFramebuffer, 0) != 0)
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
}

HRESULT IDirect3DDevice_Mac::PLXSyncRenderTargets() {
    PLXBindFBO();
    // Attaching works on the bound framebuffer, hence the binding above. The work is done once
    // after a change, and m_canDraw keeps the answer for later calls. With no target the answer is
    // false.
    if (std::exchange(m_renderTargetChanged, false))
        m_canDraw = m_renderTarget && AttachTargets();
    return m_canDraw ? S_OK : D3DERR_INVALIDCALL;
}

static void Attach(const IDirect3DSurface_Mac& surface, GLenum attachment) {
    // A surface inside a texture is attached by the texture's name, with m_uploadTarget choosing
    // the image. One without a container has a renderbuffer instead.
    if (const IDirect3DBaseTexture_Mac* texture = surface.m_container)
        glFramebufferTexture2D(GL_FRAMEBUFFER, attachment, surface.m_uploadTarget, texture->m_name, 0);
    else
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, surface.m_renderbuffer);
}

static void AttachDepthStencil(const IDirect3DSurface_Mac& surface) {
    Attach(surface, GL_DEPTH_ATTACHMENT);
    // Stencil can have a buffer of its own or share the packed depth image. With neither, the
    // stencil attachment isn't touched here.
    if (surface.m_stencilRenderbuffer)
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER,
                                  surface.m_stencilRenderbuffer);
    else if (surface.m_packedDepthStencil)
        Attach(surface, GL_STENCIL_ATTACHMENT);
}

// False when OpenGL can't draw into them. Some versions take only a depth buffer of the target's own size:
// with another one the target is drawn into without depth.
bool IDirect3DDevice_Mac::AttachTargets() {
    const IDirect3DSurface_Mac& target = *m_renderTarget;
    Attach(target, target.m_attachmentPoint);
    // The depth buffer must be at least as large in both directions: 800 x 600 covers a target of
    // 640 x 480, but not one of 1024 x 512.
    const bool covered = m_depthStencil && m_depthStencil->m_width >= target.m_width &&
                         m_depthStencil->m_height >= target.m_height;
    if (covered) {
        AttachDepthStencil(*m_depthStencil);
        if (glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE)
            return true;
    }
    // Reached when the depth buffer is too small or OpenGL refused the combination. m_depthStencil
    // keeps its value, so the surface is tried again after the next change of targets.
    if (m_depthStencil)
        m_depthStencil->FinishDepthStencil();
    // Asked again because the depth attachment may have been the only obstacle. The colour target
    // alone now decides.
    const GLenum status = glCheckFramebufferStatus(GL_FRAMEBUFFER);
    if (status == GL_FRAMEBUFFER_COMPLETE)
        return true;

    static bool isLogged = false;
    // The flag is static, so one message is printed for the whole process, even with several
    // devices or different failing targets.
    if (!std::exchange(isLogged, true))
        fprintf(stderr, "OpenGL can't draw into a target of %u x %u pixels, format %u: status 0x%X\n",
                target.m_width, target.m_height, static_cast<unsigned>(target.m_format), status);
    return false;
}
