/*
 * Turns expressions into instructions for the stack machine and checks their types on the way.
 * Value picks a method by the kind of node, and ValueAs also insists on a type, turning an int
 * into a float where needed. A value that is already on the stack is addressed as a Variable
 * without a name, by the depth noted before it was pushed. Constants and usual values have no
 * storage: DetachedValue works them out anew at each use.
 */
#include "kit/scripts/Generator.h"

#include <utility>

namespace kit::script {

namespace {

using Kind = Node::Kind;
using enum Type;

struct Operator {
    const char* instruction;
    std::vector<std::pair<Type, Type>> operands; // none for an operator that takes any two of one type
    bool compares = false;
};

const std::map<std::string, Operator> Operators = {
    {"+", {"ADD", {{Int, Int}, {Float, Float}, {Vector, Vector}, {String, String}}}},
    {"-", {"SUB", {{Int, Int}, {Float, Float}, {Vector, Vector}}}},
    {"*", {"MUL", {{Int, Int}, {Float, Float}, {Vector, Float}, {Float, Vector}}}},
    {"/", {"DIV", {{Int, Int}, {Float, Float}, {Vector, Float}}}},
    {"%", {"MOD", {{Int, Int}}}},
    {"&", {"BIT_AND", {{Int, Int}}}},
    {"|", {"BIT_OR", {{Int, Int}}}},
    {"<", {"LESS", {{Int, Int}, {Float, Float}}, true}},
    {"<=", {"LESS_EQUAL", {{Int, Int}, {Float, Float}}, true}},
    {">", {"GREATER", {{Int, Int}, {Float, Float}}, true}},
    {">=", {"GREATER_EQUAL", {{Int, Int}, {Float, Float}}, true}},
    {"==", {"EQUAL", {}, true}},
    {"!=", {"NOT_EQUAL", {}, true}},
};

// An operator without a list takes two of the same type, but not two calls that return nothing.
bool Takes(const Operator& operation, Type left, Type right) {
    for (const auto& operands : operation.operands)
        if (operands == std::pair(left, right))
            return true;
    return operation.operands.empty() && left == right && left != Void;
}

std::string NameOf(Type type) {
    return std::string(FactsOf(type).name);
}

// The cell type of a vector would describe just one of its cells, so it goes by its own name.
std::string OperandName(Type type) {
    return type == Vector ? "vector" : std::string(FactsOf(type).cellType);
}

// A line break becomes a backslash and "n", which keeps the instruction on one line.
std::string Quoted(const std::string& text) {
    std::string quoted = "\"";
    for (const char c : text) {
        if (c == '"' || c == '\\' || c == '\n')
            quoted += '\\';
        quoted += c == '\n' ? 'n' : c;
    }
    return quoted + '"';
}

} // namespace

Type Generator::Value(const Node& node) {
    switch (node.kind) {
    case Kind::Literal:
        return Literal(node.type, node.text);
    case Kind::Name:
        return NamedValue(node);
    case Kind::Member:
        return Member(node);
    case Kind::Vector:
        // The numbers are pushed in order, so x lies lowest. Member counts its offsets from there.
        for (const Node& number : node.children)
            ValueAs(Float, number);
        return Vector;
    case Kind::Unary:
        return Unary(node);
    case Kind::Binary:
        return node.text == "&&" || node.text == "||" ? Logical(node) : Binary(node);
    case Kind::Call:
        return Call(node);
    default:
        node.place.Fail("only an action may be a block");
    }
}

void Generator::ValueAs(Type wanted, const Node& node) {
    // Noted before the value is pushed, this is the position of its first cell, which MakeFloat
    // needs.
    const int position = m_frame.depth;
    const Type type = Value(node);
    if (type == Int && wanted == Float)
        MakeFloat({{}, Float, position});
    else if (type != wanted)
        node.place.Fail("this is " + NameOf(type) + ", and must be " + NameOf(wanted));
}

// The machine has no instruction for this, but the product of an integer and a float is a float.
void Generator::MakeFloat(const Variable& value) {
    // An int below another value can't be multiplied in place. It is copied to the top, turned
    // into a float there and stored back over the old cell.
    const bool onTop = value.position == m_frame.depth - 1;
    if (!onTop)
        Load(value);
    Literal(Float, "1");
    // Two cells go in and one comes out, hence -1.
    Emit("MUL int float", -1);
    if (!onTop)
        Store(value);
}

Type Generator::Literal(Type type, const std::string& text) {
    Emit("CONST " + NameOf(type) + ' ' + (type == String ? Quoted(text) : text), 1);
    return type;
}

Type Generator::NamedValue(const Node& node) {
    // Variables are looked up first, so one hides a constant of the same name.
    if (const Variable* variable = FindVariable(node.text)) {
        Load(*variable);
        return variable->type;
    }
    const auto constant = m_program.constants.find(node.text);
    if (constant == m_program.constants.end())
        node.place.Fail("there is no variable or constant \"" + node.text + "\"");
    DetachedValue(constant->second.type, constant->second.value);
    return constant->second.type;
}

// The value of a constant or the usual one of a parameter, which sees no variables of the place where it is
// used.
void Generator::DetachedValue(Type type, const Node& node) {
    // The node stays in the set only while it is being expanded. Meeting it again within itself is
    // a loop, but using a constant twice side by side is fine.
    if (!m_expanding.insert(&node).second)
        node.place.Fail("this value is defined by itself");
    // Only the names are hidden. The depth stays, because the cells of those variables are still
    // on the stack.
    auto variables = std::exchange(m_frame.variables, {});
    ValueAs(type, node);
    m_frame.variables = std::move(variables);
    m_expanding.erase(&node);
}

Type Generator::Member(const Node& node) {
    const Node& whole = node.children[0];
    // A bare name that is neither variable nor constant is taken for a group of the game's data,
    // and its number is written into the code.
    if (whole.kind == Kind::Name && !FindVariable(whole.text) && !m_program.constants.contains(whole.text))
        return Literal(Int, std::to_string(m_names.number(node.place, whole.text, node.text)));

    ValueAs(Vector, whole);
    if (node.text != "x" && node.text != "y" && node.text != "z")
        node.place.Fail("a vector has x, y and z");
    const int cells = FactsOf(Vector).cells;
    // For ".y" of a three-cell vector this keeps 4 bytes at offset 4 of 12, and the stack shrinks
    // by two cells.
    Emit("DISCARD_KEEP " + InBytes(cells) + ' ' + InBytes(node.text[0] - 'x') + ' ' + InBytes(1), 1 - cells);
    return Float;
}

Type Generator::Unary(const Node& node) {
    const Type type = Value(node.children[0]);
    // Ints are taken by both operators, floats by all but "!".
    if (type != Int && (type != Float || node.text == "!"))
        node.place.Fail("\"" + node.text + "\" doesn't take " + NameOf(type));
    Emit((node.text == "!" ? "NOT " : "NEG ") + NameOf(type));
    return type;
}

Type Generator::Binary(const Node& node) {
    const int start = m_frame.depth;
    Type left = Value(node.children[0]);
    Type right = Value(node.children[1]);
    // This is put together before any conversion, so that it names the types as the script has
    // them.
    const std::string complaint =
        "\"" + node.text + "\" doesn't take " + NameOf(left) + " and " + NameOf(right);
    // An int beside a float or a vector becomes a float. Beside any other type it is refused below.
    if (left == Int && right != Int) {
        left = Float;
        // The right operand already lies above the left one, so MakeFloat goes by way of a copy
        // here.
        MakeFloat({{}, Float, start});
    } else if (right == Int && left != Int) {
        right = Float;
        MakeFloat({{}, Float, m_frame.depth - 1});
    }

    const Operator& operation = Operators.at(node.text);
    if (!Takes(operation, left, right))
        node.place.Fail(complaint);
    // Looking at the right side first makes a float times a vector a vector.
    const Type result = operation.compares ? Int : right == Vector ? Vector : left;
    const std::string operands = operation.compares && left == Vector
                                     ? "struct struct " + InBytes(FactsOf(Vector).cells)
                                     : OperandName(left) + ' ' + OperandName(right);
    // Whatever the operands took, the result alone remains above start: a vector times a float
    // goes from 4 cells to 3, a change of -1.
    Emit(operation.instruction + (' ' + operands), start + FactsOf(result).cells - m_frame.depth);
    return result;
}

// The right side isn't worked out when the left one decides.
Type Generator::Logical(const Node& node) {
    const bool isAnd = node.text == "&&";
    const std::string decided = NewLabel(), end = NewLabel();
    for (const Node& side : node.children) {
        ValueAs(Int, side);
        // The jump uses up the tested value, so both ways to `decided` arrive at the same depth.
        Emit((isAnd ? "JUMP_IF_ZERO " : "JUMP_IF_NOT_ZERO ") + decided, -1);
    }
    Literal(Int, isAnd ? "1" : "0");
    // The jump itself pops nothing. Only one of the two literals is pushed at run time, so the
    // first is taken off the count before the second is added.
    Emit("JUMP " + end, -1);
    Place(decided);
    Literal(Int, isAnd ? "0" : "1");
    Place(end);
    return Int;
}

Type Generator::Call(const Node& node) {
    const auto found = m_program.routines.find(node.text);
    if (found == m_program.routines.end())
        node.place.Fail("there is no command or function \"" + node.text + "\"");
    const Routine& routine = found->second;
    if (node.children.size() > routine.parameters.size())
        node.place.Fail("\"" + node.text + "\" is given too many arguments");

    // This must be worked out before Reserve raises the depth. It holds for commands too, whose
    // result isn't reserved by the caller.
    const int depthAfter = m_frame.depth + FactsOf(routine.result).cells;
    if (!routine.command) {
        // Run follows these names to decide which functions are kept.
        m_code.callees.insert(node.text);
        Reserve(routine.result);
    }
    const Node* action = nullptr;
    int actionDepth = 0;
    // Going from the last parameter to the first leaves the first argument on top.
    for (size_t i = routine.parameters.size(); i-- > 0;) {
        const Parameter& parameter = routine.parameters[i];
        if (i >= node.children.size()) {
            if (!parameter.usualValue)
                node.place.Fail("\"" + node.text + "\" lacks its argument \"" + parameter.name + "\"");
            DetachedValue(parameter.type, *parameter.usualValue);
        } else if (parameter.type == Action) {
            action = &node.children[i];
            // The action is put off until the other arguments are pushed, so the depth at its turn
            // is remembered for Defer.
            actionDepth = m_frame.depth;
        } else {
            ValueAs(parameter.type, node.children[i]);
        }
    }
    for (size_t i = 0; i < routine.parameters.size(); ++i)
        if (const auto& kind = routine.parameters[i].refersTo; !kind.empty() && !NameIn(node, i).empty())
            m_names.refer(Argument(node, i).place, kind, NameIn(node, i));
    // The machine remembers one action only, and another argument may have deferred one of its own.
    if (action)
        Defer(*action, actionDepth);
    // The callee pops the arguments. For an int function with two int arguments the depth goes
    // from 0 to 3 and back to 1, a change of -2; for such a command it goes from 2 to 1.
    Emit(routine.command
             ? "COMMAND " + std::to_string(*routine.command) + ' ' + std::to_string(routine.parameters.size())
             : "CALL " + node.text,
         depthAfter - m_frame.depth);
    return routine.result;
}

// The value that is handed over for a parameter, or the constant that it names.
const Node& Generator::Argument(const Node& call, size_t index) const {
    // A usual value can be counted on here, since Call has already refused an argument that is
    // missing without one.
    const Node* value = index < call.children.size()
                            ? &call.children[index]
                            : &*m_program.routines.at(call.text).parameters[index].usualValue;
    while (value->kind == Kind::Name && m_program.constants.contains(value->text))
        value = &m_program.constants.at(value->text).value;
    return *value;
}

// What an argument names, or nothing where that isn't written out. A number belongs to what the argument
// before it names.
std::string Generator::NameIn(const Node& call, size_t index) const {
    const Node& value = Argument(call, index);
    if (value.kind != Kind::Literal || value.type != Int)
        return value.kind == Kind::Literal ? value.text : "";
    // If the argument before names "door" and this one is 3, the result is "door 3". A 0, or a
    // number with no name before it, gives nothing.
    const std::string owner = index > 0 && value.text != "0" ? NameIn(call, index - 1) : "";
    return owner.empty() ? owner : owner + " " + value.text;
}

} // namespace kit::script
