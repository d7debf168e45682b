#pragma once

// Checks the types of a parsed script and turns it into the text that kit/formats/Script.h assembles.
//
// All variables live on the machine's stack. A caller reserves the cells of the result and pushes the
// arguments, the last one first; the function fills in the result and pops the arguments.

#include "kit/scripts/Syntax.h"

#include <set>

namespace kit::script {

// What a script may name in the game's other data.
struct DataNames {
    // The number of GROUP.NAME. Refuses what there isn't.
    std::function<int64_t(const SourcePlace& namedAt, const std::string& group, const std::string& name)>
        number;
    // Hears of each name that is written out for a parameter of the form string:KIND or int:KIND.
    std::function<void(const SourcePlace& namedAt, const std::string& kind, const std::string& name)> refer;
};

class Generator {
public:
    Generator(const Program& program, const DataNames& names)
        : m_program(program)
        , m_names(names) {}

    // All functions are checked, but only those that can be called are kept: a deferred action takes its
    // script's code into saved games. `script` is blamed when there is no function main.
    std::string Run(const SourcePlace& script);

private:
    struct Variable {
        std::string name;
        Type type;
        int position; // of its first cell, counted from the function's result
    };

    struct Loop {
        std::string step;
        std::string end;
        int depth;
    };

    // What is known at a point within a function.
    struct Frame {
        std::optional<Type> result; // none within a deferred action, from which nothing returns
        int depth = 0;              // the cells on the stack
        std::vector<Variable> variables;
        std::optional<Loop> loop;
    };

    // The code of one function, and the functions that it calls.
    struct Code {
        std::string text;
        std::set<std::string> callees;
    };

    // Generator_Statements.cpp
    void Function(const std::string& name, const Routine& routine);
    void Statement(const Node& node);
    void Block(const Node& node);
    void AddVariable(const SourcePlace& place, const Variable& variable);
    void Declare(const Node& node);
    void Assign(const Node& node);
    void If(const Node& node);
    void RunLoop(const Node& node);
    void LeaveRound(const Node& node);
    void Return(const Node& node);
    void Defer(const Node& action, int depth);

    // Generator_Expressions.cpp: these push a value, and return its type.
    Type Value(const Node& node);
    void ValueAs(Type wanted, const Node& node);
    void MakeFloat(const Variable& value);
    Type Literal(Type type, const std::string& text);
    Type NamedValue(const Node& node);
    Type Member(const Node& node);
    Type Unary(const Node& node);
    Type Binary(const Node& node);
    Type Logical(const Node& node);
    Type Call(const Node& node);
    void DetachedValue(Type type, const Node& node);
    const Node& Argument(const Node& call, size_t index) const;
    std::string NameIn(const Node& call, size_t index) const;

    // Generator.cpp
    void Emit(const std::string& instruction, int pushedCells = 0);
    std::string NewLabel();
    void Place(const std::string& label);
    void Reserve(Type type);
    void PopTo(int depth);
    void Load(const Variable& variable);
    void Store(const Variable& variable);
    const Variable* FindVariable(const std::string& name) const;
    static std::string InBytes(int cells);

    const Program& m_program;
    const DataNames& m_names;
    Code m_code;
    int m_labels = 0;
    Frame m_frame;
    std::set<const Node*> m_expanding; // constants and usual values, which must not lead back to themselves
};

} // namespace kit::script
