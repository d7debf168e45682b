#pragma once

// Surfaces: render targets, depth buffers, plain images, and the levels of textures.
//
// Every surface but a depth buffer has a copy of its pixels in memory, which the first lock makes. Locks give
// pointers into that copy; the last unlock of a texture's level 0 uploads it, and the lower levels are made
// from it. Pixels have Direct3D's layouts: A8R8G8B8 is blue, green, red, alpha in memory. Only what
// GetRenderTargetData reads back comes as red, green, blue, alpha. What is written into a render target
// through a lock stays in memory.

#include <vector>

#include "direct3d/resources/LockInfo.h"
#include "direct3d/resources/Resource.h"

class IDirect3DBaseTexture_Mac;
struct PixelStorage;
struct UploadImage;

// Set by the glyph cache around its own writes. While the first is true unlocking uploads nothing; while the
// second is true 8888 pixels are uploaded with red and blue as they stand.
extern bool IosIgnoreTextureUpload;
extern bool PLX_Surface_DoNotSwapRGBA;

// Whether deleting a renderbuffer has to wait for the drawing to end. The preference is read once, or again
// on demand.
bool PLXGetIntelDeleteRBWorkaroundEnabled(bool reread);
void PLXSetIntelDeleteRBWorkaroundEnabled(bool enabled);

class IDirect3DSurface_Mac final : public ResourceObject<IDirect3DSurface9, IID_IDirect3DSurface9> {
public:
    IDirect3DSurface_Mac(IDirect3DDevice_Mac* device, DWORD usage, D3DFORMAT format, D3DPOOL pool)
        : ResourceObject(device, D3DRTYPE_SURFACE, usage, format, pool) {}
    ~IDirect3DSurface_Mac() override;

    HRESULT GetContainer(REFIID iid, void** container) override;
    HRESULT GetDesc(D3DSURFACE_DESC* desc) override;
    HRESULT LockRect(D3DLOCKED_RECT* locked, const RECT* rect, DWORD flags) override;
    HRESULT UnlockRect() override;
    HRESULT GetDC(HDC*) override { return S_OK; }
    HRESULT ReleaseDC(HDC) override { return S_OK; }

    // The kind is D3DRTYPE_SURFACE for a stand-alone surface, else the type of the texture that contains it.
    // Multisampling is ignored, since OpenGL ES 2.0 framebuffers have none.
    HRESULT PLXCreate(IDirect3DBaseTexture_Mac* container, D3DRESOURCETYPE kind, GLenum uploadTarget,
                      UINT width, UINT height, UINT level, D3DMULTISAMPLE_TYPE multiSample,
                      bool deviceBuffer);
    // Called when the containing texture is destroyed: the surface can then be neither uploaded nor drawn
    // into.
    void PLXLeaveContainer();
    HRESULT PLXSendTextureToCard();
    HRESULT PLXClearRenderTarget();
    void PLXSet_sRGB(bool on);

    // Puts the pixels into a form that OpenGL ES takes. The converted ones are in the buffer; false when they
    // stay as they are.
    bool PLXConvertForGL(UploadImage& image, std::vector<BYTE>& converted) const;

    // The device attaches the surface at the next draw, or detaches it now.
    void MakeRenderTarget(int index);
    void FinishRenderTarget(int index);
    void MakeDepthStencil();
    void FinishDepthStencil();

    RECT GetBounds() const { return {0, 0, static_cast<LONG>(m_width), static_cast<LONG>(m_height)}; }
    bool IsRenderTarget() const { return m_usage == D3DUSAGE_RENDERTARGET; }
    bool IsDepthStencil() const { return m_usage == D3DUSAGE_DEPTHSTENCIL; }
    // What the pixels in memory are. Those that come from a render target are red, green, blue, alpha, though
    // the surface's own format says otherwise.
    D3DFORMAT GetMemoryFormat() const;

    IDirect3DBaseTexture_Mac* m_container = nullptr;
    D3DRESOURCETYPE m_kind = D3DRTYPE_SURFACE;
    UINT m_width = 0;
    UINT m_height = 0;
    UINT m_level = 0;
    GLenum m_uploadTarget = 0;

    // What the device attaches to its framebuffer: the container's texture, or these renderbuffers.
    GLenum m_attachmentPoint = 0;
    GLuint m_renderbuffer = 0;
    GLuint m_stencilRenderbuffer = 0; // Only when depth and stencil can't share one.
    bool m_packedDepthStencil = false;
    bool m_colorValid = true;   // False until the first clear, when that is put off.
    uint32_t m_frameSerial = 0; // The frame in which it was last attached.
    bool m_readBack = false;    // Its pixels came from a render target.

private:
    HRESULT CreateRenderTarget();
    HRESULT CreateDepthStencil();
    // Allocates the level's storage without contents.
    void AllocateLevel(const PixelStorage& storage);
    GLuint CreateRenderbuffer(GLenum storage);
    void DeleteRenderbuffer(GLuint renderbuffer);

    void UploadWithMipChain(const UploadImage& image);
    void CompleteMipChain(const UploadImage& image);
    // Returns S_OK unless OpenGL has reported an error since the last check.
    HRESULT CheckStorage() const;

    std::vector<BYTE> m_pixels;
    UINT m_pitch = 0;
    bool m_sRGB = false;
    bool m_changed = false; // Written to since the last upload.
    bool m_uploaded = false;
    bool m_readingBack = false;
    std::vector<DXLockInfo> m_locks;
};
