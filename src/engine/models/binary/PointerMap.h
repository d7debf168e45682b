#pragma once

// Rebuilds a model from its image, which holds the records of a 32-bit build with offsets for pointers.
//
// Every record becomes a native object, and is validated on the way: what comes out keeps the promises of the
// nodes' headers. One map serves one model. PointerMap.cpp has the trees, PointerMap_Nodes.cpp the small
// kinds of node, and PointerMap_Meshes.cpp the meshes.

#include "engine/models/ModelNodes.h"
#include "engine/models/binary/ModelImage.h"
#include "engine/models/binary/VertexConversion.h"

#include <unordered_map>

class PointerMap {
public:
    explicit PointerMap(ModelImage& image)
        : m_image(image) {}

    // The model is neither registered nor linked to its supermodel. Null when the image has a fault.
    std::unique_ptr<Model> CreateModel();

private:
    // A kind of node: the size of its record, and what makes the node from the fields behind the base record.
    struct StoredKind {
        uint32_t typeId;
        size_t size;
        std::unique_ptr<MdlNode> (PointerMap::*create)(StoredRecord& in);
    };
    static const StoredKind* FindKind(uint32_t typeId);

    // Returns the offset of the root node.
    int32_t ReadTree(StoredRecord& in, MaxTree& tree);
    void CreateAnimation(int32_t offset);
    void CreateTransitionSnaps(StoredRecord& in);
    void LoadResources();

    MdlNode* CreateRoot(int32_t offset, MaxTree& tree);
    // The caller owns the node with its subtree. Null after a fault, and for a record that is a node already.
    MdlNode* CreateMdlNode(int32_t offset, MaxTree& tree, MdlNode* parent, int depth);
    std::unique_ptr<MdlNode> CreateNodeOfKind(int32_t offset);
    void CreateChildren(MdlNode& node, StoredRecord::Place place, int depth);
    MdlNode* FindModelNode(int32_t offset);

    template <class Node>
    std::unique_ptr<MdlNode> Create(StoredRecord& in) {
        auto node = std::make_unique<Node>();
        ReadFields(in, *node);
        return node;
    }

    void ReadFields(StoredRecord&, MdlNode&) {}
    void ReadFields(StoredRecord& in, MdlNodeLight& light);
    void ReadFields(StoredRecord& in, MdlNodeEmitter& emitter);
    void ReadFields(StoredRecord& in, MdlNodeReference& reference);
    void ReadFields(StoredRecord& in, MdlNodeGob& gob);
    void ReadFields(StoredRecord& in, MdlNodeCollision& volume);
    void ReadFields(StoredRecord& in, MdlNodeCollisionCapsule& capsule);
    void ReadFields(StoredRecord& in, MdlNodeCollisionLozenge& lozenge);
    void ReadFields(StoredRecord& in, MdlNodeDanglyBone& bone);
    void ReadFields(StoredRecord& in, MdlNodeAnim& node);
    void CheckKeys(MdlNodeAnim& node);
    static void ReadColliders(StoredRecord& in, List<tmpCollider>& colliders);

    void ReadFields(StoredRecord& in, MdlNodeTriMesh& mesh);
    void ReadFields(StoredRecord& in, MdlNodeSkin& skin);
    void ReadFields(StoredRecord& in, MdlNodeAABB& mesh);
    void ReadFields(StoredRecord& in, MdlNodeWeaponTrail& trail);
    void ReadFields(StoredRecord& in, MdlNodeCloth& cloth);
    std::unique_ptr<AABB> CreateAABB(int32_t offset, int depth);

    ModelImage& m_image;
    Model* m_model = nullptr;
    int32_t m_vertexDataOffset = 0;
    std::unordered_map<int32_t, MdlNode*> m_nodes; // By the offsets of their records.
    std::vector<StoredMesh> m_meshes;              // Those that have vertices for the pools.
};
