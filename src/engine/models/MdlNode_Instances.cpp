// Which kind of part each kind of node makes. An emitter chooses among the kinds in engine/particles.

#include "engine/animation/PartCloth.h"
#include "engine/animation/PartDanglyBone.h"
#include "engine/animation/PartWeaponTrail.h"
#include "engine/models/ModelNodes.h"
#include "engine/objects/PartAABB.h"
#include "engine/objects/PartCollision.h"
#include "engine/objects/PartKinds.h"
#include "engine/objects/PartLight.h"
#include "engine/objects/PartSkin.h"

namespace {

// The reset runs only after the constructor of Kind has finished, so it works on a complete part.
// Nothing here keeps the pointer; it passes straight to the caller.
template <class Kind>
Part* NewPartWithDefaults(MdlNode* node) {
    Part* part = new Kind(node);
    part->ResetDefaultValues();
    return part;
}

} // namespace

// The type id alone decides. A new kind of mesh node needs a case of its own, because an id that
// isn't listed gives null even if its class derives from MdlNodeTriMesh.
Part* MdlNode::CreateInstanceDispatch() {
    switch (m_typeId) {
    case MDLNODE_BASE_ID:
    case MDLNODE_ANIM_ID:
        return new Part(this);
    case MDLNODE_LIGHT_ID:
        return AsMdlNodeLight()->InternalCreateInstance();
    case MDLNODE_EMITTER_ID:
        return AsMdlNodeEmitter()->InternalCreateInstance();
    case MDLNODE_CAMERA_ID:
        return new PartCamera(this);
    case MDLNODE_REFERENCE_ID:
        return new PartReference(this);
    case MDLNODE_TRIMESH_ID:
        return AsMdlNodeTriMesh()->InternalCreateInstance();
    case MDLNODE_SKIN_ID:
        return AsMdlNodeSkin()->InternalCreateInstance();
    // A walk mesh has no InternalCreateInstance of its own, and the one it inherits would make a
    // PartTriMesh. Its part is therefore made here, without the call to ResetDefaultValues that
    // the other meshes get.
    case MDLNODE_AABB_ID:
        return new PartAABB(this);
    case MDLNODE_WEAPONTRAIL_ID:
        return AsMdlNodeWeaponTrail()->InternalCreateInstance();
    case MDLNODE_GOB_ID:
        return new PartGob(this);
    case MDLNODE_CLOTH_ID:
        return AsMdlNodeCloth()->InternalCreateInstance();
    case MDLNODE_COLLISIONSPHERE_ID:
        return new PartCollisionSphere(this);
    case MDLNODE_COLLISIONCAPSULE_ID:
        return new PartCollisionCapsule(this);
    case MDLNODE_COLLISIONLOZENGE_ID:
        return new PartCollisionLozenge(this);
    case MDLNODE_DANGLYBONE_ID:
        return AsMdlNodeDanglyBone()->InternalCreateInstance();
    // A failed allocation throws, so null from this branch means an id without a case, and callers
    // have to be ready for it.
    default:
        return nullptr;
    }
}

Part* MdlNodeLight::InternalCreateInstance() {
    return NewPartWithDefaults<PartLight>(this);
}

Part* MdlNodeTriMesh::InternalCreateInstance() {
    return NewPartWithDefaults<PartTriMesh>(this);
}

// Without this version a call on a skin would still compile, but would reach the inherited one and
// make a PartTriMesh.
Part* MdlNodeSkin::InternalCreateInstance() {
    return NewPartWithDefaults<PartSkin>(this);
}

Part* MdlNodeWeaponTrail::InternalCreateInstance() {
    return NewPartWithDefaults<PartWeaponTrail>(this);
}

// Each call makes another part for the same node. Parts of one cloth therefore share its
// description, which is why GetVertexBuffer tells the first taker from later ones.
Part* MdlNodeCloth::InternalCreateInstance() {
    return NewPartWithDefaults<PartCloth>(this);
}

Part* MdlNodeDanglyBone::InternalCreateInstance() {
    return NewPartWithDefaults<PartDanglyBone>(this);
}
