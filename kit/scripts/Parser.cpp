/*
 * Reads a script by recursive descent and adds its constants and routines to a Program as trees of
 * Node. Parse makes a Parser for a file, and "use" calls Parse again with the same Program, so all
 * files share one set of names. Statements are told apart by their first tokens, and expressions
 * go through Expression, Unary and Primary, from the loosest binding to the tightest. These
 * methods move the one cursor in m_tokens, so the order of their calls is the grammar. Names
 * inside expressions aren't looked up here, nor are types compared.
 */
#include "kit/scripts/Syntax.h"
#include "kit/scripts/Tokens.h"

#include <algorithm>

namespace kit::script {

namespace {

using Kind = Node::Kind;

// The higher the rank, the more tightly an operator binds.
const std::map<std::string, int> Ranks = {{"||", 1}, {"&&", 2}, {"|", 3},  {"&", 4}, {"==", 5},
                                          {"!=", 5}, {"<", 6},  {"<=", 6}, {">", 6}, {">=", 6},
                                          {"+", 7},  {"-", 7},  {"*", 8},  {"/", 8}, {"%", 8}};

// The machine takes the object 0 for the one that runs the script, and any other for none.
const std::map<std::string, std::pair<Type, const char*>> NamedValues = {{"true", {Type::Int, "1"}},
                                                                         {"false", {Type::Int, "0"}},
                                                                         {"self", {Type::Object, "0"}},
                                                                         {"nobody", {Type::Object, "1"}}};

// Serves only to keep these words from being given as names. The grammar below spells them out
// itself, so a new word belongs in both places.
constexpr std::string_view Keywords[] = {"use", "const", "if",       "else",  "while",
                                         "for", "break", "continue", "return"};

constexpr int64_t HighestCommand = 0x7FFF;

// Wraps the token as a line of one word, so that the number readers of SourceLine can work on it.
SourceLine AsLine(const Token& token) {
    return {token.place, 0, {{token.text, false}}};
}

// A hexadecimal number may use all 32 bits, as a mask does.
int32_t IntegerOf(const Token& token) {
    const int64_t highest = token.text.starts_with("0x") ? UINT32_MAX : INT32_MAX;
    // 0xFFFFFFFF passes and becomes -1, while the decimal 2147483648 is refused. As a minus sign
    // is an operator and not part of the number, the lowest int is written 0x80000000.
    return static_cast<int32_t>(AsLine(token).Integer(0, 0, highest));
}

bool IsReserved(const std::string& name) {
    return NamedValues.contains(name) || std::ranges::count(Keywords, name) ||
           std::ranges::count(Types, name, &TypeFacts::name);
}

class Parser {
public:
    Parser(const Source& source, Program& program, const ReadUsedFile& read)
        : m_tokens(source)
        , m_program(program)
        , m_read(read) {}

    void File() {
        while (m_tokens.Peek().kind != Token::Kind::End) {
            if (m_tokens.Accept("use"))
                Use();
            else if (m_tokens.Accept("const"))
                ConstantDefinition();
            else
                RoutineDefinition();
        }
    }

private:
    // --- Definitions

    void Use() {
        const Token& path = m_tokens.Expect(Token::Kind::String, "the name of a file");
        m_tokens.Expect(";");
        // The used file is parsed before the rest of this one, so its names already count when
        // NewName looks for duplicates.
        Parse(m_read(path.place, path.text), m_program, m_read);
    }

    void ConstantDefinition() {
        const Type type = ValueType();
        const Token& name = NewName();
        m_tokens.Expect("=");
        m_program.constants.emplace(name.text, Constant{type, Expression()});
        m_tokens.Expect(";");
    }

    void RoutineDefinition() {
        const Type result = m_tokens.Accept("void") ? Type::Void : ValueType();
        const Token& name = NewName();
        Routine routine{name.place, result};
        m_tokens.Expect("(");
        ListUpTo(")", [&] { routine.parameters.push_back(ParameterDefinition()); });
        const auto actions = std::ranges::count(routine.parameters, Type::Action, &Parameter::type);
        if (m_tokens.Accept("=")) {
            if (actions > 1)
                name.place.Fail("a command takes one action at most");
            const Token& number = m_tokens.Expect(Token::Kind::Integer, "the command's number");
            routine.command = AsLine(number).Integer(0, 0, HighestCommand);
            m_tokens.Expect(";");
        } else {
            if (actions > 0)
                name.place.Fail("only commands take actions");
            routine.body = Block();
        }
        // emplace would keep an older entry without a word, but NewName has already refused a name
        // that is taken.
        m_program.routines.emplace(name.text, std::move(routine));
    }

