#pragma once

// Post-processing turns the lists of a model text into what a binary model carries ready-made: welded
// vertices, indices, planes, bounds, tangents, bone palettes and the tables of cloth.
//
// The first pass takes one node, as soon as its block ends. The second takes the whole model and does what
// needs other nodes. A mesh whose lists don't fit together is left without vertices, and reading goes on.

#include "engine/models/ModelNodes.h"
#include "engine/objects/Pose.h"

inline constexpr int NodePass = 0;
inline constexpr int ModelPass = 1;

// While it is set, the text parser reads little more than the tree and what names other resources.
inline bool disablepostprocessing = false;

// Whether faces are ordered for the vertex cache, and normals are averaged across the seams of skins.
inline bool g_bTrimeshPerformancePostProcess = true;

// The second pass. It leaves a model from a binary file alone.
void PostProcessModel(Model* model);

// The second pass for a node and, if asked for, all below it. In a room, the bones of a skin are those of the
// room object that holds it.
void PostProcessModelRecursive(MdlNode* node, MdlNode* roomObject, Model* model, bool recurse);

// Where the node rests in its model. Scales don't count.
Pose RestPoseOf(const MdlNode& node);

// The names by which remarks quote a node.
struct NodeNames {
    explicit NodeNames(const MdlNode& owner);

    const char* node;
    const char* model;
};
