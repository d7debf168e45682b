/*
 * Runs the post-processing that works on nodes and on the whole model. PostProcessModel walks the
 * tree, and PostProcessDispatch sends each node to the InternalPostProcess of its kind, with the
 * pass telling it which work is due. Once the walk is done, the seams of skins are smoothed if
 * that is switched on, and the transition snaps are added. RestPoseOf supplies the poses that the
 * snaps are computed from.
 */
#include "engine/models/processing/PostProcess.h"

#include "engine/models/ModelDiagnostics.h"
#include "engine/models/ModelRegistry.h"
#include "engine/scene/rooms/RoomObjectNames.h"

#include <numbers>

namespace {

void PostProcessRoom(Model& room) {
    // The root is handled alone, so that each child's subtree can be given its own room object. A
    // child whose name is not that of an object passes null down.
    PostProcessModelRecursive(room.m_root, nullptr, &room, false);
    for (MdlNode* child : room.m_root->m_children) {
        const char* name = child->TranslateNodeName();
        const bool isObject = IsNonShadowedRoomGobName(name, room.m_name.c_str()) ||
                              IsShadowedRoomGobName(name, room.m_name.c_str());
        PostProcessModelRecursive(child, isObject ? child : nullptr, &room, true);
    }
}

// Returns the name that the model lacks, if any. The first snap of a node is the one that stays.
const char* AddSnap(Model& model, const char* fromName, const char* toName) {
    MdlNode* from = findnode(model.m_root, fromName);
    MdlNode* to = findnode(model.m_root, toName);
    if (!from || !to)
        return from ? toName : fromName;
    if (std::ranges::count(model.m_transitionSnaps, from, &TransitionSnap::from) == 0) {
        // The pose of `from` as seen from `to`: without rotations, (5, 0, 0) and (2, 0, 0) give
        // (3, 0, 0).
        const Pose relative = RestPoseOf(*to).Inverse() * RestPoseOf(*from);
        model.m_transitionSnaps.Add({from, to, relative.position, relative.orientation});
    }
    return nullptr;
}

void AddTransitionSnaps(Model& model) {
    for (const TransitionSnapRequest& request : g_ModelParsingFlags.m_transitionSnaps)
        if (const char* missing = AddSnap(model, request.from.c_str(), request.to.c_str()))
            ModelDiagnostic("Could not find transitionsnap node %s.", missing);
    // The model's own requests come first, so they win over inherited snaps from the same node.
    // Inherited ones are measured again on this model's nodes, and are skipped without a remark if
    // a node is lacking.
    if (model.m_supermodel)
        for (const TransitionSnap& snap : model.m_supermodel->m_transitionSnaps)
            AddSnap(model, snap.from->TranslateNodeName(), snap.to->TranslateNodeName());
}

} // namespace

// The model's name is borrowed, not copied, so this must not outlive it. A node without a model
// gets an empty one.
NodeNames::NodeNames(const MdlNode& owner)
    : node(owner.TranslateNodeName())
    , model(owner.GetModel() ? owner.GetModel()->m_name.c_str() : "") {}

Pose RestPoseOf(const MdlNode& node) {
    const Pose local{node.position, node.orientation};
    // The parent's pose goes on the left, so that its rotation also turns the child's offset. The
    // recursion ends at the node without a parent.
    return node.m_parent ? RestPoseOf(*node.m_parent) * local : local;
}

void PostProcessModel(Model* model) {
    if (model->IsBinary() || disablepostprocessing || !model->m_root)
        return;
    // The text has no keyword for it, and without one no animation would play.
    if (!model->m_animationRoot)
        model->m_animationRoot = model->m_root;

    if (model->HasFlag(ModelFlag::Room))
        PostProcessRoom(*model);
    else
        PostProcessModelRecursive(model->m_root, nullptr, model, true);
    // Seams join vertices of different meshes, so this starts from the root after the walk instead
    // of running per node.
    if (g_bTrimeshPerformancePostProcess)
        model->m_root->ProcessSkinSeams();
    AddTransitionSnaps(*model);
}