    Parameter ParameterDefinition() {
        Parameter parameter{m_tokens.Accept("action") ? Type::Action : ValueType()};
        // For "int:row id" this sets refersTo to "row", and the name is "id".
        if ((parameter.type == Type::String || parameter.type == Type::Int) && m_tokens.Accept(":"))
            parameter.refersTo = Name().text;
        parameter.name = OwnName().text;
        if (m_tokens.Accept("="))
            parameter.usualValue = Expression();
        return parameter;
    }

    // --- Statements

    Node Block() {
        Node block = Begin(Kind::Block);
        m_tokens.Expect("{");
        while (!m_tokens.Accept("}"))
            block.children.push_back(Statement());
        return block;
    }

    Node Statement() {
        if (m_tokens.Is("{"))
            return Block();
        if (m_tokens.Is("if"))
            return If();
        if (m_tokens.Is("while"))
            return While();
        if (m_tokens.Is("for"))
            return For();
        // Begun before any token is taken, so that the place is that of the first word. A bare
        // "return;" keeps this node as it is, and the other cases change its kind, replace it or
        // add the value.
        Node statement = Begin(Kind::Return);
        if (m_tokens.Accept("break"))
            statement.kind = Kind::Break;
        else if (m_tokens.Accept("continue"))
            statement.kind = Kind::Continue;
        else if (!m_tokens.Accept("return"))
            statement = SimpleStatement();
        else if (!m_tokens.Is(";"))
            statement.children = {Expression()};
        m_tokens.Expect(";");
        return statement;
    }

    // A variable, an assignment or a call.
    Node SimpleStatement() {
        if (NextValueType())
            return Variable();
        if (m_tokens.Peek(1).text == "(")
            return Primary();
        return Assignment();
    }

    Node Variable() {
        Node variable = Begin(Kind::Variable);
        variable.type = ValueType();
        variable.text = OwnName().text;
        if (m_tokens.Accept("="))
            variable.children = {Expression()};
        return variable;
    }

    Node Assignment() {
        const Token& name = m_tokens.Expect(Token::Kind::Name, "a statement or \"}\"");
        if (m_tokens.Accept("="))
            return {Kind::Assignment, name.place, name.text, {Expression()}};

        // Must be read before Accept moves the cursor. The first character of "+=" or "++" is the
        // operator itself, so "a++" becomes a = a + 1. "a -= b + c" becomes a = a - (b + c), as
        // the step is a node of its own.
        const std::string sign = m_tokens.Peek().text.substr(0, 1);
        Node step{Kind::Literal, name.place, "1", {}, Type::Int};
        if (m_tokens.Accept("+=") || m_tokens.Accept("-="))
            step = Expression();
        else if (!m_tokens.Accept("++") && !m_tokens.Accept("--"))
            m_tokens.FailExpecting("\"=\"");
        const Node sum{Kind::Binary, name.place, sign, {{Kind::Name, name.place, name.text}, step}};
        return {Kind::Assignment, name.place, name.text, {sum}};
    }

    Node If() {
        Node choice{Kind::If, m_tokens.Take().place};
        // Elements in braces are evaluated from left to right, so the condition is read before the
        // body. The arguments of an ordinary call would have no such order. While relies on this
        // too.
        choice.children = {Bracketed(), Body()};
        if (m_tokens.Accept("else"))
            choice.children.push_back(Body());
        return choice;
    }

    Node While() {
        // The empty block is the step. The generator takes the third child of a loop without
        // asking whether it exists.
        return {Kind::Loop, m_tokens.Take().place, {}, {Bracketed(), Body(), Begin(Kind::Block)}};
    }

    Node For() {
        const SourcePlace place = m_tokens.Take().place;
        m_tokens.Expect("(");
        const Node start = SimpleStatement();
        m_tokens.Expect(";");
        const Node condition = Expression();
        m_tokens.Expect(";");
        // The step is read before the body but stored after it. "for (int i = 0; i < 3; i++) f();"
        // becomes a block that holds the variable and a loop of i < 3, the body and i = i + 1.
        // That outer block ends the variable together with the loop.
        const Node step{Kind::Block, place, {}, {SimpleStatement()}};
        m_tokens.Expect(")");
        return {Kind::Block, place, {}, {start, {Kind::Loop, place, {}, {condition, Body(), step}}}};
    }

    // A single statement has a scope of its own too.
    Node Body() { return {Kind::Block, m_tokens.Peek().place, {}, {Statement()}}; }

    // --- Expressions

    Node Expression(int lowestRank = 1) {
        Node left = Unary();
        while (NextRank() >= lowestRank) {
            const int rank = NextRank();
            const Token& sign = m_tokens.Take();
            // With rank + 1, operators of equal rank group to the left. In "a - b - c" the inner
            // call asks for rank 8, reads b and stops at the second "-" of rank 7, which gives (a
            // - b) - c. In "a + b * c" it goes on through "*", whose rank is 8.
            left = {Kind::Binary, sign.place, sign.text, {left, Expression(rank + 1)}};
        }
        return left;
    }

