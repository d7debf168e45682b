#pragma once

// Runs sources of the shape language, which kit/shapes/README.md describes, and gives triangles.
//
// A compiler teaches the builder its own statements (lights, bones) and traits (what a shape is to it), runs
// a file, and takes the pieces. All mistakes of a source are thrown as SourceError, with file and line.

#include "kit/shapes/Value.h"

#include <deque>
#include <functional>
#include <set>

namespace kit::shapes {

struct Vertex {
    Vec3 position;
    Vec3 normal;
    Vec2 texture;

    friend auto operator<=>(const Vertex&, const Vertex&) = default;
};

// Counter-clockwise, seen from outside.
using Triangle = std::array<uint32_t, 3>;

// One shape, where it finally stands.
struct Piece {
    std::vector<Vertex> vertices;
    std::vector<Triangle> triangles;
    Values traits;
    SourcePlace where;
};

// A line below a shape: a point of its outline, or one of its cross-sections.
struct Row {
    std::vector<float> numbers;
    SourcePlace where;
};

// What a statement inherits from those around it.
struct Context {
    const Scope* scope;
    Frame frame;
    Values traits;
    uint32_t chance = 0;
    std::vector<Row>* rows = nullptr; // set while the lines below a shape are read
    int depth = 0;
};

class Builder;

// A statement that is being run. A word, a setting or lines below it that nobody asks for are a mistake.
class Call {
public:
    Call(Builder& builder, const Statement& statement, Context context)
        : m_builder(builder)
        , m_statement(statement)
        , m_context(std::move(context)) {}

    const SourcePlace& Source() const { return m_statement.where; }
    // With the statement's own `at`, `rotate` and `scale`, and its own traits.
    const Frame& Placement() const { return m_context.frame; }
    const Values& Traits() const { return m_context.traits; }

    // The word at that place; the keyword has place 0.
    Value Word(size_t index);
    size_t WordCount() const { return m_statement.words.size(); }

    bool Has(std::string_view setting) const;
    Value Get(std::string_view setting, const Values& variables = {});
    float Number(std::string_view setting, float otherwise);
    int Count(std::string_view setting, int otherwise, int lowest, int highest);
    Vec3 Vector(std::string_view setting, Vec3 otherwise);

    // The lines below, in one of three meanings: statements, which are given further traits; rows of numbers;
    // or fields, each a name with its values, in their order.
    void RunChildren(const Values& traits = {});
    std::vector<Row> Rows(size_t fewestNumbers, size_t mostNumbers);
    std::vector<std::pair<std::string, Value>> Fields();

private:
    friend class Builder;

    void Place();
    void RefuseWhatIsLeft() const;

    Builder& m_builder;
    const Statement& m_statement;
    Context m_context;
    std::set<std::string, std::less<>> m_settingsTaken;
    size_t m_wordsTaken = 1;
    bool m_childrenTaken = false;
};

class Builder {
public:
    struct File {
        std::string name; // as messages name it, and the same for the same file
        std::string text;
    };
    // Finds the file of `use NAME`. Throws where there is none.
    using Finder = std::function<File(const std::string& name, const SourcePlace& where)>;
    using Handler = std::function<void(Call&)>;

    explicit Builder(Finder finder);

    void AddStatement(const std::string& keyword, Handler handler);
    // A setting that any statement may have, and hands down to all shapes below it.
    void AddTrait(const std::string& name);

    void Run(const File& file);

    // In the order of their statements. A handler may look at what its children have added.
    std::vector<Piece>& Pieces() { return m_pieces; }

private:
    friend class Call;

    void RunBlock(const std::vector<Statement>& block, Context context);
    bool RunControl(const Statement& statement, Context& context, Scope& scope);
    void Declare(const Statement& statement, const Context& context);
    void RunPlaced(const Statement& statement, const Context& context);
    void Dispatch(Call& call);
    void Repeat(Call& call);
    void RunPart(Call& call, const Statement& part);
    void AddShapes();

    Finder m_finder;
    std::map<std::string, Handler, std::less<>> m_handlers;
    std::set<std::string, std::less<>> m_traits;
    std::set<std::string> m_fileNames;
    std::deque<std::vector<Statement>> m_files;
    std::map<std::string, const Statement*, std::less<>> m_parts;
    std::map<std::string, Values> m_materials; // the traits that each brings along
    Scope m_globals;
    std::vector<Piece> m_pieces;
};

} // namespace kit::shapes
