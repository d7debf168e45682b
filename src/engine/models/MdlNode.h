#pragma once

// The node of a model or an animation, and the tests for its kinds (ModelNodes.h includes them all).
//
// A node belongs to its parent, the root to its tree. Members without a prefix are named after their keywords
// in the model text. What the loader lets through can be trusted: names, indices and ranges lie inside what
// they point into, numbers are finite, and no tree is deeper than MaxDepth.

#include "core/base/List.h"
#include "core/base/TightList.h"
#include "core/math/Quaternion.h"

#include <cstdint>

class MaxTree;
class MdlNodeAABB;
class MdlNodeAnim;
class MdlNodeCamera;
class MdlNodeCloth;
class MdlNodeCollision;
class MdlNodeCollisionCapsule;
class MdlNodeCollisionLozenge;
class MdlNodeCollisionSphere;
class MdlNodeDanglyBone;
class MdlNodeEmitter;
class MdlNodeGob;
class MdlNodeLight;
class MdlNodeReference;
class MdlNodeSkin;
class MdlNodeTriMesh;
class MdlNodeWeaponTrail;
class Model;
class Part;
struct ControllerStores;

// Nodes alive.
extern int32_t countnode;
extern int32_t countmodelnodes;

class MdlNode {
public:
    // A kind's id holds the bits of the kind that it builds on.
    static constexpr uint32_t MDLNODE_BASE_ID = 0x1;
    static constexpr uint32_t MDLNODE_LIGHT_ID = 0x3;
    static constexpr uint32_t MDLNODE_EMITTER_ID = 0x5;
    static constexpr uint32_t MDLNODE_CAMERA_ID = 0x9;
    static constexpr uint32_t MDLNODE_REFERENCE_ID = 0x11;
    static constexpr uint32_t MDLNODE_TRIMESH_ID = 0x21;
    static constexpr uint32_t MDLNODE_SKIN_ID = 0x61;
    static constexpr uint32_t MDLNODE_AABB_ID = 0x221;
    static constexpr uint32_t MDLNODE_TRIGGER_ID = 0x401;
    static constexpr uint32_t MDLNODE_WEAPONTRAIL_ID = 0x821;
    static constexpr uint32_t MDLNODE_GOB_ID = 0x1001;
    static constexpr uint32_t MDLNODE_COLLISION_ID = 0x2001;
    static constexpr uint32_t MDLNODE_CLOTH_ID = 0x4021;
    static constexpr uint32_t MDLNODE_COLLISIONSPHERE_ID = 0x6001;
    static constexpr uint32_t MDLNODE_COLLISIONCAPSULE_ID = 0xA001;
    static constexpr uint32_t MDLNODE_DANGLYBONE_ID = 0x20001;
    static constexpr uint32_t MDLNODE_COLLISIONLOZENGE_ID = 0x22001;
    static constexpr uint32_t MDLNODE_ANIM_ID = 0x40001;

    // What a file's unknown kind becomes: it passes no test and makes no part.
    static constexpr uint32_t UnknownTypeId = 0x80000001;

    static constexpr float UnsetAnimDistance = 1e10f;
    static constexpr int MaxDepth = 256;

    MdlNode()
        : MdlNode(MDLNODE_BASE_ID) {}
    virtual ~MdlNode();

    MdlNode(const MdlNode&) = delete;
    MdlNode& operator=(const MdlNode&) = delete;

    bool IsOfKind(uint32_t id) const { return (m_typeId & id) == id; }
    bool IsMdlNodeLight() const { return IsOfKind(MDLNODE_LIGHT_ID); }
    bool IsMdlNodeEmitter() const { return IsOfKind(MDLNODE_EMITTER_ID); }
    bool IsMdlNodeCamera() const { return IsOfKind(MDLNODE_CAMERA_ID); }
    bool IsMdlNodeReference() const { return IsOfKind(MDLNODE_REFERENCE_ID); }
    bool IsMdlNodeTriMesh() const { return IsOfKind(MDLNODE_TRIMESH_ID); }
    bool IsMdlNodeSkin() const { return IsOfKind(MDLNODE_SKIN_ID); }
    bool IsMdlNodeAABB() const { return IsOfKind(MDLNODE_AABB_ID); }
    bool IsMdlNodeWeaponTrail() const { return IsOfKind(MDLNODE_WEAPONTRAIL_ID); }
    bool IsMdlNodeGob() const { return IsOfKind(MDLNODE_GOB_ID); }
    bool IsMdlNodeCollision() const { return IsOfKind(MDLNODE_COLLISION_ID); }
    bool IsMdlNodeCloth() const { return IsOfKind(MDLNODE_CLOTH_ID); }
    bool IsMdlNodeCollisionSphere() const { return IsOfKind(MDLNODE_COLLISIONSPHERE_ID); }
    bool IsMdlNodeCollisionCapsule() const { return IsOfKind(MDLNODE_COLLISIONCAPSULE_ID); }
    bool IsMdlNodeCollisionLozenge() const { return IsOfKind(MDLNODE_COLLISIONLOZENGE_ID); }
    bool IsMdlNodeAnim() const { return IsOfKind(MDLNODE_ANIM_ID); }

