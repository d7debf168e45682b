/*
 * Takes a whole INI text from a file or a resource, cuts it in place into lines that end in NUL,
 * and keeps a lower-case copy beside it. Look-ups walk the lines of the original and match in the
 * copy; the two must have the same length, because places are carried over by offset. A section
 * search gives the line after the header, and an entry search goes on from there to the next line
 * that starts with "[". Look-ups that take a file name can load it for one call and drop it
 * afterwards; without that they use the text that is already loaded.
 */
#include "core/base/CIniParser.h"

#include "core/base/CExoBase.h"
#include "core/resources/CExoResMan.h"
#include "core/resources/CRes.h"
#include "core/resources/CResRef.h"
#include "platform/text/Ascii.h"
#include "platform/win32/files/Files.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <string_view>

namespace {

void CopyValue(char* out, std::string_view value) {
    // Copies at most 255 characters and returns how many, so the NUL always lands inside the 256
    // bytes.
    out[value.copy(out, CIniParser::ValueSize - 1)] = 0;
}

} // namespace

// Loads a file, if asked to, for the length of one look-up. When the file is missing, the text loaded earlier
// isn't used in its place.
class CIniParser::OneQuestion {
public:
    OneQuestion(CIniParser& ini, char const* file, int load)
        : m_ini(load ? &ini : nullptr) {
        if (load) {
            ini.Free();
            ini.LoadFile(file);
        }
    }
    ~OneQuestion() {
        if (m_ini)
            m_ini->Free();
    }
    OneQuestion(const OneQuestion&) = delete;
    OneQuestion& operator=(const OneQuestion&) = delete;

private:
    // Null when nothing was loaded here, so that the destructor leaves the caller's own text
    // alone.
    CIniParser* m_ini;
};

char const* CIniParser::LoadFile(char const* name) {
    // A name without an alias is a path as it stands.
    const bool hasAlias = g_pExoBase && std::strchr(name, ':');
    const CExoString aliased = hasAlias ? g_pExoBase->m_aliasList.ResolveFileName(name, RESTYPE_INI) : "";
    // A path with a drive letter has a colon too and goes through the alias list; when that gives
    // nothing, the name is opened as it stands.
    const HANDLE file = CreateFileA(aliased.IsEmpty() ? name : aliased.CStr(), GENERIC_READ, FILE_SHARE_READ,
                                    nullptr, OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, nullptr);
    if (file == INVALID_HANDLE_VALUE)
        return Text();
    const DWORD size = GetFileSize(file, nullptr);
    if (size != INVALID_FILE_SIZE) {
        std::string text(size, 0);
        DWORD bytesRead = 0;
        ReadFile(file, text.data(), size, &bytesRead, nullptr);
        // A failed or short read drops the earlier text too, so the result is null and not part of
        // a file. An empty file counts as loaded.
        if (bytesRead == size)
            SetText(std::move(text));
        else
            Free();
    }
    CloseHandle(file);
    return Text();
}

char const* CIniParser::LoadResource(char const* name, RESTYPE type) {
    // Somebody else may hold the same resource already.
    CRes* resource = g_pExoResMan->GetResObject(name, type);
    if (!resource) {
        resource = new CRes;
        g_pExoResMan->SetResObject(name, type, resource);
    }
    char const* text = nullptr;
    if (void* data = resource->Demand()) {
        // The text is copied out of the resource here, so the data may be released straight away.
        text = SetText({static_cast<char const*>(data), resource->GetSize()});
        resource->Release();
    }
    if (g_pExoResMan->ReleaseResObject(resource) == 0)
        delete resource;
    return text;
}

