/*
 * Places the player in an area and takes him out again, picks the camera that follows him, and
 * frees him when he is stuck. Activate settles id and position first, then starts the cameras, and
 * only then checks the room and brings the follower, because the room check reads the camera's
 * position and the follower appears at the player's. The camera transition manager is made on
 * activation and dropped in Deactivate; without it, SetCameraBehavior and
 * RestoreDefRoomCameraBehavior return at once. GetUnstickRange and SetStuckThisFrame share the
 * count of stuck frames and the long-stuck flag.
 */
#include "core/base/CExoDebug.h"
#include "core/formats/C2DA.h"
#include "core/resources/CExoResMan.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/app/ArtistOverride.h"
#include "game/app/CAppBase.h"
#include "game/app/Editions.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/CCameraCombat.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CTargetingSystem.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatHealth.h"
#include "game/player/CPlayerCreature.h"
#include "game/player/PlayersTable.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "sound/CExoSound.h"

namespace {

// As the range of a search for a place to stand.
constexpr float WholeArea = 1000;
constexpr int LongestJitter = 30; // in frames

// The table of players may name a resource image with a hero's own models.
void AddResourceImage(int appearance) {
    // The appearance number is the row in the table; an empty Model cell adds nothing.
    const std::unique_ptr<C2DA> players = LoadPlayersTable();
    if (const CExoString image = TableRow(players.get(), appearance).Text("Model"); !image.IsEmpty())
        g_pExoResMan->AddResourceImageFile("HD0:\\Data\\" + image, 0, 0, 0);
}

// An empty tag, a tag that no waypoint has, and a waypoint outside any area all leave the player
// where he is.
void MoveToWaypoint(CPlayerCreature& player, const CExoString& tag) {
    const CGameObject* waypoint =
        tag.IsEmpty() ? nullptr : Objects().GetObjectByTag(tag, 0, ObjectType::Waypoint);
    if (!waypoint || !waypoint->GetArea())
        return;
    player.m_cPositional.SetPosition(waypoint->GetPosition());
    player.m_cPositional.SetOrientation(waypoint->GetOrientation());
}

void RefreshBars() {
    if (auto* bars = Gui().Find<CPanelCombatHealth>())
        bars->UpdateStats();
}

// An area must be active, since the camera goes into that area's scene.
void AttachMainCamera() {
    MainCamera()->AttachToScene(ActiveArea()->GetScene(), AttachFlag::All);
    App().AttachPlayerCreatureToArea(MainCamera());
    RefreshBars();
}

void StartCameras(CPlayerCreature& player) {
    AttachMainCamera();
    if (!player.m_pCamTransitionManager)
        player.m_pCamTransitionManager = std::make_unique<CCamTransitionManager>(&player);
    // Both flags are set before the transition is started, so that it finds them in place.
    player.m_pCamTransitionManager->m_bResetKingdomPosition = true;
    player.m_pCamTransitionManager->m_bJumpToStart = true;
    player.SetCameraBehavior(CameraType::Exploration);
}

// The area enters the room when it activates its objects.
void FindRoom(CPlayerCreature& player, const CArea& area) {
    player.DetermineRoom();
    // One of the two inside a room is enough; the assertion fires only when both are outside.
    if (area.GetRoomIndex(player.GetPosition()) == RoomSet::NoRoom &&
        area.GetRoomIndex(MainCamera()->GetPosition()) == RoomSet::NoRoom)
        CExoDebug::Assert(__LINE__, __FILE__, "Neither player nor camera is in a room.");
}

// Clears the frame and time marks left from before, then puts the selected follower at the
// player's present place. No valid selection, or a state of Unknown for the current subtype, means
// that nobody is brought.
void BringFollower(CPlayerCreature& player) {
    player.m_nLastBreadcrumbFrame = player.m_nLastHenchmanStepFrame = 0;
    player.m_nHenchmanCombatStartTime = 0;
    const int slot = player.m_nSelectedHenchman;
    const CHenchmanInfo* follower = player.GetHenchmanInfo(slot);
    if (follower && player.GetHenchmanState(slot, follower->m_nCurSubtype) != HenchmanState::Unknown)
        player.ActivateHenchman(slot, follower->m_nCurSubtype, player.GetPosition(), player.GetOrientation(),
                                /*snapToCamera=*/true, player.GetId(), /*noEffect=*/true, /*force=*/true);
}

} // namespace

