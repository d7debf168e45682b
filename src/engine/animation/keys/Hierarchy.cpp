/*
 * Walks a tree of parts and a tree of animation nodes side by side and lets a node's controllers
 * write into the matching part. FindAnimationRoot first picks the pair to start from, and the
 * recursive functions then pose a part before its children. On the plain path a false result means
 * that a listener to key reports has deleted the run or the part, and it travels up through the
 * calls so that nothing deleted is touched. The weighted path for speech makes no key reports and
 * has nothing to pass up.
 */
#include "engine/animation/keys/Hierarchy.h"

#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"
#include "engine/objects/PartKinds.h"
#include "engine/particles/PartEmitter.h"

namespace {

// Starts at `next` and moves it behind the match, so that parallel trees match in one step for each child.
MdlNodeAnim* MatchingChild(const MdlNodeAnim& node, const Part& part, int& next) {
    const int count = node.m_children.count;
    // A part without a match costs a whole round, but the round ends where it began, so the next
    // sibling still starts at the expected node.
    for (int tried = 0; tried < count; tried++) {
        if (next >= count)
            next = 0;
        MdlNodeAnim* child = node.Child(next++);
        if (child->m_nodeNumber == part.m_node->m_nodeNumber)
            return child;
    }
    return nullptr;
}

template <class Condition>
Part* ChildWhere(const Part& part, Condition condition) {
    const auto found = std::ranges::find_if(part.m_children, condition);
    return found == part.m_children.end() ? nullptr : *found;
}

bool IsAtOrBelow(const Part* part, const MdlNode* node) {
    while (part && part->m_node != node)
        part = part->m_parent;
    return part != nullptr;
}

// Moves the pair down to the part that was made from the goal.
bool Descend(Part*& part, MdlNodeAnim*& node, const MdlNode* goal) {
    // The recursion climbs from the goal to the part's own node, and the steps down are taken on
    // the way back. For a goal C under B under the part's node A, it reaches A, then moves the
    // pair to B and to C. A null goal means that the climb passed the top without meeting the
    // part's node. After a failure the pair may be null.
    if (!goal || goal == part->m_node)
        return goal != nullptr;
    if (!Descend(part, node, goal->m_parent))
        return false;
    int next = 0;
    part = ChildWhere(*part, [goal](const Part* child) { return child->m_node == goal; });
    node = part ? MatchingChild(*node, *part, next) : nullptr;
    return node != nullptr;
}

// A part without an object counts as near, so a caller may use m_object once this gives false.
// With a maxanimdistance of 20, posing goes on up to a distance of 40.
bool IsNearEnough(const Part& part) {
    return !part.m_object || part.m_object->GetLODDistance() <= 2 * part.m_node->maxanimdistance;
}

} // namespace

bool FindAnimationRoot(Part* part, MdlNodeAnim* node, Part** startPart, MdlNodeAnim** startNode) {
    if (!part || !node)
        return false;
    const Model* model = part->m_node->GetModel();
    if (!model || !model->m_animationRoot)
        return false;

    // A node with one child and no controllers poses nothing, so the pair moves down together. If
    // the child has no part, the search fails.
    while (node->m_children.count == 1 && node->m_controllers.count == 0) {
        node = node->Child(0);
        part = ChildWhere(
            *part, [node](const Part* child) { return child->m_node->m_nodeNumber == node->m_nodeNumber; });
        if (!part)
            return false;
    }

    // A start at or below the animation root stays as it is. From above, the pair goes down to
    // that root, and from another branch the search fails.
    const MdlNode* top = model->m_animationRoot;
    if (top != model->m_root && !IsAtOrBelow(part, top) && !Descend(part, node, top))
        return false;
    *startPart = part;
    *startNode = node;
    return true;
}

// The start time isn't clamped here, because it may carry the mark of a present pose, which
// clamping would wipe out. Apply clamps it after testing for the mark.
void AnimateHierarchy(Part* root, MdlNodeAnim* node, bool isGobAnimation, float from, float to,
                      float weight) {
    if (FindAnimationRoot(root, node, &root, &node))
        AnimateHierarchyR(root, node, isGobAnimation, from, std::clamp(to, 0.0f, LatestKeyTime), weight);
}

