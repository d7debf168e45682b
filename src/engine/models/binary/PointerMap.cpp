/*
 * Builds a model's trees of nodes, its animations and its transition snaps from the records of an
 * image. CreateModel reads the model's record, then follows the links in it: first the model's own
 * nodes, then the snaps, then the animations. The map from offsets to nodes ties these steps
 * together, since it resolves links and keeps a record from becoming two nodes. Faults gather in
 * the image and are judged near the end, before buffers are filled and textures and materials are
 * asked for.
 */
#include "engine/models/binary/PointerMap.h"

#include "engine/materials/MaterialLibrary.h"
#include "engine/models/ModelDiagnostics.h"

namespace {

// These are sizes in the file, not those of the classes in memory. Each bounds a record and must
// cover the fields read from it, skipped ones included.
constexpr size_t ModelSize = 220;
constexpr size_t AnimationSize = 140;
constexpr size_t EventSize = 40;
constexpr size_t SnapSize = 36;
constexpr size_t BaseNodeSize = 60;
constexpr size_t LinkSize = 4;

} // namespace

// The fields are read strictly in file order, so each Skip stands for bytes that must be passed
// for the next field to be right. Null means a fault, whose text the image holds.
std::unique_ptr<Model> PointerMap::CreateModel() {
    std::unique_ptr<Model> model(new Model);
    m_model = model.get();

    StoredRecord in(m_image, 0, ModelSize);
    const int32_t root = ReadTree(in, *model);
    List<int32_t> animations;
    in.Read(model->m_flags, model->m_fog);
    in.Skip(1 + sizeof(int32_t)); // Padding and the reference count.
    in.Read(animations);
    in.Skip(LinkSize); // The supermodel, which is found by name.
    in.Read(model->bmin, model->bmax, model->radius, model->m_defaultShadowMode, model->m_animationScale,
            model->m_supermodelName);
    // It stays an offset for now, as no node exists yet to look it up among.
    const auto animationRoot = in.Get<int32_t>();
    in.Read(m_vertexDataOffset);
    in.Skip(3 * LinkSize); // What exists only in a running game.
    in.Read(model->m_nodeNames, model->m_hasAnimatedUVs);
    in.Skip(3);

    // The names must have been read by now, because each node's name index is checked against
    // their count.
    model->m_root = CreateRoot(root, *model);
    // Counted before the animations add their own nodes to the same map, which would make the
    // limit for bone maps too high.
    const int nodeCount = static_cast<int>(m_nodes.size());
    // A file may name none, or a node outside the tree, which nothing can be matched with.
    const auto found = m_nodes.find(animationRoot);
    model->m_animationRoot = found != m_nodes.end() ? found->second : model->m_root;
    // The list's place is the next field of the record, and its links may lead only to the model's
    // nodes, so this comes before the animations.
    CreateTransitionSnaps(in);
    for (const int32_t animation : animations)
        CreateAnimation(animation);

    for (const auto& [offset, node] : m_nodes)
        if (const MdlNodeSkin* skin = node->AsMdlNodeSkin())
            m_image.Require(skin->m_boneMap.count <= nodeCount,
                            "A skin has more bones than the model has nodes.");

    // After a fault the pools aren't filled at all, since the counts and links of the meshes may
    // then be zeros or nonsense.
    if (!m_image.Ok() || !m_image.Require(FillPools(*model, m_meshes), "There is no room for its vertices."))
        return nullptr;
    LoadResources();
    return model;
}

// Reads the part that the records of models and animations share, and leaves `in` at the first
// field of their own. The root is returned as an offset, because its node can be made only when
// the rest of the record is known.
int32_t PointerMap::ReadTree(StoredRecord& in, MaxTree& tree) {
    in.Skip(2 * LinkSize); // Two callbacks.
    in.Read(tree.m_name);
    const auto root = in.Get<int32_t>();
    in.Read(tree.m_nodeCount);
    in.Skip(2 * StoredRecord::ListSize + LinkSize); // What exists only in a running game.
    // A wrong link could lead to a record of the other kind, whose fields would then be misread.
    m_image.Require(in.Get<uint8_t>() == tree.GetType(),
                    "A model or an animation is marked as something else.");
    in.Skip(3);
    tree.m_kind |= MaxTree::BinaryBit;
    return root;
}

