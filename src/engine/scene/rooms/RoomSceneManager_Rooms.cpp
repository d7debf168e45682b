/*
 * Keeps the rooms that are drawn and loaded in step with the current room. SetupLocalNodes drives
 * it: when the last choice is stale, ChooseRooms collects the local rooms, FindNeighbours adds
 * those a step further on, and SwitchRooms unloads what was left behind and loads what is new. A
 * countdown set by these steps paces PreloadNeighbours, which has the neighbours read in the
 * background. Loading and unloading run callbacks that may delete the scene, so a false result
 * means that the caller has to leave without touching a member. The queries at the end test
 * objects against m_localRooms, the outcome of the last switch.
 */
#include "engine/scene/rooms/RoomSceneManager.h"

#include "core/resources/CExoResMan.h"
#include "engine/animation/PartCloth.h"
#include "engine/models/Model.h"
#include "engine/resources/ZypResources.h"
#include "engine/scene/CZypRoom.h"
#include "engine/scene/Scene.h"
#include "engine/scene/grass/CZypTriangleBin.h"
#include "platform/text/Ascii.h"

namespace {

// The frames until the next look at the neighbours.
constexpr int32_t LookAtOnce = 1, LookWhileReading = 5, LookWhileIdle = 10;

// While one of these is current and has no floor, all rooms are drawn.
constexpr std::string_view RoomsThatSeeEverything[] = {"a300_08", "a412_27"};

int32_t nForceVGUpdate = 0;

bool SeesEverything(const CZypRoom& room) {
    // A box that is empty along x or y is no floor, for instance one with both corners at 0.
    const bool hasFloor = room.m_vMin.x < room.m_vMax.x && room.m_vMin.y < room.m_vMax.y;
    return !hasFloor && std::ranges::any_of(RoomsThatSeeEverything, [&](std::string_view name) {
        return EqualsIgnoringCase(room.m_name, name);
    });
}

// Walks a copy, because the rooms' callbacks may change the list. False when one has deleted the scene.
template <class Rooms, class Action>
bool ForEachRoom(Scene* scene, Rooms rooms, Action action) {
    // Tested before each action and again at the end, so a deletion by the last action is reported
    // too.
    const SafePointer<Scene> watched = scene;
    for (int i = 0; watched && i < rooms.count; ++i)
        action(rooms[i]);
    return watched != nullptr;
}

void ProcessNonLocalBin(const List<CZypTriangleBin*>& bins) {
    for (CZypTriangleBin* bin : bins)
        bin->DestroyGrassPolys();
}

bool IsImageStillBeingRead(const CZypRoom& room) {
    return ZypResourceImageFileState(room.ResourceImageName().c_str()) == CExoResMan::ImageLoading;
}

} // namespace

void ZypForceLoadedRoomsUpdate() {
    nForceVGUpdate = 1;
}

void RoomSceneManager::SetupLocalNodes(SceneNode* node) {
    auto* current = static_cast<CZypRoom*>(node);
    if (IsChoiceStale(current) && !ChooseRooms(current))
        return;
    // A choice that found neighbours leaves 1 here, so the same call goes on to preload. At 0 the
    // countdown rests until someone sets it again.
    if (m_nLoadCountdown > 0 && --m_nLoadCountdown == 0)
        PreloadNeighbours();
}

// With culling off the choice is stale at every call, so the list of all rooms is taken afresh
// each time.
bool RoomSceneManager::IsChoiceStale(const CZypRoom* current) const {
    // Without a current room all rooms are local, also those that were spawned since.
    return current != m_pCurrentNode || !m_bNodeCulling || nForceVGUpdate ||
           (!current && m_localRooms.count != m_pRooms->count);
}

bool RoomSceneManager::ChooseRooms(CZypRoom* current) {
    // Cleared before any callback runs, so that a request made by one during the switch survives
    // until the next call.
    nForceVGUpdate = 0;
    for (CZypRoom* room : *m_pRooms)
        room->m_bLocal = false;

    Rooms local;
    if (!current || SeesEverything(*current) || !m_bNodeCulling) {
        local = *m_pRooms;
    } else {
        m_nLoadCountdown = LookWhileIdle;
        for (CZypRoom* room : current->m_visibleRooms)
            local.AddUnique(room);
        local.AddUnique(current);
        if (!ForEachRoom(m_pScene, current->m_walkableRooms,
                         [this](CZypRoom* room) { m_pScene->LoadRoom(room); }))
            return false;
    }

    if (!SwitchRooms(local, FindNeighbours(current, local)))
        return false;
    // Stored only after a complete switch. After a failed one the scene is gone and nothing may be
    // written.
    m_pCurrentNode = current;
    // Neighbours stay loaded without being local. They keep their bins but give up the grass
    // polygons in them. This relies on the marks that SwitchRooms has just set.
    for (CZypRoom* room : *m_pRooms)
        if (!room->m_bLocal)
            ProcessNonLocalBin(room->m_grassBins);
    return true;
}

