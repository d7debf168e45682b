#pragma once

// The square cells into which the grass of a room is sorted while it loads: columns along x, each of rows
// along y. A cell has one bin for each kind of grass in it.

#include "core/base/List.h"
#include "core/math/Vector.h"

class CZypTriangleBin;

using GrassGrid = List<List<List<CZypTriangleBin*>>>;

// Makes empty cells of the side Scene::binsize over the box. A box that is inside out gets none.
void InitGrassBins(Vector min, Vector max, GrassGrid& grid);
