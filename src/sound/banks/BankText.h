#pragma once

// The text of a bank's description, read line by line and token by token.
//
// Reading never fails loudly. A missing token is empty or 0. Once the lines have run out, or a count is
// larger than the rest of the text could hold, Ok() is false and every further count is 0.

#include "core/base/CExoString.h"

#include <optional>
#include <string>
#include <string_view>

// One line, without its end. It looks into the text that it came from.
class BankLine {
public:
    static constexpr size_t LongestName = 31;

    explicit BankLine(std::string_view text)
        : m_rest(text) {}

    size_t Left() const { return m_rest.size(); }

    std::string_view Word();
    std::string Name(); // It stands in double quotes, and may hold spaces.
    int32_t Integer() { return ToInteger(Word()); }
    float Float();
    void Skip(int tokens);

    // Reads up to the first character that is no digit.
    static int32_t ToInteger(std::string_view word);

private:
    void SkipSpaces();

    std::string_view m_rest;
};

class BankText {
public:
    // `path` is the bank's own place, which Locate gives. A description in an override folder comes first.
    static std::optional<BankText> Open(const std::string& path, const char* suffix, const CExoString& folder,
                                        const CExoString& bank);
    // The path of a bank's description without the suffix, which is also the folder of its waves.
    static std::string Locate(const CExoString& folder, const CExoString& bank, bool throughAlias);

    explicit BankText(std::string text)
        : m_text(std::move(text)) {}

    bool Ok() const { return m_ok; }
    BankLine NextLine();
    // The number of the lines or blocks that follow.
    uint32_t Count() { return CountIn(NextLine()); }
    uint32_t CountIn(BankLine line);

private:
    std::string m_text;
    size_t m_next = 0;
    bool m_ok = true;
};
