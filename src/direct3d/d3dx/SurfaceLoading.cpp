/*
 * Fills a rectangle of a surface with pixels from memory or from another surface, scaling and
 * converting them on the way. Both entry points settle their areas with FindArea before they lock
 * anything. A copy between surfaces either compresses directly or passes the locked source pixels
 * to D3DXLoadSurfaceFromMemory. The destination's m_readBack flag is shared between the two paths:
 * loading from memory clears it, and a copy between surfaces may set it again afterwards.
 */
#include "direct3d/d3dx/BlockCompression.h"
#include "direct3d/d3dx/PixelConversion.h"
#include "direct3d/d3dx/SurfaceLock.h"
#include "direct3d/resources/Formats.h"
#include "direct3d/resources/Surface.h"

namespace {

RECT WholeOf(const D3DSURFACE_DESC& desc) {
    return {0, 0, static_cast<LONG>(desc.Width), static_cast<LONG>(desc.Height)};
}

// Also true for rectangles whose edges are swapped.
bool IsEmpty(const RECT& rect) {
    return rect.right <= rect.left || rect.bottom <= rect.top;
}

// Subtracting as unsigned gives the right extent even where the signed difference would overflow,
// as from -2147483648 to 2147483647.
ImageSize SizeOf(const RECT& rect) {
    return {static_cast<UINT>(rect.right) - static_cast<UINT>(rect.left),
            static_cast<UINT>(rect.bottom) - static_cast<UINT>(rect.top)};
}

// Whether surfaces of this format can only be locked as a whole.
bool IsOnlyWhole(D3DFORMAT format) {
    return format == FormatPVR0 || format == FormatPVR1 || format == FormatPVR2 || format == FormatPVR3;
}

bool Is8888(D3DFORMAT format) {
    return format == D3DFMT_A8R8G8B8 || format == D3DFMT_X8R8G8B8;
}

// The area that a rectangle names, or the whole surface without one. Returns an error for an invalid
// rectangle.
HRESULT FindArea(IDirect3DSurface9* surface, const RECT* rect, D3DSURFACE_DESC& desc, RECT& area) {
    if (!surface)
        return D3DERR_INVALIDCALL;
    // desc is filled here for the caller as well, which needs the format and type later.
    if (const HRESULT result = surface->GetDesc(&desc); FAILED(result))
        return result;
    area = rect ? *rect : WholeOf(desc);
    const bool isWhole = SizeOf(area) == ImageSize{desc.Width, desc.Height};
    return IsEmpty(area) || (IsOnlyWhole(desc.Format) && !isWhole) ? D3DERR_INVALIDCALL : S_OK;
}

// The source is locked by the caller and stays locked; only the destination is locked here. There
// is one size for both sides, so nothing is scaled.
HRESULT Compress(const SurfaceLock& source, IDirect3DSurface9* destination, const RECT& destArea,
                 D3DFORMAT format, ImageSize size, bool hasAlpha) {
    SurfaceLock blocks(destination, &destArea, 0);
    if (FAILED(blocks.result))
        return blocks.result;
    Compress8888ToDXTn(format, source.image, blocks.image, size.width, size.height, hasAlpha);
    // Unlocked by hand because the destructor would drop the result.
    return blocks.Unlock();
}

} // namespace

