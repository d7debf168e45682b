#include "engine/scene/Scene.h"

#include "engine/animation/PartCloth.h"
#include "engine/models/Model.h"
#include "engine/models/ModelRegistry.h"
#include "engine/objects/PartLight.h"
#include "engine/particles/PartEmitter.h"
#include "engine/resources/ZypResources.h"
#include "engine/scene/CZypRoom.h"
#include "engine/scene/LightManager.h"
#include "engine/scene/grass/CZypTriangleBin.h"
#include "engine/scene/rooms/RoomBuilding.h"
#include "engine/textures/CZypTexture.h"
#include "platform/text/Ascii.h"

namespace {

// The second argument of ZypAddResourceImageFile.
constexpr int InForeground = 0, InBackground = 1;

// Such a room lies in the resources of its whole area.
bool IsResident(const CZypRoom& room) {
    return room.m_name.ends_with('_');
}

bool HasOwnImage(const CZypRoom& room) {
    return !IsResident(room) && !StartsWithIgnoringCase(room.m_name, "aeg") &&
           !StartsWithIgnoringCase(room.m_name, "aui");
}

// The callback may delete the scene, and the room with it.
void SetLoadState(CZypRoom& room, RoomLoadState state) {
    room.m_loadState = state;
    if (room.m_pLoadStateCallback)
        room.m_pLoadStateCallback(&room);
}

// The textures that are made during its life are static.
struct StaticTextureScope {
    StaticTextureScope() { ZypTextureSetModeStatic(); }
    ~StaticTextureScope() { ZypTextureSetModeDynamic(); }
};

// False when the model is missing.
bool ReadRoom(CZypRoom& room, Scene& scene) {
    const StaticTextureScope staticTextures;
    const bool imageWasKept = std::exchange(room.m_bImageKept, false);
    if (HasOwnImage(room) && !imageWasKept)
        ZypAddResourceImageFile(room.ResourceImageName().c_str(), InForeground);

    room.m_pModel = FindModel(room.m_name.c_str());
    if (!room.m_pModel) {
        if (HasOwnImage(room))
            ZypRemoveResourceImageFile(room.ResourceImageName().c_str());
        return false;
    }
    room.m_pModel->SetFlag(ModelFlag::Room);
    room.m_pModel->AddRef(static_cast<Gob*>(nullptr));
    BuildRoomContent(room, scene);
    RegisterStaticMaterials(&room);
    return true;
}

// Takes the static parts away from the room and out of every list that points to them.
std::vector<std::unique_ptr<Part>> TakeStaticParts(CZypRoom& room, LightManager& lights) {
    if (room.m_meshes.count > 0 || room.m_grassBins.count > 0)
        ClearStaticGeometryBuckets();
    for (PartEmitter* emitter : room.m_emitters)
        RemoveFromRenderBuckets(emitter);
    for (PartCloth* cloth : room.m_cloths)
        g_clothbucket.Remove(cloth);
    for (PartLight* light : room.m_lights) {
        g_lightbucket.Remove(light);
        lights.RemoveLight(light, nullptr);
    }

    std::vector<std::unique_ptr<Part>> parts;
    const auto take = [&parts](auto& list) {
        for (Part* part : list)
            if (!part->m_object)
                parts.emplace_back(part);
        list.count = 0;
    };
    take(room.m_meshes);
    take(room.m_emitters);
    take(room.m_cloths);
    take(room.m_lights);
    parts.emplace_back(std::exchange(room.m_pWalkMesh, nullptr));
    return parts;
}

} // namespace

CZypRoom* Scene::LoadRoom(CZypRoom* room) {
    if (room->m_loadState == RoomLoadState::Loaded || !m_bRoomLoadingAllowed)
        return room;

    // The callback of an unloading room may ask for it again, and then it still has its content.
    if (!room->m_pModel && !ReadRoom(*room, *this))
        return nullptr;
    const SafePointer<Scene> self = this;
    SetLoadState(*room, RoomLoadState::Loaded);
    return self ? room : nullptr;
}

void Scene::LoadRoomAsynch(CZypRoom* room) {
    if (room->m_loadState != RoomLoadState::Unloaded || !m_bRoomLoadingAllowed || IsResident(*room) ||
        EqualsIgnoringCase(room->m_name, "NULL"))
        return;
    if (ZypAddResourceImageFile(room->ResourceImageName().c_str(), InBackground))
        SetLoadState(*room, RoomLoadState::ReadingImage);
}

void Scene::UnloadRoom(CZypRoom* room) {
    if (room->m_loadState == RoomLoadState::Unloaded || room->m_bAlwaysLoaded)
        return;
    const SafePointer<Scene> self = this;
    SetLoadState(*room, RoomLoadState::Unloaded);
    if (self && room->m_loadState == RoomLoadState::Unloaded)
        ReleaseRoomContent(*room);
}

// The room is emptied before anything is deleted, because a dying object's callback may delete the scene.
void Scene::ReleaseRoomContent(CZypRoom& room) {
    const SafePointer<Scene> self = this;
    const std::string image = room.ResourceImageName();
    Model* model = std::exchange(room.m_pModel, nullptr);
    std::vector<std::unique_ptr<Part>> parts = TakeStaticParts(room, *m_pLightManager);
    const std::array objects{std::move(room.m_nonShadowedObjects), std::move(room.m_shadowedObjects),
                             std::move(room.m_referenceObjects)};
    for (CZypTriangleBin* bin : std::exchange(room.m_grassBins, {}))
        delete bin;

    parts.clear();
    std::ranges::for_each(objects, CZypRoom::DeleteObjects);

    const bool modelLivesOn = model && model->DelRef(static_cast<Gob*>(nullptr)) > 0;
    if (self && modelLivesOn && !room.m_pModel) {
        room.m_bImageKept = HasOwnImage(room);
        return;
    }
    if (self)
        room.m_bImageKept = false;
    ZypRemoveResourceImageFile(image.c_str());
}

void Scene::DeleteRooms() {
    m_pCurrentRoom = nullptr;
    while (m_rooms.count > 0) {
        CZypRoom* room = m_rooms[m_rooms.count - 1];
        room->m_bAlwaysLoaded = false;
        UnloadRoom(room);

        // The room still has its content when its own callback is deleting the scene.
        if (room->m_pModel)
            ReleaseRoomContent(*room);
        m_rooms.Remove(room);
        delete room;
    }
}
