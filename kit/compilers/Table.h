#pragma once

// NAME.table: a table of rules, with named columns and numbered rows.
//
//     columns      Model:model  Name:text  Reach:float  Next:styles
//     gaps         -            -          1.0          -        the cells of rows that aren't written
//     rows 32                                                    at least so many rows
//     defines style                                              each row's name is a definition of this kind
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
//     any other kind             a name that must be defined: model, texture, script, table, animation, cue, ...

#include "kit/baker/Compiler.h"

namespace kit {

// The numbers of the rows of all tables, for compilers whose sources name rows.
class RowNumbers {
public:
    explicit RowNumbers(Job& job);

    bool HasTable(const std::string& table) const { return m_tables.contains(table); }
    // Refuses a name that no row of the table has.
    int64_t Find(const SourcePlace& namedAt, const std::string& table, const std::string& row) const;

private:
    std::map<std::string, std::map<std::string, int64_t>> m_tables;
};

} // namespace kit
