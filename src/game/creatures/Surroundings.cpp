/*
 * Looks up the player's follower, the camera and the clocks for creature code, with an empty
 * answer where the player or the camera is missing.
 */
#include "game/creatures/Surroundings.h"

#include "engine/FrameGlobals.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/app/CWorldTimer.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/player/CPlayerCreature.h"

CCreature* SelectedFollower() {
    return Player() ? FindCreature(Player()->GetCurrentHenchmenObjectId()) : nullptr;
}

std::optional<Vector> CameraPosition() {
    CZypCamera* camera = MainCamera();
    return camera ? std::optional(camera->GetPosition()) : std::nullopt;
}

bool IsNearCamera(const Vector& point, float distance) {
    const std::optional<Vector> camera = CameraPosition();
    return camera && magnitudesqr(*camera - point) < distance * distance;
}

CameraType PlayersCameraType() {
    const CCamTransitionManager* cameras = Player() ? Player()->m_pCamTransitionManager.get() : nullptr;
    return cameras ? cameras->m_nCurrentType : CameraType::None;
}

uint32_t WorldMilliseconds() {
    constexpr uint64_t MicrosecondsPerMillisecond = 1000;
    // The count wraps after about 49.7 days, so later times aren't always larger.
    return static_cast<uint32_t>(WorldTimer().GetSnapshotTime() / MicrosecondsPerMillisecond);
}

float SecondsOfStep() {
    constexpr float LongFrame = 0.1f, UsualFrame = 1.f / 30;
    // A frame of 0.05 s counts in full, but one of 0.5 s counts as 1/30 s, so a hitch doesn't make
    // a walker leap.
    return DeltaT < LongFrame ? DeltaT : UsualFrame;
}
