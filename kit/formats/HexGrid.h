#pragma once

// The grid of hexagons on which an area's paths are planned (.hex), named like its layout. An area needs no
// such file: without it the game builds a grid from the walk meshes.
//
//     12 bytes   "HEXGRID v1.0"
//     2 x f32    x and y of the first cell's centre
//     f32        the cell size: the distance between the centres of two neighbours
//     2 x u32    the counts of columns and rows, each from 1 to 2048
//     each cell  u8 cost, row by row from the south-west
//
// Rows are 0.8660254 cell sizes apart, and odd ones lie half a cell farther east. Costs up to 252 are
// walkable, a path may only end in a cell of 253, and higher ones are blocked.

#include "kit/Bytes.h"

namespace kit {

struct HexGrid {
    float x = 0, y = 0;
    float cellSize = 1;
    size_t columns = 0;
    std::vector<uint8_t> costs;
};

// Throws when the costs don't fill whole rows.
Bytes WriteHexGrid(const HexGrid& grid);

} // namespace kit
