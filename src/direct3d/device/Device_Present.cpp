// Presenting, copies between surfaces, and reading back.

#include <vector>

#include <SDL_video.h>

#include "direct3d/d3dx9.h"
#include "direct3d/device/Device.h"
#include "direct3d/resources/BaseTexture.h"
#include "direct3d/resources/Surface.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/win32/user/User.h"
#include "platform/win32/window/Window.h"

using Blitter = PLX::PLX_GLBlitter;

namespace {

// Neither empty nor reaching over the edges.
bool IsPartOf(const RECT& rect, const IDirect3DSurface_Mac& surface) {
    // The bounds start at 0, so only their right and bottom edges are needed. On a surface 640
    // wide, a right edge of 640 passes and 641 fails, because the right and bottom edges are
    // exclusive.
    const RECT whole = surface.GetBounds();
    return rect.left >= 0 && rect.left < rect.right && rect.right <= whole.right && rect.top >= 0 &&
           rect.top < rect.bottom && rect.bottom <= whole.bottom;
}

// Turns origin and size into two corners: x 10, y 20, width 100 and height 50 become 10, 20, 110,
// 70.
Blitter::Rect ToBlitterRect(const OpenGLState::Box& box) {
    return {box.x, box.y, box.x + box.width, box.y + box.height};
}

// The whole surface covers the same rows counted from either end, so this one needs no flipping.
Blitter::Rect BoundsOf(const IDirect3DSurface_Mac& surface) {
    return {0, 0, static_cast<int>(surface.m_width), static_cast<int>(surface.m_height)};
}

// OpenGL counts rows from the bottom.
Blitter::Rect Flipped(const RECT& rect, const IDirect3DSurface_Mac& surface) {
    // On a surface 480 high, rows 0 to 100 from the top become 380 to 480 from the bottom. The old
    // bottom edge gives the lower number, so the rectangle keeps its corners in ascending order.
    const int height = static_cast<int>(surface.m_height);
    return {rect.left, height - rect.bottom, rect.right, height - rect.top};
}

// Zero means that the surface isn't part of a texture. Calls to the blitter pass the renderbuffer
// beside it, so one of the two can name the image.
GLuint TextureOf(const IDirect3DSurface_Mac& surface) {
    return surface.m_container ? surface.m_container->m_name : 0;
}

} // namespace

// The rectangles, the window and the dirty region are ignored. The frame number grows even when
// presenting failed.
HRESULT IDirect3DDevice_Mac::Present(const RECT*, const RECT*, HWND, const RGNDATA*) {
    const HRESULT result = PLXResolveColorBuffer();
    ++m_frameSerial;
    return result;
}

HRESULT IDirect3DDevice_Mac::PLXResolveColorBuffer() {
    if (!m_backBuffer)
        return D3DERR_INVALIDCALL;
    // The window may have changed its size, and that also changes OpenGL's viewport.
    m_window->UpdateGlBackBufferSize();
    // The cached viewport is sent again without a comparison: the cache still holds the wanted
    // value, and it is OpenGL's own value that may differ.
    glViewport(m_gl.viewport.x, m_gl.viewport.y, m_gl.viewport.width, m_gl.viewport.height);

    const HWND_Mac::Area& shown = m_window->presented;
    // With an empty area there is nothing to copy, but the swap below still takes place.
    if (shown.width > 0 && shown.height > 0) {
        // The whole back buffer is stretched over the presented area, which may be smaller than
        // the drawable and lie anywhere inside it.
        const Blitter::Rect source = BoundsOf(*m_backBuffer);
        const Blitter::Rect destination(shown.x, shown.y, shown.x + shown.width, shown.y + shown.height);
        const Blitter::Rect drawable(0, 0, m_window->drawableWidth, m_window->drawableHeight);
        // The two zeros in the destination's place name neither a texture nor a renderbuffer,
        // which means the window's own framebuffer. A failed copy returns before the swap, so a
        // frame without its picture isn't shown.
        if (!m_blitter.Blit(PLX::eBlitterActionResolve, source, destination, TextureOf(*m_backBuffer),
                            m_backBuffer->m_renderbuffer, 0, 0, source, drawable, DrawsClockwise(),
                            GetBlitterState()))
            return D3DERR_INVALIDCALL;
    }
    SDL_GL_SwapWindow(m_window->window);
    return S_OK;
}

