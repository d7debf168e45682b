/*
 * Records what a display adapter can do in one of its modes. The constructor resolves the adapter
 * and then fills three owned lists, for depth and stencil formats, texture formats and
 * multisampling, by putting fixed candidates to RenderSystem::lpD3D, which must exist by then. The
 * order of the candidates and the end at which entries are added decide the order of the lists,
 * and the lookups rely on it. The destructor frees the lists.
 */
#include "engine/backend/DisplayMode.h"

#include "engine/backend/RenderSystem.h"

#include <algorithm>
#include <tuple>

namespace {

struct ColorFormat {
    D3DFORMAT format;
    uint8_t colorBits;
    uint8_t alphaBits;
};

// For the uncompressed formats the two numbers add up to the size of a pixel: X8R8G8B8 gives 24 +
// 8 = 32, and R5G6B5 gives 16 + 0 = 16.
constexpr ColorFormat ColorFormats[] = {
    {D3DFMT_R8G8B8, 24, 0},   {D3DFMT_A8R8G8B8, 24, 8}, {D3DFMT_X8R8G8B8, 24, 8},    {D3DFMT_R5G6B5, 16, 0},
    {D3DFMT_X1R5G5B5, 15, 1}, {D3DFMT_A1R5G5B5, 15, 1}, {D3DFMT_A4R4G4B4, 12, 4},    {D3DFMT_X4R4G4B4, 12, 4},
    {D3DFMT_R3G3B2, 8, 0},    {D3DFMT_A8R3G3B2, 8, 8},  {D3DFMT_A2B10G10R10, 30, 2}, {D3DFMT_DXT1, 8, 8},
    {D3DFMT_DXT2, 8, 8},      {D3DFMT_DXT3, 8, 8},      {D3DFMT_DXT4, 8, 8},         {D3DFMT_DXT5, 8, 8},
};

struct DepthCandidate {
    D3DFORMAT format;
    uint8_t depthBits;
    uint8_t stencilBits;
};

// Depth must ascend, because GetBestStencilFormat takes the last stencil format it meets: D24S8 is
// preferred to D15S1.
constexpr DepthCandidate DepthCandidates[] = {
    {D3DFMT_D15S1, 15, 1}, {D3DFMT_D16, 16, 0}, {D3DFMT_D24S8, 24, 8}};

struct TextureCandidate {
    D3DFORMAT format;
    bool mayBeRenderTarget;
};

// Where the flag is false, the adapter is not even asked about rendering to the format.
constexpr TextureCandidate TextureCandidates[] = {
    {D3DFMT_A8R8G8B8, true}, {D3DFMT_X8R8G8B8, true}, {D3DFMT_R8G8B8, false},  {D3DFMT_R5G6B5, true},
    {D3DFMT_A1R5G5B5, true}, {D3DFMT_X1R5G5B5, true}, {D3DFMT_A4R4G4B4, true}, {D3DFMT_DXT1, false},
    {D3DFMT_DXT2, false},    {D3DFMT_DXT3, false},    {D3DFMT_DXT4, false},    {D3DFMT_DXT5, false},
};

// Starts at 2 because the Direct3D value 1 means non-maskable multisampling and is no sample
// count.
constexpr int FewestSamples = 2;
constexpr int MostSamples = 16;

// A format missing from the table is described with 0 bits and is no error, so its BitsPerPixel is
// 0 too.
ColorFormat Describe(D3DFORMAT format) {
    const auto found = std::ranges::find(ColorFormats, format, &ColorFormat::format);
    return found != std::end(ColorFormats) ? *found : ColorFormat{format, 0, 0};
}

} // namespace

DisplayMode::DisplayMode(uint32_t width, uint32_t height, D3DFORMAT format, uint32_t refreshRate, int index,
                         int adapter, bool windowed)
    : m_nWidth(width)
    , m_nHeight(height)
    , m_format(format)
    , m_nBitsPerPixel(BitsPerPixel(format))
    , m_nIndex(index)
    , m_nRefreshRate(refreshRate) {
    // Must come before the searches, which take the adapter as unsigned: -1 would turn into a huge
    // number. Without a current device, adapter 0 is used.
    if (adapter == CurrentAdapter)
        adapter = RenderSystem::pCurDev ? RenderSystem::pCurDev->m_nAdapter : 0;
    FindDepthStencilFormats(adapter);
    FindTextureFormats(adapter);
    FindMultiSampleTypes(adapter, windowed);
}

DisplayMode::~DisplayMode() {
    PixelFormat::DeleteAll(m_pDepthStencilFormats);
    PixelFormat::DeleteAll(m_pTextureFormats);
    MultiSampleType::DeleteAll(m_pMultiSampleTypes);
}

int DisplayMode::rgb_bpp(D3DFORMAT format) {
    return Describe(format).colorBits;
}

