#pragma once

// What a script debugger knows about a compiled script: its functions, variables and lines.
//
// Types are written as "v" void, "i" integer, "f" float, "s" string, "o" object, "e0" to "e9" engine
// structures and "t0", "t1" … the structures listed. Offsets count the byte code, as labels of a script do.

#include "kit/Bytes.h"

namespace kit {

struct DebugVariable {
    static constexpr uint32_t WholeFunction = 0xFFFFFFFF;

    uint32_t firstOffset;
    uint32_t lastOffset;
    uint32_t stackLocation; // in bytes
    std::string type;
    std::string name;
};

struct DebugStructure {
    struct Field {
        std::string type;
        std::string name;
    };
    std::string name;
    std::vector<Field> fields;
};

struct DebugFunction {
    std::string name;
    uint32_t firstOffset;
    uint32_t endOffset;
    std::string returnType;
    std::vector<std::string> parameterTypes = {};
};

struct DebugLine {
    uint32_t file;
    uint32_t number;
    uint32_t firstOffset;
    uint32_t lastOffset;
};

struct DebugInfo {
    std::vector<std::string> files;
    std::vector<DebugStructure> structures = {};
    std::vector<DebugFunction> functions = {};
    std::vector<DebugVariable> variables = {};
    std::vector<DebugLine> lines = {}; // by first offset
};

Bytes WriteDebugInfo(const DebugInfo& info);

} // namespace kit
