/*
 * Keeps a camera near the player as he explores or fights. HandleInput stores the vertical input
 * and works out an orbit. Control then refreshes the pivot, takes the orbit's place or springs
 * toward the one from GetCameraPosition, and ends in PointToTarget, which turns the camera and
 * sets the near clip. Clipping, ground probes and aim all read m_vPivot, so it must be current
 * before they run.
 */
#include "game/cameras/CCameraKingdom.h"

#include "engine/scene/CZypCamera.h"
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

constexpr float HitRadius = 0.1f;
constexpr float WallClearance = 0.1f;
// Nearer than this, the camera would see little but the player's hat.
constexpr float NearestToPlayer = 1.75f;
constexpr float UsualNearClip = 0.1f;

// In degrees.
constexpr float LowestPitch = 82;
constexpr float HighestPitch = 102.5f;
// The whole way back from the highest pitch, 20.5 degrees, takes about 0.6 seconds.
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

CCameraKingdom::~CCameraKingdom() {
    Leave();
}

// Undoes the near clip that LookPastWalls may have pushed out, which would otherwise stay set on
// the camera object.
void CCameraKingdom::Leave() {
    SetNearClip(UsualNearClip);
}

// Distance, default height, orbit yaw and auto turn survive a reset. The followed object's height
// becomes the base ground, the fallback where a probe finds none.
void CCameraKingdom::Reset() {
    m_fVerticalInput = m_fPreviousVerticalInput = 0;
    m_fFollowOption = static_cast<float>(App().m_pInputSettings->GetOption(InputOption::CameraFollow));
    m_fPitch = std::clamp(m_fPitch, LowestPitch, HighestPitch);
    m_bGroundFollow = true;
    m_fBaseGroundHeight = m_fLastGroundHeight = m_pFollowed ? m_pFollowed->GetPosition().z : 0;
    m_fTargetOffset = 0;
    m_bOrbiting = false;
    m_fOrbitRamp = 1;
    m_vOrbitPosition = {};
}

