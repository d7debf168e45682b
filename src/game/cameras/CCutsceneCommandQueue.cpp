/*
 * Gives the camera the oldest waiting waypoint once the real clock has reached the deadline set by
 * the one before it.
 */
#include "game/cameras/CCutsceneCommandQueue.h"

#include "game/Game.h"
#include "game/app/CWorldTimer.h"
#include "game/cameras/CCutsceneCamera.h"

#include <algorithm>

void CCutsceneCommandQueue::Update(CCutsceneCamera& camera) {
    constexpr uint64_t MicrosecondsPerSecond = 1'000'000;
    if (m_commands.empty())
        return;
    const uint64_t now = RealTimer().GetSnapshotTime();
    if (now < m_nextCommandTime)
        return;
    const Command command = m_commands.front();
    m_commands.pop_front();
    camera.LoadCameraWaypoint(command.waypoint, command.time, false, false);
    // Counts from this call rather than from the old deadline, so a late call delays all that
    // follow.
    m_nextCommandTime =
        now + static_cast<uint64_t>(std::max(FloatToInt(command.time), 0)) * MicrosecondsPerSecond;
}
