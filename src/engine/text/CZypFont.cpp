/*
 * Measures lines and places the caret on a fixed grid, and hands text to the packed font drawing.
 * A font object holds only the slot of its font; the meta font and the glyph cache are looked up
 * in the shared m_cCacheFontManager. Measuring and drawing first call CreateCFCString, which fills
 * m_metrics once. Teardown deletes the font objects before it cleans the manager whose slots they
 * name.
 */
#include "engine/text/CZypFont.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/D3DRender.h"
#include "engine/gui/CZypGUIStringInternal.h"
#include "engine/text/FCString.h"
#include "engine/text/objects/CStringItem.h"
#include "engine/text/packed/CResourceLoader.h"
#include "platform/text/Encodings.h"

#include <cstring>

// The name is cut to 15 characters, because StringGob::SetFont cuts the name that it seeks in the
// same way.
CZypFont::CZypFont(const char* name)
    : m_slot(m_cCacheFontManager.LoadFont(name))
    , m_name(std::string(name ? name : "").substr(0, CCacheFontManager::LongestName)) {
    s_LoadedFontList.Add(this);
}

CZypFont::CZypFont(int slot, char)
    : m_slot(slot) {
    // An unused slot gives null, which a std::string must not be assigned.
    if (const char* name = m_cCacheFontManager.GetFontName(slot))
        m_name = name;
    s_LoadedFontList.Add(this);
}

CZypFont::~CZypFont() {
    s_LoadedFontList.Remove(this);
}

int CZypFont::CreateCFCString(bool) {
    if (!m_metrics) {
        const CMetaFont* metaFont = m_cCacheFontManager.GetMetaFont(m_slot);
        m_metrics = Metrics{metaFont ? metaFont->GetHeight() : 0, 0};
    }
    return 1;
}

int CZypFont::TextOutA(const char* text, int length, int x, int y) {
    constexpr int LongestText = 1023;
    const int taken = std::clamp(length, 0, LongestText);
    std::wstring wide;
    PLX::StrCopy(wide, text, strnlen(text, taken), PLX::Utf8ToWide);
    CreateCFCString();
    ForceAsynchReadsToFinish();

    const auto [red, green, blue, alpha] = g_cSavedCol;
    DisplayPackedFontTextIfReady(D3DRender::cm_lpd3dDevice, m_cCacheFontManager.GetFontCache(m_slot),
                                 m_cCacheFontManager.GetMetaFont(m_slot), wide.c_str(),
                                 PackRoundedColor({red, green, blue}, alpha), x, y, WQK_GetFontScale(),
                                 WQK_GetFontScale());
    return taken;
}

void CZypFont::CalculateVisibleStringLengthAndWidth(CStringItem* item, float maxWidth, bool) {
    constexpr float Unlimited = 1000000;
    constexpr float Tolerance = 0.00001f;
    CreateCFCString();
    item->m_descent = std::max(item->m_descent, m_metrics->descent);
    item->m_height = std::max(item->m_height, item->m_descent + m_metrics->lineHeight - m_metrics->descent);

    const float limit = maxWidth == 0 ? Unlimited : maxWidth + Tolerance;
    // Rounds to the nearest count: a width of 100 gives 6.25, so 6 characters and a visible width
    // of 96.
    item->m_visibleLength = std::clamp(RoundToInt(limit / Pitch), 0, item->Length());
    item->m_visibleWidth = Pitch * item->m_visibleLength;
}

void CZypFont::UpdateCaret(CCaret* caret, const char* line, float x, bool passNewlines) const {
    int column = 0;
    // Passes a character once x reaches its middle: 30 passes the middles at 8 and 24 but not 40,
    // which gives column 2 and a caret at 32.
    while (line[column] && x >= Pitch * column + Pitch / 2 && column != caret->column &&
           (passNewlines || line[column] != '\n'))
        column++;
    caret->column = column;
    caret->x = Pitch * column;
}

void CZypFont::ForceAsynchReadsToFinish() {
    const auto lock = LockFontLoading();
    CResourceLoader::FinishRequests();
}

void ZypFinishPostStringAsynchReads() {
    CZypFont::ForceAsynchReadsToFinish();
}

void ZypDeleteAllFonts() {
    List<CZypFont*>& fonts = CZypFont::s_LoadedFontList;
    // The destructor takes the font off the list, which is what ends this loop.
    while (fonts.count > 0)
        delete fonts[fonts.count - 1];
    fonts = {};
    CZypGUIStringInternal::CleanFontManager();
    CZypFont::m_cCacheFontManager.Clean();
}
