#include "game/cameras/CCameraKingdom.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGamePause.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/CCameraParameters.h"
#include "game/cameras/Pointer.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ground/FlatGeometry.h"
#include "input/CActionTrigger.h"
#include "input/InputSettings.h"

#include <algorithm>

namespace {

// The camera stands this high above the player's ground, and the pivot of a fighter no higher.
constexpr float StandingHeight = 2;
constexpr float CombatDistance = 5;
constexpr float LowestCombatHeight = 1.5f;
constexpr float Stiffness = 400;
constexpr float Damping = 20;
// The camera is pulled toward the line behind the player by this many metres, less the player's option.
constexpr float FullPull = 11;
constexpr float DistanceTolerance = 0.05f;
constexpr float TurnTolerance = 0.05f;

// Nearer to the player than this, the camera would look over his head. So it rises and looks down on him, the more the
// nearer it is.
constexpr float NearestLevelDistance = 1.5f;
constexpr float HighestRise = 1.2f;
constexpr float SteepestLookDown = 60; // in degrees

constexpr float HitRadius = 0.1f;
constexpr float WallClearance = 0.1f;
constexpr float RestingTolerance = 0.000005f;

// In degrees.
constexpr float LowestPitch = 82;
constexpr float HighestPitch = 102.5f;
constexpr float PitchReturnPerSecond = 35;
constexpr float PitchPerInput = 0.1f;
constexpr float BehindPlayerWithin = 30;
constexpr float TowardSelectionWithin = 45;

constexpr float PausedOrbitScale = 0.325f;
constexpr float LongestOrbitRamp = 15;

} // namespace

CCameraKingdom::CCameraKingdom(CZypObject* camera, CZypObject* followed, float distance, float height)
    : CFollowingCamera(camera, followed, CameraType::Exploration)
    , m_fDefaultHeight(std::min(height, StandingHeight))
    , m_fDefaultDistance(distance)
    , m_fPitch(LowestPitch) {
    Reset();
}

void CCameraKingdom::Reset() {
    m_fVerticalInput = m_fPreviousVerticalInput = 0;
    m_fFollowOption = static_cast<float>(App().m_pInputSettings->GetOption(InputOption::CameraFollow));
    m_fPitch = std::clamp(m_fPitch, LowestPitch, HighestPitch);
    m_bGroundFollow = true;
    m_fCurrentDistance = m_fDefaultDistance;
    m_fBaseGroundHeight = m_fLastGroundHeight = m_pFollowed ? m_pFollowed->GetPosition().z : 0;
    m_fTargetOffset = 0;
    m_bOrbiting = m_bMoving = m_bClipped = m_bMovingSideways = false;
    m_fOrbitRamp = 1;
    m_vOrbitPosition = {};
}

void CCameraKingdom::Activate(const CCameraParameters* parameters, CZypObject* camera, CZypObject* followed,
                              bool reset) {
    m_pObject = camera;
    SetFollowedObject(followed);
    if (reset)
        Reset();
    if (parameters) {
        m_bGroundFollow = parameters->m_bCamGroundFollow != 0;
        m_fDefaultDistance = parameters->m_fCamDistance;
        m_fDefaultHeight = std::min(parameters->m_fCamHeight, StandingHeight);
        m_fTargetOffset = parameters->m_fCamTargetOffset;
    }
    if (!camera || !followed)
        return;
    m_vPivot = GetHookPosition() + zaxis * m_fTargetOffset;
    m_vForward = GetFollowedForward();
    if (Player() && Player()->IsInCombatMode() &&
        !(m_pTransitionManager && m_pTransitionManager->m_pInputOverride)) {
        const Vector position = camera->GetPosition();
        m_fDefaultDistance = CombatDistance;
        m_fDefaultHeight =
            std::clamp(position.z - GetCameraGroundHeight(position), LowestCombatHeight, StandingHeight);
    }
}