// An animation is a tree of its own with nodes of its own, which go into the same map as the
// model's. A root that the map already holds is therefore refused by CreateRoot.
void PointerMap::CreateAnimation(int32_t offset) {
    if (!m_image.Ok())
        return;
    auto animation = std::make_unique<Animation>("", m_model);
    StoredRecord in(m_image, offset, AnimationSize);
    const int32_t root = ReadTree(in, *animation);
    in.Read(animation->length, animation->transtime, animation->isGobAnimation, animation->sensitive,
            animation->animroot);
    in.Skip(2);
    in.ReadList(animation->m_events, EventSize, [](StoredRecord& event, AnimationEventKey& key) {
        event.Read(key.time, key.name, key.value);
    });
    // Events may be stored out of order. A stable sort keeps those with equal times in the order
    // of the file.
    std::ranges::stable_sort(animation->m_events, {}, &AnimationEventKey::time);

    animation->m_root = CreateRoot(root, *animation);
    animation->UpdateFootprint(1);
    m_model->m_animations.Add(std::move(animation));
}

void PointerMap::CreateTransitionSnaps(StoredRecord& in) {
    in.ReadList(m_model->m_transitionSnaps, SnapSize, [this](StoredRecord& stored, TransitionSnap& snap) {
        // The two links are read by separate statements because `from` is stored before `to`.
        snap.from = FindModelNode(stored.Get<int32_t>());
        snap.to = FindModelNode(stored.Get<int32_t>());
        stored.Read(snap.position, snap.orientation);
    });
}

// It comes last, so that a model that is refused has asked for nothing.
void PointerMap::LoadResources() {
    // The nodes are collected from the finished tree, so only the model's own nodes are visited,
    // not those of its animations.
    List<MdlNode*> nodes;
    MakeInlineNodeList(m_model->m_root, nodes);
    for (MdlNode* node : nodes) {
        if (MdlNodeLight* light = node->AsMdlNodeLight())
            light->LoadTextures();
        MdlNodeTriMesh* mesh = node->AsMdlNodeTriMesh();
        // Nodes without a mesh and meshes marked NoMaterial are passed over.
        if (mesh && mesh->materialID != MdlNodeTriMesh::NoMaterial)
            mesh->m_material = g_pMaterialLibrary->AddByID(nullptr, mesh->materialID);
    }
}

// A child that is missing from the result is merely left out, but a tree can't do without its
// root. If CreateMdlNode has already recorded a fault, that one is kept.
MdlNode* PointerMap::CreateRoot(int32_t offset, MaxTree& tree) {
    MdlNode* root = CreateMdlNode(offset, tree, nullptr, 0);
    m_image.Require(root, "A model or an animation has no root node of its own.");
    return root;
}

// A node's tree and parent are those through which it is reached, whatever its record says.
MdlNode* PointerMap::CreateMdlNode(int32_t offset, MaxTree& tree, MdlNode* parent, int depth) {
    // A node reached a second time gives null without a fault: it stays where it was first found,
    // and links that run in a circle come to an end. Offset 0 can't be a node, since the model's
    // own record lies there. The depth limit guards the stack against a long chain of children.
    if (m_nodes.contains(offset) || !m_image.Require(offset > 0, "A node is missing.") ||
        !m_image.Require(depth < MdlNode::MaxDepth, "Its nodes are nested too deeply."))
        return nullptr;

    // The record is read twice from its start: here for the fields of its kind, and below for
    // those that all nodes share.
    std::unique_ptr<MdlNode> node = CreateNodeOfKind(offset);
    StoredRecord in(m_image, offset, BaseNodeSize);
    // CreateNodeOfKind has already read the type.
    in.Skip(sizeof node->m_typeId);
    in.Read(node->m_nodeNumber, node->m_nameIndex);
    in.Skip(2 * LinkSize);
    in.Read(node->position, node->orientation);
    const StoredRecord::Place children = in.ArrayPlace();
    in.Read(node->scale, node->maxanimdistance);

    m_image.Require(node->m_nameIndex >= 0 && node->m_nameIndex < m_model->m_nodeNames.count,
                    "A node has no name.");
    // Until here the node is owned by the local pointer and absent from the map, so returning
    // deletes it and leaves no stale entry.
    if (!m_image.Require(!tree.AsAnimation() || node->IsMdlNodeAnim(), "An animation holds a model's node."))
        return nullptr;

    node->m_tree = &tree;
    node->m_parent = parent;
    // The node must be in the map before its children are made, or a descendant that links back to
    // it would be built as a new node.
    m_nodes[offset] = node.get();
    CreateChildren(*node, children, depth + 1);
    // The caller takes over the node, and puts it in its parent's list or makes it the root of the
    // tree.
    return node.release();
}

