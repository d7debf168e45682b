/*
 * Turns a meta font's text description into registered packed fonts and a pair of scaled members.
 * Init reads the whole file, LineReader cuts it into lines, ReadBlock and ReadMember fill one
 * CMetaFont, and RegisterFont hands out the ids that the lookups later turn back into file names
 * and heights. Ids count up from 0 and a member whose font can't be read keeps id 0, so the order
 * of registration matters. Close empties both tables.
 */
#include "engine/text/packed/CMetaFont.h"

#include "engine/resources/Refusals.h"
#include "engine/text/packed/FontFiles.h"
#include "platform/app/Languages.h"

#include <algorithm>
#include <cstdio>
#include <optional>

namespace {

constexpr DWORD ERROR_INVALID_DATA = 13;
// Ids are uint8_t, so 0 to 255 are all there are.
constexpr int MostFonts = 256;
constexpr float LargestScale = 256;
// The glyphs of Simplified Chinese have cells of twice the size.
constexpr float SimplifiedChineseScale = 0.42f;

// The lines of a description.
class LineReader {
public:
    explicit LineReader(std::string_view text)
        : m_rest(text) {}

    bool AtEnd() const { return m_rest.empty(); }

    // Empty past the end.
    std::string Next() {
        const std::string line(m_rest.substr(0, m_rest.find('\n')));
        m_rest.remove_prefix(line.size());
        // Blank lines and the next line's indentation go together with the '\n', so AtEnd is true
        // as soon as only filler is left.
        while (!m_rest.empty() && IsFiller(m_rest.front()))
            m_rest.remove_prefix(1);
        return line;
    }

private:
    static bool IsFiller(unsigned char c) {
        return c == ' ' || c == '\t' || c == '\r' || c == '\n' || c >= 0x80;
    }

    // Views the caller's string, which must outlive the reader.
    std::string_view m_rest;
};

std::optional<std::string> ReadWholeFile(const char* path) {
    const FontFile file = OpenFontFile(path, FILE_FLAG_RANDOM_ACCESS);
    DWORD size = file ? GetFileSize(file.get(), nullptr) : INVALID_FILE_SIZE;
    if (size == INVALID_FILE_SIZE)
        return std::nullopt;
    std::string text(size, '\0');
    if (!ReadFile(file.get(), text.data(), size, &size, nullptr))
        return std::nullopt;
    text.resize(size);
    return text;
}

std::optional<uint8_t> ReadHeight(const char* informationFile) {
    const FontFile file = OpenFontFile(FixFontFileSpecifier(informationFile).CStr(), FILE_FLAG_RANDOM_ACCESS);
    uint8_t height = 0;
    DWORD count = 0;
    if (!file || !ReadFile(file.get(), &height, sizeof(height), &count, nullptr) || count == 0)
        return std::nullopt;
    return height;
}

// Reads the two lines of one font and registers it. The scale stays as it is unless the text names one.
bool ReadMember(LineReader& lines, float& scale, CMetaFont::Member& member) {
    char key[21], information[257], bitmap[257];
    // In ASCII the set [!-z] ends just before '{', so the path stops at the brace. Two conversions
    // suffice because the scale is optional: after a first font with {0.5}, a second one without a
    // brace gets 0.5 too. The range test is negated so that a NaN also fails.
    if (std::sscanf(lines.Next().c_str(), "%20[a-z]=%256[!-z]{%f}", key, information, &scale) < 2 ||
        std::sscanf(lines.Next().c_str(), "%20[a-z]=%256s", key, bitmap) < 2 ||
        !(scale >= 0 && scale <= LargestScale))
        return false;

    // An unreadable font doesn't fail the block: the member keeps its defaults, id 0 and scale 1,
    // and so shows the first font registered.
    if (const std::optional<uint8_t> height = ReadHeight(information))
        member = {MetaFontCollection::RegisterFont(information, bitmap, *height), scale};
    else
        ReportRefusal(information, "", "the font's file is missing or empty");
    return true;
}

bool ReadBlock(LineReader& lines, CMetaFont& font) {
    // The header, with or without a comment before it, says nothing.
    if (lines.Next().starts_with(';'))
        lines.Next();
    float scale = 1;
    if (!ReadMember(lines, scale, font.m_western) || !ReadMember(lines, scale, font.m_eastAsian) ||
        lines.AtEnd())
        return false;
    char key[257];
    unsigned offset = 0;
    // A line that doesn't fit the pattern leaves the offset at 0.
    std::sscanf(lines.Next().c_str(), "%256[a-z]=%u", key, &offset);
    font.m_eastAsianOffset = static_cast<uint8_t>(offset);
    return true;
}

CMetaFont ScaledForLanguage(CMetaFont font) {
    if (PLX_GetLanguage() == PLX::PLX_LANGUAGE_CHINESE_SIMPLIFIED) {
        font.m_western.scale *= SimplifiedChineseScale;
        font.m_eastAsian.scale *= SimplifiedChineseScale;
    }
    return font;
}

} // namespace

