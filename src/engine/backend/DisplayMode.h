#pragma once

// A mode of a display adapter, with the formats and the multisampling that the adapter supports in it.

#include "direct3d/d3d9types.h"
#include "engine/backend/LinkList2.h"

class PixelFormat : public LinkList2<PixelFormat> {
public:
    enum : uint32_t {
        HasColor = 0x003,
        HasDepth = 0x204,
        HasStencil = 0x008,
        UsableAsTexture = 0x400,
        UsableAsRenderTarget = 0x800,
    };

    D3DFORMAT m_format = D3DFMT_UNKNOWN;
    uint8_t m_nColorBits = 0;
    uint8_t m_nAlphaBits = 0;
    uint8_t m_nDepthBits = 0;
    uint8_t m_nStencilBits = 0;
    uint32_t m_nFlags = 0;
};

class MultiSampleType : public LinkList2<MultiSampleType> {
public:
    D3DMULTISAMPLE_TYPE m_type = D3DMULTISAMPLE_NONE;
};

class DisplayMode : public LinkList2<DisplayMode> {
public:
    static constexpr int CurrentAdapter = -1;

    DisplayMode(uint32_t width, uint32_t height, D3DFORMAT format, uint32_t refreshRate, int index,
                int adapter, bool windowed);
    ~DisplayMode() override;

    // Sorts by width, height, bits per pixel and refresh rate: -1 when this mode is the larger one.
    int NodeCompare(const DisplayMode* other) const override;

    // Null past the end of the list.
    MultiSampleType* GetMultiSampleType(int level) const;
    // Null when no format has a stencil.
    PixelFormat* GetBestStencilFormat() const;

    // Unused bits count as alpha.
    static int rgb_bpp(D3DFORMAT format);
    static int alpha_bpp(D3DFORMAT format);
    static int BitsPerPixel(D3DFORMAT format) { return rgb_bpp(format) + alpha_bpp(format); }

    uint32_t m_nWidth;
    uint32_t m_nHeight;
    D3DFORMAT m_format;
    int32_t m_nBitsPerPixel;
    int32_t m_nIndex; // The position in the device's list of modes.
    uint32_t m_nRefreshRate;

    // The mode owns its lists.
    PixelFormat* m_pDepthStencilFormats = nullptr;
    int32_t m_nDepthStencilFormats = 0;
    PixelFormat* m_pTextureFormats = nullptr;
    int32_t m_nTextureFormats = 0;
    MultiSampleType* m_pMultiSampleTypes = nullptr; // No multisampling comes first, then the others ascend.
    int32_t m_nMultiSampleTypes = 0;

private:
    bool Supports(UINT adapter, DWORD usage, D3DRESOURCETYPE type, D3DFORMAT format) const;
    void FindDepthStencilFormats(UINT adapter);
    void FindTextureFormats(UINT adapter);
    void FindMultiSampleTypes(UINT adapter, bool windowed);
};
