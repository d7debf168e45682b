/*
 * Owns the player's cameras and decides which of them drives the main camera. InitiateTransition
 * settles the type and the parameters, leaves the old camera and enters the new one. Unless that
 * one takes over at once, the transition camera then blends toward it, and EndFinishedTransition
 * later lets EndTransition put the final camera in place. The steps share the current and previous
 * type and the parameters, which must be set before the first of them runs. Some of them also hold
 * the player's input through m_pInputOverride.
 */
#include "game/cameras/CCamTransitionManager.h"

#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/animation/CPlayerControl.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CCameraCombat.h"
#include "game/cameras/CCameraFirstPerson.h"
#include "game/cameras/CCameraKingdom.h"
#include "game/cameras/CCameraTrackFollower.h"
#include "game/cameras/CCameraTransition.h"
#include "game/cameras/CCutsceneCamera.h"
#include "game/cameras/CFlyCamera.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/moves/CCombatInput.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "input/CInputTypeManager.h"

namespace {

constexpr float ExplorationDistance = 4;
constexpr float ExplorationHeight = 2;
constexpr float SecondsUntilIdle = 7;
// From farther away, the camera jumps onto the track of the room that the player has entered, or off it.
constexpr float LongestGlide = 10;

CZypObject* CameraObject() {
    return MainCamera()->AsCZypObject();
}

void TakeViewAngle(const CCameraParameters& parameters) {
    // Parameters with an angle of 0 or less leave the view angle as it was.
    if (parameters.m_fCamFOV > 0)
        MainCamera()->SetViewAngle(parameters.m_fCamFOV);
}

const CRoom* FindRoomOf(const CPlayerCreature& player) {
    const CArea* area = ActiveArea();
    const CRoom* room = area ? area->GetRoom(player.GetPosition()) : nullptr;
    // A player who stands in no room of the area gets the room around the camera.
    return room || !area ? room : area->GetRoom(MainCamera()->GetPosition());
}

} // namespace

CCamTransitionManager::CCamTransitionManager(CPlayerCreature* player)
    : m_player(player) {
    UpdateCameraPointers();
    // The body's alpha at this moment is what InitiateTransition later puts back, so a body that
    // was faded in one view doesn't stay faded in the next.
    if (const CZypObject* body = GetFollowPart())
        m_fPlayerAlphaCeiling = body->GetModAlpha();
}

// A camera that is deleted takes itself off the main camera.
CCamTransitionManager::~CCamTransitionManager() {
    // Each destructor calls CleanCameraPointer on this manager, so the cameras go while its
    // members still exist. A reset empties the pointer before it deletes, and the release in that
    // call finds null.
    m_pCombatCamera.reset();
    m_pKingdomCamera.reset();
    m_pTrackFollower.reset();
    m_pTransitionCamera.reset();
    m_pCutsceneCamera.reset();
    m_pFlyCamera.reset();
    m_pFirstPersonCamera.reset();
}

CZypObject* CCamTransitionManager::GetFollowPart() const {
    return m_player && m_player->m_pAppearance ? m_player->m_pAppearance->GetCameraFollowPart() : nullptr;
}

// --- The cameras

void CCamTransitionManager::UpdateCameraPointers() {
    for (const CameraType type :
         {CameraType::Cutscene, CameraType::Exploration, CameraType::Combat, CameraType::Track,
          CameraType::FirstPerson, CameraType::Fly, CameraType::Transition})
        NewCameraPointer(type);
}

void CCamTransitionManager::NewCameraPointer(CameraType type) {
    if (!m_player)
        return;
    const auto make = [&]<class Camera>(std::unique_ptr<Camera>& camera, auto... arguments) {
        // A camera that exists is kept, so a repeated call makes only those that are gone.
        if (camera)
            return;
        camera = std::make_unique<Camera>(CameraObject(), arguments...);
        camera->m_pTransitionManager = this;
    };
    switch (type) {
    case CameraType::CutsceneRequest:
    case CameraType::Cutscene:
        return make(m_pCutsceneCamera, Campaign()->m_oidCutsceneObject);
    case CameraType::Exploration:
        return make(m_pKingdomCamera, GetFollowPart(), ExplorationDistance, ExplorationHeight);
    case CameraType::Combat:
        return make(m_pCombatCamera, m_player->GetId(), CObjectId());
    case CameraType::Track:
        return make(m_pTrackFollower, GetFollowPart(), nullptr);
    case CameraType::Transition:
        return make(m_pTransitionCamera, GetFollowPart());
    case CameraType::FirstPerson:
        return make(m_pFirstPersonCamera, GetFollowPart());
    case CameraType::Fly:
        return make(m_pFlyCamera, GetFollowPart());
    default:
        return;
    }
}

