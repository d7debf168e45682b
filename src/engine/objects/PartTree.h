#pragma once

// Building, walking and searching trees of parts. Unless said otherwise a walk is depth first and visits a
// part before its children, names are compared without case, and a null tree is an empty one.

#include "engine/objects/Part.h"

#include <vector>

class CZypTexture;

// The caller owns the tree. A node that makes no part is left out with its subtree. CreateInstanceTree also
// post-processes the parts.
Part* CreateInstanceTreeR(MdlNode* root);
Part* CreateInstanceTree(MdlNode* root);

// The visitor must not add or remove parts.
template <class Visitor>
void ForEachPart(Part* root, Visitor&& visit) {
    if (!root)
        return;
    visit(root);
    for (Part* child : root->m_children)
        ForEachPart(child, visit);
}

// Visits the parts of one kind, named by its cast: ForEachPart(root, &Part::AsPartLight, ...).
template <class Kind, class Visitor>
void ForEachPart(Part* root, Kind* (Part::*as)(), Visitor&& visit) {
    ForEachPart(root, [&](Part* part) {
        if (Kind* kind = (part->*as)())
            visit(kind);
    });
}

std::vector<Part*> PartsBreadthFirst(Part* root);
Part* FindPart(Part* root, const char* name);

// These append to the list.
void MakeInlinePartList(Part* root, List<Part*>& parts);
void findalllightparts(Part* root, List<PartLight*>& lights);
void findalltrimeshparts(Part* root, List<PartTriMesh*>& meshes);
void findallclothparts(Part* root, List<PartCloth*>& cloths);
void findallcollisionparts(Part* root, List<PartCollision*>& volumes);

// Without `wholeChains` only the first bone of each chain is taken.
void findalldanglybones(Part* root, List<PartDanglyBone*>& bones, bool wholeChains);

// Gives every mesh that has a material a local one, and appends each of those once.
void findallmaterials(Part* root, List<CBaseMaterial*>& materials);

// Appends, once each, the meshes' first textures that have this name.
void GetAllNamedTextures(Part* root, List<CZypTexture*>& textures, const char* name);

// Only the parts of an object count as geometry or as transparent.
bool TreeHasGeometry(Part* root);
bool TreeHasTransparency(Part* root);

// `reason` may be null. Otherwise it gets a text that says what makes the part transparent.
bool PartHasTransparency(Part* part, char* reason, int size);

// Sets m_hasGeometry throughout the tree and returns the root's.
bool TreeSetGeometryFlags(Part* root);

void PartSetFog(Part* root, bool enabled);

// Returns the number of meshes whose texture was told.
int PartSetCanDownSample(Part* root, char canDownSample);

// Gives one mesh the lightmap whose name is its node's with the first letters replaced. `prefix` is a C
// string; the signature is the one that Part::ForEachDescendant wants.
void ChangePartTexturePrefix(Part* part, void* prefix);