// If A is current, sees B and can walk to C, and C sees B and D, then A and B are local and D is
// the only neighbour. C would count only if a walkable room saw it.
RoomSceneManager::Rooms RoomSceneManager::FindNeighbours(const CZypRoom* current, const Rooms& local) const {
    Rooms neighbours;
    if (current && m_pScene->GetNeedRoomType(RoomAdjacency_VisibleFromWalkable))
        for (const CZypRoom* walkable : current->m_walkableRooms)
            for (CZypRoom* room : walkable->m_visibleRooms)
                if (local.IndexOf(room) < 0)
                    neighbours.AddUnique(room);
    return neighbours;
}

bool RoomSceneManager::SwitchRooms(const Rooms& local, const Rooms& neighbours) {
    const auto unloadIfLeft = [&](CZypRoom* room) {
        if (local.IndexOf(room) < 0 && neighbours.IndexOf(room) < 0)
            m_pScene->UnloadRoom(room);
    };
    // While loading is forbidden the old local rooms stay, because LoadRoom could not bring them
    // back.
    if (m_pScene->m_bRoomLoadingAllowed && !ForEachRoom(m_pScene, m_localRooms, unloadIfLeft))
        return false;
    if (!ForEachRoom(m_pScene, m_neighbourRooms, unloadIfLeft) ||
        !ForEachRoom(m_pScene, local, [this](CZypRoom* room) { m_pScene->LoadRoom(room); }))
        return false;

    for (CZypRoom* room : local)
        room->m_bLocal = true;
    if (neighbours.count > 0)
        m_nLoadCountdown = LookAtOnce;
    m_localRooms = local;
    m_neighbourRooms = neighbours;
    return true;
}

// One resource image is read at a time.
void RoomSceneManager::PreloadNeighbours() {
    // Set first, so that each early return below means another look after 5 calls. Only a pass
    // that finds nothing left to read reaches the 10 at the end.
    m_nLoadCountdown = LookWhileReading;
    const SafePointer<Scene> scene = m_pScene;
    for (CZypRoom* room : Rooms(m_neighbourRooms)) {
        if (room->m_loadState == RoomLoadState::ReadingImage) {
            if (IsImageStillBeingRead(*room))
                return;
            scene->LoadRoom(room);
            if (!scene)
                return;
        }
        if (room->m_loadState == RoomLoadState::Unloaded) {
            scene->LoadRoomAsynch(room);
            return;
        }
    }
    m_nLoadCountdown = LookWhileIdle;
}

bool RoomSceneManager::IsInLocalRoom(const Vector& point) const {
    return std::ranges::any_of(m_localRooms,
                               [&](const CZypRoom* room) { return room->ContainsPoint(point); });
}

bool RoomSceneManager::RoomGobInLocalRoom(const Gob* object) const {
    return std::ranges::any_of(m_localRooms, [&](const CZypRoom* room) { return room->HasRoomGob(object); });
}

bool RoomSceneManager::GobInLocalRoom(Gob* object) const {
    if (object->HasModelFlag(ModelFlag::Room))
        return RoomGobInLocalRoom(object);
    if (object->HasModelFlag(ModelFlag::Character) || object->HasModelFlag(ModelFlag::PointInRooms) ||
        object->HasModelFlag(ModelFlag::LitAsShadowedRoomObject))
        return IsInLocalRoom(object->m_position);
    // What is left is judged by the middle of its box: corners (0, 0, 0) and (2, 4, 2) give (1, 2,
    // 1), which the pose then takes into the world.
    Vector min, max;
    object->GetBoundingBox(min, max);
    return IsInLocalRoom(object->WorldPose().Apply((min + max) / 2));
}

bool RoomSceneManager::PartInLocalRoom(const Part* part) const {
    const Gob* owner = part->m_object;
    if (!owner)
        return false;
    return owner->HasModelFlag(ModelFlag::Room) ? RoomGobInLocalRoom(owner)
                                                : IsInLocalRoom(owner->m_position);
}

bool RoomSceneManager::ClothInLocalRoom(const PartCloth* cloth) const {
    Pose pose;
    // The cloth's own place counts here, not its owner's, but a cloth without an owner is in no
    // room.
    cloth->GetWorld(pose.position, pose.orientation);
    return cloth->m_object && IsInLocalRoom(pose.position);
}
