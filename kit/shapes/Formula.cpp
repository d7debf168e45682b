/*
 * Reads the text of a formula by recursive descent into a tree, and finds the function behind a
 * call. The parser eats its text from the front: lists are made of operations, operations of
 * factors, and factors of atoms, which may hold lists again in brackets. Operators become calls
 * named by their sign, so FindArithmetic looks them up in the same table as named functions.
 * Nothing is calculated here, and mistakes are thrown as std::invalid_argument.
 */
#include "kit/shapes/Formula.h"

#include "kit/shapes/Space.h"

#include <cctype>
#include <charconv>
#include <stdexcept>

namespace kit::shapes {

namespace {

using Kind = Formula::Kind;

// From the loosest to the tightest.
constexpr std::array<std::array<std::string_view, 3>, 3> Operators{
    {{"==", "<", ">"}, {"+", "-"}, {"*", "/", "%"}}};

// Eases from 0 to 1 with a flat start and end: from 0 to 10, an x of 2.5 gives a share of 0.25 and
// a result of about 0.16. With `from` above `to` it falls instead.
float Smooth(float from, float to, float x) {
    const float share = std::clamp((x - from) / (to - from), 0.0f, 1.0f);
    return share * share * (3 - 2 * share);
}

// All entries take three numbers so that one type of pointer fits; those with fewer operands
// ignore the rest. The remainder follows the sign of the divisor, so -1 % 3 is 2. Angles are in
// degrees, and `sqrt` and `pow` treat a negative base as 0. `clamp` gives `high` if the limits are
// crossed.
constexpr Arithmetic Operations[] = {
    {"+", 2, [](float a, float b, float) { return a + b; }},
    {"-", 2, [](float a, float b, float) { return a - b; }},
    {"*", 2, [](float a, float b, float) { return a * b; }},
    {"/", 2, [](float a, float b, float) { return a / b; }},
    {"%", 2, [](float a, float b, float) { return a - b * std::floor(a / b); }},
    {"<", 2, [](float a, float b, float) { return a < b ? 1.0f : 0.0f; }},
    {">", 2, [](float a, float b, float) { return a > b ? 1.0f : 0.0f; }},
    {"==", 2, [](float a, float b, float) { return a == b ? 1.0f : 0.0f; }},
    {"abs", 1, [](float a, float, float) { return std::abs(a); }},
    {"floor", 1, [](float a, float, float) { return std::floor(a); }},
    {"fract", 1, [](float a, float, float) { return a - std::floor(a); }},
    {"sqrt", 1, [](float a, float, float) { return std::sqrt(std::max(a, 0.0f)); }},
    {"sin", 1, [](float a, float, float) { return std::sin(Radians(a)); }},
    {"cos", 1, [](float a, float, float) { return std::cos(Radians(a)); }},
    {"exp", 1, [](float a, float, float) { return std::exp(a); }},
    {"pow", 2, [](float a, float b, float) { return std::pow(std::max(a, 0.0f), b); }},
    {"min", 2, [](float a, float b, float) { return std::min(a, b); }},
    {"max", 2, [](float a, float b, float) { return std::max(a, b); }},
    {"clamp", 3, [](float x, float low, float high) { return std::min(std::max(x, low), high); }},
    {"mix", 3, Mix<float>},
    {"smooth", 3, Smooth},
};

// The cast is needed because isalnum is undefined for negative values, which a plain char can
// have.
bool IsInName(char c) {
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_';
}

class Parser {
public:
    // Both are views, so the text has to outlive the parser. The whole is kept only for messages.
    explicit Parser(std::string_view text)
        : m_whole(text)
        , m_rest(text) {}

    Formula Whole() {
        Formula formula = List();
        // Blanks at the end are gone by now, since even a failed Take skips them. For "1 2" the
        // rest is "2", which is refused.
        if (!m_rest.empty())
            Fail("\"" + std::string(m_rest) + "\" can't follow there");
        return formula;
    }

private:
    [[noreturn]] void Fail(const std::string& why) const {
        throw std::invalid_argument("\"" + std::string(m_whole) + "\" is no formula: " + why);
    }

    std::string Here() const {
        return m_rest.empty() ? " at its end" : " before \"" + std::string(m_rest) + "\"";
    }

    void SkipBlanks() {
        while (m_rest.starts_with(' '))
            m_rest.remove_prefix(1);
    }

