#pragma once

// How OpenGL ES stores images in Direct3D's formats. It takes few layouts as they are; the others become
// bytes red, green, blue, alpha.

#include <optional>
#include <vector>

#include "direct3d/d3d9.h"
#include "platform/opengl/OpenGLTypes.h"

// What glTexImage2D is told.
struct PixelStorage {
    GLenum internalFormat;
    GLenum format;
    GLenum type;
    unsigned bytesPerPixel;
};

struct UploadImage {
    PixelStorage storage;
    const BYTE* data; // Without padding between the rows. Null gives storage without contents.
};

// Nothing for formats that textures can't have. Depth formats are those of depth textures.
std::optional<PixelStorage> GetTextureStorage(D3DFORMAT format);
PixelStorage GetDepthTextureStorage(D3DFORMAT format, bool packedStencil);

GLenum GetRenderbufferStorage(D3DFORMAT format);
GLenum GetDepthRenderbufferStorage(D3DFORMAT format, bool packedStencil);

// Converts the pixels where their storage asks for it: the new ones are in the buffer then. Palette is for P8
// and has 256 entries. False when the pixels stay as they are.
bool ConvertPixels(D3DFORMAT format, UINT width, UINT height, const PALETTEENTRY* palette, UploadImage& image,
                   std::vector<BYTE>& converted);