void CCameraKingdom::Activate(const CCameraParameters* parameters, CZypObject* camera, CZypObject* followed,
                              bool reset) {
    m_pObject = camera;
    SetFollowedObject(followed);
    // Reset comes before the parameters, since it would overwrite their ground follow and target
    // offset. Without parameters, the earlier distance and height stay.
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
    // The pivot must be set before the height is measured below, because the ground probe also
    // looks under the pivot.
    m_vPivot = GetHookPosition() + zaxis * m_fTargetOffset;
    if (Player() && Player()->IsInCombatMode() &&
        !(m_pTransitionManager && m_pTransitionManager->m_pInputOverride)) {
        const Vector position = camera->GetPosition();
        m_fDefaultDistance = CombatDistance;
        // A fight keeps the camera's present height above the ground, within limits: 1.2 becomes
        // 1.5, and 3 becomes 2.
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
    // The cap keeps one long frame from driving the spring too far. An orbit skips the spring and
    // sets its place outright.
    const float step = std::min(dt, LongestStep);
    UpdatePivot();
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
    // A fighter's hook that is too high is lowered and gets no target offset. With the feet at 0,
    // a hook at 2.4 and an offset of 0.3, the pivot is at 2 in combat and at 2.7 otherwise.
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

// Needs a camera object, and clips against the pivot as last updated, so that must already be
// right for the player's present place.
void CCameraKingdom::ComeBeforeWall() {
    m_pObject->SetPosition(ClipCamera(m_pObject->GetPosition()));
    PointToTarget();
}

// --- Where the camera stands

Vector CCameraKingdom::GetCameraPosition(const Vector& cameraPosition, bool behindFacing) {
    if (!m_pFollowed || !Player())
        return cameraPosition;
    const Vector facing = normalize(Player()->GetOrientation());
    Vector offset = -facing * m_fDefaultDistance;
    if (!behindFacing) {
        // The present direction from the pivot is mixed with a pull behind the player. At distance
        // 4 and option 10 the pull is 1, so a camera at his side gets an offset of 4 sideways and
        // 1 back, scaled down to 4 in all. A camera straight in front gets 4 - 1 = 3 and comes
        // closer first, because short offsets aren't lengthened.
        offset = normalize(Flat(cameraPosition - m_vPivot)) * m_fDefaultDistance -
                 facing * (FullPull - m_fFollowOption);
        if (magnitude(offset) > m_fDefaultDistance)
            offset = normalize(offset) * m_fDefaultDistance;
    }
    Vector position = ClipCamera(Flat(m_vPivot + offset) + zaxis * GetDesiredCameraHeight(true));
    // Setting the standing height moves the place off the line that was just checked, so it has to
    // be clipped again.
    position.z = GetStandingHeight();
    return ClipCamera(position);
}

// What hides the player brings the camera nearer to him, though never so near that he fills the picture.
Vector CCameraKingdom::ClipCamera(const Vector& wanted) const {
    Vector hit;
    if (CameraHitCheck(m_vPivot, wanted, hit) == SightBlocker::Nothing)
        return wanted;
    const float distance = magnitude(wanted - m_vPivot);
    // With 4 metres wanted, a hit at 3 leaves 2.9. A hit at 1 gives 1.75, beyond the obstacle, and
    // LookPastWalls has to deal with the rest. The cap of 1 below keeps a wanted place nearer than
    // 1.75 from being pushed outward.
    const float free = std::max(magnitude(hit - m_vPivot) - WallClearance, NearestToPlayer);
    return m_vPivot + (wanted - m_vPivot) * std::min(free / distance, 1.0f);
}

float CCameraKingdom::GetStandingHeight() {
    return (m_pFollowed ? GetCameraGroundHeight(m_pFollowed->GetPosition()) : m_fBaseGroundHeight) +
           StandingHeight;
}

float CCameraKingdom::GetDesiredCameraHeight(bool useDistanceModel) {
    constexpr float FarthestFromPivot = 3, Lift = 0.5f;
    if (!useDistanceModel || m_bGroundFollow)
        return GetStandingHeight();
    // The last ground height comes from an earlier probe. With base ground 0, default height 2 and
    // the pivot at 1.5, the result is 2.5; had that probe found ground at 3, it would be 4.
    const float height = std::clamp(m_fBaseGroundHeight + m_fDefaultHeight, m_vPivot.z - FarthestFromPivot,
                                    m_vPivot.z + FarthestFromPivot);
    return (height < m_fLastGroundHeight ? m_fLastGroundHeight + Lift : height) + Lift;
}

float CCameraKingdom::GetCameraGroundHeight(const Vector& point) {
    if (!m_pObject)
        return 0;
    if (!ActiveArea())
        return m_fBaseGroundHeight;
    const std::optional<float> ground = FindGroundUnder(point);
    const float underPivot = FindGroundUnder(m_vPivot).value_or(ground.value_or(m_fBaseGroundHeight));
    // Where there is no ground, the lowest float makes sure that GetDesiredCameraHeight never
    // lifts the camera for it.
    m_fLastGroundHeight = ground.value_or(std::numeric_limits<float>::lowest());
    if (!m_bGroundFollow) {
        if (!ground)
            return std::max(underPivot, m_fBaseGroundHeight);
        // Only a rise of more than 1 counts: over a pivot ground of 0, ground at 1.5 is used,
        // while 0.8 or -3 gives 0.
        return *ground - underPivot > 1 ? *ground : underPivot;
    }
    if (!ground) {
        // The old base is given up once the player is more than the camera distance above it: at
        // distance 4 and no offset, a pivot at 6 over base 0 has climbed.
        const bool hasClimbed = m_fBaseGroundHeight < m_vPivot.z - m_fTargetOffset - m_fDefaultDistance;
        return hasClimbed ? underPivot : m_fBaseGroundHeight;
    }
    // Higher ground counts in full, lower ground only half: 0 against 2 under the pivot gives 1.
    return std::max(*ground, (*ground + underPivot) / 2);
}

// The nearer obstacle wins. When nothing is hit, the output point keeps its old value, so look at
// the result first.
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
        // Inputs of 4 and 6 average 5 and turn the pitch by half a degree. The flag lets each
        // handled input count once, however often this method runs before the next.
        m_fPitch -= (m_fVerticalInput + m_fPreviousVerticalInput) / 2 * PitchPerInput;
    }
    m_fPitch = std::clamp(m_fPitch, LowestPitch, HighestPitch);
    m_inputWasHandled = false;
    m_pObject->SetOrientation(YawPitchRoll(Yaw(m_vPivot - m_pObject->GetPosition()), m_fPitch, 0));
    LookPastWalls();
    FocusSceneOnFollowed();
}

