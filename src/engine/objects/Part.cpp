/*
 * Builds and frees parts, and converts poses between a part's space and the world. WorldPose
 * climbs from the part to the root, and GetLocal undoes the same steps from the root down, so a
 * change to one needs its mirror in the other. Gob parts add neither pose nor scale in either
 * direction.
 */
#include "engine/objects/Part.h"

#include "engine/models/MdlNode.h"
#include "engine/models/Model.h"
#include "engine/objects/Gob.h"

#include <cstdio>
#include <vector>

Part::Part(MdlNode* node)
    : m_node(node)
    , m_position(node->position)
    , m_orientation(node->orientation)
    , m_scale(node->scale) {
    countpart++;
}

Part::~Part() {
    ClearWatchers();
    // The list is emptied before the children die, so nothing can reach a deleted child through
    // it.
    for (Part* child : std::exchange(m_children, {}))
        delete child;
    countpart--;
}

const char* Part::Name() const {
    // Parts whose node doesn't belong to a model have an empty name, never null.
    return m_node->m_tree && m_node->m_tree->AsModel() ? m_node->TranslateNodeName() : "";
}

CZypObject* Part::GetZypObject() const {
    return m_object;
}

void Part::ForEachDescendant(void (*visit)(Part*, void*), void* data) {
    std::vector<Part*> waiting{this};
    while (!waiting.empty()) {
        Part* const parent = waiting.back();
        waiting.pop_back();
        for (Part* child : parent->m_children) {
            // The visitor must not delete the child or change its parent's list, as both are used
            // after the call.
            visit(child, data);
            waiting.push_back(child);
        }
    }
}

void Part::PostProcess(Part* root) {
    for (Part* child : m_children)
        child->PostProcess(root);
}

void Part::ResetDefaultValues() {
    m_position = m_node->position;
    m_orientation = m_node->orientation;
    m_scale = m_node->scale;
}

Pose Part::PlacingPose() const {
    return m_node->IsMdlNodeGob() ? Pose{} : LocalPose();
}

Pose Part::WorldPose() const {
    if (!m_object)
        return LocalPose();

    Pose pose;
    for (const Part* part = this; part; part = part->m_parent) {
        if (part->m_node->IsMdlNodeGob())
            continue;
        // With an offset of 1 under a parent at 3 with scale 2, x becomes 1 * 2 + 3 = 5. An object
        // scale of 2 then makes it 10.
        pose.position *= part->m_scale;
        pose = part->LocalPose() * pose;
    }
    pose.position *= m_object->m_scale;
    return m_object->WorldPose() * pose;
}

void Part::GetWorld(Vector& position, Quaternion& orientation) const {
    const Pose world = WorldPose();
    position = world.position;
    orientation = world.orientation;
}

void Part::GetLocal(Vector& position, Quaternion& orientation) const {
    const auto enter = [&](const Pose& frame) {
        position = frame.ApplyInverse(position);
        orientation = -frame.orientation * orientation;
    };

    if (m_parent) {
        // The outermost frame is undone first. For an object at the origin, the 10 from
        // WorldPose's example becomes 5, 2, 1 and finally 0.
        m_parent->GetLocal(position, orientation);
        if (!m_parent->m_node->IsMdlNodeGob())
            position /= m_parent->m_scale;
    } else if (m_object) {
        enter(m_object->WorldPose());
        position /= m_object->m_scale;
    }
    enter(PlacingPose());
}

void Part::printMemory() {
    PrintMemberPlaces("Part: ", {&m_node, &m_position, &m_orientation, &m_scale, &m_hasGeometry, &m_children,
                                 &m_parent, &m_object, &m_holdCount, &m_shadowPartner});
}

void Part::PrintMemberPlaces(const char* label, std::initializer_list<const void*> members,
                             const char* ending) const {
    const char* before = label;
    for (const void* member : members) {
        const auto place = static_cast<const char*>(member) - reinterpret_cast<const char*>(this);
        // The label is printed before the first number and a comma before each later one.
        std::printf("%s%d", std::exchange(before, ", "), static_cast<int>(place));
    }
    std::printf("%s", ending);
}
