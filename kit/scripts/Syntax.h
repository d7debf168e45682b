#pragma once

// A script as a tree. README.md describes the language.

#include "kit/baker/Sources.h"

#include <functional>
#include <map>
#include <set>

namespace kit::script {

enum class Type { Void, Int, Float, String, Object, Vector, Effect, Event, Location, Action };

struct TypeFacts {
    std::string_view name;
    std::string_view cellType; // as the assembler calls it
    int cells;
};

// In the order of Type.
constexpr TypeFacts Types[] = {
    {"void", "", 0},          {"int", "int", 1},       {"float", "float", 1},
    {"string", "string", 1},  {"object", "object", 1}, {"vector", "float", 3},
    {"effect", "engine0", 1}, {"event", "engine1", 1}, {"location", "engine2", 1},
    {"action", "", 0},
};

constexpr const TypeFacts& FactsOf(Type type) {
    return Types[static_cast<size_t>(type)];
}

// An expression or a statement.
struct Node {
    enum class Kind {
        // Expressions
        Literal, // `text` is a value of `type`
        Name,    // a variable or a constant
        Member,  // children[0].text
        Vector,  // of three children
        Unary,   // `text` is the operator
        Binary,
        Call, // of `text`, with the children as arguments
        // Statements
        Block,
        Variable,   // `text` of `type`, perhaps with a first value
        Assignment, // of children[0] to `text`
        If,         // condition, then, perhaps else
        Loop,       // condition, body, step
        Break,
        Continue,
        Return, // perhaps with a value
    };

    Kind kind;
    SourcePlace place;
    std::string text;
    std::vector<Node> children;
    Type type = Type::Void;
};

struct Parameter {
    Type type;
    std::string name;
    std::string refersTo; // the kind of definition that a string or a number names, or nothing
    std::optional<Node> usualValue;
};

// A function of the script, or a command of the game.
struct Routine {
    SourcePlace place;
    Type result;
    std::vector<Parameter> parameters;
    std::optional<int> command;
    Node body;
};

struct Constant {
    Type type;
    Node value;
};

struct Program {
    std::map<std::string, Routine> routines;
    std::map<std::string, Constant> constants;
    std::set<std::string> files; // the paths of those that it was read from
};

using ReadUsedFile = std::function<Source(const SourcePlace& namedAt, const std::string& path)>;

// Adds what the source defines, and what the files that it uses do. A file is read only once.
void Parse(const Source& source, Program& program, const ReadUsedFile& read);

} // namespace kit::script
