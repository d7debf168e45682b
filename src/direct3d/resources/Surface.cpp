// What surfaces are, and access to their pixels in memory.

#include "direct3d/resources/Surface.h"

#include <algorithm>

#include "direct3d/device/Device.h"
#include "direct3d/resources/BaseTexture.h"

// The device drops its references first, before the renderbuffers go. The last step concerns
// surfaces created or attached in the current frame, whose drawing may still be under way.
IDirect3DSurface_Mac::~IDirect3DSurface_Mac() {
    if (!m_device)
        return;
    m_device->ForgetSurface(this);
    DeleteRenderbuffer(m_renderbuffer);
    DeleteRenderbuffer(m_stencilRenderbuffer);
    if (m_attachmentPoint && PLXGetIntelDeleteRBWorkaroundEnabled(false) &&
        m_frameSerial == m_device->m_frameSerial)
        m_device->PLXForceFinishRendering();
}

HRESULT IDirect3DSurface_Mac::PLXCreate(IDirect3DBaseTexture_Mac* container, D3DRESOURCETYPE kind,
                                        GLenum uploadTarget, UINT width, UINT height, UINT level,
                                        D3DMULTISAMPLE_TYPE, bool) {
    m_container = container;
    m_kind = kind;
    m_uploadTarget = uploadTarget;
    m_width = width;
    m_height = height;
    m_level = level;
    // The size of an image one row high. For compressed formats it serves as the step from one row
    // of blocks to the next.
    m_pitch = D3DUtils::GetD3DFORMATSize(m_format, width, 1, 1);
    m_frameSerial = m_device->m_frameSerial;
    if (IsDepthStencil())
        return CreateDepthStencil();
    if (!D3DUtils::GetD3DFORMATSize(m_format, width, height, 1))
        return D3DERR_INVALIDCALL;
    // Other surfaces get no OpenGL storage here.
    return IsRenderTarget() ? CreateRenderTarget() : S_OK;
}

void IDirect3DSurface_Mac::PLXLeaveContainer() {
    if (m_device)
        m_device->ForgetSurface(this);
    m_container = nullptr;
}

HRESULT IDirect3DSurface_Mac::GetContainer(REFIID iid, void** container) {
    return m_container ? m_container->GetInterface()->QueryInterface(iid, container) : D3DERR_INVALIDCALL;
}

HRESULT IDirect3DSurface_Mac::GetDesc(D3DSURFACE_DESC* desc) {
    // A texture level is described by its texture, so this fails once the surface has left its
    // container.
    if (m_kind != D3DRTYPE_SURFACE)
        return m_container ? m_container->DescribeLevel(m_level, desc) : D3DERR_INVALIDCALL;
    if (!desc)
        return D3DERR_INVALIDCALL;
    *desc = {m_format, m_type, m_usage, m_pool, D3DMULTISAMPLE_NONE, 0, m_width, m_height};
    return S_OK;
}

D3DFORMAT IDirect3DSurface_Mac::GetMemoryFormat() const {
    // LockRect doesn't read cube map faces back, so they keep their own format unless m_readBack
    // is set.
    const bool isReadBack = m_readBack || (IsRenderTarget() && m_kind != D3DRTYPE_CUBETEXTURE);
    if (isReadBack && m_format == D3DFMT_A8R8G8B8)
        return D3DFMT_A8B8G8R8;
    if (isReadBack && m_format == D3DFMT_X8R8G8B8)
        return D3DFMT_X8B8G8R8;
    return m_format;
}

