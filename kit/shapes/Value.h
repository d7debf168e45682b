#pragma once

// What a formula of the shape language comes to: a word, or any count of numbers.

#include "kit/shapes/Space.h"
#include "kit/shapes/Statement.h"

#include <map>

namespace kit::shapes {

// A value knows where it was written, and fails there when it is taken for what it isn't.
struct Value {
    std::vector<float> numbers;
    std::string word; // a name that is no variable stands for itself
    SourcePlace where;

    const std::vector<float>& Numbers() const;
    float Number() const;
    int Count(int lowest, int highest) const;
    // One number stands for all components.
    Vec2 Pair() const;
    Vec3 Vector() const;
    const std::string& Word() const;
};

// Values by name: the variables at some place, the settings of a statement, or the traits of a shape.
class Values {
public:
    void Set(const std::string& name, Value value) { m_values.insert_or_assign(name, std::move(value)); }
    const Value* Find(std::string_view name) const;

    float Number(std::string_view name, float otherwise) const;
    Vec3 Vector(std::string_view name, Vec3 otherwise) const;
    std::string Word(std::string_view name, std::string otherwise = {}) const;

    auto begin() const { return m_values.begin(); }
    auto end() const { return m_values.end(); }

private:
    std::map<std::string, Value, std::less<>> m_values;
};

// The variables that a formula sees: its own, then those around it.
struct Scope {
    const Scope* outer = nullptr;
    Values variables;

    const Value* Find(std::string_view name) const;
};

// Arithmetic works on each number of a list. Besides, there are random(low, high), pick(a, b, ...), which
// draws one of its values, if(condition, a, b) and length(list). Each draw moves `chance` on.
Value Evaluate(const Formula& formula, const Scope& scope, uint32_t& chance, const SourcePlace& where);

} // namespace kit::shapes
