#pragma once

// A font as the console and the text objects use it: it draws plain lines, and measures them as if every
// character were 16 units wide. A font stands in s_LoadedFontList for as long as it lives, and
// ZypDeleteAllFonts deletes those that are left. Main thread only.

#include "core/base/SafePointer.h"
#include "engine/text/CCacheFontManager.h"

#include <optional>

class CStringItem;
struct CCaret;

// The colour of TextOutA: red, green, blue and alpha.
inline std::array<float, 4> g_cSavedCol{1, 1, 1, 1};

class CZypFont : public SafePointerList<CZypFont> {
public:
    static constexpr float Pitch = 16;

    struct Metrics {
        float lineHeight = 0;
        float descent = 0;
    };

    explicit CZypFont(const char* name);
    // Another object for a font that is loaded already. The mask character of passwords has no effect.
    CZypFont(int slot, char mask);
    CZypFont(const CZypFont&) = delete;
    CZypFont& operator=(const CZypFont&) = delete;
    ~CZypFont();

    int GetListIndex() { return s_LoadedFontList.IndexOf(this); }

    // Makes the metrics if they are missing, and returns 1.
    int CreateCFCString(bool = false);
    // Draws UTF-8 from that pixel of the screen on, and returns how many bytes it took: at most 1,023. A line
    // with a glyph that wasn't loaded yet is drawn by a later call.
    int TextOutA(const char* text, int length, int x, int y);

    // A width of 0 sets no limit.
    void CalculateVisibleStringLengthAndWidth(CStringItem* item, float maxWidth, bool = false);
    // Puts the caret at the column nearest to x, but not beyond the one that it has.
    void UpdateCaret(CCaret* caret, const char* line, float x, bool passNewlines) const;

    static void ForceAsynchReadsToFinish();

    int32_t m_slot;
    std::string m_name;
    int32_t m_referenceCount = 0; // The text objects that use it.
    SafePointer<CZypFont> m_passwordVariant;
    std::optional<Metrics> m_metrics;

    static inline CCacheFontManager m_cCacheFontManager;
    static inline List<CZypFont*> s_LoadedFontList;
};

// Waits until no glyph is being read.
void ZypFinishPostStringAsynchReads();

// Unloads all fonts, also those of GUI strings.
void ZypDeleteAllFonts();
