/*
 * Holds what 2D and cube textures share: the OpenGL name, the size and number of levels, and a
 * surface for each level of each face. CreateName has to come first, because it checks the size
 * and settles m_levelCount. CreateFace then appends the surfaces of one face, and FindSurface
 * relies on the faces having been added in order. Locking and unlocking are passed on to the
 * surface that is found.
 */
#include "direct3d/resources/BaseTexture.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "direct3d/device/Device.h"
#include "direct3d/device/Options.h"
#include "direct3d/resources/CubeTexture.h"
#include "direct3d/resources/PixelUpload.h"
#include "direct3d/resources/Surface.h"
#include "direct3d/resources/Texture.h"
#include "platform/opengl/OpenGLES.h"

namespace {

bool IsDrawnInto(DWORD usage) {
    return usage == D3DUSAGE_RENDERTARGET || usage == D3DUSAGE_DEPTHSTENCIL;
}

// Raw textures set a bit in depthSamplers of the pixel shader's key, so they lead to variants of
// their own.
DepthKind GetDepthKind(D3DFORMAT format) {
    if (format == FormatDF16 || format == FormatDF24)
        return DepthKind::Raw;
    const bool compared = format == D3DFMT_D32 || format == D3DFMT_D24S8 || format == D3DFMT_D24X8 ||
                          format == D3DFMT_D16 || format == D3DFMT_D15S1;
    return compared ? DepthKind::Compared : DepthKind::Color;
}

} // namespace

// The target, depth kind, flip and swizzle set here are what PLXCalculateMapKey reads to choose a
// pixel shader's variant. Only textures that are drawn into can be flipped.
IDirect3DBaseTexture_Mac::IDirect3DBaseTexture_Mac(IDirect3DDevice_Mac* device, D3DRESOURCETYPE type,
                                                   DWORD usage, D3DFORMAT format, D3DPOOL pool)
    : IDirect3DResource_Mac(device, type, usage, format, pool)
    , m_target(type == D3DRTYPE_CUBETEXTURE ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D)
    , m_depthKind(GetDepthKind(format))
    , m_flipped(IsDrawnInto(m_usage) && (PLXGetDefaultRTTFlipFlags() & 2))
    , m_swizzle(D3DUtils::GetTexSwizzleForD3DFORMAT(format)) {}

IDirect3DBaseTexture_Mac::~IDirect3DBaseTexture_Mac() {
    // A caller may still hold a reference to a surface and so keep it alive longer than the
    // texture. It is therefore detached before the texture's own reference is dropped.
    for (IDirect3DSurface_Mac* surface : m_surfaces) {
        surface->PLXLeaveContainer();
        surface->Release();
    }
    if (!m_device)
        return;
    m_device->ForgetTexture(this);
    if (m_name != NoName)
        m_device->MacDeleteTexture(m_name);
}

// The cast has to name the real class, because the way from the interface to this base leads
// through it. Whatever isn't a cube texture is taken for a 2D one.
IDirect3DBaseTexture_Mac* IDirect3DBaseTexture_Mac::From(IDirect3DBaseTexture9* texture) {
    if (!texture)
        return nullptr;
    if (texture->GetType() == D3DRTYPE_CUBETEXTURE)
        return static_cast<IDirect3DCubeTexture_Mac*>(texture);
    return static_cast<IDirect3DTexture_Mac*>(texture);
}

HRESULT IDirect3DBaseTexture_Mac::DescribeLevel(UINT level, D3DSURFACE_DESC* desc) const {
    // Sizes are halved for each level but never fall below 1: level 7 of a 256 x 64 texture is 2 x
    // 1.
    if (!desc || level >= m_levelCount)
        return D3DERR_INVALIDCALL;
    *desc = {m_format,
             m_type,
             m_usage,
             m_pool,
             D3DMULTISAMPLE_NONE,
             0,
             std::max(m_width >> level, 1u),
             std::max(m_height >> level, 1u)};
    return S_OK;
}

void IDirect3DBaseTexture_Mac::PLXBind() {
    if (m_device)
        m_device->MacBindTexture(m_target, m_name, false);
}

void IDirect3DBaseTexture_Mac::PLXSet_sRGB(bool on) {
    // Stores the new setting and stops if it was the same already, so the surfaces hear of real
    // changes only.
    if (std::exchange(m_sRGB, on) == on)
        return;
    for (IDirect3DSurface_Mac* surface : m_surfaces)
        surface->PLXSet_sRGB(on);
}

