#pragma once

// NAME.table: a table of rules, with named columns and numbered rows.
//
//     columns      Model:model  Name:text  Reach:float  Next:styles
//     gaps         -            -          1.0          -        the cells of rows that aren't written
//     rows 32                                                    at least so many rows
//     defines style                                              each row's name is a definition of this kind
//     refers_to quest                                            or must be defined elsewhere, as this kind
//     0  fists     -            quayside   0.8          pole     number, name, cells
//     7  pole      lamp_pole    lamp_pole  2.1                   cells that are missing are those of a gap
//     +  cinder                                                  the next number
//         Reach 12                                               a cell by the name of its column
//
// "-" is an empty cell, or a row without a name. A row's name is its label; its number is, where it has none.
// What follows the colon says what a column holds, and every cell is checked against it:
//
//     int, float                 a number
//     text                       the name of a text, which becomes its number
//     the name of a table        the name of one of its rows, which becomes the row's number
//     life|chi|focus             one of these words
//     any other kind             a name that must be defined: model, texture, script, table, animation, cue, ...
//
// Where the game takes no empty cell, a star stands for none.

#include "kit/baker/Compiler.h"

namespace kit {

// The numbers of the rows of all tables, for compilers whose sources name rows. A mistake in a table concerns
// only those who ask for its rows.
class RowNumbers {
public:
    // Reads all tables, or only that of the given file: then the source isn't baked again when others change.
    explicit RowNumbers(Job& job, std::string_view file = ".table");

    bool HasTable(const std::string& table) const { return m_tables.contains(table); }
    // The numbers of one table, by the names in lower case.
    const std::map<std::string, int64_t>& RowsOf(const SourcePlace& namedAt, const std::string& table) const;
    // Refuses a name that no row of the table has.
    int64_t Find(const SourcePlace& namedAt, const std::string& table, const std::string& row) const;

private:
    struct Rows {
        std::map<std::string, int64_t> numbers;
        std::string mistake;
    };

    std::map<std::string, Rows> m_tables;
};

} // namespace kit
