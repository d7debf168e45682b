/*
 * Finds a bank's description, in an override folder or at its own place, and takes the text apart.
 * NextLine moves m_next through the text and hands out views of single lines, and a BankLine drops
 * each token from the front of its view as it reads it. These views point into m_text, so the
 * BankText must stay in place while a line is in use. A failure in NextLine or CountIn clears m_ok
 * for good.
 */
#include "sound/banks/BankText.h"

#include "core/base/CExoBase.h"
#include "sound/api/SoundFiles.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {

std::string WithoutExtension(const CExoString& path) {
    const std::string text = path.CStr();
    return text.substr(0, text.rfind('.'));
}

// Makes "SOUND:name" a path within the current folder.
std::string WithoutAlias(std::string path) {
    if (const size_t colon = path.rfind(':'); colon != std::string::npos)
        path[colon] = '\\';
    return path;
}

std::optional<std::string> LoadSoundBankOverride(const char* suffix, const CExoString& folder,
                                                 const CExoString& bank) {
    // The folders are tried in the order given, and the first that yields a text wins.
    for (const std::string& root : OverrideFolders()) {
        CExoString path;
        path.Format("%s\\sound\\%s%s", root.c_str(), folder.CStr(), bank.CStr());
        if (auto text = ReadSoundFile(WithoutAlias(WithoutExtension(path) + suffix)))
            return text;
    }
    return std::nullopt;
}

template <class Number>
Number ToNumber(std::string_view word) {
    // from_chars takes a minus sign but no plus. A word without a number, or with one out of
    // range, leaves the value at 0, while "12ab" gives 12.
    if (word.starts_with('+'))
        word.remove_prefix(1);
    Number value = 0;
    std::from_chars(word.data(), word.data() + word.size(), value);
    return value;
}

} // namespace

void BankLine::SkipSpaces() {
    // With nothing but spaces left the search gives npos, and the minimum keeps remove_prefix
    // within the view.
    m_rest.remove_prefix(std::min(m_rest.find_first_not_of(' '), m_rest.size()));
}

std::string_view BankLine::Word() {
    SkipSpaces();
    const std::string_view word = m_rest.substr(0, m_rest.find(' '));
    m_rest.remove_prefix(word.size());
    return word;
}

std::string BankLine::Name() {
    SkipSpaces();
    if (!m_rest.starts_with('"'))
        return std::string(Word().substr(0, LongestName));
    m_rest.remove_prefix(1);
    const std::string_view name = m_rest.substr(0, m_rest.find('"'));
    // The whole name is used up, with its closing quote, even if it is cut to LongestName below,
    // so the next token starts in the right place. Without a closing quote the name runs to the
    // end of the line.
    m_rest.remove_prefix(std::min(name.size() + 1, m_rest.size()));
    return std::string(name.substr(0, LongestName));
}

int32_t BankLine::ToInteger(std::string_view word) {
    return ToNumber<int32_t>(word);
}

float BankLine::Float() {
    const float value = ToNumber<float>(Word());
    // from_chars also reads "inf" and "nan", which would spoil later sums.
    return std::isfinite(value) ? value : 0;
}

void BankLine::Skip(int tokens) {
    for (; tokens > 0; --tokens)
        Word();
}

std::string BankText::Locate(const CExoString& folder, const CExoString& bank, bool throughAlias) {
    CExoString path;
    path.Format("SOUND:%s%s", folder.CStr(), bank.CStr());
    if (throughAlias)
        return WithoutExtension(g_pExoBase->m_aliasList.ResolveFileName(path, RESTYPE_XWB));
    return WithoutAlias(WithoutExtension(path));
}

std::optional<BankText> BankText::Open(const std::string& path, const char* suffix, const CExoString& folder,
                                       const CExoString& bank) {
    auto text = LoadSoundBankOverride(suffix, folder, bank);
    if (!text)
        text = ReadSoundFile(path + suffix);
    return text ? std::optional(BankText(std::move(*text))) : std::nullopt;
}

BankLine BankText::NextLine() {
    m_ok = m_ok && m_next < m_text.size();
    if (!m_ok)
        return BankLine({});
    std::string_view line = std::string_view(m_text).substr(m_next);
    line = line.substr(0, line.find('\n'));
    // The minimum serves a last line without an end: in "a\nb" the offsets go 0, 2, 3, and the
    // call after that clears m_ok.
    m_next = std::min(m_next + line.size() + 1, m_text.size());
    if (line.ends_with('\r'))
        line.remove_suffix(1);
    return BankLine(line);
}

uint32_t BankText::CountIn(BankLine line) {
    const int32_t count = line.Integer();
    // Each line or block needs at least one character, so with 10 characters left a count of 11 is
    // damage. The sign is tested before the cast, which would make a negative count huge.
    m_ok = m_ok && count >= 0 && static_cast<size_t>(count) <= m_text.size() - m_next;
    return m_ok ? count : 0;
}
