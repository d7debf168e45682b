#include "engine/text/packed/CFontCache.h"

#include "direct3d/resources/Surface.h"
#include "engine/text/packed/CResourceLoader.h"
#include "platform/app/Languages.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <set>
#include <vector>

namespace {

constexpr int BitsPerPlane = 2;
constexpr int PlaneMask = 3;
constexpr int FullCoverage = 255;
// Cells of this width and more are fine enough without smoothing.
constexpr unsigned FineCellWidth = 64;

// The coverage of each pixel of a cell, row by row.
using Coverage = std::vector<uint8_t>;

Coverage Decode(std::span<const std::byte> packed, int plane) {
    Coverage pixels;
    pixels.reserve(packed.size());
    for (const std::byte planes : packed)
        pixels.push_back((std::to_integer<int>(planes) >> BitsPerPlane * plane & PlaneMask) *
                         (FullCoverage / PlaneMask));
    return pixels;
}

// A blur gives the four levels more between them, and a curve takes the haze of the blur away again.
Coverage Smooth(const Coverage& pixels, int width, int height) {
    constexpr float Curve = 1.6f;
    const auto at = [&](int x, int y) -> int {
        return x >= 0 && x < width && y >= 0 && y < height ? pixels[y * width + x] : 0;
    };
    Coverage smooth(pixels.size());
    for (int y = 0; y < height; y++) {
        for (int x = 0; x < width; x++) {
            const int blurred =
                (4 * at(x, y) + at(x + 1, y) + at(x - 1, y) + at(x, y + 1) + at(x, y - 1)) / 6;
            smooth[y * width + x] = static_cast<uint8_t>(
                FullCoverage * std::pow(std::min(blurred / float{FullCoverage}, 1.0f), Curve));
        }
    }
    return smooth;
}

// The faintest texels are also dark, which gives letters a thin rim on a light ground.
D3DCOLOR TexelOf(int coverage) {
    const int grey = std::min(4 * coverage, FullCoverage);
    return D3DCOLOR_ARGB(coverage, grey, grey, grey);
}

// Every upload sends the whole texture, so cells are written without one.
void UnlockWithoutUpload(IDirect3DTexture9& texture) {
    const bool before = std::exchange(IosIgnoreTextureUpload, true);
    texture.UnlockRect(0);
    IosIgnoreTextureUpload = before;
}

} // namespace

CFontCache* CFontCache::CreateInstance(unsigned width, unsigned height, int, IDirect3DDevice9* device,
                                       unsigned cellWidth, unsigned cellHeight) {
    const unsigned factor = PLX_GetLanguage() == PLX::PLX_LANGUAGE_CHINESE_SIMPLIFIED ? 2 : 1;
    return new CFontCache(width, height, device, factor * cellWidth, factor * cellHeight);
}

CFontCache::CFontCache(unsigned width, unsigned height, IDirect3DDevice9* device, unsigned cellWidth,
                       unsigned cellHeight)
    : m_width(width)
    , m_height(height)
    , m_cellWidth(cellWidth)
    , m_cellHeight(cellHeight)
    , m_device(device) {
    device->CreateTexture(width, height, 1, 0, D3DFMT_A8R8G8B8, D3DPOOL_MANAGED, Into(m_texture), nullptr);
    D3DLOCKED_RECT locked;
    if (m_texture && SUCCEEDED(m_texture->LockRect(0, &locked, nullptr, 0))) {
        std::memset(locked.pBits, 0, height * locked.Pitch);
        UnlockWithoutUpload(*m_texture);
    }
}

void CFontCache::Release() {
    if (--m_references == 0)
        delete this;
}

void CFontCache::ClearCache() {
    m_index.clear();
    m_glyphs.clear();
    // The loads that are under way point at this cache. They end as soon as they find their glyphs gone.
    CResourceLoader::FinishRequests();
}

// --- Glyphs.

