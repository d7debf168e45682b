/*
 * Turns the source of a table into the columns and rows of a .2da, and tells other compilers the
 * numbers of rows by their names. Compile reads the heading lines first, since no cell can be
 * checked before the kind of its column is known; then it fills all rows with gap cells and lays
 * the written rows over them. NumberRows serves both TableCompiler and RowNumbers, so a compiled
 * table and the sources that name its rows agree on the numbers. RowNumbers keeps the mistake of a
 * table instead of throwing it, and RowsOf throws it at whoever asks for that table.
 */
#include "kit/compilers/Table.h"

#include "kit/compilers/Texts.h"
#include "kit/formats/Table.h"

#include <algorithm>

namespace kit {

namespace {

constexpr int64_t HighestRow = 0xFFFF;
// Passes unchecked only where a cell would be referred to a definition. In a column of texts or of
// another table's rows it is looked up like any other name.
constexpr std::string_view NoName = "*";

// Quotes make a dash an ordinary word, which is checked and written like any other cell.
bool IsNothing(const SourceWord& word) {
    return word.text == "-" && !word.quoted;
}

// A line that begins with none of these words is taken for a row. A new heading must therefore be
// added here as well as in Compile, or NumberRows would read it as a row number.
bool IsHeading(const SourceLine& line) {
    return line.Word(0) == "columns" || line.Word(0) == "gaps" || line.Word(0) == "rows" ||
           line.Word(0) == "defines" || line.Word(0) == "refers_to";
}

// The lines that are rows, by their numbers.
std::map<int64_t, const SourceLine*> NumberRows(const std::vector<SourceLine>& lines) {
    // The pointers lead into `lines`, so the caller must keep those for as long as it uses the
    // result.
    std::map<int64_t, const SourceLine*> rows;
    int64_t number = -1;
    for (const auto& line : lines) {
        if (IsHeading(line))
            continue;
        // A "+" counts on from the row before it in the source, not from the highest: after rows 7
        // and 3 it gives 4. Starting from -1 makes a "+" on the first row 0.
        number = line.Word(0) == "+" ? number + 1 : line.Integer(0, 0, HighestRow);
        if (!rows.try_emplace(number, &line).second)
            line.Fail("row " + std::to_string(number) + " is there twice");
    }
    return rows;
}

class TableCompiler {
public:
    explicit TableCompiler(Job& job)
        : m_job(job)
        , m_texts(job)
        , m_rowNumbers(job) {}

    Table Compile() {
        const auto lines = m_job.Lines();
        if (lines.empty() || lines[0].Word(0) != "columns")
            m_job.Place().Fail("a table begins with \"columns\"");
        int64_t count = 0;
        std::string definedKind, namedKind;
        for (const auto& line : lines) {
            if (line.Word(0) == "columns")
                AddColumns(line);
            else if (line.Word(0) == "gaps")
                m_gap = Cells(line, 1);
            else if (line.Word(0) == "rows")
                count = line.Integer(1, 0, HighestRow);
            else if (line.Word(0) == "defines")
                definedKind = line.Word(1);
            else if (line.Word(0) == "refers_to")
                namedKind = line.Word(1);
        }

        const auto rows = NumberRows(lines);
        // The map is sorted, so its last key is the highest number. With "rows 32" and a row 40
        // the count becomes max(32, 41) = 41, which keeps the access by number below in range.
        if (!rows.empty())
            count = std::max(count, rows.rbegin()->first + 1);
        for (int64_t number = 0; number < count; ++number)
            m_table.rows.push_back({std::to_string(number), m_gap});
        for (const auto& [number, line] : rows) {
            m_table.rows[number].cells = Cells(*line, 2);
            // A row named by a dash keeps its number as label, and there is no name to define or
            // refer to.
            if (IsNothing(line->words[1]))
                continue;
            m_table.rows[number].label = line->Word(1);
            if (!definedKind.empty())
                m_job.Define(definedKind, line->Word(1));
            if (!namedKind.empty())
                m_job.Refer(*line, namedKind, line->Word(1));
        }
        m_rowNumbers.RowsOf(m_job.Place(), m_job.Name()); // refuses a name that two rows have
        return m_table;
    }

private:
    void AddColumns(const SourceLine& line) {
        for (size_t i = 1; i < line.words.size(); ++i) {
            const std::string& word = line.Word(i);
            const size_t colon = word.find(':');
            const std::string name = word.substr(0, colon);
            if (FindColumn(name) < m_table.columns.size())
                line.Fail("the column " + name + " is there twice");
            m_table.columns.push_back(name);
            // A column without a colon gets an empty kind, and Cell lets its words pass unchecked.
            m_kinds.push_back(colon == word.npos ? "" : word.substr(colon + 1));
        }
        // The gap must stay as long as m_kinds, because Cells copies it for each row. New columns
        // get an empty gap cell until a "gaps" line fills it.
        m_gap.resize(m_kinds.size());
    }

