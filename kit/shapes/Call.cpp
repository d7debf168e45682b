/*
 * Gives a handler the words, settings and child lines of the statement it runs, and keeps count of
 * what it has asked for. Reading a word, a setting or the lines below marks it as taken.
 * RefuseWhatIsLeft turns whatever is still unmarked into an error, so it belongs after the
 * handler's last read. Place has to come before anyone reads Placement or Traits, as it works the
 * statement's own settings into both.
 */
#include "kit/shapes/Builder.h"

namespace kit::shapes {

// Reading a word also counts those before it as taken: asking for word 2 lifts the count from 1 to
// 3, which covers a statement of three words.
Value Call::Word(size_t index) {
    if (index >= m_statement.words.size())
        Source().Fail("something is missing after \"" + std::string(m_statement.Name()) + "\"");
    m_wordsTaken = std::max(m_wordsTaken, index + 1);
    return Evaluate(m_statement.words[index], *m_context.scope, m_context.chance, Source());
}

// Asking does not mark the setting as taken. One that is only tested and never read by Get is
// still refused.
bool Call::Has(std::string_view setting) const {
    return std::ranges::count(m_statement.settings, setting, &Setting::name) > 0;
}

Value Call::Get(std::string_view setting, const Values& variables) {
    const auto found = std::ranges::find(m_statement.settings, setting, &Setting::name);
    if (found == m_statement.settings.end())
        Source().Fail("\"" + std::string(setting) + "\" must be set");
    m_settingsTaken.insert(found->name);
    // Evaluated anew on each call, so the same setting can give other values for other variables,
    // as the `point` of a sheet does.
    return Evaluate(found->value, Scope{m_context.scope, variables}, m_context.chance, Source());
}

float Call::Number(std::string_view setting, float otherwise) {
    return Has(setting) ? Get(setting).Number() : otherwise;
}

int Call::Count(std::string_view setting, int otherwise, int lowest, int highest) {
    return Has(setting) ? Get(setting).Count(lowest, highest) : otherwise;
}

Vec3 Call::Vector(std::string_view setting, Vec3 otherwise) {
    return Has(setting) ? Get(setting).Vector() : otherwise;
}

void Call::RunChildren(const Values& traits) {
    m_childrenTaken = true;
    // A copy, so the further traits reach the children but not this call's own Traits().
    Context context = m_context;
    for (const auto& [name, value] : traits)
        context.traits.Set(name, value);
    m_builder.RunBlock(m_statement.children, std::move(context));
}

std::vector<Row> Call::Rows(size_t fewestNumbers, size_t mostNumbers) {
    m_childrenTaken = true;
    std::vector<Row> rows;
    Context context = m_context;
    context.rows = &rows;
    m_builder.RunBlock(m_statement.children, std::move(context));
    for (const Row& row : rows)
        if (row.numbers.size() < fewestNumbers || row.numbers.size() > mostNumbers)
            row.where.Fail("a row of \"" + std::string(m_statement.Name()) + "\" has " +
                           (fewestNumbers < mostNumbers ? std::to_string(fewestNumbers) + " to " : "") +
                           std::to_string(mostNumbers) + " numbers");
    return rows;
}

std::vector<std::pair<std::string, Value>> Call::Fields() {
    m_childrenTaken = true;
    std::vector<std::pair<std::string, Value>> fields;
    for (const Statement& line : m_statement.children) {
        if (line.Name().empty() || line.words.size() < 2 || !line.settings.empty() || !line.children.empty())
            line.where.Fail("a field is a name and its values");
        // A line of two words gives its value alone; with more words, those after the name become
        // one list.
        const Formula list{Formula::Kind::List, 0, {}, {line.words.begin() + 1, line.words.end()}};
        const Formula& values = line.words.size() == 2 ? line.words[1] : list;
        fields.emplace_back(line.Name(), Evaluate(values, *m_context.scope, m_context.chance, line.where));
    }
    return fields;
}

void Call::Place() {
    Vec3 degrees;
    if (Has("rotate")) {
        const Value rotate = Get("rotate");
        // A single number turns about Up, so 90 means the same as 0, 0, 90.
        degrees = rotate.Numbers().size() == 1 ? Up * rotate.Number() : rotate.Vector();
    }
    const Vec3 scale = Vector("scale", {1, 1, 1});
    const Frame turned = Frame::Turned(degrees);
    // The scale stretches the turned axes, so it acts along the shape's own directions, before the
    // rotation.
    m_context.frame =
        m_context.frame * Frame{turned.x * scale.x, turned.y * scale.y, turned.z * scale.z, Vector("at", {})};
    for (const Setting& setting : m_statement.settings)
        if (m_builder.m_traits.contains(setting.name))
            m_context.traits.Set(setting.name, Get(setting.name));
}

void Call::RefuseWhatIsLeft() const {
    const std::string keyword = "\"" + std::string(m_statement.Name()) + "\"";
    for (const Setting& setting : m_statement.settings)
        if (!m_settingsTaken.contains(setting.name))
            Source().Fail(keyword + " has no setting \"" + setting.name + "\"");
    if (m_wordsTaken < m_statement.words.size())
        Source().Fail("too many words follow " + keyword);
    if (!m_childrenTaken && !m_statement.children.empty())
        m_statement.children[0].where.Fail("nothing can stand below " + keyword);
}

} // namespace kit::shapes