// Collects what the blitter must put back after it has changed bindings and switches. The values
// come from the device's cache and not from OpenGL, so the cache has to be right whenever a blit
// starts. A blit that didn't restore them would make later calls that skip unchanged values go
// wrong.
Blitter::RestoreState IDirect3DDevice_Mac::GetBlitterState() const {
    return {0,
            m_gl.arrayBuffer,
            m_gl.currentProgram,
            m_boundFramebuffer,
            m_units[0].boundTexture2D,
            m_gl.activeTexture,
            m_gl.blendEnabled != 0,
            m_gl.scissorTestEnabled != 0,
            m_gl.depthTestEnabled != 0,
            m_gl.stencilTestEnabled != 0,
            ToBlitterRect(m_gl.viewport),
            ToBlitterRect(m_gl.scissorBox)};
}

// Whether a clockwise triangle survives the current culling.
bool IDirect3DDevice_Mac::DrawsClockwise() const {
    // If front faces are culled, clockwise survives when counter-clockwise is the front. If back
    // faces are culled, it survives when clockwise is the front. Example: GL_BACK with GL_CW
    // compares false with false and gives true, while GL_BACK with GL_CCW gives false. Whether
    // culling is switched on plays no part.
    return (m_gl.cullFaceMode == GL_FRONT) == (m_gl.frontFace == GL_CCW);
}

HRESULT IDirect3DDevice_Mac::StretchRect(IDirect3DSurface9* source, const RECT* sourceRect,
                                         IDirect3DSurface9* destination, const RECT* destRect,
                                         D3DTEXTUREFILTERTYPE) {
    auto* from = static_cast<IDirect3DSurface_Mac*>(source);
    auto* to = static_cast<IDirect3DSurface_Mac*>(destination);
    if (!from || !to)
        return D3DERR_INVALIDCALL;
    // A plain offscreen surface on either side is refused here. Depth surfaces pass this test and
    // are turned away in PLXStretchRectFBOBlit, with a different error code. The filter argument
    // is ignored.
    for (const IDirect3DSurface_Mac* surface : {from, to}) {
        if (!surface->IsRenderTarget() && !surface->IsDepthStencil())
            return D3DERR_NOTAVAILABLE;
    }
    return PLXStretchRectFBOBlit(from, to, sourceRect ? *sourceRect : from->GetBounds(),
                                 destRect ? *destRect : to->GetBounds());
}

