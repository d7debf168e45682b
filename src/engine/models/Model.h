#pragma once

// Models and animations: the shared descriptions from which scene objects are made.
//
// A tree owns its nodes, a model its animations and its buffer pools, and `delete` frees all of it, whether
// the tree was read from a file or built in memory. Models are found by name (ModelRegistry.h) and live for
// as long as somebody holds a reference. Main thread only.

#include "core/base/List.h"
#include "core/math/Quaternion.h"
#include "engine/models/VertexLayout.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

class Animation;
class Gob;
class MdlNode;
class Model;

// Bytes held by the animations of all models that were read from binary files.
extern int32_t animationfootprint;

class MaxTree {
public:
    static constexpr uint8_t MAXTREE_BASE_ID = 1;
    static constexpr uint8_t MAXTREE_MODEL_ID = 2;
    static constexpr uint8_t MAXTREE_ANIMATION_ID = 5;
    static constexpr uint8_t BinaryBit = 0x80;
    static constexpr size_t MaxNameLength = 31;

    explicit MaxTree(std::string_view name);
    virtual ~MaxTree();

    MaxTree(const MaxTree&) = delete;
    MaxTree& operator=(const MaxTree&) = delete;

    uint8_t GetType() const { return m_kind & ~BinaryBit; }
    bool IsBinary() const { return m_kind & BinaryBit; }
    Model* AsModel();
    Animation* AsAnimation();

    // Hands a buffer pool to the tree, which deletes it when it dies.
    void AddToFreeTokenList(uint32_t pool) { m_freeTokens.Add(pool); }

    int InternalParseField(char* line);

    // Takes one line of model text. A node block reads its further lines from the current resource, and
    // throws the integer 0 when the node has no place in the tree.
    int (*m_parseField)(MaxTree* tree, char* line);

    std::string m_name;
    MdlNode* m_root = nullptr; // Owned; may be null.
    uint32_t m_nodeCount = 0;
    uint8_t m_kind = MAXTREE_BASE_ID;

protected:
    void DeleteNodes();

private:
    List<uint32_t> m_freeTokens;
};

int MaxTreeParseField(MaxTree* tree, char* line);
int ModelParseField(MaxTree* tree, char* line);
int AnimationParseField(MaxTree* tree, char* line);

struct AnimationEventKey {
    float time = 0;
    std::string name;
    int32_t value = 0;
};

// Its nodes are all MdlNodeAnim, and carry the numbers of the model nodes that they drive.
class Animation : public MaxTree {
public:
    explicit Animation(std::string_view name, Model* model = nullptr);

    int InternalParseField(char* line);

    // Adds (sign 1) or takes away (sign -1) its bytes in `animationfootprint`.
    void UpdateFootprint(int sign) const;

    float length = 1;
    float transtime = 0.25f;
    bool isGobAnimation = false;
    bool sensitive = false;
    std::string animroot;
    List<AnimationEventKey> m_events; // Sorted by time.
    Model* m_model;
};

// Where node `from` lies in the frame of node `to`.
struct TransitionSnap {
    MdlNode* from = nullptr;
    MdlNode* to = nullptr;
    Vector position{};
    Quaternion orientation;
};

enum class ModelFlag : uint16_t {
    Effect = 0x0001,
    NotHitByScene = 0x0002,
    Character = 0x0004,
    AlwaysAnimated = 0x0008,
    AlwaysVisible = 0x0020, // It also fades as characters do.
    AlwaysProcessed = 0x0040,
    AlsoNotHitByScene = 0x0080,
    Room = 0x0100,
    PointInRooms = 0x0400, // Its position stands for it in room tests.
    LitAsShadowedRoomObject = 0x0800,
    FirstBucket = 0x2000,
    Selector = 0x4000,
    LateTransparent = 0x8000,
};

class Model : public MaxTree {
public:
    // A pool can't have no bytes at all.
    static constexpr uint32_t EmptyPoolSize = 1;

    // An empty model, registered under its name, with a vertex pool of its own.
    explicit Model(std::string_view name);
    ~Model() override;

    // Each returns the new count; the last DelRef deletes the model. The argument only tells who holds it.
    int AddRef(Gob*) { return ++m_referenceCount; }
    int AddRef(Model*) { return ++m_referenceCount; }
    int DelRef(Gob*) { return Release(); }
    int DelRef(Model*) { return Release(); }

    bool HasFlag(ModelFlag flag) const { return m_flags & static_cast<uint16_t>(flag); }
    void SetFlag(ModelFlag flag) { m_flags |= static_cast<uint16_t>(flag); }

    // NoModelPool where no mesh has vertices.
    uint32_t GetPool(int stream, StreamUsage usage) const { return m_pools[stream][static_cast<int>(usage)]; }

    int InternalParseField(char* line);

    uint16_t m_flags = 0;
    bool m_fog = true;
    int32_t m_referenceCount = 0;
    List<std::unique_ptr<Animation>> m_animations;
    Model* m_supermodel = nullptr; // This model holds one reference on it.
    Vector bmin{-5, -5, -1};
    Vector bmax{5, 5, 10};
    float radius = 7;
    int32_t m_defaultShadowMode = 1;
    float m_animationScale = 1;
    std::string m_supermodelName;
    MdlNode* m_animationRoot = nullptr; // One of its own nodes; mostly the root.

    // The main pool of stream 0. A mesh's vertices may lie in another: ask MdlNodeTriMesh::GetStream.
    uint32_t m_vertexPool = NoModelPool;
    PerStreamAndUsage<uint32_t> m_pools;

    List<std::string> m_nodeNames;
    bool m_hasAnimatedUVs = false;
    List<TransitionSnap> m_transitionSnaps;

private:
    friend class PointerMap;

    // A model that a file fills: it is neither registered nor has a pool yet.
    Model();

    int Release();
};

inline Model* MaxTree::AsModel() {
    return GetType() == MAXTREE_MODEL_ID ? static_cast<Model*>(this) : nullptr;
}

inline Animation* MaxTree::AsAnimation() {
    return GetType() == MAXTREE_ANIMATION_ID ? static_cast<Animation*>(this) : nullptr;
}
