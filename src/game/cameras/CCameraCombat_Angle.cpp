// The combat camera's view angle, and the orbit by which the player changes it.

#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/cameras/CCameraCombat.h"
#include "game/combat/CCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/Fighters.h"
#include "game/combat/moves/CCombatInput.h"
#include "game/combat/moves/CombatButtons.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"
#include "game/world/triggers/CTriggerList.h"
#include "input/CActionTrigger.h"

#include <algorithm>

namespace {

// In degrees. At the least angle the camera looks along the fighters' line, and at the greatest across it.
constexpr float LeastAngle = 1;
// Also the angle allowed to fighters who stand at the same spot.
constexpr float GreatestAngle = 90;
constexpr float AngleNearWall = 5;
// This step and the next are in degrees per call of `AdjustCameraAngle`.
constexpr float UsualStep = 5;
constexpr float PushedInStep = 10;
// In `KeepIfNear` mode a new angle that differs by no more than this is dropped for the old one.
constexpr float NearAngle = 10;
// `StartAngleWalk` divides the way by this, so a short and a long walk take equally many steps.
constexpr float AngleWalkFrames = 10;
// The allowed angle falls from the greatest to the least over this distance between the fighters.
constexpr float FarApart = 12;

// The angle that is taken when the cosine of the real one is above a limit.
constexpr struct {
    // The limits are the cosines of 5, 15, 45, 65 and 90 degrees. The first entry below the real
    // cosine is taken, so they have to fall from entry to entry.
    float cosine;
    float angle;
} AngleSteps[] = {{0.9962f, 1}, {0.9659f, 5}, {0.7071f, 25}, {0.4226f, 45}, {0, 65}};

// The orbit goes by frames of this length, whatever their real one.
constexpr float OrbitFrame = 0.033f;
// The greatest `m_fOrbitFactor`; it grows by 1 with each driven call.
constexpr float FastestOrbit = 10;
// In seconds; at `OrbitFrame` a call it lasts 16 calls.
constexpr float OrbitHold = 0.5f;
// As the orbit's delay: the input is still driving it.
constexpr float OrbitDriven = -11;

Vector Hook(CGameObject* object, bool positionHeight = false) {
    return CCombatMoveCamera::GetCameraHookPosition(object, positionHeight);
}

// Objects that aren't creatures count as standing.
bool IsKnockedBack(CGameObject* object) {
    return object->AsCCreature() && object->AsCCreature()->GetStatus(Status::KnockedBack);
}

// Nothing when the player's combat area has the usual angle, which leaves the choice to the camera.
std::optional<float> InitialAngleOfArea(const CCreature& player) {
    constexpr bool ActiveOnly = true;
    const CTrigger* trigger = player.m_pTriggerList->GetFirstCombatArea(ActiveOnly);
    if (!trigger)
        return std::nullopt;
    const float angle = trigger->GetCombatAreaInfo()->m_fInitialCameraAngle;
    if (angle == CCombatAreaInfo::UsualCameraAngle || std::isnan(angle))
        return std::nullopt;
    // The size is clamped and the sign kept: -120 gives -90, and 0 gives 1, so the angle has a
    // side.
    return std::copysign(std::clamp(std::abs(angle), LeastAngle, GreatestAngle), angle);
}

} // namespace

// Seen from above. Beyond a cosine of 0.7, about 45 degrees off the line, the point is ahead or
// behind, unless only sides are wanted. Facing along y, a point toward x has a negative cross
// product and lies to the right. A point exactly on the line counts as left.
CCameraCombat::Bearing CCameraCombat::FindTarget1Orientation(const Vector& direction, const Vector& origin,
                                                             const Vector& point, bool sidesOnly) {
    constexpr float AlongLine = 0.7f;
    const Vector facing = FlatDirection(direction), toPoint = FlatDirection(point - origin);
    if (!sidesOnly && std::abs(dot(facing, toPoint)) > AlongLine)
        return dot(facing, toPoint) > 0 ? Bearing::Ahead : Bearing::Behind;
    return cross_z(facing, toPoint) < 0 ? Bearing::Right : Bearing::Left;
}

// --- Choosing the angle

void CCameraCombat::StartAngleWalk(float angle, bool otherSide, bool snap) {
    // Expects a positive angle and gives it the present side or the other: from 20, an angle of 40
    // with `otherSide` leads to -40, in steps of 60 / 10 = 6 degrees.
    m_fTargetAngle = m_fBehaviorAngle = (m_fAngle < 0) != otherSide ? -angle : angle;
    if (snap)
        m_fAngle = m_fTargetAngle;
    // Comes after the snap, which leaves no way to go and so a step of 0.
    m_fAngleStep = std::abs(m_fAngle - m_fTargetAngle) / AngleWalkFrames;
    m_bAngleToBehavior = !IsBehaviorRemembered();
    m_bBehaviorChoosesSide = otherSide;
}