// Copies colours only.
HRESULT IDirect3DDevice_Mac::PLXStretchRectFBOBlit(IDirect3DSurface_Mac* source,
                                                   IDirect3DSurface_Mac* destination, const RECT& sourceRect,
                                                   const RECT& destRect) {
    if (source->IsDepthStencil() || destination->IsDepthStencil())
        return D3DERR_INVALIDCALL;
    // Rectangles that reach over an edge are refused and not clipped. The test runs on Direct3D's
    // coordinates, before they are flipped.
    if (!IsPartOf(sourceRect, *source) || !IsPartOf(destRect, *destination))
        return D3DERR_INVALIDCALL;
    // Both rectangles are flipped, each by the height of its own surface, so the picture stays
    // upright.
    if (!m_blitter.Blit(PLX::eBlitterActionStretchRect, Flipped(sourceRect, *source),
                        Flipped(destRect, *destination), TextureOf(*source), source->m_renderbuffer,
                        TextureOf(*destination), destination->m_renderbuffer, BoundsOf(*source),
                        BoundsOf(*destination), DrawsClockwise(), GetBlitterState()))
        return D3DERR_INVALIDCALL;
    // Set only after a successful copy, since a failed one leaves no new colours that could count
    // as valid.
    destination->m_colorValid = true;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetRenderTargetData(IDirect3DSurface9* renderTarget,
                                                 IDirect3DSurface9* destination) {
    auto* source = static_cast<IDirect3DSurface_Mac*>(renderTarget);
    // Only the two formats with 32 bits per pixel are taken, because ReadBack fetches four bytes
    // for each pixel.
    if (!source || !destination || !source->IsRenderTarget() ||
        (source->m_format != D3DFMT_A8R8G8B8 && source->m_format != D3DFMT_X8R8G8B8))
        return D3DERR_INVALIDCALL;
    return ReadBack(source, destination);
}

// The window's pixels can't be read on every system, so the back buffer is read instead.
HRESULT IDirect3DDevice_Mac::GetFrontBufferData(UINT, IDirect3DSurface9* destination) {
    D3DSURFACE_DESC desc;
    if (!destination || !m_backBuffer)
        return D3DERR_INVALIDCALL;
    if (const HRESULT result = destination->GetDesc(&desc); FAILED(result))
        return result;
    // The sizes must match exactly, so nothing is scaled on this path. The format is stricter than
    // for GetRenderTargetData's source: only A8R8G8B8 will do.
    if (desc.Format != D3DFMT_A8R8G8B8 || desc.Width != m_backBuffer->m_width ||
        desc.Height != m_backBuffer->m_height)
        return D3DERR_INVALIDCALL;
    return ReadBack(m_backBuffer, destination);
}

// Callers know that the bytes arrive as red, green, blue and alpha, though the format says otherwise.
HRESULT IDirect3DDevice_Mac::ReadBack(IDirect3DSurface_Mac* source, IDirect3DSurface9* destination) {
    const UINT width = source->m_width;
    const UINT height = source->m_height;
    // Makes the source the current target and saves the old one with its viewport and scissor.
    // When this fails nothing was saved, so returning without a pop is right.
    if (const HRESULT result = PLXPushRenderTarget(source); FAILED(result))
        return result;
    // The push only marks the targets as changed. This call binds the framebuffer and attaches the
    // surface, and without it glReadPixels would read from whatever was attached before.
    const HRESULT result = PLXSyncRenderTargets();
    std::vector<uint32_t> pixels;
    if (SUCCEEDED(result)) {
        // Widening to size_t first keeps the product from wrapping at 32 bits.
        pixels.resize(size_t{width} * height);
        glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        // OpenGL delivers the bottom row first, Direct3D expects the top one first. A row is width
        // times 4 bytes, so 2560 for a width of 640.
        Flip4BPPImageVerticallyInPlace(pixels.data(), width, height, width * sizeof pixels[0]);
    }
    // Must run even when the targets couldn't be attached, or the source would remain the device's
    // target. That is why the failure is returned only after it.
    PLXPopRenderTarget();
    if (FAILED(result))
        return result;
    const RECT whole = source->GetBounds();
    const HRESULT loaded =
        D3DXLoadSurfaceFromMemory(destination, nullptr, nullptr, pixels.data(), D3DFMT_A8R8G8B8,
                                  width * sizeof pixels[0], nullptr, &whole, D3DX_FILTER_POINT, 0);
    // The mark is set only once the pixels have really arrived in the destination.
    if (SUCCEEDED(loaded))
        static_cast<IDirect3DSurface_Mac*>(destination)->m_readBack = true;
    return loaded;
}

HRESULT IDirect3DDevice_Mac::UpdateSurface(IDirect3DSurface9* source, const RECT* sourceRect,
                                           IDirect3DSurface9* destination, const POINT* destPoint) {
    if (!source || !destination)
        return D3DERR_INVALIDCALL;
    if (!destPoint)
        return D3DXLoadSurfaceFromSurface(destination, nullptr, nullptr, source, nullptr, sourceRect,
                                          D3DX_DEFAULT, 0);
    const RECT from = sourceRect ? *sourceRect : static_cast<IDirect3DSurface_Mac*>(source)->GetBounds();
    // The target rectangle takes the size of the source's, so the copy isn't scaled. A source of
    // 10, 10, 42, 26 placed at 100, 50 gives 100, 50, 132, 66.
    const RECT to{destPoint->x, destPoint->y, destPoint->x + from.right - from.left,
                  destPoint->y + from.bottom - from.top};
    return D3DXLoadSurfaceFromSurface(destination, nullptr, &to, source, nullptr, sourceRect, D3DX_DEFAULT,
                                      0);
}

// The ramp is only kept. The blitter applies the gamma, and a ramp of the desktop would apply it again.
void IDirect3DDevice_Mac::SetGammaRamp(UINT, DWORD, const D3DGAMMARAMP* ramp) {
    if (ramp)
        m_gammaRamp = *ramp;
}

void IDirect3DDevice_Mac::GetGammaRamp(UINT, D3DGAMMARAMP* ramp) {
    if (!ramp)
        return;
    if (m_gammaRamp) {
        *ramp = *m_gammaRamp;
        return;
    }
    // Without a stored ramp the caller gets a straight line. Multiplying by 0x101 repeats the byte
    // in both halves of the word: 128 becomes 0x8080, and 255 becomes 0xFFFF, so the full range is
    // reached.
    constexpr WORD ByteToWord = 0x101;
    for (size_t i = 0; i < std::size(ramp->red); ++i)
        ramp->red[i] = ramp->green[i] = ramp->blue[i] = static_cast<WORD>(i * ByteToWord);
}

BOOL IDirect3DDevice_Mac::ShowCursor(BOOL show) {
    return PLX::PLX_ShowD3DCursor(show != 0);
}
