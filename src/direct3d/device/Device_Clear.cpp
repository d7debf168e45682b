// Clearing and filling render targets.

#include "direct3d/device/Device.h"
#include "direct3d/resources/Surface.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/win32/window/Window.h"

namespace {

// Enables all colour channels for the length of a clear, whatever the write mask says.
class AllChannels {
public:
    // glClear obeys the colour write mask, so a channel that is masked off would keep its old
    // content. The mask is changed in OpenGL alone: m_gl keeps the values that the destructor puts
    // back.
    explicit AllChannels(const OpenGLState& gl)
        : m_gl(gl)
        , m_forced(!(gl.colorMaskR && gl.colorMaskG && gl.colorMaskB && gl.colorMaskA)) {
        if (m_forced)
            glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    }
    ~AllChannels() {
        if (m_forced)
            glColorMask(m_gl.colorMaskR, m_gl.colorMaskG, m_gl.colorMaskB, m_gl.colorMaskA);
    }
    AllChannels(const AllChannels&) = delete;
    AllChannels& operator=(const AllChannels&) = delete;

private:
    // Held by reference, so the state must outlive this object and its colour mask must not change
    // in the meantime.
    const OpenGLState& m_gl;
    const bool m_forced;
};

void SetClearColor(D3DCOLOR color) {
    const auto [red, green, blue, alpha] = D3DUtils::ToColorValue(color);
    glClearColor(red, green, blue, alpha);
}

bool Covers(const RECT& rect, const RECT& other) {
    return rect.left <= other.left && rect.top <= other.top && rect.right >= other.right &&
           rect.bottom >= other.bottom;
}

} // namespace

// The targets are synced first, because glClear acts on whatever framebuffer is bound. Without any
// buffer flag nothing is cleared, and the result is still S_OK.
HRESULT IDirect3DDevice_Mac::Clear(DWORD count, const D3DRECT* rects, DWORD flags, D3DCOLOR color, float z,
                                   DWORD stencil) {
    if (const HRESULT result = PLXSyncRenderTargets(); FAILED(result))
        return result;
    const AllChannels allChannels(m_gl);
    // Both masks are copied up front, so the restore at the end doesn't depend on what m_gl holds
    // by then.
    const uint32_t depthMask = m_gl.depthWriteMask;
    const GLuint stencilMask = m_gl.stencilWriteMask;
    GLbitfield buffers = 0;
    if (flags & D3DCLEAR_TARGET) {
        SetClearColor(color);
        buffers |= GL_COLOR_BUFFER_BIT;
        m_renderTarget->m_colorValid = true;
    }
    if (flags & D3DCLEAR_ZBUFFER) {
        // glClear writes no depth while the depth mask is off.
        if (!depthMask)
            glDepthMask(GL_TRUE);
        glClearDepthf(z);
        buffers |= GL_DEPTH_BUFFER_BIT;
        if (m_packedDepthStencilClearFix && m_depthStencil && m_depthStencil->m_packedDepthStencil)
            buffers |= GL_STENCIL_BUFFER_BIT;
    }
    if (flags & D3DCLEAR_STENCIL) {
        // The stencil clear obeys its write mask too: with a mask of 0x0F only the low four bits
        // would change.
        MacSetSeparateStencilWriteMask(0xFFFFFFFF);
        glClearStencil(static_cast<GLint>(stencil));
        buffers |= GL_STENCIL_BUFFER_BIT;
    }

    // A null pointer gives an empty span whatever the count says.
    if (buffers)
        ClearRects(rects ? std::span(rects, count) : std::span<const D3DRECT>(), buffers);

    MacSetSeparateStencilWriteMask(stencilMask);
    if ((flags & D3DCLEAR_ZBUFFER) && !depthMask)
        glDepthMask(GL_FALSE);
    return S_OK;
}

// Without rectangles the whole viewport is cleared. Rectangles are clipped to the viewport and the scissor
// box.
void IDirect3DDevice_Mac::ClearRects(std::span<const D3DRECT> rects, GLbitfield buffers) {
    RECT clip{static_cast<LONG>(m_viewport.X), static_cast<LONG>(m_viewport.Y),
              static_cast<LONG>(m_viewport.X + m_viewport.Width),
              static_cast<LONG>(m_viewport.Y + m_viewport.Height)};
    const RECT whole = m_renderTarget->GetBounds();
    const auto toRect = [](const D3DRECT& rect) { return RECT{rect.x1, rect.y1, rect.x2, rect.y2}; };
    // One glClear is enough if the viewport and the first rectangle both cover the target, since
    // further rectangles could add nothing. A scissor test that is already on still limits it.
    if (Covers(clip, whole) && (rects.empty() || Covers(toRect(rects.front()), whole))) {
        glClear(buffers);
        return;
    }

    if (m_gl.scissorTestEnabled)
        IntersectRect(&clip, &clip, &m_scissorRect);
    else
        glEnable(GL_SCISSOR_TEST);
    const auto clear = [&](const RECT& rect) {
        const OpenGLState::Box box = ToOpenGL(rect);
        glScissor(box.x, box.y, box.width, box.height);
        glClear(buffers);
    };
    if (rects.empty())
        clear(clip);
    for (const D3DRECT& rect : rects) {
        const RECT wanted = toRect(rect);
        // With a clip from 0,0 to 800,600, a rectangle from 700,500 to 900,700 is cleared only as
        // far as 800,600. One that starts at x = 800 is skipped.
        if (RECT visible; IntersectRect(&visible, &wanted, &clip))
            clear(visible);
    }
    // The box goes back even when the test is off, so that OpenGL and m_gl agree once it is next
    // enabled.
    const OpenGLState::Box& box = m_gl.scissorBox;
    glScissor(box.x, box.y, box.width, box.height);
    if (!m_gl.scissorTestEnabled)
        glDisable(GL_SCISSOR_TEST);
}

HRESULT IDirect3DDevice_Mac::ColorFill(IDirect3DSurface9* surface, const RECT* rect, D3DCOLOR color) {
    auto* target = static_cast<IDirect3DSurface_Mac*>(surface);
    // Only a whole render target can be filled, so any rectangle is refused.
    if (!target || rect || target->m_pool != D3DPOOL_DEFAULT || !target->IsRenderTarget())
        return D3DERR_INVALIDCALL;
    if (const HRESULT result = PLXPushRenderTarget(target); FAILED(result))
        return result;
    const HRESULT result = PLXSyncRenderTargets();
    if (SUCCEEDED(result)) {
        const AllChannels allChannels(m_gl);
        SetClearColor(color);
        // An enabled scissor test would confine the fill to its box.
        if (m_gl.scissorTestEnabled)
            glDisable(GL_SCISSOR_TEST);
        glClear(GL_COLOR_BUFFER_BIT);
        if (m_gl.scissorTestEnabled)
            glEnable(GL_SCISSOR_TEST);
        target->m_colorValid = true;
    }
    // Reached after every successful push, even if the sync failed, so that pushes and pops stay
    // paired.
    PLXPopRenderTarget();
    return result;
}
