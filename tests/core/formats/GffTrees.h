#pragma once

// Carries whole trees of fields between the kit and the system's own reader and writer.

#include "core/formats/CResGFF.h"
#include "kit/formats/Gff.h"

// Adds the fields of a tree to a struct, one after the other and depth first: the blocks of outer structs and
// lists then have to move while they grow.
void WriteTree(CResGFF& gff, const CResStruct& owner, const kit::GffStruct& tree);

// Asks a struct for every field that the tree has, with its label and type. Equals the tree when the struct
// holds the same. Fields that aren't found are left out.
kit::GffStruct ReadTree(const CResGFF& gff, const CResStruct& owner, const kit::GffStruct& tree);
