/*
 * Replaces the tokens of a text in one pass from left to right. ParseStrInternal copies the text
 * between tokens and gets each value from GetTokenText, which looks among the custom texts or in
 * m_tokens. GetTokenValue may set m_bSuppress, which holds back plain text, but not the values of
 * tokens.
 */
#include "core/formats/CTlkTable.h"

#include "core/base/CExoHash.h"

#include <algorithm>
#include <charconv>
#include <utility>

static constexpr char UnrecognizedToken[] = "<UNRECOGNIZED TOKEN>";

void CTlkTable::ParseStrInternal(CExoString& text) {
    std::string_view rest = text.CStr();
    if (rest.find('<') == rest.npos)
        return;
    std::string out;
    const auto addLiteral = [&](std::string_view literal) {
        if (!m_bSuppress)
            out += literal;
    };
    // A token's value may be parsed too, in the middle of the text that has the token.
    const bool outerSuppress = std::exchange(m_bSuppress, false);
    for (size_t open = rest.find('<'); open != rest.npos; open = rest.find('<')) {
        // A doubled bracket stands for a single one: "a<<b" becomes "a<b".
        if (rest.substr(open).starts_with("<<")) {
            addLiteral(rest.substr(0, open + 1));
            rest.remove_prefix(open + 2);
            continue;
        }
        addLiteral(rest.substr(0, open));
        const size_t close = rest.find('>', open);
        if (close == rest.npos) {
            // A token that is never closed takes the rest of the text with it.
            out += UnrecognizedToken;
            rest = {};
            break;
        }
        out += GetTokenText(rest.substr(open + 1, close - open - 1)).CStr();
        rest.remove_prefix(close + 1);
    }
    addLiteral(rest);
    // Until here rest points into the characters of text, so text must not change earlier.
    text = out.c_str();
    m_bSuppress = outerSuppress;
}

CExoString CTlkTable::GetTokenText(std::string_view name) {
    constexpr std::string_view custom = "CUSTOM";
    CExoString value = UnrecognizedToken;
    if (name.size() > custom.size() && name.starts_with(custom)) {
        uint32_t number = 0;
        const char* end = name.data() + name.size();
        const auto [rest, error] = std::from_chars(name.data() + custom.size(), end, number);
        const auto token = m_customTokens.find(number);
        // Digits must reach the end of the name: "CUSTOM7x", or a number too large for 32 bits,
        // stays unrecognized.
        return error == std::errc() && rest == end && token != m_customTokens.end() ? token->second : value;
    }
    const uint32_t hash = CExoHash::Hash(name.data(), static_cast<uint32_t>(name.size()));
    const auto token = std::ranges::lower_bound(m_tokens, hash, {}, &CTlkTableToken::m_nHash);
    // Different names can share a hash, so the name is compared as well.
    if (!name.empty() && token != m_tokens.end() && token->m_sName.CStr() == name)
        GetTokenValue(*token, value);
    return value;
}

void CTlkTable::SetCustomToken(int number, const CExoString& value) {
    // The keys are unsigned, so -1 would become 4294967295.
    if (number >= 0)
        m_customTokens[number] = value;
}