void CCameraCombat::UpdateAngle(AngleMode mode, bool limit, bool force) {
    constexpr float Overhead = 0.26f;
    // While the player orbits, the angle stays as it is.
    if (m_bOrbiting || !m_pObject)
        return;
    CPlayerCreature* player = Player();
    if (!player || !player->GetBodyModel()) {
        m_fAngle = AngleNearWall;
        return;
    }
    const std::optional<float> initial = m_bReset ? InitialAngleOfArea(*player) : std::nullopt;
    if (m_bReset)
        m_bAreaChoosesSide = initial.has_value();
    if (initial) {
        // The area's angle is taken as it stands, without the limits below.
        m_fAngle = *initial;
        m_fAngleAside = std::abs(*initial);
        return;
    }
    const Vector direction = GetFightDirection(*player, force);
    const Vector view = FlatDirection(m_pObject->GetOrientation() * -zaxis);
    // `FindNewAngle` gives no sign. The least angle keeps the result off 0, where the sign set
    // below would be lost.
    m_fAngle = std::max(FindNewAngle(direction, view, mode, limit), LeastAngle);
    if (m_bReset || limit || force || m_moveCamera.m_bTargetsChanged)
        m_fAngle = std::min(m_fAngle, ConstraintAngle(true));

    Vector camera = m_pObject->GetPosition();
    // Almost above the player the camera's side can't be told, so the test uses a point one unit
    // back along the view.
    if (FlatDistance(camera, Hook(player)) < Overhead)
        camera -= view;
    // Left of the fight's direction the angle is negative, right of it positive.
    if (FindTarget1Orientation(direction, Hook(player), camera, true) == Bearing::Left)
        m_fAngle = -m_fAngle;
}

Vector CCameraCombat::GetFightDirection(CPlayerCreature& player, bool force) const {
    // In these cases the line goes to the main target as it stands now; otherwise it follows the
    // edges of the move camera's rectangle.
    const bool afresh = m_bReset || m_bAngleToBehavior || force || m_nReaim;
    if (afresh && player.m_TargetingSystem->GetMainCombatTarget().IsValid()) {
        if (CCreature* target = MainTargetOf(player))
            return FlatDirection(Hook(target) - Hook(&player));
    } else if (m_oidTarget1.IsValid() && m_oidTarget2.IsValid()) {
        return FlatDirection(m_moveCamera.m_vEdge2 - m_moveCamera.m_vEdge1);
    }
    // Also reached when a main target is set but its creature isn't found; the edges aren't tried
    // then.
    return player.GetOrientation();
}

float CCameraCombat::FindNewAngle(const Vector& a, const Vector& b, AngleMode mode, bool limit) const {
    // Rounding may carry the product just past 1, where `acos` gives no number.
    const float cosine = std::clamp(dot(a, b), -1.0f, 1.0f);
    const float degrees = std::floor(std::acos(cosine) * DegreesPerRadian);
    if (mode == AngleMode::Exact)
        return limit ? std::min(degrees, GreatestAngle) : degrees;
    // With an angle of -38, a new 45 keeps 38, while 52 is taken.
    if (mode == AngleMode::KeepIfNear)
        return std::abs(degrees - std::abs(m_fAngle)) <= NearAngle ? std::abs(m_fAngle) : degrees;
    // An angle of 30 degrees has the cosine 0.87 and gives 25; from 90 degrees on no entry fits.
    const auto step =
        std::ranges::find_if(AngleSteps, [&](const auto& entry) { return cosine > entry.cosine; });
    return step == std::end(AngleSteps) ? GreatestAngle : step->angle;
}

// The greatest angle at which both fighters still fit the picture.
float CCameraCombat::ConstraintAngle(bool useMainTarget) const {
    float distance = magnitude(m_moveCamera.m_vEdge2 - m_moveCamera.m_vEdge1);
    if (useMainTarget) {
        CCreature* target = Player() ? MainTargetOf(*Player()) : nullptr;
        // Without a main target the fighters count as far apart, which allows the least angle
        // only.
        distance = target ? magnitude(Hook(target) - Hook(Player())) : FarApart;
    } else if (GetTarget1() && GetTarget2() && (IsKnockedBack(GetTarget1()) || IsKnockedBack(GetTarget2()))) {
        // When one of them is knocked back, the distance is measured between the two themselves
        // instead of the rectangle's edges.
        distance = magnitude(Hook(GetTarget2()) - Hook(GetTarget1()));
    }
    // At 6 metres this is 45.5 degrees; from 12 metres on it stays at 1.
    return std::lerp(GreatestAngle, LeastAngle, std::min(distance / FarApart, 1.0f));
}

