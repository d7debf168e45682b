#pragma once

// The loaded fonts, each in a slot of its own, and the glyph cache that they share.
//
// A font NAME is described by "NAME.ini" among the localized fonts, or else in the folder "fonts". It stays
// loaded until Clean. A font without a usable description takes a slot too, but has no meta font, and text in
// it isn't drawn. Main thread only.

#include "engine/text/packed/CFontCache.h"

#include <array>
#include <mutex>

class CCacheFontManager {
public:
    static constexpr int NoFont = -1;
    static constexpr int SlotCount = 8;
    // Names count up to this length, and without their case.
    static constexpr size_t LongestName = 15;

    int GetFontIndex(const char* name) const;
    // NoFont for a null name, and when all slots are taken.
    int LoadFont(const char* name);
    // Makes the glyph cache, once there is a device.
    void CreateInstance(int slot);
    void Clean();

    // These are null for a slot that isn't in use.
    CFontCache* GetFontCache(int slot);
    const CMetaFont* GetMetaFont(int slot) const { return IsInUse(slot) ? m_slots[slot].metaFont : nullptr; }
    const char* GetFontName(int slot) const { return IsInUse(slot) ? m_slots[slot].name.c_str() : nullptr; }
    // Whether the font draws the character. Waits for its glyph.
    bool HasGlyph(int slot, wchar_t character);

private:
    struct Slot {
        std::string name;
        const CMetaFont* metaFont = nullptr;
    };

    bool IsInUse(int slot) const { return slot >= 0 && slot < m_count; }

    std::array<Slot, SlotCount> m_slots;
    int32_t m_count = 0;
    // Clean releases it. It mustn't go with the statics, which outlast the device.
    CFontCache* m_cache = nullptr;
};

// Whoever waits for glyphs holds this lock, which is made at first use.
inline std::unique_ptr<std::recursive_mutex> g_csForceLoad;
[[nodiscard]] std::unique_lock<std::recursive_mutex> LockFontLoading();
