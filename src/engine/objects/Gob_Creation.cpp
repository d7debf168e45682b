/*
 * Turns a model into a finished object: the model's nodes are instanced as a tree of parts, the
 * parts are given their object, the object's lists are filled, and cloths and swinging bones are
 * tied to the parts they need. Reference nodes lead back into the same path, so creation is
 * recursive, and a shared stack of the models in progress stops a circle. The order of the
 * post-processing counts, since later steps read the lists and poses that earlier ones leave.
 */
#include "engine/objects/Gob.h"

#include "engine/animation/AnimRun.h"
#include "engine/animation/PartCloth.h"
#include "engine/animation/PartDanglyBone.h"
#include "engine/animation/PartWeaponTrail.h"
#include "engine/animation/Random.h"
#include "engine/backend/RenderSystem.h"
#include "engine/models/ModelNodes.h"
#include "engine/models/ModelRegistry.h"
#include "engine/objects/PartKinds.h"
#include "engine/objects/PartTree.h"
#include "platform/text/Ascii.h"

// From a model to a finished object, with the objects that its reference nodes stand for.

namespace {

// The models whose reference objects are being made, outermost first.
std::vector<const Model*> referringModels;

// Names are compared without regard to case. While A makes B, the stack is A, B when B's own nodes
// are handled, so a reference from B back to A is refused. A null entry matches nothing.
bool LeadsInACircle(const MdlNodeReference& reference) {
    return std::ranges::any_of(referringModels, [&](const Model* model) {
        return model && EqualsIgnoringCase(model->m_name, reference.refModel);
    });
}

void StartReferenceAnimation(Gob& object, const MdlNodeReference& node) {
    // With both random fields at zero the speed is exactly 1 and the start is 0, so copies of the
    // object run in step.
    const float speed = 1 + node.m_fRandomSpeed * RandomEitherWay();
    const float start = node.m_fRandomStartTime * RandomBelowOne();

    const char* name = node.m_sStartAnimation.empty() ? "default" : node.m_sStartAnimation.c_str();
    float length = 1;
    // The start is a share of the length: 0.25 of an animation of length 4 starts at 1. If the
    // lookup fails, the length goes back to 1, whatever the call left in it.
    if (!object.GetAnimationInfo(name, &length, nullptr))
        length = 1;
    object.PlayAnimation(name, speed, 0, start * length, DefaultTransition, nullptr);
}

// Adds to the list without clearing it. A name with no part, or whose part is no collision part,
// is skipped silently.
void FindColliders(Part* root, const List<tmpCollider>& names, List<PartCollision*>& colliders) {
    for (const tmpCollider& collider : names)
        if (Part* part = FindPart(root, collider.name.c_str()); part && part->AsPartCollision())
            colliders.Add(part->AsPartCollision());
}

} // namespace

CZypObject* NewCZypObject(const char* modelName, const char* objectName, FILE* mdl, FILE* mdx, FILE* extra) {
    // An open model file wins over the name, which is then not read at all.
    Model* const model = mdl ? LoadModel(mdl, mdx, extra) : FindModel(modelName);
    if (!model)
        return nullptr;

    auto* object = new Gob(objectName && *objectName ? objectName : model->m_name.c_str());
    object->m_model = model;
    model->AddRef(object);
    object->m_root = CreateInstanceTree(model->m_root);
    PostProcessGob(object);
    return object;
}

// Expects the model and root to be set. Filling the lists comes first, because the collision flag,
// the cloths and the bones all depend on it.
void PostProcessGob(Gob* object) {
    Part* const root = object->m_root;
    PostProcessPartTree(root, object, true);
    object->m_partGob = Gob::FindPartGob(root);
    if (object->m_model)
        object->m_shadowMode = static_cast<ShadowMode>(object->m_model->m_defaultShadowMode);
    object->SwitchObjectFlags(ObjectFlag::HasCollisionParts, object->m_collisionParts.count > 0);

    object->ProcessClothHookups();
    object->ProcessDanglyBones();
    // Bones are initialized only after ProcessDanglyBones has given them their colliders. The walk
    // covers everything below each listed bone.
    for (PartDanglyBone* chain : object->m_danglyBones)
        ForEachPart(chain, &Part::AsPartDanglyBone, [](PartDanglyBone* bone) { bone->Initialize(); });

    object->SwitchObjectFlags(ObjectFlag::HasGeometry, TreeHasGeometry(root));
    TreeSetGeometryFlags(root);
    Vector min, max;
    object->GetLooseBoundingBox(min, max);
    // The box is kept relative to the object: at x = 10, bounds of 9 to 12 are stored as -1 to 2.
    object->m_boundingBoxMin = min - object->m_position;
    object->m_boundingBoxMax = max - object->m_position;

    // The flag makes the next ISRDoPreRendering call ProcessGob, which works out the transparency.
    object->SetObjectFlags(ObjectFlag::TreeChanged);
    object->SetPositionFar(object->m_position);
    // A step of zero time comes before the cloths are moved, so that they start from where their
    // parts then are.
    object->Animate(0);
    for (PartCloth* cloth : object->m_clothParts)
        cloth->MoveToPart();
}

