/*
 * Writes a path grid as a header and one byte a cell, deriving the rows from the costs.
 */
#include "kit/formats/HexGrid.h"

#include <stdexcept>

namespace kit {

Bytes WriteHexGrid(const HexGrid& grid) {
    // Six costs in three columns make two rows; zero columns are caught before they divide.
    if (grid.columns == 0 || grid.costs.size() % grid.columns != 0)
        throw std::invalid_argument("the costs of a grid must fill whole rows");
    ByteWriter file;
    file.Text("HEXGRID v1.0").F32(grid.x).F32(grid.y).F32(grid.cellSize);
    file.U32(grid.columns).U32(grid.costs.size() / grid.columns);
    return file.Append(std::as_bytes(std::span(grid.costs))).Take();
}

} // namespace kit
