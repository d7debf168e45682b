// The orbit by which the player turns the combat camera round himself.

#include "engine/FrameGlobals.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/cameras/CCameraCombat.h"
#include "game/combat/CCombat.h"
#include "game/combat/moves/CCombatInput.h"
#include "game/combat/moves/CombatButtons.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ground/FlatGeometry.h"
#include "input/CActionTrigger.h"

#include <algorithm>

namespace {

// The orbit goes by frames of this length, whatever their real one.
constexpr float OrbitFrame = 0.033f;
constexpr float FastestOrbit = 10;
// How far the input turns the camera, at the first and slowest factor.
constexpr float RadiansPerSecond = 0.1f;
constexpr float OrbitHold = 0.5f;
// As the orbit's delay: the input is still driving it.
constexpr float OrbitDriven = -11;

} // namespace

// True when the orbit has placed the camera, and nothing else is to move it in this frame.
bool CCameraCombat::AdjustOrbitAngle(const CActionTrigger* records, CPlayerCreature& player) {
    constexpr float LargestInput = 89.5f;
    // The input is that of the whole frame, and a long one takes several steps.
    const float yaw =
        records[CombatAction::CameraX].m_fValue / static_cast<float>(std::max(g_usualFrames, 1));
    const float smoothedYaw =
        std::clamp((yaw + m_fLastYaw) / 2 * RadiansPerSecond, -LargestInput, LargestInput);
    const CCombatInput* input = Combat().m_pCombatInput.get();
    const bool driven = input && input->m_nHeldButtons & MoveButton::Block && smoothedYaw != 0 &&
                        !player.GetStatus(Status::Evading);
    const float radians = driven ? DriveOrbit(yaw, smoothedYaw) : CoastOrbit();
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
    if (m_fOrbitRadius <= 0) {
        const auto spaceOf = [](const CGameObject* target) {
            return target ? target->GetPersonalSpace() : 0;
        };
        m_fOrbitRadius = std::max(m_fPlayerDistance, 1 + spaceOf(GetTarget1()) + spaceOf(GetTarget2()));
    }
    if (m_bPushedIn && m_fOrbitFactor == FastestOrbit)
        m_fOrbitFactor -= 1;
    m_fLastYaw = yaw;
    m_fOrbitDelay = OrbitDriven;
    const float radians = -smoothedYaw * OrbitFrame * m_fOrbitFactor;
    m_fOrbitFactor = std::min(m_fOrbitFactor + 1, FastestOrbit);
    return radians;
}

// After the input the camera holds still for a moment, and then runs out.
float CCameraCombat::CoastOrbit() {
    if (m_fOrbitDelay == OrbitDriven || m_fOrbitDelay > 0) {
        m_fOrbitDelay = m_fOrbitDelay > 0 ? m_fOrbitDelay - OrbitFrame : OrbitHold;
        return 0;
    }
    m_bOrbiting = false;
    if (m_fOrbitFactor <= 1) {
        m_fLastYaw = 0;
        return 0;
    }
    const float radians = -m_fLastYaw * RadiansPerSecond * OrbitFrame * m_fOrbitFactor;
    m_fOrbitFactor = std::max(m_fOrbitFactor - 1, 1.0f);
    m_bOrbitReleased = true;
    return radians;
}

void CCameraCombat::PlaceOnOrbit(float radians, CPlayerCreature& player) {
    constexpr float Stiffness = 225, Damping = 30;
    constexpr float HeightRate = 0.25f;
    const Vector hook = CCombatMoveCamera::GetCameraHookPosition(&player), camera = m_pObject->GetPosition();
    m_vSmoothedLookAt.z += (hook.z - m_vSmoothedLookAt.z) * HeightRate;
    const Vector lookAt{hook.x, hook.y, m_vSmoothedLookAt.z};
    const Vector offset = FlatDirection(camera - hook) * m_fOrbitRadius + zaxis * (camera.z - lookAt.z);

    Vector position = ClipCamera(lookAt + Quaternion(zaxis, radians) * offset, lookAt);
    CreatureHitCheck(position);
    position = InterpolatePosition(OrbitFrame, position, Stiffness, Damping);
    m_pObject->SetPosition(position);
    SetCameraOrientation(position, lookAt, OrbitFrame, player);
    LookTo(Yaw(m_pObject->AsCZypCamera()->GetLookDir()));
    UpdateAngle(player);
}
