/*
 * Compiles every function of a script and joins the text of those that main can reach. The small
 * methods below write the instructions and keep m_frame.depth equal to the height of the stack at
 * run time, from which the addresses of variables are worked out.
 */
#include "kit/scripts/Generator.h"

#include <utility>

namespace kit::script {

std::string Generator::Run(const SourcePlace& script) {
    const auto main = m_program.routines.find("main");
    if (main == m_program.routines.end() || main->second.command)
        script.Fail("there is no function main");
    const Routine& start = main->second;
    if (!start.parameters.empty() || (start.result != Type::Void && start.result != Type::Int))
        start.place.Fail("a script begins at \"void main()\" or \"int main()\"");

    // For an int main this also reserves the cell of the result.
    Call({Node::Kind::Call, script, "main"});
    Emit("RETURN");
    std::string text = std::exchange(m_code, {}).text;

    std::map<std::string, Code> functions;
    for (const auto& [name, routine] : m_program.routines) {
        if (routine.command)
            continue;
        Function(name, routine);
        // The exchange empties m_code, so that text and callees don't run into the next function.
        functions[name] = std::exchange(m_code, {});
    }
    for (std::vector<std::string> wanted{"main"}; !wanted.empty();) {
        // Extracting hands out each function once, so recursion and repeated callees end here.
        const auto function = functions.extract(wanted.back());
        wanted.pop_back();
        if (!function)
            continue;
        text += function.mapped().text;
        wanted.insert(wanted.end(), function.mapped().callees.begin(), function.mapped().callees.end());
    }
    return text;
}

// pushedCells must match what the instruction does to the stack, or later offsets go wrong.
void Generator::Emit(const std::string& instruction, int pushedCells) {
    m_code.text += instruction + '\n';
    m_frame.depth += pushedCells;
}

// No function's name begins with a digit.
std::string Generator::NewLabel() {
    return std::to_string(m_labels++);
}

void Generator::Place(const std::string& label) {
    Emit(label + ':');
}

void Generator::Reserve(Type type) {
    for (int i = 0; i < FactsOf(type).cells; ++i)
        Emit("RESERVE " + std::string(FactsOf(type).cellType), 1);
}

void Generator::PopTo(int depth) {
    // Going from depth 5 to 3 writes "MOVE_SP -8".
    if (const int change = depth - m_frame.depth)
        Emit("MOVE_SP " + InBytes(change), change);
}

void Generator::Load(const Variable& variable) {
    const int cells = FactsOf(variable.type).cells;
    // Offsets count back from the top: position 2 at depth 5 is -12.
    Emit("COPY_TOP_SP " + InBytes(variable.position - m_frame.depth) + ' ' + InBytes(cells), cells);
}

// Pops the value on top of the stack into the variable.
void Generator::Store(const Variable& variable) {
    const int cells = FactsOf(variable.type).cells;
    Emit("COPY_DOWN_SP " + InBytes(variable.position - m_frame.depth) + ' ' + InBytes(cells));
    // The copy leaves the value on top, so it is popped separately.
    PopTo(m_frame.depth - cells);
}

const Generator::Variable* Generator::FindVariable(const std::string& name) const {
    for (const Variable& variable : m_frame.variables)
        if (variable.name == name)
            return &variable;
    return nullptr;
}

std::string Generator::InBytes(int cells) {
    constexpr int BytesPerCell = 4;
    return std::to_string(cells * BytesPerCell);
}

} // namespace kit::script