void CPlayerCreature::Activate(const CExoString& waypointTag) {
    CArea& area = *ActiveArea();
    MoveIdToArea(area.GetId().GetArea());
    AddResourceImage(GetAppearanceType());
    MoveToWaypoint(*this, waypointTag);
    CCreature::Activate();

    // The override is emptied as it is read, so it holds for one activation only; the next one
    // starts from the player's own position again.
    const Vector place = std::exchange(g_overridePosition, std::nullopt).value_or(GetPosition());
    // If the search finds nothing, the player stays where the waypoint or his earlier position put
    // him.
    if (Vector start; area.ComputeSafeLocation(place, WholeArea, &GetPathInfo(), false, &start))
        SetPositionFar(start, true);
    if (!m_pAnimBase)
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CArea::ActivateArea(): No AnimBase for PLAYER! Crashy crashy!");
    StartCameras(*this);
    FindRoom(*this, area);

    // The state handed over is the one already in force, so the choice of music doesn't change
    // here.
    if (g_pExoSound)
        g_pExoSound->SetMusicState(g_pExoSound->GetMusicState(), true, false);
    BringFollower(*this);
    UpdateHeartbeatFeedback();
    if (const TableRow appearance = GetAppearanceRow(); appearance.Has("DefaultSoundSet"))
        SoundSource_SetSoundSet(appearance.Text("DefaultSoundSet"));
}

// Replaces only the area bits of the id. An id that isn't valid yet is first exchanged for a
// dynamic player id. The shift binds tighter than the mask, so an area number too large for its
// bits is cut off and can't spill into the other parts.
void CPlayerCreature::MoveIdToArea(uint32_t area) {
    const uint32_t id = GetId().IsValid() ? GetId() : CObjectId::Dynamic(ObjectType::PlayerCreature, 0, 0);
    SetId((id & ~CObjectId::MASK_AREA) | (area << CObjectId::SHIFT_AREA & CObjectId::MASK_AREA));
}

int CPlayerCreature::Deactivate(int argument) {
    StopHeartbeatFeedback();
    ClearPassiveSelection(true);
    if (CArea* area = ActiveArea())
        area->GetRooms().ForgetCurrentRoom();
    const int result = CCreature::Deactivate(argument);
    // Destroyed after the base class has finished; the next Activate builds a new one.
    m_pCamTransitionManager = nullptr;
    return result;
}

void CPlayerCreature::Transform(int appearance, int headType) {
    CCreature::Transform(appearance, headType);
    // Without a manager there are no cameras to adapt, and the change of body is already complete.
    if (!m_pCamTransitionManager)
        return;
    AttachMainCamera();
    m_pCamTransitionManager->ReAttachPlayer();

    // Has an effect only while the combat camera is the current one.
    SetCombatCameraBehavior(CombatCameraBehavior::Transformed);
    if (CurrentCameraType() == CameraType::Exploration)
        SetCameraBehavior(CameraType::Exploration);
    // The combat camera is given its targets even when another camera is current, so long as it
    // exists.
    if (CCameraCombat* camera = m_pCamTransitionManager->m_pCombatCamera.get())
        camera->SetTargets(GetId(), m_TargetingSystem->GetMainCombatTarget(), false);
}

// --- Cameras.

