// From a surface's memory to its texture.

#include <algorithm>
#include <array>
#include <cstring>
#include <set>
#include <utility>

#include "core/base/Log.h"
#include "direct3d/device/Device.h"
#include "direct3d/resources/BaseTexture.h"
#include "direct3d/resources/PixelUpload.h"
#include "direct3d/resources/Surface.h"
#include "platform/opengl/Errors.h"
#include "platform/opengl/OpenGLES.h"

bool IosIgnoreTextureUpload = false;
// When set, 32-bit colour surfaces keep their bytes as they are: PLXConvertForGL returns before it
// picks BGRA or converts.
bool PLX_Surface_DoNotSwapRGBA = false;

// Callers clear OpenGL's pending errors first, so that only their own count.
HRESULT IDirect3DSurface_Mac::CheckStorage() const {
    const GLenum error = PLX::TakeErrors();
    if (error == GL_NO_ERROR)
        return S_OK;
    // The set is shared by all surfaces of the process, so a refused format is logged at its first
    // failure and later refusals stay quiet.
    static std::set<D3DFORMAT> logged;
    if (logged.insert(m_format).second) {
        LogLine("OpenGL refuses an image of %u x %u pixels, format %u, usage %u: error 0x%04X\n", m_width,
                m_height, static_cast<unsigned>(m_format), m_usage, error);
    }
    return error == GL_OUT_OF_MEMORY ? D3DERR_OUTOFVIDEOMEMORY : D3DERR_NOTAVAILABLE;
}

void IDirect3DSurface_Mac::AllocateLevel(const PixelStorage& storage) {
    m_device->MacSelectTextureUnit(0);
    m_container->PLXBind();
    // The null pointer makes OpenGL reserve the level with undefined contents.
    glTexImage2D(m_uploadTarget, 0, static_cast<GLint>(storage.internalFormat), m_width, m_height, 0,
                 storage.format, storage.type, nullptr);
}

bool IDirect3DSurface_Mac::PLXConvertForGL(UploadImage& image, std::vector<BYTE>& converted) const {
    if (m_format == D3DFMT_A8R8G8B8 || m_format == D3DFMT_X8R8G8B8) {
        if (PLX_Surface_DoNotSwapRGBA)
            return false;
        // Most textures have this layout, and many drivers take it as it is.
        if (m_device->m_display.glCaps.hasTextureBGRA && !m_sRGB) {
            // OpenGL ES expects the internal format to equal the format here. The pixels go up
            // straight from the surface's memory, without a copy.
            image.storage.internalFormat = image.storage.format = GL_BGRA;
            return false;
        }
    }
    std::array<PALETTEENTRY, 256> palette{};
    if (m_format == D3DFMT_P8)
        m_device->GetPaletteEntries(0, palette.data());
    return ConvertPixels(m_format, m_width, m_height, palette.data(), image, converted);
}

// Only level 0 is ever uploaded.
HRESULT IDirect3DSurface_Mac::PLXSendTextureToCard() {
    if (!m_device || !m_container)
        return D3DERR_NOTAVAILABLE;
    // Cleared before the level test, so a change to a smaller level is settled too, although
    // nothing is sent for it.
    m_changed = false;
    if (m_level != 0)
        return S_OK;
    const std::optional<PixelStorage> storage = GetTextureStorage(m_format);
    if (!storage)
        return D3DERR_NOTAVAILABLE;

    UploadImage image = {*storage, m_pixels.empty() ? nullptr : m_pixels.data()};
    std::vector<BYTE> converted;
    PLXConvertForGL(image, converted);
    if (m_sRGB && storage->format == GL_RGBA && storage->type == GL_UNSIGNED_BYTE) {
        const GLenum format = m_device->PLXGetSRGBFormat(GL_RGBA8);
        // GL_RGBA8 coming back means that the device gave no sRGB variant, and the unsized GL_RGBA
        // is used.
        image.storage.internalFormat = format == GL_RGBA8 ? GL_RGBA : format;
    }

    PLX::TakeErrors();
    m_container->PLXBind();
    UploadWithMipChain(image);
    m_device->PLXUpdateTextureBind(m_container->m_target, m_container->m_name);
    m_uploaded = true;
    return CheckStorage();
}

