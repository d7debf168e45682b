/*
 * Saves a rectangle of a surface, or the first level of a texture, as an image file. The declared
 * format decides whether the file format is allowed, while the layout in memory decides how the
 * locked pixels are read. BMP, JPEG and TGA get unpacked pixels through ReadPixels, whereas DDS
 * gets the compressed blocks unchanged. The whole file is built in memory before the path is
 * opened, so a failed encoding leaves an existing file alone.
 */
#include <cstdio>

#include "direct3d/d3dx/ImageFiles.h"
#include "direct3d/d3dx/PixelConversion.h"
#include "direct3d/d3dx/SurfaceLock.h"
#include "direct3d/resources/Formats.h"
#include "direct3d/resources/Surface.h"

namespace {

// Encode relies on this check: it treats every file format it has no case for as DDS, so PNG must
// be refused here.
bool CanSave(D3DFORMAT format, D3DXIMAGE_FILEFORMAT fileFormat) {
    switch (fileFormat) {
    case D3DXIFF_BMP:
    case D3DXIFF_JPG:
    case D3DXIFF_TGA:
        return format == D3DFMT_A8R8G8B8 || format == D3DFMT_X8R8G8B8 || format == D3DFMT_DXT1 ||
               format == D3DFMT_DXT5;
    case D3DXIFF_DDS:
        return format == D3DFMT_DXT1;
    default:
        return false;
    }
}

// Words hold red in the highest byte and alpha in the lowest. The shifts 8, 16 and 24 therefore
// write blue, green and red, and alpha follows: 0x11223344 becomes 33 22 11 44.
FilePicture ReadPixels(D3DFORMAT format, const D3DLOCKED_RECT& image, ImageSize size) {
    // The fourth byte of the X formats has no meaning, so it is left out and a pixel takes 3
    // bytes. DXT1 counts as having alpha.
    const bool hasAlpha = format != D3DFMT_X8R8G8B8 && format != D3DFMT_X8B8G8R8;
    FilePicture picture = {size.width, size.height, hasAlpha ? 4u : 3u, {}};
    const auto words = ConvertTo8888(format, nullptr, image, size);
    picture.pixels.reserve(words->size() * picture.bytesPerPixel);
    for (const uint32_t word : *words) {
        for (const int shift : {8, 16, 24})
            picture.pixels.push_back(static_cast<BYTE>(word >> shift));
        if (hasAlpha)
            picture.pixels.push_back(static_cast<BYTE>(word));
    }
    return picture;
}

// Reads the blocks of a rectangle, without the gaps between its rows.
std::vector<BYTE> ReadBlocks(D3DFORMAT format, const D3DLOCKED_RECT& image, ImageSize size) {
    const size_t rowSize = D3DUtils::GetD3DFORMATSize(format, size.width, 1, 1);
    std::vector<BYTE> blocks;
    // Blocks are 4 lines high and a partial one still counts: 10 lines make 3 rows of blocks. The
    // pitch here leads from one row of blocks to the next.
    for (UINT row = 0; row < (size.height + 3) / 4; ++row) {
        const BYTE* data = static_cast<const BYTE*>(image.pBits) + size_t{row} * image.Pitch;
        blocks.insert(blocks.end(), data, data + rowSize);
    }
    return blocks;
}

std::vector<BYTE> Encode(D3DXIMAGE_FILEFORMAT fileFormat, D3DFORMAT format, const D3DLOCKED_RECT& image,
                         ImageSize size) {
    switch (fileFormat) {
    case D3DXIFF_BMP:
        return EncodeBMP(ReadPixels(format, image, size));
    case D3DXIFF_JPG:
        return EncodeJPEG(ReadPixels(format, image, size));
    case D3DXIFF_TGA:
        return EncodeTGA(ReadPixels(format, image, size));
    default:
        return EncodeDDS(size.width, size.height, ReadBlocks(format, image, size));
    }
}

// A full disk may show only when the file is closed.
bool WriteFile(LPCSTR path, const std::vector<BYTE>& bytes) {
    // Binary mode keeps the bytes from being translated as line ends. An existing file is emptied
    // at once.
    FILE* file = std::fopen(path, "wb");
    if (!file)
        return false;
    const bool written = std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size();
    // fclose stands first so that the file is closed even after a short write.
    return std::fclose(file) == 0 && written;
}

} // namespace

HRESULT D3DXSaveSurfaceToFileA(LPCSTR file, D3DXIMAGE_FILEFORMAT format, IDirect3DSurface9* surface,
                               const PALETTEENTRY*, const RECT* rect) {
    if (!file || !surface)
        return D3DERR_INVALIDCALL;
    D3DSURFACE_DESC desc;
    if (const HRESULT result = surface->GetDesc(&desc); FAILED(result))
        return result;
    if (!CanSave(desc.Format, format))
        return D3DERR_INVALIDCALL;
    // Without a rectangle the whole surface is saved.
    const RECT area =
        rect ? *rect : RECT{0, 0, static_cast<LONG>(desc.Width), static_cast<LONG>(desc.Height)};
    if (area.right <= area.left || area.bottom <= area.top)
        return D3DERR_INVALIDCALL;

    // Stays locked until the function returns, since Encode reads directly from the image.
    const SurfaceLock lock(surface, &area, D3DLOCK_READONLY);
    if (FAILED(lock.result))
        return lock.result;
    const ImageSize size = {static_cast<UINT>(area.right - area.left),
                            static_cast<UINT>(area.bottom - area.top)};
    // Needed for reading because surfaces can hold their pixels in another layout than desc.Format
    // says.
    const D3DFORMAT memoryFormat = static_cast<IDirect3DSurface_Mac*>(surface)->GetMemoryFormat();
    const std::vector<BYTE> bytes = Encode(format, memoryFormat, lock.image, size);
    // An empty result means that encoding failed; the file isn't opened then.
    return !bytes.empty() && WriteFile(file, bytes) ? S_OK : D3DERR_INVALIDCALL;
}

HRESULT D3DXSaveTextureToFileA(LPCSTR file, D3DXIMAGE_FILEFORMAT format, IDirect3DBaseTexture9* texture,
                               const PALETTEENTRY*) {
    // The type check is what makes the cast to IDirect3DTexture9 valid. Cube textures are refused.
    if (!texture || texture->GetType() != D3DRTYPE_TEXTURE)
        return D3DERR_INVALIDCALL;
    IDirect3DSurface9* surface = nullptr;
    // The surface comes with a reference of its own, which is given back after saving whether or
    // not that succeeded.
    if (const HRESULT result = static_cast<IDirect3DTexture9*>(texture)->GetSurfaceLevel(0, &surface);
        FAILED(result))
        return result;
    const HRESULT result = D3DXSaveSurfaceToFileA(file, format, surface, nullptr, nullptr);
    surface->Release();
    return result;
}
