/*
 * Evaluates parsed formulas and gives checked access to the results. Operands are evaluated first;
 * names are then looked up from the innermost scope outwards, and calls go to the built-in
 * functions or to arithmetic. A value without numbers counts as a word, and the accessors fail at
 * the value's own place when it is of the wrong kind. The chance state is passed by reference
 * through the whole tree, so the order and count of draws decide what later draws give.
 */
#include "kit/shapes/Value.h"

#include <numeric>

namespace kit::shapes {

namespace {

using Kind = Formula::Kind;

// The number of that place; a single number stands at all places.
float At(const Value& value, size_t index, size_t count) {
    const auto& numbers = value.Numbers();
    if (numbers.size() != 1 && numbers.size() != count)
        value.where.Fail(std::to_string(numbers.size()) + " numbers stand where " + std::to_string(count) +
                         (count == 1 ? " is" : " are") + " needed");
    return numbers[numbers.size() == 1 ? 0 : index];
}

// Works place by place up to the length of the longest operand: 1,2,3 with 2 pairs the 2 with each
// number, while 1,2 with 1,2,3 fails in At. Absent operands are passed as 0, so one signature with
// three parameters serves functions that take fewer.
template <class Function>
Value ForEachNumber(const std::vector<Value>& operands, const SourcePlace& where, Function function) {
    size_t count = 1;
    for (const Value& operand : operands)
        count = std::max(count, operand.Numbers().size());
    Value result{{}, {}, where};
    for (size_t i = 0; i < count; ++i) {
        const auto operand = [&](size_t k) { return k < operands.size() ? At(operands[k], i, count) : 0; };
        result.numbers.push_back(function(operand(0), operand(1), operand(2)));
        // Stops infinity and NaN here, before they spread into other values.
        if (!std::isfinite(result.numbers.back()))
            where.Fail("a formula comes to no number");
    }
    return result;
}

Value Apply(const Formula& call, const std::vector<Value>& operands, uint32_t& chance,
            const SourcePlace& where) {
    const auto draw = [&] { return Fraction(chance = Scramble(chance, 1)); };
    const auto is = [&](std::string_view name, size_t count) {
        return call.name == name && operands.size() == count;
    };
    // Draws anew for each place, so a list gets independent numbers.
    if (is("random", 2))
        return ForEachNumber(operands, where, [&](float a, float b, float) { return Mix(a, b, draw()); });
    // Fraction stays below 1: with three values a draw of 0.9 gives 2.7, which is cut to index 2.
    if (call.name == "pick")
        return operands[static_cast<size_t>(draw() * static_cast<float>(operands.size()))];
    // Both branches have been evaluated by now, so draws in the one not taken still move the
    // chance, and a mistake there still fails.
    if (is("if", 3))
        return operands[operands[0].Number() != 0 ? 1 : 2];
    if (is("length", 1)) {
        const auto& n = operands[0].Numbers();
        return {{std::sqrt(std::inner_product(n.begin(), n.end(), n.begin(), 0.0f))}, {}, where};
    }
    // A word on the left compares names, and a number on the right then fails. Numbers on the left
    // go on to arithmetic.
    if (is("==", 2) && operands[0].numbers.empty())
        return {{operands[0].word == operands[1].Word() ? 1.0f : 0.0f}, {}, where};

    const Arithmetic* arithmetic = nullptr;
    try {
        arithmetic = FindArithmetic(call);
    } catch (const std::invalid_argument& error) {
        where.Fail(error.what());
    }
    if (!arithmetic)
        where.Fail("there is no function \"" + call.name + "\" of " + std::to_string(operands.size()) +
                   " values");
    return ForEachNumber(operands, where, arithmetic->apply);
}

} // namespace

const std::vector<float>& Value::Numbers() const {
    if (numbers.empty())
        where.Fail("\"" + word + "\" is neither a number nor a variable");
    return numbers;
}

float Value::Number() const {
    return At(*this, 0, 1);
}

int Value::Count(int lowest, int highest) const {
    // Rounds first, so 2.6 counts as 3. The range is checked before the cast, as casting a float
    // that int can't hold is undefined.
    const float number = std::round(Number());
    if (number < static_cast<float>(lowest) || number > static_cast<float>(highest))
        where.Fail("a count from " + std::to_string(lowest) + " to " + std::to_string(highest) +
                   " is needed");
    return static_cast<int>(number);
}

Vec2 Value::Pair() const {
    return {At(*this, 0, 2), At(*this, 1, 2)};
}

Vec3 Value::Vector() const {
    return {At(*this, 0, 3), At(*this, 1, 3), At(*this, 2, 3)};
}

const std::string& Value::Word() const {
    if (!numbers.empty())
        where.Fail("a number stands where a name is needed");
    return word;
}

// The pointer leads into the map. Adding other names leaves it valid; setting the same name
// changes the value behind it.
const Value* Values::Find(std::string_view name) const {
    const auto found = m_values.find(name);
    return found == m_values.end() ? nullptr : &found->second;
}

// The fallback is for a missing name. A value of the wrong kind fails instead.
float Values::Number(std::string_view name, float otherwise) const {
    const Value* value = Find(name);
    return value ? value->Number() : otherwise;
}

Vec3 Values::Vector(std::string_view name, Vec3 otherwise) const {
    const Value* value = Find(name);
    return value ? value->Vector() : otherwise;
}

std::string Values::Word(std::string_view name, std::string otherwise) const {
    const Value* value = Find(name);
    return value ? value->Word() : otherwise;
}

const Value* Scope::Find(std::string_view name) const {
    const Value* value = variables.Find(name);
    return value || !outer ? value : outer->Find(name);
}

Value Evaluate(const Formula& formula, const Scope& scope, uint32_t& chance, const SourcePlace& where) {
    std::vector<Value> operands;
    for (const Formula& operand : formula.operands)
        operands.push_back(Evaluate(operand, scope, chance, where));

    // Starts as a word, which is the final result for text and for a name that is no variable.
    Value result{{}, formula.name, where};
    switch (formula.kind) {
    case Kind::Number:
        result.numbers = {formula.number};
        break;
    case Kind::Name:
        // The copy keeps the variable's own place, so a later failure points there and not to this
        // formula.
        if (const Value* variable = scope.Find(formula.name))
            return *variable;
        break;
    case Kind::Text:
        break;
    // Lists are flattened: a variable holding 1,2 followed by 3 gives 1,2,3.
    case Kind::List:
        for (const Value& operand : operands)
            result.numbers.insert(result.numbers.end(), operand.Numbers().begin(), operand.Numbers().end());
        break;
    case Kind::Component:
        if (static_cast<size_t>(formula.number) >= operands[0].Numbers().size())
            where.Fail("the list is too short for that component");
        result.numbers = {operands[0].numbers[static_cast<size_t>(formula.number)]};
        break;
    case Kind::Call:
        return Apply(formula, operands, chance, where);
    }
    return result;
}

} // namespace kit::shapes
