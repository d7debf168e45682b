/*
 * Connects the GUI library to the game by filling g_guiHooks with functions that reach the
 * application, the hero, the cameras and the rooms. InstallGuiHooks saves the former table before
 * it changes any entry, and RemoveGuiHooks puts that table back whole. The scene hooks let a panel
 * load a room, light it, run a camera along its track and delete it again.
 */
#include "game/hud/GuiHooks.h"

#include "engine/scene/CZypCamera.h"
#include "engine/scene/Scene.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CCameraTrackFollower.h"
#include "game/cameras/CameraType.h"
#include "game/campaign/advice/CTutorial.h"
#include "game/effects/CInterpManager.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CObjectStorage.h"
#include "game/world/rooms/ArtSettings.h"
#include "game/world/rooms/CRoom.h"
#include "game/world/rooms/IRoomSettingsReader.h"
#include "game/world/things/CArtPlaceable.h"
#include "gui/Hooks.h"

namespace {

// Holds one table only, so installing and removing must alternate: a second install in a row would
// save the game's own hooks here.
GuiHooks formerHooks;

// A scene in a panel takes its room's settings at once, and keeps its own camera.
class PanelScene final : public IRoomSettingsReader {
public:
    // Keeps only a reference, so the scene must outlive the reader.
    explicit PanelScene(CZypScene& scene)
        : m_scene(scene) {}

    CZypScene* RSRGetScene() override { return &m_scene; }
    CZypCamera* RSRGetCamera() override { return nullptr; }
    CPlayerCreature* RSRGetPlayerCreature() override { return nullptr; }
    int RSRAllowFadingSettings() override { return false; }
    // The same manager that the updateInterpolation hook advances.
    CInterpManager& RSRGetInterpManager() override { return *App().m_pInterpManager; }

private:
    CZypScene& m_scene;
};

bool HeroHas(Status status) {
    return Player() && Player()->GetStatus(status);
}

CZypCamera* CombatCamera() {
    // Null unless there are an active area and a hero and the combat camera is in use.
    return ActiveArea() && Player() && CurrentCameraType() == CameraType::Combat ? MainCamera() : nullptr;
}

std::vector<TapCandidate> TapCandidates() {
    std::vector<TapCandidate> candidates;
    for (CGameObject* object : Objects().GetAll()) {
        if (object->HasFlag(GameObjectFlag::Untargetable))
            continue;
        CCreature* creature = object->AsCCreature();
        const CArtPlaceable* placeable = object->AsCArtPlaceable();
        // A creature needs an animation base and must be a valid target for the hero. A placeable
        // needs at least 1 hit point and must be destructible; it carries no personal space of its
        // own.
        if (creature && creature->GetAnimBase() && Player()->IsValidCombatTarget(creature))
            candidates.push_back(
                {object->GetId(), object->GetPosition(), false, creature->GetPersonalSpace()});
        else if (placeable && placeable->m_nHitPoints >= 1 && !placeable->IsIndestructible())
            candidates.push_back({object->GetId(), object->GetPosition(), true});
    }
    return candidates;
}

CRoom* LoadRoom(CZypScene& scene, const CResRef& name, Vector position, CIniParser* art) {
    auto* room = new CRoom(name, position);
    // The order matters: the walk mesh must be loaded before it is moved to the room's position,
    // and m_pZypRoom is handed to the scene only after SpawnRoom. The art comes last and may be
    // null. The caller gets the room to keep and gives it back through deleteRoom.
    room->LoadWalkMesh();
    room->TransformToWorld();
    room->SpawnRoom(name, position, &scene);
    static_cast<Scene&>(scene).LoadRoom(room->m_pZypRoom);
    if (art)
        DotArtLoadRoom(*art, *room);
    return room;
}

std::optional<CameraTrackStart> FollowTrack(CRoom& room, CZypCamera& camera, CZypObject& target) {
    // A room without parameters or without a track gives no start, and the camera keeps the
    // behaviour it has.
    const CCameraParameters* parameters = room.m_pCameraParameters.get();
    if (!parameters || !parameters->m_pBezierTrack)
        return std::nullopt;
    auto* follower = new CCameraTrackFollower(camera.AsCZypObject(), &target, target.GetPart("lookat"));
    camera.SetBehavior(follower, true);
    // The follower is activated only once it is the camera's behaviour. What Activate returns goes
    // to the caller along with the track's field of view.
    return CameraTrackStart{follower->Activate(parameters, camera.AsCZypObject(), &target),
                            parameters->m_fCamFOV};
}

void InstallSceneHooks() {
    g_guiHooks.applySceneArt = [](CZypScene&, CIniParser& art) { DotArtLoadScene(art); };
    g_guiHooks.loadRoom = LoadRoom;
    g_guiHooks.deleteRoom = [](CRoom* room) { delete room; };
    g_guiHooks.engineRoom = [](CRoom& room) { return room.m_pZypRoom; };
    g_guiHooks.groundHeight = [](CRoom& room, Vector point) {
        return room.ComputeHeight(point.x, point.y, point.z);
    };
    g_guiHooks.followTrack = FollowTrack;
    g_guiHooks.applyRoomSettings = [](CRoom& room, CZypScene& scene) {
        // Lives only for this call, which is enough because fading is refused and the settings
        // apply at once.
        PanelScene reader(scene);
        room.SetRoomSettings(&reader, nullptr, false, false);
    };
    g_guiHooks.updateInterpolation = [](float seconds) { App().m_pInterpManager->Update(seconds); };
}

} // namespace

void InstallGuiHooks() {
    // Entries that aren't assigned below keep their former functions.
    formerHooks = g_guiHooks;
    g_guiHooks.isInGame = [] { return Gui().m_bInGame; };
    g_guiHooks.pointerMoved = [] { App().ResetIdleClock(); };
    g_guiHooks.showTutorial = [](uint32_t tutorial) { CTutorial::ShowTutorial(eTutorial::Screen, tutorial); };
    // Either the hero's status or the application's own mode is enough, so this can be true
    // without a hero.
    g_guiHooks.isFocusModeOn = [] { return HeroHas(Status::FocusMode) || App().IsInFocusMode(); };
    g_guiHooks.isChiModeOn = [] { return HeroHas(Status::ChiPowered); };
    g_guiHooks.combatCamera = CombatCamera;
    g_guiHooks.tapCandidates = TapCandidates;
    InstallSceneHooks();
}

void RemoveGuiHooks() {
    g_guiHooks = formerHooks;
}
