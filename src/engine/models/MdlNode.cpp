/*
 * Links nodes into trees, takes the trees down, and answers what kind a node is and which model it
 * belongs to. AddChild hands a child its parent and tree; through the tree GetModel reaches the
 * model, whose name list TranslateNodeName reads for FindMdlNode to compare. The downcasts rest on
 * the type id, which is fixed at construction. Two global counts rise and fall with each node.
 */
#include "engine/models/MdlNode.h"

#include "engine/models/ModelNodes.h"
#include "platform/text/Ascii.h"

int32_t countnode = 0;
int32_t countmodelnodes = 0;

MdlNode::MdlNode(uint32_t typeId)
    : m_typeId(typeId) {
    ++countnode;
    ++countmodelnodes;
}

// Deletes the whole subtree but leaves the parent's list alone, so a node that is deleted on its
// own must first be taken out of that list.
MdlNode::~MdlNode() {
    for (int child = m_children.count - 1; child >= 0; --child)
        delete m_children[child];
    --countnode;
    --countmodelnodes;
}

MdlNodeLight* MdlNode::AsMdlNodeLight() {
    return IsMdlNodeLight() ? static_cast<MdlNodeLight*>(this) : nullptr;
}

MdlNodeEmitter* MdlNode::AsMdlNodeEmitter() {
    return IsMdlNodeEmitter() ? static_cast<MdlNodeEmitter*>(this) : nullptr;
}

MdlNodeCamera* MdlNode::AsMdlNodeCamera() {
    return IsMdlNodeCamera() ? static_cast<MdlNodeCamera*>(this) : nullptr;
}

MdlNodeReference* MdlNode::AsMdlNodeReference() {
    return IsMdlNodeReference() ? static_cast<MdlNodeReference*>(this) : nullptr;
}

// Skin, AABB, weapon trail and cloth nodes pass as well, since their ids hold these bits: 0x61 &
// 0x21 is 0x21.
MdlNodeTriMesh* MdlNode::AsMdlNodeTriMesh() {
    return IsMdlNodeTriMesh() ? static_cast<MdlNodeTriMesh*>(this) : nullptr;
}

MdlNodeSkin* MdlNode::AsMdlNodeSkin() {
    return IsMdlNodeSkin() ? static_cast<MdlNodeSkin*>(this) : nullptr;
}

MdlNodeAABB* MdlNode::AsMdlNodeAABB() {
    return IsMdlNodeAABB() ? static_cast<MdlNodeAABB*>(this) : nullptr;
}

MdlNodeWeaponTrail* MdlNode::AsMdlNodeWeaponTrail() {
    return IsMdlNodeWeaponTrail() ? static_cast<MdlNodeWeaponTrail*>(this) : nullptr;
}

MdlNodeGob* MdlNode::AsMdlNodeGob() {
    return IsMdlNodeGob() ? static_cast<MdlNodeGob*>(this) : nullptr;
}

MdlNodeCollision* MdlNode::AsMdlNodeCollision() {
    return IsMdlNodeCollision() ? static_cast<MdlNodeCollision*>(this) : nullptr;
}

MdlNodeCloth* MdlNode::AsMdlNodeCloth() {
    return IsMdlNodeCloth() ? static_cast<MdlNodeCloth*>(this) : nullptr;
}

MdlNodeCollisionSphere* MdlNode::AsMdlNodeCollisionSphere() {
    return IsMdlNodeCollisionSphere() ? static_cast<MdlNodeCollisionSphere*>(this) : nullptr;
}

MdlNodeCollisionCapsule* MdlNode::AsMdlNodeCollisionCapsule() {
    return IsMdlNodeCollisionCapsule() ? static_cast<MdlNodeCollisionCapsule*>(this) : nullptr;
}

MdlNodeCollisionLozenge* MdlNode::AsMdlNodeCollisionLozenge() {
    return IsMdlNodeCollisionLozenge() ? static_cast<MdlNodeCollisionLozenge*>(this) : nullptr;
}

MdlNodeAnim* MdlNode::AsMdlNodeAnim() {
    return IsMdlNodeAnim() ? static_cast<MdlNodeAnim*>(this) : nullptr;
}

// Compares the whole id, because a lozenge's 0x22001 holds all bits of 0x20001, yet its class
// derives from MdlNodeCollision and the cast would be invalid.
MdlNodeDanglyBone* MdlNode::AsMdlNodeDanglyBone() {
    return m_typeId == MDLNODE_DANGLYBONE_ID ? static_cast<MdlNodeDanglyBone*>(this) : nullptr;
}

Model* MdlNode::GetModel() const {
    if (!m_tree)
        return nullptr;
    const Animation* animation = m_tree->AsAnimation();
    return animation ? animation->m_model : m_tree->AsModel();
}

// The result points into the model's name list, so it must not outlive the string there.
const char* MdlNode::TranslateNodeName() const {
    const Model* model = GetModel();
    if (!model || m_nameIndex < 0 || m_nameIndex >= model->m_nodeNames.count)
        return "";
    return model->m_nodeNames[m_nameIndex].c_str();
}

// Only the child itself gets the tree, not the nodes already below it, so attach a node before
// giving it children.
void MdlNode::AddChild(MdlNode* child) {
    child->m_parent = this;
    child->m_tree = m_tree;
    m_children.Add(child);
}

MdlNode* FindMdlNode(MdlNode* node, const char* name) {
    if (!node || EqualsIgnoringCase(node->TranslateNodeName(), name))
        return node;
    for (MdlNode* child : node->m_children)
        if (MdlNode* found = FindMdlNode(child, name))
            return found;
    return nullptr;
}

// Doesn't clear the list first. A node comes before its descendants: A with children B and D, and
// C below B, gives A, B, C, D.
void MakeInlineNodeList(MdlNode* node, List<MdlNode*>& nodes) {
    nodes.Add(node);
    for (MdlNode* child : node->m_children)
        MakeInlineNodeList(child, nodes);
}
