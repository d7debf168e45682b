#include "game/animation/CPlayerControl.h"

#include "core/base/CExoDebug.h"
#include "core/math/Quaternion.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/animation/CMoveData.h"
#include "game/animation/CMovementSystem.h"
#include "game/app/CAppBase.h"
#include "game/cameras/CameraType.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ground/FlatGeometry.h"
#include "input/InputSettings.h"

#include <algorithm>

namespace {

constexpr int SideViewArea = 81;
constexpr float LargestSteeringStep = 89.5f; // in degrees
constexpr float WalkingShare = 0.25f;
// A player who runs in a fight may head this many degrees past the target.
constexpr float FreeRunningAngle = 60;

Quaternion Heading(float yaw) {
    return YawPitchRoll(yaw, 0, 0);
}

bool HaveSameSign(float a, float b) {
    return (a < 0 && b < 0) || (a > 0 && b > 0);
}

// With the stick at rest. How the player last slid along an obstacle is of use only within one push: the next
// may lead elsewhere, and would be taken for jitter.
void Stand(CCreature& player) {
    player.SetAnimationSpeed(0, 0);
    player.PlayAnimationBySpeed(MoveDirection::Forward, 0);
    if (CPlayerCreature* hero = player.AsCPlayerCreature())
        hero->ClearJittering();
}

} // namespace

bool IsInSideViewArea() {
    return Campaign() && Campaign()->GetActiveAreaNumber() == SideViewArea;
}

bool IsInSideView() {
    return IsInSideViewArea() && CurrentCameraType() == CameraType::Cutscene;
}

CCreature* CPlayerControl::GetPlayer() const {
    return FindCreature(GetPlayerObjectId());
}

void CPlayerControlCamRelative::SetMaxSpeed(float speed) {
    if (CCreature* player = GetPlayer(); player && player->m_pAppearance)
        player->m_pAppearance->m_fMaxSpeed = speed;
}

bool CPlayerControlCamRelative::Control(float dt) {
    // A scene is walking him.
    if (GetPlayer() && GetPlayer()->m_pAI->GetCurrentActionId() == ActionId::MoveToPoint)
        return true;
    // A script is walking him in a fight. That walk waits while he turns, and this control turns him in every
    // frame.
    if (GetPlayer() && GetPlayer()->IsInCombatMode() && GetPlayer()->m_bCutsceneMove)
        return true;
    if (App().m_eInputClass == InputClass::Combat || App().m_eInputClass == InputClass::Exploration) {
        ControlExplore(dt);
        return true;
    }
    CCreature* player = GetPlayer();
    if (!player || !m_pCamera || player->GetDead())
        return false;
    m_fUpDown = m_fLeftRight = 0;
    m_bCameraChanged = false;
    if (!player->IsInCombatMode() ||
        (player->m_pCombatAnimation && player->m_pCombatAnimation->IsMovementAllowed()))
        Stand(*player);
    return true;
}

void CPlayerControlCamRelative::ControlExplore(float dt) {
    CCreature* player = GetPlayer();
    if (!player) {
        CExoDebug::Assert(__LINE__, __FILE__,
                          "CPlayerControlCamRelative::ControlExplore(): there is no player");
        return;
    }
    const Vector stick = GetStickDirection(*player);
    CMoveDataCreature move(player);
    move.m_fTimeStep = dt;
    const float deflection =
        player->GetStatus(Status::CombatWalkOff)
            ? 1
            : std::min((std::abs(m_fLeftRight) + std::abs(m_fUpDown)) * g_fLJoystickScale, 1.0f);
    const float speed = deflection * move.m_fMaxMoveSpeed;

    const CGameObject* target = FindObject(player->m_TargetingSystem->GetMainCombatTarget());
    Steering steering = target ? SteerAroundTarget(*player, target->GetPosition(), stick, speed)
                               : SteerFreely(*player, move, stick, speed);
    if (IsNan(steering.velocity))
        steering.velocity = {};
    // The first frame of an evasion counts as movement, even when the stick is at rest.
    const bool evading = player->GetStatus(Status::Evading);
    if (!std::exchange(m_playerIsEvading, evading) && evading)
        steering.velocity.y += 1;

    move.m_vDesiredOrientation = steering.facing;
    move.SetDesiredVelocity(steering.velocity);
    move.SetTestTriggers(true);
    if (move.m_bValid) {
        const bool reached = CMovementSystem::Move(move);
        if (CPlayerCreature* hero = player->AsCPlayerCreature())
            hero->SetStuckThisFrame(!reached);
    }
    if (m_fUpDown == 0 && m_fLeftRight == 0)
        Stand(*player);
}

