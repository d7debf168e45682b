/*
 * Shows the rooms of a layout and added models in a scene of their own, seen by a camera that a
 * room places. LoadLayout fills m_pRooms, ActivateCameraParms picks the room that leads the
 * camera, and Draw then animates the scene, sets its focus from that room and renders into the
 * panel's extent. Without a camera room Draw still renders, but leaves the focus alone. The counts
 * of layout references live in one map for all instances.
 */
#include "gui/drawables/CGuiScene.h"

#include "core/base/CExoDebug.h"
#include "core/base/CIniParser.h"
#include "core/formats/CLYT.h"
#include "engine/animation/AnimRun.h"
#include "engine/objects/CZypObject.h"
#include "engine/objects/ObjectFlags.h"
#include "engine/scene/CZypCamera.h"
#include "engine/scene/CZypRoom.h"
#include "engine/scene/CZypScene.h"
#include "gui/Hooks.h"

#include <map>

namespace {

constexpr float NearClip = 0.1f, FarClip = 10000;

struct ActiveLayout {
    int references = 0;
    bool hasContainer = false;
};

auto& ActiveLayouts() {
    static std::map<CExoString, ActiveLayout> layouts;
    return layouts;
}

CExoString ContainerOf(const CExoString& layout) {
    return "HD0:\\Data\\" + layout + "-a";
}

CZypRoom* EngineRoomOf(CRoom* room) {
    return room ? g_guiHooks.engineRoom(*room) : nullptr;
}

struct Placement {
    Vector position{};
    Quaternion orientation;
};

// Looks at the room's first object only, while FindLookAtObject goes through them all. Gives
// nothing for a null room, an empty one or a missing part.
std::optional<Placement> FindPlayerHook(CRoom* room) {
    const CZypRoom* shown = EngineRoomOf(room);
    CZypObject* object = shown && shown->RoomGobCount() > 0 ? shown->GetRoomGob(0) : nullptr;
    Placement hook;
    if (!object || !object->GetPartPosition("playerhook", &hook.position, &hook.orientation))
        return std::nullopt;
    return hook;
}

CZypObject* FindLookAtObject(CRoom* room) {
    const CZypRoom* shown = EngineRoomOf(room);
    for (int index = 0; shown && index < shown->RoomGobCount(); ++index)
        if (CZypObject* object = shown->GetRoomGob(index); object && object->GetPart("lookat"))
            return object;
    return nullptr;
}

} // namespace

CGuiScene::CGuiScene()
    : m_pScene(NewCZypScene("scene"))
    , m_pCamera(NewCZypCamera("camera")) {
    m_pScene->DisableVisibilityGraph();
    m_pScene->SetFog(false);
    m_pCamera->SetClipDist(NearClip, FarClip);
    m_pCamera->AttachToScene(m_pScene.get(), AttachFlag::All);
}

CGuiScene::~CGuiScene() {
    // Models and camera are attached to the scene, so they go before it. The layouts are
    // dereferenced last, once the rooms are gone.
    m_Models.clear();
    m_pCamera.reset();
    m_pScene.reset();
    for (CRoom* room : m_pRooms)
        g_guiHooks.deleteRoom(room);
    for (const CExoString& layout : m_referencedLayouts)
        DereferenceLayout(layout);
}

CZypObject* CGuiScene::AddModel(const CExoString& model, int index) {
    CZypObject* object = NewCZypObject(model.CStr(), model.CStr());
    AddModel(object, index, true);
    return object;
}

bool CGuiScene::AddModel(CZypObject* model, int index, bool attach) {
    if (!model)
        return false;
    // With three models, index 1 inserts before the second, while 3 and -1 both append.
    const bool appends = index < 0 || index >= std::ssize(m_Models);
    m_Models.emplace(appends ? m_Models.end() : m_Models.begin() + index, model);
    if (attach)
        model->AttachToScene(m_pScene.get(), AttachFlag::All);
    return true;
}

bool CGuiScene::RemoveModel(int index, bool destroy) {
    if (index < 0 || index >= std::ssize(m_Models))
        return false;
    // Releasing first leaves a null pointer for erase, which would otherwise delete a model that
    // the caller wants to keep. Later models move down by one index.
    CZypObject* model = m_Models[index].release();
    m_Models.erase(m_Models.begin() + index);
    if (destroy)
        delete model;
    return true;
}

// Only the step from 0 to 1 adds the container; later references just count. hasContainer records
// whether that worked, so that DereferenceLayout removes only what was added here.
void CGuiScene::ReferenceLayout(const CExoString& name) {
    const CExoString key = name.LowerCase();
    ActiveLayout& layout = ActiveLayouts()[key];
    // The front end has loaded the rooms "aeg..." by itself.
    if (++layout.references == 1 && (key.Left(3) != "aeg" || g_guiHooks.isInGame()))
        layout.hasContainer = g_pExoResMan->AddResourceImageFile(ContainerOf(name), false, false, 0);
}

