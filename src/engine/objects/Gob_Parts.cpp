/*
 * Finds an object's parts by name, reads and sets their poses, and adds or cuts off whole
 * branches. Append and Amputate share one pattern: the links are changed while the object is out
 * of its scene's lists, and OnTreeChanged then refreshes the flags. Cutting also has to drop each
 * pointer into the branch before its parts are deleted. Appended models and trees are kept in two
 * lists that match by index.
 */
#include "engine/objects/Gob.h"

#include "engine/animation/PartCloth.h"
#include "engine/animation/PartDanglyBone.h"
#include "engine/animation/PartWeaponTrail.h"
#include "engine/models/Model.h"
#include "engine/models/ModelRegistry.h"
#include "engine/objects/PartCollision.h"
#include "engine/objects/PartKinds.h"
#include "engine/objects/PartTree.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneManager.h"
#include "platform/text/Ascii.h"

// An object's parts: finding them, placing them by hand, and changing the tree.

namespace {

// Climbs the parent links. The subtree's own root counts as within it, and a null part is within
// nothing.
bool IsWithin(const Part* part, const Part* subtree) {
    while (part && part != subtree)
        part = part->m_parent;
    return part != nullptr;
}

template <class T, class Predicate>
void RemoveIf(List<T>& list, Predicate predicate) {
    // Closes the gaps in place and keeps the order of what remains.
    list.count = static_cast<int>(std::remove_if(list.begin(), list.end(), predicate) - list.begin());
}

// Either output may be null. The result is always true, so that callers can end a chain of
// conditions with it.
bool ReportPose(const Pose& pose, Vector* position, Quaternion* orientation) {
    if (position)
        *position = pose.position;
    if (orientation)
        *orientation = pose.orientation;
    return true;
}

// The scene lists the lights, emitters and cloths of an object, and has to list them anew after a change.
template <class Change>
void ChangeTree(Gob& object, Change change) {
    if (object.m_scene)
        object.m_scene->m_pSceneManager->RemoveGob(&object);
    change();
    if (object.m_scene)
        object.m_scene->m_pSceneManager->AddGob(&object);
}

} // namespace

Part* Gob::PartNamed(const char* name) const {
    // The name "root" stands for the top of the tree, whatever that part is called.
    return name && EqualsIgnoringCase(name, "root") ? m_root : FindPart(m_root, name);
}

CZypPart* Gob::GetPart(const char* name) {
    return PartNamed(name);
}

void Gob::EnumParts(int (*accept)(CZypPart*), List<CZypPart*>* parts) {
    EnumParts(m_root, accept, parts);
}

void Gob::EnumParts(Part* root, int (*accept)(CZypPart*), List<CZypPart*>* parts) {
    ForEachPart(root, [&](Part* part) {
        // Without a filter, each part is taken. The results are added to what the list already
        // holds.
        if (!accept || accept(part))
            parts->Add(part);
    });
}

bool Gob::SetPartPosition(const char* name, Vector position, Quaternion orientation) {
    Part* const part = PartNamed(name);
    if (!part)
        return false;

    // With its own pose cleared, the part's space is the one in which its new pose is wanted.
    part->m_position = {};
    part->m_orientation = {};
    // Turns the wanted world pose into the parent's space, which works only because the part's own
    // pose was cleared just above.
    part->GetLocal(position, orientation);
    part->m_position = position;
    part->m_orientation = normalize(orientation);
    part->m_holdCount = Part::HeldByHand;
    return true;
}

bool Gob::GetPartPosition(const char* name, Vector* position, Quaternion* orientation) {
    const Part* part = PartNamed(name);
    if (!part)
        return false;
    Pose world;
    part->GetWorld(world.position, world.orientation);
    return ReportPose(world, position, orientation);
}

// Here the pose is already relative to the parent, so it is stored as given, without conversion or
// normalizing.
bool Gob::SetPartLocalPosition(const char* name, Vector position, Quaternion orientation) {
    Part* const part = PartNamed(name);
    if (!part)
        return false;
    part->m_position = position;
    part->m_orientation = orientation;
    part->m_holdCount = Part::HeldByHand;
    return true;
}

bool Gob::GetPartLocalPosition(const char* name, Vector* position, Quaternion* orientation) {
    const Part* part = PartNamed(name);
    return part && ReportPose(part->LocalPose(), position, orientation);
}

// Counts holds on the parts below the named one, which itself is left as it is. Disabling adds one
// and enabling takes one away, so two calls to disable need two to enable, within the limits of
// the clamp.
bool Gob::EnableControllingFrom(const char* name, bool enable) {
    Part* const from = PartNamed(name);
    ForEachPart(from, [&](Part* part) {
        // Hair and beards swing by themselves, whatever moves the bones that they hang from.
        if (part != from && !part->AsPartDanglyBone())
            part->m_holdCount =
                std::clamp(part->m_holdCount + (enable ? -1 : 1), Part::NotHeld, Part::MostHeld);
    });
    return from != nullptr;
}

PartGob* Gob::FindPartGob(Part* root) {
    PartGob* first = nullptr;
    // The walk goes on to the end, but only the first find is kept.
    ForEachPart(root, &Part::AsPartGob, [&](PartGob* part) { first = first ? first : part; });
    return first;
}

void Gob::ResetPartGob() {
    SetAnimatedGobPositionOffset({});
    SetAnimatedGobOrientationOffset({});
}

bool Gob::GetAnimatedGobPositionOffset(Vector* offset) {
    return m_partGob && offset && ReportPose(m_partGob->LocalPose(), offset, nullptr);
}

bool Gob::GetAnimatedGobOrientationOffset(Quaternion* offset) {
    return m_partGob && offset && ReportPose(m_partGob->LocalPose(), nullptr, offset);
}