// To the right and forward, as the player sees it. Zero while the stick is at rest.
Vector CPlayerControlCamRelative::GetStickDirection(CCreature& player) const {
    Vector stick = FlatDirection({m_fLeftRight, -m_fUpDown, 0});
    if (App().m_pInputSettings->GetOption(InputOption::Steering) == 0 && !player.IsInCombatMode() &&
        stick.y < 0)
        stick.x = 0;
    return stick;
}

CPlayerControlCamRelative::Steering CPlayerControlCamRelative::SteerFreely(CCreature& player,
                                                                           CMoveDataCreature& move,
                                                                           Vector stick, float speed) const {
    const CPlayerCreature* hero = Player();
    Vector facing = FlatDirection(player.GetOrientation());
    if (hero && m_bEnabled) {
        const float turn = std::clamp((hero->m_fStickX + hero->m_fPreviousStickX) / 4, -LargestSteeringStep,
                                      LargestSteeringStep);
        facing = Heading(Yaw(facing) - turn) * yaxis;
    }
    const float yaw = Yaw(facing);
    if (IsInSideView()) {
        stick = YawPitchRoll(0, 0, yaw) * stick;
        stick.x = -stick.x;
        if (std::abs(yaw) <= 90)
            stick.y = -stick.y;
        move.m_vStickInput = stick;
        return {facing, FlatDirection(Heading(yaw) * GetSideViewDirection(yaw)) * speed};
    }
    move.m_vStickInput = stick;
    if (hero && hero->m_bWalkToggle && !hero->IsInCombatMode())
        speed *= WalkingShare;
    return {facing, FlatDirection(Heading(yaw) * stick) * speed};
}

// The stick's direction as a player with this heading has to take it, so that it goes by the picture.
Vector CPlayerControlCamRelative::GetSideViewDirection(float yaw) const {
    if (std::abs(yaw) <= 45)
        return {-m_fLeftRight, m_fUpDown, 0};
    if (std::abs(yaw) >= 135)
        return {m_fLeftRight, -m_fUpDown, 0};
    return Vector{m_fUpDown, m_fLeftRight, 0} * (yaw > 0 ? 1 : -1);
}

CPlayerControlCamRelative::Steering CPlayerControlCamRelative::SteerAroundTarget(CCreature& player,
                                                                                 const Vector& target,
                                                                                 Vector stick, float speed) {
    const Quaternion heading = Heading(Yaw(FlatDirection(player.GetOrientation())));
    Vector facing = target - player.GetPosition();
    if (player.GetStatus(Status::RunningInCombat)) {
        const Vector way = heading * stick;
        if (way != Vector{} && CMovementSystem::GetDegreesBetweenVectors(way, facing) < FreeRunningAngle)
            facing = way;
        else
            g_fTimeInCombatDirectionForward = g_fCombatRunDelay;
    }
    facing = normalize(Vector{facing.x, facing.y, 0});
    if (IsInSideView() && IsReversedInSideView(Yaw(facing)))
        stick = -stick;
    return {facing, heading * stick * speed};
}

// A stick that is held while the player passes the target keeps its meaning until it is let go.
bool CPlayerControlCamRelative::IsReversedInSideView(float yaw) {
    const bool inFront = std::abs(yaw) <= 90;
    float& thisSide = inFront ? m_fSideViewLeftRightFront : m_fSideViewLeftRightBack;
    float& otherSide = inFront ? m_fSideViewLeftRightBack : m_fSideViewLeftRightFront;
    thisSide = m_fLeftRight;
    const bool stillHeld = HaveSameSign(otherSide, m_fLeftRight);
    if (!stillHeld)
        otherSide = 0;
    return inFront != stillHeld;
}
