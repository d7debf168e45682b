#pragma once

// The glyph cache: one texture of equal cells, filled from the packed fonts as glyphs are asked for. When it
// is full, the glyph that was used least recently gives up its cell.
//
// A glyph is missing, then loading, then usable. It loads while CResourceLoader is pumped, and always becomes
// usable in the end: one that can't be read has no width. A CharInfo lasts until the next glyph is put in.
// Main thread only.

#include "direct3d/Held.h"
#include "direct3d/d3d9.h"
#include "engine/text/packed/CMetaFont.h"

#include <list>
#include <span>

// The pen moves by the lead, the glyph's pixels are drawn, and the pen moves by the width and the trail.
struct GlyphMetrics {
    int8_t lead = 0;
    int8_t width = 0;
    int8_t trail = 0;
};

struct CharInfo {
    enum class Status : uint8_t { Usable = 0, Loading = 0xFF };

    bool IsLoading() const { return status == Status::Loading; }
    int Advance() const { return metrics.lead + metrics.width + metrics.trail; }

    Status status = Status::Loading;
    CharPair pair;
    uint16_t x = 0, y = 0; // The top left texel of its cell.
    GlyphMetrics metrics;
};

class CFontCache {
public:
    // The caller holds the one reference. For Simplified Chinese the cells are twice as wide and high.
    static CFontCache* CreateInstance(unsigned width, unsigned height, int, IDirect3DDevice9* device,
                                      unsigned cellWidth, unsigned cellHeight);
    void Release();
    void ClearCache();

    // Null for a missing glyph. A hit counts as a use.
    CharInfo* GetChar(const CharPair& pair);
    // Gives a missing glyph a cell, and queues its loading.
    CharInfo* PutInCache(const CharPair& pair);

    // Puts in what the text lacks, and returns 1 unless all its glyphs are usable. No glyph of the text takes
    // the cell of another, so those that find none stay missing.
    int PreloadChars(const wchar_t* text, const CMetaFont* font);
    // The same, and waits for them.
    void LoadChars(const wchar_t* text, const CMetaFont* font);

    // For the loader: a glyph without counting a use, and its picture as one of four planes of two bits.
    CharInfo* FindChar(const CharPair& pair);
    void WriteCell(const CharInfo& glyph, std::span<const std::byte> packed, int plane);

    // Uploads the cells that were written since the last call. Null when the device had no room for it.
    IDirect3DTexture9* GetTexture();
    IDirect3DDevice9* GetDevice() const { return m_device; }
    unsigned GetWidth() const { return m_width; }
    unsigned GetHeight() const { return m_height; }
    unsigned GetCellWidth() const { return m_cellWidth; }
    unsigned GetCellHeight() const { return m_cellHeight; }

    // The reads that were issued and haven't completed.
    static inline int32_t m_iOutstandingResourceRequests = 0;

private:
    CFontCache(unsigned width, unsigned height, IDirect3DDevice9* device, unsigned cellWidth,
               unsigned cellHeight);
    ~CFontCache() { ClearCache(); }

    size_t Capacity() const { return (m_width / m_cellWidth) * (m_height / m_cellHeight); }

    unsigned m_width, m_height;
    unsigned m_cellWidth, m_cellHeight;
    IDirect3DDevice9* m_device;
    Held<IDirect3DTexture9> m_texture;
    bool m_uploadDue = true;
    std::list<CharInfo> m_glyphs; // The most recently used comes first.
    std::map<CharPair, std::list<CharInfo>::iterator, CompareCharPair> m_index;
    int32_t m_references = 1;
};