static void UploadLevel(GLenum target, UINT level, const PixelStorage& storage, UINT width, UINT height,
                        const void* data) {
    const UINT pitch = width * storage.bytesPerPixel;
    // Rows lie close together, so OpenGL must not expect padding. Three pixels of 2 bytes make a
    // pitch of 6 and an alignment of 2; with 4, OpenGL would step 8 bytes a row.
    const int alignment = pitch % 4 == 0 ? 4 : pitch % 2 == 0 ? 2 : 1;
    glPixelStorei(GL_UNPACK_ALIGNMENT, alignment);
    glTexImage2D(target, static_cast<GLint>(level), static_cast<GLint>(storage.internalFormat), width, height,
                 0, storage.format, storage.type, data);
    // The alignment is state of the context and would outlast this call; 4 is its initial value.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
}

void IDirect3DSurface_Mac::UploadWithMipChain(const UploadImage& image) {
    UploadLevel(m_uploadTarget, 0, image.storage, m_width, m_height, image.data);
    if (m_container->m_levelCount <= 1)
        return;
    // OpenGL makes the levels of a cube only for all its faces at once.
    if (m_uploadTarget == GL_TEXTURE_2D)
        glGenerateMipmap(GL_TEXTURE_2D);
    else
        CompleteMipChain(image);
}

// Point-samples the next smaller level: every second pixel of every second row.
static std::vector<BYTE> Halve(const BYTE* source, UINT width, UINT height, UINT pixelSize) {
    const UINT halfWidth = std::max(width / 2, 1u);
    const UINT halfHeight = std::max(height / 2, 1u);
    std::vector<BYTE> half(size_t{halfWidth} * halfHeight * pixelSize);
    BYTE* target = half.data();
    for (UINT y = 0; y < halfHeight; ++y) {
        // The step is the whole quotient: 2 for even sides, 1 for a side of 1. A width of 5 gives
        // 2 pixels, taken from columns 0 and 2.
        const BYTE* row = source + size_t{y} * (height / halfHeight) * width * pixelSize;
        for (UINT x = 0; x < halfWidth; ++x, target += pixelSize)
            std::memcpy(target, row + size_t{x} * (width / halfWidth) * pixelSize, pixelSize);
    }
    return half;
}

void IDirect3DSurface_Mac::CompleteMipChain(const UploadImage& image) {
    UINT width = m_width;
    UINT height = m_height;
    std::vector<BYTE> pixels;
    const BYTE* data = image.data;
    // Goes down to 1 x 1 whatever the level count, since mipmapped filtering needs a complete
    // chain. 8 x 2 gives 4 x 1, 2 x 1 and 1 x 1.
    for (UINT level = 1; width > 1 || height > 1; ++level) {
        if (data) {
            // Halve builds a new vector before the assignment drops the old one, so data may point
            // into pixels while it is read.
            pixels = Halve(data, width, height, image.storage.bytesPerPixel);
            data = pixels.data();
        }
        width = std::max(width / 2, 1u);
        height = std::max(height / 2, 1u);
        UploadLevel(m_uploadTarget, level, image.storage, width, height, data);
    }
}

void IDirect3DSurface_Mac::PLXSet_sRGB(bool on) {
    if (on == m_sRGB || !m_container || IsRenderTarget() || IsDepthStencil())
        return;
    m_sRGB = on;
    // The sRGB choice is part of the texture's internal format, so after an upload a changed flag
    // takes effect only by sending the texture again. Before the first upload the flag is enough.
    if (m_uploaded)
        PLXSendTextureToCard();
}
