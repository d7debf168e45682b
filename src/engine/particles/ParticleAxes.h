#pragma once

// How the quad of a particle lies in the world, for each way of drawing it.

#include "engine/particles/PartEmitter.h"

class Camera;

// The directions of the quad's width and height, and for ribbons and streaks their length as the camera sees
// it. A quad that can't be seen has no directions.
struct QuadAxes {
    Vector across{};
    Vector along{};
    float length = 0;
};

// What the quads of one emitter have in common.
struct Facing {
    EmitterRender type;
    bool splat;
    Vector normal{};
    Vector right{};
    Vector up{};
};

struct ScreenAxes {
    explicit ScreenAxes(Camera& camera);

    // A direction of the world in these axes.
    Vector Of(const Vector& v) const { return {dot(v, right), dot(v, up), dot(v, look)}; }

    Vector right;
    Vector up;
    Vector look; // toward the viewer
    Vector eye;
    float nearClip;
};

inline QuadAxes GetParticleAxes(const Particle& particle, const Facing& facing) {
    if (facing.type == EmitterRender::AlignedToWorldZ)
        return {normalize(cross(facing.up, facing.normal)), facing.up};
    if (facing.type == EmitterRender::AlignedToParticleDir)
        return {particle.m_qOrientation * xaxis, particle.m_qOrientation * zaxis};

    const bool lying = facing.splat && particle.m_bLanded;
    const Vector normal = lying ? particle.m_vDirection : facing.normal;
    Vector across = lying ? particle.m_qOrientation * xaxis : facing.right;
    if (const float angle = particle.m_fRotation; angle != 0)
        across = across * std::cos(angle) + cross(normal, across) * std::sin(angle);
    return {across, cross(normal, across)};
}

// `along` points from the second particle back to the first.
QuadAxes GetLinkedParticleAxes(const Vector& from, const Vector& to, const ScreenAxes& screen);

QuadAxes GetMotionBlurredParticleAxes(const Vector& streak, const ScreenAxes& screen);