bool Gob::SetAnimatedGobPositionOffset(const Vector& offset) {
    if (m_partGob)
        m_partGob->m_position = offset;
    return m_partGob != nullptr;
}

bool Gob::SetAnimatedGobOrientationOffset(const Quaternion& offset) {
    if (m_partGob)
        m_partGob->m_orientation = offset;
    return m_partGob != nullptr;
}

bool Gob::Append(const char* modelName, const char* partName) {
    Part* const parent = PartNamed(partName);
    // The model is looked up only if there is a part to hang it on.
    Model* const model = parent ? FindModel(modelName) : nullptr;
    if (!model)
        return false;

    // The model is referenced before it is instanced, and the reference is given back if no tree
    // comes of it.
    model->AddRef(this);
    Part* const tree = CreateInstanceTree(model->m_root);
    if (!tree) {
        model->DelRef(this);
        return false;
    }
    // The new root drops the offset it had in its own model, so it sits exactly on the parent
    // part.
    tree->m_position = {};
    tree->m_orientation = {};
    // Both lists must grow and shrink together, since Amputate pairs them by index.
    m_appendedModels.Add(model);
    m_appendedTrees.Add(tree);

    ChangeTree(*this, [&] {
        parent->m_children.Add(tree);
        tree->m_parent = parent;
        ForEachPart(tree, [&](Part* part) { part->m_object = this; });
    });
    OnTreeChanged();
    // The parts already know their object and place by now, so the reference objects made here can
    // attach to them.
    PostProcessPartTree(tree, this, false);
    return true;
}

bool Gob::Amputate(const char* partName) {
    Part* const part = PartNamed(partName);
    // The root can't be cut off, which also means that the part has a parent to be removed from
    // below.
    if (!part || part == m_root)
        return false;

    // Deleting the parts deletes reference objects, whose callbacks may delete this object and its models.
    std::vector<Model*> held;
    const auto hold = [&](Model* model) {
        model->AddRef(this);
        held.push_back(model);
    };
    hold(m_model);
    // Goes backwards, so that deleting an entry doesn't shift those still to be visited. The
    // lasting reference to a model whose tree is cut off ends here, and the extra one keeps it
    // alive until the parts are gone.
    for (int i = m_appendedTrees.count - 1; i >= 0; i--) {
        hold(m_appendedModels[i]);
        if (IsWithin(m_appendedTrees[i], part)) {
            m_appendedModels[i]->DelRef(this);
            m_appendedModels.DelIndex(i);
            m_appendedTrees.DelIndex(i);
        }
    }

    ChangeTree(*this, [&] { std::exchange(part->m_parent, nullptr)->m_children.Remove(part); });
    // Must follow the unlinking, so that the walk over the remaining tree misses the branch, and
    // precede the deletion, while the branch's parent links can still be followed.
    ForgetParts(part);
    OnTreeChanged();
    // From here on the object may no longer exist. The loop below therefore uses only the local
    // list and the value of this, as the key of each reference.
    DeleteParts(part);
    for (Model* model : held)
        model->DelRef(this);
    return true;
}

// Drops every pointer into the subtree that the object and its remaining parts hold.
void Gob::ForgetParts(Part* subtree) {
    const auto isLost = [&](const Part* part) { return IsWithin(part, subtree); };
    RemoveIf(m_weaponTrails, isLost);
    RemoveIf(m_collisionParts, isLost);
    RemoveIf(m_clothParts, isLost);
    RemoveIf(m_danglyBones, isLost);
    if (isLost(m_partGob))
        m_partGob = nullptr;

    // The lost cloths have already left the list, so only the survivors' links are cleaned.
    for (PartCloth* cloth : m_clothParts) {
        RemoveIf(cloth->m_lstColliders, isLost);
        RemoveIf(cloth->m_lstHardConstraints,
                 [&](const PartCloth::HardConstraint& pin) { return isLost(pin.part); });
    }
    ForEachPart(m_root, &Part::AsPartDanglyBone,
                [&](PartDanglyBone* bone) { RemoveIf(bone->m_lstColliders, isLost); });
}

// The reference objects go first, while the other parts are whole. Their callbacks may delete the parts'
// object, and the parts then die without one.
void Gob::DeleteParts(Part* subtree) {
    const SafePointer<Gob> owner = subtree ? subtree->m_object : nullptr;
    ForEachPart(subtree, &Part::AsPartReference, [](PartReference* part) { part->DeleteReferenceObject(); });
    // Checked after the callbacks have run: a safe pointer that has become null means the parts'
    // object pointers are stale, and they are cleared before the destructors run.
    if (!owner)
        ForEachPart(subtree, [](Part* part) { part->m_object = nullptr; });
    delete subtree;
}

void Gob::OnTreeChanged() {
    TreeSetGeometryFlags(m_root);
    SwitchObjectFlags(ObjectFlag::HasGeometry, TreeHasGeometry(m_root));
    // Read from the list, so ForgetParts has to come before this when parts are removed.
    SwitchObjectFlags(ObjectFlag::HasCollisionParts, m_collisionParts.count > 0);
    // The flag for the tree has the transparency worked out again before the next drawing.
    SetObjectFlags(ObjectFlag::TreeChanged | ObjectFlag::LooseBoxStale);
}

// A trail is hidden by a scale of 0 and stays in the list, so it can come back. Enabling sets the
// scale to 1, whatever it was before.
void ZypSetWeaponStreakEnabled(CZypObject* object, bool enabled) {
    for (Part* trail : AsGob(object)->m_weaponTrails)
        trail->m_scale = enabled ? 1 : 0;
}