void PostProcessModelRecursive(MdlNode* node, MdlNode* roomObject, Model* model, bool recurse) {
    node->PostProcessDispatch(ModelPass, roomObject);
    const MdlNodeTriMesh* mesh = node->AsMdlNodeTriMesh();
    if (mesh && mesh->HasUVAnimInfo() && mesh->HasComponent(VertexComponent::TexCoord0))
        model->m_hasAnimatedUVs = true;
    if (recurse)
        for (MdlNode* child : node->m_children)
            PostProcessModelRecursive(child, roomObject, model, true);
}

// The exact type id decides. AABB nodes share the trimesh version, and kinds not listed get the
// one of MdlNode.
void MdlNode::PostProcessDispatch(int pass, MdlNode* roomObject) {
    switch (m_typeId) {
    case MDLNODE_LIGHT_ID:
        return AsMdlNodeLight()->InternalPostProcess(pass, roomObject);
    case MDLNODE_EMITTER_ID:
        return AsMdlNodeEmitter()->InternalPostProcess(pass, roomObject);
    case MDLNODE_TRIMESH_ID:
    case MDLNODE_AABB_ID:
        return AsMdlNodeTriMesh()->InternalPostProcess(pass, roomObject);
    case MDLNODE_SKIN_ID:
        return AsMdlNodeSkin()->InternalPostProcess(pass, roomObject);
    case MDLNODE_WEAPONTRAIL_ID:
        return AsMdlNodeWeaponTrail()->InternalPostProcess(pass, roomObject);
    case MDLNODE_CLOTH_ID:
        return AsMdlNodeCloth()->InternalPostProcess(pass, roomObject);
    case MDLNODE_DANGLYBONE_ID:
        return AsMdlNodeDanglyBone()->InternalPostProcess(pass, roomObject);
    default:
        return InternalPostProcess(pass, roomObject);
    }
}

void MdlNode::InternalPostProcess(int pass, MdlNode*) {
    // A distance that was set explicitly stays. The search waits for the model pass.
    if (const Model* model = GetModel(); model && pass == ModelPass && maxanimdistance == UnsetAnimDistance)
        maxanimdistance = RecursiveGetMaxAnimDistance(model->m_supermodel, this);
}

// Climbs the chain of supermodels through nodes of the same name. If the node and its namesake are
// unset but the next supermodel's has 30, the result is 30. The climb stops at the first
// supermodel that lacks the name, even if one further up has it.
float MdlNode::RecursiveGetMaxAnimDistance(Model* supermodel, MdlNode* node) {
    MdlNode* namesake = supermodel ? FindMdlNode(supermodel->m_root, node->TranslateNodeName()) : nullptr;
    if (!namesake)
        return node->maxanimdistance;
    if (namesake->maxanimdistance != UnsetAnimDistance)
        return namesake->maxanimdistance;
    return RecursiveGetMaxAnimDistance(supermodel->m_supermodel, namesake);
}

void MdlNodeLight::InternalPostProcess(int pass, MdlNode* roomObject) {
    MdlNode::InternalPostProcess(pass, roomObject);
    if (pass == NodePass)
        LoadTextures();
}

void MdlNodeEmitter::InternalPostProcess(int pass, MdlNode* roomObject) {
    // Particles leave the model's own bounds.
    constexpr float SmallestModelRadius = 40;
    MdlNode::InternalPostProcess(pass, roomObject);
    // The radius is only ever raised: 25 becomes 40, while 60 stays.
    if (Model* model = GetModel(); model && pass == NodePass)
        model->radius = std::max(model->radius, SmallestModelRadius);
}

void MdlNodeDanglyBone::InternalPostProcess(int pass, MdlNode* roomObject) {
    MdlNode::InternalPostProcess(pass, roomObject);
    // The conversion below must run once, as it replaces the angle in degrees by its cosine; a
    // second run would read that cosine as degrees.
    if (pass != NodePass)
        return;
    // Kept in a local because the sine needs the angle after the field is overwritten. For 60
    // degrees and a length of 2, the fields become 0.5 and about 1.73.
    const float angle = m_fConstraintAngle * (std::numbers::pi_v<float> / 180);
    // A mass of 0 gives an inverse of 0 instead of a division by zero.
    m_inverseMass = m_fMass == 0 ? 0 : 1 / m_fMass;
    m_fConstraintAngle = std::cos(angle);
    m_constraintSine = std::sin(angle) * m_fLength;
}
