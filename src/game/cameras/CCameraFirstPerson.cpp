/*
 * Turns camera input into yaw and pitch, and holds the camera just ahead of the followed object's
 * hook. HandleInput turns both camera and player to that view, while Control moves the camera only
 * between Activate and Deactivate. Activate takes the followed object out of its scene and
 * Deactivate puts it into the campaign's, so each Activate needs its Deactivate.
 */
#include "game/cameras/CCameraFirstPerson.h"

#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/Pointer.h"
#include "game/campaign/CCampaign.h"
#include "game/player/CPlayerCreature.h"

#include <algorithm>

namespace {

constexpr float EyesAhead = 0.25f;

// In degrees.
constexpr float LargestStep = 89.5f;
constexpr float PitchRange = 30;

// Averages this input with the last one and takes a third of that, which spreads a sudden move
// over two calls: 60 after 0 gives 10 degrees, a second 60 gives 20.
float LookStep(float input, float& previousInput) {
    return std::clamp((input + std::exchange(previousInput, input)) / 6, -LargestStep, LargestStep);
}

void TurnPlayer(const Vector& facing) {
    if (CPlayerCreature* player = Player()) {
        player->SetOrientation(facing, true);
        player->m_cPositional.SetOrientation(facing);
    }
}

} // namespace

CCameraFirstPerson::CCameraFirstPerson(CZypObject* camera, CZypObject* followed)
    : CFollowingCamera(camera, followed, CameraType::FirstPerson) {}

void CCameraFirstPerson::Activate(float yaw) {
    m_fYaw = yaw;
    m_fPitch = LevelPitch;
    if (m_pFollowed && m_pFollowed->GetScene())
        m_pFollowed->AttachToScene(nullptr, AttachFlag::All);
    m_bActive = true;
}

void CCameraFirstPerson::Deactivate() {
    if (m_pFollowed)
        m_pFollowed->AttachToScene(Campaign()->GetScene(), 0);
    // While first person is still the current type, the player is left facing along the view.
    // Under exploration he is turned the opposite way, and under another type he keeps his facing.
    const CameraType current = m_pTransitionManager ? m_pTransitionManager->m_nCurrentType : CameraType::None;
    if (current == CameraType::FirstPerson)
        TurnPlayer(GetView() * -zaxis);
    else if (current == CameraType::Exploration)
        TurnPlayer(GetView() * zaxis);
    m_bActive = false;
}

Quaternion CCameraFirstPerson::GetView() const {
    return YawPitchRoll(m_fYaw, m_fPitch, 0);
}

int CCameraFirstPerson::Control(float) {
    if (m_bActive && m_pObject)
        m_pObject->SetPosition(GetPosition());
    return 1;
}

Vector CCameraFirstPerson::GetPosition() {
    if (!m_pFollowed)
        return m_pObject ? m_pObject->GetPosition() : Vector{};
    if (CZypScene* scene = m_bActive && m_pObject ? m_pObject->GetScene() : nullptr)
        scene->SetSceneFocus(m_pFollowed->GetPosition());
    return GetHookPosition() + GetFollowedForward() * EyesAhead;
}

void CCameraFirstPerson::HandleInput(float, float, float cameraX, float cameraY, float) {
    HidePointerUnlessUp({});
    // The remainder keeps the yaw between -180 and 180, so 190 becomes -170.
    m_fYaw = std::remainder(m_fYaw - LookStep(cameraX, m_fPreviousCameraX), 360.0f);
    m_fPitch = std::clamp(m_fPitch - LookStep(cameraY, m_fPreviousCameraY), LevelPitch - PitchRange,
                          LevelPitch + PitchRange);
    TurnPlayer(GetView() * -zaxis);
    if (m_pObject)
        m_pObject->SetOrientation(GetView());
}