// Before the camera takes over: it looks along the fighters' line, from the side on which the wall left it.
void CCameraCombat::TurnAwayFromWall(CPlayerCreature& player, const Vector& position) {
    const Vector direction = GetTarget1() && GetTarget2()
                                 ? GetOtherTarget()->GetPosition() - player.GetPosition()
                                 : player.GetOrientation();
    m_fAngle = std::min(std::abs(m_fAngle), AngleNearWall);
    if (FindTarget1Orientation(direction, player.GetPosition(), position, true) == Bearing::Left)
        m_fAngle = -m_fAngle;
    // The goals move along, so that the next steps don't walk back to the old angle.
    m_fTargetAngle = m_fBehaviorAngle = m_fAngle;
}

// --- Stepping toward it

void CCameraCombat::AdjustCameraAngle(CPlayerCreature& player, float distance) {
    if (m_bOrbiting || m_bRecentering || IsPlayerDoingCombatMove(&player))
        return;
    // Carries the sign of the present angle, so that walking to the limit doesn't change sides.
    const float limit = m_fAngle < 0 ? -ConstraintAngle(false) : ConstraintAngle(false);
    // A lasting behaviour returns to its own angle. Pushed close to the player by a wall, the
    // camera instead aims for the least angle on the same side and looks along the line.
    if (IsBehaviorLasting()) {
        if (!m_bPushedIn)
            m_fTargetAngle = m_fBehaviorAngle;
        else if (FlatDistance(m_pObject->GetPosition(), player.GetPosition()) < distance)
            m_fTargetAngle = m_fTargetAngle > 0 ? LeastAngle : -LeastAngle;
    }
    const bool stirred = m_bRectangleMoved || m_bAngleToBehavior || m_nReaim || m_bClipped || m_bPushedIn;
    // With nothing stirring, the angle is left alone unless the fighters have moved too far apart
    // for it.
    if (!stirred && std::abs(m_fAngle) <= std::abs(limit))
        return;

    // May set the angle itself, in which case it returns 0 and no step follows.
    const float step = ChooseAngleStep(limit);
    if (m_moveCamera.m_nBehavior == CombatCameraBehavior::AlternatingSides)
        m_fTargetAngle = -m_fTargetAngle;
    else if (step > 0)
        StepAngle(step, limit);
}

// The other behaviours belong to a single move.
bool CCameraCombat::IsBehaviorLasting() const {
    return IsBehaviorRemembered() || m_moveCamera.m_nBehavior == CombatCameraBehavior::FocusMode;
}

float CCameraCombat::ChooseAngleStep(float limit) {
    if (!IsBehaviorLasting() && m_bAngleToBehavior)
        return m_fAngleStep;
    if (!IsBehaviorLasting() && m_nReaim) {
        // Takes the real angle at once, within the greatest angle and the one the distance allows.
        UpdateAngle(AngleMode::Exact, true, false);
        return 0;
    }
    if (m_bPushedIn)
        return std::abs(m_fTargetAngle) == LeastAngle ? PushedInStep : 0;
    return std::abs(m_fAngle) > std::abs(limit) ? UsualStep : 0;
}

// The angle never rests at 0, where it would have no side.
void CCameraCombat::StepAngle(float step, float limit) {
    const bool beyondLimit = std::max(std::abs(m_fTargetAngle), std::abs(m_fAngle)) > std::abs(limit);
    // From 40 toward 80 with a limit of 30 and a step of 5, the goal is 30 and the angle becomes
    // 35.
    const float goal = beyondLimit ? limit : m_fTargetAngle;
    const float before = m_fAngle;
    m_fAngle = std::clamp(goal, before - step, before + step);
    // Passes on to the side it was walking to: from 5 with a step of 5 toward -20 it becomes -1.
    if (m_fAngle == 0)
        m_fAngle = before > 0 ? -LeastAngle : LeastAngle;
}

// --- Orbiting

