// NAME.machine: the states of a placeable, and the inputs that lead from one to another.
//
//     state closed                the first state is the one in which a placeable starts
//         animation closed        what its model plays meanwhile
//         on open open            an input, and the state to which it leads
//             animation open      played once on the way
//             script gate_opens
//     state open                  the game takes a door for open while the state's tag holds that word
//
// Doors know the inputs open, close, bash, lock and unlock. Scripts may use any other word.

#include "kit/formats/StateMachine.h"

#include "kit/baker/Compiler.h"

#include <algorithm>

namespace kit {

namespace {

std::string TagAt(const SourceLine& line, size_t index) {
    std::string tag = line.Word(index);
    if (tag.empty() || tag.size() > StateMachine::LongestTag)
        line.Fail("a tag has 1 to " + std::to_string(StateMachine::LongestTag) + " characters");
    for (char& character : tag)
        character = static_cast<char>(std::toupper(static_cast<unsigned char>(character)));
    return tag;
}

class MachineCompiler {
public:
    explicit MachineCompiler(Job& job)
        : m_job(job) {}

    StateMachine Compile() {
        const auto lines = m_job.Lines();
        if (lines.empty())
            m_job.Place().Fail("a machine needs a state");
        for (const auto& line : lines)
            DeclareState(line);
        for (size_t state = 0; state < lines.size(); ++state)
            for (const auto& child : lines[state].children)
                ReadTraitOfState(static_cast<int>(state), child);
        return m_machine;
    }

private:
    void DeclareState(const SourceLine& line) {
        if (line.Word(0) != "state")
            line.Fail("\"state\" is expected here");
        line.EndsAfter(2);
        m_job.Define("state", m_job.Name() + " " + line.Word(1));
        if (!m_states.try_emplace(TagAt(line, 1), m_machine.states.size()).second)
            line.Fail("there is a state \"" + line.Word(1) + "\" already");
        m_machine.states.push_back({TagAt(line, 1)});
    }

    void ReadTraitOfState(int state, const SourceLine& line) {
        if (line.Word(0) == "animation")
            m_machine.states[state].animation = m_job.Reference(line, "animation");
        else if (line.Word(0) == "on")
            ReadMove(state, line);
        else
            line.Fail("\"animation\" or \"on\" is expected here");
    }

    void ReadMove(int state, const SourceLine& line) {
        line.EndsAfter(3);
        m_job.Define("input", line.Word(1));
        const auto target = m_states.find(TagAt(line, 2));
        if (target == m_states.end())
            line.Fail("there is no state \"" + line.Word(2) + "\"");
        StateMachine::Move move{state, NumberOfInput(TagAt(line, 1)), target->second};
        if (std::ranges::any_of(m_machine.moves,
                                [&](auto& other) { return other.from == state && other.input == move.input; }))
            line.Fail("this state has a move on \"" + line.Word(1) + "\" already");
        for (const auto& child : line.children) {
            if (child.Word(0) == "animation")
                move.animation = m_job.Reference(child, "animation");
            else if (child.Word(0) == "script")
                move.script = m_job.Reference(child, "script");
            else
                child.Fail("\"animation\" or \"script\" is expected here");
        }
        m_machine.moves.push_back(move);
    }

    int NumberOfInput(const std::string& tag) {
        auto& inputs = m_machine.inputs;
        if (!std::ranges::count(inputs, tag))
            inputs.push_back(tag);
        return static_cast<int>(std::ranges::find(inputs, tag) - inputs.begin());
    }

    Job& m_job;
    StateMachine m_machine;
    std::map<std::string, int> m_states;
};

} // namespace

void CompileStateMachine(Job& job) {
    job.Write(job.Name() + ".fsm", WriteStateMachine(MachineCompiler(job).Compile()));
}

} // namespace kit
