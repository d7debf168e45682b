// The fields that every node has in the model text, and those of the small kinds. Each kind tries its own
// keywords and then hands the line to the kind that it builds on.

#include "engine/models/processing/PostProcess.h"
#include "engine/models/text/ModelText.h"
#include "platform/text/Ascii.h"

namespace {

// Counts the steps up to a node without a parent: a root gives 0, its child 1, its grandchild 2.
// The node must not be null, as its parent is read at once.
int DepthOf(const MdlNode* node) {
    int depth = 0;
    while ((node = node->m_parent))
        ++depth;
    return depth;
}

// The node has no children yet. It is left without a place when its parent is unknown, and when it wants to
// be a second root.
void PlaceInTree(MdlNode& node, const std::string& parentName) {
    // A reference to the tree's own pointer, so the assignments below change the root for the
    // whole tree.
    MdlNode*& root = node.m_tree->m_root;
    // A node may be placed a second time, so its old place is given up first. If it stayed the
    // root, the search below could find the node itself and hang it below itself, and DepthOf
    // would then go round forever.
    if (root == &node)
        root = nullptr;
    // The parent link is cleared as the old parent drops the node from its list, so an unplaced
    // node keeps no link in either direction.
    if (node.m_parent)
        std::exchange(node.m_parent, nullptr)->m_children.Remove(&node);

    if (EqualsIgnoringCase(parentName, "NULL")) {
        if (!root)
            root = &node;
        // Ends here even when the root's place is taken, so that NULL isn't looked up as the name
        // of a node.
        return;
    }
    // The search starts at the root, so a parent must have been placed before its children name
    // it: the order of the nodes in the text matters.
    MdlNode* parent = FindMdlNode(root, parentName.c_str());
    // The node would lie one level below its parent, and the deepest level allowed is MaxDepth -
    // 1. Were MaxDepth 4, a parent at depth 2 would take the child and one at depth 3 would not.
    if (parent && DepthOf(parent) + 1 < MdlNode::MaxDepth)
        parent->AddChild(&node);
}

} // namespace

// Picks the reader by the stored type id and calls it on the matching kind, so a new kind needs a
// case here before its own keywords are read.
void MdlNode::ParseFieldDispatch(char* line) {
    switch (m_typeId) {
    // These kinds have no keywords of their own here, so the reader of the common fields gets the
    // line directly.
    case MDLNODE_BASE_ID:
    case MDLNODE_CAMERA_ID:
    case MDLNODE_TRIGGER_ID:
        return InternalParseField(line);
    case MDLNODE_LIGHT_ID:
        return AsMdlNodeLight()->InternalParseField(line);
    case MDLNODE_EMITTER_ID:
        return AsMdlNodeEmitter()->InternalParseField(line);
    case MDLNODE_REFERENCE_ID:
        return AsMdlNodeReference()->InternalParseField(line);
    case MDLNODE_TRIMESH_ID:
        return AsMdlNodeTriMesh()->InternalParseField(line);
    case MDLNODE_SKIN_ID:
        return AsMdlNodeSkin()->InternalParseField(line);
    case MDLNODE_AABB_ID:
        return AsMdlNodeAABB()->InternalParseField(line);
    case MDLNODE_WEAPONTRAIL_ID:
        return AsMdlNodeWeaponTrail()->InternalParseField(line);
    case MDLNODE_GOB_ID:
        return AsMdlNodeGob()->InternalParseField(line);
    case MDLNODE_CLOTH_ID:
        return AsMdlNodeCloth()->InternalParseField(line);
    case MDLNODE_COLLISIONSPHERE_ID:
        return AsMdlNodeCollisionSphere()->InternalParseField(line);
    case MDLNODE_COLLISIONCAPSULE_ID:
        return AsMdlNodeCollisionCapsule()->InternalParseField(line);
    case MDLNODE_COLLISIONLOZENGE_ID:
        return AsMdlNodeCollisionLozenge()->InternalParseField(line);
    case MDLNODE_DANGLYBONE_ID:
        return AsMdlNodeDanglyBone()->InternalParseField(line);
    case MDLNODE_ANIM_ID:
        return AsMdlNodeAnim()->InternalParseField(line);
    // The line of an unknown kind is dropped whole, a parent line included, so it gives the node
    // no place.
    default:
        return;
    }
}

void MdlNode::InternalParseField(char* line) {
    // With disablepostprocessing set, these fields keep the values they had.
    if (!disablepostprocessing) {
        ParseKeyword(line, "position", position);
        ParseKeyword(line, "orientation", orientation);
        ParseKeyword(line, "scale", scale);
        ParseKeyword(line, "maxanimdistance", maxanimdistance);
    }
    // Stands outside the check above, so the tree is built from the parent lines even when the
    // other fields are skipped.
    if (const char* text = AfterPrefix(line, "parent"))
        PlaceInTree(*this, std::string(NextWord(text)));
}