void CGuiScene::DereferenceLayout(const CExoString& name) {
    const auto found = ActiveLayouts().find(name.LowerCase());
    if (found == ActiveLayouts().end() || --found->second.references > 0)
        return;
    if (found->second.hasContainer)
        g_pExoResMan->RemoveResourceImageFile(ContainerOf(name));
    ActiveLayouts().erase(found);
}

bool CGuiScene::LoadLayout(const CExoString& name) {
    // The reference comes first, so that a container it adds is there for the reads below. A
    // failed load gives it back.
    ReferenceLayout(name);
    CLYT layout;
    if (!layout.LoadLayout(name)) {
        CExoDebug::Warning(__LINE__, __FILE__, "CGuiScene::LoadLayout(): Could not load Layout.");
        layout.SetResRef({});
        DereferenceLayout(name);
        return false;
    }
    m_sLayout = name;
    // One entry for each successful load, repeats included, so the destructor gives back as many
    // references as were taken.
    m_referencedLayouts.push_back(name);

    CIniParser parser;
    CIniParser* art = parser.LoadResource(name.CStr(), RESTYPE_ART) ? &parser : nullptr;
    if (art)
        g_guiHooks.applySceneArt(*m_pScene, *art);
    // A room that fails to load is skipped, and the layout still counts as loaded.
    for (const RoomLayout::Model& entry : layout.GetLayout().rooms)
        if (CRoom* room = g_guiHooks.loadRoom(*m_pScene, entry.name, entry.position, art))
            m_pRooms.push_back(room);
    return true;
}

CRoom* CGuiScene::ActivateCameraParms() {
    for (CRoom* room : m_pRooms)
        if (ActivateCameraParms(room))
            return room;
    return nullptr;
}

bool CGuiScene::ActivateCameraParms(CRoom* room) {
    constexpr float NormalSpeed = 1;
    CZypObject* target = FindLookAtObject(room);
    // A target means that room isn't null, as EngineRoomOf finds nothing for a null one. Without a
    // track, m_pCameraRoom keeps its earlier room.
    const auto track = target ? g_guiHooks.followTrack(*room, *m_pCamera, *target) : std::nullopt;
    if (!track)
        return false;
    m_pCamera->SetPosition(track->position);
    g_guiHooks.applyRoomSettings(*room, *m_pScene);
    target->PlayAnimation("ACTION", NormalSpeed, AnimFlag::PlayOnce | AnimFlag::NeverReuse, 0,
                          DefaultTransition, nullptr);
    m_pCameraRoom = room;
    m_pCamera->SetViewAngle(track->viewAngle);
    return true;
}

Vector CGuiScene::GetModelAttachPoint(CRoom* room) const {
    return FindPlayerHook(room).value_or(Placement()).position;
}

Quaternion CGuiScene::GetModelOrientation(CRoom* room) const {
    return FindPlayerHook(room).value_or(Placement()).orientation;
}

void CGuiScene::PointCameraAtPosition(Vector target, float height, const Vector* position) {
    if (position)
        m_pCamera->SetPosition(*position);
    // The vector runs from the point to the camera, so half a turn is added to its yaw to look
    // back. A target at the origin, a height of 1.5 and a camera at (0, 3, 1.5) give (0, 1, 0).
    const Vector toCamera = normalize(m_pCamera->GetPosition() - (target + zaxis * height));
    m_pCamera->SetOrientation(YawPitchRoll(Yaw(toCamera) + 180, 90 - Pitch(toCamera), 0));
}

// Needs a camera room. Without a player hook, the focus falls to the ground under the camera.
Vector CGuiScene::Focus() const {
    if (const auto hook = FindPlayerHook(m_pCameraRoom))
        return hook->position;
    const Vector camera = m_pCamera->GetPosition();
    return {camera.x, camera.y, g_guiHooks.groundHeight(*m_pCameraRoom, camera)};
}

void CGuiScene::Draw(float dt) {
    CGuiDrawable::Draw(dt);
    g_guiHooks.updateInterpolation(dt);
    const auto focus = m_pCameraRoom ? std::optional(Focus()) : std::nullopt;
    m_pScene->Animate(dt, true);
    if (focus)
        m_pScene->SetSceneFocus(*focus);

    if (!ZypGUISetupViewport(m_Extent.left, m_Extent.top, m_Extent.width, m_Extent.height, m_Color, true, 1))
        return;
    if (ZypGUISetupRenderViewport()) {
        m_pCamera->RenderScene();
        ZypGUICloseRenderViewport();
    }
    // The outer viewport is open here, even when the render viewport couldn't be set up.
    ZypGUICloseViewport();
}
