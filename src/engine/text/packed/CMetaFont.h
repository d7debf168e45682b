#pragma once

// Packed fonts, and the meta fonts that join a Western and an East Asian one, each with a scale.
//
// A packed font is two files. The information file begins with the font's height, and has a record of 8 bytes
// for each character; the bitmap file has the glyphs. A meta font is described by a text:
//
//     ; An optional comment
//     [any header]
//     info=d:\fonts\western.inf{1.0}
//     bitmap=d:\fonts\western.bmp
//     info=d:\fonts\eastern.inf{1.0}
//     bitmap=d:\fonts\eastern.bmp
//     offset=0
//
// Main thread only.

#include "platform/win32/WindowsTypes.h"

#include <cstdint>
#include <map>
#include <string>

// What names a glyph.
struct CharPair {
    wchar_t character = 0;
    int32_t fontId = 0;
};

// Orders glyphs as their records lie in the files.
struct CompareCharPair {
    bool operator()(const CharPair& a, const CharPair& b) const {
        return a.fontId != b.fontId ? a.fontId < b.fontId : a.character < b.character;
    }
};

struct FontInfo {
    std::string informationFile;
    std::string bitmapFile;
    uint8_t height = 0;
};

class CMetaFont {
public:
    static constexpr bool IsEaChar(wchar_t character) { return character >= FirstEastAsianChar; }
    uint8_t GetFontID(wchar_t character) const { return IsEaChar(character) ? m_eastAsian.id : m_western.id; }
    CharPair PairOf(wchar_t character) const { return {character, GetFontID(character)}; }
    float ScaleOf(wchar_t character) const {
        return IsEaChar(character) ? m_eastAsian.scale : m_western.scale;
    }
    // The larger of the two scaled heights, or 0 when a font isn't registered.
    float GetHeight() const;

    struct Member {
        uint8_t id = 0;
        float scale = 1;
    };

    uint8_t m_id = 0;
    Member m_western;
    Member m_eastAsian;
    // East Asian glyphs stand this many of their pixels lower.
    uint8_t m_eastAsianOffset = 0;

private:
    static constexpr wchar_t FirstEastAsianChar = 0x3000;
};

class MetaFontCollection {
public:
    // Reads a description. Its first block becomes the meta font; later ones only register their fonts. The
    // first font of all stands in for one whose files are missing. E_FAIL for a missing or malformed text.
    static HRESULT Init(const char* path, uint8_t metaFontId);
    static void Close();
    static const CMetaFont* GetMetaFont(uint8_t id);

    // Fonts are told apart by their information files.
    static uint8_t RegisterFont(const std::string& informationFile, const std::string& bitmapFile,
                                uint8_t height);
    static void UnRegisterFont(uint8_t id) { ms_pmapRegisteredFonts.erase(id); }

    // These are null for a font that isn't registered.
    static const FontInfo* GetFontInfo(int id);
    static const char* GetFontInfoLocation(const CharPair& pair);
    static const char* GetFontBitmapLocation(const CharPair& pair);

private:
    static inline std::map<int, FontInfo> ms_pmapRegisteredFonts;
    static inline int32_t ms_iFontRegistered = 0;
    static inline std::map<uint8_t, CMetaFont> ms_pmapMetaFont;
};