// The line is offered to each keyword in turn and then to MdlNode, with no early exit after a
// match.
void MdlNodeLight::InternalParseField(char* line) {
    if (!disablepostprocessing) {
        ParseKeyword(line, "ambientonly", ambientonly);
        ParseKeyword(line, "shadow", shadow);
        ParseKeyword(line, "nAffectType", nAffectType);
        ParseKeyword(line, "lightpriority", lightpriority);
        ParseKeyword(line, "flarehitcheck", flarehitcheck);
        ParseKeyword(line, "texturenames", texturenames);
        ParseKeyword(line, "flaresizes", flaresizes);
        ParseKeyword(line, "flarepositions", flarepositions);
        ParseKeyword(line, "flarecolorshifts", flarecolorshifts);
        ParseKeyword(line, "flareradius", flareradius);
        ParseKeyword(line, "fadingLight", fadingLight);
        ParseKeyword(line, "nSceneAmbientOnly", nSceneAmbientOnly);
        ParseKeyword(line, "color", color);
        ParseKeyword(line, "shadowcolor", shadowcolor);
        ParseKeyword(line, "rimlightColor", rimlightColor);
        ParseKeyword(line, "radius", radius);
        ParseKeyword(line, "shadowradius", shadowradius);
        ParseKeyword(line, "verticaldisplacement", verticaldisplacement);
        ParseKeyword(line, "multiplier", multiplier);
        ParseKeyword(line, "shadowfadestart", shadowfadestart);
        ParseKeyword(line, "shadowfadeend", shadowfadeend);
        ParseKeyword(line, "shadowalpha", shadowalpha);
    }
    // Outside the check, so that a light still gets its parent when its own fields are skipped.
    MdlNode::InternalParseField(line);
}

void MdlNodeReference::InternalParseField(char* line) {
    if (!disablepostprocessing) {
        ParseName(line, "refModel", refModel);
        ParseKeyword(line, "reattachable", reattachable);
        ParseName(line, "m_sStartAnimation", m_sStartAnimation);
        ParseKeyword(line, "m_fRandomSpeed", m_fRandomSpeed);
        ParseKeyword(line, "m_fRandomStartTime", m_fRandomStartTime);
        ParseKeyword(line, "m_fScale", m_fScale);
        ParseName(line, "m_sLightmapPrefix", m_sLightmapPrefix);
    }
    MdlNode::InternalParseField(line);
}

void MdlNodeGob::InternalParseField(char* line) {
    if (!disablepostprocessing) {
        ParseKeyword(line, "m_bMoveGob", m_bMoveGob);
        ParseKeyword(line, "m_bBillBoardGob", m_bBillBoardGob);
        ParseKeyword(line, "m_vBillBoardAxis", m_vBillBoardAxis);
        ParseKeyword(line, "m_fFrictionMultiplier", m_fFrictionMultiplier);
        ParseKeyword(line, "m_fAccuracyMultiplier", m_fAccuracyMultiplier);
        ParseKeyword(line, "m_fGravityMultiplier", m_fGravityMultiplier);
    }
    MdlNode::InternalParseField(line);
}

// Holds what the capsule and the lozenge share, so a keyword added here is read for both.
void MdlNodeCollision::InternalParseField(char* line) {
    if (!disablepostprocessing) {
        ParseKeyword(line, "m_vPointA", m_vPointA);
        ParseKeyword(line, "m_fRadius", m_fRadius);
        ParseKeyword(line, "m_fClothRadius", m_fClothRadius);
        ParseKeyword(line, "collidewithroomsonly", collidewithroomsonly);
        ParseKeyword(line, "blocklensflares", blocklensflares);
    }
    MdlNode::InternalParseField(line);
}

void MdlNodeCollisionCapsule::InternalParseField(char* line) {
    // Just the second point is read here; m_vPointA and the radius are left to MdlNodeCollision.
    if (!disablepostprocessing)
        ParseKeyword(line, "m_vPointB", m_vPointB);
    MdlNodeCollision::InternalParseField(line);
}

void MdlNodeCollisionLozenge::InternalParseField(char* line) {
    if (!disablepostprocessing) {
        ParseKeyword(line, "m_vPointB", m_vPointB);
        ParseKeyword(line, "m_vPointC", m_vPointC);
    }
    MdlNodeCollision::InternalParseField(line);
}

// Builds on MdlNode and not on MdlNodeCollision, so m_fRadius has to be read here.
void MdlNodeDanglyBone::InternalParseField(char* line) {
    if (!disablepostprocessing) {
        ParseKeyword(line, "m_fLength", m_fLength);
        ParseKeyword(line, "m_fMass", m_fMass);
        ParseKeyword(line, "m_fRadius", m_fRadius);
        ParseKeyword(line, "m_fDampening", m_fDampening);
        ParseKeyword(line, "m_fConstraintAngle", m_fConstraintAngle);
        ParseKeyword(line, "m_fDampeningVariance", m_fDampeningVariance);
        ParseKeyword(line, "m_bLocalCollisions", m_bLocalCollisions);
        ParseKeyword(line, "m_vLocalGravity", m_vLocalGravity);
        ParseKeyword(line, "m_vGlobalGravity", m_vGlobalGravity);
        ParseKeyword(line, "m_lCollisionVolumes", m_lCollisionVolumes);
    }
    // Runs after each line, whatever its keyword and also with disablepostprocessing set. Were
    // MinimumLength 0.1, a length of 0 would become 0.1 and one of 0.5 would stay.
    m_fLength = std::max(m_fLength, MinimumLength);
    MdlNode::InternalParseField(line);
}