float CMetaFont::GetHeight() const {
    const FontInfo* western = MetaFontCollection::GetFontInfo(m_western.id);
    const FontInfo* eastAsian = MetaFontCollection::GetFontInfo(m_eastAsian.id);
    if (!western || !eastAsian)
        return 0;
    // Heights of 20 and 24 with scales of 1 and 0.5 give max(20, 12) = 20.
    return std::max(western->height * m_western.scale, eastAsian->height * m_eastAsian.scale);
}

HRESULT MetaFontCollection::Init(const char* path, uint8_t metaFontId) {
    const std::optional<std::string> text = ReadWholeFile(path);
    if (!text)
        return E_FAIL;
    LineReader lines(*text);
    CMetaFont font;
    font.m_id = metaFontId;
    do {
        // Without any font to stand in, the cache would fill with blanks under the id of the next one.
        if (!ReadBlock(lines, font) || ms_pmapRegisteredFonts.empty()) {
            SetLastError(ERROR_INVALID_DATA);
            return E_FAIL;
        }
        // An id that is already present keeps its entry, which is why only the first block counts.
        ms_pmapMetaFont.try_emplace(metaFontId, ScaledForLanguage(font));
    } while (!lines.AtEnd());
    return S_OK;
}

void MetaFontCollection::Close() {
    // Counting down to 0 visits each id handed out, and lets the next font registered have id 0
    // again.
    while (ms_iFontRegistered > 0)
        UnRegisterFont(--ms_iFontRegistered);
    ms_pmapMetaFont.clear();
}

const CMetaFont* MetaFontCollection::GetMetaFont(uint8_t id) {
    const auto found = ms_pmapMetaFont.find(id);
    return found == ms_pmapMetaFont.end() ? nullptr : &found->second;
}

uint8_t MetaFontCollection::RegisterFont(const std::string& informationFile, const std::string& bitmapFile,
                                         uint8_t height) {
    if (ms_iFontRegistered >= MostFonts)
        return ms_pmapRegisteredFonts.empty() ? 0 : ms_pmapRegisteredFonts.begin()->first;
    // A known information file gives back its old id; the bitmap and height of this call are
    // ignored.
    for (const auto& [id, font] : ms_pmapRegisteredFonts)
        if (font.informationFile == informationFile)
            return id;
    ms_pmapRegisteredFonts[ms_iFontRegistered] = {informationFile, bitmapFile, height};
    return ms_iFontRegistered++;
}

const FontInfo* MetaFontCollection::GetFontInfo(int id) {
    const auto found = ms_pmapRegisteredFonts.find(id);
    return found == ms_pmapRegisteredFonts.end() ? nullptr : &found->second;
}

// The pointer reaches into the table and holds until the font is unregistered.
const char* MetaFontCollection::GetFontInfoLocation(const CharPair& pair) {
    const FontInfo* font = GetFontInfo(pair.fontId);
    return font ? font->informationFile.c_str() : nullptr;
}

const char* MetaFontCollection::GetFontBitmapLocation(const CharPair& pair) {
    const FontInfo* font = GetFontInfo(pair.fontId);
    return font ? font->bitmapFile.c_str() : nullptr;
}
