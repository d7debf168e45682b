/*
 * Turns a string reference into a text with its sound. OpenFile loads the replacement texts, the
 * male and female files and the tokens; FetchInternal picks a file by m_nGender, reads the entry,
 * lets a replacement stand in for its text and parses tokens last. m_nGender is shared state that
 * a fetch can set back to male. OpenFile doesn't check the version, so a file of another version
 * opens, but its texts can't be fetched.
 */
#include "core/formats/CTlkTable.h"

#include "core/base/CExoBase.h"
#include "core/base/CExoHash.h"
#include "core/base/CExoLocString.h"
#include "core/base/Hooks.h"
#include "core/formats/C2DA.h"
#include "core/formats/CTlkFile.h"
#include "core/formats/TovanLocalizedStrings.h"

#include <algorithm>
#include <cstring>

namespace {

// A line such as: 1042,"Well met.&Traveller."
void AddReplacement(const CExoString& line, std::unordered_map<uint32_t, CExoString>& out) {
    const int stringReference = line.AsINT();
    const int comma = line.Find(',');
    if (stringReference == 0 || comma < 0)
        return;
    std::string text = line.CStr() + comma + 1;
    // Drops the quotes and whatever follows the closing one, such as the line break. Without a
    // closing quote, the whole rest is taken.
    if (text.starts_with('"'))
        text = text.substr(1, text.find('"', 1) - 1);
    std::ranges::replace(text, '&', '\n');
    // A line break stays behind the end of a sentence.
    const bool sentence = text.size() > 1 && std::strchr("!.?", text[text.size() - 2]);
    if (text.ends_with('\n') && !sentence)
        text.pop_back();
    // The first text for a reference wins; later duplicates are dropped.
    out.try_emplace(stringReference, text.c_str());
}

} // namespace

CTlkTable::CTlkTable(CIniParser&) {}

CTlkTable::~CTlkTable() = default;

int CTlkTable::OpenFile(const CExoString& name) {
    const CExoString path = g_pExoBase->m_aliasList.ResolveFileName(name, RESTYPE_TLK);
    if (path.GetLength() > 5) {
        ReadReplacements(path + "_mobile", m_mobile);
        ReadReplacements(path + "_touch", m_touch);
        ReadReplacements(path + "_expert", m_expert);
    }
    m_pFemaleFile.reset();
    m_pMaleFile = std::make_unique<CTlkFile>(name);
    if (!m_pMaleFile->IsOpen() || !m_pMaleFile->ReadHeader()) {
        m_pMaleFile.reset();
        return 0;
    }
    m_pFemaleFile = std::make_unique<CTlkFile>(name + "F");
    if (!m_pFemaleFile->IsOpen()) {
        m_pFemaleFile.reset();
    } else if (!m_pFemaleFile->ReadHeader()) {
        // The female file may be absent, but one that opens with a wrong header fails the whole
        // call, male file included.
        m_pFemaleFile.reset();
        m_pMaleFile.reset();
        return 0;
    }
    BuildTokens();
    return 1;
}

void CTlkTable::ReadReplacements(const CExoString& path, Replacements& out) {
    const TovanLocalizedStrings lines(path.CStr());
    // With a stride of 0 the language has no influence, so i is the plain line number.
    for (int i = 0; i < lines.GetCount(); ++i)
        AddReplacement(lines.GetString(i, 0), out);
}

void CTlkTable::BuildTokens() {
    m_tokens.clear();
    C2DA table("StringTokens");
    if (!table.Load2DArray())
        CExoDebug::Assert(__LINE__, __FILE__, "CExoApp::Initialize: Can't load StringTokens 2DA file");
    for (int row = 0; row < table.GetNumRows(); ++row) {
        CTlkTableToken token;
        table.GetCExoStringEntry(row, 0, &token.m_sName);
        table.GetINTEntry(row, 1, &token.m_nActionCode);
        int column = 2;
        for (int32_t& argument : token.m_aArguments)
            table.GetINTEntry(row, column++, &argument);
        token.m_nHash = CExoHash::Hash(token.m_sName.CStr(), token.m_sName.GetLength());

        // Keeps the tokens sorted for the binary search in GetTokenText. With hashes 5 and 9
        // present, 7 goes between them; another 9 goes behind the first, where that search doesn't
        // look.
        const auto place = std::ranges::upper_bound(m_tokens, token.m_nHash, {}, &CTlkTableToken::m_nHash);
        if (place != m_tokens.begin() && std::prev(place)->m_nHash == token.m_nHash)
            CExoDebug::Assert(__LINE__, __FILE__,
                              "Token hash value matches another token hash value, lookup will not work");
        m_tokens.insert(place, std::move(token));
    }
}