int CCameraKingdom::Control(float dt) {
    if (!CZypBehavior::Control(dt))
        return 1;
    if (!m_pFollowed) {
        m_pObject->SetBehavior(nullptr, true);
        return 1;
    }
    const float step = std::min(dt, LongestStep);
    UpdatePivot();
    m_vPreviousForward = std::exchange(m_vForward, GetFollowedForward());
    UpdateShake(step);
    m_pObject->SetPosition(m_bOrbiting
                               ? m_vOrbitPosition
                               : InterpolatePosition(step, GetCameraPosition(m_pObject->GetPosition(), false),
                                                     Stiffness, Damping));
    PointToTarget();
    return 1;
}

void CCameraKingdom::UpdatePivot() {
    m_vPivot = GetHookPosition();
    const float highest = m_pFollowed->GetPosition().z + StandingHeight;
    if (m_vPivot.z > highest && Player() && Player()->IsInCombatMode())
        m_vPivot.z = highest;
    else
        m_vPivot.z += m_fTargetOffset;
    // A long step carries the player's body into a wall, until the ground puts it back. From inside a wall, the
    // camera would look for a place on its other side, where nobody sees him.
    if (Player())
        m_vPivot = Flat(Player()->GetPosition()) + zaxis * m_vPivot.z;
}

void CCameraKingdom::SetDefaultCamPosition() {
    if (!m_pFollowed || !m_pObject)
        return;
    UpdatePivot();
    m_pObject->SetPosition(GetCameraPosition(m_pObject->GetPosition(), true));
    PointToTarget();
}

void CCameraKingdom::ComeBeforeWall() {
    Vector hit;
    if (CameraHitCheck(m_vPivot, m_pObject->GetPosition(), hit) == SightBlocker::Nothing)
        return;
    // From where it is, the camera might want to go nowhere, and then it wouldn't look for walls.
    m_pObject->SetPosition(hit);
    m_pObject->SetPosition(GetCameraPosition(hit, false));
    PointToTarget();
}

// --- Where the camera stands

Vector CCameraKingdom::GetCameraPosition(const Vector& cameraPosition, bool behindFacing) {
    if (!m_pFollowed || !Player())
        return cameraPosition;
    const Vector facing = normalize(Player()->GetOrientation());
    const Vector toPivot = Flat(m_vPivot - cameraPosition);
    m_fCurrentDistance = std::min(magnitude(toPivot), 2 * m_fDefaultDistance);

    Vector offset = -facing * m_fDefaultDistance;
    if (!behindFacing) {
        offset = -normalize(toPivot) * m_fDefaultDistance - facing * (FullPull - m_fFollowOption);
        if (magnitude(offset) > m_fDefaultDistance)
            offset = normalize(offset) * m_fDefaultDistance;
    }
    Vector wanted = m_vPivot + offset;
    m_bClipped = false;
    wanted.z = GetDesiredCameraHeight(true);
    Vector position = ClipCamera(wanted);
    // When the player turns a corner, the camera tries the way that the player came before it closes in.
    if (m_bClipped && m_bMovingSideways && m_fCurrentDistance > m_fDefaultDistance - DistanceTolerance &&
        magnitude(m_vPreviousForward - m_vForward) > TurnTolerance)
        position = ClipCamera(wanted - GetFollowedForward());
    position.z = GetStandingHeight();
    position = ClipCamera(position);
    position.z += GetNearness(position) * HighestRise;
    return position;
}

// From 0, where the camera sees the player as usual, to 1 right above him.
float CCameraKingdom::GetNearness(const Vector& position) const {
    return std::max(1 - FlatDistance(position, m_vPivot) / NearestLevelDistance, 0.0f);
}

float CCameraKingdom::GetStandingHeight() {
    return (m_pFollowed ? GetCameraGroundHeight(m_pFollowed->GetPosition()) : m_fBaseGroundHeight) +
           StandingHeight;
}

