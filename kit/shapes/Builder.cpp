/*
 * Runs the statements of shape files and gathers the resulting pieces in m_pieces. Run handles the
 * top level of a file, where "use", "part" and "material" are known, and RunBlock handles nested
 * lines. "let" and "set" go to RunControl and act on what follows, while other statements pass
 * through RunPlaced to Dispatch, which picks a handler or a part. Blocks get their Context by
 * copy, so what "set" changes in one ends with it. A handler must read all that it accepts,
 * because Dispatch then refuses whatever is left.
 */
#include "kit/shapes/Builder.h"

#include "kit/shapes/Shapes.h"

namespace kit::shapes {

namespace {

// RunPlaced counts each placed statement, so a repeat adds a level just as a part does. A
// statement at depth 60 still runs, and one at 61 is refused.
constexpr int DeepestNesting = 60;
constexpr int MostRepeats = 10000;

Frame Mirror(const Value& axis) {
    if (axis.Word() != "x" && axis.Word() != "y")
        axis.where.Fail("\"mirror\" is x or y");
    Frame frame;
    Vec3& mirrored = axis.Word() == "x" ? frame.x : frame.y;
    mirrored = -mirrored;
    return frame;
}

Row ReadRow(const Statement& line, const Context& context) {
    if (!line.settings.empty() || !line.children.empty())
        line.where.Fail("a row holds only numbers");
    uint32_t chance = Scramble(context.chance, line.fingerprint);
    const Formula list{Formula::Kind::List, 0, {}, line.words};
    return {Evaluate(list, *context.scope, chance, line.where).numbers, line.where};
}

} // namespace

Builder::Builder(Finder finder)
    : m_finder(std::move(finder))
    , m_traits(std::begin(ShapeTraits), std::end(ShapeTraits)) {
    AddStatement("group", [](Call& call) { call.RunChildren(); });
    AddStatement("repeat", [this](Call& call) { Repeat(call); });
    AddStatement("if", [](Call& call) {
        // Set before the test, or a false condition would leave the children unread and Dispatch
        // would refuse them.
        call.m_childrenTaken = true;
        if (call.Word(1).Number() != 0)
            call.RunChildren();
    });
    AddShapes();
}

void Builder::AddShapes() {
    // The handlers keep the addresses of the shape and of this builder, so both must stay in place
    // as long as the handlers are used.
    for (const Shape& shape : AllShapes())
        AddStatement(shape.keyword, [this, &shape](Call& call) {
            // The material's traits come first, so that those of the call replace them name by
            // name.
            Values traits = m_materials[call.Traits().Word("material")];
            for (const auto& [name, value] : call.Traits())
                traits.Set(name, value);
            m_pieces.push_back(Finish(shape.make(call), call.Placement(), std::move(traits), call.Source()));
        });
}

void Builder::AddStatement(const std::string& keyword, Handler handler) {
    // Dispatch looks here before it looks among the parts. A statement added after a part of the
    // same name would hide that part, whereas Declare refuses the reverse order.
    m_handlers[keyword] = std::move(handler);
}

void Builder::AddTrait(const std::string& name) {
    m_traits.insert(name);
}

void Builder::Run(const File& file) {
    if (!m_fileNames.insert(file.name).second)
        return;
    Context context{&m_globals, {}, {}};
    // m_parts points at statements inside these trees, so they are kept in m_files. At this level
    // "let" writes to m_globals and holds for later files too, but "set" changes only the context
    // of this file.
    for (const Statement& statement : m_files.emplace_back(ReadStatements(file.name, file.text))) {
        const auto keyword = statement.Name();
        if (keyword == "use" || keyword == "part" || keyword == "material")
            Declare(statement, context);
        else if (!RunControl(statement, context, m_globals))
            RunPlaced(statement, context);
    }
}

void Builder::Declare(const Statement& statement, const Context& context) {
    const std::string name(statement.Name(1));
    if (name.empty() || statement.words.size() > 2)
        statement.where.Fail("one name follows \"" + std::string(statement.Name()) + "\"");
    if (statement.Name() == "part") {
        if (m_handlers.contains(name) || !m_parts.emplace(name, &statement).second)
            statement.where.Fail("the name \"" + name + "\" is taken");
        for (const Setting& parameter : statement.settings)
            if (m_traits.contains(parameter.name))
                statement.where.Fail("\"" + parameter.name + "\" is a trait, and can't be a parameter");
        return;
    }
    Call call(*this, statement, {context.scope, {}, {}});
    call.m_wordsTaken = 2;
    call.Place();
    call.RefuseWhatIsLeft();
    if (statement.Name() == "use")
        Run(m_finder(name, statement.where));
    else
        m_materials[name] = call.Traits();
}

void Builder::RunBlock(const std::vector<Statement>& block, Context context) {
    Scope scope{context.scope, {}};
    context.scope = &scope;
    for (const Statement& statement : block) {
        if (RunControl(statement, context, scope))
            continue;
        // Where rows are collected, a line is a row of numbers. "repeat" and "if" still run as
        // statements, so that the lines inside them can give rows.
        if (context.rows && statement.Name() != "repeat" && statement.Name() != "if")
            context.rows->push_back(ReadRow(statement, context));
        else
            RunPlaced(statement, context);
    }
}

// The two statements that act on the lines after them. False for any other.
bool Builder::RunControl(const Statement& statement, Context& context, Scope& scope) {
    if (statement.Name() != "let" && statement.Name() != "set")
        return false;
    Call call(*this, statement, context);
    call.m_context.chance = Scramble(context.chance, statement.fingerprint);
    if (statement.Name() == "let") {
        for (const Setting& setting : statement.settings)
            scope.variables.Set(setting.name, call.Get(setting.name));
    } else {
        call.Place();
        context.frame = call.Placement();
        context.traits = call.Traits();
    }
    call.RefuseWhatIsLeft();
    return true;
}

void Builder::RunPlaced(const Statement& statement, const Context& context) {
    if (context.depth > DeepestNesting)
        statement.where.Fail("a part holds itself");
    Call call(*this, statement, context);
    ++call.m_context.depth;
    // Numbers are floats, which hold every whole number up to 1 << 24, or 16777216. A seed
    // replaces the line's fingerprint but is still mixed with the context's chance, so the rounds
    // of a repeat differ even with a fixed seed.
    const auto seed = static_cast<uint32_t>(call.Count("seed", 0, 0, 1 << 24));
    call.m_context.chance = Scramble(context.chance, call.Has("seed") ? seed : statement.fingerprint);
    if (!call.Has("mirror"))
        return Dispatch(call);

    const Frame mirror = Mirror(call.Get("mirror"));
    // Copied before Dispatch changes the call, but after the seed and "mirror" are read, so both
    // runs start from the same chance and differ only in their frame.
    Call image = call;
    image.m_context.frame = context.frame * mirror;
    Dispatch(call);
    Dispatch(image);
}

void Builder::Dispatch(Call& call) {
    const auto keyword = call.m_statement.Name();
    call.Place();
    if (const auto handler = m_handlers.find(keyword); handler != m_handlers.end())
        handler->second(call);
    else if (const auto part = m_parts.find(keyword); part != m_parts.end())
        RunPart(call, *part->second);
    else
        call.Source().Fail("\"" + std::string(keyword) + "\" is neither a statement nor a part");
    call.RefuseWhatIsLeft();
}

void Builder::Repeat(Call& call) {
    const std::string counter(call.m_statement.Name(1));
    if (counter.empty())
        call.Source().Fail("the name of a counter follows \"repeat\"");
    const int count = call.Word(2).Count(0, MostRepeats);
    call.m_childrenTaken = true;
    for (int i = 0; i < count; ++i) {
        // A fresh scope for each round drops what the last one defined. A count of 3 gives the
        // counter the values 0, 1 and 2.
        Scope scope{call.m_context.scope, {}};
        scope.variables.Set(counter, {{static_cast<float>(i)}, {}, call.Source()});
        Context context = call.m_context;
        context.scope = &scope;
        context.chance = Scramble(context.chance, static_cast<uint32_t>(i));
        RunBlock(call.m_statement.children, std::move(context));
    }
}

void Builder::RunPart(Call& call, const Statement& part) {
    // The scope hangs on the globals and not on the caller's, so a part sees no variables of the
    // place that calls it. Defaults are evaluated in this scope in their written order: if w is
    // given as 3 and the default of a later h is w * 2, h becomes 6.
    Scope scope{&m_globals, {}};
    for (const auto& [name, otherwise] : part.settings)
        scope.variables.Set(name, call.Has(name)
                                      ? call.Get(name)
                                      : Evaluate(otherwise, scope, call.m_context.chance, part.where));
    Context context = call.m_context;
    context.scope = &scope;
    RunBlock(part.children, std::move(context));
    // The children written at the call run after the part's own body. They keep the caller's
    // scope, as only the copied context got the new one.
    call.RunChildren();
}

} // namespace kit::shapes
