#pragma once

// Splits a text into its non-empty lines.

#include <algorithm>
#include <string>
#include <string_view>

class TextLines {
public:
    // `skipped` are the characters passed over before each line, `ends` those that end one. What stands in a
    // line behind the longest length counts as the next line.
    TextLines(std::string_view text, std::string_view skipped, std::string_view ends,
              size_t longest = std::string_view::npos)
        : m_rest(text)
        , m_skipped(skipped)
        , m_ends(ends)
        , m_longest(longest) {}

    // False at the end of the text.
    bool Next(std::string& line) {
        m_rest.remove_prefix(std::min(m_rest.find_first_not_of(m_skipped), m_rest.size()));
        line = m_rest.substr(0, std::min(m_rest.find_first_of(m_ends), m_longest));
        m_rest.remove_prefix(line.size());
        return !line.empty();
    }

private:
    std::string_view m_rest, m_skipped, m_ends;
    size_t m_longest;
};
