#pragma once

// The loaded models by name, and the way to ask for one.
//
// Names are compared without case. The registry holds no references: a model is in it from its creation to
// its destruction, and whoever keeps one calls AddRef. Main thread only.

#include "core/base/List.h"
#include "core/math/Quaternion.h"

#include <cstdio>
#include <string>

class Animation;
class MaxTree;
class MdlNode;
class Model;

// Reads the model unless it is loaded. Null for no name, for "NULL", and for a missing or damaged file.
Model* FindModel(const char* name);

// The same from open files, which it closes. A model of the same name that is already loaded wins.
Model* LoadModel(FILE* modelFile, FILE* vertexFile, FILE* materialFile);

// These look among the loaded models only; `lo` and `hi` are both included.
Model* BinaryFindModel(const char* name);
Model* BinarySearchModel(const char* name, int lo, int hi);

void InsertModel(Model* model);
void BinaryInsertModel(Model* model, int lo, int hi);
void RemoveModel(Model* model);

// Sorted by name; equal names stand in the order of their registration.
const List<Model*>& Models();

// Deletes the models that were read but that nobody holds. IODispatcher::Clean calls it.
void DeleteUnreferencedModels();

struct TransitionSnapRequest {
    std::string from;
    std::string to;
};

// What the readers know of the model being read. Each load starts from a clear one and restores its caller's.
struct ModelParsingFlags {
    void Clear() { *this = {}; }
    void Copy(const ModelParsingFlags& other) { *this = other; }

    MaxTree* m_tree = nullptr;
    MdlNode* m_node = nullptr;
    std::string m_nodeName;
    std::string m_skinStumpModelName;
    std::string m_seamNodeName;
    std::string m_stumpSeamNodeName;
    Animation* m_animation = nullptr;
    bool m_mergeVertices = false;
    int32_t m_nodeSensitivity = -1;
    List<TransitionSnapRequest> m_transitionSnaps;
};

extern ModelParsingFlags g_ModelParsingFlags;
