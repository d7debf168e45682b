/*
 * Writes debug information as lines of text: a signature, a line of counts, then the records in
 * the order in which they were counted. Fields and parameters aren't in those counts; they follow
 * the structure or function they belong to, whose own line says how many there are.
 */
#include "kit/formats/DebugInfo.h"

#include <cstdio>
#include <stdexcept>

namespace kit {

namespace {

constexpr uint32_t ScriptHeaderSize = 13;

template <class... Values>
void Print(ByteWriter& out, const char* format, Values... values) {
    char line[512];
    // The result is the length the whole line would have had, so 512 or more means that it was cut
    // off.
    if (std::snprintf(line, sizeof(line), format, values...) >= static_cast<int>(sizeof(line)))
        throw std::invalid_argument("a name is too long for debug information");
    out.Text(line).Text("\n");
}

// Offsets in the file count from the start of the compiled script's file.
uint32_t InFile(uint32_t offset) {
    // The mark for a whole function is no offset and must stay as it is. Others move past the
    // header: 0 becomes 13, printed as 0000000d.
    return offset == DebugVariable::WholeFunction ? offset : offset + ScriptHeaderSize;
}

} // namespace

Bytes WriteDebugInfo(const DebugInfo& info) {
    ByteWriter out;
    out.Text("NDB V1.0\n");
    Print(out, "%zu %zu %zu %zu %zu", info.files.size(), info.structures.size(), info.functions.size(),
          info.variables.size(), info.lines.size());
    for (size_t i = 0; i < info.files.size(); ++i)
        Print(out, "%c%02zu %s", i == 0 ? 'N' : 'n', i, info.files[i].c_str());
    for (const auto& structure : info.structures) {
        Print(out, "s %zu %s", structure.fields.size(), structure.name.c_str());
        for (const auto& field : structure.fields)
            Print(out, "sf %s %s", field.type.c_str(), field.name.c_str());
    }
    for (const auto& function : info.functions) {
        Print(out, "f %08x %08x %zu %s %s", InFile(function.firstOffset), InFile(function.endOffset),
              function.parameterTypes.size(), function.returnType.c_str(), function.name.c_str());
        for (const auto& type : function.parameterTypes)
            Print(out, "fp %s", type.c_str());
    }
    // The stack location is no place in the file, so it isn't shifted like the two offsets.
    for (const auto& variable : info.variables)
        Print(out, "v %08x %08x %08x %s %s", InFile(variable.firstOffset), InFile(variable.lastOffset),
              variable.stackLocation, variable.type.c_str(), variable.name.c_str());
    for (const auto& line : info.lines)
        Print(out, "l%02u %u %08x %08x", line.file, line.number, InFile(line.firstOffset),
              InFile(line.lastOffset));
    return out.Take();
}

} // namespace kit