// The type is read alone first, because it decides how many bytes the record must have.
std::unique_ptr<MdlNode> PointerMap::CreateNodeOfKind(int32_t offset) {
    const auto typeId = StoredRecord(m_image, offset, sizeof(uint32_t)).Get<uint32_t>();
    const StoredKind* kind = FindKind(typeId);
    if (!kind) {
        ModelDiagnostic("CreateMdlNode: That mdl type (octal(%o)) is not supported.\n", typeId);
        // An unknown type is no fault. The node keeps its base fields and its children, so the
        // tree below it isn't lost.
        return std::unique_ptr<MdlNode>(new MdlNode(MdlNode::UnknownTypeId));
    }
    // This checks that the full record lies in the file, and then passes the shared part, so
    // `create` starts at the fields of its kind.
    StoredRecord in(m_image, offset, kind->size);
    in.Skip(BaseNodeSize);
    return (this->*kind->create)(in);
}

// Stops at the first fault, so a false count can't keep it going.
void PointerMap::CreateChildren(MdlNode& node, StoredRecord::Place place, int depth) {
    StoredRecord offsets(m_image, place.offset, LinkSize, place.count);
    // Children that give null are dropped, so the size of the list is known only after the loop.
    // Three links of which one repeats an earlier node make a list of two.
    std::vector<MdlNode*> children;
    for (int index = 0; index < place.count && m_image.Ok(); ++index)
        if (MdlNode* child = CreateMdlNode(offsets.Get<int32_t>(), *node.m_tree, &node, depth))
            children.push_back(child);
    node.m_children.allocate(static_cast<int>(children.size()));
    std::ranges::copy(children, node.m_children.begin());
}

// It is asked before any animation has nodes.
MdlNode* PointerMap::FindModelNode(int32_t offset) {
    const auto found = m_nodes.find(offset);
    return m_image.Require(found != m_nodes.end(), "A link leads to no node of the model.") ? found->second
                                                                                            : nullptr;
}

// The type must match an entry exactly; null means that there is none. A new kind needs its size
// in the file here, shared part included, as well as its function.
const PointerMap::StoredKind* PointerMap::FindKind(uint32_t typeId) {
    static constexpr StoredKind Kinds[] = {
        {MdlNode::MDLNODE_BASE_ID, BaseNodeSize, &PointerMap::Create<MdlNode>},
        {MdlNode::MDLNODE_CAMERA_ID, BaseNodeSize, &PointerMap::Create<MdlNodeCamera>},
        {MdlNode::MDLNODE_TRIGGER_ID, BaseNodeSize, &PointerMap::Create<MdlNodeTrigger>},
        {MdlNode::MDLNODE_LIGHT_ID, 216, &PointerMap::Create<MdlNodeLight>},
        {MdlNode::MDLNODE_EMITTER_ID, 488, &PointerMap::Create<MdlNodeEmitter>},
        {MdlNode::MDLNODE_REFERENCE_ID, 172, &PointerMap::Create<MdlNodeReference>},
        {MdlNode::MDLNODE_TRIMESH_ID, 288, &PointerMap::Create<MdlNodeTriMesh>},
        {MdlNode::MDLNODE_SKIN_ID, 448, &PointerMap::Create<MdlNodeSkin>},
        {MdlNode::MDLNODE_AABB_ID, 328, &PointerMap::Create<MdlNodeAABB>},
        {MdlNode::MDLNODE_WEAPONTRAIL_ID, 320, &PointerMap::Create<MdlNodeWeaponTrail>},
        {MdlNode::MDLNODE_CLOTH_ID, 424, &PointerMap::Create<MdlNodeCloth>},
        {MdlNode::MDLNODE_GOB_ID, 88, &PointerMap::Create<MdlNodeGob>},
        {MdlNode::MDLNODE_COLLISION_ID, 84, &PointerMap::Create<MdlNodeCollision>},
        {MdlNode::MDLNODE_COLLISIONSPHERE_ID, 84, &PointerMap::Create<MdlNodeCollisionSphere>},
        {MdlNode::MDLNODE_COLLISIONCAPSULE_ID, 96, &PointerMap::Create<MdlNodeCollisionCapsule>},
        {MdlNode::MDLNODE_COLLISIONLOZENGE_ID, 108, &PointerMap::Create<MdlNodeCollisionLozenge>},
        {MdlNode::MDLNODE_DANGLYBONE_ID, 132, &PointerMap::Create<MdlNodeDanglyBone>},
        {MdlNode::MDLNODE_ANIM_ID, 96, &PointerMap::Create<MdlNodeAnim>},
    };
    // The table is static, so the pointer stays valid after the return.
    const StoredKind* kind = std::ranges::find(Kinds, typeId, &StoredKind::typeId);
    return kind == std::end(Kinds) ? nullptr : kind;
}
