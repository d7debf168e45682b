#pragma once

// Cuts the text of a table into lines and tokens. A token in double quotes may hold blanks and line ends.

#include <strings.h>

#include <algorithm>
#include <string_view>

class TableTokens {
public:
    explicit TableTokens(std::string_view text)
        : m_rest(text) {}

    // Over blank lines to the next one that holds anything. False at the end of the text.
    bool GoToNextLine() {
        Skip(m_rest.find_first_not_of(" \t\r\n"));
        return !m_rest.empty();
    }

    void SkipLine() { Skip(m_rest.find_first_of("\r\n")); }

    // False at the end of the line.
    bool Next(std::string_view& token) {
        Skip(m_rest.find_first_not_of(" \t"));
        if (m_rest.empty() || m_rest.front() == '\r' || m_rest.front() == '\n')
            return false;
        const bool quoted = m_rest.front() == '"';
        if (quoted)
            m_rest.remove_prefix(1);
        token = m_rest.substr(0, m_rest.find_first_of(quoted ? "\"" : " \t\r\n"));
        Skip(token.size() + quoted);
        return true;
    }

    // The value of a first line such as "DEFAULT: 5", or nothing when there is no such line. Goes on to the
    // line that follows.
    std::string_view ReadDefaultLine() {
        std::string_view value, word;
        GoToNextLine();
        TableTokens line = *this;
        if (!line.Next(word) || !IsDefault(word))
            return {};
        line.Next(value);
        if (word.back() != ':' && value.starts_with(':')) {
            value.remove_prefix(1);
            if (value.empty())
                line.Next(value);
        }
        line.SkipLine();
        line.GoToNextLine();
        *this = line;
        return value;
    }

private:
    // With or without the colon.
    static bool IsDefault(std::string_view word) {
        constexpr std::string_view name = "DEFAULT:";
        return word.size() >= name.size() - 1 && word.size() <= name.size() &&
               strncasecmp(word.data(), name.data(), word.size()) == 0;
    }

    void Skip(size_t count) { m_rest.remove_prefix(std::min(count, m_rest.size())); }

    std::string_view m_rest;
};