void CCamTransitionManager::CleanCameraPointer(CameraType type) {
    // Release and not reset: the call comes from the camera's own destructor, and a reset would
    // delete it again.
    const auto forget = [](auto& camera) { static_cast<void>(camera.release()); };
    switch (type) {
    case CameraType::CutsceneRequest:
    case CameraType::Cutscene:
        return forget(m_pCutsceneCamera);
    case CameraType::Exploration:
        return forget(m_pKingdomCamera);
    case CameraType::Combat:
        return forget(m_pCombatCamera);
    case CameraType::Track:
        return forget(m_pTrackFollower);
    case CameraType::Transition:
        return forget(m_pTransitionCamera);
    case CameraType::FirstPerson:
        return forget(m_pFirstPersonCamera);
    case CameraType::Fly:
        return forget(m_pFlyCamera);
    default:
        return;
    }
}

void CCamTransitionManager::ReAttachPlayer() {
    CZypObject* body = GetFollowPart();
    if (!body)
        return;
    // The combat camera gets the player's id. The five others hold the body itself, and would go
    // on following the old one.
    m_pCombatCamera->SetTargets(m_player->GetId(), {}, true);
    for (CFollowingCamera* camera : std::initializer_list<CFollowingCamera*>{
             m_pKingdomCamera.get(), m_pTrackFollower.get(), m_pFirstPersonCamera.get(), m_pFlyCamera.get(),
             m_pTransitionCamera.get()})
        camera->SetFollowedObject(body);
}

void CCamTransitionManager::EnterRoom(const CCameraParameters* parameters, bool first) {
    const bool onTrack = m_nCurrentType == CameraType::Track;
    // Other cameras take no notice of rooms. When exploration is asked for later without
    // parameters, InitiateTransition looks the room up itself.
    if (m_player->IsInCombatMode() || !(onTrack || m_nCurrentType == CameraType::Exploration))
        return;
    const bool toTrack = parameters && parameters->m_pBezierTrack;
    // Between two rooms without a track no transition is needed; the exploration camera just takes
    // the new parameters.
    if (!onTrack && !toTrack) {
        m_pKingdomCamera->Activate(parameters, CameraObject(), GetFollowPart(), false);
        return;
    }
    // The area's scene comes back after a page that shows the player.
    if (onTrack && parameters == m_pParameters)
        return;
    // To a player who was put into the room, the camera would glide through walls.
    m_bJumpToStart = first || magnitude(MainCamera()->GetPosition() - m_player->GetPosition()) > LongestGlide;
    // InitiateTransition reads and clears m_bJumpToStart, so the flag has to be set before the
    // change is asked for.
    m_player->SetCameraBehavior(toTrack ? CameraType::Track : CameraType::Exploration, parameters);
}

void CCamTransitionManager::CheckPlayerIdle() {
    if (App().m_eInputClass != InputClass::Exploration)
        return;
    const bool idle = App().GetSecondsSinceInput() > SecondsUntilIdle;
    // Idling begins only under the exploration camera but ends under any. After 8 seconds without
    // input the track camera changes nothing here, while fresh input still clears an idle state
    // left from before.
    if (!idle || m_nCurrentType == CameraType::Exploration)
        m_pKingdomCamera->SetIdle(idle);
}

// --- Transitions