void CCameraKingdom::LookPastWalls() {
    constexpr float DepthOfBack = 0.4f; // with his hat
    UpdatePivot();
    Vector hit;
    const Vector position = m_pObject->GetPosition();
    const bool isHidden = CameraHitCheck(m_vPivot, position, hit) != SightBlocker::Nothing;
    // Depth is measured along the view, so the new orientation must already be set. When he is
    // hidden at depth 1.75, everything nearer than 1.35 is cut away.
    const float depth = dot(m_vPivot - position, m_pObject->GetOrientation() * -zaxis);
    // Of a camera that is still on its way to him, the ground before it must stay in the picture.
    SetNearClip(isHidden ? std::clamp(depth - DepthOfBack, UsualNearClip, NearestToPlayer - DepthOfBack)
                         : UsualNearClip);
}

void CCameraKingdom::SetNearClip(float distance) {
    CZypCamera* camera = m_pObject ? m_pObject->AsCZypCamera() : nullptr;
    if (!camera)
        return;
    float nearClip = 0, farClip = 0;
    camera->GetClipDist(&nearClip, &farClip);
    camera->SetClipDist(distance, farClip);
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
    // The old value moves to the previous input, so PointToTarget can average the two.
    m_fPreviousVerticalInput = std::exchange(m_fVerticalInput, cameraY);
    m_inputWasHandled = true;
    HidePointerUnlessUp(
        {Panel::InGameLoop, Panel::Confirmation, Panel::StyleSelectQuick, Panel::MGSpecialSelect});

    if (m_nAutoTurn == AutoTurn::BehindPlayer ||
        (m_nAutoTurn == AutoTurn::TowardSelection && Player()->GetSelectedObjectId().IsValid())) {
        if (forward != 0 || side != 0 || cameraX != 0 || cameraY != 0)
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
    // A valid id may still find no object, and the goal below would then read a null pointer.
    if (!behind && !selection)
        return 0;
    const Vector view = FlatDirection(player - m_pObject->GetPosition());
    const Vector goal =
        FlatDirection(behind ? Player()->GetOrientation() : selection->GetPosition() - player);
    // Rounding can push the dot product just past 1, for which acos gives no number, hence the
    // clamp.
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
    // Each steered call adds one and each other call takes one away, so an orbit steered for 3
    // calls from rest lasts 3 more after release, and at most 14.
    m_fOrbitRamp = std::clamp(m_fOrbitRamp + (steered ? 1 : -1), 1.0f, LongestOrbitRamp);
    m_vOrbitPosition = Player()->GetPosition() - YawPitchRoll(m_fOrbitYaw, 0, 0) * yaxis * m_fDefaultDistance;
    m_vOrbitPosition.z = GetStandingHeight();
}

// Swings the camera's present offset about the vertical through the pivot, and needs a camera
// object.
void CCameraKingdom::FinishOrbitCam(float degrees) {
    m_bOrbiting = true;
    m_vOrbitPosition =
        m_vPivot + Quaternion(zaxis, DegToRad(degrees)) * (m_pObject->GetPosition() - m_vPivot);
    m_vOrbitPosition.z = GetStandingHeight();
    m_fOrbitRamp = 1;
    m_fOrbitYaw = 0;
}

// A turn toward the selection is left alone, whether the player becomes idle or active.
void CCameraKingdom::SetIdle(bool idle) {
    if (idle && m_nAutoTurn == AutoTurn::None)
        m_nAutoTurn = AutoTurn::BehindPlayer;
    else if (!idle && m_nAutoTurn == AutoTurn::BehindPlayer)
        m_nAutoTurn = AutoTurn::None;
}
