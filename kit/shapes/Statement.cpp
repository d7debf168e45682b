/*
 * Turns indented text into a tree of statements. The text is first cut into lines without
 * comments, with continued lines joined; each line is then split into words, and each word is
 * parsed as a formula or a setting. Nesting comes from a span of lines that the recursive calls
 * share: each call takes its own block off the front and leaves the rest to its caller.
 */
#include "kit/shapes/Statement.h"

#include "kit/shapes/Space.h"

#include <span>

namespace kit::shapes {

namespace {

struct Line {
    size_t number;
    size_t indent;
    std::string text;
};

std::vector<Line> SplitLines(std::string_view text) {
    std::vector<Line> lines;
    bool goesOn = false;
    for (size_t number = 1; !text.empty(); ++number) {
        const size_t length = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, std::min(length, text.substr(0, length).find('#')));
        text.remove_prefix(std::min(length + 1, text.size()));
        // For a line of blanks the search gives npos, and adding 1 wraps it to 0, which leaves the
        // line empty.
        line = line.substr(0, line.find_last_not_of(" \r") + 1);
        if (line.empty())
            continue;
        // A continued line keeps the number and indent of its first part. Empty lines in between
        // don't end it.
        if (!goesOn)
            lines.push_back({number, line.find_first_not_of(' '), {}});
        goesOn = line.ends_with('\\');
        lines.back().text += line.substr(0, line.size() - goesOn);
    }
    return lines;
}

std::vector<std::string> SplitWords(std::string_view text) {
    std::vector<std::string> words(1);
    int depth = 0;
    bool quoted = false;
    for (const char c : text) {
        quoted ^= c == '"';
        depth += quoted ? 0 : (c == '(') - (c == ')');
        if (c != ' ' || depth > 0 || quoted)
            words.back() += c;
        else
            words.emplace_back();
    }
    // Runs of blanks leave empty words behind.
    std::erase(words, "");
    return words;
}

Statement ReadLine(const std::string& file, const Line& line) {
    Statement statement{{file, line.number}, {}, {}, {}};
    for (const std::string& word : SplitWords(line.text)) {
        // Blanks between words don't count here, but those within brackets do. The cast gives the
        // same result whether char is signed or not.
        for (const char c : word)
            statement.fingerprint = Scramble(statement.fingerprint, static_cast<uint8_t>(c));
        // The first of these signs decides: "a=2" is a setting, while "a==2" and "f(b=2)" are
        // formulas.
        const size_t sign = word.find_first_of("=\"(");
        const bool isSetting = sign != word.npos && word[sign] == '=' && word[sign + 1] != '=';
        try {
            if (isSetting)
                statement.settings.push_back({word.substr(0, sign), ParseFormula(word.substr(sign + 1))});
            else
                statement.words.push_back(ParseFormula(word));
        } catch (const std::invalid_argument& error) {
            statement.where.Fail(error.what());
        }
    }
    for (const Setting& setting : statement.settings)
        if (std::ranges::count(statement.settings, setting.name, &Setting::name) > 1)
            statement.where.Fail("\"" + setting.name + "\" is set twice");
    return statement;
}

// Takes the lines that are indented like the first, each with what belongs to it.
std::vector<Statement> ReadBlock(const std::string& file, std::span<const Line>& lines) {
    std::vector<Statement> block;
    const size_t indent = lines.front().indent;
    // A line with a smaller indent stays in the span for the caller.
    while (!lines.empty() && lines.front().indent == indent) {
        block.push_back(ReadLine(file, lines.front()));
        lines = lines.subspan(1);
        if (!lines.empty() && lines.front().indent > indent)
            block.back().children = ReadBlock(file, lines);
    }
    return block;
}

} // namespace

std::string_view Statement::Name(size_t index) const {
    if (index >= words.size() || words[index].kind != Formula::Kind::Name)
        return {};
    return words[index].name;
}

std::vector<Statement> ReadStatements(const std::string& file, std::string_view text) {
    const auto lines = SplitLines(text);
    if (lines.empty())
        return {};
    std::span<const Line> rest = lines;
    auto statements = ReadBlock(file, rest);
    // With indents 0, 8, 4 the inner block stops at 4, and the outer one, which wants 0, stops
    // there too, so that line is left over.
    if (!rest.empty())
        SourcePlace{file, rest.front().number}.Fail("the line is indented like none above it");
    return statements;
}

} // namespace kit::shapes