    bool Take(std::string_view sign) {
        SkipBlanks();
        // Rows of Operators with fewer than three signs are filled up with empty ones. Every text
        // starts with an empty sign, so without this test Operation would take it for an operator.
        if (sign.empty() || !m_rest.starts_with(sign))
            return false;
        m_rest.remove_prefix(sign.size());
        return true;
    }

    void Expect(std::string_view sign) {
        if (!Take(sign))
            Fail("a " + std::string(sign) + " is missing" + Here());
    }

    std::vector<Formula> Operands() {
        // At least one operand is read, so a call with empty brackets fails in Atom.
        std::vector<Formula> operands;
        do
            operands.push_back(Operation(0));
        while (Take(","));
        return operands;
    }

    Formula List() {
        auto operands = Operands();
        // A single value stays what it is, which is why brackets around one number don't make it a
        // list.
        return operands.size() == 1 ? operands[0] : Formula{Kind::List, 0, {}, std::move(operands)};
    }

    // Each level reads its operands from the next tighter one and gathers them from the left: 8 -
    // 3 - 2 becomes (8 - 3) - 2, so 3, and in 1 + 2 * 3 the product is read as one operand.
    Formula Operation(size_t level) {
        if (level == Operators.size())
            return Factor();
        Formula left = Operation(level + 1);
        const auto& signs = Operators[level];
        while (true) {
            // Take eats the sign when it matches, and the search stops there, so one sign at most
            // is used up.
            const auto sign = std::ranges::find_if(signs, [&](std::string_view s) { return Take(s); });
            if (sign == signs.end())
                return left;
            left = {Kind::Call, 0, std::string(*sign), {std::move(left), Operation(level + 1)}};
        }
    }

    Formula Factor() {
        // A negation is written as 0 minus the factor, which gives "-" the two operands that its
        // entry in Operations demands. The recursion lets signs repeat and puts the minus outside
        // a component, as in -a.x.
        if (Take("-"))
            return {Kind::Call, 0, "-", {Formula{}, Factor()}};
        const Formula atom = Atom();
        constexpr std::string_view Components[] = {".x", ".y", ".z"};
        for (size_t index = 0; index < std::size(Components); ++index)
            if (Take(Components[index]))
                return {Kind::Component, static_cast<float>(index), {}, {atom}};
        return atom;
    }

    Formula Atom() {
        if (Take("(")) {
            Formula inner = List();
            Expect(")");
            return inner;
        }
        if (Take("\"")) {
            // The text runs to the next quote and keeps its blanks. There is no way to put a quote
            // inside it.
            Formula text{Kind::Text, 0, TakeWhile([](char c) { return c != '"'; }), {}};
            Expect("\"");
            return text;
        }
        if (m_rest.empty() || !IsInName(m_rest[0]))
            Fail("a value is missing" + Here());
        // Tested before names, so a name can't start with a digit. A number can't start with a
        // point either, as the test above has refused that.
        if (std::isdigit(static_cast<unsigned char>(m_rest[0])))
            return Number();
        Formula named{Kind::Name, 0, TakeWhile(IsInName), {}};
        if (Take("(")) {
            named.kind = Kind::Call;
            named.operands = Operands();
            Expect(")");
        }
        return named;
    }

    Formula Number() {
        Formula formula;
        // Reads as far as the number goes: of "2.5*x" it takes "2.5" and leaves "*x". A minus has
        // been taken by Factor or Operation before, and the first character is known to be a
        // digit, so only the range can fail.
        const auto [stop, error] =
            std::from_chars(m_rest.data(), m_rest.data() + m_rest.size(), formula.number);
        if (error != std::errc())
            Fail("a number is too large or too small");
        m_rest.remove_prefix(stop - m_rest.data());
        return formula;
    }

    std::string TakeWhile(bool (*belongs)(char)) {
        const std::string taken(m_rest.begin(), std::ranges::find_if_not(m_rest, belongs));
        m_rest.remove_prefix(taken.size());
        return taken;
    }

    std::string_view m_whole;
    std::string_view m_rest;
};

} // namespace

Formula ParseFormula(std::string_view text) {
    return Parser(text).Whole();
}

// The result points into a table that lives as long as the program. Null lets the caller give the
// name a meaning of its own.
const Arithmetic* FindArithmetic(const Formula& call) {
    const auto found = std::ranges::find(Operations, call.name, &Arithmetic::name);
    if (found == std::end(Operations))
        return nullptr;
    if (found->operands != call.operands.size())
        throw std::invalid_argument(call.name + " takes " + std::to_string(found->operands) + " values");
    return found;
}

} // namespace kit::shapes
