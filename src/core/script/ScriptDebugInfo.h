#pragma once

// The debug information of a compiled script: which source lines, functions and variables its byte code
// stands for.
//
// Code positions are offsets in the byte code; stack locations are in bytes from the start of a function's
// frame. Types are written as "v" void, "i" integer, "f" float, "s" string, "o" object, "e0" to "e9"
// structures of the game and "t0", "t1" ... the script's own structures.

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

struct ScriptDebugInfo {
    // The limit for the nesting of structures.
    static constexpr int DeepestStructure = 8;

    struct Field {
        std::string type;
        std::string name;
    };
    struct Structure {
        std::string name;
        std::vector<Field> fields;
    };
    struct Function {
        std::string name;
        int32_t first;
        int32_t end;
        std::string returnType;
        std::vector<std::string> parameterTypes;

        bool IsInternal() const { return name.starts_with('#'); }
        bool Holds(int place) const { return first <= place && place < end; }
    };
    struct Variable {
        int32_t first;
        int32_t last; // or -1: it lives as long as its function
        int32_t stackLocation;
        std::string type;
        std::string name;
    };
    struct Line {
        int32_t file;
        int32_t number;
        int32_t first;
        int32_t last;
    };

    // Nothing when any line of the file is wrong.
    static std::optional<ScriptDebugInfo> Read(std::span<const char> file);

    // Null when no line stands there; with `exact` a line must begin there.
    const Line* FindLine(int place, bool exact) const;
    const Function* FindFunction(int place) const;
    // The structure of a type such as "t0", or null.
    const Structure* FindStructure(const std::string& type) const;
    bool IsAlive(const Variable& variable, const Function& function, int place) const;
    // In bytes.
    int GenerateTypeSize(const std::string& type) const { return TypeSize(type, 0); }
    int GenerateStackSizeAtInstructionPointer(int place) const;
    // Of the parameter with this position from 0, or null.
    const Variable* GenerateDebugVariableLocationForParameter(const Function& function, int parameter) const;

    std::vector<std::string> files;
    std::vector<Structure> structures;
    std::vector<Function> functions;
    std::vector<Variable> variables;
    std::vector<Line> lines; // by their first place

private:
    int TypeSize(const std::string& type, int depth) const;
};
