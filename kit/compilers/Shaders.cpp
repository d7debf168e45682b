// NAME.shaders: Direct3D shader assembly for any number of shader files, with names for registers and macros
// for what shaders share. NAME.macros holds names and macros that every such source may use.
//
//     name Diffuse c94                 a word that stands for a register; in a body it holds for that body
//     macro Project position           a macro and its parameters
//         dp4 oPos.x, position, c0
//     shader FFVP.vso                  a file to make
//         vs_1_1
//         dcl_position v0
//         Project v0                   the body of a macro, with these operands for its parameters
//
// Declarations and definitions may stand anywhere and be repeated: they are moved to the front.

#include "kit/baker/Compiler.h"
#include "kit/formats/ShaderText.h"

#include <algorithm>
#include <cctype>

namespace kit {

namespace {

using Names = std::map<std::string, std::string>;

constexpr int DeepestMacro = 16;

// Operands are set apart by commas, so a blank within one stays in it.
std::vector<std::string> ReadOperands(const SourceLine& line, size_t firstWord) {
    std::vector<std::string> operands;
    bool open = false;
    for (size_t i = firstWord; i < line.words.size(); ++i) {
        if (open)
            operands.back() += ' ';
        for (const char letter : line.Word(i)) {
            if (!open)
                operands.emplace_back();
            open = letter != ',';
            if (open)
                operands.back() += letter;
        }
    }
    return operands;
}

// Swizzles and modifiers, which follow a '.' or '_', are never replaced.
std::string ReplaceNames(const std::string& operand, const Names& names) {
    const auto inWord = [](unsigned char letter) { return std::isalnum(letter) != 0; };
    std::string result;
    for (auto at = operand.begin(); at != operand.end();) {
        const auto end = std::max(at + 1, std::find_if_not(at, operand.end(), inWord));
        const std::string word(at, end);
        const auto name = names.find(word);
        const bool isSuffix = result.ends_with('.') || result.ends_with('_');
        result += name == names.end() || isSuffix ? word : name->second;
        at = end;
    }
    return result;
}

class ShaderSources {
public:
    void Add(const Source& source) {
        for (auto& line : source.Lines()) {
            if (line.Word(0) == "name") {
                line.EndsAfter(3);
                if (!m_names.try_emplace(line.Word(1), line.Word(2)).second)
                    line.Fail("this name is given twice");
            } else if (line.Word(0) == "macro") {
                if (!m_macros.try_emplace(line.Word(1), line).second)
                    line.Fail("this macro is defined twice");
            } else if (line.Word(0) == "shader") {
                line.EndsAfter(2);
                shaders.push_back(std::move(line));
            } else {
                line.Fail("expected \"name\", \"macro\" or \"shader\"");
            }
        }
    }

    void Expand(const SourceLine& body, Names names, ShaderText& text, int depth = 0) const {
        names.insert(m_names.begin(), m_names.end());
        for (const auto& line : body.children) {
            if (!line.children.empty())
                line.children.front().Fail("this line is indented too far");
            if (line.Word(0) == "name") {
                line.EndsAfter(3);
                names[line.Word(1)] = ReplaceNames(line.Word(2), names);
                continue;
            }
            auto operands = ReadOperands(line, 1);
            for (auto& operand : operands)
                operand = ReplaceNames(operand, names);
            if (const auto macro = m_macros.find(line.Word(0)); macro == m_macros.end())
                text.Add(line, line.Word(0), operands);
            else if (depth < DeepestMacro)
                Expand(macro->second, Bind(macro->second, line, operands), text, depth + 1);
            else
                line.Fail("this macro uses itself");
        }
    }

    std::vector<SourceLine> shaders;

private:
    static Names Bind(const SourceLine& macro, const SourceLine& call, const std::vector<std::string>& operands) {
        const auto parameters = ReadOperands(macro, 2);
        if (parameters.size() != operands.size())
            call.Fail(call.Word(0) + " takes " + std::to_string(parameters.size()) + " operands");
        Names names;
        for (size_t i = 0; i < parameters.size(); ++i)
            names[parameters[i]] = operands[i];
        return names;
    }

    Names m_names;
    std::map<std::string, SourceLine> m_macros;
};

} // namespace

void CompileShaders(Job& job) {
    if (!job.Options().assembleShader)
        job.Place().Fail("the baker has no shader assembler");
    ShaderSources sources;
    for (const auto& macros : job.ReadAll(".macros"))
        sources.Add(macros);
    sources.Add({job.Path(), job.Text()});

    for (const auto& shader : sources.shaders) {
        ShaderText text;
        sources.Expand(shader, {}, text);
        job.Write(LowerCase(shader.Word(1)), job.Options().assembleShader(text.Finish(shader)));
    }
}

} // namespace kit