CameraType CCamTransitionManager::CheckCombatCamera(CameraType type, CPlayerCreature* player) const {
    // Only a wish for exploration during combat with the target lock on is examined. Any other
    // type passes unchanged.
    if (!player || type != CameraType::Exploration || !player->IsInCombatMode() || !player->m_bTargetLock)
        return type;
    if (!player->m_TargetingSystem->GetMainCombatTarget().IsValid()) {
        // Without a main target the wish is granted from the combat, first-person and fly cameras,
        // and from a cut-scene when no hostiles are left in the combat area.
        if (m_nCurrentType == CameraType::Cutscene && player->GetNumberOfHostilesInCombatArea() == 0)
            return CameraType::Exploration;
        if (m_nCurrentType == CameraType::Combat || m_nCurrentType == CameraType::FirstPerson ||
            m_nCurrentType == CameraType::Fly)
            return CameraType::Exploration;
    }
    // None refuses the wish: with a valid target and the combat camera active, the view stays as
    // it is. When there is no camera yet, combat is the one to start with.
    return m_nCurrentType == CameraType::None ? CameraType::Combat : CameraType::None;
}

bool CCamTransitionManager::IsTransitionRunning() const {
    return m_pTransitionCamera && m_pTransitionCamera->m_bTransitioning;
}

// Whether this transition ends a cut-scene, and the view becomes again what it was before.
bool CCamTransitionManager::GivesBackView() const {
    return m_nPreviousType == CameraType::Cutscene && m_nCurrentType == CameraType::Exploration &&
           !m_player->IsInCombatMode() && m_bMayRestorePosition;
}

void CCamTransitionManager::InitiateTransition(CameraType type, const CCameraParameters* parameters) {
    // A refusal returns before anything is changed, so the one-shot flags wait for the next
    // transition that goes through.
    type = m_bLocked || !m_player ? CameraType::None : CheckCombatCamera(type, m_player);
    if (type == CameraType::None)
        return;
    if (!parameters) {
        const CRoom* room = FindRoomOf(*m_player);
        if (!room)
            return;
        // Null for a room without parameters, which the steps below check for.
        parameters = room->m_pCameraParameters.get();
    }
    // Both types change before any camera is left or entered, because those steps choose by the
    // pair. Going from Cutscene to Exploration leaves Cutscene as the previous type, and
    // GivesBackView looks for just that.
    m_nPreviousType = std::exchange(m_nCurrentType, type);
    m_pParameters = parameters;

    // Asked now, since LeavePreviousCamera deactivates a blend that is still running.
    const bool interrupted = IsTransitionRunning();
    LeavePreviousCamera();
    // These starting values hold wherever the entered camera sets none of its own.
    if (Blend blend{MainCamera()->GetPosition(), m_player->GetPosition()}; EnterCamera(interrupted, blend))
        StartBlend(blend);

    if (CZypObject* body = GetFollowPart(); body && body->GetModAlpha() != m_fPlayerAlphaCeiling)
        body->SetModAlpha(m_fPlayerAlphaCeiling);
    // The flags serve one transition. Permission to restore the view comes back by itself, so
    // withholding it affects only a single transition.
    m_bResetKingdomPosition = m_bJumpToStart = false;
    m_bMayRestorePosition = true;
}

void CCamTransitionManager::LeavePreviousCamera() {
    m_pKingdomCamera->Leave();
    // A blend that is cut short never reaches its own end, so the input it held is freed here.
    if (IsTransitionRunning()) {
        m_pTransitionCamera->Deactivate();
        CleanTransitionInput();
    }
    if (m_nPreviousType == CameraType::FirstPerson && m_pFirstPersonCamera->m_bActive) {
        // EnterExplorationCamera hands this on when it asks for the camera's position.
        m_bResetKingdomPosition = true;
        m_pFirstPersonCamera->Deactivate();
        m_player->m_bLookWanted = false;
    }
    if (m_nPreviousType == CameraType::Combat && m_nCurrentType != CameraType::Combat) {
        m_pCombatCamera->ResetAlpha();
        // The fighters wait for the end of the blend into the combat camera, which may have been cut short.
        m_player->EndCombatCameraTransition();
    }
    // Clears up after an earlier end of combat. If this transition ends a combat too, EnterCamera
    // sets the flag again afterwards.
    if (std::exchange(m_bCombatEnding, false))
        CleanTransitionInput();
}