void CPlayerCreature::SetCameraBehavior(CameraType type, const CCameraParameters* parameters) {
    // While a cutscene runs, only the two cutscene types get through; any other request is
    // dropped, not kept for later.
    const bool forCutscene = type == CameraType::CutsceneRequest || type == CameraType::Cutscene;
    if (!m_pCamTransitionManager || (IsCutsceneRunning() && !forCutscene))
        return;
    m_bCameraTransitionPending = true;
    m_pCamTransitionManager->InitiateTransition(type, parameters);
}

bool CPlayerCreature::SetCombatCameraBehavior(CombatCameraBehavior behavior) {
    // This check is what makes the cast below valid.
    if (CurrentCameraType() != CameraType::Combat)
        return false;
    static_cast<CCameraCombat*>(CurrentCameraBehavior())->SetCombatCameraBehavior(behavior);
    return true;
}

// A room's camera track comes first, then the look toggle, which merely records the wish, and last
// the exploration camera. The transitions go straight to the manager, past the cutscene check in
// SetCameraBehavior.
void CPlayerCreature::RestoreDefRoomCameraBehavior() {
    if (!m_pCamTransitionManager)
        return;
    m_bCameraTransitionPending = true;
    const CRoom* room = ActiveArea()->GetRoom(GetPosition());
    if (!room)
        CExoDebug::Warning(
            __LINE__, __FILE__,
            "RestoreDefRoomCameraBehavior: No room found when trying to restore default camera behavior");
    else if (room->m_pCameraParameters && room->m_pCameraParameters->m_pBezierTrack)
        m_pCamTransitionManager->InitiateTransition(CameraType::Track, room->m_pCameraParameters.get());
    else if (m_bLookToggle)
        m_bLookWanted = true;
    else
        m_pCamTransitionManager->InitiateTransition(CameraType::Exploration);
}

// --- Jitter, and getting stuck.

void CPlayerCreature::SetJittering(const Vector& movement, const Vector& desired, int frames) {
    // Thirty frames is already too long: 29 stores the movement and turns prevention on, while 30
    // turns it off and leaves the stored values as they were.
    m_bPreventJitter = frames < LongestJitter;
    if (!m_bPreventJitter)
        return;
    m_nJitterFrames = frames;
    m_vJitterMovement = movement;
    m_vJitterDesiredMovement = desired;
}

// 0 for a frame in which nothing is sought.
float CPlayerCreature::GetUnstickRange() {
    // A stage holds for counts below untilFrame, so the table must stay in ascending order.
    struct Stage {
        int untilFrame;
        float personalSpaces;
    };
    constexpr Stage Stages[] = {{30, 0}, {60, 1}, {120, 2}, {240, 5}};
    constexpr int RestingFrame = 60;

    // One frame in sixty is skipped: at counts 300, 360 and so on the range is 0, and in between
    // the whole area is searched.
    if (m_bLongStuck)
        return m_nStuckFrames % RestingFrame == 0 ? 0 : WholeArea;
    // Counts 0 to 29 give 0, 30 to 59 one personal space, 60 to 119 two, and 120 to 239 five. From
    // 240 on the flag takes over.
    for (const Stage& stage : Stages)
        if (m_nStuckFrames < stage.untilFrame)
            return stage.personalSpaces * GetPersonalSpace();
    m_bLongStuck = true;
    return WholeArea;
}

void CPlayerCreature::SetStuckThisFrame(bool stuck) {
    if (stuck) {
        const float range = GetUnstickRange();
        Vector place;
        // A range above zero is raised to at least 1: with a personal space of 0.4, the second
        // stage gives 0.4 and searches 1, the last gives 2 and searches 2.
        if (range <= 0 || !ActiveArea()->ComputeSafeLocation(GetPosition(), std::max(range, 1.f),
                                                             &GetPathInfo(), false, &place)) {
            // Skipped frames count as well; otherwise the count would stay at a resting frame and
            // the search would never resume.
            ++m_nStuckFrames;
            return;
        }
        SetPosition(place);
    }
    // Reached when the player isn't stuck or has just been moved, so the next trouble starts again
    // from the first stage.
    m_nStuckFrames = 0;
    m_bLongStuck = false;
}
