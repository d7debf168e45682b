/*
 * Finds how ribbons and streaks lie in the world so that their quads face the viewer. Both
 * functions bring a world vector into the camera's axes with ScreenAxes::Of, work on its x and y
 * there, and build world directions again from right and up. A link too short or too close to draw
 * gets empty axes, while a streak too short to have a direction falls back on the screen's own.
 */
#include "engine/particles/ParticleAxes.h"

#include "engine/scene/Camera.h"

namespace {

// Points that are nearer than the near plane stay where they are.
Vector OnNearPlane(const Vector& point, float nearClip) {
    // Points ahead have a negative z, as look is toward the viewer. With a near plane of 0.1, the
    // point (2, 1, -4) is scaled by 0.025 to (0.05, 0.025).
    const float depth = std::abs(point.z);
    return Vector{point.x, point.y, 0} * (depth > nearClip ? nearClip / depth : 1);
}

} // namespace

// look is built from right and up, so those two must stay declared before it in the class.
ScreenAxes::ScreenAxes(Camera& camera)
    : right(camera.GetOrientation() * xaxis)
    , up(camera.GetOrientation() * yaxis)
    , look(cross(right, up))
    , eye(camera.GetPosition())
    , nearClip(camera.m_fNearClip) {}

// The width stands at a right angle to the link as it is seen in perspective.
QuadAxes GetLinkedParticleAxes(const Vector& from, const Vector& to, const ScreenAxes& screen) {
    constexpr float ShortestLink = 0.001f;
    constexpr float LeastDepth = 0.1f;

    const Vector point = screen.Of(from - screen.eye);
    const Vector back = screen.Of(from - to);
    const Vector seen = OnNearPlane(point + back, screen.nearClip) - OnNearPlane(point, screen.nearClip);
    const float seenLength = magnitude(seen);
    const float length = std::hypot(back.x, back.y);
    // Projected lengths shrink with the near plane, so their threshold is scaled by it too.
    if (seenLength <= ShortestLink * screen.nearClip || length < ShortestLink ||
        std::abs(point.z + back.z / 2) < LeastDepth)
        return {};
    // Swapping x and y with one sign changed makes a quarter turn: a seen link of (0.3, 0.4) has
    // the width direction (0.8, -0.6).
    return {(screen.right * seen.y - screen.up * seen.x) / seenLength,
            (screen.right * back.x + screen.up * back.y) / length, length};
}

QuadAxes GetMotionBlurredParticleAxes(const Vector& streak, const ScreenAxes& screen) {
    constexpr float ShortestStreak = 1e-5f;
    const Vector seen = screen.Of(streak);
    const float length = std::sqrt(seen.x * seen.x + seen.y * seen.y);
    // Written as a negation so that a NaN length takes this way out as well.
    if (!(length > ShortestStreak))
        return {screen.right, screen.up, length};
    return {(screen.right * seen.y - screen.up * seen.x) / length,
            (screen.right * seen.x + screen.up * seen.y) / length, length};
}