// True when the transition camera is to blend to it.
bool CCamTransitionManager::EnterCamera(bool interrupted, Blend& blend) {
    switch (m_nCurrentType) {
    case CameraType::CutsceneRequest:
    case CameraType::Cutscene:
        EnterCutsceneCamera(interrupted);
        return false;
    case CameraType::Fly:
        MainCamera()->SetBehavior(m_pFlyCamera.get(), false);
        return false;
    case CameraType::FirstPerson:
        // EndTransition frees the input once the blend is over.
        HoldInput();
        blend.destination = m_pFirstPersonCamera->GetPosition();
        m_pTransitionCamera->SetTransitionToHeadCam(true);
        return true;
    case CameraType::Combat:
        if (m_pParameters)
            EnterCombatCamera(blend);
        return true;
    case CameraType::Track:
        // Without parameters the camera isn't activated here, yet the blend still runs with its
        // starting values.
        return !m_pParameters || EnterTrackCamera(blend);
    case CameraType::Exploration:
    case CameraType::Transition:
        return !m_pParameters || EnterExplorationCamera(blend);
    default:
        return false;
    }
}

void CCamTransitionManager::EnterCutsceneCamera(bool interrupted) {
    // Only the exploration view is remembered, as it is the one that a cut-scene gives back.
    if (m_nPreviousType == CameraType::Exploration) {
        // During a blend the camera is still on its way, so the place it was heading for is kept
        // instead.
        m_vPreviousCameraPosition =
            interrupted ? m_pTransitionCamera->m_vDestination : MainCamera()->GetPosition();
        m_vPreviousPlayerPosition = m_player->GetPosition();
    }
    m_pCutsceneCamera->Reset(CameraObject(), Campaign()->m_oidCutsceneObject);
    MainCamera()->SetBehavior(m_pCutsceneCamera.get(), false);
}

void CCamTransitionManager::EnterCombatCamera(Blend& blend) {
    m_player->m_bLookWanted = false;
    // The exchange comes first in the condition, so the flag is used up even when the player comes
    // from first person.
    if (!std::exchange(m_bNoCombatInputOverride, false) && m_nPreviousType != CameraType::FirstPerson)
        HoldInput();
    m_player->StartCombatCameraTransition();
    m_pCombatCamera->Activate();
    m_pCombatCamera->m_fMaxHeightAboveGround = m_pParameters->m_fCamHeightMax;
    m_pCombatCamera->GetCameraPosition(blend.destination, blend.lookAt);
}

// False when the camera goes straight back to where it stood before a cut-scene.
bool CCamTransitionManager::EnterExplorationCamera(Blend& blend) {
    // The three cases exclude each other. A return from a cut-scene neither plays the end of a
    // combat nor touches the input flag.
    const bool snapsBack = GivesBackView();
    if (snapsBack)
        SetPreviousPosition();
    else if (m_nPreviousType == CameraType::Combat && m_player->ShouldPlayCombatEndTransition())
        StartCombatEndTransition(m_player);
    else if (!m_player->m_bTargetLock)
        m_bNoCombatInputOverride = true;

    m_pKingdomCamera->Activate(m_pParameters, CameraObject(), GetFollowPart(), true);
    TakeViewAngle(*m_pParameters);
    // At once, since a box may come up that stops the player's updates.
    if (snapsBack) {
        // Puts the exploration camera in charge without a blend. The false below then keeps
        // StartBlend from handing the main camera to the transition camera.
        EndTransition();
        m_pKingdomCamera->ComeBeforeWall();
        return false;
    }
    if (m_bJumpToStart)
        m_pKingdomCamera->SetDefaultCamPosition();
    blend.destination =
        m_pKingdomCamera->GetCameraPosition(MainCamera()->GetPosition(), m_bResetKingdomPosition);
    return true;
}

// False when the camera is at its place at once.
bool CCamTransitionManager::EnterTrackCamera(Blend& blend) {
    blend.destination = m_pTrackFollower->Activate(m_pParameters, CameraObject(), GetFollowPart());
    TakeViewAngle(*m_pParameters);
    if (!m_bJumpToStart)
        return true;
    // A jump does in one go what a blend would do over several frames: it places the camera, ends
    // the transition and runs one step of zero seconds to set the view.
    MainCamera()->SetPosition(blend.destination + m_pParameters->m_pBezierTrack->m_vCamPathOffset);
    EndTransition();
    m_pTrackFollower->Control(0);
    return false;
}