int DisplayMode::alpha_bpp(D3DFORMAT format) {
    return Describe(format).alphaBits;
}

int DisplayMode::NodeCompare(const DisplayMode* other) const {
    // The tuples compare field by field, so width decides first and the refresh rate last. Of two
    // modes that differ only in 60 and 75 Hz, the one with 75 gets -1.
    const auto key = [](const DisplayMode* mode) {
        return std::tie(mode->m_nWidth, mode->m_nHeight, mode->m_nBitsPerPixel, mode->m_nRefreshRate);
    };
    return key(this) > key(other) ? -1 : key(this) < key(other) ? 1 : 0;
}

// The level is a position in the list of supported types, not a number of samples.
MultiSampleType* DisplayMode::GetMultiSampleType(int level) const {
    return MultiSampleType::At(m_pMultiSampleTypes, level);
}

PixelFormat* DisplayMode::GetBestStencilFormat() const {
    PixelFormat* best = nullptr;
    for (PixelFormat* format = m_pDepthStencilFormats; format; format = format->Next()) {
        if (format->m_nFlags & PixelFormat::HasStencil)
            best = format;
    }
    return best;
}

// Asks about the hardware device, with this mode's own format as that of the display. The format
// member must therefore be set before any search runs.
bool DisplayMode::Supports(UINT adapter, DWORD usage, D3DRESOURCETYPE type, D3DFORMAT format) const {
    return SUCCEEDED(
        RenderSystem::lpD3D->CheckDeviceFormat(adapter, D3DDEVTYPE_HAL, m_format, usage, type, format));
}

// A format has to pass twice: as a depth surface in this mode, and together with a render target
// of the mode's format.
void DisplayMode::FindDepthStencilFormats(UINT adapter) {
    for (const auto& [format, depthBits, stencilBits] : DepthCandidates) {
        if (!Supports(adapter, D3DUSAGE_DEPTHSTENCIL, D3DRTYPE_SURFACE, format) ||
            FAILED(RenderSystem::lpD3D->CheckDepthStencilMatch(adapter, D3DDEVTYPE_HAL, m_format, m_format,
                                                               format)))
            continue;
        auto* entry = new PixelFormat;
        entry->m_format = format;
        entry->m_nDepthBits = depthBits;
        entry->m_nStencilBits = stencilBits;
        entry->m_nFlags = PixelFormat::HasDepth;
        if (stencilBits > 0)
            entry->m_nFlags |= PixelFormat::HasStencil;
        // Being readable as a texture is an extra; a format that fails here stays in the list.
        if (Supports(adapter, D3DUSAGE_DEPTHSTENCIL, D3DRTYPE_TEXTURE, format))
            entry->m_nFlags |= PixelFormat::UsableAsTexture;
        entry->Append(m_pDepthStencilFormats);
        m_nDepthStencilFormats++;
    }
}

void DisplayMode::FindTextureFormats(UINT adapter) {
    for (const auto& [format, mayBeRenderTarget] : TextureCandidates) {
        if (!Supports(adapter, 0, D3DRTYPE_TEXTURE, format))
            continue;
        auto* entry = new PixelFormat;
        entry->m_format = format;
        entry->m_nColorBits = Describe(format).colorBits;
        entry->m_nAlphaBits = Describe(format).alphaBits;
        entry->m_nFlags = PixelFormat::HasColor | PixelFormat::UsableAsTexture;
        if (mayBeRenderTarget && Supports(adapter, D3DUSAGE_RENDERTARGET, D3DRTYPE_TEXTURE, format))
            entry->m_nFlags |= PixelFormat::UsableAsRenderTarget;
        // Adding at the front reverses the table, so the last supported candidate heads the list.
        entry->PushFront(m_pTextureFormats);
        m_nTextureFormats++;
    }
}

void DisplayMode::FindMultiSampleTypes(UINT adapter, bool windowed) {
    const auto add = [&](D3DMULTISAMPLE_TYPE type) {
        auto* entry = new MultiSampleType;
        entry->m_type = type;
        entry->PushFront(m_pMultiSampleTypes);
        m_nMultiSampleTypes++;
    };
    // Counts down because each entry goes to the front. If 2 and 4 samples are supported, 4 is
    // added, then 2, then none, and the list reads none, 2, 4.
    for (int samples = MostSamples; samples >= FewestSamples; samples--) {
        const auto type = static_cast<D3DMULTISAMPLE_TYPE>(samples);
        if (SUCCEEDED(RenderSystem::lpD3D->CheckDeviceMultiSampleType(adapter, D3DDEVTYPE_HAL, m_format,
                                                                      windowed, type, nullptr)))
            add(type);
    }
    // Added without a query, so the list has at least this entry.
    add(D3DMULTISAMPLE_NONE);
}
