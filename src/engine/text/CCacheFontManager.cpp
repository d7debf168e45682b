/*
 * Loads fonts by name into numbered slots and keeps one glyph cache that they share on the current
 * device. LoadFont reads a font's description and puts the common characters in the cache;
 * HasGlyph loads a character on demand. Both reach the cache through CreateInstance, which builds
 * it anew when the device has changed. Clean takes the cache and the fonts down, and slots begin
 * at 0 again.
 */
#include "engine/text/CCacheFontManager.h"

#include "core/base/CExoBase.h"
#include "engine/backend/D3DRender.h"
#include "engine/resources/Refusals.h"
#include "engine/text/packed/CResourceLoader.h"
#include "engine/text/packed/FontFiles.h"
#include "platform/win32/runtime/Runtime.h"

#include <strings.h>

namespace {

// With cells of 32 a side, 1024 leaves room for 32 by 32, or 1024 cells.
constexpr unsigned CacheSide = 1024;
constexpr unsigned CellSide = 32;
constexpr int BitsPerPixel = 2;

// These load with the font, so that plain Latin text draws at once.
constexpr wchar_t CommonCharacters[] = L"abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789"
                                       L"-+=`'\",.!@#$%^&*()<>:;/\\?";

// The second place is tried when the first is missing or fails to load. If both fail, the refusal
// is reported, but LoadFont still keeps the slot, so asking for the name again finds it and reads
// nothing.
void ReadDescription(const char* name, int slot) {
    for (const char* place : {"LOCALIZEDFONTS:%s", "HD0:fonts\\%s"}) {
        CExoString aliased;
        aliased.Format(place, name);
        const CExoString path = g_pExoBase->m_aliasList.ResolveFileName(aliased, RESTYPE_INI, 1);
        if (SUCCEEDED(MetaFontCollection::Init(path.CStr(), slot)))
            return;
    }
    ReportRefusal(name, ".ini", "the font's description is missing, malformed or names no font");
}

} // namespace

// The mutex is recursive, so a thread that holds the lock can take it again. The lock lasts as
// long as the returned object.
std::unique_lock<std::recursive_mutex> LockFontLoading() {
    if (!g_csForceLoad)
        g_csForceLoad = std::make_unique<std::recursive_mutex>();
    return std::unique_lock(*g_csForceLoad);
}

// Ignores case and compares no more than LongestName characters; LoadFont cuts stored names to
// that length, so a longer name still finds its slot.
int CCacheFontManager::GetFontIndex(const char* name) const {
    for (int slot = 0; slot < m_count; slot++)
        if (strncasecmp(m_slots[slot].name.c_str(), name, LongestName) == 0)
            return slot;
    return NoFont;
}

int CCacheFontManager::LoadFont(const char* name) {
    if (!name)
        return NoFont;
    if (const int loaded = GetFontIndex(name); loaded != NoFont) {
        CreateInstance(loaded);
        return loaded;
    }
    if (m_count == SlotCount) {
        ReportRefusal(name, ".ini", "too many fonts are loaded");
        return NoFont;
    }

    const int slot = m_count++;
    ReadDescription(name, slot);
    OptimizeFileAccessByKeepingFileHandle();
    m_slots[slot] = {std::string(name).substr(0, LongestName), MetaFontCollection::GetMetaFont(slot)};
    if (CFontCache* cache = GetFontCache(slot); cache && GetMetaFont(slot))
        cache->LoadChars(CommonCharacters, GetMetaFont(slot));
    return slot;
}

void CCacheFontManager::CreateInstance(int slot) {
    IDirect3DDevice9* device = D3DRender::cm_lpd3dDevice;
    if (!IsInUse(slot) || !device || (m_cache && m_cache->GetDevice() == device))
        return;
    // After a change of adapter, the texture of the old cache is of no use.
    ReleaseAndClear(m_cache);
    m_cache = CFontCache::CreateInstance(CacheSide, CacheSide, BitsPerPixel, device, CellSide, CellSide);
    CResourceLoader::ResourceQueueInit();
}

CFontCache* CCacheFontManager::GetFontCache(int slot) {
    CreateInstance(slot);
    return IsInUse(slot) ? m_cache : nullptr;
}

bool CCacheFontManager::HasGlyph(int slot, wchar_t character) {
    const auto lock = LockFontLoading();
    CFontCache* cache = GetFontCache(slot);
    const CMetaFont* font = GetMetaFont(slot);
    if (!cache || !font)
        return false;
    // Comes before the lookup, which could otherwise miss a character that the font has but the
    // cache doesn't hold yet.
    cache->LoadChars(std::wstring(1, character).c_str(), font);
    const CharInfo* glyph = cache->FindChar(font->PairOf(character));
    return glyph && glyph->Advance() > 0;
}

void CCacheFontManager::Clean() {
    OutputDebugStringA("BEGIN CCacheFontManager::Clean()\n");
    CResourceLoader::ResourceQueueClose();
    ReleaseAndClear(m_cache);
    MetaFontCollection::Close();
    CloseOpenFileHandles();
    // The entries in m_slots stay, but GetFontIndex looks only below m_count, so the old names are
    // no longer found.
    m_count = 0;
    OutputDebugStringA("END CCacheFontManager::Clean()\n");
}