void CCamTransitionManager::StartBlend(const Blend& blend) {
    if (IsTransitionRunning())
        return;
    // With the camera already at the destination, the blend has no distance left to cover.
    if (m_bJumpToStart)
        MainCamera()->SetPosition(blend.destination);
    MainCamera()->SetBehavior(m_pTransitionCamera.get(), false);
    m_pTransitionCamera->Activate(blend.destination, m_pParameters, blend.lookAt, CameraObject(),
                                  m_nCurrentType == CameraType::Combat ? nullptr : GetFollowPart());
    if (m_player->m_pPlayerControl)
        m_player->m_pPlayerControl->AsCPlayerControlCamRelative()->m_bCameraChanged = true;
}

// The flag is cleared first, because the end of one transition may start the next.
void CCamTransitionManager::EndFinishedTransition() {
    // The order of the test matters: while a blend runs, the exchange isn't reached and the
    // pending flag survives for a later call.
    if (!IsTransitionRunning() && std::exchange(m_player->m_bCameraTransitionPending, false))
        EndTransition();
}

void CCamTransitionManager::EndTransition() {
    // Stays null for the cut-scene and fly cameras, which EnterCamera has already given to the
    // main camera.
    CBehaviourCamera* next = nullptr;
    if (m_nCurrentType == CameraType::Combat) {
        m_player->EndCombatCameraTransition();
        next = m_pCombatCamera.get();
    } else if (m_nCurrentType == CameraType::Track) {
        m_pTrackFollower->Activate(m_pParameters, nullptr, nullptr);
        next = m_pTrackFollower.get();
    } else if (m_nCurrentType == CameraType::FirstPerson) {
        // Starts from the player's own yaw, so the view faces the way the body does.
        m_pFirstPersonCamera->Activate(Yaw(m_player->GetOrientation()));
        next = m_pFirstPersonCamera.get();
    } else if (m_nCurrentType == CameraType::Exploration || m_nCurrentType == CameraType::Transition) {
        next = m_pKingdomCamera.get();
    }
    if (next) {
        m_pTransitionCamera->Deactivate();
        MainCamera()->SetBehavior(next, false);
    }
    // At the end of a combat the input stays held beyond the blend. The next transition frees it
    // in LeavePreviousCamera if nothing has done so before.
    if (!m_bCombatEnding)
        CleanTransitionInput();
}

void CCamTransitionManager::StartCombatEndTransition(CPlayerCreature* player) {
    m_bCombatEnding = true;
    m_nCombatEndingFrames = 0;
    player->CleanTemporaryStyle(false);
    player->DeactivateProjectiles();
    // Here the combat areas are shut down at once and the input isn't held.
    if (player->m_bIgnoreCombatEndTransition) {
        Combat().DeactivatePlayerCombatAreas(true);
        return;
    }
    Combat().m_pCombatInput->Reset();
    HoldInput();
}

void CCamTransitionManager::HoldInput() {
    // A second hold replaces the first, so one CleanTransitionInput is enough however often the
    // input was held.
    m_pInputOverride = std::make_unique<CInputTypeManager>(INPUT_NONE);
}

void CCamTransitionManager::CleanTransitionInput() {
    m_pInputOverride.reset();
}

void CCamTransitionManager::SetPreviousPosition() {
    // Keeps the camera's offset from the player, who may have been moved meanwhile. With the
    // camera remembered at (0, -4, 2), the player at the origin and now at (5, 0, 0), it goes to
    // (5, -4, 2). A zero vector means that nothing was remembered.
    if (m_vPreviousCameraPosition != Vector{})
        MainCamera()->SetPosition(m_player->GetPosition() + m_vPreviousCameraPosition -
                                  m_vPreviousPlayerPosition);
    // Cleared so that a later cut-scene that began outside exploration doesn't bring back an old
    // view.
    m_vPreviousCameraPosition = m_vPreviousPlayerPosition = {};
}