namespace {

// The bytes that a lock covers, and where its pixels start.
struct LockedBytes {
    uint64_t offset;
    uint64_t length;
    uint64_t start;
};

// Right and bottom are exclusive, and empty rectangles pass. The signs are checked first, which
// makes the casts to unsigned harmless.
bool LiesInside(const RECT& rect, UINT width, UINT height) {
    return rect.left >= 0 && rect.top >= 0 && rect.left <= rect.right && rect.top <= rect.bottom &&
           static_cast<UINT>(rect.right) <= width && static_cast<UINT>(rect.bottom) <= height;
}

// The whole image counts as locked, and only the start depends on the rectangle. With DXT1, a
// pitch of 32, left 8 and top 4, it is 32 * 1 + 8 * 2 = 48. A corner inside a block is rounded
// down to the block's beginning.
LockedBytes LocateBlocks(D3DFORMAT format, const RECT& rect, uint64_t pitch, uint64_t total) {
    const uint64_t blockSize = format == D3DFMT_DXT1 ? 8 : 16;
    return {0, total, pitch * (rect.top / 4) + blockSize * (rect.left / 4)};
}

LockedBytes LocatePixels(D3DFORMAT format, const RECT& rect, uint64_t pitch) {
    const uint64_t pixelSize = D3DUtils::GetD3DFORMATBytesPerPixel(format);
    const uint64_t offset = pitch * rect.top + pixelSize * rect.left;
    // Without this case a bottom of 0 would make the row number -1 and wrap around. Otherwise the
    // length runs from the first locked pixel to the end of the last row: with 4-byte pixels, a
    // pitch of 64 and the rectangle from (2, 1) to (5, 3), the offset is 72, the end 148 and the
    // length 76.
    const bool isEmpty = rect.top == rect.bottom;
    return {offset, isEmpty ? 0 : pitch * (rect.bottom - 1) + pixelSize * rect.right - offset, offset};
}

} // namespace

HRESULT IDirect3DSurface_Mac::LockRect(D3DLOCKED_RECT* locked, const RECT* rect, DWORD flags) {
    if (!m_device)
        return D3DERR_NOTAVAILABLE;
    if (!locked || IsDepthStencil())
        return D3DERR_INVALIDCALL;

    // Blocks are locked whole, also where they reach over the edge of the image.
    const bool inBlocks = D3DUtils::IsCompressed(m_format);
    const UINT unit = inBlocks ? 4 : 1;
    const uint64_t total = D3DUtils::GetD3DFORMATSize(m_format, m_width, m_height, 1);
    const RECT area = rect ? *rect : RECT{0, 0, static_cast<LONG>(m_width), static_cast<LONG>(m_height)};
    // The limits are rounded up to whole blocks: a compressed image 5 pixels wide accepts a right
    // edge of 8.
    if (!LiesInside(area, (m_width + unit - 1) / unit * unit, (m_height + unit - 1) / unit * unit))
        return D3DERR_INVALIDCALL;
    const LockedBytes bytes =
        inBlocks ? LocateBlocks(m_format, area, m_pitch, total) : LocatePixels(m_format, area, m_pitch);
    if (bytes.start > total)
        return D3DERR_INVALIDCALL;

    // The lock is opened even if reading back fails; the failure is then returned along with the
    // pointer.
    HRESULT result = S_OK;
    if (IsRenderTarget() && m_kind != D3DRTYPE_CUBETEXTURE && !m_readingBack) {
        m_readingBack = true; // Reading back locks this surface in turn.
        result = m_device->GetRenderTargetData(this, this);
        m_readingBack = false;
    }

    // The first lock allocates the memory, filled with zeros. Later ones ask for the same size, so
    // the memory stays where it is and pointers from locks still open remain valid.
    m_pixels.resize(total);
    m_locks.push_back({flags, static_cast<DWORD>(bytes.offset), static_cast<DWORD>(bytes.length),
                       m_pixels.data() + bytes.offset,
                       (flags & (D3DLOCK_READONLY | D3DLOCK_NO_DIRTY_UPDATE)) != 0});
    *locked = {static_cast<INT>(m_pitch), m_pixels.data() + bytes.start};
    return result;
}

HRESULT IDirect3DSurface_Mac::UnlockRect() {
    if (!m_device)
        return D3DERR_NOTAVAILABLE;
    if (m_locks.empty())
        return D3DERR_INVALIDCALL;
    // Locks are closed in reverse order, the latest first.
    const DXLockInfo lock = m_locks.back();
    m_locks.pop_back();
    // Collected over nested locks, so that a read-only lock closed last doesn't hide an earlier
    // write. The mark also stays set when the upload is skipped below, and a later unlock can then
    // make up for it.
    m_changed |= !lock.noUpload;
    if (!m_changed || !m_locks.empty() || m_readingBack || !m_container || IsRenderTarget() ||
        IosIgnoreTextureUpload)
        return S_OK;
    return PLXSendTextureToCard();
}
