/*
 * Parses the text of a debug file into tables and answers questions about byte code offsets from
 * them. The reader hands out words line by line and keeps one error flag that never recovers, so
 * Read checks it just once, at the end. The stack size at a place is found by way of its function,
 * the variables alive there and the sizes of their types.
 */
#include "core/script/ScriptDebugInfo.h"

#include "core/formats/TextLines.h"
#include "core/script/CVirtualMachineScript.h"

#include <algorithm>
#include <charconv>

namespace {

// Reads the file as lines of words. A missing word or number makes the whole file invalid.
class DebugInfoReader {
public:
    explicit DebugInfoReader(std::string_view text)
        : m_lines(text, "\r\n", "\r\n") {}

    bool Ok() const { return m_ok; }

    // Each line begins with a prefix that is skipped.
    void NextLine(size_t marks) {
        // After a failure no further line is taken. A line that holds nothing beyond its prefix is
        // a failure too, so with 0 marks an empty line is refused.
        m_ok = m_ok && m_lines.Next(m_line) && m_line.size() > marks;
        m_rest = m_ok ? std::string_view(m_line).substr(marks) : std::string_view();
    }

    std::string Word() {
        // When just blanks remain, the search gives npos, which the minimum cuts to the length of
        // the rest. The word is then empty and sets the error flag.
        m_rest.remove_prefix(std::min(m_rest.find_first_not_of(" \t"), m_rest.size()));
        const std::string word(m_rest.substr(0, m_rest.find_first_of(" \t")));
        m_rest.remove_prefix(word.size());
        m_ok = m_ok && !word.empty();
        return word;
    }

    int32_t Number(int base = 10) { return ToNumber(Word(), base); }

    // Converts an offset in the compiled file to one in its byte code.
    int32_t Place() { return Number(16) - CVirtualMachineScript::FirstInstruction; }

    // Takes exactly two characters without skipping blanks, since the next number may follow
    // directly: "0112" gives file 1 and leaves "12" for Number.
    int32_t FileIndex() {
        constexpr size_t digits = 2;
        const std::string index(m_rest.substr(0, digits));
        m_rest.remove_prefix(index.size());
        return ToNumber(index, 10);
    }

    template <class T, class ReadOne>
    void ReadAll(std::vector<T>& all, int32_t count, ReadOne readOne) {
        // The flag ends the loop early, so a damaged file with a huge count doesn't fill memory. A
        // negative count reads nothing.
        for (int32_t i = 0; m_ok && i < count; ++i)
            all.push_back(readOne(*this));
    }

private:
    // The whole word must be digits of the base. It is parsed as unsigned so that "ffffffff" in
    // base 16 is accepted and becomes -1, which ReadVariable relies on.
    int32_t ToNumber(const std::string& word, int base) {
        const char* const end = word.data() + word.size();
        uint32_t number = 0;
        const auto result = std::from_chars(word.data(), end, number, base);
        m_ok = m_ok && result.ec == std::errc() && result.ptr == end;
        return static_cast<int32_t>(number);
    }

    TextLines m_lines;
    std::string m_line;
    std::string_view m_rest;
    bool m_ok = true;
};

std::string ReadFile(DebugInfoReader& in) {
    in.NextLine(3);
    return in.Word();
}

ScriptDebugInfo::Structure ReadStructure(DebugInfoReader& in) {
    in.NextLine(1);
    const int fields = in.Number();
    ScriptDebugInfo::Structure structure{in.Word(), {}};
    // Each field has its own line below that of the structure, read through the same reader.
    in.ReadAll(structure.fields, fields, [](DebugInfoReader& field) -> ScriptDebugInfo::Field {
        field.NextLine(2);
        return {field.Word(), field.Word()};
    });
    return structure;
}

// The function's line gives its range, parameter count, return type and name, in this order. The
// parameter types follow on lines of their own.
ScriptDebugInfo::Function ReadFunction(DebugInfoReader& in) {
    in.NextLine(1);
    ScriptDebugInfo::Function function;
    function.first = in.Place();
    function.end = in.Place();
    const int parameters = in.Number();
    function.returnType = in.Word();
    function.name = in.Word();
    in.ReadAll(function.parameterTypes, parameters, [](DebugInfoReader& parameter) {
        parameter.NextLine(2);
        return parameter.Word();
    });
    return function;
}

ScriptDebugInfo::Variable ReadVariable(DebugInfoReader& in) {
    in.NextLine(1);
    ScriptDebugInfo::Variable variable;
    variable.first = in.Place();
    const int last = in.Number(16);
    // The mark -1 must be recognized before the conversion, which would turn it into an ordinary
    // offset.
    variable.last = last == -1 ? -1 : last - CVirtualMachineScript::FirstInstruction;
    variable.stackLocation = in.Number(16);
    variable.type = in.Word();
    variable.name = in.Word();
    return variable;
}

ScriptDebugInfo::Line ReadLine(DebugInfoReader& in) {
    in.NextLine(1);
    const int file = in.FileIndex();
    const int number = in.Number();
    const int first = in.Place();
    // Braces evaluate their parts from left to right, so the last place is read after the others.
    return {file, number, first, in.Place()};
}

} // namespace