CharInfo* CFontCache::FindChar(const CharPair& pair) {
    const auto found = m_index.find(pair);
    return found == m_index.end() ? nullptr : &*found->second;
}

CharInfo* CFontCache::GetChar(const CharPair& pair) {
    const auto found = m_index.find(pair);
    if (found == m_index.end())
        return nullptr;
    m_glyphs.splice(m_glyphs.begin(), m_glyphs, found->second);
    return &m_glyphs.front();
}

CharInfo* CFontCache::PutInCache(const CharPair& pair) {
    if (CharInfo* present = GetChar(pair))
        return present;

    CharInfo glyph;
    glyph.pair = pair;
    if (m_glyphs.size() < Capacity()) {
        const unsigned cellsPerRow = m_width / m_cellWidth;
        glyph.x = m_glyphs.size() % cellsPerRow * m_cellWidth;
        glyph.y = m_glyphs.size() / cellsPerRow * m_cellHeight;
    } else {
        const CharInfo& oldest = m_glyphs.back();
        glyph.x = oldest.x;
        glyph.y = oldest.y;
        m_index.erase(oldest.pair);
        m_glyphs.pop_back();
    }
    m_glyphs.push_front(glyph);
    m_index[pair] = m_glyphs.begin();
    CResourceLoader::RequestGlyph(*this, pair);
    return &m_glyphs.front();
}

int CFontCache::PreloadChars(const wchar_t* text, const CMetaFont* font) {
    const std::wstring_view characters = text;
    bool waiting = false;
    for (const wchar_t character : characters) {
        const CharInfo* glyph = GetChar(font->PairOf(character));
        waiting |= !glyph || glyph->IsLoading();
    }
    if (!waiting)
        return 0;

    // The text's glyphs are now the most recently used, so its own are the last that a new one would replace.
    const std::set<wchar_t> distinct(characters.begin(), characters.end());
    size_t freeCells = Capacity() - std::ranges::count_if(distinct, [&](wchar_t c) {
                           return FindChar(font->PairOf(c)) != nullptr;
                       });
    for (const wchar_t character : characters) {
        if (freeCells > 0 && !FindChar(font->PairOf(character))) {
            PutInCache(font->PairOf(character));
            freeCells--;
        }
    }
    return 1;
}

void CFontCache::LoadChars(const wchar_t* text, const CMetaFont* font) {
    if (PreloadChars(text, font))
        CResourceLoader::FinishRequests();
}

// --- The texture.

void CFontCache::WriteCell(const CharInfo& glyph, std::span<const std::byte> packed, int plane) {
    Coverage pixels = Decode(packed, plane);
    if (m_cellWidth < FineCellWidth)
        pixels = Smooth(pixels, m_cellWidth, m_cellHeight);

    D3DLOCKED_RECT locked;
    if (!m_texture || FAILED(m_texture->LockRect(0, &locked, nullptr, 0)))
        return;
    for (unsigned row = 0; row < m_cellHeight; row++) {
        auto* texels =
            static_cast<D3DCOLOR*>(locked.pBits) + (glyph.y + row) * (locked.Pitch / sizeof(D3DCOLOR));
        std::ranges::transform(std::span(pixels).subspan(row * m_cellWidth, m_cellWidth), texels + glyph.x,
                               TexelOf);
    }
    UnlockWithoutUpload(*m_texture);
    m_uploadDue = true;
}

IDirect3DTexture9* CFontCache::GetTexture() {
    D3DLOCKED_RECT locked;
    if (m_uploadDue && m_texture && SUCCEEDED(m_texture->LockRect(0, &locked, nullptr, 0))) {
        // The texels are grey, so red and blue needn't change places.
        PLX_Surface_DoNotSwapRGBA = true;
        m_texture->UnlockRect(0);
        PLX_Surface_DoNotSwapRGBA = false;
        m_uploadDue = false;
    }
    return m_texture.get();
}
