/*
 * Parses the readable form of a tree, line by line. ReadSource splits the text into lines of
 * words; File checks the first and turns the rest into fields of the top struct. STRUCT and LIST
 * lines open blocks, which are read by recursion. All levels advance the same m_next, so an inner
 * block has used up its lines, closing brace included, when the outer one goes on.
 */
#include "kit/SourceText.h"
#include "kit/formats/Gff.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

namespace kit {

namespace {

constexpr std::pair<std::string_view, GffType> TypeWords[] = {
    {"BYTE", GffType::Byte},
    {"CHAR", GffType::Char},
    {"WORD", GffType::Word},
    {"DWORD", GffType::DWord},
    {"INT", GffType::Int},
    {"DWORD64", GffType::DWord64},
    {"FLOAT", GffType::Float},
    {"STRING", GffType::String},
    {"NAME", GffType::Name},
    {"VOID", GffType::Void},
    {"STRUCT", GffType::Struct},
    {"LIST", GffType::List},
    {"VECTOR", GffType::Vector},
    {"QUATERNION", GffType::Quaternion},
    {"LOCALIZED", GffType::Localized},
};

GffType TypeOf(const SourceLine& line) {
    for (const auto& [word, type] : TypeWords)
        if (line.Word(0) == word)
            return type;
    // Nothing is returned after this, so Fail has to throw.
    line.Fail("\"" + line.Word(0) + "\" is no type of field");
}

class TextParser {
public:
    explicit TextParser(std::string_view text)
        : m_lines(ReadSource(text)) {}

    GffFile File() {
        if (m_lines.empty() || m_lines[0].Word(0) != "GFF")
            throw std::invalid_argument("the first line must be: GFF \"TYPE\"");
        m_next = 1;
        GffFile file{m_lines[0].Word(1), GffStruct()};
        // The top struct has no braces and runs to the last line; a stray "}" here is refused.
        while (m_next < m_lines.size())
            AddField(file.top, m_lines[m_next++]);
        return file;
    }

private:
    // The next line of an open block, or null at its end.
    const SourceLine* NextInBlock(const SourceLine& opening) {
        // Failures name the opening line, since a block that isn't closed has no last line to
        // point at.
        if (opening.words.back().text != "{")
            opening.Fail("this line must end in '{'");
        if (m_next == m_lines.size())
            opening.Fail("this block isn't closed");
        const auto& line = m_lines[m_next++];
        return line.Word(0) == "}" ? nullptr : &line;
    }

    // idWord is where the id stands: word 2 in `STRUCT Home 2 {`, word 0 in the `7 {` of a list.
    GffStruct Struct(const SourceLine& opening, size_t idWord) {
        GffStruct result(static_cast<uint32_t>(opening.Integer(idWord)));
        while (const auto* line = NextInBlock(opening))
            AddField(result, *line);
        return result;
    }

    void AddField(GffStruct& owner, const SourceLine& line) {
        // Labels must differ within one struct, as Find would reach just the first; a nested
        // struct may use them again.
        if (std::ranges::count(owner.fields, line.Word(1), &GffField::label))
            line.Fail("the label " + line.Word(1) + " is there twice");
        owner.fields.push_back(Field(line));
    }

    GffField Field(const SourceLine& line) {
        GffField field{.label = line.Word(1), .type = TypeOf(line)};
        switch (field.type) {
        case GffType::Byte:
            // The limits match the field's width, because the writer casts without checking.
            field.number = line.Integer(2, 0, 0xFF);
            break;
        case GffType::Char:
            field.number = line.Integer(2, -0x80, 0x7F);
            break;
        case GffType::Word:
            field.number = line.Integer(2, 0, 0xFFFF);
            break;
        case GffType::DWord:
            field.number = line.Integer(2, 0);
            break;
        case GffType::Int:
            field.number =
                line.Integer(2, std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max());
            break;
        case GffType::DWord64:
            // The limits are signed, so a value from 2^63 up is written as the negative number
            // with the same bits: all bits set is -1.
            field.number =
                line.Integer(2, std::numeric_limits<int64_t>::min(), std::numeric_limits<int64_t>::max());
            break;
        case GffType::Float:
            field.floats[0] = line.Float(2);
            break;
        case GffType::Vector:
            field.floats = {line.Float(2), line.Float(3), line.Float(4)};
            break;
        case GffType::Quaternion:
            field.floats = {line.Float(2), line.Float(3), line.Float(4), line.Float(5)};
            break;
        case GffType::String:
        case GffType::Name:
            field.text = line.Word(2);
            break;
        case GffType::Void: // bytes as numbers
            // `VOID Data 1 255` gives two bytes; no numbers give an empty value.
            for (size_t i = 2; i < line.words.size(); ++i)
                field.text += static_cast<char>(line.Integer(i, 0, 0xFF));
            break;
        case GffType::Localized:
            // Quotes decide: 1042 is a reference, "1042" a text.
            field.number =
                line.Word(2).empty() || line.words[2].quoted ? -1 : static_cast<int32_t>(line.Integer(2));
            if (field.number == -1)
                field.text = line.Word(2);
            break;
        case GffType::Struct:
            field.children.push_back(Struct(line, 2));
            break;
        case GffType::List:
            // An element's line opens a block itself; Struct reads it to its own "}", and a "}" in
            // place of a further element ends the list.
            while (const auto* element = NextInBlock(line))
                field.children.push_back(Struct(*element, 0));
            break;
        }
        return field;
    }

    std::vector<SourceLine> m_lines;
    size_t m_next = 0;
};

} // namespace

GffFile ParseGffText(std::string_view text) {
    return TextParser(text).File();
}

} // namespace kit
