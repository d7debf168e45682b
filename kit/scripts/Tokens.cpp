/*
 * Cuts the text of a script into tokens and lets a parser walk over them. The constructor of
 * Tokens runs a Scanner until it yields the end token. The list doesn't change after that, so the
 * references from Peek and Take stay valid as long as the list lives. Scanner sees the source
 * through a view that it shortens from the front, while each token holds a copy of its text.
 */
#include "kit/scripts/Tokens.h"

#include <algorithm>
#include <cctype>

namespace kit::script {

namespace {

constexpr std::string_view DoubleSigns[] = {"==", "!=", "<=", ">=", "&&", "||", "+=", "-=", "++", "--"};
constexpr std::string_view SingleSigns = "+-*/%<>=!&|()[]{},;:.";

bool IsDigit(char c) {
    // The cast is needed because the <cctype> functions are undefined for negative values, which a
    // char outside ASCII can have.
    return std::isdigit(static_cast<unsigned char>(c));
}

bool IsPartOfName(char c) {
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_';
}

class Scanner {
public:
    explicit Scanner(const Source& source)
        : m_rest(source.text)
        , m_place{source.path, 1} {}

    Token Next() {
        SkipBlanksAndComments();
        if (m_rest.empty())
            return {Token::Kind::End, {}, m_place};
        if (m_rest[0] == '"')
            return String();
        // Digits are tested before names, for IsPartOfName accepts them too. A name therefore
        // can't begin with a digit.
        if (IsDigit(m_rest[0]))
            return Number();
        if (IsPartOfName(m_rest[0]))
            return Cut(Token::Kind::Name, std::ranges::find_if_not(m_rest, IsPartOfName) - m_rest.begin());
        // Pairs are tried first, or "<=" would be cut into "<" and "=".
        if (std::ranges::count(DoubleSigns, m_rest.substr(0, 2)))
            return Cut(Token::Kind::Sign, 2);
        if (SingleSigns.find(m_rest[0]) == std::string_view::npos)
            m_place.Fail("\"" + std::string(1, m_rest[0]) + "\" means nothing here");
        return Cut(Token::Kind::Sign, 1);
    }

private:
    void SkipBlanksAndComments() {
        while (!m_rest.empty()) {
            if (m_rest.starts_with("//")) {
                // Stops before the newline, so that the branch below counts it. In a last line
                // without one, find gives npos and min takes the whole rest.
                m_rest.remove_prefix(std::min(m_rest.find('\n'), m_rest.size()));
            } else if (std::isspace(static_cast<unsigned char>(m_rest[0]))) {
                m_place.number += m_rest[0] == '\n';
                m_rest.remove_prefix(1);
            } else {
                return;
            }
        }
    }

    Token Cut(Token::Kind kind, size_t length) {
        Token token{kind, std::string(m_rest.substr(0, length)), m_place};
        m_rest.remove_prefix(length);
        return token;
    }

    // Takes letters too: they are hexadecimal digits, or else the parser refuses the number.
    Token Number() {
        const auto end = std::ranges::find_if_not(m_rest, [](char c) { return IsPartOfName(c) || c == '.'; });
        const bool isFloat = std::find(m_rest.begin(), end, '.') != end;
        return Cut(isFloat ? Token::Kind::Float : Token::Kind::Integer, end - m_rest.begin());
    }

    Token String() {
        Token token{Token::Kind::String, {}, m_place};
        for (size_t i = 1; i < m_rest.size() && m_rest[i] != '\n'; ++i) {
            if (m_rest[i] == '"') {
                m_rest.remove_prefix(i + 1);
                return token;
            }
            // The ++i steps over the escaped character, so an escaped quote doesn't end the
            // string: a\"b between quotes yields a"b.
            token.text += m_rest[i] == '\\' && i + 1 < m_rest.size() ? Escaped(m_rest[++i]) : m_rest[i];
        }
        m_place.Fail("the string has no end");
    }

    char Escaped(char c) const {
        if (c != 'n' && c != '"' && c != '\\')
            m_place.Fail("a backslash stands before n, a quote or a backslash");
        return c == 'n' ? '\n' : c;
    }

    std::string_view m_rest;
    SourcePlace m_place;
};

} // namespace

Tokens::Tokens(const Source& source) {
    CheckLetters(source.text, source.path);
    Scanner scanner(source);
    do
        m_tokens.push_back(scanner.Next());
    while (m_tokens.back().kind != Token::Kind::End);
}

const Token& Tokens::Peek(size_t ahead) const {
    // As the last token is the end, looking or taking beyond it gives the end again.
    return m_tokens[std::min(m_next + ahead, m_tokens.size() - 1)];
}

const Token& Tokens::Take() {
    const Token& token = Peek();
    ++m_next;
    return token;
}

bool Tokens::Is(std::string_view text) const {
    // A string is left out because its text may equal a word or sign: "if" in quotes begins no
    // statement.
    return Peek().kind != Token::Kind::String && Peek().text == text;
}

bool Tokens::Accept(std::string_view text) {
    if (!Is(text))
        return false;
    Take();
    return true;
}

void Tokens::Expect(std::string_view text) {
    if (!Accept(text))
        FailExpecting("\"" + std::string(text) + "\"");
}

const Token& Tokens::Expect(Token::Kind kind, std::string_view what) {
    if (Peek().kind != kind)
        FailExpecting(what);
    return Take();
}

void Tokens::FailExpecting(std::string_view what) const {
    const std::string found = Peek().kind == Token::Kind::End ? "the end" : "\"" + Peek().text + "\"";
    Peek().place.Fail("expected " + std::string(what) + " before " + found);
}

} // namespace kit::script