void PostProcessPartTree(Part* tree, Gob* object, bool full) {
    // This is a walk of its own, so that the whole tree knows its object before the first
    // OnGobCreated runs.
    ForEachPart(tree, [&](Part* part) { part->m_object = object; });
    ForEachPart(tree, [](Part* part) { part->OnGobCreated(); });
    // Append passes false here, so the parts of an appended tree don't enter these lists. Their
    // reference objects are made all the same.
    if (full) {
        ForEachPart(tree, &Part::AsPartWeaponTrail, [&](Part* trail) { object->m_weaponTrails.Add(trail); });
        object->m_weaponTrails.allocate(object->m_weaponTrails.count);
        findallclothparts(tree, object->m_clothParts);
        findalldanglybones(tree, object->m_danglyBones, false);
        findallcollisionparts(tree, object->m_collisionParts);
    }
    CreateReferenceObjects(object, tree);
    object->DoIDEvent(ZyphraEvent::PartTreeProcessed, nullptr);
}

void Gob::ProcessClothHookups() {
    for (PartCloth* cloth : m_clothParts) {
        const MdlNodeCloth& node = cloth->ClothNode();
        FindColliders(m_root, node.collisionvolumes, cloth->m_lstColliders);
        // A pin whose node has no part in the tree is left out, and its vertex gets no constraint
        // from it.
        for (const MdlNodeCloth::tmpHardConstraint& pin : node.attachments)
            if (Part* part = FindPart(m_root, pin.nodeName.c_str()))
                cloth->m_lstHardConstraints.Add({pin.vertex, pin.offset, part});
    }
}

void Gob::ProcessDanglyBones() {
    ForEachPart(m_root, &Part::AsPartDanglyBone, [&](PartDanglyBone* bone) {
        FindColliders(m_root, bone->BoneNode().m_lCollisionVolumes, bone->m_lstColliders);
    });
}

void Gob::ProcessGob() {
    SwitchObjectFlags(ObjectFlag::Transparent, TreeHasTransparency(m_root));
    ClearObjectFlags(ObjectFlag::TreeChanged);
}

void CreateReferenceObjects(Gob* object, Part* tree) {
    ForEachPart(tree, &Part::AsPartReference, [&](PartReference* part) {
        part->m_referenceObject = MdlNodeReference::CreateReferenceObject(part->m_node);
        if (part->m_referenceObject)
            part->m_referenceObject->AttachToPart(object, part, AttachKind::Plain, AttachFlag::All);
    });
}

CZypObject* MdlNodeReference::CreateReferenceObject(MdlNode* node) {
    const MdlNodeReference* reference = node->AsMdlNodeReference();
    if (!reference)
        return nullptr;

    const char* name = reference->refModel.c_str();
    Gob* object = nullptr;
    // The node's own model goes on the stack before the check, so that a model naming itself
    // directly is caught too. The push and pop enclose the nested creation, which may come back
    // here for deeper references.
    referringModels.push_back(node->GetModel());
    if (LeadsInACircle(*reference))
        RenderSystem::Log("The model %s refers to itself.\n", name);
    else
        object = AsGob(NewCZypObject(name, name));
    referringModels.pop_back();
    if (!object)
        return nullptr;

    StartReferenceAnimation(*object, *reference);
    // The node's scale multiplies the base scale: a base of 2 and a reference scale of 0.5 give 1.
    object->SetObjectScale(object->m_baseScale * reference->m_fScale, true);
    if (std::string prefix = reference->m_sLightmapPrefix; !prefix.empty())
        ForEachPart(object->m_root, [&](Part* part) { ChangePartTexturePrefix(part, prefix.data()); });
    return object;
}