    // Upper and lower case count as the same. An unknown name gives the number of columns, which
    // is also the size of m_kinds, as AddColumns extends both together.
    size_t FindColumn(const std::string& name) const {
        return std::ranges::find(m_table.columns, LowerCase(name), LowerCase) - m_table.columns.begin();
    }

    // The cells of a line from its word `first` on, and those of its children.
    std::vector<std::string> Cells(const SourceLine& line, size_t first) {
        line.EndsAfter(first + m_kinds.size());
        // Starting from the gap leaves its values in the cells that the line doesn't reach.
        auto cells = m_gap;
        for (size_t i = first; i < line.words.size(); ++i)
            cells[i - first] = Cell(line, i, m_kinds[i - first]);
        // These come after the cells given by position, so a cell named by its column replaces one
        // from the line itself.
        for (const auto& child : line.children) {
            const size_t column = FindColumn(child.Word(0));
            if (column == m_kinds.size())
                child.Fail("there is no column " + child.Word(0));
            child.EndsAfter(2);
            cells[column] = Cell(child, 1, m_kinds[column]);
        }
        return cells;
    }

    // The order of the tests decides what a kind means: "text" and "int" come before a table of
    // that name, and a table before a kind to be defined. Texts and rows become numbers, while
    // other words are checked and written as they stand.
    std::string Cell(const SourceLine& line, size_t index, const std::string& kind) {
        const std::string& word = line.Word(index);
        if (IsNothing(line.words[index]))
            return {};
        if (kind == "text")
            return std::to_string(m_texts.Find(line, word));
        if (kind == "int")
            return std::to_string(line.Integer(index));
        if (m_rowNumbers.HasTable(kind))
            return std::to_string(m_rowNumbers.Find(line, kind, word));
        if (kind == "float")
            line.Float(index);
        else if (kind.find('|') != kind.npos)
            CheckChoice(line, word, kind);
        else if (!kind.empty() && word != NoName)
            m_job.Refer(line, kind, word);
        return word;
    }

    static void CheckChoice(const SourceLine& line, const std::string& word, const std::string& choices) {
        // The bars around both sides make only whole words match: "|chi|" is in
        // "|life|chi|focus|", but "|ch|" isn't. A word with a bar of its own is refused first,
        // since "life|chi" would otherwise be found.
        if (word.find('|') != word.npos || ("|" + choices + "|").find("|" + word + "|") == choices.npos)
            line.Fail("\"" + word + "\" is none of " + choices);
    }

    Job& m_job;
    TextNumbers m_texts;
    RowNumbers m_rowNumbers;
    Table m_table;
    std::vector<std::string> m_kinds;
    std::vector<std::string> m_gap;
};

} // namespace

RowNumbers::RowNumbers(Job& job, std::string_view file) {
    for (const auto& source : job.ReadAll(file)) {
        // The entry exists before the file is read, so HasTable knows a table with mistakes too,
        // and asking for its rows gives the mistake rather than "there is no table".
        auto& [numbers, mistake] = m_tables[LowerCase(std::filesystem::path(source.path).stem().string())];
        try {
            const auto lines = source.Lines();
            for (const auto& [number, line] : NumberRows(lines))
                if (const std::string name = LowerCase(line->Word(1));
                    name != "-" && !numbers.try_emplace(name, number).second)
                    line->Fail("there is a row \"" + name + "\" already");
        } catch (const SourceError& error) {
            mistake = error.what();
        }
    }
}

const std::map<std::string, int64_t>& RowNumbers::RowsOf(const SourcePlace& namedAt,
                                                         const std::string& table) const {
    const auto rows = m_tables.find(LowerCase(table));
    if (rows == m_tables.end())
        namedAt.Fail("there is no table \"" + table + "\"");
    // Must come before the return: reading stopped at the mistake, so the numbers may be
    // incomplete.
    if (!rows->second.mistake.empty())
        throw SourceError(rows->second.mistake);
    return rows->second.numbers;
}

int64_t RowNumbers::Find(const SourcePlace& namedAt, const std::string& table, const std::string& row) const {
    const auto& rows = RowsOf(namedAt, table);
    const auto found = rows.find(LowerCase(row));
    if (found == rows.end())
        namedAt.Fail("the table " + table + " has no row \"" + row + "\"");
    return found->second;
}

void CompileTable(Job& job) {
    // A table can end up without rows when its source has only headings and no count above 0.
    const Table table = TableCompiler(job).Compile();
    // The game takes a text without rows for a damaged table.
    job.Write(job.Name() + ".2da", table.rows.empty() ? WriteTableBinary(table) : WriteTableText(table));
}

void RefuseRawTable(Job& job) {
    job.Place().Fail("nothing would check this table: write it as " + job.Name() + ".table");
}

} // namespace kit
