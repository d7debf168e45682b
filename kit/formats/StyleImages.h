#pragma once

// The binary images of a fighting style's two tables: the resources MAI_n.pvd and AAI_n.pvd, where n is the
// style's row in the style groups. The game reads them where the group names no table.
//
// The columns count by their places, as in sample/styles. An empty cell gives the game's usual value.

#include "kit/formats/Table.h"

namespace kit {

Bytes WriteMoveImage(const Table& moves);
Bytes WriteAnimationImage(const Table& animations);

} // namespace kit
