/*
 * Looks after the objects that were made from a room's model: deletes them with the room, numbers
 * them as one sequence, plays animations on them and finds out whether a point lies over the room.
 * The unshadowed and the shadowed list act together, while the reference objects are only deleted
 * here.
 */
#include "engine/scene/CZypRoom.h"

#include "engine/objects/Gob.h"
#include "engine/resources/ZypResources.h"

CZypRoom::CZypRoom(const char* name)
    : m_name(std::string_view(name).substr(0, MaxNameLength)) {}

CZypRoom::~CZypRoom() {
    for (const Objects* objects : {&m_shadowedObjects, &m_nonShadowedObjects, &m_referenceObjects})
        DeleteObjects(*objects);
    if (m_bImageKept)
        ZypRemoveResourceImageFile(ResourceImageName().c_str());
}

void CZypRoom::DeleteObjects(const Objects& objects) {
    // An object whose destruction is already under way is passed over, since a second delete would
    // destroy it twice.
    for (CZypObject* object : objects)
        if (object && !AsGob(object)->IsBeingDestroyed())
            delete object;
}

int CZypRoom::RoomGobCount() const {
    return m_nonShadowedObjects.count + m_shadowedObjects.count;
}

CZypObject* CZypRoom::GetRoomGob(int index) const {
    if (index < 0 || index >= RoomGobCount())
        return nullptr;
    const int nonShadowed = m_nonShadowedObjects.count;
    // With 2 unshadowed and 3 shadowed objects, index 3 gives m_shadowedObjects[1], and index 5
    // was turned away above.
    return index < nonShadowed ? m_nonShadowedObjects[index] : m_shadowedObjects[index - nonShadowed];
}

bool CZypRoom::HasRoomGob(const CZypObject* object) const {
    const auto isIt = [object](const CZypObject* own) { return own == object; };
    return std::ranges::any_of(m_nonShadowedObjects, isIt) || std::ranges::any_of(m_shadowedObjects, isIt);
}

int CZypRoom::PlayAnimation(const char* name, float speed, int flags, float startTime, float transitionTime) {
    // The lists are copied, because an animation's events may unload or delete the room.
    bool allAccepted = true;
    for (const Objects& objects : {m_nonShadowedObjects, m_shadowedObjects})
        for (CZypObject* object : objects)
            if (object && !object->PlayAnimation(name, speed, flags, startTime, transitionTime, nullptr))
                allAccepted = false;
    // One refusal doesn't stop the others, and a room without objects reports success.
    return allAccepted;
}

bool CZypRoom::ContainsPoint(const Vector& point) const {
    // Height is ignored and the border belongs to the room, so neighbours that touch both contain
    // a point on their common edge.
    return point.x >= m_vMin.x && point.x <= m_vMax.x && point.y >= m_vMin.y && point.y <= m_vMax.y;
}
