/*
 * Gives a newborn particle its place, spin, direction and velocity from the emitter. The steps run
 * in a fixed order, since later ones read what earlier ones wrote, and the random helpers reach
 * the emitter through m_pEmitter. A chunky particle goes through the same birth and then hands the
 * result to its model in the scene. Constructors and destructors keep totalparticles in step with
 * the particles that exist.
 */
#include "engine/particles/Particle.h"

#include "engine/animation/AnimRun.h"
#include "engine/animation/Random.h"
#include "engine/particles/PartEmitter.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Scene.h"

Particle::Particle() {
    totalparticles++;
}

Particle::~Particle() {
    totalparticles--;
}

// Overwrites each data member of Particle, so one that comes from the pool keeps nothing of its
// earlier life.
void Particle::initialize(PartEmitter* emitter, float dt, float scale) {
    const MdlNodeEmitter& node = emitter->EmitterNode();
    const EmitterValues& values = emitter->m_Values;
    m_pEmitter = emitter;

    m_vPosition = emitter->m_vWorldPosition;
    // Linked particles skip this and are born exactly at the emitter, whatever the size of its
    // rectangle.
    if ((values.xsize != 0 || values.ysize != 0) && emitter->m_nRenderType != EmitterRender::Linked)
        SetRandomPosition(values.xsize * scale, values.ysize * scale);
    m_vOldPosition = m_vPosition;
    m_fRotation = DegToRad(node.fInitialRandomRotation * RandomBelowOne());

    m_fInheritSpeed = 0;
    m_vInheritDirection = {};
    // Comes after the random position, because the inherited velocity depends on how far the
    // particle is from the emitter.
    if (node.HasFlag(EmitterFlag::InheritingVelocity))
        inheritVelocity(dt);

    // Must be set before SetRandomDirection, which turns the orientation it finds. Without spread
    // the particle flies straight along the emitter's z axis.
    m_qOrientation = emitter->m_qWorldOrientation;
    m_vDirection = emitter->m_vWorldZ;
    if (values.spread != 0)
        SetRandomDirection();
    m_vVelocity = m_vDirection * (values.velocity + values.randvel * RandomEitherWay());

    m_nFrame = FloatToInt(values.frameStart);
    m_fAge = m_fFrameChangeAge = m_fFrameClock = 0;
    m_bLanded = false;
}

void Particle::SetRandomPosition(float width, float height) {
    // Centred on the emitter: a draw of 0.75 with a width of 200 gives 0.25 * 200 * 0.01 = 0.5
    // units along its x axis.
    const float x = (RandomUpToOne() - 0.5f) * width * SpawnSizeUnit;
    const float y = (RandomUpToOne() - 0.5f) * height * SpawnSizeUnit;
    m_vPosition = m_pEmitter->m_vWorldPosition + m_pEmitter->m_vWorldX * x + m_pEmitter->m_vWorldY * y;
}

void Particle::inheritVelocity(float dt) {
    constexpr float RateWithoutStep = 0.01f;
    const PartEmitter& emitter = *m_pEmitter;
    // The turn of the emitter's z axis counts more the farther out the particle is born; at the
    // very centre only the emitter's own movement is left.
    const Vector swing = (emitter.m_vWorldZ - emitter.m_qPrevWorldOrientation * zaxis) *
                         magnitudesqr(m_vPosition - emitter.m_vWorldPosition);
    // A step of zero can't be divided by, so a fixed rate stands in. Moving 0.5 units in a step of
    // 0.05 gives a speed of 10.
    const Vector velocity = (swing + emitter.m_vWorldPosition - emitter.m_vPrevWorldPosition) *
                            (dt > 0 ? 1 / dt : RateWithoutStep);
    m_fInheritSpeed = magnitude(velocity);
    m_vInheritDirection = normalize(velocity);
}

void Particle::SetRandomDirection() {
    const float around = RandomBelowOne() * 2 * HalfTurn;
    // The axis lies in the emitter's own plane, at a right angle to its z axis, so turning about
    // it tilts the flight away from z by a share of the spread.
    const Vector axis = m_pEmitter->m_vWorldX * std::cos(around) + m_pEmitter->m_vWorldY * std::sin(around);
    m_qOrientation = Quaternion(axis, m_pEmitter->m_Values.spread * RandomBelowOne()) * m_qOrientation;

    if (const float deadSpace = m_pEmitter->EmitterNode().deadspace; deadSpace != 0 && CurrentCamera)
        RotateForDeadSpace(deadSpace, m_qOrientation, normalize(m_vPosition - CurrentCamera->GetPosition()));
    m_vDirection = m_qOrientation * zaxis;
}

void RotateForDeadSpace(float deadSpace, Quaternion& orientation, const Vector& view) {
    constexpr float Margin = 0.01f;
    const Vector y = orientation * yaxis;
    // Rounding can push the dot product just past 1, where acos gives NaN, hence the clamp. With
    // 80 degrees between view and y and a dead space of 30, the limit is 60 and the excess 20; y
    // is then turned back toward the view by slightly more than that.
    const float excess = std::acos(std::clamp(dot(view, y), -1.0f, 1.0f)) - (HalfTurn / 2 - deadSpace);
    if (excess > 0)
        orientation = Quaternion(normalize(cross(view, y)), -(excess + Margin)) * orientation;
}

ChunkyParticle::ChunkyParticle(const char* modelName)
    : m_pChunk(NewCZypObject(modelName, "")) {}

ChunkyParticle::~ChunkyParticle() {
    delete m_pChunk.Get();
}

void ChunkyParticle::initialize(PartEmitter* emitter, float dt, float scale) {
    // The base gets 1 because the scale here is meant for the model; the emitter's rectangle keeps
    // its size.
    Particle::initialize(emitter, dt, 1);
    if (!m_pChunk)
        return;
    m_pChunk->AttachToScene(currentscene, AttachFlag::All);
    m_pChunk->SetObjectScale(scale, true);
    m_pChunk->PlayAnimation("impact", 1, AnimFlag::PlayOnce, 0, DefaultTransition, nullptr);
    m_pChunk->SetPosition(m_vPosition);
    TurnChunk();
}

// Spins the model about its flight direction, on top of the orientation from birth. There must be
// a chunk, as this doesn't check for one.
void ChunkyParticle::TurnChunk() {
    m_pChunk->SetOrientation(Quaternion(m_vDirection, m_fRotation) * m_qOrientation);
}
