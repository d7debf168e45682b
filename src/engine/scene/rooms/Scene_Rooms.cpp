/*
 * Holds the graph of rooms that the choice of what to draw is based on. Rooms are spawned into
 * m_rooms and then joined by visibility and walkability links, so both ends must exist before a
 * link is set. The needed adjacency types are bits of one mask, and the switches for the
 * visibility graph are passed on to the scene manager's node culling.
 */
#include "engine/scene/Scene.h"

#include "engine/scene/CZypRoom.h"
#include "engine/scene/SceneManager.h"
#include "platform/text/Ascii.h"

namespace {

// The remainder keeps the shift below 32, beyond which it would be undefined. Types 1 and 33 would
// share a bit.
uint32_t BitOf(RoomAdjacencyType type) {
    return 1u << (static_cast<uint32_t>(type) % std::numeric_limits<uint32_t>::digits);
}

void SetMembership(TightList<CZypRoom*>& rooms, CZypRoom* room, bool member) {
    if (member)
        rooms.AddUnique(room);
    else
        rooms.Remove(room);
}

} // namespace

CZypRoom* Scene::SpawnRoom(const char* name, const Vector& position, const Quaternion& orientation) {
    auto* room = new CZypRoom(name);
    room->m_vPosition = position;
    room->m_qOrientation = orientation;
    m_rooms.Add(room);
    return room;
}

// Case is ignored, and of several rooms with the same name the one spawned first is found.
CZypRoom* Scene::FindRoom(const char* name) {
    for (CZypRoom* room : m_rooms)
        if (EqualsIgnoringCase(room->m_name, name))
            return room;
    return nullptr;
}

CZypRoom* Scene::GetRoom(int index) {
    return index >= 0 && index < m_rooms.count ? m_rooms[index] : nullptr;
}

bool Scene::GetIgnoreVisibilityGraph() {
    return !m_pSceneManager->GetNodeCullingEnabled();
}

int Scene::EnableVisibilityGraph() {
    m_pSceneManager->SetNodeCullingEnabled(true);
    return m_pCurrentRoom != nullptr;
}

void Scene::DisableVisibilityGraph() {
    m_pSceneManager->SetNodeCullingEnabled(false);
}

void Scene::SetNeedRoomType(RoomAdjacencyType type, bool needed) {
    m_nNeededRoomTypes = needed ? m_nNeededRoomTypes | BitOf(type) : m_nNeededRoomTypes & ~BitOf(type);
}

bool Scene::GetNeedRoomType(RoomAdjacencyType type) {
    return (m_nNeededRoomTypes & BitOf(type)) != 0;
}

// The link goes one way: the other room's list stays as it is.
void Scene::SetVisibility(CZypRoom* room, CZypRoom* other, int on) {
    SetMembership(room->m_visibleRooms, other, on);
}

void Scene::SetWalkability(CZypRoom* room, CZypRoom* other, int on) {
    SetMembership(room->m_walkableRooms, other, on);
}

void Scene::ClearVisibility() {
    for (CZypRoom* room : m_rooms)
        room->m_visibleRooms = {};
}

void Scene::ClearWalkability() {
    for (CZypRoom* room : m_rooms)
        room->m_walkableRooms = {};
}