std::optional<ScriptDebugInfo> ScriptDebugInfo::Read(std::span<const char> file) {
    const std::string_view text(file.data(), file.size());
    // The text ends at the first zero byte, or with the file if there is none.
    DebugInfoReader in(text.substr(0, text.find('\0')));
    in.NextLine(0); // the header
    in.NextLine(0);
    int32_t counts[5];
    // The counts stand in the order in which the blocks follow: files, structures, functions,
    // variables, lines.
    for (int32_t& count : counts)
        count = in.Number();
    ScriptDebugInfo info;
    in.ReadAll(info.files, counts[0], ReadFile);
    in.ReadAll(info.structures, counts[1], ReadStructure);
    in.ReadAll(info.functions, counts[2], ReadFunction);
    in.ReadAll(info.variables, counts[3], ReadVariable);
    in.ReadAll(info.lines, counts[4], ReadLine);
    return in.Ok() ? std::optional(std::move(info)) : std::nullopt;
}

const ScriptDebugInfo::Line* ScriptDebugInfo::FindLine(int place, bool exact) const {
    // Finds the first line that begins after the place; the one before it is the answer. This
    // needs the lines sorted by their first place. With lines beginning at 8, 20 and 34, place 25
    // gives the one at 20, or null if it must be exact.
    const auto next = std::ranges::upper_bound(lines, place, {}, &Line::first);
    if (next == lines.begin())
        return nullptr;
    const Line& line = *std::prev(next);
    return exact && line.first != place ? nullptr : &line;
}

const ScriptDebugInfo::Function* ScriptDebugInfo::FindFunction(int place) const {
    const auto found = std::ranges::find_if(functions, [&](const Function& f) { return f.Holds(place); });
    return found == functions.end() ? nullptr : &*found;
}

const ScriptDebugInfo::Structure* ScriptDebugInfo::FindStructure(const std::string& type) const {
    size_t index = 0;
    // "t12" gives index 12. Other types, and a "t" without a number, have no structure here.
    if (!type.starts_with('t') ||
        std::from_chars(type.data() + 1, type.data() + type.size(), index).ec != std::errc())
        return nullptr;
    return index < structures.size() ? &structures[index] : nullptr;
}

// A variable's range may end where the next function begins, without belonging to that function.
bool ScriptDebugInfo::IsAlive(const Variable& variable, const Function& function, int place) const {
    return function.Holds(variable.first) &&
           (variable.last == -1 || (variable.first <= place && place <= variable.last));
}

// Adds up the fields of nested structures; a type without a structure of its own takes one cell of
// 4 bytes. A structure of "i", "f" and another one with two integers has 4 + 4 + 8 = 16 bytes. The
// depth limit ends the recursion if a structure contains itself.
int ScriptDebugInfo::TypeSize(const std::string& type, int depth) const {
    if (type == "v" || depth > DeepestStructure)
        return 0;
    const Structure* structure = FindStructure(type);
    if (!structure)
        return 4;
    int size = 0;
    for (const Field& field : structure->fields)
        size += TypeSize(field.type, depth + 1);
    return size;
}

int ScriptDebugInfo::GenerateStackSizeAtInstructionPointer(int place) const {
    const Function* function = FindFunction(place);
    if (!function)
        return 0;
    // The function "#globals" starts with 4 bytes before its variables are counted.
    int size = function->name == "#globals" ? 4 : 0;
    for (const Variable& variable : variables) {
        if (IsAlive(variable, *function, place))
            size += GenerateTypeSize(variable.type);
    }
    return size;
}

// The variables of a function begin with its result and its last parameter.
const ScriptDebugInfo::Variable*
ScriptDebugInfo::GenerateDebugVariableLocationForParameter(const Function& function, int parameter) const {
    // Counts backwards, as the last parameter comes first. With two parameters and a result,
    // parameter 1 is the second variable that begins with the function, and parameter 0 the third.
    int wanted = static_cast<int>(function.parameterTypes.size()) - parameter;
    if (function.returnType != "v")
        wanted++;
    for (const Variable& variable : variables) {
        if (variable.first == function.first && --wanted == 0)
            return &variable;
    }
    return nullptr;
}
