/*
 * Turns the two tables of a fighting style into binary images: a count of rows, then a record of
 * fixed size for each row. Lists of fields say which column lands at which offset, and one shared
 * routine parses the cells into a zeroed record by such a list. In the animation image three texts
 * with their lengths follow each record, so its records don't stand at even distances.
 */
#include "kit/formats/StyleImages.h"

#include <bit>
#include <stdexcept>

namespace kit {

namespace {

constexpr size_t MoveRecordSize = 48;
constexpr size_t AnimationRecordSize = 224;
constexpr size_t LongestText = 2047;
constexpr int NoPredecessor = 200;

enum Kind {
    Integer,
    IntegerOrNone, // -1 counts as an empty cell
    Flag,
    Real,
};

// The usual value stands in for an empty cell. For a Real it is converted to a float, so 1 is
// stored as the bits of 1.0.
struct Field {
    size_t offset;
    size_t column;
    Kind kind = Integer;
    int usual = 0;
};

// clang-format off
constexpr Field MoveFields[] = {
    {0, 1}, {4, 2}, {8, 5, IntegerOrNone, NoPredecessor}, {12, 4, IntegerOrNone}, {16, 6}, {20, 7},
    {24, 8}, {28, 9}, {32, 10}, {36, 11}, {40, 12, Integer, -1}, {44, 13},
};

// Offsets that no field covers, such as 0 to 15, 48 to 63 and 92 to 127, stay zero.
constexpr Field AnimationFields[] = {
    {16, 2, Real, 1}, {20, 3, Real}, {24, 4, Real}, {28, 5}, {32, 6}, {36, 7}, {40, 8}, {44, 9},
    {64, 11}, {68, 12}, {72, 13}, {76, 14, Integer, -1}, {80, 15}, {84, 16}, {88, 17},
    {128, 19, Integer, -1}, {132, 20, Real}, {136, 21}, {140, 23, Integer, -1}, {144, 22, Integer, -1},
    {148, 24, Integer, -1}, {152, 25, Flag}, {156, 26, Flag}, {160, 27, Real, -1}, {164, 28}, {168, 29},
    {172, 30, Flag}, {176, 31, Flag}, {180, 32}, {184, 33}, {188, 34}, {192, 35}, {196, 36, Real},
    {200, 37}, {204, 38}, {208, 39}, {212, 40}, {216, 41},
};
// clang-format on

// They follow each record of an animation.
constexpr size_t TextColumns[] = {1, 10, 18};

std::string Cell(const TableRow& row, size_t column) {
    return column < row.cells.size() ? row.cells[column] : "";
}

// Base 0 lets integer cells be hexadecimal: "0x10" gives 16, but "010" is octal and gives 8. A
// cell that doesn't start with a number makes the conversion throw.
uint32_t Bits(const Field& field, const std::string& cell) {
    if (field.kind == Real)
        return std::bit_cast<uint32_t>(cell.empty() ? static_cast<float>(field.usual) : std::stof(cell));
    const int64_t value = cell.empty() ? field.usual : std::stoll(cell, nullptr, 0);
    if (field.kind == Flag)
        return value != 0;
    // With a usual value of 200, both an empty cell and "-1" give 200. A plain Integer keeps -1,
    // which is stored as 0xFFFFFFFF.
    return static_cast<uint32_t>(field.kind == IntegerOrNone && value == -1 ? field.usual : value);
}

void WriteRecord(ByteWriter& out, const TableRow& row, size_t size, std::span<const Field> fields) {
    const size_t start = out.Size();
    out.Zeros(size);
    for (const Field& field : fields)
        out.SetU32(start + field.offset, Bits(field, Cell(row, field.column)));
}

} // namespace

Bytes WriteMoveImage(const Table& moves) {
    ByteWriter out;
    out.U32(moves.rows.size());
    for (const TableRow& row : moves.rows)
        WriteRecord(out, row, MoveRecordSize, MoveFields);
    return out.Take();
}

Bytes WriteAnimationImage(const Table& animations) {
    ByteWriter out;
    out.U32(animations.rows.size());
    for (const TableRow& row : animations.rows) {
        WriteRecord(out, row, AnimationRecordSize, AnimationFields);
        for (const size_t column : TextColumns) {
            const std::string text = Cell(row, column);
            if (text.size() > LongestText)
                throw std::invalid_argument("a text of an animation image is too long");
            out.U32(text.size()).Text(text);
        }
    }
    return out.Take();
}

} // namespace kit