    Node Unary() {
        if (m_tokens.Is("-") || m_tokens.Is("!")) {
            const Token& sign = m_tokens.Take();
            return {Kind::Unary, sign.place, sign.text, {Unary()}};
        }
        Node value = Primary();
        // Members bind more tightly than a sign in front, so "-v.x" negates v.x.
        while (m_tokens.Accept("."))
            value = {Kind::Member, value.place, Name().text, {value}};
        return value;
    }

    Node Primary() {
        if (m_tokens.Is("("))
            return Bracketed();
        if (m_tokens.Is("["))
            return Vector();
        if (m_tokens.Peek().kind == Token::Kind::Sign || m_tokens.Peek().kind == Token::Kind::End)
            m_tokens.FailExpecting("a value");
        const Token& token = m_tokens.Take();
        if (token.kind != Token::Kind::Name)
            return Literal(token);
        if (const auto named = NamedValues.find(token.text); named != NamedValues.end())
            return {Kind::Literal, token.place, named->second.second, {}, named->second.first};
        if (!m_tokens.Accept("("))
            return {Kind::Name, token.place, token.text};
        Node call{Kind::Call, token.place, token.text};
        // A block is accepted as an argument of any call here. Whether the routine takes an action
        // at that place isn't checked.
        ListUpTo(")", [&] { call.children.push_back(m_tokens.Is("{") ? Block() : Expression()); });
        return call;
    }

    static Node Literal(const Token& token) {
        Node literal{Kind::Literal, token.place, token.text, {}, Type::String};
        if (token.kind == Token::Kind::Integer) {
            literal.type = Type::Int;
            // The text is rewritten in decimal, so 0x10 becomes "16".
            literal.text = std::to_string(IntegerOf(token));
        } else if (token.kind == Token::Kind::Float) {
            literal.type = Type::Float;
            AsLine(token).Float(0); // refuses what is no number
        }
        return literal;
    }

    Node Vector() {
        Node vector{Kind::Vector, m_tokens.Take().place};
        ListUpTo("]", [&] { vector.children.push_back(Expression()); });
        if (vector.children.size() != 3)
            vector.place.Fail("a vector has three numbers");
        return vector;
    }

    Node Bracketed() {
        m_tokens.Expect("(");
        Node value = Expression();
        m_tokens.Expect(")");
        return value;
    }

    // --- Words

    Node Begin(Kind kind) const { return {kind, m_tokens.Peek().place}; }

    void ListUpTo(std::string_view end, const std::function<void()>& item) {
        if (m_tokens.Accept(end))
            return;
        // An item has to follow each comma, so "(a, )" fails when the item meets the bracket.
        do
            item();
        while (m_tokens.Accept(","));
        m_tokens.Expect(end);
    }

    // 0 when no operator follows.
    int NextRank() const {
        const auto rank = Ranks.find(m_tokens.Peek().text);
        // The kind is compared too, because a string may have the text "+".
        return m_tokens.Peek().kind == Token::Kind::Sign && rank != Ranks.end() ? rank->second : 0;
    }

    std::optional<Type> NextValueType() const {
        // Types without cells are passed over, so "void" and "action" are accepted only where the
        // grammar asks for them by name. The index in Types is the value of Type: "vector" stands
        // at 5, which is Type::Vector.
        for (const TypeFacts& facts : Types)
            if (facts.cells > 0 && m_tokens.Is(facts.name))
                return static_cast<Type>(&facts - Types);
        return std::nullopt;
    }

    Type ValueType() {
        const auto type = NextValueType();
        if (!type)
            m_tokens.FailExpecting("a type");
        m_tokens.Take();
        return *type;
    }

    const Token& Name() { return m_tokens.Expect(Token::Kind::Name, "a name"); }

    // A name that the script gives to something.
    const Token& OwnName() {
        const Token& name = Name();
        if (IsReserved(name.text))
            name.place.Fail("\"" + name.text + "\" is a word of the language");
        return name;
    }

    // That of a constant, a function or a command.
    const Token& NewName() {
        const Token& name = OwnName();
        if (m_program.routines.contains(name.text) || m_program.constants.contains(name.text))
            name.place.Fail("\"" + name.text + "\" is defined twice");
        return name;
    }

    Tokens m_tokens;
    Program& m_program;
    const ReadUsedFile& m_read;
};

} // namespace

void Parse(const Source& source, Program& program, const ReadUsedFile& read) {
    // The path is entered before the file is parsed. If two files use each other, the second visit
    // finds the path and returns, which ends the recursion.
    if (program.files.insert(source.path).second)
        Parser(source, program, read).File();
}

} // namespace kit::script