    // The id of a lozenge holds these bits too, so a lozenge passes this test. The downcast refuses it.
    bool IsMdlNodeDanglyBone() const { return IsOfKind(MDLNODE_DANGLYBONE_ID); }

    // Null for a node of another kind.
    MdlNodeLight* AsMdlNodeLight();
    MdlNodeEmitter* AsMdlNodeEmitter();
    MdlNodeCamera* AsMdlNodeCamera();
    MdlNodeReference* AsMdlNodeReference();
    MdlNodeTriMesh* AsMdlNodeTriMesh();
    MdlNodeSkin* AsMdlNodeSkin();
    MdlNodeAABB* AsMdlNodeAABB();
    MdlNodeWeaponTrail* AsMdlNodeWeaponTrail();
    MdlNodeGob* AsMdlNodeGob();
    MdlNodeCollision* AsMdlNodeCollision();
    MdlNodeCloth* AsMdlNodeCloth();
    MdlNodeCollisionSphere* AsMdlNodeCollisionSphere();
    MdlNodeCollisionCapsule* AsMdlNodeCollisionCapsule();
    MdlNodeCollisionLozenge* AsMdlNodeCollisionLozenge();
    MdlNodeDanglyBone* AsMdlNodeDanglyBone();
    MdlNodeAnim* AsMdlNodeAnim();

    // The node's model or, in an animation, the animation's model. It may be null.
    Model* GetModel() const;

    // Empty for a node without a model.
    const char* TranslateNodeName() const;

    // Appends the child, which then belongs to this node and to this node's tree.
    void AddChild(MdlNode* child);

    // The caller's new part for this node alone. Triggers, plain collision nodes and unknown kinds make none.
    Part* CreateInstanceDispatch();

    // The model text (text/) and its post-processing (processing/).
    void ParseFieldDispatch(char* line);
    void InternalParseField(char* line);
    static void InternalParseControl(char* line, ControllerStores stores);
    void PostProcessDispatch(int pass, MdlNode* roomObject);
    void InternalPostProcess(int pass, MdlNode* roomObject);
    static float RecursiveGetMaxAnimDistance(Model* supermodel, MdlNode* node);
    void ProcessSkinSeams();
    int CreateSkinNodeList(List<MdlNodeTriMesh*>& meshes);
    static bool ProcessExternalSkinSeams(const List<MdlNodeTriMesh*>& stumpMeshes, const Vector& seamPosition,
                                         const Quaternion& seamOrientation, const Vector& point,
                                         Vector& normal, bool stumpNodeFound);

    const uint32_t m_typeId;
    int16_t m_nodeNumber = 0; // An animation's node drives the model node of the same number.
    int16_t m_nameIndex = 0;
    MaxTree* m_tree = nullptr;
    MdlNode* m_parent = nullptr;
    Vector position{};
    Quaternion orientation;
    TightList<MdlNode*> m_children;
    float scale = 1;
    float maxanimdistance = UnsetAnimDistance;

protected:
    friend class PointerMap;

    explicit MdlNode(uint32_t typeId);
};

// The first node of that name in any case, depth first from and including the given one, which may be null.
MdlNode* FindMdlNode(MdlNode* node, const char* name);
inline MdlNode* findnode(MdlNode* node, const char* name) {
    return FindMdlNode(node, name);
}

// Appends the node and then, depth first, all its descendants.
void MakeInlineNodeList(MdlNode* node, List<MdlNode*>& nodes);