// If the text has any CR LF, only CR LF ends lines.
char const* CIniParser::SetText(std::string text) {
    text.resize(std::strlen(text.c_str()));
    // Without this, a line end after the last line would add an empty line. A text of nothing but
    // line ends becomes empty, as npos + 1 is 0.
    text.resize(text.find_last_not_of("\r\n") + 1);
    // In "a\r\nb" the CR becomes the NUL. The LF stays at the front of "b", where GetLine skips it
    // as a blank.
    const char lineEnd = text.find("\r\n") == std::string::npos ? '\n' : '\r';
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] == lineEnd && (lineEnd == '\n' || text[i + 1] == '\n'))
            text[i] = 0;
    }
    m_lowerText = AsciiLowerCase(text);
    m_text = std::move(text);
    m_bLoaded = true;
    return Text();
}

void CIniParser::Free() {
    m_bLoaded = false;
    m_text.clear();
    m_lowerText.clear();
}

char const* CIniParser::GetLine(char const* place) const {
    char const* const end = m_text.c_str() + m_text.size();
    // Null means that nothing is loaded. The end itself is still allowed: it is the NUL of the
    // last line, and an empty text gives one empty line there.
    while (place && place <= end) {
        while (std::isspace(static_cast<unsigned char>(*place)))
            place++;
        if (*place != ';')
            return place;
        place += std::strlen(place) + 1;
    }
    return nullptr;
}

char const* CIniParser::GetNextLine(char const* line) const {
    // Behind the last line this points one past the end, which GetLine turns into null.
    return GetLine(line + std::strlen(line) + 1);
}

char const* CIniParser::FindSection(char const* name) const {
    const std::string lowerName = AsciiLowerCase(name);
    for (char const* line = GetLine(Text()); line; line = GetNextLine(line)) {
        // The first header that contains the name wins. One on the last line gives null as well,
        // since no line follows it.
        if (*line == '[' && std::strstr(InLowerCase(line), lowerName.c_str()))
            return GetNextLine(line);
    }
    return nullptr;
}

// Accepts a null line, so the result of FindSection can be passed on unchecked.
char const* CIniParser::FindEntry(char const* line, char const* key, int keepCase) const {
    const std::string lowerKey = AsciiLowerCase(key);
    for (; line && *line != '['; line = GetNextLine(line)) {
        char const* lower = InLowerCase(line);
        char const* found = std::strstr(lower, lowerKey.c_str());
        char const* equals = std::strchr(lower, '=');
        // The key must start before the "=". For "width", the line "mode=width" has the key at 5
        // and the "=" at 4, and is skipped.
        if (!found || !equals || found > equals)
            continue;
        char const* value = equals + 1 + std::strspn(equals + 1, " ");
        // In "Width= 640" the value starts at offset 7 in the copy, and so at 7 in the original
        // line.
        return keepCase ? line + (value - lower) : value;
    }
    return nullptr;
}

int CIniParser::ReadIniEntryFromSection(char* out, char const* line, char const* key, int keepCase) const {
    // With nothing loaded the line isn't touched, as it may point into a text that is gone.
    char const* value = m_bLoaded ? FindEntry(line, key, keepCase) : nullptr;
    CopyValue(out, value ? value : "");
    return value != nullptr;
}

int CIniParser::ReadIniEntry(char* out, char const* file, char const* section, char const* key, int keepCase,
                             int load) {
    // Lives until the function returns, so the value is in `out` before the text is freed.
    const OneQuestion question(*this, file, load);
    return ReadIniEntryFromSection(out, FindSection(section), key, keepCase);
}

int CIniParser::GetNextSectionHeader(char* out, char const* file, int start, int load) {
    const OneQuestion question(*this, file, load);
    *out = 0;
    int number = 0;
    for (char const* line = GetLine(Text()); line; line = GetNextLine(line)) {
        number++;
        if (number > start && *line == '[') {
            // Without the brackets.
            CopyValue(out, {line + 1, std::max<size_t>(std::strlen(line), 2) - 2});
            break;
        }
    }
    return number;
}

int CIniParser::CountSectionHeaders(char const* file, int load) {
    const OneQuestion question(*this, file, load);
    int count = 0;
    for (char const* line = GetLine(Text()); line; line = GetNextLine(line))
        count += *line == '[';
    return count;
}
