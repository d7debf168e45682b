/*
 * Builds the rooms of a layout and keeps track of the current one and of visibility. Load works in
 * stages: grass first, then each room with its settings, then the visibility graph, and last the
 * companions and the walk meshes that had no file, which need the full list of rooms. Later,
 * EnterRoom moves the scene to another room, and the visibility methods form a bracket of save,
 * change and restore around a cut-scene.
 */
#include "game/world/rooms/RoomSet.h"

#include "core/base/CExoDebug.h"
#include "core/base/CIniParser.h"
#include "core/formats/CLYT.h"
#include "engine/resources/ZypResources.h"
#include "engine/scene/CZypRoom.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneManager.h"
#include "game/world/rooms/ArtSettings.h"

namespace {

constexpr int InForeground = 0;

// The walk mesh may lie in the room's own resource image, which is otherwise open only while the room is
// seen.
void FetchWalkMesh(CRoom& room) {
    // Resident rooms get no walk mesh of their own, and a room whose file loads at once doesn't
    // need its image opened.
    if (room.IsResident() || room.LoadWalkMesh())
        return;
    const std::string image = room.m_pZypRoom->ResourceImageName();
    if (ZypAddResourceImageFile(image.c_str(), InForeground)) {
        room.LoadWalkMesh();
        ZypRemoveResourceImageFile(image.c_str());
    }
}

} // namespace

std::unique_ptr<RoomSet> RoomSet::Load(const CExoString& layoutName, CZypScene& scene) {
    CLYT layout;
    if (!layout.LoadLayout(layoutName) || layout.GetRoomCount() == 0)
        return nullptr;
    std::unique_ptr<RoomSet> set(new RoomSet(static_cast<Scene&>(scene)));

    CIniParser art;
    set->m_bHasArtSettings = art.LoadResource(layoutName.CStr(), RESTYPE_ART) != nullptr;
    DotArtLoadScene(art);
    for (const auto& [name, position] : layout.GetLayout().rooms)
        DotArtLoadRoom(art, set->AddRoom(name, position));
    scene.LoadVisibility(layoutName.CStr());

    // A companion may come later in the layout than its room, so this waits until all rooms are
    // added.
    for (const auto& room : set->m_rooms) {
        set->FindCompanion(*room);
        if (!room->IsResident())
            set->CompleteWalkMesh(*room);
    }
    return set;
}

CRoom& RoomSet::AddRoom(const CResRef& name, const Vector& position) {
    CRoom& room = *m_rooms.emplace_back(std::make_unique<CRoom>(name, position));
    room.SpawnRoom(name, position, &m_scene);
    room.TransformToWorld();
    // This needs the engine room that SpawnRoom has made, since that one names the resource image.
    FetchWalkMesh(room);
    return room;
}

void RoomSet::FindCompanion(CRoom& room) const {
    const std::string name = room.m_name.GetResRefStr();
    // The first resident room whose name contains this room's name is taken: "hall_" serves
    // "hall".
    const auto companion = std::ranges::find_if(m_rooms, [&](const auto& other) {
        return other->IsResident() && std::string_view(other->m_name.GetResRefStr()).find(name) != name.npos;
    });
    if (room.IsResident())
        room.m_pCompanion = room.m_pZypRoom;
    else if (companion != m_rooms.end())
        room.m_pCompanion = (*companion)->m_pZypRoom;
}

// A room without a walk mesh file has its walk mesh in its companion's model, or in its own.
void RoomSet::CompleteWalkMesh(CRoom& room) {
    // The companion comes first. The room's own model is tried only while the mesh is still
    // without triangles.
    for (CZypRoom* source : {room.m_pCompanion, room.m_pZypRoom})
        if (source && room.m_surfaceMesh.GetNumTriangles() == 0)
            room.m_surfaceMesh.SetZypRoom(m_scene.LoadRoom(source));
    if (room.m_surfaceMesh.GetNumTriangles() > 0)
        m_roomsWithGround.push_back(&room);
}

bool RoomSet::LoadModels() {
    bool all = true;
    // A failure doesn't end the loop, so the remaining models are loaded even when one is missing.
    for (const auto& room : m_rooms)
        all &= m_scene.LoadRoom(room->m_pZypRoom) != nullptr;
    return all;
}

CRoom* RoomSet::GetRoomAt(int index) const {
    return index >= 0 && index < GetRoomCount() ? m_rooms[index].get() : nullptr;
}

CRoom* RoomSet::FindRoom(const CResRef& name) const {
    const auto room = std::ranges::find(m_rooms, name, &CRoom::m_name);
    return room != m_rooms.end() ? room->get() : nullptr;
}

void RoomSet::EnterRoom(CRoom& room, IRoomSettingsReader& reader, int blend, int keepOcean) {
    m_scene.SetCurrentRoom(room.m_pZypRoom);
    // The exchange hands over the room that was current until now. When the current room is
    // entered again, it is its own previous room.
    room.SetRoomSettings(&reader, std::exchange(m_pCurrentRoom, &room), blend, keepOcean);
}

int RoomSet::SaveVisibilityGraph() {
    if (!m_savedVisibility.empty() || !m_scene.m_pCurrentRoom)
        return 0;
    // The player may change rooms before they are restored.
    for (const auto& room : m_rooms) {
        const auto& visible = room->m_pZypRoom->m_visibleRooms;
        // The list is copied, because ShowRoom changes the engine's own one.
        m_savedVisibility.push_back({room->m_pZypRoom, {visible.begin(), visible.end()}});
    }
    return 1;
}

int RoomSet::RestoreVisibilityGraph() {
    if (m_savedVisibility.empty())
        return 0;
    // Emptying the saved list here also allows the next SaveVisibilityGraph, which refuses while
    // it holds anything.
    for (const auto& [room, visible] : std::exchange(m_savedVisibility, {})) {
        // Clearing first removes the rooms that were shown since the save; adding the saved ones
        // brings back those that were hidden.
        room->m_visibleRooms = {};
        for (CZypRoom* other : visible)
            m_scene.SetVisibility(room, other, true);
    }
    ZypForceLoadedRoomsUpdate();
    return 1;
}

int RoomSet::ShowRoom(const CResRef& name, bool visible) {
    // This only warns. The change still happens, but RestoreVisibilityGraph then has nothing to
    // undo it with.
    if (m_savedVisibility.empty())
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CArea::PreloadRoom(): SaveVisibilityGraph() not yet Called! Danger!");
    const CRoom* room = FindRoom(name);
    // Only what is seen from the current room changes. Without a current room nothing happens, yet
    // the result still tells that the named room exists.
    if (room && m_scene.m_pCurrentRoom) {
        m_scene.SetVisibility(m_scene.m_pCurrentRoom, room->m_pZypRoom, visible);
        ZypForceLoadedRoomsUpdate();
    }
    return room != nullptr;
}
