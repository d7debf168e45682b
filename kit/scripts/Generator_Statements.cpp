/*
 * Writes the instructions of a stack machine for the statements of a function, while m_frame
 * follows the depth that the stack has at each point. Function lays out the frame, and Block walks
 * the body through Statement, which hands each kind of node to its method. A statement leaves the
 * depth as it found it, except that Declare leaves its variable on the stack until the enclosing
 * Block pops it. Positions count from the bottom of the function's stack, so a wrong depth
 * misplaces the variables declared after it.
 */
#include "kit/scripts/Generator.h"

#include <algorithm>
#include <utility>

namespace kit::script {

namespace {

using Kind = Node::Kind;

// A loop doesn't count, even one that can't end, so a return that stands only in a loop isn't
// enough. An "if" counts only with an "else" and a return on both ways.
bool AlwaysReturns(const Node& node) {
    if (node.kind == Kind::If)
        return node.children.size() == 3 && AlwaysReturns(node.children[1]) &&
               AlwaysReturns(node.children[2]);
    if (node.kind == Kind::Block)
        return std::ranges::any_of(node.children, AlwaysReturns);
    return node.kind == Kind::Return;
}

} // namespace

void Generator::Function(const std::string& name, const Routine& routine) {
    if (routine.result != Type::Void && !AlwaysReturns(routine.body))
        routine.place.Fail("\"" + name + "\" can end without a result");

    m_frame = {routine.result, FactsOf(routine.result).cells};
    // The reverse order puts the first parameter on top. With an int result and the parameters
    // (int a, vector b), the result is cell 0, b starts at 1 and a at 4, and the depth becomes 5.
    for (auto parameter = routine.parameters.rbegin(); parameter != routine.parameters.rend(); ++parameter) {
        AddVariable(routine.place, {parameter->name, parameter->type, m_frame.depth});
        m_frame.depth += FactsOf(parameter->type).cells;
    }
    Place(name);
    Block(routine.body);
    if (routine.result == Type::Void)
        Return({Kind::Return});
}

void Generator::Statement(const Node& node) {
    switch (node.kind) {
    case Kind::Block:
        return Block(node);
    case Kind::Variable:
        return Declare(node);
    case Kind::Assignment:
        return Assign(node);
    case Kind::If:
        return If(node);
    case Kind::Loop:
        return RunLoop(node);
    case Kind::Break:
    case Kind::Continue:
        return LeaveRound(node);
    case Kind::Return:
        return Return(node);
    case Kind::Call: {
        const int depth = m_frame.depth;
        Call(node);
        return PopTo(depth);
    }
    default:
        // Expressions end here, such as "((a));", which the parser lets through because its second
        // token is a bracket.
        node.place.Fail("this does nothing");
    }
}

void Generator::Block(const Node& node) {
    const Frame outside = m_frame;
    for (const Node& statement : node.children)
        Statement(statement);
    PopTo(outside.depth);
    m_frame = outside;
}

void Generator::AddVariable(const SourcePlace& place, const Variable& variable) {
    if (FindVariable(variable.name) || m_program.constants.contains(variable.name))
        place.Fail("\"" + variable.name + "\" is defined twice");
    m_frame.variables.push_back(variable);
}

void Generator::Declare(const Node& node) {
    // The cells of the value become the variable itself, so its position is the depth before they
    // are pushed. The name is added last, so that the value is generated without it.
    const int position = m_frame.depth;
    if (node.children.empty())
        Reserve(node.type);
    else
        ValueAs(node.type, node.children[0]);
    AddVariable(node.place, {node.text, node.type, position});
}

void Generator::Assign(const Node& node) {
    if (!FindVariable(node.text))
        node.place.Fail("there is no variable \"" + node.text + "\"");
    const Variable variable = *FindVariable(node.text);
    ValueAs(variable.type, node.children[0]);
    Store(variable);
}

void Generator::If(const Node& node) {
    const std::string otherwise = NewLabel(), end = NewLabel();
    const bool hasElse = node.children.size() == 3;
    ValueAs(Type::Int, node.children[0]);
    Emit("JUMP_IF_ZERO " + otherwise, -1);
    Statement(node.children[1]);
    if (hasElse)
        Emit("JUMP " + end);
    Place(otherwise);
    if (hasElse)
        Statement(node.children[2]);
    Place(end);
}

void Generator::RunLoop(const Node& node) {
    const std::string start = NewLabel();
    // The depth is taken before the condition is pushed. "break" and "continue" pop back to it, so
    // both labels are reached with the same depth as on the normal way.
    const Loop loop{NewLabel(), NewLabel(), m_frame.depth};
    const auto outer = std::exchange(m_frame.loop, loop);
    Place(start);
    ValueAs(Type::Int, node.children[0]);
    Emit("JUMP_IF_ZERO " + loop.end, -1);
    Statement(node.children[1]);
    Place(loop.step);
    Statement(node.children[2]);
    Emit("JUMP " + start);
    Place(loop.end);
    m_frame.loop = outer;
}

// Here and in Return the depth is put back, for the code that follows is reached by another way.
void Generator::LeaveRound(const Node& node) {
    if (!m_frame.loop)
        node.place.Fail("this stands in no loop");
    const int depth = m_frame.depth;
    PopTo(m_frame.loop->depth);
    Emit("JUMP " + (node.kind == Kind::Break ? m_frame.loop->end : m_frame.loop->step));
    m_frame.depth = depth;
}

void Generator::Return(const Node& node) {
    if (!m_frame.result)
        node.place.Fail("a deferred action can't return");
    const Type result = *m_frame.result;
    if (node.children.empty() != (result == Type::Void))
        node.place.Fail("the function's result is " + std::string(FactsOf(result).name));
    const int depth = m_frame.depth;
    if (result != Type::Void) {
        ValueAs(result, node.children[0]);
        // Position 0 is where Function left room for the result. The PopTo below then drops all
        // that lies above it.
        Store({{}, result, 0});
    }
    PopTo(FactsOf(result).cells);
    Emit("RETURN");
    m_frame.depth = depth;
}

// The command that follows takes the action together with a copy of the function's stack. It has popped the
// arguments before the action by then, which leaves `depth` cells.
void Generator::Defer(const Node& action, int depth) {
    const std::string resume = NewLabel(), end = NewLabel();
    Emit("SAVE_STATE " + resume + " 0 " + InBytes(depth));
    Emit("JUMP " + end);
    // Without a result and a loop in the new frame, "return", "break" and "continue" are refused
    // inside the action. The variables keep their positions, as the copied stack has the same
    // layout.
    const Frame outside = std::exchange(m_frame, {std::nullopt, depth, m_frame.variables});
    Place(resume);
    Statement(action);
    Emit("RETURN");
    Place(end);
    m_frame = outside;
}

} // namespace kit::script