// True when the orbit has placed the camera, and nothing else is to move it in this frame.
bool CCameraCombat::AdjustOrbitAngle(const CActionTrigger* records, CPlayerCreature& player) {
    constexpr float LargestInput = 89.5f;
    const float yaw = records[CombatAction::CameraX].m_fValue;
    // The mean of this input and the last, divided by ten: 100 after 60 gives 8.
    const float smoothedYaw = std::clamp((yaw + m_fLastYaw) / 20, -LargestInput, LargestInput);
    const CCombatInput* input = Combat().m_pCombatInput.get();
    const bool driven = input && input->m_nHeldButtons & MoveButton::Block && smoothedYaw != 0 &&
                        !player.GetStatus(Status::Evading);
    const float radians = driven ? DriveOrbit(yaw, smoothedYaw) : CoastOrbit();
    // From 0, the first driven call only raises the factor to 1, so the orbit begins to place the
    // camera with the second.
    if (m_fOrbitFactor > 1) {
        PlaceOnOrbit(radians, player);
    } else {
        m_bOrbiting = false;
        m_fOrbitRadius = 0;
    }
    return m_bOrbiting;
}

float CCameraCombat::DriveOrbit(float yaw, float smoothedYaw) {
    m_bOrbiting = true;
    // The radius is fixed when the orbit starts and stays until it ends. It is never less than 1
    // plus the personal space of the targets.
    if (m_fOrbitRadius <= 0) {
        const auto spaceOf = [](const CGameObject* target) {
            return target ? target->GetPersonalSpace() : 0;
        };
        m_fOrbitRadius = std::max(m_fPlayerDistance, 1 + spaceOf(GetTarget1()) + spaceOf(GetTarget2()));
    }
    // Against a wall the factor alternates between 10 and 9, so the camera turns with 9.
    if (m_bPushedIn && m_fOrbitFactor == FastestOrbit)
        m_fOrbitFactor -= 1;
    m_fLastYaw = yaw;
    m_fOrbitDelay = OrbitDriven;
    // Uses the factor before it grows: an input of 0.1 at factor 10 gives -0.033 radians, about
    // 1.9 degrees.
    const float radians = -smoothedYaw * OrbitFrame * m_fOrbitFactor;
    m_fOrbitFactor = std::min(m_fOrbitFactor + 1, FastestOrbit);
    return radians;
}

// After the input the camera holds still for a moment, and then runs out.
float CCameraCombat::CoastOrbit() {
    // The first call after the input starts the hold and the next ones count it down.
    // `m_bOrbiting` stays set meanwhile, so the camera keeps its place on the orbit.
    if (m_fOrbitDelay == OrbitDriven || m_fOrbitDelay > 0) {
        m_fOrbitDelay = m_fOrbitDelay > 0 ? m_fOrbitDelay - OrbitFrame : OrbitHold;
        return 0;
    }
    m_bOrbiting = false;
    if (m_fOrbitFactor <= 1)
        return 0;
    const float radians = -m_fLastYaw * OrbitFrame * m_fOrbitFactor;
    // Falls by 1 a call; from 10 it reaches 1 in nine calls.
    m_fOrbitFactor = std::max(m_fOrbitFactor - 1, 1.0f);
    // Works only after `m_bOrbiting` has been cleared above, since `UpdateAngle` returns at once
    // during an orbit.
    UpdateAngle(AngleMode::Exact, false, false);
    // The angle the player has chosen becomes the goal, or the camera would walk back.
    m_fTargetAngle = m_fBehaviorAngle = m_fAngle;
    m_bOrbitReleased = true;
    return radians;
}

void CCameraCombat::PlaceOnOrbit(float radians, CPlayerCreature& player) {
    // Critically damped for a unit mass, as 30 is twice the root of 225.
    constexpr Spring OrbitSpring{225, 30};
    constexpr float HeightRate = 0.25f;
    const Vector hook = Hook(&player), camera = m_pObject->GetPosition();
    // Only the height is eased, by a quarter of the gap a call; sideways the look-at point stays
    // on the player.
    m_vLookAtCopy.z += (hook.z - m_vLookAtCopy.z) * HeightRate;
    const Vector lookAt{hook.x, hook.y, m_vLookAtCopy.z};
    // Rebuilt from direction and radius on each call, so the camera returns to its radius after a
    // wall has pushed it in. Its height above the look-at point is kept.
    const Vector offset = FlatDirection(camera - hook) * m_fOrbitRadius + zaxis * (camera.z - lookAt.z);

    Vector position = ClipCamera(lookAt + Quaternion(zaxis, radians) * offset, lookAt);
    CreatureHitCheck(position);
    // The spring runs after the wall check and draws the camera toward the clipped place.
    position = InterpolatePosition(OrbitFrame, position, OrbitSpring.stiffness, OrbitSpring.damping);
    m_pObject->SetPosition(position);
    SetCameraOrientation(position, lookAt, OrbitFrame, player);
}