bool AnimateHierarchyR(Part* part, MdlNodeAnim* node, bool isGobAnimation, float from, float to,
                       float weight) {
    // The first posing of an object reaches every part.
    const bool wanted = IsNearEnough(*part) || !part->m_object->GetObjectFlags(ObjectFlag::PosedByRun);
    // A held or distant part is passed over by itself; its children are still visited and judged
    // on their own.
    if (wanted && part->m_holdCount == Part::NotHeld &&
        !node->Control(part, isGobAnimation, from, to, weight))
        return false;

    int next = 0;
    for (int i = 0; i < part->m_children.count; i++) {
        Part* child = part->m_children[i];
        MdlNodeAnim* match = MatchingChild(*node, *child, next);
        // A child without a node keeps its pose, and so does what hangs below it.
        if (match && !AnimateHierarchyR(child, match, isGobAnimation, from, to, weight))
            return false;
    }
    return true;
}

void WeightedAnimateHierarchy(Part* root, MdlNodeAnim* node, const VisemeBlend& blend) {
    if (FindAnimationRoot(root, node, &root, &node))
        WeightedAnimateHierarchyR(root, node, blend);
}

// Makes no exception for the first posing, as AnimateHierarchyR does: distant parts are left out
// even then.
void WeightedAnimateHierarchyR(Part* part, MdlNodeAnim* node, const VisemeBlend& blend) {
    if (part->m_holdCount == Part::NotHeld && IsNearEnough(*part))
        node->ControlWeighted(part, blend);

    int next = 0;
    for (Part* child : part->m_children) {
        if (MdlNodeAnim* match = MatchingChild(*node, *child, next))
            WeightedAnimateHierarchyR(child, match, blend);
    }
}

bool MdlNodeAnim::Control(Part* part, bool isGobAnimation, float from, float to, float weight) {
    if (m_drivenTypeId == MDLNODE_GOB_ID)
        return ControlMdlNodeGob(part, isGobAnimation, from, to, weight);

    const bool drivesEmitter = m_drivenTypeId == MDLNODE_EMITTER_ID;
    if (!ControlBase(part, from, to, weight))
        return false;
    // Comes after the controllers, so that it sees the values they have just written.
    if (PartEmitter* emitter = drivesEmitter ? part->AsPartEmitter() : nullptr)
        emitter->CalculateRadius();
    return true;
}

bool MdlNodeAnim::ControlBase(Part* part, float from, float to, float weight) {
    for (GenericController& controller : m_controllers) {
        controller.Control(part, this, from, to, weight);
        // Keys are reported once the pose is written. The start time may be a mark, from which the
        // previous time is recovered: -101.5 gives -100 + 101.5 = 1.5. After a false result the
        // loop must not go on, as the controllers may be gone.
        if (AnimRun::m_pTraceRun && !controller.ReportKeys(part, this, PreviousTimeOf(from), to))
            return false;
    }
    return true;
}

bool MdlNodeAnim::ControlMdlNodeGob(Part* part, bool, float from, float to, float weight) {
    // The pose is taken before the controllers run, since the object is moved by the difference
    // that they make.
    const Pose before = part->LocalPose();
    Gob* object = part->m_object;
    const Vector place = object ? object->GetPosition() : Vector{};
    if (!ControlBase(part, from, to, weight))
        return false;

    const PartGob* gobPart = part->AsPartGob();
    if (object && gobPart && gobPart->m_movesObject) {
        // Without normalizing, the rounding of every frame would add up in the object's orientation.
        object->SetOrientation(
            normalize(part->m_orientation * -before.orientation * object->GetOrientation()));
        // The part's step is in the object's axes and is turned by the orientation set just above.
        // Swapping the two calls would move the object along its old heading.
        object->SetPosition(place + object->GetOrientation() * (part->m_position - before.position));
    }
    return true;
}

void MdlNodeAnim::ControlWeighted(Part* part, const VisemeBlend& blend) {
    for (GenericController& controller : m_controllers)
        controller.ControlWeighted(part, this, blend);
}