HRESULT D3DXLoadSurfaceFromMemory(IDirect3DSurface9* destination, const PALETTEENTRY* destPalette,
                                  const RECT* destRect, const void* source, D3DFORMAT sourceFormat,
                                  UINT sourcePitch, const PALETTEENTRY* sourcePalette, const RECT* sourceRect,
                                  DWORD filter, D3DCOLOR colorKey) {
    D3DSURFACE_DESC desc;
    RECT destArea;
    if (const HRESULT result = FindArea(destination, destRect, desc, destArea); FAILED(result))
        return result;
    // The source pointer must already stand at the first pixel to copy, so the rectangle only
    // conveys a size and has to start at 0, 0.
    if (!source || !sourceRect || sourceRect->left != 0 || sourceRect->top != 0 || IsEmpty(*sourceRect))
        return D3DERR_INVALIDCALL;

    SurfaceLock lock(destination, &destArea, 0);
    if (FAILED(lock.result))
        return lock.result;
    // The cast only serves the type of pBits; PLXCopyBits takes the source as a constant
    // rectangle.
    const D3DLOCKED_RECT image = {static_cast<INT>(sourcePitch), const_cast<void*>(source)};
    const HRESULT copied = PLXCopyBits(image, lock.image, SizeOf(*sourceRect), SizeOf(destArea), sourceFormat,
                                       desc.Format, sourcePalette, destPalette, filter, colorKey);
    // Unlocks before either result is examined. A failed copy takes precedence over a failed
    // unlock.
    const HRESULT unlocked = lock.Unlock();
    if (FAILED(copied))
        return copied;
    // The surface now holds pixels in its declared format, so it no longer counts as read back.
    static_cast<IDirect3DSurface_Mac*>(destination)->m_readBack = false;
    return unlocked;
}

HRESULT D3DXLoadSurfaceFromSurface(IDirect3DSurface9* destination, const PALETTEENTRY*, const RECT* destRect,
                                   IDirect3DSurface9* source, const PALETTEENTRY*, const RECT* sourceRect,
                                   DWORD filter, D3DCOLOR) {
    D3DSURFACE_DESC from, to;
    RECT sourceArea, destArea;
    if (const HRESULT result = FindArea(destination, destRect, to, destArea); FAILED(result))
        return result;
    if (const HRESULT result = FindArea(source, sourceRect, from, sourceArea); FAILED(result))
        return result;
    if (from.Type == D3DRTYPE_CUBETEXTURE)
        return D3DERR_INVALIDCALL;
    const ImageSize size = SizeOf(sourceArea);
    const bool compresses = Is8888(from.Format) && (to.Format == D3DFMT_DXT1 || to.Format == D3DFMT_DXT3 ||
                                                    to.Format == D3DFMT_DXT5);
    // The compressor can't scale, so both areas must have the same size.
    if (compresses && size != SizeOf(destArea))
        return D3DERR_INVALIDCALL;

    // Held until the function returns, because the calls below read straight from the locked
    // pixels.
    const SurfaceLock lock(source, &sourceArea, D3DLOCK_READONLY);
    if (FAILED(lock.result))
        return lock.result;
    // The layout in memory can differ from the declared format. A difference is taken as the sign
    // that the pixels were read back.
    D3DFORMAT format = static_cast<IDirect3DSurface_Mac*>(source)->GetMemoryFormat();
    const bool isReadBack = format != from.Format;
    // Only A8R8G8B8 passes its fourth byte on as alpha; in X8R8G8B8 that byte has no meaning.
    if (compresses && !isReadBack)
        return Compress(lock, destination, destArea, to.Format, size, format == D3DFMT_A8R8G8B8);
    // Pixels that were read back keep their byte order in a plain surface, as callers expect.
    const bool staysReadBack = isReadBack && Is8888(to.Format) && to.Type == D3DRTYPE_SURFACE;
    // Naming the pixels by their declared format keeps the conversion from reordering their bytes.
    if (staysReadBack)
        format = from.Format;

    // The lock already begins at the corner of sourceArea, so the rectangle starts at 0 again. An
    // area from 16, 8 to 48, 24 becomes 0, 0, 32, 16.
    const RECT area = {0, 0, static_cast<LONG>(size.width), static_cast<LONG>(size.height)};
    const HRESULT result = D3DXLoadSurfaceFromMemory(destination, nullptr, &destArea, lock.image.pBits,
                                                     format, lock.image.Pitch, nullptr, &area, filter, 0);
    // Has to follow the call above, which sets the flag to false.
    if (staysReadBack && SUCCEEDED(result))
        static_cast<IDirect3DSurface_Mac*>(destination)->m_readBack = true;
    return result;
}
