#pragma once

// The words and signs of a script, and a cursor over them.

#include "kit/baker/Sources.h"

namespace kit::script {

struct Token {
    enum class Kind { Name, Integer, Float, String, Sign, End };

    Kind kind;
    std::string text; // of a string: without its quotes and escapes
    SourcePlace place;
};

class Tokens {
public:
    explicit Tokens(const Source& source);

    const Token& Peek(size_t ahead = 0) const;
    const Token& Take();
    // Whether the next token is this name or sign.
    bool Is(std::string_view text) const;
    // Takes the next token if it is this name or sign.
    bool Accept(std::string_view text);

    // These refuse anything else.
    void Expect(std::string_view text);
    const Token& Expect(Token::Kind kind, std::string_view what);
    [[noreturn]] void FailExpecting(std::string_view what) const;

private:
    std::vector<Token> m_tokens; // the last is the end
    size_t m_next = 0;
};

} // namespace kit::script