float CCameraKingdom::GetDesiredCameraHeight(bool useDistanceModel) {
    constexpr float FarthestFromPivot = 3, Lift = 0.5f;
    if (!useDistanceModel || m_bGroundFollow)
        return GetStandingHeight();
    const float fullDistance = std::max(m_fDefaultDistance - DistanceTolerance, 1.0f);
    float height = m_fBaseGroundHeight + m_fDefaultHeight;
    if (m_bClipped && m_fCurrentDistance < fullDistance)
        height = std::lerp(m_vPivot.z - m_fTargetOffset, height, m_fCurrentDistance / fullDistance);
    height = std::clamp(height, m_vPivot.z - FarthestFromPivot, m_vPivot.z + FarthestFromPivot);
    return (height < m_fLastGroundHeight ? m_fLastGroundHeight + Lift : height) + Lift;
}

float CCameraKingdom::GetCameraGroundHeight(const Vector& point) {
    if (!m_pObject)
        return 0;
    if (!ActiveArea())
        return m_fBaseGroundHeight;
    const std::optional<float> ground = FindGroundUnder(point);
    const float underPivot = FindGroundUnder(m_vPivot).value_or(ground.value_or(m_fBaseGroundHeight));
    m_fLastGroundHeight = ground.value_or(std::numeric_limits<float>::lowest());
    if (!m_bGroundFollow) {
        if (!ground)
            return std::max(underPivot, m_fBaseGroundHeight);
        return *ground - underPivot > 1 ? *ground : underPivot;
    }
    if (!ground) {
        const bool hasClimbed = m_fBaseGroundHeight < m_vPivot.z - m_fTargetOffset - m_fDefaultDistance;
        return hasClimbed ? underPivot : m_fBaseGroundHeight;
    }
    return std::max(*ground, (*ground + underPivot) / 2);
}

Vector CCameraKingdom::ClipCamera(Vector wanted) {
    if (!m_pFollowed || !m_pObject)
        return {};
    if (!m_bOrbiting && !m_bMoving && magnitude(wanted - m_pObject->GetPosition()) < RestingTolerance)
        return wanted;
    Vector hit;
    m_bClipped = CameraHitCheck(m_vPivot, wanted, hit) != SightBlocker::Nothing;
    if (m_bClipped)
        wanted -= normalize(wanted - m_vPivot) * (magnitude(hit - wanted) + WallClearance);
    return wanted;
}

SightBlocker CCameraKingdom::CameraHitCheck(const Vector& from, const Vector& to, Vector& hit) const {
    const std::optional<Vector> placeable = FindPlaceableOnLine(from, to, HitRadius);
    const std::optional<Vector> wall = FindWallOnLine(from, to, HitRadius);
    if (IsNearer(placeable, wall, from)) {
        hit = *placeable;
        return SightBlocker::Placeable;
    }
    if (!wall)
        return SightBlocker::Nothing;
    hit = *wall;
    return SightBlocker::Wall;
}

void CCameraKingdom::PointToTarget() {
    if (!m_pFollowed || !m_pObject)
        return;
    if (m_fVerticalInput == 0 && m_fPreviousVerticalInput == 0) {
        if (InputSettings::GetLastUsedDevice())
            m_fPitch -= PitchReturnPerSecond * App().m_fFrameTime;
    } else if (m_inputWasHandled) {
        m_fPitch -= (m_fVerticalInput + m_fPreviousVerticalInput) / 2 * PitchPerInput;
    }
    m_fPitch = std::clamp(m_fPitch, LowestPitch, HighestPitch);
    m_inputWasHandled = false;
    const Vector position = m_pObject->GetPosition();
    const float pitch = m_fPitch - GetNearness(position) * SteepestLookDown;
    m_pObject->SetOrientation(YawPitchRoll(Yaw(m_vPivot - position), pitch, 0));
    FocusSceneOnFollowed();
}

// --- Input

