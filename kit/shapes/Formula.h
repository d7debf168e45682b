#pragma once

// The arithmetic in sources: numbers, names, calls, + - * / %, < > ==, brackets, lists set apart by commas,
// and .x .y .z for the first three of a list. This file only reads a formula; what it means is the user's
// matter.

#include <string>
#include <string_view>
#include <vector>

namespace kit::shapes {

struct Formula {
    enum class Kind {
        Number,
        Name,
        Text,      // in quotes
        List,      // of the operands
        Call,      // of `name`; an operator is a call of its sign
        Component, // `number` of the one operand
    };

    Kind kind = Kind::Number;
    float number = 0;
    std::string name;
    std::vector<Formula> operands;
};

// Throws std::invalid_argument.
Formula ParseFormula(std::string_view text);

// What operators and the functions abs, floor, fract, sqrt, sin, cos, exp, pow, min, max, clamp(x, low,
// high), mix(a, b, share) and smooth(from, to, x) do to single numbers.
struct Arithmetic {
    std::string_view name;
    size_t operands;
    float (*apply)(float, float, float);
};

// Null where there is none of that name. Throws std::invalid_argument where the count of operands is wrong.
const Arithmetic* FindArithmetic(const Formula& call);

} // namespace kit::shapes