// How to evade is told for the way that the player has chosen.
static uint32_t EvadeHintFor(int evade) {
    enum : uint32_t { ByTaps = 130677, ByButton = 130678, BySwipe = 130679 };
    // Any value other than 0 and 1 gets the hint for the button.
    return evade == 0 ? BySwipe : evade == 1 ? ByTaps : ByButton;
}

int CTlkTable::FetchInternal(uint32_t stringReference, STR_RES& out, int parseTokens, int useCache) {
    constexpr uint32_t evadeHint = 95746;
    g_coreHooks.evaluateAchievement(stringReference);
    out = {};
    if (stringReference == CExoLocString::NoReference)
        return 1;
    if (m_nGender > 1) {
        CExoDebug::Warning(__LINE__, __FILE__, "The talk table knows two genders only");
        return 1;
    }
    CTlkFile* file = m_nGender && m_pFemaleFile ? m_pFemaleFile.get() : m_pMaleFile.get();
    if (!file || !file->IsVersionKnown()) {
        CExoDebug::Warning(__LINE__, __FILE__, "No talk table loaded for that gender");
        return 0;
    }
    const auto result = file->Read(stringReference, out);
    if (result == CTlkFile::Missing) {
        // Only an entry behind the end of the file is tried again as male; a damaged one isn't.
        // The overrides below are reached with gender 0 only, so this also leads there.
        if (m_nGender) {
            m_nGender = 0;
            return FetchInternal(stringReference, out, parseTokens, useCache);
        }
        // A reference such as 910000 can be behind the end of the file and exist as an override
        // only. It returns without a sound and with its tokens unparsed.
        if (GetOverrideString(stringReference, out.m_sText))
            return 1;
    }
    if (result != CTlkFile::Found) {
        out = {};
        CExoDebug::Warning(
            __LINE__, __FILE__,
            ("Invalid strref passed to talk table fetch: " + std::to_string(stringReference)).c_str());
        return 0;
    }
    // The nested fetch sets m_nGender to male and leaves it so. The sound stays that of the first
    // entry.
    if (stringReference == evadeHint)
        out.m_sText = GetSimpleString(EvadeHintFor(m_nEvade), useCache, 0);
    GetOverrideString(stringReference, out.m_sText);
    if (parseTokens)
        ParseStrInternal(out.m_sText);
    return 1;
}

CExoString CTlkTable::GetSimpleString(uint32_t stringReference, int useCache, unsigned char gender) {
    m_nGender = gender;
    STR_RES fetched;
    FetchInternal(stringReference, fetched, 0, useCache);
    return fetched.m_sText;
}

int CTlkTable::GetOverrideString(uint32_t stringReference, CExoString& text) const {
    switch (stringReference) {
    case 910000:
        text = "Expert";
        return 1;
    case 920000:
        text = "Auto-Run On";
        return 1;
    case 920001:
        text = "Auto-Run Off";
        return 1;
    // This case doesn't return: a replacement may still win, and without one the text is changed
    // although the result is 0.
    case 130089:
        text = "1024 x 768";
        break;
    }
    const auto replace = [&](const Replacements& replacements) {
        const auto found = replacements.find(stringReference);
        if (found == replacements.end())
            return false;
        text = found->second;
        return true;
    };
    // The narrowest set is asked first: expert, then touch, then mobile. With a controller only
    // the mobile one counts.
    const bool touch = m_eInputDevice != INPUTDEVICE_CONTROLLER;
    return (touch && g_InputExpert && replace(m_expert)) || (touch && replace(m_touch)) || replace(m_mobile);
}

uint32_t CTlkTable::GetLanguageId() const {
    return m_pMaleFile ? m_pMaleFile->GetLanguageId() : 0;
}