DWORD IDirect3DBaseTexture_Mac::ChangeLOD(DWORD lod) {
    if (m_pool != D3DPOOL_MANAGED)
        return 0;
    // Returns the previous value and limits the new one to the last level. Without levels it is 0,
    // as m_levelCount - 1 would wrap around to a huge number.
    return std::exchange(m_lod, m_levelCount ? std::min<DWORD>(lod, m_levelCount - 1) : 0);
}

// The sizes may come from files, so they are validated here.
HRESULT IDirect3DBaseTexture_Mac::CreateName(UINT width, UINT height, UINT levels) {
    if (!m_device)
        return D3DERR_NOTAVAILABLE;
    const auto largest = static_cast<UINT>(m_device->m_display.glCaps.maxTextureSize);
    if (!width || !height || width > largest || height > largest)
        return D3DERR_INVALIDCALL;
    // Depth stencil textures are let through without a storage entry for their format.
    if (m_usage != D3DUSAGE_DEPTHSTENCIL && !GetTextureStorage(m_format))
        return D3DERR_NOTAVAILABLE;

    m_width = width;
    m_height = height;
    m_nonPowerOfTwo = !std::has_single_bit(width) || !std::has_single_bit(height);
    // The larger side decides: 256 | 64 is 320, which has 9 bits, for the 9 levels from 256 down
    // to 1.
    const auto allLevels = static_cast<UINT>(std::bit_width(width | height));
    m_levelCount = levels ? std::min(levels, allLevels) : allLevels;
    // Overrides the number asked for, including 0, which otherwise means all levels.
    if (m_nonPowerOfTwo || IsDrawnInto(m_usage))
        m_levelCount = 1;

    glGenTextures(1, &m_name);
    PLXBind();
    // OpenGL starts textures with repeated wrapping, which OpenGL ES may not support for such
    // sizes. The texture must be bound by now.
    if (m_nonPowerOfTwo)
        m_device->MacSetTextureWrap(this, GL_CLAMP_TO_EDGE, GL_CLAMP_TO_EDGE, 0);
    // The initial filter of OpenGL reads mipmaps, and a texture without them would count as
    // incomplete.
    if (m_levelCount == 1)
        m_device->MacSetTextureFilter(this, GL_LINEAR, GL_LINEAR, 1);
    return S_OK;
}

HRESULT IDirect3DBaseTexture_Mac::CreateFace(GLenum uploadTarget) {
    for (UINT level = 0; level < m_levelCount; ++level) {
        // In the list before it is created, so that the destructor also releases a surface whose
        // creation fails.
        m_surfaces.push_back(new IDirect3DSurface_Mac(m_device, m_usage, m_format, m_pool));
        const HRESULT result =
            m_surfaces.back()->PLXCreate(this, m_type, uploadTarget, std::max(m_width >> level, 1u),
                                         std::max(m_height >> level, 1u), level, D3DMULTISAMPLE_NONE, false);
        if (FAILED(result))
            return result;
    }
    return S_OK;
}

IDirect3DSurface_Mac* IDirect3DBaseTexture_Mac::FindSurface(UINT face, UINT level) const {
    // With 4 levels, level 1 of face 2 is at 2 * 4 + 1 = 9. The 64 bits keep a huge face number
    // from overflowing, and the test of the level keeps a level that is too high from landing in
    // the next face.
    const uint64_t index = uint64_t{face} * m_levelCount + level;
    return level < m_levelCount && index < m_surfaces.size() ? m_surfaces[index] : nullptr;
}

HRESULT IDirect3DBaseTexture_Mac::GiveSurface(UINT face, UINT level, IDirect3DSurface9** surface) const {
    if (!m_device)
        return D3DERR_NOTAVAILABLE;
    IDirect3DSurface_Mac* found = FindSurface(face, level);
    if (!found || !surface)
        return D3DERR_INVALIDCALL;
    // FindSurface adds no reference, so the one that the caller has to release is added here.
    found->AddRef();
    *surface = found;
    return S_OK;
}

HRESULT IDirect3DBaseTexture_Mac::LockSurface(UINT face, UINT level, D3DLOCKED_RECT* locked, const RECT* rect,
                                              DWORD flags) {
    IDirect3DSurface_Mac* surface = FindSurface(face, level);
    return surface ? surface->LockRect(locked, rect, flags) : D3DERR_INVALIDCALL;
}

HRESULT IDirect3DBaseTexture_Mac::UnlockSurface(UINT face, UINT level) {
    if (!m_device)
        return D3DERR_NOTAVAILABLE;
    // Face and level must be those given to LockSurface, since the lock was made on that surface.
    IDirect3DSurface_Mac* surface = FindSurface(face, level);
    return surface ? surface->UnlockRect() : D3DERR_INVALIDCALL;
}