void CCameraKingdom::HandleInput(float forward, float side, const CActionTrigger* records, float) {
    if (!m_pFollowed || !m_pObject || !Player() || IsAnyPanelUp({Panel::Paused}))
        return;
    const bool fighting = App().m_eInputClass == InputClass::Combat;
    const float cameraY =
        fighting ? records[CombatAction::CameraY].m_fValue : records[ExplorationAction::CameraY].m_fValue;
    float cameraX =
        fighting ? records[CombatAction::CameraX].m_fValue : records[ExplorationAction::CameraX].m_fValue;
    if (App().m_bGamePaused)
        cameraX *= PausedOrbitScale;
    m_fPreviousVerticalInput = std::exchange(m_fVerticalInput, cameraY);
    m_inputWasHandled = true;
    HidePointerUnlessUp(
        {Panel::InGameLoop, Panel::Confirmation, Panel::StyleSelectQuick, Panel::MGSpecialSelect});

    m_bMoving = forward != 0 || side != 0;
    m_bMovingSideways = side != 0;
    if (m_nAutoTurn == AutoTurn::BehindPlayer ||
        (m_nAutoTurn == AutoTurn::TowardSelection && Player()->GetSelectedObjectId().IsValid())) {
        if (m_bMoving || cameraX != 0 || cameraY != 0)
            m_nAutoTurn = AutoTurn::None;
        else
            cameraX = SteerAutoTurn();
    }
    OrbitCam(cameraX);
}

// The input that turns the camera toward its goal.
float CCameraKingdom::SteerAutoTurn() {
    const Vector player = Player()->GetPosition();
    const bool behind = m_nAutoTurn == AutoTurn::BehindPlayer;
    const CGameObject* selection = FindObject(Player()->GetSelectedObjectId());
    if (!behind && !selection)
        return 0;
    const Vector view = FlatDirection(player - m_pObject->GetPosition());
    const Vector goal =
        FlatDirection(behind ? Player()->GetOrientation() : selection->GetPosition() - player);
    const float angle = std::acos(std::clamp(dot(view, goal), -1.0f, 1.0f)) * DegreesPerRadian - m_fOrbitRamp;
    const float side = cross_z(view, goal) < 0 ? 1 : -1;
    if (angle > (behind ? BehindPlayerWithin : TowardSelectionWithin))
        return side;
    if (m_fOrbitRamp * m_fOrbitYaw > angle)
        FinishOrbitCam(angle * side);
    return 0;
}

void CCameraKingdom::OrbitCam(float yawInput) {
    if (!Player())
        return;
    // A panel that holds the game leaves the view as it is, also in the frame in which it opens.
    const bool mayLookRound = App().m_bGamePaused && !CGamePause::IsHeld();
    const bool steered = Player()->m_bLookToggle || mayLookRound;
    m_bOrbiting = steered || m_fOrbitRamp > 1;
    if (!m_bOrbiting)
        return;
    if (steered)
        m_fOrbitYaw = std::remainder(m_fOrbitYaw - yawInput, 360.0f);
    m_fOrbitRamp = std::clamp(m_fOrbitRamp + (steered ? 1 : -1), 1.0f, LongestOrbitRamp);
    m_vOrbitPosition = Player()->GetPosition() - YawPitchRoll(m_fOrbitYaw, 0, 0) * yaxis * m_fDefaultDistance;
    m_vOrbitPosition.z = GetStandingHeight();
}

void CCameraKingdom::FinishOrbitCam(float degrees) {
    m_bOrbiting = true;
    m_vOrbitPosition =
        m_vPivot + Quaternion(zaxis, DegToRad(degrees)) * (m_pObject->GetPosition() - m_vPivot);
    m_vOrbitPosition.z = GetStandingHeight();
    m_fOrbitRamp = 1;
    m_fOrbitYaw = 0;
}

void CCameraKingdom::SetIdle(bool idle) {
    if (idle && m_nAutoTurn == AutoTurn::None)
        m_nAutoTurn = AutoTurn::BehindPlayer;
    else if (!idle && m_nAutoTurn == AutoTurn::BehindPlayer)
        m_nAutoTurn = AutoTurn::None;
}
